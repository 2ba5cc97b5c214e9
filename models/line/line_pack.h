#pragma once

#include <cstddef>
#include <string>
#include <vector>

namespace models {

// Adds to a Chinese dictionary what the search for a line's texts needs: how common characters and pairs of them are,
// counted in a word list of "WORD COUNT" lines. Simplified and traditional words go into one model, or the search that
// knows only half of them would lose lines to the other. Empty, with a message on standard error, when there are none.
std::vector<std::byte> AddLinePack(std::vector<std::byte> dictionary, const std::string& word_counts);

}  // namespace models
