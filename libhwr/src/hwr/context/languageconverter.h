#pragma once

#include "hwr/context/settingobject.h"
#include "lm/languagerange.h"

namespace kavrin::hwr {

// Turns the languages of a setting, which use the ids and option bits of the C interface, into the languages of one
// recognition. Several ids can lead to one language; their bits are then united in one entry.
class LanguageConverter : public BuiltinBase {
 public:
  // What an id of the C interface stands for.
  struct LanguageTable {
    int32_t id;
    lm::LanguageRange::Language language;
    uint32_t variant;
    uint32_t options;
  };
  // Ascending by id.
  static const LanguageTable kLanguageTable[];

  // Adds the languages of the setting's recognition copy to `map`. Ids without a row are logged and left out.
  Result Run(const SettingObject& setting, lm::LanguageRangeMap* map) const;

  // Adds the options that the C interface's bits ask for.
  void SetOption(int32_t bits, lm::LanguageRange& range) const;

  void LogPrintSetting(const lm::LanguageRangeMap& map) const;
};

}  // namespace kavrin::hwr
