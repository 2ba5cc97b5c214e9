/*
 * Builds the inputs of a word segment by hand: a row of blocks, and a matrix in which spans of
 * blocks have candidates with chosen codes and distances.
 */
#pragma once

#include <cstdlib>
#include <initializer_list>
#include <string>

#include "common/segments.h"

namespace umber {

// A word segment for tests: blocks of one stroke each, and readings of spans.
struct TestSegment {
  struct Reading {
    int first, last;
    char16_t code;
    int32_t distance;
  };

  TestSegment(int n, std::initializer_list<Reading> readings) {
    for (int16_t i = 0; i < n; ++i) {
      // Blocks are 15 wide with gaps of 5: block 2 reaches from 40 to 55.
      const auto left = static_cast<int16_t>(20 * i);
      blocks.PushBack({i, i + 1, {0, left, static_cast<int16_t>(left + 15), 30}, 0});
    }
    if (!matrix.Start({blocks.data(), n})) std::abort();
    for (const auto& [first, last, code, distance] : readings) Read(first, last, code, distance);
  }

  // One more candidate for the span.
  void Read(int first, int last, char16_t code, int32_t distance) {
    // A span that was read before keeps its result and gets another candidate, so the order of the
    // readings is the order of the candidates.
    tagKAVRESULT* result = matrix.Result(first, last);
    if (result == nullptr) result = matrix.Add(first, last);
    tagKAVRECT box = blocks[first].udRect;
    box.nRight = blocks[last].udRect.nRight;
    result->udCandList[result->nCand++] = {code, 0, distance, box};
  }

  BlockList blocks;
  tagMATRIXLST matrix;
};

// Takes the first candidate without looking at nCand, so each result should have one.
inline std::u16string FirstCodes(const tagKAVRESULT* results, int count) {
  std::u16string text;
  for (int i = 0; i < count; ++i) text += results[i].udCandList[0].unCode;
  return text;
}

}  // namespace umber
