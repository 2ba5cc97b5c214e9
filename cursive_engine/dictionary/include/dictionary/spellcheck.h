// Questions that programs ask the word lists: which words there are, whether one is known as people write it, and what
// was meant by one that isn't.
//
//   if (!IsKnown("(Teh", main, user)) suggestions = Suggest("(Teh", main, user, false);      // "(The", ...
//
// A dictionary may be null; then it has no words.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "dictionary/pzdict.h"

namespace dictionary {

// Calls `visit` for each word in the order of the tree until it answers false. Answers how often it said true.
int EnumWords(const PzDict* dict, const std::function<bool(const char* word)>& visit);

// Whether the word is there, perhaps without its capital or the punctuation around it.
bool IsKnown(std::string_view word, const PzDict* dict);
inline bool IsKnown(std::string_view word, const PzDict* first, const PzDict* second) {
  return IsKnown(word, second) || IsKnown(word, first);
}

// Nothing but capitals and spaces; so is an empty text.
bool IsAllCapitals(std::string_view word);

struct Suggestion {
  std::string text;
  int cost;
};

// What one dictionary offers: at most ten, the likely ones first, some perhaps twice. With `complete`, words that begin
// like this one instead of corrections.
std::vector<Suggestion> SpellCheckWord(std::string_view word, const PzDict& dict, bool complete);

// At most nine different texts from both, none of them the word; among them pairs of words that lack their space.
std::vector<std::string> Suggest(std::string_view word, const PzDict* main, const PzDict* user, bool complete);

}  // namespace dictionary
