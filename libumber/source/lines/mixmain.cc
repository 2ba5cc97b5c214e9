/*
 * Reads a span of blocks as one character and gathers the candidates of several recognisers in one
 * list. A single tiny stroke is settled at once by its size. Otherwise Latin letters, digits and
 * signs are read class by class, then kana, syllables and single Hangul letters, as far as the
 * request asks for them. Their strokes pass through the engine's shared compact ink, which is
 * filled again before the kana, syllable and pairwise steps. The pairwise comparison comes last,
 * over the merged list.
 */
#include "lines/mixmain.h"

#include "common/calls.h"
#include "common/candidates.h"
#include "common/charclass.h"
#include "common/charpost.h"
#include "common/coderange.h"
#include "common/resample.h"
#include "common/segmentation.h"
#include "common/state.h"
#include "hangul/state.h"
#include "lines/helpers.h"

namespace umber {
namespace {

// The mode bits that RecognizeAlnum takes out of the request before it puts in those of a single
// class.
constexpr uint32_t kClassModes = kAlnumModes | kSecondSymbolMode;
// Either of these option bits keeps RecognizeAlnum from being run.
constexpr uint32_t kNoAlnumOptions = 0x1800;

// One small stroke is a full stop, or what else is as small.
void SetDot(const tagKAVRC& rc, const tagKAVRECT& box, tagKAVRESULT& result) {
  constexpr int kLimit = 3;
  result.udCandList[0] = {'.', 0, 40, box};
  result.nCand = 1;
  if (box.Height() <= kLimit && box.Width() <= kLimit) return;
  for (const char16_t code : {u',', u'\'', u'`'}) {
    // A mark that the request doesn't admit leaves no hole in the distances: the next one still
    // stands 3 behind the last that was taken. With all admitted they are 40, 43, 46 and 49.
    if (result.nCand >= rc.nCandidate || !IsSameMode(rc, code)) continue;
    const int32_t distance = result.udCandList[result.nCand - 1].nDist + 3;
    result.udCandList[result.nCand++] = {code, 0, distance, box};
  }
}

// A small mark stands in the list, if the request admits it: a little behind the first sign that looks like it, or last
// if none of these can be read.
void AddSimilarSymbol(const tagKAVRC& rc, tagKAVRESULT& result, char16_t code, std::u16string_view similar) {
  if (!IsSameMode(rc, code)) return;
  tagKAVRESULT mark;
  mark.Clear();
  mark.nCand = 1;
  mark.udCandList[0] = {code, 0, 400, {}};
  if (std::any_of(similar.begin(), similar.end(), [&rc](char16_t other) { return IsSameMode(rc, other); })) {
    const tagCANDINFO* begin = result.udCandList;
    const tagCANDINFO* end = begin + result.nCand;
    const tagCANDINFO* found = std::find_if(begin, end, [&](const tagCANDINFO& candidate) {
      return candidate.unCode == code || IsAmong(similar, candidate.unCode);
    });
    // Nothing is added if the mark itself comes before its likenesses, or if a likeness could be
    // read but wasn't found. The distance of 400 is for requests that admit none of them.
    if (found == end || found->unCode == code) return;
    mark.udCandList[0].nDist = found->nDist + 50;
  }
  mergeKavResult(result, mark);
}

// What a sign is depends on its size.
void CheckSymbolSize(const tagKAVRC& rc, const tagKAVRECT& box, int strokes, int size, tagKAVRESULT& result) {
  // With so small a size, or none, the comparisons below would mean nothing.
  if (size <= 7 || result.nCand == 0) return;
  // The stems of syllables are thin, too.
  const bool is_stem = (rc.nRecogMode & kSyllableModes) != 0 && 2 * size < 3 * box.Height();
  // Quotes and commas are put far back when both sides of the box exceed half the size. For
  // syllables a box higher than two thirds of the size is enough: at size 100, a height of 70
  // gives 200 < 210.
  if (is_stem || size < 2 * std::min(box.Width(), box.Height())) {
    for (int i = 0; i < result.nCand; ++i) {
      if (IsAmong(u"'\",`", result.udCandList[i].unCode)) result.udCandList[i].nDist += 400;
    }
  }
  if (strokes == 1 && 3 * std::max(box.Width(), box.Height()) <= 2 * size) {
    AddSimilarSymbol(rc, result, u',', u"/)}>'`\\");
    AddSimilarSymbol(rc, result, u'`', u"\\");
    AddSimilarSymbol(rc, result, u'\'', u"/)({}<>,");
  }
  kavSortCandidate(result.udCandList, result.nCand);
}

// Handwriting doesn't tell these apart: all have the least of their distances.
void LevelZeros(tagKAVRESULT& result) {
  tagCANDINFO* end = result.udCandList + result.nCand;
  const auto is_zero = [](const tagCANDINFO& candidate) { return IsAmong(u"0Oo", candidate.unCode); };
  tagCANDINFO* first = std::find_if(result.udCandList, end, is_zero);
  for (tagCANDINFO* candidate = first; candidate != end; ++candidate) {
    // The list is sorted, so the first zero has the least distance: 0 at 50 and O at 60 both end
    // at 50.
    if (is_zero(*candidate)) candidate->nDist = first->nDist;
  }
  kavSortCandidate(result.udCandList, result.nCand);
}

// Each class of characters on its own, so that the best of one doesn't keep out those of another.
bool RecognizeAlnum(const tagKAVRC& rc, SpanReader& reader, int first, int end, int size, tagKAVRESULT& result) {
  const tagKAVRECT box = reader.Box(first, end);
  // Letters and digits aren't tried on a flat box, but signs are, since a dash is one.
  const bool is_flat = box.Width() >= 4 * box.Height();
  const int strokes = end - first;
  tagKAVRC pass = rc;
  tagKAVRESULT found;
  const auto read = [&](uint32_t mode) {
    pass.nRecogMode = (rc.nRecogMode & ~kClassModes) | mode;
    return reader.Read(pass, first, end, found);
  };
  if ((rc.nRecogOption & (kMixedLower | kMixedUpper)) != 0 && !is_flat && read(kLetterModes)) {
    // Changing codes to the request's case can make two candidates equal, so duplicates go
    // afterwards and before the merge.
    RUNON_ChangeCodeByRecMode(rc, &found, 1);
    RemoveDupCands(found);
    mergeKavResult(result, found);
  }
  if ((rc.nRecogOption & kMixedDigits) != 0 && !is_flat && read(kDigitMode)) {
    // In one stroke it's rather an s.
    const bool is_s = (rc.nRecogMode & kLetterModes) != 0 && found.udCandList[0].unCode == '5' && strokes == 1;
    if (is_s) kavAddResScore(found, 30);
    mergeKavResult(result, found);
  }
  if ((rc.nRecogOption & kMixedSymbols) != 0) {
    if (read(kSymbolMode)) {
      CheckSymbolSize(rc, box, strokes, size, found);
      mergeKavResult(result, found);
    }
  } else if ((rc.nRecogOption & kMixedSecondSymbols) != 0) {
    // The second symbols get their turn only when the first ones weren't asked for.
    if (read(kSecondSymbolMode)) mergeKavResult(result, found);
  } else if ((rc.nRecogOption & kEmoticonOptions) != 0 && read(0)) {
    mergeKavResult(result, found);
  }
  LevelZeros(result);
  return result.nCand > 0;
}

// The span must already be in the engine's compact ink. The segments are filled for the pairwise
// comparison later on.
void AddHangul(const tagKAVRC& request, const tagKAVRECT& box, tagHANSEGRES* segments, tagKAVRESULT& result) {
  const int width = box.Width();
  const int height = box.Height();
  if (4 * width <= height || width >= 4 * height) return;
  tagKAVRC rc = request;
  rc.nRecogMode = (rc.nRecogMode & ~kJasoModes) | kUnicodeOutput;
  tagKAVINKC& ink = engine._udInkC;
  const int strokes = ink.nStrokes;
  tagKAVRESULT found;
  found.Clear();
  if (!kavRecognizeHangul(rc, ink, found, segments) || found.nCand == 0) return;
  if ((rc.nRecogMode & kDigitMode) != 0 && strokes == 1) {
    // Some syllables in one stroke look like digits.
    switch (found.udCandList[0].unCode) {
      case u'구':
        kavAddResScore(found, 5);
        break;
      case u'그':
      case u'니':
        kavAddResScore(found, 20);
        break;
      case u'으':
        kavAddResScore(found, 10);
        break;
    }
  }
  const int ratio = (width + 1) * 100 / (height + 1);
  // Wide boxes make a syllable less likely, in steps: a ratio of 180 adds 7, 200 adds 12, 231 adds
  // 19 and anything above adds 20.
  if (ratio > 179) kavAddResScore(found, ratio > 231 ? 20 : (ratio - 180) / 4 + 7);
  mergeKavResult(result, found);
}

}  // namespace

bool MIXMAIN_RecognizeOneChar(const tagKAVRC& rc, SpanReader& reader, const tagCFORM& form, int first, int last,
                              int size, tagKAVRESULT& result) {
  result.Clear();
  const int start = form.Boundary(first);
  const int end = form.Boundary(last + 1);
  const int strokes = end - start;
  const tagKAVRECT box = GetBoundRect(form, first, last);
  constexpr int kDotSize = 7;  // or a tenth of the line's characters
  // At size 50 the limit stays 7; at 150 it is 15, so a stroke of 14 by 12 is still a dot.
  if (strokes == 1 && std::max(box.Height(), box.Width()) <= std::max(kDotSize, size / 10)) {
    SetDot(rc, box, result);
    return true;
  }
  const tagKAVINK& ink = reader.ink();
  // One buffer in the engine serves all recognisers, so the strokes are copied afresh for those
  // that need them as written.
  tagKAVINKC& compact = engine._udInkC;
  // False for too much ink.
  const auto copy = [&] { return Ink2InkC2(ink, start, end, compact); };

  if (strokes <= kMaxCharacterStrokes && (rc.nRecogOption & (kMixedOptions | kEmoticonOptions)) != 0 &&
      (rc.nRecogOption & kNoAlnumOptions) == 0 && RecognizeAlnum(rc, reader, start, end, size, result)) {
    // This must happen while the list holds nothing but these candidates, as the other scripts
    // have conversions of their own.
    CRANGE_ConvertAlnumDistance(result, strokes);
  }
  if ((rc.nRecogMode & kKanaModes) != 0) {
    tagKAVRESULT found;
    found.Clear();
    if (!copy()) return false;
    if (kavRecognizeKana(rc, compact, found, engine._cvtData)) {
      CRANGE_ConvertKanaDistance(found, strokes);
      mergeKavResult(result, found);
    }
  }
  // Stays zeroed when no syllables are asked for, and is handed to the pairwise step all the same.
  tagHANSEGRES segments{};
  if ((rc.nRecogMode & kSyllableModes) != 0) {
    if (!copy()) return false;
    AddHangul(rc, box, &segments, result);
  }
  if ((rc.nRecogMode & kJasoModes) != 0 && strokes <= 8) {
    tagKAVRC letters = rc;
    letters.nRecogMode &= ~kSyllableModes;
    tagKAVRESULT found;
    found.Clear();
    if (kavRecognizeHangulJasoIn(letters, ink, start, end, compact, found)) {
      CRANGE_ConvertDistance(found, kJasoDistances);
      mergeKavResult(result, found);
    }
  }
  if (result.nCand == 0 || !copy()) return false;
  MIXPAIR_PairwiseRecognize(rc, compact, engine._cvtData, result, &segments);
  // Set last, so that marks added without a box get that of the span, too.
  for (int i = 0; i < result.nCand; ++i) result.udCandList[i].udRect = box;
  return true;
}

// Whether the reading is open between Latin and Hangul: the best distance is from 41 to 70, and
// both kinds are among the candidates that the request wants. The list must not be empty, as its
// first distance is read unasked.
bool FindSimialMixed(const tagKAVRC& rc, const tagKAVRESULT& result) {
  const int32_t best = result.udCandList[0].nDist;
  if (best <= 40 || best > 70) return false;
  bool has_letter = false;
  bool has_hangul = false;
  for (int i = 0; i < std::min({rc.nCandidate, result.nCand, kMaxCandidates}); ++i) {
    const char16_t code = result.udCandList[i].unCode;
    if (code == 0) break;
    has_letter |= IsAlphaMode(code);
    has_hangul |= code >= 0x8000;
  }
  return has_letter && has_hangul;
}

}  // namespace umber
