#include "hwr/apexor/dot.h"

#include <algorithm>
#include <utility>

#include "hwr/apexor/ink_analyzer.h"

namespace SCRB {
namespace {

// The larger side.
int Size(const tagRect& box) { return std::max(box.right - box.left, box.bottom - box.top); }

// Within a large writing area even letters are tiny. A dot is so as it was written, too.
bool IsTinyAsWritten(const Ink& ink) {
  constexpr int kLargestDot = 12;
  tagRect box;
  (void)InkAnalyzer::GetBound(&ink.m_rawStrokes, &box, InkAnalyzer::kSkipNone);
  return Size(box) <= kLargestDot;
}

bool AppendDot(Ink* ink, const tagRect& box) {
  Shape dot;
  dot.m_type = Shape::kDot;
  const tagPoint centre = {static_cast<uint16_t>(box.left + (box.right - box.left) / 2),
                           static_cast<uint16_t>(box.top + (box.bottom - box.top) / 2)};
  return dot.m_points.push_back(centre) && ink->m_shapes.push_back(std::move(dot));
}

// Takes the strokes out whose box is smaller than `limit` and hands each one's box to `found`.
template <typename Found>
void TakeTinyStrokes(Ink* ink, int limit, Found found) {
  vector<Ink::Stroke>& strokes = ink->m_strokes;
  for (uint32_t i = 0; i < strokes.size();) {
    tagRect box;
    (void)InkAnalyzer::GetBound(&strokes[i], &box);
    if (Size(box) < limit) {
      strokes.Erase(&strokes[i]);
      found(box);
    } else {
      ++i;
    }
  }
}

}  // namespace

ResultCode FindDot::Run(Ink* ink) {
  const int limit = m_pContext->m_value.dot_size;
  // Size normalisation blows a lone dot up; its size within the writing area gives it away.
  if (ink->m_strokes.size() == 1 && m_pContext->m_bBound && Size(ink->m_box) < limit / 3 && IsTinyAsWritten(*ink)) {
    ink->m_strokes.Clear();
    return AppendDot(ink, ink->m_box) ? kSuccess : kObjectMissing;
  }
  bool ok = true;
  TakeTinyStrokes(ink, limit, [&](const tagRect& box) { ok = AppendDot(ink, box) && ok; });
  return ok ? kSuccess : kObjectMissing;
}

ResultCode RemoveDot::Run(Ink* ink) {
  TakeTinyStrokes(ink, m_pContext->m_value.dot_size, [](const tagRect&) {});
  return kSuccess;
}

}  // namespace SCRB
