#pragma once

#include <span>

#include "line_engine/character.h"

namespace line_engine {

// A small recogniser of single characters for whoever brings a dictionary: the ink becomes a string of segments, which
// is compared with the strings of each class. docs/formats/segment-dictionary.md has the layout.
struct SegmentDictionary {
  // False for an image of another kind or one that ends too early. A zero-filled dictionary has no classes.
  [[nodiscard]] static bool Open(const void* image, size_t size, SegmentDictionary* dictionary);

  const uint8_t* image;
  uint32_t size;
  const uint8_t* parameters;
  Column<uint32_t> templates;
  Column<uint16_t> codes;  // ascending
};

// Fills `found` with the nearest classes, best first, and returns how many there are. With `codes`, only these are
// compared. A class whose template is damaged has the distance 65,535.
int TVZ_RecognizeSeg(const SegmentDictionary& dictionary, const InkPoint* ink, std::span<Candidate> found,
                     std::span<const uint16_t> codes = {});

// How far two strings of segments are apart when long segments count for more; a segment is its length times 16 plus
// its direction. 0 for strings without length.
int SegRec_ComputeLenWeightedErrorByDP(const SegmentDictionary& dictionary, std::span<const uint8_t> a,
                                       std::span<const uint8_t> b);

}  // namespace line_engine
