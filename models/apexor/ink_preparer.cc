/*
 * Turns strokes into the engine's ink and runs the language's preprocessors over it; `out` is
 * overwritten even when they refuse the ink.
 */
#include "apexor/ink_preparer.h"

#include <algorithm>
#include <utility>

namespace models {

SCRB::Ink ToEngineInk(const std::vector<InkStroke>& strokes) {
  const Box box = BoxOf(strokes);
  // Only ink that reaches below 0 is moved: with a left side of -5, x = 10 becomes 15, while ink
  // at 20 stays there.
  const int left = std::min(0, box.left);
  const int top = std::min(0, box.top);
  SCRB::Ink ink;
  for (const auto& points : strokes) {
    SCRB::Ink::Stroke stroke;
    for (const auto& [x, y] : points) {
      stroke.m_points.push_back({static_cast<uint16_t>(x - left), static_cast<uint16_t>(y - top)});
    }
    ink.m_strokes.push_back(std::move(stroke));
  }
  return ink;
}

InkPreparer::InkPreparer(uint32_t bits) : context_(2, 1), preprocessors_(&context_) {
  (void)SCRB::ChoosePreprocessors(bits, 0, &context_.m_preprocessors);
}

bool InkPreparer::Run(const std::vector<InkStroke>& strokes, SCRB::Ink* out) {
  *out = ToEngineInk(strokes);
  if (SCRB::Failed(preprocessors_.Run(out))) return false;
  out->m_rawStrokes.Clear();
  return true;
}

}  // namespace models
