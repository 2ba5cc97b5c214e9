// What is done to the answers of the search before anybody sees them.
#pragma once

#include <vector>

#include "recognizer/search.h"

namespace recognizer {

// Confirms capitals: many letters have one shape for both cases, and the search takes the small one. The reading in
// capitals comes before the other where the shapes of the remaining letters speak for it. Danish and Norwegian words
// get back the letters that were read as two. A lone upright stroke, read as "I" or "1", is also offered as what else
// it may be.
std::vector<Answer> FinishAnswers(std::vector<Answer> answers, const SearchSettings& settings);

// Words begin with a small letter when that is no higher than those behind it and its capital differs in nothing else,
// unless the word list has them with a capital alone.
void LowerInitials(const lowlevel::xrdata_type& xrdata, const SearchSettings& settings, std::vector<Answer>* answers);

// Whether a letter and its capital differ in nothing but size.
bool HasOneShape(uint8_t letter, int language);

// 2 for a word of the user's list, 1 for one of the main one, 0 for others.
int StandingOf(const std::string& word, const SearchSettings& settings);

}  // namespace recognizer
