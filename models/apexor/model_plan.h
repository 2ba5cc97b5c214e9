#pragma once

#include <cstdint>
#include <vector>

#include "lm/languagerange.h"

namespace models {

using Language = kavrin::lm::LanguageRange::Language;

// What goes into one model file.
struct ModelPlan {
  Language file;
  // SCRB::LanguageBit of the templates: a request whose bits share one gets them.
  uint32_t bits;
  bool (*takes)(char16_t character);
  // Only characters written without lifting the pen.
  bool unistroke = false;
  // Whether a request may choose among them by type: capitals, digits and so on.
  bool has_types = true;
};

const std::vector<ModelPlan>& ModelPlans();

// The plan's bits for the templates of a letter: without those of languages that share the file but not the letter.
uint32_t BitsOf(const ModelPlan& plan, char16_t letter);

// Whether a Latin, Greek or Cyrillic letter is a capital.
bool IsCapital(char16_t letter);

// The engine's type bits of a character. A request that names types gets the characters that share one. What a script
// doesn't tell apart doesn't matter there: Hebrew letters are capitals and small letters.
uint32_t TypeOf(char16_t character);

}  // namespace models
