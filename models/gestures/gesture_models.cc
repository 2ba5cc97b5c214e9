// Prints the engine's table of gestures from their ink:
//
//   gesture_models build/release/ink/gestures.ink > libumber/source/common/gesturemodels.inc
//
// A row: code, info, shapes, points. A gesture is compared with a row only if the row's shapes have all bits of its
// own. So that a hand needn't be steadier than it is, a row has the shapes of its drawing and of copies that are tilted
// and that tremble.

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <numbers>

#include "common/efeature.h"
#include "common/ink_file.h"
#include "common/records.h"

namespace {

using models::InkStroke;

constexpr std::u16string_view kPrefix = u"gesture";
constexpr double kRadian = std::numbers::pi / 180;

// Rows that were there before the drawings.
constexpr const char* kFirstRows[] = {
    "{1, 0, 0xc5a8, {{46, 100}, {50, 89}, {52, 79}, {52, 68}, {52, 58}, {54, 48}, "
    "{54, 38}, {54, 30}, {56, 21}, {56, 13}, {56, 5}, {56, 0}}},",
    "{8, 0, 0x4188, {{100, 60}, {92, 50}, {81, 45}, {71, 43}, {60, 43}, {50, 43}, "
    "{40, 43}, {32, 43}, {24, 43}, {16, 43}, {8, 43}, {0, 43}}},",
    "{13, 1, 0x2a4c, {{67, 0}, {66, 13}, {66, 25}, {66, 37}, {66, 49}, {66, 60}, "
    "{66, 73}, {66, 85}, {66, 100}, {54, 98}, {43, 98}, {33, 98}}},",
    "{32, 0, 0xffff, {{0, 50}, {15, 50}, {29, 50}, {43, 50}, {57, 50}, {64, 57}, "
    "{71, 57}, {78, 57}, {85, 57}, {92, 57}, {100, 57}, {100, 50}}},",
};

// The stroke turned by some degrees, with waves as high as a twentieth of its size.
InkStroke Disturb(const InkStroke& stroke, int degrees, int waves) {
  const models::Box box = models::BoxOf({stroke});
  const double height = std::max(box.right - box.left, box.bottom - box.top) / 20.0;
  InkStroke out;
  for (size_t i = 0; i < stroke.size(); ++i) {
    const double along = static_cast<double>(i) / static_cast<double>(stroke.size() - 1);
    const double wave = height * std::sin(2 * std::numbers::pi * waves * along);
    const double x = stroke[i].x + wave;
    const double y = stroke[i].y + wave;
    // Engine coordinates aren't negative.
    out.push_back(
        {static_cast<int>(std::lround(1000 + x * std::cos(degrees * kRadian) - y * std::sin(degrees * kRadian))),
         static_cast<int>(std::lround(1000 + x * std::sin(degrees * kRadian) + y * std::cos(degrees * kRadian)))});
  }
  return out;
}

umber::tagENGFEATURE GetFeature(const InkStroke& stroke) {
  static umber::tagKAVINKC ink;
  static umber::engData data;
  ink.nStrokes = 1;
  ink.nPoints = static_cast<int32_t>(stroke.size());
  ink.unStrokeEnd[1] = static_cast<uint16_t>(stroke.size());
  for (size_t i = 0; i < stroke.size(); ++i) {
    ink.udPoints[i] = {static_cast<int16_t>(stroke[i].x), static_cast<int16_t>(stroke[i].y)};
  }
  umber::tagENGFEATURE fet[umber::kMaxCharacterStrokes]{};
  if (!umber::Ink2engData({}, ink, data)) std::abort();
  umber::GetFeature(data, fet);
  return fet[0];
}

}  // namespace

int main(int argc, char** argv) {
  std::vector<models::InkSample> samples;
  if (argc != 2 || !models::ReadInk(argv[1], &samples)) {
    std::fprintf(stderr, "usage: gesture_models INK\n");
    return 2;
  }
  std::printf("// Printed by models/gestures/gesture_models.cc; edit ink/drawings/gestures.txt.\n");
  for (const char* row : kFirstRows) std::printf("%s\n", row);
  for (const models::InkSample& sample : samples) {
    if (!sample.text.starts_with(kPrefix) || sample.strokes.size() != 1) {
      std::fprintf(stderr, "%s: not a gesture\n", models::ToUtf8(sample.text).c_str());
      return 1;
    }
    const InkStroke& stroke = sample.strokes[0];
    const int code = std::atoi(models::ToUtf8(sample.text.substr(kPrefix.size())).c_str());
    const models::Box box = models::BoxOf(sample.strokes);
    const bool vertical_enter = code == 13 && box.bottom - box.top > box.right - box.left;
    int shapes = 0;
    for (int degrees = -8; degrees <= 8; degrees += 2) {
      for (int waves = 0; waves <= 4; ++waves) shapes |= GetFeature(Disturb(stroke, degrees, waves)).unShape;
    }
    std::printf("{%d, %d, 0x%04x, {", code, vertical_enter ? 1 : 0, shapes);
    const umber::tagENGFEATURE fet = GetFeature(Disturb(stroke, 0, 0));
    for (const umber::tagKAVPOINTB& p : fet.ucPoints) {
      std::printf("%s{%d, %d}", &p == fet.ucPoints ? "" : ", ", p.x, p.y);
    }
    std::printf("}},\n");
  }
  return 0;
}
