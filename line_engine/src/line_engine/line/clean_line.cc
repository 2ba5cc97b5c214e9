#include "line_engine/line/clean_line.h"

namespace line_engine {

namespace {

// `out` may be null, to count.
int Clean(const InkPoint* ink, InkPoint* out) {
  int size = 0, points = 0;
  bool open = false;  // the last stroke has no end
  const auto put = [&](const InkPoint& p) {
    if (out) out[size] = p;
    size++;
  };
  for (const InkPoint* p = ink;; p++) {
    // What follows may be overwritten later, but never before it is read.
    const InkPoint now = *p;
    if (now.y != InkPoint::kMark && now == p[1]) continue;
    if (!now.IsMark()) {
      if (now.y == InkPoint::kMark) continue;
      put(now);
      points++;
      continue;
    }
    if (points == 1) size--;
    open = points > 1 && now.IsInkEnd();
    if (points > 1 && !open) put(kStrokeEnd);
    points = 0;
    if (now.IsInkEnd()) break;
  }
  if (open) {
    // There is no more room than for its end.
    size--;
    put(kStrokeEnd);
  }
  put(kInkEnd);
  return size > 2 ? size : 0;
}

}  // namespace

int CleanLine(InkPoint* ink) { return Clean(ink, nullptr) ? Clean(ink, ink) : 0; }

}  // namespace line_engine
