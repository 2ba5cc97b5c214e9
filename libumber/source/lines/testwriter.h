#pragma once

#include <map>
#include <string>

#include "common/efeature.h"
#include "common/resample.h"
#include "common/testblock.h"
#include "common/testink.h"

namespace umber {

// Writes lines with a few simple letters, and makes these the engine's templates while it lives. A dash is too flat for
// a letter, and there is no template for it; small strokes are dots.
class TestWriter {
 public:
  explicit TestWriter(const std::u16string& letters = u"clvzit7") {
    std::vector<TestModel> models;
    for (const char16_t letter : letters) {
      tagKAVINKC ink;
      static engData data;
      tagENGFEATURE fet[kMaxCharacterStrokes];
      Ink2InkC(ink, Write(std::u16string(1, letter)));
      Ink2engData({}, ink, data);
      GetFeature(data, fet);
      models.push_back({letter, 0, {fet, fet + data.ucStrokes}});
    }
    blocks_.Set(kLatinTemplate, MakeTestBlock(models, true));
  }

  static tagKAVINK Write(const std::u16string& text, double top = 0) {
    struct Letter {
      double width;
      std::vector<TestStroke> strokes;
    };
    static const std::map<char16_t, Letter> kLetters = {
        {'c', {40, {{{40, 0}, {10, 0}, {0, 25}, {10, 50}, {40, 50}}}}},
        {'l', {0, {{{0, -50}, {0, 50}}}}},
        {'v', {40, {{{0, 0}, {20, 50}, {40, 0}}}}},
        {'z', {40, {{{0, 0}, {40, 0}, {0, 50}, {40, 50}}}}},
        {'7', {40, {{{0, -40}, {40, -40}, {15, 50}}}}},
        {'i', {0, {{{0, 0}, {0, 50}}, {{0, -25}, {1, -23}}}}},
        {'t', {40, {{{20, -40}, {20, 50}}, {{0, 0}, {40, 0}}}}},
        {'-', {150, {{{0, 25}, {150, 26}}}}},
        {'.', {2, {{{0, 48}, {2, 50}}}}},
        {' ', {80, {}}},
    };
    std::vector<TestStroke> strokes;
    double left = 0;
    for (const char16_t code : text) {
      const Letter& letter = kLetters.at(code);
      for (TestStroke stroke : letter.strokes) {
        for (TestPoint& p : stroke) p = {p.x + left, p.y + top};
        strokes.push_back(stroke);
      }
      left += letter.width + 20;
    }
    return DrawTestInk(strokes);
  }

 private:
  TestBlocks blocks_;
};

}  // namespace umber
