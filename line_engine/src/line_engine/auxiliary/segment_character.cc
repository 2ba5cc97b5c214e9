// The frames of a known character are matched with its chain of states. Where the path goes from one radical to the
// next, the ink is cut; a cut close to the end of a stroke moves there.

#include <algorithm>
#include <optional>

#include "line_engine/auxiliary/chain.h"
#include "line_engine/base.h"

namespace line_engine {

namespace {

using Variant = StrokeModels::Variant;

// The variant that costs least; the only one isn't matched.
std::optional<Variant> FindBestVariant(const StrokeModels& models, const Frames& frames, uint32_t code) {
  std::array<Variant, StrokeModels::kMaxVariants> variants;
  const int count = models.FindVariants(code, variants);
  // Left unmatched to save the work; the caller still builds its chain and checks its cost.
  if (count == 1) return variants[0];
  std::optional<Variant> best;
  int64_t best_cost = kUnscored;
  for (int i = 0; i < count; i++) {
    Chain chain;
    if (!chain.Add(models, variants[i])) continue;
    const int64_t cost = Match(frames, chain);
    // Starting from kUnscored, this also rejects variants that don't match at all. Of equal costs
    // the earlier variant wins.
    if (cost >= best_cost) continue;
    best = variants[i];
    best_cost = cost;
  }
  return best;
}

// The frames of a radical.
struct Part {
  StrokeModels::Radical radical;
  // Counted along the whole character's chain, as the path is, so subtracting it from a path entry
  // gives the state within the radical.
  int first_state;
  // The frames from `first` up to but not including `end`; equal when the path gives the radical
  // none.
  int first;
  int end;
};

int FindParts(const StrokeModels& models, const Variant& variant, const uint8_t* path, int frames, Part* parts) {
  // State and frame only move forward together, which needs a path that never goes back. For
  // radicals of 3 and 2 states with a link state between, the path 0 1 2 3 3 4 5 gives the frames
  // 0 to 2 and 5 to 6. The caller provides room for every radical of the variant.
  int state = 0, at = 0;
  for (int r = 0; r < variant.radicals.size; r++) {
    Part& part = parts[r];
    if (!models.GetRadical(variant.radicals[r], &part.radical)) return 0;
    // A link state stands between two radicals and belongs to neither, so its frames fall outside
    // both parts.
    if (r && models.HasLinkStates()) state++;
    while (at < frames && path[at] < state) at++;
    part.first_state = state;
    part.first = at;
    state += part.radical.states;
    while (at < frames && path[at] < state) at++;
    part.end = at;
  }
  return variant.radicals.size;
}

// How well the frames lie in the places that their states have within a radical.
uint32_t ScorePlaces(const StrokeModels& models, const Frames& frames, const uint8_t* path,
                     std::span<const Part> parts) {
  constexpr int kSide = 16, kTable = kSide * kSide;
  int64_t sum = 0, count = 0;
  for (const Part& part : parts) {
    if (!part.radical.places || part.first == part.end) return kUnscored;
    // The points hold one entry ahead of the first frame, so frame t is at t + 1.
    const auto points = std::span(frames.points).subspan(part.first + 1, part.end - part.first);
    const auto [left, right] =
        std::minmax_element(points.begin(), points.end(), [](auto& a, auto& b) { return a.x < b.x; });
    const auto [top, bottom] =
        std::minmax_element(points.begin(), points.end(), [](auto& a, auto& b) { return a.y < b.y; });
    // The longer side serves for both axes, which keeps the proportions. The added 1 prevents a
    // division by zero and keeps sites below 16: in a width of 100, offset 99 falls in column 15.
    const int size = std::max(right->x - left->x, bottom->y - top->y) + 1;
    for (int t = part.first; t < part.end; t++) {
      const Frames::Place& p = frames.points[t + 1];
      const int site = (p.x - left->x) * kSide / size + kSide * ((p.y - top->y) * kSide / size);
      // Each state names one table of 16 by 16 bytes, read at the cell where the frame lies.
      const uint8_t* table =
          models.Section(8, uint64_t{kTable} * part.radical.places[path[t] - part.first_state], kTable);
      if (!table) return kUnscored;
      sum += table[site];
      count++;
    }
  }
  // A mean of 10 gives 1280. The clip keeps a poor but real score apart from kUnscored.
  return count ? static_cast<uint32_t>(std::min<int64_t>(sum * 128 / count, kUnscored - 1)) : kUnscored;
}

// Turns the frame ranges of the parts into ranges of ink entries. It only refers to the frames,
// ink and path, so they must outlive it, and there must be at least one stroke.
class Cutter {
 public:
  Cutter(const Frames& frames, const InkPoint* ink, const uint8_t* path) : m_frames(frames), m_ink(ink), m_path(path) {}

