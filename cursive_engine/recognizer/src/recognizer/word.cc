#include "recognizer/word.h"

#include <algorithm>

#include "lowlevel/lowlevel.h"

namespace recognizer {

namespace {

uint16_t MarkClasses(int language) {
  switch (language) {
    case lowlevel::kEnglish:
      return 1;
    case lowlevel::kFrench:
      return 4;
    case lowlevel::kGerman:
      return 2;
    case lowlevel::kItalian:
      return 7;
    case lowlevel::kSwedish:
    case lowlevel::kNorwegian:
    case lowlevel::kDanish:
    case lowlevel::kFinnish:
      return 9;
    default:
      return 15;
  }
}

}  // namespace

WordInk::WordInk() { lowlevel::AllocXrdata(&string_, lowlevel::kMaxXr); }
WordInk::~WordInk() { lowlevel::FreeXrdata(&string_); }

bool WordInk::Analyse(int language) {
  if (string_.elements == nullptr || points.size() > lowlevel::kMaxPoints) return false;
  rc_ = {};
  rc_.mark_classes = MarkClasses(language);
  rc_.rec_flags = lowlevel::kTextFlags;
  rc_.rec_mode = 1;
  rc_.language = language;
  rc_.point_count = static_cast<int16_t>(points.size());
  rc_.trace = points.data();
  lowlevel::PreprocessTrajectory(&rc_);
  if (lowlevel::low_level(points.data(), &string_, &rc_) != 0) return false;
  // The analysis marks the usual ends of letters. But any join may go up from the bottom, as that from p to l does.
  for (int i = 1; i + 1 < string_.count; ++i) {
    lowlevel::xrd_el_type& xr = string_.elements[i];
    const int next = lowlevel::xr_type_merits[string_.elements[i + 1].type & 63];
    if (lowlevel::xr_type_merits[xr.type & 63] & lowlevel::kXrLower && next & lowlevel::kXrUpper)
      xr.flags |= lowlevel::kLetterEnd;
  }
  return true;
}

}  // namespace recognizer
