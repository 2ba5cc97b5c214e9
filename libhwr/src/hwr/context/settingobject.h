#pragma once

#include <atomic>
#include <mutex>

#include "hwr/trace.h"
#include "porting/assocarray.h"
#include "porting/string.h"

namespace kavrin::hwr {

// The settings handle of the C interface. The caller changes the fields of `Settings caller` through that interface; at
// the start of a recognition they are copied into `recognition`, which is all that recognizers read, so the caller may
// go on changing them.
class SettingObject : public BuiltinBase {
 public:
  static constexpr int32_t kSingleCharacter = 0;
  static constexpr int32_t kMultiCharacter = 1;

  // The characters in force when the caller names none, without and with the symbol language.
  static const WideChar kDefaultPuncSet[];
  static const WideChar kDefaultSymbolSet[];

  struct Language {
    int32_t id;       // language id of the C interface
    int32_t options;  // its option bits of the C interface
  };
  using Languages = MutableArray<Language>;

  struct Settings {
    int32_t mode = kSingleCharacter;
    uint32_t candidate_count = 10;
    int32_t size_rate = 40;  // 1 to 99
    Languages languages;
    Rect writing_area = {0, 0, 0, 0};
    bool continuity = false;
    bool multi_line = false;
    WideString character_set;  // in `recognition` it ends with a zero unit
  };

  SettingObject() = default;
  // A new object whose caller's settings are the other's recognition settings.
  explicit SettingObject(const SettingObject* other);

  void ClearLanguage();
  // 0, or 1 without memory.
  Result AddLanguage(int32_t id, int32_t options);
  // Replaces the characters that recognition is restricted to: 0, or 1 without memory.
  Result SetUserCharSet(const WideChar* characters, size_t count);

  // Whether the recognition has the signs of a caller who names none. Lines then have ":" too, but only in times of
  // day.
  bool has_usual_signs() const;

  // Takes the recognition copy; without memory it has no languages.
  void CopyRecognizeSetting();

  // Guards `caller` between a change and the copy. Whoever changes or copies on a thread of its own holds it around
  // that; the functions here don't take it.
  std::mutex& mutex() const { return mutex_; }

  Settings caller;
  Settings recognition;
  // Each character of the recognition's set, mapped to 0.
  AssocArray<WideChar, int32_t> recognition_characters;
  // Raised while a recognition takes its copy.
  std::atomic<bool> busy = false;

 private:
  mutable std::mutex mutex_;
};

}  // namespace kavrin::hwr
