#pragma once

#include "common/records.h"

// Editing gestures: one stroke, compared with the rows of gesturemodels.inc, which models/gestures prints from
// ink/drawings/gestures.txt. Rules about its shape then confirm the nearest row or refuse it.
namespace umber {

// What programs are told about. The table has others, which only requests for text and gestures at once return.
enum Gesture : char16_t {
  kNoGesture = 0,
  kMergeGesture = 2,      // a flat V, in either direction
  kDownGesture = 5,       // down
  kBackspaceGesture = 8,  // to the left; in Arabic scripts the direction of space and backspace is the other one
  kDeleteGesture = 12,    // a scribble to and fro that crosses itself
  kEnterGesture = 13,     // down, then left
  kCornerGesture = 31,    // to the right, then up
  kSpaceGesture = 32,     // to the right
};

// The gesture's code, kNoGesture for any other ink and for modes without kGestureMode. The ink has one stroke with at
// most kMaxCharacterPoints points.
char16_t RecognizeGesture(const tagKAVRC& rc, const tagKAVINK& ink);
// The same for compact ink, of any size.
char16_t kavRecognizeGesture(const tagKAVRC& rc, const tagKAVINKC& ink);

// The code of the nearest row if the shape has what the gesture needs, else kNoGesture; a V among level strokes has a
// code of its own. Of arrows and brackets, too, for which there are no rows. info is the row's.
char16_t GestureConfirm(char16_t code, uint16_t info, const tagENGFEATURE& fet);

}  // namespace umber
