#include "hwr/apexor/shape_net.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <string_view>
#include <utility>

#include "hwr/apexor/ink_analyzer.h"

namespace SCRB {
namespace {

constexpr ShapeNet::Weights kAsciiWeights = {
#include "hwr/apexor/shape_net.inc"
};
constexpr ShapeNet::Weights kHebrewWeights = {
#include "hwr/apexor/hebrew_shape_net.inc"
};

constexpr int kOne = 64;    // the distance of two places of the grid
constexpr int kSide = 100;  // of ink that was brought to one size
constexpr int kLast = ShapeInputs::kGrid - 1;
constexpr int16_t kYes = 64;
constexpr int kLongest = 4 * kSide;  // step that counts in full: the line of a thin character may be far longer

// Where the ink lies along one side of the grid. Thin ink, which isn't stretched, lies in the middle.
class Axis {
 public:
  Axis(int from, int to) : from_(from), size_(to - from) {}

  // The place of the middle between two points.
  int Find(int a, int b) const {
    const int way = a + b - 2 * from_;
    const int place = 3 * size_ < kSide ? kOne / 2 + (way - size_) * kOne / (2 * kSide) : way * kOne / (2 * size_);
    return std::clamp(place, 0, kOne) * kLast;
  }

 private:
  int from_;
  int size_;
};

// The sharpest one that the pen has drawn.
struct Corner {
  int16_t turn = 0;  // from 0, straight on, to 255, back
  tagPoint at = {0, 0};
};

Corner FindCorner(const Ink& ink) {
  constexpr uint32_t kReach = 2;  // points on each side: a bow turns less on so short a way
  Corner sharpest;
  for (const Ink::Stroke& stroke : ink.m_strokes) {
    const vector<tagPoint>& points = stroke.m_points;
    for (uint32_t i = kReach; i + kReach < points.size(); ++i) {
      const tagPoint before = points[i - kReach], at = points[i], after = points[i + kReach];
      const double x = at.x - before.x, y = at.y - before.y, next_x = after.x - at.x, next_y = after.y - at.y;
      const double lengths = std::sqrt((x * x + y * y) * (next_x * next_x + next_y * next_y));
      if (lengths == 0) continue;
      const auto turn = static_cast<int16_t>((1 - (x * next_x + y * next_y) / lengths) * 127);
      if (turn > sharpest.turn) sharpest = {turn, at};
    }
  }
  return sharpest;
}

// 0 for a text that isn't one character.
WideChar GetCharacter(const Ink& ink, uint32_t candidate) {
  const string& text = ink.m_candidates[candidate];
  return text.size() == 1 ? text.c_str()[0] : u'\0';
}

// Adds likely characters that no template near the ink has: people write letters in more ways than templates know.
void Offer(const ShapeNet::Outputs& outputs, const MatchTable::Characters& allowed, Ink* ink) {
  constexpr int kMost = 2;
  constexpr int32_t kLessLikely = 2 << ShapeNet::kOutputBits;  // than the likeliest one
  constexpr uint32_t kDistance = 2000;                         // that of a poor match
  constexpr int32_t kOut = INT32_MIN / 2;
  ShapeNet::Outputs offers = outputs;
  for (uint32_t i = 0; i < offers.size(); ++i) {
    if (!allowed[ShapeNet::kAscii.first + i]) offers[i] = kOut;
  }
  const int32_t least = std::max(*std::max_element(offers.begin(), offers.end()), kOut + kLessLikely + 1) - kLessLikely;
  for (uint32_t i = 0; i < ink->m_candidates.size(); ++i) {
    const WideChar c = GetCharacter(*ink, i);
    if (ShapeNet::kAscii.Has(c)) offers[c - ShapeNet::kAscii.first] = kOut;
  }
  for (int i = 0; i < kMost; ++i) {
    auto* const offer = std::max_element(offers.begin(), offers.end());
    if (*offer < least) return;
    *offer = kOut;
    const auto c = static_cast<WideChar>(ShapeNet::kAscii.first + (offer - offers.begin()));
    if (!ink->m_scores.push_back(kDistance) || !ink->m_candidates.push_back(string(std::u16string_view(&c, 1)))) return;
  }
}

// What is meant by characters of one shape isn't to be seen. The order of their templates tells what is common, so
// among the candidates each gets what the likeliest one has.
void ShareAmongAlike(const Ink& ink, ShapeNet::Outputs* outputs) {
  constexpr std::u16string_view kAlike[] = {u"Cc", u"Kk", u"lI1|", u"oO0", u"Pp", u"Ss",
                                            u"Uu", u"Vv", u"Ww",   u"Xx",  u"Zz", u"-_"};
  for (const std::u16string_view group : kAlike) {
    int32_t most = INT32_MIN;
    for (uint32_t i = 0; i < ink.m_candidates.size(); ++i) {
      const WideChar c = GetCharacter(ink, i);
      if (group.find(c) != group.npos) most = std::max(most, (*outputs)[c - ShapeNet::kAscii.first]);
    }
    for (const WideChar c : group) (*outputs)[c - ShapeNet::kAscii.first] = most;
  }
}

}  // namespace

ShapeInputs::ShapeInputs(const Ink& ink) {
  tagRect box;
  (void)InkAnalyzer::GetBound(&ink.m_strokes, &box, InkAnalyzer::kSkipNone);
  uint32_t count = 0;
  for (const Ink::Stroke& stroke : ink.m_strokes) count += stroke.m_points.size();
  if (count == 0) return;
  const Axis across(box.left, box.right), down(box.top, box.bottom);

  // Each step counts for the four nearest places, and for the two directions that it lies between.
  std::array<uint32_t, kGrid* kGrid* 4> lines = {};
  int16_t* const places = &values[lines.size()];
  uint32_t length = 0, at = 0, next = 0;
  for (const Ink::Stroke& stroke : ink.m_strokes) {
    for (uint32_t i = 0; i < stroke.m_points.size(); ++i, ++at) {
      const tagPoint to = stroke.m_points[i];
      for (; next < kPoints && next * (count - 1) / (kPoints - 1) == at; ++next) {
        places[2 * next] = static_cast<int16_t>(std::min<int>(to.x, kSide));
        places[2 * next + 1] = static_cast<int16_t>(std::min<int>(to.y, kSide));
      }
      if (i == 0) continue;
      const tagPoint from = stroke.m_points[i - 1];
      const int width = std::min(std::abs(to.x - from.x), kLongest),
                height = std::min(std::abs(to.y - from.y), kLongest);
      const uint32_t slanted = std::min(width, height), straight = std::max(width, height) - slanted;
      length += width + height;
      const int x = across.Find(from.x, to.x), y = down.Find(from.y, to.y);
      const int column = std::min(x / kOne, kLast - 1), row = std::min(y / kOne, kLast - 1);
      for (int corner = 0; corner < 4; ++corner) {
        const int right = corner & 1, below = corner >> 1;
        const int near_x = right != 0 ? x - column * kOne : (column + 1) * kOne - x;
        const int near_y = below != 0 ? y - row * kOne : (row + 1) * kOne - y;
        const uint32_t share = near_x * near_y;
        uint32_t* const line = &lines[((row + below) * kGrid + column + right) * 4];
        line[width > height ? 0 : 2] += share * straight;
        line[(to.x > from.x) == (to.y > from.y) ? 1 : 3] += share * slanted * 3 / 2;
      }
    }
  }
  for (size_t i = 0; i < lines.size(); ++i) {
    values[i] = static_cast<int16_t>(std::min(static_cast<int>(std::sqrt(static_cast<double>(lines[i]))) / 4, 255));
  }

  int16_t* const others = places + 2 * kPoints;
  others[std::clamp<uint32_t>(ink.m_strokes.size(), 1, 4) - 1] = kYes;
  uint32_t dots = 0;
  for (const Shape& shape : ink.m_shapes) {
    if (shape.m_type != Shape::kDot || shape.m_points.empty()) continue;
    ++dots;
    others[9] = static_cast<int16_t>(std::min<int>(shape.m_points[0].y, kSide));
  }
  others[4 + std::min(dots, 2U)] = kYes;
  // Ink of a few units is as good as a dot.
  constexpr int kLeast = 15;
  (void)InkAnalyzer::GetBound(&ink.m_rawStrokes, &box, InkAnalyzer::kSkipNone);
  const int width = box.right - box.left + kLeast, height = box.bottom - box.top + kLeast;
  others[7] = static_cast<int16_t>(255 * width / (width + height));
  others[8] = static_cast<int16_t>(std::min(length / 4, 255U));
  const Corner corner = FindCorner(ink);
  others[10] = corner.turn;
  others[11] = static_cast<int16_t>(std::min<int>(corner.at.x, kSide));
  others[12] = static_cast<int16_t>(std::min<int>(corner.at.y, kSide));
}

void ShapeNet::Judge(const Weights& weights, const ShapeInputs& inputs, Outputs* outputs) {
  std::array<int16_t, kHidden> hidden;
  for (uint32_t i = 0; i < kHidden; ++i) {
    int32_t sum = weights.hidden_bias[i];
    for (uint32_t k = 0; k < ShapeInputs::kCount; ++k) sum += weights.hidden[i][k] * inputs.values[k];
    hidden[i] = static_cast<int16_t>(std::clamp(sum >> (kHiddenWeightBits - kHiddenBits), 0, kMostHidden));
  }
  for (uint32_t i = 0; i < kOutputs; ++i) {
    int32_t sum = weights.output_bias[i];
    for (uint32_t k = 0; k < kHidden; ++k) sum += weights.output[i][k] * hidden[k];
    (*outputs)[i] = sum >> (kHiddenBits + kOutputWeightBits - kOutputBits);
  }
}

void ShapeNet::Rank(const Letters& letters, uint32_t trust, const MatchTable::Characters& allowed, Ink* ink) {
  // How much less likely a character must be to count as twice as far, and at most as much. Shares of `kAll`.
  constexpr int64_t kDoubled = 3 << kOutputBits;
  constexpr int64_t kMost = 8 << kOutputBits;
  constexpr int64_t kAll = 100;
  constexpr int64_t kNear = 150;  // what is nearer than this counts as that near

  if (ink->m_candidates.empty() || ink->m_strokes.empty()) return;
  Outputs outputs;
  const bool is_ascii = letters.first == kAscii.first;
  Judge(is_ascii ? kAsciiWeights : kHebrewWeights, ShapeInputs(*ink), &outputs);
  if (is_ascii) {
    Offer(outputs, allowed, ink);
    ShareAmongAlike(*ink, &outputs);
  }
  const uint32_t count = std::min(ink->m_candidates.size(), ink->m_scores.size());
  const auto get = [&](uint32_t i) {
    const WideChar c = GetCharacter(*ink, i);
    return letters.Has(c) ? outputs[c - letters.first] : INT32_MIN;
  };
  int64_t likeliest = INT32_MIN;
  for (uint32_t i = 0; i < count; ++i) likeliest = std::max<int64_t>(likeliest, get(i));
  for (uint32_t i = 0; i < count; ++i) {
    if (get(i) == INT32_MIN) continue;
    // A straight line between the powers of two, without fractions.
    const int64_t less = std::min(likeliest - get(i), kMost) * trust / kAll;
    const int64_t far = (ink->m_scores[i] + kNear) << (less / kDoubled);
    ink->m_scores[i] = static_cast<uint32_t>(far + far * (less % kDoubled) / kDoubled - kNear);
  }
  for (uint32_t i = 1; i < count; ++i) {
    for (uint32_t k = i; k > 0 && ink->m_scores[k] < ink->m_scores[k - 1]; --k) {
      std::swap(ink->m_scores[k], ink->m_scores[k - 1]);
      std::swap(ink->m_candidates[k], ink->m_candidates[k - 1]);
    }
  }
}

}  // namespace SCRB
