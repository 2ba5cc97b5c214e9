#include "hwr/apexor/match_table.h"

#include <algorithm>
#include <tuple>

namespace SCRB {
namespace {

constexpr uint32_t kNoPosition = 0xFFFFFFFF;
constexpr uint32_t kMaxTemplates = 0x10000;  // per set; entries name them with 16 bits

bool Fits(tagPoint point) { return point.x <= kMaxPackedCoordinate && point.y <= kMaxPackedCoordinate; }

bool Fits(const InkRO& ink) {
  if (ink.slopes().size() != ink.strokes().size()) return false;
  uint32_t points = 0;
  for (const StrokeRO stroke : ink.strokes()) {
    points += stroke.size();
    if (stroke.size() == 0 || points > kMaxPackedPoints) return false;
    for (uint32_t i = 0; i < stroke.size(); ++i) {
      if (!Fits(stroke[i])) return false;
    }
  }
  return points != 0;
}

}  // namespace

bool MatchTable::Update(const vector<const InkSetRO*>& sets, const CharSet& charSet) {
  if (m_valid && m_revision == charSet.revision()) return true;
  m_valid = false;
  m_x.Clear();
  m_y.Clear();
  m_slopes.Clear();
  m_strokeSizes.Clear();
  if (!Collect(sets, charSet)) return false;
  for (Entry& entry : m_entries) {
    m_positions[m_setStart[entry.set] + entry.index] = static_cast<uint32_t>(&entry - m_entries.begin());
    if (!Pack(sets[entry.set]->m_templates[entry.index], &entry)) return false;
  }
  m_revision = charSet.revision();
  m_valid = true;
  return true;
}

bool MatchTable::Collect(const vector<const InkSetRO*>& sets, const CharSet& charSet) {
  m_entries.Clear();
  m_setStart.Clear();
  uint32_t total = 0;
  vector<int32_t> list;
  for (uint32_t set = 0; set < sets.size(); ++set) {
    const vector<InkRO>& templates = sets[set]->m_templates;
    if (!m_setStart.push_back(total)) return false;
    total += templates.size();
    sets[set]->GetMatchList(charSet, &list);
    for (int32_t index : list) {
      if (static_cast<uint32_t>(index) >= kMaxTemplates) continue;
      const InkRO& ink = templates[index];
      const Entry entry{.set = static_cast<uint16_t>(set),
                        .index = static_cast<uint16_t>(index),
                        .strokes = static_cast<uint16_t>(ink.strokes().size()),
                        .has_shapes = !ink.shapes().empty()};
      if (!m_entries.push_back(entry)) return false;
    }
  }
  std::sort(m_entries.begin(), m_entries.end(), [](const Entry& a, const Entry& b) {
    return std::tie(a.strokes, a.set, a.index) < std::tie(b.strokes, b.set, b.index);
  });
  m_positions.Clear();
  return m_positions.Resize(total, kNoPosition);
}

bool MatchTable::Pack(const InkRO& ink, Entry* entry) {
  if (!Fits(ink)) return true;
  entry->first_point = m_x.size();
  entry->first_stroke = m_strokeSizes.size();
  bool ok = true;
  for (const StrokeRO stroke : ink.strokes()) {
    ok = ok && m_strokeSizes.push_back(static_cast<uint8_t>(stroke.size()));
    for (uint32_t i = 0; i < stroke.size(); ++i) {
      ok = ok && m_x.push_back(static_cast<int16_t>(stroke[i].x)) && m_y.push_back(static_cast<int16_t>(stroke[i].y));
    }
  }
  for (const QSlopeRO slopes : ink.slopes()) {
    for (uint32_t i = 0; i < slopes.size(); ++i) ok = ok && m_slopes.push_back(slopes[i]);
  }
  if (!ok) return false;
  entry->points = static_cast<uint16_t>(m_x.size() - entry->first_point);
  while (m_x.size() % 8 != 0) {
    if (!m_x.push_back(0) || !m_y.push_back(0) || !m_slopes.push_back(0)) return false;
  }
  return true;
}

std::span<const MatchTable::Entry> MatchTable::GetEntries(uint32_t strokes) const {
  const Entry* first = std::partition_point(m_entries.begin(), m_entries.end(),
                                            [strokes](const Entry& entry) { return entry.strokes < strokes; });
  const Entry* last =
      std::partition_point(first, m_entries.end(), [strokes](const Entry& entry) { return entry.strokes == strokes; });
  return {first, last};
}

const MatchTable::Entry* MatchTable::Find(uint16_t set, uint16_t index) const {
  const uint32_t position = m_positions[m_setStart[set] + index];
  return position == kNoPosition ? nullptr : &m_entries[position];
}

PackedInk::PackedInk(const Ink& ink) {
  if (ink.m_strokes.size() > kMaxPackedPoints) return;
  for (const Ink::Stroke& stroke : ink.m_strokes) {
    const uint32_t size = stroke.m_points.size();
    if (size == 0 || size > kMaxPackedPoints - points || stroke.m_slopes.size() != size) return;
    stroke_sizes[strokes++] = static_cast<uint8_t>(size);
    for (uint32_t i = 0; i < size; ++i, ++points) {
      if (!Fits(stroke.m_points[i])) return;
      x[points] = static_cast<int16_t>(stroke.m_points[i].x);
      y[points] = static_cast<int16_t>(stroke.m_points[i].y);
      slopes[points] = stroke.m_slopes[i] & 7;
    }
  }
  fits = points != 0;
}

}  // namespace SCRB
