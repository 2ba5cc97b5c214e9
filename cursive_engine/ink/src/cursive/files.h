#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "cursive/stream.h"
#include "cursive/undo.h"

namespace cursive {

// A stroke as compressed ink keeps it: in quarters of a unit, without points that hardly differ from the one before.
std::vector<std::pair<int32_t, int32_t>> QuarterTrace(const CVStroke& stroke);

// False also if a coordinate doesn't fit into the form.
[[nodiscard]] bool WriteCompressedInk(const InkContent& content, bool pressures, CCVMemStream& s);
// After a failure `content` holds what could be read.
[[nodiscard]] bool ReadCompressedInk(CCVStream& s, bool skipImages, InkContent* content);

[[nodiscard]] bool WriteRawInk(const ElementArray<CVStroke>& strokes, bool selectedOnly, CCVStream& s);
[[nodiscard]] bool ReadRawInk(CCVStream& s, ElementArray<CVStroke>* strokes);

}  // namespace cursive
