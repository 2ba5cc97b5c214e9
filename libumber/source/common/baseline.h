#pragma once

#include "common/segments.h"

namespace umber {

// Tells letters of one shape apart by the line that a word stands on: c and C, 9 and g, comma and apostrophe. Finds the
// line and the text height that suit all of the path's characters best, and rewrites their candidates to match.
void ARPOST_BaseLinePostProcess(const tagKAVRC& rc, tagPATHCANDIDATE& path, const tagCFORM& form);

}  // namespace umber
