#pragma once

#include <gtest/gtest.h>

#include <cstdio>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "hwr/feature/baseline.h"
#include "hwr/feature/corpusline.h"
#include "hwr/feature/mainsub.h"
#include "hwr/feature/normalizevalue.h"
#include "hwr/feature/segmentbound.h"
#include "hwr/feature/tracelength.h"
#include "hwr/recognizer/apexor/apexor.h"

namespace kavrin::hwr {

// For tests of the scripts' rules: a cell and what the features say of it. The ink has one more main stroke outside.
struct TestCell {
  std::vector<int32_t> strokes = {MainSub::kMain};  // their classes
  int32_t top = 0;                                  // of the cell and its main strokes; sub strokes lie above
  int32_t bottom = 100;
  int32_t penalty = 0;
  int32_t size = 100;    // the ink's normalising value
  uint32_t points = 10;  // of the whole ink
  // The line of the small letters' tops, and whether it's trusted. They stand on 200.
  std::optional<int32_t> corpus_line = std::nullopt;
  bool trust = true;
  bool alone = false;  // no stroke outside
};

struct TestCandidate {
  char16_t letter;
  int32_t score;
};

// The adjusted scores in the candidates' new order: "a:900 1e9b:800", letters beyond ASCII by their code.
inline std::string PostProcess(Apexor&& recognizer, const TestCell& test, const std::vector<TestCandidate>& given) {
  Segmentation::Cell cell;
  cell.bound = {0, test.top, 50, test.bottom};
  cell.penalty = test.penalty;
  auto classes = std::make_unique<MainSub::DataType>();
  auto bounds = std::make_unique<SegmentBound::DataType>();
  const auto add = [&](int32_t bits, const Rect& bound) {
    classes->PushBack(bits);
    bounds->PushBack(bound);
  };
  if (!test.alone) add(MainSub::kMain, {60, 0, 90, 500});
  for (const int32_t bits : test.strokes) {
    cell.strokes.PushBack(classes->size());
    add(bits, (bits & MainSub::kSub) == 0 ? cell.bound : Rect{0, test.top - 50, 50, test.top});
  }
  auto lengths = std::make_unique<TraceLength::DataType>();
  (void)lengths->Resize(test.points);

  FeatureMap features;
  (void)features.Store(classes.release());
  (void)features.Store(bounds.release());
  (void)features.Store(lengths.release());
  (void)features.Store(new NormalizeValue::DataType({test.size}));
  if (test.corpus_line) {
    (void)features.Store(new BaseLine::DataType({0, 200}));
    (void)features.Store(new CorpusLine::DataType({*test.corpus_line, test.trust, 200}));
  }

  Recognizer::Candidates candidates;
  for (const auto& [letter, score] : given) {
    candidates.PushBack({WideString(std::u16string_view(&letter, 1)), score, 0, 0});
  }
  EXPECT_EQ(recognizer.PostProcess(features, cell, candidates), kSuccess);

  std::string text;
  for (const auto& candidate : candidates) {
    char letter[8];
    std::snprintf(letter, sizeof letter, candidate.text[0] < 0x80 ? "%c" : "%x", candidate.text[0]);
    text += (text.empty() ? "" : " ") + std::string(letter) + ":" + std::to_string(candidate.score);
  }
  return text;
}

// The adjusted score of a single candidate.
inline int32_t PostProcess(Apexor&& recognizer, const TestCell& test, char16_t letter, int32_t score) {
  const std::string text = PostProcess(std::move(recognizer), test, {{letter, score}});
  return std::stoi(text.substr(text.rfind(':') + 1));
}

}  // namespace kavrin::hwr
