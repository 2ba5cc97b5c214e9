#pragma once

#include <string>

#include "line_engine/line/path_search.h"
#include "line_engine/words/word_trie.h"

namespace line_engine {

// Corrects the language cost of paths by whole words. The search doesn't ask for it; one that does calls this after it
// has put a character behind a path, and then sums up the total anew.

// Where in a path its last word begins, counted in characters.
struct WordRun {
  enum LatinState : uint8_t { kOpen = 0, kMayGoOn = 1, kComplete = 2 };

  int word_start = 0;
  int latin_start = 0;
  LatinState latin_state = kOpen;
};

struct ScoredPath {
  Path path{};
  WordRun run;
};

class WordScores {
 public:
  // The lists of a pack: words with a value each, other words, and words of Latin letters.
  struct Lists {
    WordList values, others, latin;
    const WordTrie* trie = nullptr;
  };

  WordScores(const LineModel& model, const Blocks& blocks, const Lists& lists)
      : model_(model), blocks_(blocks), lists_(lists) {}

  // Of a text with full-width letters, in the trie and the other words. Ideographs aren't looked up.
  WordStatus Find(std::u16string_view text) const;

  // Words of the dictionary. `path` is `before` with one more character.
  void AddWord(const ScoredPath& before, ScoredPath* path) const;

  // Latin words. True when `spaced` became the path with a space behind it.
  bool AddLatin(const ScoredPath& before, ScoredPath* path, ScoredPath* spaced) const;

 private:
  int PairCost(std::u16string_view text, int first) const { return model_.pairs.CostOf(text[first], text[first + 1]); }
  WordStatus FindLatin(std::u16string text) const;
  bool AppendSpaceTo(const ScoredPath& path, ScoredPath* spaced) const;
  void WeighGaps(const ScoredPath& before, ScoredPath* path) const;
  bool EndWord(WordStatus status, const ScoredPath& before, ScoredPath* path, ScoredPath* spaced) const;

  const LineModel& model_;
  const Blocks& blocks_;
  const Lists& lists_;
};

}  // namespace line_engine
