#pragma once

#include "common/records.h"
#include "common/state.h"

// The entries of the engine. They hand the ink to the recognisers that serve the request's mode. Before a request the
// caller resets the engine state and fills its settings, and says in which mode it begins (kavSetRecogMode).
namespace umber {

// Reads a line into results, one for each character; the number of these, 0 when nothing was read. At most max, and at
// most kMaxResults. Writes to rc.nCandidate alone, and mends the ink's table of strokes.
//
// The words of a Korean line are for the framework's path search: it answers kKoreanLine and leaves results alone.
inline constexpr int kKoreanLine = -1;
int kavRecognizeSentence(tagKAVRC& rc, tagKAVINK& ink, tagKAVRESULT* results, int max);
// Reads the ink as one character. False when there is no candidate. Writes like kavRecognizeSentence.
bool kavRecognizeOneChar(tagKAVRC& rc, tagKAVINK& ink, tagKAVRESULT& result);

// Reads mixed lines, which are cut into blocks and read span by span: the number of characters written to results. Who
// joins the engine to the framework installs it; without it such lines have no result.
using LineReader = int (*)(const tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT* results, int max);
void SetLineReader(LineReader reader);

// One character by templates: Latin letters, digits, signs, Arabic scripts, Bopomofo. False when none is near.
bool kavRecognizeAlnum(const tagKAVRC& rc, const tagKAVINKC& ink, tagKAVRESULT& result);
// The same when the engine state has the character's strokes and features already. ink is that of the character.
bool RecognizeFeatures(const tagKAVRC& rc, const tagKAVINKC& ink, tagKAVRESULT& result);
// Whether the mode has characters of the box's shape: only signs are that flat.
bool IsPossibleShape(uint32_t mode, const StrokeBox& box);
inline bool kavRecognizeAlnumSup(const tagKAVRC& rc, const tagKAVINKC& ink, tagKAVRESULT& result) {
  kavRecognizeAlnum(rc, ink, result);
  return result.nCand > 0;
}
// Fewer than 9 strokes as a single Hangul letter.
bool kavRecognizeHangulJaso(const tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT& result);

// A mode that mixes classes of characters keeps them as option bits; true when it does. The first one takes them out of
// the mode, the second one leaves them there, too.
bool SetMixedMode(tagKAVRC& rc);
bool SetOneCharMixedMode(tagKAVRC& rc);

inline void kavSetRecogMode(uint32_t mode) { engine._nCurRecogMode = mode; }
inline uint32_t kavGetRecogMode() { return engine._nCurRecogMode; }

}  // namespace umber
