#pragma once

#include <string_view>

#include "wesra/records.h"

// Words with Latin letters or digits: PC를, 3개, LCD.
namespace kavrin::wesra {

// For a word that ends with an ASCII character, and for one that has them in front of its Hangul.
void AnalyseAsciiWord(std::string_view text, ZelmWord* word, Work* work);
void AnalyseMixedWord(std::string_view text, ZelmWord* word, Work* work);

}  // namespace kavrin::wesra
