/*
 * Recognises one lone letter by running two searches over the same strokes and merging what they
 * find. Both prepare the ink, classify it, match it against models and let rules correct the list.
 * Preparing overwrites the shared samples and dominant points in `hangul`, and the matcher hands
 * out its matches one by one, so each search has to finish before the next begins. Codes stay KSA
 * until the lists are merged and cut, and are converted at the very end.
 */
#include <algorithm>

#include "common/bounds.h"
#include "common/calls.h"
#include "common/candidates.h"
#include "common/resample.h"
#include "hangul/codes.h"
#include "hangul/match.h"
#include "hangul/pairrules.h"
#include "hangul/preprocess.h"
#include "hangul/vowelsearch.h"

// A consonant or vowel that stands alone. It's looked for as a final consonant, and as every vowel that its strokes can
// be read as; rules choose when both are found.
namespace umber {
namespace {

// Limits the whole list of consonants, but for vowels the matches of each vowel that was found, so
// their list can grow longer.
constexpr int kMatches = 4;

// The strokes first to end - 1, ready for matching.
bool Prepare(const tagKAVRC& rc, const tagKAVINK& ink, int first, int end, tagKAVINKC& work) {
  // Each step works on what the one before left in `work` or `hangul`, and a failure stops the
  // rest.
  return Ink2InkC2(ink, first, end, work) && PREP_Preprocessing(rc, work) &&
         PREP_SameIntervalSampling(work, hangul._udPrepData, hangul._udSampling);
}

// A code stands in the list once, with its least distance.
void kavAddCandToResult(tagKAVRESULT& result, const tagCANDINFO& cand) {
  int i;
  if (InCandsResult(result, cand.unCode, &i)) {
    if (cand.nDist >= result.udCandList[i].nDist) return;
  } else if (result.nCand < kMaxCandidates) {
    i = result.nCand++;
  } else {
    i = kMaxCandidates - 1;
    if (cand.nDist >= result.udCandList[i].nDist) return;
  }
  result.udCandList[i] = cand;
  kavSortCandidate(result.udCandList, result.nCand);
}

bool kavRecognizeJasoConsonant(const tagKAVRC& rc, const tagKAVINK& ink, int first, int end, const tagKAVRECT& box,
                               tagKAVINKC& work, tagKAVRESULT& result) {
  // More strokes than a consonant can have fail before the shared state is touched.
  if (end - first > kMaxConsonantStrokes || !Prepare(rc, ink, first, end, work)) return false;
  tagPREPJASO jaso;
  const int jaso_class = CLAS_PreClassification(hangul._udPrepData, 0, end - first, kFinal, 0, jaso);
  if (jaso_class < 0) return false;
  MATCH_ModelMatching(jaso_class, jaso, 0);
  tagJASOCAND match;
  while (result.nCand < kMatches && MATCH_GetBestMatch(&match)) {
    result.udCandList[result.nCand++] = {match.unCode, match.unAttr, match.nDist, {}};
  }
  PAIR_JasoConsonantRules(rc, result, box);
  return result.nCand > 0;
}

// Vowels that other strokes can be taken for by their directions alone.
bool ConfirmJungsungJaso(uint16_t vowel, const tagPREP_CDATA& data) {
  if (data.cSegCount != 2) return true;
  const tagKAVPOINTB& second = data.udPoints[data.cSegStart[1]];
  // With the first stroke ending at x 60, a second one from x 55 on passes anywhere; one farther
  // left passes only if it starts above y 61.
  if (vowel == kAA) return second.x + 5 >= data.udPoints[data.cSegStart[1] - 1].x || second.y < 61;
  return vowel != kEO || data.udPoints[0].y <= 47;
}

bool kavRecognizeJasoVowel(const tagKAVRC& rc, const tagKAVINK& ink, int first, int end, const tagKAVRECT& box,
                           tagKAVINKC& work, tagKAVRESULT& result) {
  const int strokes = end - first;
  if (strokes > kMaxVowelStrokes || !Prepare(rc, ink, first, end, work)) return false;
  const tagPREP_CDATA& data = hangul._udPrepData;
  // Fills the list of vowels that the loop goes through. The same match can come up for several of
  // them, which is why they are added through kavAddCandToResult.
  if (!SRCH_SearchVowel(rc, hangul._udSampling, data)) return false;
  for (int i = 0; i < hangul._cJungCand; ++i) {
    const uint16_t vowel = hangul._udJungCand[i].udJung.unCode;
    tagPREPJASO jaso;
    const int jaso_class = CLAS_PreClassification(data, 0, strokes, kAnyVowel, vowel, jaso);
    if (jaso_class < 0) continue;
    MATCH_ModelMatching(jaso_class, jaso, vowel);
    tagJASOCAND match;
    for (int k = 0; k < kMatches && MATCH_GetBestMatch(&match); ++k) {
      if (!ConfirmJungsungJaso(match.unCode, data)) continue;
      // An unusual number of strokes makes a vowel less likely in Hangul mode but doesn't exclude
      // it: a ㅏ in one stroke with distance 30 counts as 50.
      const bool is_odd = (rc.nRecogMode & kHangulMode) != 0 && GetVowelStrokes(match.unCode) != strokes;
      kavAddCandToResult(result, {match.unCode, match.unAttr, match.nDist + (is_odd ? 20 : 0), {}});
    }
  }
  PAIR_JasoVowelRules(rc, result, work, box);
  return result.nCand > 0;
}

}  // namespace

bool kavRecognizeHangulJasoIn(const tagKAVRC& request, const tagKAVINK& ink, int first, int end, tagKAVINKC& work,
                              tagKAVRESULT& result) {
  result.Clear();
  if (first >= end) return false;
  tagKAVRC rc = request;
  // The searches and rules work with the longest list, and the caller's limit is applied after
  // them. A limit of 0 or less leaves nothing, and the call returns false.
  rc.nCandidate = kMaxCandidates;
  tagKAVRECT box;
  PREP_GetBoundingRectangle(ink.udPoints, ink.unStrokeEnd[first], ink.unStrokeEnd[end], box);

  const bool has_consonant =
      (rc.nRecogMode & kConsonantMode) != 0 && kavRecognizeJasoConsonant(rc, ink, first, end, box, work, result);
  // Copied before the merge, which changes the list. It means something only when has_consonant is
  // set.
  const tagCANDINFO consonant = result.udCandList[0];
  tagKAVRESULT vowels;
  vowels.Clear();
  if ((rc.nRecogMode & kVowelMode) != 0 && kavRecognizeJasoVowel(rc, ink, first, end, box, work, vowels)) {
    const uint16_t vowel = vowels.udCandList[0].unCode;
    mergeKavResult(result, vowels);
    if (has_consonant) {
      PAIR_JasoConsonantVowelRules(rc, result, consonant.unCode, vowel, consonant.nDist, work, box);
    }
  }
  while (result.nCand > std::max(request.nCandidate, 0)) RemoveOneCand(result, result.nCand - 1);
  for (int i = 0; i < result.nCand; ++i) {
    char16_t& code = result.udCandList[i].unCode;
    // The rules above compare KSA codes, so this can't happen earlier. An initial field marks a
    // consonant, which Johab wants as a final one where possible; vowels have none and go straight
    // to the conversion.
    if ((rc.nRecogMode & kKssmOutput) != 0 && InitialOf(code) != 0) code = ConvertKSA_Consonant_ForKSSM(code);
    code = CODE_KsaCodeChange(code, rc.nRecogMode);
  }
  return result.nCand > 0;
}

}  // namespace umber
