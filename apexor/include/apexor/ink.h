#pragma once

#include "apexor/base.h"

// The ink every stage of the engine works on. Coordinates are unsigned with y growing downward.
namespace SCRB {

struct tagPoint {
  uint16_t x = 0;
  uint16_t y = 0;
  friend bool operator==(const tagPoint&, const tagPoint&) = default;
};

// The sides are inclusive. The box of no points is left = top = 0xFFFF, right = bottom = 0.
struct tagRect {
  uint16_t left = 0;
  uint16_t top = 0;
  uint16_t right = 0;
  uint16_t bottom = 0;
  friend bool operator==(const tagRect&, const tagRect&) = default;
};

inline constexpr uint16_t kUnset = 0xFFFF;

// Something the preprocessors split off the strokes.
class Shape {
 public:
  enum Type : uint16_t {
    kDot = 0,       // its position is the first point
    kHeadLine = 1,  // two points, its ends
  };
  uint16_t m_type = kDot;
  vector<tagPoint> m_points;
};

// Ties a template to a region group of its set, whose model tells look-alikes apart.
struct CRegion {
  static constexpr uint16_t kStroke = 1;  // kind: the region is about one stroke of the template
  uint16_t m_kind = 0;
  uint16_t m_stroke = 0;  // index of that stroke
  uint16_t m_group = 0;   // index in the set's region groups
  uint16_t m_reserved = 0;
  friend bool operator==(const CRegion&, const CRegion&) = default;
};

// The part of an ink that template images store as it is.
struct InkHeader {
  enum Flags : uint32_t {
    kDontStore = 0x4,
    kPreprocessed = 0x8,
    kUserTemplate = 0x30000,
    kReject = 0x40000,  // when this template is the best match, the writing has no candidate
  };
  uint32_t m_id = 0;
  uint32_t m_reserved1 = 0;  // carried and stored only
  uint32_t m_flags = 0;
  uint32_t m_reserved2 = 0;  // carried and stored only
  tagRect m_box;             // the writing box in normalised coordinates; kUnset until size normalisation fills it
  friend bool operator==(const InkHeader&, const InkHeader&) = default;
};

class Ink : public Object, public InkHeader {
 public:
  struct Stroke {
    vector<tagPoint> m_points;
    vector<uint8_t> m_slopes;  // one direction code (0 to 7) per point, once the quantized-slope preprocessor ran
  };

  // Resets the header and drops strokes and shapes. The other lists stay.
  void Clear() {
    static_cast<InkHeader&>(*this) = {};
    m_strokes.Clear();
    m_shapes.Clear();
  }

  vector<Stroke> m_strokes;     // the preprocessors rewrite these
  vector<Stroke> m_rawStrokes;  // as written
  vector<Shape> m_shapes;
  vector<CRegion> m_regions;    // of template inks
  vector<string> m_candidates;  // result texts, best first; a template ink keeps its label here
  vector<uint32_t> m_scores;    // the distance of each text; lower is better
};

}  // namespace SCRB
