#include "recognizer/marks.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "lowlevel/base.h"
#include "lowlevel/lowlevel.h"
#include "recognizer/prototypes.h"

namespace recognizer {

namespace {

int MostMarks(uint8_t c, int variant) {
  // Of the others many are written in several strokes, as some write an f.
  if (!lowlevel::IsLower(c) || LooksLikeCapital(c, variant) || c == 'f') return 2;
  if (c < 0x80) return std::strchr("ijtxz", c) != nullptr;
  if (std::strchr("\xDF\xE6", c) != nullptr) return 0;
  return std::strchr("\xE4\xEB\xEF\xF6\xFC\xFF", c) != nullptr ? 2 : 1;
}

}  // namespace

int CountMarks(const lowlevel::xrdata_type& xrdata, const lowlevel::rc_type& rc) {
  // Without accents to tell apart, the count would only turn small first letters into capitals, which may have more.
  if (rc.language == lowlevel::kEnglish) return 0;
  std::vector<int> lifts;
  for (int i = 0; i < rc.point_count; ++i) {
    if (rc.trace[i].y == lowlevel::kPenLift) lifts.push_back(i);
  }
  struct Stroke {
    int elements = 0, marks = 0;
  };
  std::vector<Stroke> strokes(lifts.size() + 1);
  for (int i = 0; i < xrdata.count; ++i) {
    const lowlevel::xrd_el_type& xr = xrdata.elements[i];
    if (lowlevel::X_IsBreak(&xr)) continue;
    Stroke& stroke = strokes[std::lower_bound(lifts.begin(), lifts.end(), xr.point) - lifts.begin()];
    ++stroke.elements;
    stroke.marks += xr.type == lowlevel::X_ST || xr.type == lowlevel::X_XT || xr.type == lowlevel::X_XT_NEAR ||
                    xr.type == lowlevel::X_ST_UML;
  }
  return static_cast<int>(
      std::count_if(strokes.begin(), strokes.end(), [](const Stroke& s) { return s.elements == 1 && s.marks == 1; }));
}

int CountMarks(const Partial& partial) {
  int marks = 0;
  for (int i = 0; i < partial.length; ++i) {
    marks += MostMarks(static_cast<uint8_t>(partial.text[i]), partial.variants[i]);
  }
  return marks;
}

}  // namespace recognizer
