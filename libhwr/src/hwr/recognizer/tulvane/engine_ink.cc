/*
 * Turns a trace into the point array that the line engine reads, and decides which signs a reading
 * may contain. Both public forms of Set choose a Fit, which maps coordinates, and share the
 * private Set, which copies the strokes, thins them out and ends them with the engine's marks.
 * WantedForm stands apart from the ink and works on a character code and the user's setting.
 */
#include "hwr/recognizer/tulvane/engine_ink.h"

#include <algorithm>

#include "hwr/context/settingobject.h"

namespace kavrin::hwr {

namespace {

constexpr int64_t kLargest = 32766;
constexpr int64_t kBoxHeight = 100;
constexpr int64_t kBoxMargin = 1000;  // strokes may leave the box

}  // namespace

// Brings coordinates into the engine's range.
class EngineInk::Fit {
 public:
  // Ink already in range keeps the initial values, which change nothing. Otherwise both axes share
  // one extent, which keeps the proportions, and it is at least kLargest, so small ink is moved
  // but never enlarged.
  explicit Fit(const Rect& box) {
    if (box.left >= 0 && box.top >= 0 && box.right <= kLargest && box.bottom <= kLargest) return;
    x_ = box.left;
    y_ = box.top;
    extent_ = std::max({int64_t{box.right} - x_, int64_t{box.bottom} - y_, kLargest});
  }
  // Of what is written in a box.
  Fit(const Rect& ink, const Rect& area) : Fit(ink) {
    x_ = area.left;
    y_ = area.top;
    size_ = kBoxHeight;
    // Must be above 0, as it divides. In an area 200 high, a point 50 below the top comes to 50 *
    // 100 / 200 + 1000 = 1025.
    extent_ = area.Height();
    margin_ = kBoxMargin;
  }
  line_engine::InkPoint operator()(const Point& p) const { return {Scale(p.x - x_), Scale(p.y - y_)}; }

 private:
  uint16_t Scale(int64_t distance) const {
    // The margin leaves room for strokes up to ten box heights above or left of the area; what
    // lies further out is pressed to 0.
    return static_cast<uint16_t>(std::clamp<int64_t>(distance * size_ / extent_ + margin_, 0, kLargest));
  }

  int64_t x_ = 0;
  int64_t y_ = 0;
  int64_t size_ = kLargest;
  int64_t extent_ = kLargest;
  int64_t margin_ = 0;
};

void EngineInk::Set(const Trace& trace) { Set(trace, Fit(Trace::GetPointBound(trace.All()))); }

line_engine::WritingBox EngineInk::Set(const Trace& trace, const Rect& area) {
  Set(trace, Fit(Trace::GetPointBound(trace.All()), area));
  // The width in the same units as the height: an area of 400 by 200 becomes 200 by 100.
  const int64_t width = int64_t{area.Width()} * kBoxHeight / area.Height();
  return {kBoxMargin, kBoxMargin, static_cast<int16_t>(std::min(width, kLargest)), kBoxHeight};
}

void EngineInk::Set(const Trace& trace, const Fit& fit) {
  const auto is_mark = [](const Point& p) { return Trace::IsMark(p); };
  const int64_t count = std::count_if(trace.begin(), trace.end(), [](const Point& p) { return !Trace::IsMark(p); });
  // Each stroke keeps its ends. The engine's own copy needs some room for marks too.
  constexpr int64_t kRoom = line_engine::kMaxCharacterPoints - 4 * line_engine::kMaxStrokes;
  line_engine::InkPoint* out = points;
  int strokes = 0;
  // Strokes beyond the engine's limit are left out. Empty ones, between two marks in a row, write
  // nothing and don't count.
  for (const Point* p = trace.begin(); p != trace.end() && strokes < line_engine::kMaxStrokes;) {
    const Point* const end = std::find_if(p, trace.end(), is_mark);
    // With twice as many points as there is room, a stroke of 102 keeps 2 + 100 / 2 = 52. The two
    // ends and the mark take at most three more entries per stroke, so the array holds them and
    // the final mark.
    const int64_t size = end - p, kept = size <= 2 || count <= kRoom ? size : 2 + (size - 2) * kRoom / count;
    // Spreads the kept points evenly from the first to the last; a lone point is taken directly,
    // as kept - 1 would divide by 0.
    for (int64_t i = 0; i < kept; ++i) *out++ = fit(p[kept < 2 ? 0 : i * (size - 1) / (kept - 1)]);
    if (size > 0) {
      *out++ = line_engine::kStrokeEnd;
      ++strokes;
    }
    p = end == trace.end() ? end : end + 1;
  }
  *out = line_engine::kInkEnd;
}

char16_t WantedForm(const Context& context, char16_t code) {
  static constexpr struct {
    char16_t first;
    char16_t last;
  } kSigns[] = {{0x21, 0x2F},     {0x3A, 0x40},     {0x5B, 0x60},     {0x7B, 0x7E},     {0x80, 0x8C},
                {0x8F, 0x9D},     {0xA1, 0xBF},     {0xD7, 0xD7},     {0xF7, 0xF7},     {0x2010, 0x205E},
                {0x20A0, 0x20B8}, {0x3001, 0x3004}, {0x3006, 0x3006}, {0x3008, 0x303F}, {0xFF01, 0xFFEE}};
  const bool is_sign = std::any_of(std::begin(kSigns), std::end(kSigns),
                                   [&](const auto& range) { return code >= range.first && code <= range.last; });
  if (!is_sign) return code;
  const SettingObject* setting = context.setting;
  // Without a setting no sign is named, so each is refused.
  if (setting == nullptr) return 0;
  const auto is_named = [&](char16_t form) {
    return setting->recognition_characters.Find(form) != setting->recognition_characters.end();
  };
  // The form that was read goes before its counterpart: "?" stays if named, and becomes "？" if
  // only that is.
  if (is_named(code)) return code;
  constexpr char16_t kToFullWidth = u'！' - u'!';
  const bool is_narrow = code > u' ' && code < 0x7F;
  const bool is_wide = code > kToFullWidth + u' ' && code < kToFullWidth + 0x7F;
  // The marks of a sentence aren't lost on those who name the full stop and the comma of other scripts alone.
  const auto other = static_cast<char16_t>(code == u'。'   ? u'.'
                                           : code == u'、' ? u','
                                           : is_narrow     ? code + kToFullWidth
                                           : is_wide       ? code - kToFullWidth
                                                           : 0);
  return other != 0 && is_named(other) ? other : 0;
}

}  // namespace kavrin::hwr