  void Cut(std::span<const Part> parts, CharacterSegments* segments) const {
    const int end = m_frames.strokes[m_frames.stroke_count - 1].ink_end;
    RadicalRange range{0, end};
    for (size_t r = 0; r + 1 < parts.size(); r++) {
      // `close` is the first frame behind this radical and `open` the first of the next; they
      // differ when a link state took frames.
      const int close = parts[r].end, open = parts[r + 1].first;
      int next;
      // At a stroke's end nothing of the ink is left out but the entry behind its last point, so
      // the next range starts one further.
      if (const int stroke_end = FindStrokeEnd(close); stroke_end >= 0) {
        range.last = stroke_end;
        next = stroke_end + 1;
      } else {
        // Within a stroke the radicals leave out what lies between them.
        range.last = EntryOf(close - RunBefore(close) / 2);
        // Both cuts lie half a run inside their radical. If the last state holds the 4 frames
        // before 10 the range ends at frame 8; if the next radical's first state holds 6 frames
        // from 12, it starts at frame 15.
        next = EntryOf(open + RunFrom(open) / 2);
      }
      Add(range, segments);
      range = {next, end};
    }
    Add(range, segments);
    if (!segments->count) return;
    // Ranges may have been dropped as empty, so the remaining ones are stretched: a single one
    // covers the ink from its start, and the last one always reaches the end.
    if (segments->count == 1) segments->ranges[0].first = 0;
    segments->ranges[segments->count - 1].last = end;
  }

 private:
  static void Add(const RadicalRange& range, CharacterSegments* segments) {
    // At most one range is added for each part, so the caller's limit on radicals also bounds this
    // array.
    if (range.first < range.last) segments->ranges[segments->count++] = range;
  }

  // A part may end behind the last frame, so the index is clamped before it is moved past the
  // entry ahead of the first frame.
  int TraceOf(int frame) const { return m_frames.sources[std::clamp(frame, 0, m_frames.count - 1) + 1][0]; }
  int EntryOf(int frame) const { return m_frames.ink[TraceOf(frame)]; }

  int RunBefore(int frame) const {
    // Counts the frames just before `frame` that share one state. For frame 0 the loop stops
    // before it reads the path, and the run is 0.
    int start = frame;
    while (start > 0 && m_path[start - 1] == m_path[frame - 1]) start--;
    return frame - start;
  }
  int RunFrom(int frame) const {
    int end = frame;
    while (end < m_frames.count && m_path[end] == m_path[frame]) end++;
    return end - frame;
  }

  // The length of a stroke's ink from one of its entries to another.
  int LengthOf(int from, int to) const {
    int length = 0;
    for (int i = from; i < to; i++)
      length += VectorLength(m_ink[i + 1].X() - m_ink[i].X(), m_ink[i + 1].Y() - m_ink[i].Y());
    return length;
  }

  // The end of a stroke near which a frame lies, as an entry of the ink; -1 when there is none.
  int FindStrokeEnd(int frame) const {
    const int at = TraceOf(frame);
    for (int s = 0; s < m_frames.stroke_count; s++) {
      const Frames::Stroke& stroke = m_frames.strokes[s];
      const int before = s ? m_frames.strokes[s - 1].ink_end : 0;
      // A trace point ahead of this stroke but behind the one before lies between them, so the cut
      // goes to the earlier stroke's end.
      if (at < stroke.first) return before;
      if (at > stroke.last) continue;
      constexpr int kNear = 48;
      const int first = m_frames.ink[stroke.first], last = stroke.ink_end - 1, entry = m_frames.ink[at];
      const int passed = LengthOf(first, entry), left = LengthOf(entry, last), length = passed + left;
      const int share = length >= 20 ? 6 : 2;
      // Near means at most 48 and less than a sixth of the stroke, or less than half if it is
      // shorter than 20. In a stroke of 240, a cut after 30 moves back to the previous end, while
      // one after 45 stays within the stroke, since 6 * 45 exceeds 240.
      if (length > share * passed && passed >= 1 && passed <= kNear) return before;
      return length > share * left && left <= kNear ? stroke.ink_end : -1;
    }
    return m_frames.strokes[m_frames.stroke_count - 1].ink_end;
  }

  const Frames& m_frames;
  const InkPoint* m_ink;
  const uint8_t* m_path;
};

}  // namespace

CharacterSegments Seg_SegmentAChar(const StrokeModels& models, const InkPoint* ink, uint32_t code) {
  // Filled in stages, so a caller may get a score without places or ranges, or nothing beyond the
  // defaults.
  CharacterSegments segments;
  if (!models || !ink) return segments;
  Frames frames;
  MakeFrames(models, FrameUse::kCharacters, ink, &frames);
  const std::optional<Variant> variant = FindBestVariant(models, frames, code);
  Chain chain;
  if (!variant || !frames.count || !chain.Add(models, *variant)) return segments;
  uint8_t path[Frames::kMax];
  // A longer chain is matched for its cost alone; then there is a score but no cut.
  const bool has_path = chain.size < kMaxPath;
  const int64_t cost = Match(frames, chain, has_path ? path : nullptr);
  if (cost >= kUnscored) return segments;
  // The cost per frame in units of 1/512, so long and short ink compare: 300 over 60 frames gives
  // 2560.
  segments.score = static_cast<uint32_t>(std::min<int64_t>(cost * 512 / frames.count, kUnscored - 1));
  if (!has_path || !models.HasPlaces() || variant->radicals.size > CharacterSegments::kMax) return segments;

  Part parts[CharacterSegments::kMax];
  const std::span<const Part> found(parts, FindParts(models, *variant, path, frames.count, parts));
  if (found.empty()) return segments;
  segments.place_score = ScorePlaces(models, frames, path, found);
  Cutter(frames, ink, path).Cut(found, &segments);
  return segments;
}

}  // namespace line_engine
