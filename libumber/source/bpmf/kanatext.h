#pragma once

#include <string_view>

#include "bpmf/linecells.h"

// The most likely text of a line of kana: what its spans look like, and what the language has. People's kana differ by
// so little (ン and ソ, シ and ツ) that a line without its words can't be read.
namespace umber {

// The vocabulary: the value of a word or a piece of one, as docs/formats/word-sets.md tells. Who joins the engine to
// the framework installs it; null removes it.
void SetKanaVocabulary(int32_t (*find)(std::u16string_view word));

// Reads the blocks first to last, of which no other path is better than `mean` for a character. Writes
// the last block of each character by its first one, as LineCells does, and brings the character's kana to the front of
// its candidates, small ones among them. False when there is no such text or no memory; then nothing changes.
bool FindKanaText(LineCells& cells, int first, int last, int32_t mean, int* ends);

}  // namespace umber
