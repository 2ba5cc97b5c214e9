#pragma once

#include <bitset>
#include <span>

#include "hwr/apexor/template_set.h"

// The templates that may answer, copied once out of their images into the form that the classifiers run through. It
// depends only on the active sets and on the character set, so it's kept from ink to ink.
//
// A template of unusual size isn't packed but stays where it is, and is compared one by one from its image. So is
// everything when the ink itself doesn't fit: the packed form only speeds up the ordinary case.
namespace SCRB {

// What fits into the packed form. Preprocessed inks have some 30 points in a box of 100 units.
inline constexpr uint32_t kMaxPackedPoints = 32;
inline constexpr int32_t kMaxPackedCoordinate = 0xFF;

// A point and its direction code in one word, so that fetching one costs a single load: from the lowest byte on x, y,
// the code and the code once more.
using PackedPoint = uint32_t;

// All points of an ink: the xs, the ys from kMaxPackedPoints on, zeros behind both. Two outlines are compared in a few
// vector steps.
struct Outline {
  uint8_t v[2 * kMaxPackedPoints];
};

class MatchTable : public Object {
 public:
  static constexpr uint32_t kNotPacked = 0xFFFFFFFF;
  struct Entry {
    uint16_t set = 0;  // in the active sets
    uint16_t index = 0;
    uint16_t stroke_count = 0;
    uint16_t dots = 0;              // among its shapes, as far as that can be counted here
    uint32_t strokes = kNotPacked;  // where its ids of strokes begin
    uint8_t points = 0;             // of all strokes; 0 when it isn't packed
  };
  // The variants of a letter that differ in the order of their strokes only share these.
  struct Stroke {
    uint32_t first_point;  // in points()
    uint32_t size;
  };

  bool IsCurrent(const CharSet& charSet) const { return m_valid && m_revision == charSet.revision(); }
  // False without memory.
  [[nodiscard]] bool Update(const vector<const InkSetRO*>& sets, const CharSet& charSet);
  // Another number after each update.
  uint32_t version() const { return m_version; }
  // The sets changed.
  void Invalidate() { m_valid = false; }

  // The templates with this number of strokes, ascending by their number of points. Those whose strokes have the same
  // sizes stand together.
  std::span<const Entry> GetEntries(uint32_t strokes) const;

  // Of an entry of this table that is packed.
  const Outline& outline(const Entry& entry) const { return m_outlines[&entry - m_entries.data()]; }
  // Those of an entry or a result begin at its `strokes`.
  const uint32_t* stroke_ids() const { return m_strokeIds.data(); }

  // Those that have templates, up to the last Latin letter.
  using Characters = std::bitset<0x2000>;
  const Characters& characters() const { return m_characters; }

  const vector<Stroke>& strokes() const { return m_strokes; }  // by id
  // Behind the last stroke stand kMaxPackedPoints more, so that reading on behind a stroke is harmless.
  const PackedPoint* points() const { return m_points.data(); }

 private:
  bool Collect(const vector<const InkSetRO*>& sets, const CharSet& charSet);
  bool Pack(const InkRO& ink, Entry* entry);
  bool AddStroke(std::span<const PackedPoint> points);

  bool m_valid = false;
  uint32_t m_version = 0;
  uint32_t m_revision = 0;  // of the character set
  Characters m_characters;
  vector<Entry> m_entries;     // ascending by the number of strokes
  vector<Outline> m_outlines;  // of each entry
  vector<uint32_t> m_strokeIds;
  vector<Stroke> m_strokes;
  vector<PackedPoint> m_points;
  vector<uint32_t> m_slots;  // ids of strokes by the hash of their points
};

// The ink in the same form.
struct PackedInk {
  explicit PackedInk(const Ink& ink);

  bool fits = false;  // otherwise the rest has no meaning
  uint32_t strokes = 0;
  uint32_t points = 0;
  Outline outline = {};
  uint8_t slopes[kMaxPackedPoints] = {};
  uint8_t stroke_sizes[kMaxPackedPoints] = {};
};

}  // namespace SCRB
