/*
 * Builds the packed table of templates and packs inks into the same form. Update collects the
 * matching templates of all sets, sorts them, then packs each one that fits: its points go into an
 * outline, and its strokes into a shared pool where equal strokes get one id. Entries that don't
 * fit stay in the list with 0 points. The sorting must come first, because an entry's outline is
 * found by its position and GetEntries searches by stroke count.
 */
#include "hwr/apexor/match_table.h"

#include <algorithm>
#include <tuple>

#include "hwr/apexor/ink_analyzer.h"

namespace SCRB {
namespace {

constexpr uint32_t kNone = 0xFFFFFFFF;

bool Fits(tagPoint point) { return point.x <= kMaxPackedCoordinate && point.y <= kMaxPackedCoordinate; }

// 0 when the ink doesn't fit the packed form.
uint8_t CountPoints(const InkRO& ink) {
  // Pack walks strokes and slopes side by side, so their numbers must agree.
  if (ink.slopes().size() != ink.strokes().size()) return 0;
  uint32_t points = 0;
  for (const StrokeRO stroke : ink.strokes()) {
    points += stroke.size();
    if (stroke.size() == 0 || points > kMaxPackedPoints) return 0;
    for (uint32_t i = 0; i < stroke.size(); ++i) {
      if (!Fits(stroke[i])) return 0;
    }
  }
  return static_cast<uint8_t>(points);
}

// Packs the sizes from the top byte down, so that comparing two numbers compares the strokes in
// order: sizes 5 and 3 give 0x0503000000000000. Strokes after the eighth don't count.
uint64_t GetSizes(const InkRO& ink) {
  uint64_t sizes = 0;
  int shift = 64;
  for (const StrokeRO stroke : ink.strokes()) {
    if ((shift -= 8) < 0) break;
    sizes |= uint64_t{std::min(stroke.size(), 0xFFu)} << shift;
  }
  return sizes;
}

void Add(tagPoint point, uint32_t index, Outline* outline) {
  outline->v[index] = static_cast<uint8_t>(point.x);
  outline->v[kMaxPackedPoints + index] = static_cast<uint8_t>(point.y);
}

}  // namespace

bool MatchTable::Update(const vector<const InkSetRO*>& sets, const CharSet& charSet) {
  // Stays false on each early return, so a table that was only partly built never passes for
  // current.
  m_valid = false;
  ++m_version;
  if (!Collect(sets, charSet)) return false;
  m_strokeIds.Clear();
  m_strokes.Clear();
  m_points.Clear();
  m_outlines.Clear();
  m_slots.Clear();
  // At most half of the slots are taken.
  uint32_t slots = 1;
  // Starting from 1 keeps the modulus in AddStroke above zero and leaves a free slot to end its
  // search. The cap suffices because a packed template has no empty strokes, hence at most 32 of
  // them.
  for (const Entry& entry : m_entries) slots += 2 * std::min<uint32_t>(entry.stroke_count, kMaxPackedPoints);
  if (!m_slots.Resize(slots, kNone) || !m_outlines.Resize(m_entries.size())) return false;
  for (Entry& entry : m_entries) {
    if (!Pack(sets[entry.set]->m_templates[entry.index], &entry)) return false;
  }
  // Has to follow the packing, since AddStroke appends at the end of m_points.
  if (!m_points.Resize(m_points.size() + kMaxPackedPoints)) return false;
  m_revision = charSet.revision();
  m_valid = true;
  return true;
}

bool MatchTable::Collect(const vector<const InkSetRO*>& sets, const CharSet& charSet) {
  struct SortedEntry {
    uint64_t sizes;  // of its first strokes, a byte each
    Entry entry;
  };
  vector<SortedEntry> found;
  vector<int32_t> list;
  m_characters.reset();
  for (uint32_t set = 0; set < sets.size(); ++set) {
    const vector<InkRO>& templates = sets[set]->m_templates;
    // Without room for all, some would be missing from the list.
    if (!list.reserve(static_cast<int32_t>(templates.size()))) return false;
    sets[set]->GetMatchList(charSet, &list);
    for (int32_t index : list) {
      const InkRO& ink = templates[index];
      const CodeRO code = ink.code();
      if (code.size() == 1 && code.first() < m_characters.size()) m_characters.set(code.first());
      Entry entry{.set = static_cast<uint16_t>(set),
                  .index = static_cast<uint16_t>(index),
                  .stroke_count = static_cast<uint16_t>(ink.strokes().size())};
      entry.points = CountPoints(ink);
      uint32_t dots = 0;
      (void)InkAnalyzer::GetDotSize(ink, &dots);
      entry.dots = static_cast<uint16_t>(std::min(dots, 0xFFFFu));
      if (!found.push_back({GetSizes(ink), entry})) return false;
    }
  }
  // Set and index come last to break ties, so the order is the same for the same input.
  std::sort(found.begin(), found.end(), [](const SortedEntry& a, const SortedEntry& b) {
    return std::tie(a.entry.stroke_count, a.entry.points, a.sizes, a.entry.set, a.entry.index) <
           std::tie(b.entry.stroke_count, b.entry.points, b.sizes, b.entry.set, b.entry.index);
  });
  m_entries.Clear();
  if (!m_entries.reserve(static_cast<int32_t>(found.size()))) return false;
  for (const SortedEntry& sorted : found) m_entries.push_back(sorted.entry);
  return true;
}

bool MatchTable::Pack(const InkRO& ink, Entry* entry) {
  // `strokes` stays kNotPacked here, so it must not be used as an index for such an entry.
  if (entry->points == 0) return true;
  entry->strokes = m_strokeIds.size();
  Outline& outline = m_outlines[entry - m_entries.data()];
  uint32_t at = 0;
  auto slopes = ink.slopes().begin();
  for (const StrokeRO stroke : ink.strokes()) {
    const QSlopeRO codes = *slopes;
    ++slopes;
    PackedPoint points[kMaxPackedPoints];
    for (uint32_t i = 0; i < stroke.size(); ++i) {
      const tagPoint point = stroke[i];
      // x = 3, y = 2 and code 5 give 0x05050203.
      points[i] = point.x | uint32_t{point.y} << 8 | uint32_t{codes[i]} * 0x1010000;
      Add(point, at++, &outline);
    }
    if (!AddStroke({points, stroke.size()})) return false;
  }
  return true;
}

// Looks the stroke up by the hash of its points, stepping to the next slot on a collision. An
// equal stroke lends its id; otherwise the free slot where the search ended takes a new one.
bool MatchTable::AddStroke(std::span<const PackedPoint> points) {
  uint32_t hash = 2166136261u;
  for (const PackedPoint point : points) hash = (hash ^ point) * 16777619u;
  uint32_t slot = hash % m_slots.size();
  for (; m_slots[slot] != kNone; slot = (slot + 1) % m_slots.size()) {
    const Stroke& stroke = m_strokes[m_slots[slot]];
    const PackedPoint* const first = m_points.data() + stroke.first_point;
    // Lengths are compared too, so a stroke that merely begins like another gets its own id.
    if (std::equal(points.begin(), points.end(), first, first + stroke.size))
      return m_strokeIds.push_back(m_slots[slot]);
  }
  // The id is the index that the stroke gets in the push below. If a push fails, Update fails too,
  // and the next one clears the slots.
  m_slots[slot] = m_strokes.size();
  if (!m_strokeIds.push_back(m_slots[slot]) ||
      !m_strokes.push_back({m_points.size(), static_cast<uint32_t>(points.size())})) {
    return false;
  }
  return std::all_of(points.begin(), points.end(), [this](PackedPoint point) { return m_points.push_back(point); });
}

std::span<const MatchTable::Entry> MatchTable::GetEntries(uint32_t strokes) const {
  const Entry* first = std::partition_point(m_entries.begin(), m_entries.end(),
                                            [strokes](const Entry& entry) { return entry.stroke_count < strokes; });
  // Continues from `first`, where no smaller count is left. For counts 1, 1, 2, 3 and strokes = 2
  // the span holds just the third entry; without a match it's empty.
  const Entry* last = std::partition_point(first, m_entries.end(),
                                           [strokes](const Entry& entry) { return entry.stroke_count == strokes; });
  return {first, last};
}

PackedInk::PackedInk(const Ink& ink) {
  if (ink.m_strokes.size() > kMaxPackedPoints) return;
  for (const Ink::Stroke& stroke : ink.m_strokes) {
    const uint32_t size = stroke.m_points.size();
    // Compares with the room left: after 30 points a stroke of 3 is refused, since only 2 still
    // fit.
    if (size == 0 || size > kMaxPackedPoints - points || stroke.m_slopes.size() != size) return;
    stroke_sizes[strokes++] = static_cast<uint8_t>(size);
    for (uint32_t i = 0; i < size; ++i, ++points) {
      if (!Fits(stroke.m_points[i])) return;
      Add(stroke.m_points[i], points, &outline);
      // The mask keeps the code within 0 to 7, the rows of the weight table.
      slopes[points] = stroke.m_slopes[i] & 7;
    }
  }
  // Reached only when every stroke fitted; an ink without strokes still doesn't count as fitting.
  fits = points != 0;
}

}  // namespace SCRB
