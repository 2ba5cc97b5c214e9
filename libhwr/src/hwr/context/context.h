#pragma once

#include "hwr/trace.h"
#include "lm/languagerange.h"
#include "porting/memory.h"

namespace kavrin::lm {
class Resource;
}

namespace kavrin::hwr {

class InkObject;
class ResultObject;
class SettingObject;

// What the current request is about. The engine handler owns one; every processor of the chain reaches the request only
// through it. The pointers are not owned.
class Context : public BuiltinBase {
 public:
  // The languages or a path changed since the chain was wired.
  bool needs_update = false;
  lm::LanguageRangeMap languages;
  InkObject* ink = nullptr;
  ResultObject* result = nullptr;
  SettingObject* setting = nullptr;
  // Where a character on its own was written, in the coordinates of the ink that the chain prepared; (0,0,0,0) when
  // that isn't known.
  Rect writing_area = {0, 0, 0, 0};
  // Whether a word may leave out strokes that nothing matches. Otherwise it has no text then.
  bool may_leave_out_strokes = true;
  // Which strokes the chain's preprocessors removed, ascending, by their number in the ink.
  MutableArray<uint32_t> stray_strokes;
  // The gap that is as likely a space between words as none, for path searches that look for these; else 0.
  int32_t space_width = 0;
  // Model files; recognizers and path searches fetch their blocks here.
  lm::Resource* resource = nullptr;
};

}  // namespace kavrin::hwr
