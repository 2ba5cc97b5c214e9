/*
 * Measures how a word climbs and how far its letters reach. GetBaseBord fits a straight line
 * through the middles of the word's border samples. GetSymBox sorts a letter's elements into body
 * and movable marks, joins each group into a box, and then lets the marks enlarge the body's box,
 * depending on symbol and language.
 */
#include "recognizer/boxes.h"

#include <algorithm>
#include <cstring>

#include "lowlevel/base.h"
#include "lowlevel/lowlevel.h"

namespace recognizer {

namespace {

using lowlevel::_RECT;

// Letters whose marks are accents.
const char* Accented(int language) {
  switch (language) {
    case lowlevel::kFrench:
    case lowlevel::kItalian:
      return "\xE0\xE2\xE8\xE9\xEA\xEB\xEE\xEFi\xF4\xF9\xFB\xC0\xC2\xC8\xC9\xCA\xCB\xCE\xCF\xD4\xD9\xDB";
    case lowlevel::kGerman:
      return "\xC4\xE4\xD6\xF6\xDC\xFC";
    case lowlevel::kSpanish:
      return "\xE0\xE2\xE8\xE9\xEA\xEB\xEE\xEF\xF4\xF9\xFB\xC0\xC2\xC8\xC9\xCA\xCB\xCE\xCF\xD4\xD9\xDB";
    case lowlevel::kSwedish:
      return "\xC5\xE5\xC4\xE4\xD6\xF6";
    case lowlevel::kNorwegian:
    case lowlevel::kDanish:
      return "\xC5\xE5\xD8\xF8\xE6\xC6";
    case lowlevel::kFinnish:
      return "\xC5\xE5\xC4\xE4\xD6\xF6\xD8\xF8";
    default:
      // With no accents listed, marks other than dots can enlarge the box of any letter.
      return "";
  }
}

void Join(_RECT* box, const _RECT& other) {
  box->left = std::min(box->left, other.left);
  box->top = std::min(box->top, other.top);
  box->right = std::max(box->right, other.right);
  box->bottom = std::max(box->bottom, other.bottom);
}

}  // namespace

int GetBaseBord(const lowlevel::rc_type& rc) {
  const int width = rc.trace_box.right - rc.trace_box.left;
  if (width == 0) return 0;
  int sum = 0, moment = 0;
  for (int i = 0; i < 10; ++i) {
    const int middle = (rc.border_samples[2 * i] + rc.border_samples[2 * i + 1]) / 2;
    sum += middle;
    moment += i * middle;
  }
  // 2 * moment - 9 * sum is 165 times the least-squares slope per column, and 0 for a level word.
  // Middles of 0 to 9 give 2 * 285 - 9 * 45 = 165; where height equals width that makes 165 * 3 /
  // 110 = 4.5, cut to 4.
  return static_cast<int>(int64_t{rc.trace_box.bottom - rc.trace_box.top} * 3 * (2 * moment - 9 * sum) /
                          (int64_t{width} * 110));
}

bool GetSymBox(uint8_t symbol, int begin, int end, const lowlevel::xrdata_type& xrdata, _RECT* box, int language) {
  if (end <= begin) return false;
  _RECT body = lowlevel::kEmptyRect, marks = lowlevel::kEmptyRect;
  int body_count = 0, mark_count = 0;
  bool other_than_dots = false;
  for (int i = begin; i < end; ++i) {
    const lowlevel::xrd_el_type& xr = xrdata.elements[i];
    if (lowlevel::IsXrLink(&xr)) continue;
    if (lowlevel::GetXrMovable(&xr)) {
      Join(&marks, xr.box);
      ++mark_count;
      // One mark that is no dot is enough; the dots joined with it then count too.
      other_than_dots = other_than_dots || xr.type != lowlevel::X_ST;
    } else {
      Join(&body, xr.box);
      ++body_count;
    }
  }
  if (body_count < 2 || lowlevel::IsPunct(symbol)) {
    if (body_count + mark_count == 0 || (body_count < 2 && mark_count == 0)) {
      const _RECT& first = xrdata.elements[0].box;
      *box = {first.left, first.top, first.left, first.top};
      return true;
    }
    if (mark_count > 0) Join(&body, marks);
    *box = body;
    return true;
  }
  *box = body;
  if (other_than_dots && std::strchr(Accented(language), symbol) == nullptr) {
    // Marks add at most a third of the body's height above and below. For a body from 100 to 190,
    // a mark that reaches up to 50 moves the top to 70, and one up to 90 moves it to 90. Left and
    // right stay those of the body.
    const int third = (body.bottom - body.top) / 3;
    box->top = static_cast<int16_t>(std::min<int>(body.top, std::max<int>(marks.top, body.top - third)));
    box->bottom = static_cast<int16_t>(std::max<int>(body.bottom, std::min<int>(marks.bottom, body.bottom + third)));
  }
  return true;
}

}  // namespace recognizer
