/*
 * Checks the shipped feature code against the plain loops on random scribbles, for two scripts and
 * for types 1 to kFeatureTypes. Each ink goes through MeasureFeatures in one call, and separately
 * through CleanInk, NormalizeInk and PlainFeatures; stroke counts and features must agree.
 */
#include "line_engine/features.h"

#include <gtest/gtest.h>

#include <random>

#include "line_engine/character/plain_features.h"
#include "line_engine/character/prepare.h"
#include "line_engine/limits.h"

namespace line_engine {
namespace {

std::vector<InkPoint> Scribble(std::mt19937* random) {
  const auto number = [&](int below) { return static_cast<uint16_t>((*random)() % below); };
  std::vector<InkPoint> ink;
  for (int strokes = number(12) + 1; strokes; strokes--) {
    for (int points = number(9) + 1; points; points--) ink.push_back({number(512), number(512)});
    ink.push_back(kStrokeEnd);
  }
  ink.push_back(kInkEnd);
  return ink;
}

TEST(Features, AreThoseOfThePlainLoops) {
  std::mt19937 random(1);
  for (int round = 0; round < 60; round++) {
    const std::vector<InkPoint> ink = Scribble(&random);
    for (const Script* script : {&kChinese, &kThai}) {
      for (int type = 1; type <= kFeatureTypes; type++) {
        std::vector<uint8_t> features(FeatureSize(type));
        std::vector<InkPoint> clean(kMaxCharacterPoints);
        // Cleaned afresh for each type, since NormalizeInk below changes the points in place.
        CleanInk(ink.data(), clean);
        ASSERT_EQ(MeasureFeatures(*script, type, ink.data(), features.data()),
                  NormalizeInk(*script, type, clean.data()));
        // With a mark in second place at most one point comes before it; then only the stroke
        // counts are compared.
        if (clean[1].IsMark()) continue;
        ASSERT_EQ(features, PlainFeatures(*script, type, clean.data()).Get())
            << "round " << round << ", type " << type << (script == &kThai ? ", Thai" : "");
      }
    }
  }
}

}  // namespace
}  // namespace line_engine
