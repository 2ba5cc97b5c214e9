// Bopomofo: lines, which are cut and read as those of kana, and the rules for look-alikes among the symbols.

#include "bpmf/linecells.h"
#include "common/blockmeasures.h"
#include "common/calls.h"
#include "common/candidates.h"
#include "common/geometry.h"
#include "common/kavpen.h"
#include "common/resample.h"
#include "common/state.h"
#include "pairs/character.h"

namespace umber {
namespace {

// Whether a stroke comes near an end of another one: its start when it was written later.
bool BPMF_IsSideLinkedBlks(const tagKAVINKC& ink, int distance, int stroke, int other) {
  // unStrokeEnd[i] is the index of the first point of stroke i, so the entry behind it, less one,
  // is its last point. For a size of 100, a point must be nearer than 25.
  const tagKAVPOINT& end = ink.udPoints[other >= stroke ? ink.unStrokeEnd[other] : ink.unStrokeEnd[other + 1] - 1];
  return std::any_of(ink.udPoints + ink.unStrokeEnd[stroke], ink.udPoints + ink.unStrokeEnd[stroke + 1],
                     [&](const tagKAVPOINT& p) { return newGetPointDist(p, end) < distance / 4; });
}

// Symbols of several strokes that lie at each other are more likely.
void BPMF_DistRegulation(const tagKAVINKC& ink, int size, tagKAVRESULT& result) {
  // Kept from before any change, as both the limits and the amount added for ㄦ refer to the
  // distance the engine gave.
  const int32_t distance = result.udCandList[0].nDist;
  const auto halve_if = [&](int strokes, int stroke, int other, int32_t limit) {
    // All three conditions must hold: a ㄇ of two touching strokes is halved at 665 but not at 666.
    if (ink.nStrokes == strokes && distance <= limit && BPMF_IsSideLinkedBlks(ink, size, stroke, other)) {
      WORD_DivideDistance(result, 2);
    }
  };
  switch (result.udCandList[0].unCode) {
    case u'ㄇ':
      return halve_if(2, 0, 1, 665);
    case u'ㄙ':
    case u'ㄩ':
      return halve_if(2, 1, 0, 665);
    case u'ㄠ':
      return halve_if(3, 2, 1, 998);
    case u'ㄦ':
      if (ink.nStrokes != 2) return;
      // Three times the size makes the limit three quarters of it. A ㄦ with strokes farther apart
      // than that is made less likely by its own distance, where the other symbols are just left
      // alone.
      if (!BPMF_IsSideLinkedBlks(ink, 3 * size, 0, 1)) return kavAddResScore(result, distance);
      if (distance <= 665) WORD_DivideDistance(result, 2);
      return;
    default:
      return;
  }
}

// --- Look-alikes -----------------------------------------------------------------------------------------------------

char16_t pair_3112_from_311A_1(const Stroke& s) {
  const Bulge right = s.RightBulge(0, 11);
  // A right bulge of 10 still gives ㄒ, one of 11 gives ㄚ.
  return !right ? kUndecided : right.height < 11 ? u'ㄒ' : u'ㄚ';
}

// The direction of the last segment settles it for 90 to 189. Otherwise the depth of the left
// bulge behind the rightmost point does: 16 gives ㄅ, 15 gives ㄣ.
char16_t pair_3105_from_3123_1(const Stroke& s) {
  const int end = s.Direction(10, 11);
  if (end >= 90 && end < 190) return u'ㄅ';
  return s.LeftBulge(s.Rightmost(2, 10), 11).height > 15 ? u'ㄅ' : u'ㄣ';
}

// Works from either side of a pair: a ㄌ whose strokes don't cross becomes ㄉ, and a ㄉ whose strokes
// cross becomes ㄌ.
char16_t pair_crossingchars(const Stroke& a, const Stroke& b, char16_t code) {
  constexpr char16_t kPairs[][2] = {{u'ㄉ', u'ㄌ'}, {u'ㄎ', u'ㄘ'}, {u'ㄛ', u'ㄜ'}};  // the second ones cross
  const bool crosses = kavIsCrossingStrokes(a.points(), b.points(), 0);
  for (const auto& pair : kPairs) {
    if (code == pair[0] || code == pair[1]) return pair[crosses ? 1 : 0];
  }
  return kUndecided;
}

char16_t GetWinner(char16_t code, const tagENGFEATURE* fet, int strokes) {
  switch (code) {
    case u'ㄅ':
    case u'ㄣ':
      // Needs at least one stroke, which the caller has checked.
      return pair_3105_from_3123_1(Stroke(fet[strokes - 1]));
    case u'ㄉ':
    case u'ㄌ':
      if (strokes != 2 && strokes != 3) return kUndecided;
      // The last two strokes are compared, so in a symbol of three the first one has no say.
      return pair_crossingchars(Stroke(fet[strokes - 2]), Stroke(fet[strokes - 1]), code);
    case u'ㄎ':
    case u'ㄘ':
    case u'ㄛ':
    case u'ㄜ':
      return strokes != 2 ? kUndecided : pair_crossingchars(Stroke(fet[0]), Stroke(fet[1]), code);
    case u'ㄒ':
    case u'ㄚ':
      return pair_3112_from_311A_1(Stroke(fet[0]));
    default:
      return kUndecided;
  }
}

}  // namespace

void BPMFPairWiseRecognition(tagKAVRESULT& result, engData& data, tagENGFEATURE* fet, const tagKAVRC& rc) {
  const tagCANDINFO& top = result.udCandList[0];
  // Without the lowest bit in the model info the engine's order stands.
  if ((top.unModelInfo & 1) == 0 || data.ucStrokes == 0) return;
  const char16_t winner = GetWinner(top.unCode, fet, data.ucStrokes);
  if (winner != kUndecided) MakeFirstCand(result, winner, rc.nCandidate);
}

int kavRecognizeSentenceBPMF(const tagKAVRC& request, const tagKAVINK& written, tagKAVRESULT* results, int max) {
  const LineInk enlarged(written);
  const tagKAVINK& ink = enlarged.ink();
  LineBlocks line(ink);
  LineCells cells;
  // No blocks or no cells means no results, which the caller sees as a count of 0.
  if (!line.Cut(5, false) || !cells.Start(line.blocks)) return 0;
  const int size = line.GetCharSize();
  tagKAVRC rc = request;
  // Each span is read with the full list of candidates; the caller's own request applies when the
  // line is read from the cells below.
  rc.nCandidate = kMaxCandidates;
  // ㄧ among them, or the strokes of a ㄩ would make three symbols.
  cells.ReadSpans(ink, {u"ㄏㄑㄟㄥㄧ", 300}, [&](const tagKAVINKC& character, int, int, tagKAVRESULT& result) {
    if (!kavRecognizeAlnumSup(rc, character, result)) return false;
    SetBoundRect(result, engine._cvtData);
    // Comes after the reading, since it looks at the first candidate and its distance.
    BPMF_DistRegulation(character, size, result);
    return true;
  });
  const int count = cells.Read(request, results, max);
  // Must be last: the boxes were set in the coordinates of the enlarged ink.
  enlarged.ScaleBack(results, count);
  return count;
}

}  // namespace umber
