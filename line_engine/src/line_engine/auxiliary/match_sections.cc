// A character as a string of segments is matched with its radicals one after the other. Each radical has several chains
// of states, of which any may fit.

#include <algorithm>
#include <array>

#include "line_engine/auxiliary/segment_string.h"
#include "line_engine/stroke_models.h"

namespace line_engine {

namespace {

constexpr int kSegmentScale = 1676;
constexpr int kMaxLevels = 24;
constexpr int kNever = 32767;

// What it costs to have come to a segment.
struct Cell {
  int cost = kNever;
  int states = 0;  // passed in all radicals

  // The limit lets kNever absorb whatever is added, so a place that can't be reached stays so.
  Cell Plus(int more) const { return {std::min(cost + more, kNever), states}; }
};

class SectionMatcher {
 public:
  explicit SectionMatcher(const SegmentString& string) : m_string(string) {}

  uint32_t Run(const StrokeModels& models, const StrokeModels::Variant& variant) {
    const int radicals = variant.radicals.size, segments = m_string.count;
    const bool links = models.HasLinkStates();
    if (!radicals || radicals > kMaxLevels || (links && radicals > 1 && !variant.section_links)) return kUnscored;
    std::array<StrokeModels::SectionRadical, kMaxLevels> records;
    int fewest = links ? radicals - 1 : 0, most = fewest;
    for (int r = 0; r < radicals; r++) {
      if (!models.GetSectionRadical(variant.radicals[r], &records[r])) return kUnscored;
      const uint8_t* counts = records[r].state_counts;
      fewest += *std::min_element(counts, counts + records[r].types);
      most += *std::max_element(counts, counts + records[r].types);
    }
    // A cheap test before the matching: with at least 8 and at most 12 states, only 5 to 23
    // segments are tried.
    if (segments <= fewest / 2 || segments >= 2 * most) return kUnscored;

    // A high of 0 tells Enter that no radical has been matched yet.
    m_low = m_high = 0;
    for (int r = 0; r < radicals; r++) {
      if (r && links) {
        const uint8_t* state =
            models.Section(12, uint64_t{StrokeModels::kSectionState} * (variant.section_links[r - 1] & 15),
                           StrokeModels::kSectionState);
        constexpr uint8_t kOne = 1;
        if (!state) return kUnscored;
        // A link is matched like a radical of one type with a single state.
        MatchLevel({1, &kOne, state});
      }
      MatchLevel(records[r]);
    }
    // All segments must be used up, so only the cell of the last one counts.
    const Cell& last = m_level[segments - 1];
    if (last.cost >= kNever || 2 * last.states < segments || last.states > 2 * segments) return kUnscored;
    // Taking a state or a segment alone counts its cost once, taking both counts it twice. The
    // weights of a path thus add up to its states plus its segments, and this is the mean cost in
    // 256ths: 900 over 8 states and 10 segments gives 900 * 256 / 18 = 12,800.
    return std::min<uint32_t>(last.cost * 256 / (last.states + segments), kUnscored - 1);
  }

 private:
  using Row = std::array<Cell, SegmentString::kMax>;

  int CostOf(const uint8_t* state, int segment) const {
    return state[std::min<int>(m_string.directions[segment], StrokeModels::kSectionState - 1)];
  }

  // The first state of a radical continues where the one before ended.
  Row Enter(const uint8_t* state, int end) const {
    Row row;
    for (int j = m_low; j < end; j++) {
      const int cost = CostOf(state, j);
      Cell enter;
      // The first radical can only begin at segment 0, a later one only behind a segment where the
      // one before may have ended.
      if (!m_high) {
        if (!j) enter = {2 * cost, 1};
      } else if (j) {
        const Cell& before = m_level[j - 1];
        enter = {std::min(before.cost + 2 * cost, kNever), before.states + 1};
      }
      row[j] = enter;
      if (j > m_low) {
        if (const Cell stay = row[j - 1].Plus(cost); stay.cost <= enter.cost) row[j] = stay;
      }
    }
    return row;
  }

  // Each type starts from m_level as the radical before left it, so the new row is stored only
  // when all types are done.
  void MatchLevel(const StrokeModels::SectionRadical& radical) {
    Row level;
    const int segments = m_string.count;
    int low = segments, high = 0;
    const uint8_t* state = radical.states;
    for (int type = 0; type < radical.types; type++) {
      int end = std::min(m_high + 2, segments);
      Row row = Enter(state, end);
      state += StrokeModels::kSectionState;
      const int states = radical.state_counts[type];
      for (int k = 1; k < states; k++, state += StrokeModels::kSectionState) {
        end = std::min(end + 2, segments);
        Row next;
        // The window's lower end moves by one segment for two states, its upper end by two
        // segments for each state. Cells outside it stay at kNever.
        for (int j = m_low + k / 2; j < end; j++) {
          // Three ways lead into a cell: keep the state and take a segment, take the state on the
          // same segment, or take both at double cost.
          const int cost = CostOf(state, j);
          const Cell together = row[j].Plus(cost);
          next[j] = j > m_low + k / 2 ? next[j - 1].Plus(cost) : Cell();
          const bool is_next_state = together.cost < next[j].cost;
          if (is_next_state) next[j] = together;
          bool entered = is_next_state;
          if (j) {
            if (const Cell diagonal = row[j - 1].Plus(2 * cost); diagonal.cost < next[j].cost) {
              next[j] = diagonal;
              entered = true;
            }
          }
          next[j].states += entered;
        }
        row = next;
      }
      // With m_low at 4, a type of 5 states can end from segment 6 on.
      low = std::min(low, m_low + (states - 1) / 2);
      high = std::max(high, end);
      for (int j = 0; j < segments; j++) {
        if (row[j].cost < level[j].cost) level[j] = row[j];
      }
    }
    m_level = level;
    m_low = low;
    m_high = high;
  }

  const SegmentString& m_string;
  Row m_level;
  // The segments at which the last radical may have ended.
  int m_low = 0;
  // One past the last of them.
  int m_high = 0;
};

}  // namespace

bool HMMS_SectRecognize(const StrokeModels& models, const InkPoint* ink, std::span<Candidate> candidates) {
  constexpr size_t kScored = 10;
  if (!models || !ink || !models.HasSections() || candidates.empty()) return false;
  const SegmentString string =
      MakeSegmentString(ink, SegmentScale(models.HeaderBytes(kSegmentScale)), SegmentCoding::kFine);
  if (!string.count) return false;
  uint32_t worst = 0;
  bool is_scored = false;
  // From here on the old distances are gone, even if the answer is false; the returns above leave
  // them as they were.
  for (Candidate& c : candidates) c.distance = kUnscored;
  for (Candidate& c : candidates.first(std::min(candidates.size(), kScored))) {
    std::array<StrokeModels::Variant, StrokeModels::kMaxVariants> variants;
    const int count = models.FindVariants(c.code, variants);
    for (int i = 0; i < count; i++) c.distance = std::min(c.distance, SectionMatcher(string).Run(models, variants[i]));
    if (c.distance == kUnscored) continue;
    worst = std::max(worst, c.distance);
    is_scored = true;
  }
  for (Candidate& c : candidates) {
    // Candidates behind the first ten, and those without a match, land just behind the worst
    // score: 6400 gives them 6500.
    if (c.distance == kUnscored && is_scored) c.distance = std::min(worst + worst / 64, kUnscored);
  }
  return is_scored;
}

}  // namespace line_engine
