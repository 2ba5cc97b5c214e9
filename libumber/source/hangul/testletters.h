#pragma once

#include <cstring>
#include <vector>

#include "common/calls.h"
#include "hangul/codes.h"
#include "hangul/match.h"
#include "hangul/preprocess.h"

namespace umber {

// A letter model before it's written into a block.
struct TestLetter {
  int jaso_class;
  uint16_t code;
  uint16_t attr;
  std::vector<uint8_t> starts;  // of the strokes, and the number of points
  std::vector<tagKAVPOINTB> points;
};

// The strokes first to end - 1 of a character, as a letter with this code. Its class is -1 when they can't be one.
inline TestLetter CutLetter(const tagKAVRC& rc, tagKAVINKC ink, int first, int end, uint16_t code) {
  TestLetter letter{-1, code, 0, {}, {}};
  tagPREPJASO jaso;
  if (!PREP_Preprocessing(rc, ink)) return letter;
  letter.jaso_class =
      CLAS_PreClassification(hangul._udPrepData, first, end, VowelOf(code) != 0 ? kAnyVowel : kInitial, code, jaso);
  if (letter.jaso_class < 0) return letter;
  letter.starts.assign(jaso.cSegStart.begin(), jaso.cSegStart.begin() + jaso.cSegCount + 1);
  letter.points.assign(jaso.udPoints.begin(), jaso.udPoints.begin() + jaso.cPointCount);
  return letter;
}

inline std::vector<uint8_t> MakeLetterBlock(const std::vector<TestLetter>& letters) {
  std::vector<uint8_t> block(4);
  const auto add = [&block](size_t value) {
    block.push_back(static_cast<uint8_t>(value));
    block.push_back(static_cast<uint8_t>(value >> 8));
  };
  for (const TestLetter& letter : letters) {
    add(static_cast<size_t>(letter.jaso_class));
    add(letter.starts.size() - 1);
    add(letter.points.size());
    add(letter.attr);
    add(0);
    add(letter.code);
    block.insert(block.end(), 11, 0);
    block.insert(block.end(), letter.starts.begin(), letter.starts.end());
    for (const auto& [x, y] : letter.points) block.insert(block.end(), {x, y});
  }
  const uint32_t length = static_cast<uint32_t>(block.size() - 4);
  std::memcpy(block.data(), &length, sizeof(length));
  return block;
}

inline bool LoadLetters(const std::vector<uint8_t>& block) {
  MODEL_FreeModel();
  // A copy of its own, so that the sanitizers see reads beyond the end.
  const std::vector<uint8_t> copy(block);
  return MODEL_LoadModel(copy.data(), static_cast<uint32_t>(copy.size()));
}

}  // namespace umber
