// Raw ink: docs/formats/raw-ink.md.
#include <cstring>

#include "cursive/files.h"

namespace cursive {
namespace {

constexpr uint32_t kPointSize = 12;

}  // namespace

bool WriteRawInk(const ElementArray<CVStroke>& strokes, bool selectedOnly, CCVStream& s) {
  const auto isWritten = [&](const auto& stroke) { return !selectedOnly || stroke->Is(CVStroke::kSelected); };
  // The count comes first in the file, so the strokes are counted beforehand by the same test that
  // picks them below.
  const auto count = std::count_if(strokes.begin(), strokes.end(), isWritten);
  if (!s.Put(static_cast<int32_t>(count)) || !s.Put(int32_t{0})) return false;
  for (const auto& stroke : strokes) {
    if (!isWritten(stroke)) continue;
    if (!s.Put(stroke->width) || !s.Put(stroke->colour) || !s.Put(static_cast<uint32_t>(stroke->Shape().GetSize())) ||
        !s.Put(stroke->flags)) {
      return false;
    }
    for (const CVPoint& point : stroke->Shape()) {
      if (!s.Put(point.x) || !s.Put(point.y) || !s.Put(point.pressure)) return false;
    }
  }
  return true;
}

// Strokes are added as they are read; if a later one fails, the earlier ones remain in the list.
bool ReadRawInk(CCVStream& s, ElementArray<CVStroke>* strokes) {
  int32_t count, reserved;
  if (!s.Get(&count) || !s.Get(&reserved) || count < 0) return false;
  std::vector<uint8_t> bytes;
  std::vector<POINTS> points;
  for (int32_t i = 0; i < count; ++i) {
    auto stroke = std::make_unique<CVStroke>();
    uint32_t size;
    // The division keeps size * kPointSize from wrapping round: 357913941 points still fit 32
    // bits, while one more would come out as 8 bytes.
    if (!s.Get(&stroke->width) || !s.Get(&stroke->colour) || !s.Get(&size) || !s.Get(&stroke->flags) ||
        size > UINT32_MAX / kPointSize || !s.ReadBytes(size * kPointSize, &bytes)) {
      return false;
    }
    points.resize(size);
    // Points lie 12 bytes apart, but only the first sizeof(POINTS) bytes of each are taken.
    for (uint32_t j = 0; j < size; ++j) std::memcpy(&points[j], &bytes[j * kPointSize], sizeof(POINTS));
    stroke->AddPoints(points.data(), static_cast<int>(size));
    strokes->Add(std::move(stroke));
  }
  return true;
}

}  // namespace cursive
