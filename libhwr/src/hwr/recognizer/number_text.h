#pragma once

#include <span>

namespace kavrin::hwr {

// Puts numbers right that were read character by character: a stem among digits is a 1, and with signs, a cross or bars
// between digits or letters are no ideographs: "l2" is 12, "7十8" is 7+8.
void MendNumbers(std::span<char16_t> text, bool with_signs);

}  // namespace kavrin::hwr
