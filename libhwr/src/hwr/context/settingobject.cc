/*
 * Keeps two sets of settings apart: the setters change the caller's, and CopyRecognizeSetting
 * turns these into the recognition's, together with a table of its characters. That copy is
 * complete or reset to defaults, so an empty language list tells of a failure.
 */
#include "hwr/context/settingobject.h"

#include <algorithm>

namespace kavrin::hwr {

const WideChar SettingObject::kDefaultPuncSet[] = u"?.,!@-";
const WideChar SettingObject::kDefaultSymbolSet[] = u"!\"#$%&'()*+,-./:;<=>?@[]^_`|~{}\\";

// Drops the zero unit that CopyRecognizeSetting appended, so "xy" plus zero becomes "xy" again and
// the next copy doesn't end in two zeros.
SettingObject::SettingObject(const SettingObject* other) : caller(other->recognition) {
  if (!caller.character_set.empty()) caller.character_set.Resize(caller.character_set.size() - 1);
}

void SettingObject::ClearLanguage() {
  caller.languages.Clear();
  caller.multi_line = false;
}

Result SettingObject::AddLanguage(int32_t id, int32_t options) {
  constexpr int32_t kMultiLineOption = 0x20;
  if (!caller.languages.PushBack({id, options})) return kFailed;
  // Set after the language is stored, so a failed call leaves the flag alone.
  if (options & kMultiLineOption) caller.multi_line = true;
  return kSuccess;
}

Result SettingObject::SetUserCharSet(const WideChar* characters, size_t count) {
  return caller.character_set.Assign({characters, count}) ? kSuccess : kFailed;
}

bool SettingObject::has_usual_signs() const {
  const std::u16string_view set = recognition.character_set;
  return set.substr(0, set.find(u'\0')) == kDefaultPuncSet;
}

void SettingObject::CopyRecognizeSetting() {
  constexpr int32_t kSymbolId = 133;
  const auto& languages = caller.languages;
  std::u16string_view set = caller.character_set;
  if (set.empty()) {
    const bool symbols =
        std::any_of(languages.begin(), languages.end(), [](const Language& l) { return l.id == kSymbolId; });
    set = symbols ? kDefaultSymbolSet : kDefaultPuncSet;
  }

  recognition = caller;
  WideString& characters = recognition.character_set;
  recognition_characters.Clear();
  // The assignment above reports no failure, so a lost language list shows only in its size.
  // Reserving first leaves the unchecked inserts below enough room.
  const bool whole = recognition.languages.size() == languages.size() && characters.Reserve(set.size() + 1) &&
                     characters.Assign(set) && characters.PushBack(u'\0') &&
                     recognition_characters.Reserve(characters.size());
  if (!whole) {
    recognition = Settings();
    return;
  }
  for (const WideChar c : characters) recognition_characters.Insert({c, 0});
}

}  // namespace kavrin::hwr
