#pragma once

#include <cstdint>
#include <string>

#include "recognizer/search.h"

namespace recognizer {

// How a session with these flags of scrb/reco.h searches, without dictionaries. Null digits and symbols are no limit.
SearchSettings SettingsOf(int language, uint32_t flags, int speed, const std::string* digits,
                          const std::string* symbols);

// The speed that takes the most time.
inline constexpr int kBestSpeed = 14;

// The reading of words that can't be read: up to 49 characters, "<--->" for null.
const std::string& ErrorText();
void SetErrorText(const char* text);

}  // namespace recognizer
