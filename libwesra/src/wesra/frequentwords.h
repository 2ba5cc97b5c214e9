#pragma once

#include "wesra/records.h"
#include "wesra/wordfile.h"

namespace kavrin::wesra {

// Fills a word with the analyses that a file of frequent words has for it, best first; false for other words. Behind a
// word and a tab the file (WordFile::kNotedWord) has seven characters for each analysis: the stem's tag, its length,
// the pattern, pre-final endings, verb suffix and two for the noun suffix. frequentwords.cc says how they are read. A
// word whose line doesn't fit it is none.
bool FindFrequentWord(const WordFile& words, ZelmWord* word, const Options& options);

}  // namespace kavrin::wesra
