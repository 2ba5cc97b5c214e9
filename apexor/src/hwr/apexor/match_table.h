#pragma once

#include <span>

#include "hwr/apexor/template_set.h"

// The templates that may answer, copied once out of their images into the form that the classifiers run through. It
// depends only on the active sets and on the character set, so it's kept from ink to ink.
//
// Templates of unusual size stay where they are (`points` is 0) and are compared one by one from their image. So is
// everything when the ink itself doesn't fit: the packed form only speeds up the ordinary case.
namespace SCRB {

// What fits into the packed form. The bounds let a weighted distance of two points fit into a 16-bit lane several
// times.
inline constexpr uint32_t kMaxPackedPoints = 64;
inline constexpr int32_t kMaxPackedCoordinate = 1000;

class MatchTable : public Object {
 public:
  struct Entry {
    uint16_t set = 0;  // in the active sets
    uint16_t index = 0;
    uint16_t strokes = 0;
    uint16_t points = 0;        // of all strokes; 0: not packed
    uint32_t first_point = 0;   // in x(), y() and slopes()
    uint32_t first_stroke = 0;  // in stroke_sizes()
    bool has_shapes = false;
  };

  // Brings the table up to date; does nothing when neither sets nor character set changed. False without memory.
  [[nodiscard]] bool Update(const vector<const InkSetRO*>& sets, const CharSet& charSet);
  // The sets changed.
  void Invalidate() { m_valid = false; }

  // The templates with this number of strokes, ascending by set and index.
  std::span<const Entry> GetEntries(uint32_t strokes) const;
  // Null when the template doesn't take part.
  const Entry* Find(uint16_t set, uint16_t index) const;

  // One value per point, template after template, each filled up with zeros to a multiple of 8.
  const int16_t* x() const { return m_x.data(); }
  const int16_t* y() const { return m_y.data(); }
  const uint8_t* slopes() const { return m_slopes.data(); }
  // Points of each stroke.
  const uint8_t* stroke_sizes() const { return m_strokeSizes.data(); }

 private:
  bool Collect(const vector<const InkSetRO*>& sets, const CharSet& charSet);
  bool Pack(const InkRO& ink, Entry* entry);

  bool m_valid = false;
  uint32_t m_revision = 0;  // of the character set
  vector<Entry> m_entries;  // ascending by strokes, set and index
  vector<int16_t> m_x;
  vector<int16_t> m_y;
  vector<uint8_t> m_slopes;
  vector<uint8_t> m_strokeSizes;
  vector<uint32_t> m_setStart;   // where each set's templates begin in m_positions
  vector<uint32_t> m_positions;  // of every template of the sets, in m_entries
};

// The ink in the same form.
struct PackedInk {
  explicit PackedInk(const Ink& ink);

  bool fits = false;  // otherwise the rest has no meaning
  uint32_t strokes = 0;
  uint32_t points = 0;
  int16_t x[kMaxPackedPoints] = {};
  int16_t y[kMaxPackedPoints] = {};
  uint8_t slopes[kMaxPackedPoints] = {};
  uint8_t stroke_sizes[kMaxPackedPoints] = {};
};

}  // namespace SCRB
