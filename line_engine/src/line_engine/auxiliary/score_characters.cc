/*
 * Scores the candidates for a piece of ink and brings those scores to a scale on which characters
 * of different complexity can be compared. Costs come from matching the ink's frames with chains
 * of states, and a lower distance is a better one. The normalizing functions then estimate how
 * many states the leading candidates have, pick a line by that number and map each distance along
 * it. They rely on the order of the list: the first candidate decides whether the line is shifted,
 * and the first four decide the complexity.
 */
#include <algorithm>
#include <array>
#include <iterator>

#include "line_engine/auxiliary/chain.h"

namespace line_engine {

namespace {

// The straight line by which scores of characters of one complexity are brought to a common scale.
struct Line {
  // A score equal to `base` becomes `target`, and each `scale` above it adds kPerScale. A scale of
  // 0 leaves scores as they are.
  int base;
  int target;
  int scale;
};
constexpr int kComplexities = 76;
constexpr int kSimple = 12;
constexpr int kPerScale = 3000;

// Of these tables a few rows are measured; the others lie between.
template <size_t kRows, size_t kKnown>
constexpr std::array<Line, kRows> Interpolate(const std::pair<int, Line> (&known)[kKnown]) {
  // The known rows must ascend and start at 0. Row 10 of kLines lies halfway between rows 0 and
  // 20, so its base is 35946 + 3779 * 10 / 20 = 37835.
  std::array<Line, kRows> rows{};
  size_t next = 1;
  for (int i = 0; i < static_cast<int>(kRows); i++) {
    // One step per row is enough, as the known rows are distinct and ascending. Row 20 still
    // belongs to the first pair and gets exactly its measured values; row 21 moves on.
    if (i > known[next].first && next + 1 < kKnown) next++;
    const auto& [from, a] = known[next - 1];
    const auto& [to, b] = known[next];
    // Rows past the last known one repeat it, because `at` stops at `length`: rows 66 to 75 of
    // kLines equal row 65.
    const int at = std::min(i, to) - from, length = to - from;
    rows[i] = {a.base + (b.base - a.base) * at / length, a.target + (b.target - a.target) * at / length,
               a.scale + (b.scale - a.scale) * at / length};
  }
  return rows;
}

constexpr auto kLines = Interpolate<kComplexities>(
    {{0, {35946, 7503, 10873}}, {20, {39725, 30000, 2030}}, {40, {40070, 30000, 1700}}, {65, {40776, 30000, 1646}}});
constexpr auto kPlainLines =
    Interpolate<75>({{0, {14308, 30000, 4818}}, {1, {10999, 30000, 2853}}, {74, {12642, 30000, 2261}}});

// With row 20 of kLines a score of 41755 lies one scale of 2030 above the base 39725 and becomes
// 33000. The 64-bit score keeps the product from overflowing.
int64_t Scale(const Line& line, int64_t score) {
  return line.scale ? (score - line.base) * kPerScale / line.scale + line.target : score;
}

void Rescale(const Line& line, std::span<Candidate> candidates) {
  for (Candidate& c : candidates) {
    const int64_t score = Scale(line, c.distance);
    // Clipped before the cast, as a score far below the base is negative and would wrap to a huge
    // distance.
    c.distance = static_cast<uint32_t>(score > 65534 ? 65535 : std::max<int64_t>(score, 0));
  }
}

// Simple characters never look better than `floor`.
void RescaleAbove(Line line, int complexity, int floor, std::span<Candidate> candidates) {
  // The whole line moves rather than the first score alone, so the gaps between candidates stay.
  // With base 900, target 0, scale 3000 and floor 500, a first distance of 1000 would give 100;
  // the base becomes 500 and the result 500.
  if (complexity <= kSimple && Scale(line, candidates[0].distance) < floor) {
    line.base =
        static_cast<int>(int64_t{candidates[0].distance} - int64_t{floor - line.target} * line.scale / kPerScale);
  }
  Rescale(line, candidates);
}

// The mean number of states of the leading candidates' variants.
int ComplexityOf(const StrokeModels& models, std::span<const Candidate> candidates) {
  int variants = 0, states = 0;
  for (const Candidate& c : candidates.first(std::min<size_t>(candidates.size(), 4))) {
    std::array<StrokeModels::Variant, StrokeModels::kMaxVariants> found;
    const int count = models.FindVariants(c.code, found);
    variants += count;
    for (int i = 0; i < count; i++) states += models.CountStates(found[i]);
  }
  // Rounds to the nearest whole number: 26 states in 3 variants give (1 + 26) / 3 = 9. The range
  // matches the rows of kLines, and candidates without variants count as 1.
  return variants ? std::clamp((variants / 2 + states) / variants, 0, kComplexities - 1) : 1;
}

// Look-alikes are no further apart than a step for each place in the list.
void AdjustSimilar(std::span<Candidate> candidates, uint32_t step) {
  static constexpr const char16_t* kGroups[] = {u"oO0。", u"i:", u"i1l|", u"ua", u"aGqQ",
                                                u"el",    u"yg", u"zZ2",  u"9q", u"lcC("};
  const auto first = candidates.first(std::min<size_t>(candidates.size(), 10));
  for (const char16_t* group : kGroups) {
    std::array<bool, 10> is_member{};
    for (; *group; group++) {
      // Only the first candidate with a code becomes a member; a later duplicate keeps its
      // distance.
      const auto at = std::find_if(first.begin(), first.end(), [&](const Candidate& c) { return c.code == *group; });
      if (at != first.end()) is_member[at - first.begin()] = true;
    }
    // Distances are only ever lowered, and only members raise the limit. With step 100, members at
    // 500, 900 and 550 become 500, 600 and 550, since the limit runs through 601 and 701. A
    // character in several groups takes its lowered distance into the next group.
    uint64_t limit = 0;
    for (size_t i = 0; i < first.size(); i++) {
      if (!is_member[i]) continue;
      first[i].distance =
          limit ? static_cast<uint32_t>(std::min<uint64_t>(first[i].distance, limit - 1)) : first[i].distance;
      // One more, since 0 says that none came yet.
      limit = (limit ? limit : uint64_t{first[i].distance} + 1) + step;
    }
  }
}

// Positions without a code lie between their neighbours.
void FillUnscored(std::span<Candidate> candidates) {
  constexpr uint32_t kUnknown = 30000;
  uint32_t smallest = kUnscored, largest = 0;
  for (const Candidate& c : candidates) {
    if (c.code == kNoCode) continue;
    smallest = std::min(smallest, c.distance);
    largest = std::max(largest, c.distance);
  }
  const auto has_code = [](const Candidate& c) { return c.code != kNoCode; };
  // A filled position still has no code, so it never serves as a neighbour: between 200 and 400
  // two gaps both become 300. Gaps at the front take the smallest distance, or kUnknown if that is
  // 0, and gaps at the back take the largest.
  for (auto c = candidates.begin(); c != candidates.end(); ++c) {
    if (has_code(*c)) continue;
    const auto next = std::find_if(c, candidates.end(), has_code);
    // A reverse iterator made from `c` refers to the element before it, so the search starts at
    // the previous position.
    const auto previous = std::find_if(std::reverse_iterator(c), candidates.rend(), has_code);
    const bool has_next = next != candidates.end(), has_previous = previous != candidates.rend();
    c->distance = has_next && has_previous ? (previous->distance + next->distance) / 2
                  : has_next               ? (smallest ? smallest : kUnknown)
                  : has_previous           ? largest
                                           : kUnknown;
  }
}

}  // namespace

bool Apl_RecognizeChar(const StrokeModels& models, const InkPoint* ink, std::span<Candidate> candidates) {
  // On false the distances are left as they were.
  if (!models || !ink || candidates.empty() || !models.Header<uint32_t>(40)) return false;
  Frames frames;
  MakeFrames(models, FrameUse::kCharacters, ink, &frames);
  if (!frames.count) return false;
  for (Candidate& c : candidates) {
    if (c.code != kNoCode) c.distance = ScoreClass(models, frames, c.code);
  }
  FillUnscored(candidates);
  return true;
}

int Apl_RecogRadical(const StrokeModels& models, const InkPoint* ink, int first, int end, std::span<Candidate> found) {
  if (!models || !ink || found.empty()) return 0;
  Frames frames;
  MakeFrames(models, FrameUse::kRadicals, ink, &frames);
  size_t count = 0;
  // The range is half-open and clipped to the radicals there are. Without frames the loop doesn't
  // start and nothing is found.
  for (int id = std::max(first, 0); frames.count && id < std::min(end, models.RadicalCount()); id++) {
    Chain chain;
    StrokeModels::Radical radical;
    if (!models.GetRadical(id, &radical) || !chain.Add(models, radical)) continue;
    const Candidate c{static_cast<uint32_t>(id),
                      static_cast<uint32_t>(std::min<int64_t>(Match(frames, chain), kUnscored))};
    // `found` stays sorted up to `count`. Behind equal ones the new radical comes last, so it is
    // dropped when the list is full and it is no better than the last.
    const auto at = std::upper_bound(found.begin(), found.begin() + count, c);
    if (at == found.end()) continue;
    // Count first, then shift: in a full list of three, a new second entry moves the old second to
    // third place and the old third falls out.
    count += count < found.size();
    std::copy_backward(at, found.begin() + count - 1, found.begin() + count);
    *at = c;
  }
  return static_cast<int>(count);
}

void Apl_NormalizeScoreByComplexity(const StrokeModels& models, std::span<Candidate> candidates) {
  if (!models || candidates.empty()) return;
  // The model holds a row of three 16-bit numbers for each complexity, of which the third is
  // signed. Complexity 12 has its row at 140.
  const int complexity = ComplexityOf(models, candidates), row = 68 + 6 * complexity;
  const Line line{models.Header<uint16_t>(row), models.Header<uint16_t>(row + 2), models.Header<int16_t>(row + 4)};
  RescaleAbove(line, complexity, static_cast<int>(std::min(models.Header<uint32_t>(1044), kUnscored)), candidates);
  if (complexity <= kSimple) AdjustSimilar(candidates, models.Header<uint32_t>(1048));
}

void Apl_NormalizeScoreByComplexity_1(const StrokeModels& models, std::span<Candidate> candidates) {
  constexpr uint32_t kOffset = 28000;
  if (!models || candidates.empty()) return;
  const int complexity = ComplexityOf(models, candidates);
  // The bases of kLines lie near 36000 to 41000, so distances must be raised before they are
  // scaled. At complexity 20 a distance of 11725 becomes 39725 and then 30000.
  for (Candidate& c : candidates) c.distance += kOffset;
  // The floor sinks with complexity: 10000 with 500 per state leaves 4000 at complexity 12. The
  // difference may be negative, hence the signed 64 bits and the clamp.
  const int64_t floor = int64_t{models.Header<uint32_t>(1044)} - int64_t{complexity} * models.Header<uint32_t>(1048);
  RescaleAbove(kLines[complexity], complexity, static_cast<int>(std::clamp<int64_t>(floor, 0, kUnscored)), candidates);
}

void AdjustScore(std::span<Candidate> candidates, int complexity) {
  const int last = static_cast<int>(kPlainLines.size()) - 1;
  // Row 0 is for complexity 1. Values outside 1 to 75 use the nearest row.
  Rescale(kPlainLines[std::clamp(complexity - 1, 0, last)], candidates);
}

}  // namespace line_engine
