#pragma once

#include <gmock/gmock.h>

#include <random>

#include "common/resample.h"
#include "common/testink.h"
#include "pairs/character.h"

// Characters for tests of pair rules.
namespace umber {

// Makes the strokes the engine's current character. Corners that need no points between them are given by the ink.
inline tagKAVINKC LoadTestInk(const tagKAVINK& drawn) {
  tagKAVINKC ink;
  EXPECT_TRUE(Ink2InkC(ink, drawn) && Ink2engData({}, ink, engine._cvtData));
  GetFeature(engine._cvtData, engine._pFet);
  return ink;
}

// The best-model list: these codes, each farther than the one before.
inline void SetTestCandidates(std::u16string_view codes, int info) {
  for (size_t i = 0; i < kMaxCandidates; ++i) {
    engine._ucMinModels[i] = i < codes.size() ? codes[i] : kNoCode;
    engine._unMinDist[i] = i < codes.size() ? 100 + 10 * static_cast<int>(i) : kNoMatch;
    engine._cModelInfo[i] = static_cast<uint16_t>(info);
  }
}

// Strokes that have nothing of what rules look for: one to six, of points that are all equal, have two values or any.
inline std::vector<std::vector<TestStroke>> MakeAnyInks(std::mt19937& random) {
  std::vector<std::vector<TestStroke>> inks;
  for (int strokes = 1; strokes <= kMaxCharacterStrokes; ++strokes) {
    for (unsigned most : {0, 1, 100, 100, 100, 100}) {
      for (int corners : {1, 3, 8}) {
        for (TestStroke& stroke : inks.emplace_back(strokes)) {
          for (int i = 0; i < corners; ++i) {
            const auto x = static_cast<double>(random() % (most + 1));
            stroke.push_back({x, static_cast<double>(random() % (most + 1))});
          }
        }
      }
    }
  }
  return inks;
}

}  // namespace umber
