#include "hwr/feature/spacewidththreadhold.h"

#include <algorithm>
#include <cmath>

#include "hwr/feature/baseline.h"
#include "hwr/feature/corpusline.h"
#include "hwr/feature/segmentbound.h"

namespace kavrin::hwr {
namespace {

// A space between capitals or digits is narrower than they are high, but still far wider than the gaps between them.
// Answers a width between the two where the line has such a space, else `width`.
int64_t FindNarrowSpace(const FeatureMap& map, int64_t width) {
  const auto* bounds = map.Find<SegmentBound>();
  MutableArray<Rect> boxes;
  if (bounds == nullptr || !boxes.Assign(*bounds) || boxes.empty()) return width;
  std::sort(boxes.begin(), boxes.end(), [](const Rect& a, const Rect& b) { return a.left < b.left; });
  int64_t letters = 0;
  int64_t space = width;
  int64_t right = boxes.front().right;
  for (const Rect& box : boxes) {
    const int64_t gap = box.left - right;
    right = std::max<int64_t>(right, box.right);
    if (2 * gap < width) {
      letters = std::max(letters, gap);
    } else {
      space = std::min(space, gap);
    }
  }
  return letters > 0 && space < width && 2 * space >= 5 * letters ? (space + letters) / 2 : width;
}

// The gaps between neighbouring letters: strokes that overlap by more than half are one.
struct Gaps {
  int64_t usual = 0;   // the median
  int64_t narrow = 0;  // a quarter of them is no wider
  uint32_t count = 0;
};
// False without memory.
bool FindGaps(const SegmentBound::DataType& bounds, Gaps* found) {
  MutableArray<Rect> boxes;
  MutableArray<int64_t> gaps;
  if (!boxes.Assign(bounds) || !gaps.Reserve(boxes.size())) return false;
  std::sort(boxes.begin(), boxes.end(), [](const Rect& a, const Rect& b) { return a.left < b.left; });
  Rect letter = boxes.empty() ? Rect{} : boxes.front();
  for (uint32_t i = 1; i < boxes.size(); ++i) {
    const Rect& box = boxes[i];
    const int64_t overlap = int64_t{letter.right} - box.left;
    const int64_t narrow = std::min(letter.Width(), box.Width());
    if (overlap >= 0 && 2 * std::min(overlap, box.Width()) >= narrow) {
      letter.right = std::max(letter.right, box.right);
      continue;
    }
    gaps.PushBack(std::max<int64_t>(-overlap, 0));
    letter = {box.left, 0, std::max(letter.right, box.right), 0};
  }
  if (gaps.empty()) return true;
  int64_t* const middle = gaps.begin() + (gaps.size() - 1) / 2;
  std::nth_element(gaps.begin(), middle, gaps.end());
  const int64_t usual = *middle;
  int64_t* const quarter = gaps.begin() + (gaps.size() - 1) / 4;
  std::nth_element(gaps.begin(), quarter, gaps.end());
  *found = {usual, *quarter, gaps.size()};
  return true;
}

}  // namespace

Result SpaceWidthThreadhold::Run(const Trace&, const Segment&, FeatureMap& map) {
  const auto* zone = map.Find<BaseLine>();
  if (zone == nullptr) return KAVRIN_FAIL(kInvalidArgument);
  int64_t width = zone->Height();
  if (const auto* corpus = map.Find<CorpusLine>()) {
    const int64_t size = corpus->char_size;
    // Words like "area" have so many bars in the middle that only these rows count as the core zone.
    const int64_t zone_height = std::max(width, size / 2);
    // Among tall letters, as in "fill 42" or "THE END", the core zone takes in all of their height.
    width = 10 * width > 9 * size ? 6 * size / 10 : zone_height;
    // Letters of one height may be capitals.
    const int64_t narrow = corpus->trust ? zone_height : FindNarrowSpace(map, zone_height);
    if (narrow < zone_height) width = narrow;
  }
  (void)map.Store(new DataType({ClampToInt32(width)}));
  return kSuccess;
}

Result LatinSpaceWidthThreadhold::Run(const Trace&, const Segment&, FeatureMap& map) {
  // Learnt from lines whose letters are known.
  constexpr double kBorder = 1.5;
  constexpr double kLeast = 0.35;  // of a character's height, for letters that touch
  constexpr double kSure = 2.2;
  // Where words are single letters, as in "4 x 5", the usual gap is a space. So many characters high, none is wider,
  // and what is wider still is a space in any line.
  constexpr double kMostGap = 0.6;
  constexpr double kMostSure = 1.75;
  constexpr uint32_t kFewLetters = 3;
  const auto* corpus = map.Find<CorpusLine>();
  const auto* bounds = map.Find<SegmentBound>();
  if (corpus == nullptr || bounds == nullptr) return KAVRIN_FAIL(kInvalidArgument);
  Gaps gaps;
  if (!FindGaps(*bounds, &gaps)) return KAVRIN_FAIL(kOutOfMemory);
  const double size = corpus->char_size;
  // But where more letters stand evenly apart, as in the boxes of a form, they are a word.
  const bool is_spread = gaps.count >= kFewLetters && 2 * gaps.narrow >= gaps.usual;
  auto usual = static_cast<double>(gaps.usual);
  if (!is_spread) usual = std::min(usual, kMostGap * size);
  const double even = std::max(kLeast * size, kBorder * std::sqrt(size * usual));
  const double sure = is_spread ? kSure * even : std::min(kSure * even, kMostSure * size);
  (void)map.Store(new DataType(Width{ClampToInt32(std::llround(sure)), ClampToInt32(std::llround(even))}));
  return kSuccess;
}

Result DigitSpaceWidthThreadhold::Run(const Trace& trace, const Segment&, FeatureMap& map) {
  const auto* zone = map.Find<BaseLine>();
  const auto* corpus = map.Find<CorpusLine>();
  if (zone == nullptr || corpus == nullptr) return KAVRIN_FAIL(kInvalidArgument);
  // The core zone can end at the bar of a 7, far above the line.
  const int64_t bottom = std::max(zone->bottom, Trace::GetPointBound(trace.All()).bottom);
  const double height = static_cast<double>(bottom - corpus->top);
  (void)map.Store(new DataType({ClampToInt32(FindNarrowSpace(map, static_cast<int64_t>(height * 0.8)))}));
  return kSuccess;
}

}  // namespace kavrin::hwr
