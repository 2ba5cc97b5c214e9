/*
 * Sums up the heights of the main strokes in one record. Run drops the sub strokes, joins the rest
 * to blocks with BlockConstruct, cuts the blocks off at the base line and hands them to IsTrust
 * and HasSmall. Both of these compare the blocks with the size from EstimateCharSize, so the cut
 * has to come first. The stored char_size is a different figure, taken from the whole trace.
 */
#include "hwr/feature/corpusline.h"

#include <algorithm>
#include <numeric>

#include "hwr/arrangestroke/arrangestroke.h"
#include "hwr/arrangestroke/linesegmentation.h"
#include "hwr/feature/baseline.h"
#include "hwr/feature/mainsub.h"
#include "hwr/feature/segmentbound.h"

namespace kavrin::hwr {

Result CorpusLine::Run(const Trace& trace, const Segment& strokes, FeatureMap& map) {
  const auto* classes = FindArray<MainSub>(map, strokes.size());
  const auto* boxes = FindArray<SegmentBound>(map, strokes.size());
  const auto* zone = map.Find<BaseLine>();
  if (classes == nullptr || boxes == nullptr || zone == nullptr) return KAVRIN_FAIL(kInvalidArgument);

  Measures measures;
  // Neither accents nor tails make a small letter tall.
  MutableArray<Range> main;
  for (uint32_t i = 0; i < strokes.size(); ++i) {
    if (((*classes)[i] & MainSub::kSub) != 0) continue;
    measures.top = std::min(measures.top, (*boxes)[i].top);
    if (!main.PushBack(strokes[i])) return KAVRIN_FAIL(kOutOfMemory);
  }
  MutableArray<Block> blocks;
  if (!BlockConstruct(main, blocks)) return KAVRIN_FAIL(kOutOfMemory);
  for (Block& block : blocks) block.bottom = std::max(block.top, std::min(block.bottom, zone->bottom));
  measures.trust = IsTrust(blocks, zone->bottom);
  measures.has_small = HasSmall(blocks, zone->bottom);
  measures.char_size = LineSegmentation::EstimateCharSize(trace);
  (void)map.Store(new DataType(measures));
  return kSuccess;
}

bool CorpusLine::BlockConstruct(const MutableArray<Range>& strokes, MutableArray<Block>& blocks) {
  blocks.Clear();
  MutableArray<Rect> boxes;
  MutableArray<bool> taken;
  const uint32_t size = strokes.size();
  // With all room reserved here, the results of the later PushBack calls can be ignored.
  if (!blocks.Reserve(size) || !boxes.Reserve(size) || !taken.Reserve(size) || !taken.Resize(size)) return false;
  for (const Range& stroke : strokes) boxes.PushBack(Trace::GetPointBound(stroke));

  for (uint32_t i = 0; i < size; ++i) {
    if (taken[i]) continue;
    Block block{boxes[i], boxes[i].top, boxes[i].bottom};
    // Rows count only from strokes with points. The first such stroke replaces the block's rows,
    // and later ones widen them.
    bool has_points = Trace::HasPoints(strokes[i]);
    uint32_t last = i;
    const auto take = [&](uint32_t k) {
      const Rect& box = boxes[k];
      block.rect = block.rect.Union(box);
      if (Trace::HasPoints(strokes[k])) {
        block.top = has_points ? std::min(block.top, box.top) : box.top;
        block.bottom = has_points ? std::max(block.bottom, box.bottom) : box.bottom;
        has_points = true;
      }
      last = std::max(last, k);
      taken[k] = true;
    };
    // A stroke may overlap the block only once others have widened it.
    for (bool grew = true; grew;) {
      // Goes on until a pass takes nothing. Each further pass has taken a stroke before it, so the
      // loop ends.
      grew = false;
      for (uint32_t k = i + 1; k < size; ++k) {
        if (taken[k] || !ArrangeStroke::IsBlockOverlapped(block.rect, boxes[k])) continue;
        take(k);
        grew = true;
      }
    }
    // Strokes written between the first and the last of the block join it wherever they lie. They
    // widen the block, but no new search for overlaps follows.
    for (uint32_t k = i + 1; k < last; ++k) {
      if (!taken[k]) take(k);
    }
    blocks.PushBack(block);
  }
  return true;
}

int64_t CorpusLine::EstimateCharSize(const MutableArray<Block>& blocks) {
  if (blocks.empty()) return 0;
  MutableArray<int64_t> heights;
  if (!heights.Reserve(blocks.size())) return 0;
  for (const Block& block : blocks) heights.PushBack(block.height());
  // Heights 50, 30, 30, 30 leave 30 and 50 from the middle up, which gives 40. The upper part
  // holds at least one height, so the division is sound.
  int64_t* const half = heights.begin() + heights.size() / 2;
  std::nth_element(heights.begin(), half, heights.end());
  const int64_t mean = std::accumulate(half, heights.end(), int64_t{0}) / (heights.end() - half);
  return mean != 0 ? mean : blocks[0].height();
}

bool CorpusLine::IsTrust(const MutableArray<Block>& blocks, int32_t base_line) {
  // Percent of the character size by which a tall block may miss it, and of the ink's height that tall blocks may have.
  constexpr int64_t kTolerance = 10;
  constexpr int64_t kMaxTall = 80;
  const int64_t size = EstimateCharSize(blocks);
  // Also the way out when EstimateCharSize had no memory.
  if (size == 0) return false;
  int64_t total = 0;
  int64_t tall = 0;
  for (const Block& block : blocks) {
    total += block.height();
    if ((int64_t{base_line} - block.top - size) * 100 / size >= -kTolerance) tall += block.height();
  }
  return total != 0 && tall * 100 / total <= kMaxTall;
}

bool CorpusLine::HasSmall(const MutableArray<Block>& blocks, int32_t base_line) {
  const int64_t size = EstimateCharSize(blocks);
  // For size 50 this takes heights from 21 to 30 whose bottom is less than 5 above the base line.
  // With size 0 no height can meet both limits.
  return std::any_of(blocks.begin(), blocks.end(), [=](const Block& block) {
    // Signs are lower still, or stand above the line.
    return 10 * block.height() > 4 * size && 100 * block.height() < 62 * size &&
           10 * (int64_t{base_line} - block.bottom) < size;
  });
}

}  // namespace kavrin::hwr
