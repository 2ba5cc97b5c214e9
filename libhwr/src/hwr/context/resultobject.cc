/*
 * Collects recognized blocks into lines. PushBlock starts the first line itself, PushLine opens a
 * further one, and later blocks go to whichever line is last.
 */
#include "hwr/context/resultobject.h"

#include <algorithm>

#include "porting/library/debug.h"

namespace kavrin::hwr {

void ResultObject::Clear() {
  KAVRIN_LOG(kDebug, "Clear ResultObject\n");
  lines_.Clear();
}

Result ResultObject::PushLine() {
  // Without a line there is nothing to follow, so a result can't begin with an empty one.
  if (lines_.empty()) {
    KAVRIN_LOG(kDebug, "Context is empty\n");
    return kFailed;
  }
  KAVRIN_LOG(kDebug, "Line Added\n");
  return lines_.PushBack(Line()) ? kSuccess : KAVRIN_FAIL(kOutOfMemory);
}

Result ResultObject::PushBlock(Block&& block) {
  KAVRIN_LOG(kDebug, "%d`s stroke processed, complete type = %d, word size = %d\n", block.stroke_count,
             block.complete_type, block.candidates.size());
  // The first candidate must have content; the others aren't looked at.
  if (block.candidates.empty() || block.candidates[0].empty()) return KAVRIN_FAIL(kInvalidArgument);
  block.candidates.Resize(std::min(block.candidates.size(), max_candidates));
  if (!lines_.empty()) return lines_.back().PushBack(std::move(block)) ? kSuccess : KAVRIN_FAIL(kOutOfMemory);
  // Filled before it joins lines_, so a failed allocation leaves no empty line behind.
  Line line;
  // A single character needs no more.
  const bool added = line.Reserve(1) && line.PushBack(std::move(block)) && lines_.PushBack(std::move(line));
  return added ? kSuccess : KAVRIN_FAIL(kOutOfMemory);
}

}  // namespace kavrin::hwr
