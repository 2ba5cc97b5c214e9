/*
 * Turns the ink of one syllable into a ranked list of characters. kavRecognizeHangul settles the
 * stroke order, preprocesses and samples the ink, lets the search fill the vowel slots of the
 * shared state, and has RecognizeLetters complete each slot before the listing is made. Within a
 * slot the vowel comes first, then the initial, then the final, and a failure ends the work on
 * that slot. Consonants with the same border are recognised once and copied to later slots. All
 * steps work on the global hangul record, so one call overwrites the results of the one before.
 */
#include "hangul/syllable.h"

#include <algorithm>
#include <cstdlib>
#include <span>

#include "common/calls.h"
#include "hangul/accord.h"
#include "hangul/codes.h"
#include "hangul/ligature.h"
#include "hangul/listing.h"
#include "hangul/match.h"
#include "hangul/pairrules.h"
#include "hangul/preprocess.h"
#include "hangul/strokeorder.h"
#include "hangul/vowelsearch.h"

// The vowel search proposes where the vowel lies. For each proposal the three letters are cut out and recognised, and
// the listing takes those that fit together best.
namespace umber {
namespace {

constexpr int kLeastVowel = 26;  // distances of good matches don't differ below these
constexpr int kLeastConsonant = 31;
constexpr int kPartialMatch = 73;  // a half of a tense consonant must be as near
constexpr int kBadPart = 20;

using Cands = std::array<tagJASOCAND, 4>;

// Brings a box of the frame to the proportions that the ink had.
tagKAVRECT MAIN_RestoreRectScale(tagKAVRECT rect) {
  // The aspect is a percentage: above 100 the x values shrink, below 100 the y values. With 200 an
  // x of 50 becomes 25; with 50 a y of 60 becomes 30. An aspect of 0 leaves the box as it is.
  const int aspect = hangul._udPrepData.unAspect;
  if (aspect > 100) {
    rect.nLeft = static_cast<int16_t>(rect.nLeft * 100 / aspect);
    rect.nRight = static_cast<int16_t>(rect.nRight * 100 / aspect);
  } else if (aspect > 0) {
    rect.nTop = static_cast<int16_t>(rect.nTop * aspect / 100);
    rect.nBottom = static_cast<int16_t>(rect.nBottom * aspect / 100);
  }
  return rect;
}

int TakeMatches(Cands& cands) {
  int count = 0;
  while (count < static_cast<int>(cands.size()) && MATCH_GetBestMatch(&cands[count])) ++count;
  // Unused places get the distance kNoJaso, which the callers test for, whatever a failed call has
  // left there.
  std::fill(cands.begin() + count, cands.end(), tagJASOCAND{0, 0, kNoJaso});
  return count;
}

// Whether the model tells where the letter's second half begins, and the letter is written that way.
bool HasParts(const tagJASOCAND& cand, int strokes) {
  // The last condition leaves at least one stroke for the second half.
  return (cand.unAttr & kTwoParts) != 0 && strokes == cand.nStrokes && strokes > FirstPartStrokes(cand.unAttr);
}

bool MAIN_JungsungRecognition(const tagPREP_CDATA& data, tagJUNG_CAND& slot) {
  // The flag only marks how the candidate was cut; classes and models are asked for with the plain
  // code.
  const uint16_t vowel = slot.udJung.unCode & ~kSplitVowel;
  tagPREPJASO jaso;
  const int jaso_class = CLAS_PreClassification(data, slot.cJungSeg, slot.cJungSegEnd, kAnyVowel, vowel, jaso);
  if (jaso_class < 0) return false;
  MATCH_ModelMatching(jaso_class, jaso, vowel);
  tagJASOCAND match;
  if (!MATCH_GetBestMatch(&match)) return false;
  // The distance already holds the search's penalty, so the match is added to it: a penalty of 12
  // and a match of 20 give 12 + 26 = 38. Running this twice on a slot would count the vowel twice.
  slot.udJung.nDist += std::max(match.nDist, kLeastVowel);
  slot.udJung.unAttr = match.unAttr;
  slot.ucJungWidth = hangul._cJasoWidth;
  slot.ucJungHeight = hangul._cJasoHeight;
  if (MAIN_WhatTypeVowel(vowel) != 2 || !HasParts(match, slot.cJungSegEnd - slot.cJungSeg)) return true;

  const int second = slot.cJungSeg + FirstPartStrokes(match.unAttr);
  const auto get_box = [&data](int first, int end) {
    return MAIN_RestoreRectScale(
        PREP_GetBoundingRectangleB(data.udPoints.data(), data.cSegStart[first], data.cSegStart[end]));
  };
  // The first half is taken as the level part and the second as the upright one. Both boxes are
  // brought back to the ink's proportions, since widths are compared with heights below.
  const tagKAVRECT level = slot.udJungRect1 = get_box(slot.cJungSeg, second);
  const tagKAVRECT upright = slot.udJungRect2 = get_box(second, slot.cJungSegEnd);
  const int width = level.Width();
  const int height = level.Height();
  // With a level part 80 wide and an upright part 30 high, 80 > 60 adds 20.
  if (width > 2 * upright.Height()) slot.udJung.nDist += 20;
  if (upright.Width() > std::max(width, height)) slot.udJung.nDist += 15;
  return true;
}

// Whether the segments first to end - 1 can be read as the plain half of a tense consonant.
bool IsHalf(const tagPREP_CDATA& data, int first, int end, uint16_t vowel, uint16_t whole) {
  tagPREPJASO jaso;
  MATCH_ModelMatching(CLAS_PreClassification(data, first, end, kInitial, 0, jaso), jaso, vowel);
  Cands cands;
  const auto cands_end = cands.begin() + TakeMatches(cands);
  return std::any_of(cands.begin(), cands_end, [whole](const tagJASOCAND& cand) {
    return cand.nDist <= kPartialMatch && MATCH_IsPartialCode(cand.unCode, whole);
  });
}

void MATCH_ConfirmCompositeJaso(const tagPREP_CDATA& data, int first, int end, uint16_t vowel, Cands& cands) {
  const tagJASOCAND& best = cands[0];
  // Subtracting 1 << 10 steps down by one in the field above the vowel's five bits. Only a letter
  // whose lower neighbour counts as a part of it is examined further.
  if (!HasParts(best, end - first) || !MATCH_IsPartialCode(best.unCode - (1 << 10), best.unCode)) return;
  const int middle = first + FirstPartStrokes(best.unAttr);
  const uint16_t whole = best.unCode;
  // Counts the halves that fail, 0 to 2, which makes a penalty of 0, 20 or 40.
  const int bad = !IsHalf(data, first, middle, vowel, whole) + !IsHalf(data, middle, end, vowel, whole);
  for (tagJASOCAND& cand : cands) {
    // Every match gets the same addition, not just the best, so their ranking stays the same below
    // the cap of kNoJaso.
    if (cand.nDist != kNoJaso) cand.nDist = std::min(cand.nDist + kBadPart * bad, kNoJaso);
  }
}

// What a vowel candidate keeps of one of its consonants.
struct FoundConsonant {
  int border;  // the sample next to the vowel: who has the same one has the same consonant
  std::array<tagJASOCAND, 3>& cands;
  int& width;
  int& height;
  tagKAVRECT& rect;
};
// The members of the result are references into the slot, except for the border, so writing
// through them changes the slot itself.
FoundConsonant ConsonantOf(tagJUNG_CAND& slot, JasoKind kind) {
  if (kind == kInitial) return {slot.ucChoEnd, slot.udChoCand, slot.ucChoWidth, slot.ucChoHeight, slot.udChoRect};
  return {slot.ucJongStart, slot.udJongCand, slot.ucJongWidth, slot.ucJongHeight, slot.udJongRect};
}

void Share(JasoKind kind, tagJUNG_CAND& slot, std::span<tagJUNG_CAND> later) {
  const FoundConsonant from = ConsonantOf(slot, kind);
  for (tagJUNG_CAND& other : later) {
    const FoundConsonant to = ConsonantOf(other, kind);
    // A width other than 0 means that the slot already has this consonant, so it isn't
    // overwritten.
    if (to.border != from.border || to.width != 0) continue;
    to.cands = from.cands;
    to.width = from.width;
    to.height = from.height;
    to.rect = from.rect;
  }
}

// The segments first to end - 1 as an initial or a final consonant.
bool RecognizeConsonant(const tagKAVRC& rc, const tagKAVINKC& ink, const tagPREP_CDATA& data, int first, int end,
                        JasoKind kind, tagJUNG_CAND& slot) {
  const FoundConsonant out = ConsonantOf(slot, kind);
  // Set before anything can fail, so that a failed attempt leaves a slot that RecognizeLetters
  // sees as having no consonant.
  out.cands[0] = {0, 0, kNoJaso};
  // For an initial this may still carry kSplitVowel, because RecognizeLetters clears the flag only
  // afterwards.
  const uint16_t vowel = slot.udJung.unCode;
  tagPREPJASO jaso;
  const int jaso_class = CLAS_PreClassification(data, first, end, kind, 0, jaso);
  if (jaso_class < 0) return false;
  const int width = hangul._cJasoWidth;
  const int height = hangul._cJasoHeight;
  const tagKAVRECT rect = MAIN_RestoreRectScale(hangul._udJasoRect);
  MATCH_ModelMatching(jaso_class, jaso, vowel);
  Cands cands;
  const int count = TakeMatches(cands);
  if (count == 0) return false;
  // Lifts the whole list when the best match is below the floor, keeping the differences: 20 and
  // 45 become 31 and 56.
  const int shift = std::max(kLeastConsonant - cands[0].nDist, 0);
  for (int i = 0; i < count; ++i) {
    cands[i].nDist += shift;
    // Everything from the first match that is out of range is dropped, which relies on the matches
    // coming in order of distance.
    if (cands[i].nDist >= kNoJaso) {
      std::fill(cands.begin() + i, cands.end(), tagJASOCAND{0, 0, kNoJaso});
      break;
    }
  }
  // An initial takes its points from the samples up to and including ucChoEnd, hence the + 1 for a
  // count. A final is sampled anew from the ink. If sampling fails, the matches stay without the
  // pair rules.
  const bool sampled = kind == kInitial ? PREP_CopyChosungSameInterval(hangul._udSampling, slot.ucChoEnd + 1, jaso)
                                        : PREP_SameIntervalJasoSampling(ink, data, first, end, jaso);
  if (sampled) PAIR_ConsonantRules(ink, data, jaso, cands, first);
  out.width = width;
  out.height = height;
  out.rect = rect;
  if (kind == kInitial && (rc.nRecogOption & kMixedOptions) != 0) {
    MATCH_ConfirmCompositeJaso(data, first, end, vowel, cands);
  }
  // Four matches go through the rules and penalties, but a slot keeps only the first three.
  std::copy_n(cands.begin(), out.cands.size(), out.cands.begin());
  return true;
}

void RecognizeLetters(const tagKAVRC& rc, const tagKAVINKC& ink, int index) {
  tagJUNG_CAND& slot = hangul._udJungCand[index];
  const auto later = std::span(hangul._udJungCand).first(hangul._cJungCand).subspan(index + 1);
  const tagPREP_CDATA& sampling = hangul._udSampling;
  const tagPREP_CDATA* data = &hangul._udPrepData;
  bool cut = true;
  // A vowel made of whole strokes needs no cutting, and stroke numbers serve as segment numbers.
  // Otherwise the strokes are split in _udRetouched, and all later steps must use that record
  // together with the new segment numbers.
  if (slot.ucVowelStart == sampling.cSegStart[slot.cFirstStroke] &&
      slot.ucVowelEnd == sampling.cSegStart[slot.cLastStroke + 1] - 1) {
    slot.cJungSeg = slot.cFirstStroke;
    slot.cJungSegEnd = slot.cLastStroke + 1;
  } else {
    data = &hangul._udRetouched;
    cut = MAIN_RetouchPreprocessedData(slot, hangul._udPrepData, sampling, hangul._udRetouched);
  }
  if (!cut || !MAIN_JungsungRecognition(*data, slot)) {
    // The flag is taken off on this path too, so no slot leaves with it in its code.
    slot.udJung.unCode &= ~kSplitVowel;
    slot.udJung.nDist = kNoJaso;
    return;
  }

  // The width is 0 unless an earlier slot has shared its initial. A split vowel doesn't pass its
  // own initial on, though it can receive one.
  if (slot.ucChoWidth == 0 && RecognizeConsonant(rc, ink, *data, 0, slot.cJungSeg, kInitial, slot) &&
      (slot.udJung.unCode & kSplitVowel) == 0) {
    Share(kInitial, slot, later);
  }
  slot.udJung.unCode &= ~kSplitVowel;
  // Without an initial there is no point in checking the accord or looking for a final.
  if (slot.udChoCand[0].nDist == kNoJaso) return;
  PAIR_ConfirmJungAccordCho(*data, slot);
  // Nothing follows the vowel when its end is the number of segments. The initial is tested again
  // because the accord step has worked on the slot in between.
  if (data->cSegCount <= slot.cJungSegEnd || slot.udChoCand[0].nDist == kNoJaso) return;

  if (slot.ucJongWidth == 0) {
    if (!RecognizeConsonant(rc, ink, *data, slot.cJungSegEnd, data->cSegCount, kFinal, slot)) return;
    Share(kFinal, slot, later);
  }
  PAIR_ConfirmJongAccordJung(*data, slot);
}

// Writes segments point by point. Where one begins or ends at a sample, dominant points next to it are left out.
class SegmentWriter {
 public:
  SegmentWriter(const tagPREP_CDATA& from, const tagPREP_CDATA& sampling, tagPREP_CDATA& to)
      : from_(from), sampling_(sampling), to_(to) {
    // Clears the target first, so it must be a different record from the two sources.
    to = {};
    to.unAspect = from.unAspect;
  }

  // The samples first to last of a stroke. False when they don't fit.
  bool Write(int stroke, int first, int last) {
    if (to_.cSegCount == kMaxHangulSegments) return false;
    const int begin = to_.ucPointCount;
    const bool opens = first == sampling_.cSegStart[stroke];
    const bool closes = last == sampling_.cSegStart[stroke + 1] - 1;
    // A cut inside the stroke becomes an end point of its own, taken from the samples because
    // there need not be a dominant point at that place.
    if (!opens && !Add(sampling_, first)) return false;
    for (int k = from_.cSegStart[stroke]; k < from_.cSegStart[stroke + 1]; ++k) {
      const int index = from_.unOrgIndex[k];
      // Positions in the original ink decide which side of the cut a point is on. A point within 3
      // units of the cut is left out, as the sample already stands for it.
      if (!opens && (index <= sampling_.unOrgIndex[first] || IsNear(k, first))) continue;
      // The nearness test waits until the segment has a point, so the true start of a stroke is
      // kept even when it lies close to the cut.
      if (!closes && (index >= sampling_.unOrgIndex[last] || (to_.ucPointCount > begin && IsNear(k, last)))) continue;
      if (!Add(from_, k)) return false;
    }
    if (!closes && !Add(sampling_, last)) return false;
    // The end of this segment is also the start of the next; entry 0 is 0 from the clearing in the
    // constructor.
    to_.cSegStart[++to_.cSegCount] = static_cast<uint8_t>(to_.ucPointCount);
    return to_.ucPointCount > begin;
  }
  bool WriteStroke(int stroke) {
    return Write(stroke, sampling_.cSegStart[stroke], sampling_.cSegStart[stroke + 1] - 1);
  }

 private:
  bool IsNear(int point, int sample) const {
    const tagKAVPOINTB& a = from_.udPoints[point];
    const tagKAVPOINTB& b = sampling_.udPoints[sample];
    // Both axes must be close: (10, 10) and (13, 7) are near, (10, 10) and (14, 10) are not.
    return std::abs(a.x - b.x) <= 3 && std::abs(a.y - b.y) <= 3;
  }
  bool Add(const tagPREP_CDATA& from, int point) {
    if (to_.ucPointCount == kMaxHangulPoints) return false;
    to_.udPoints[to_.ucPointCount] = from.udPoints[point];
    to_.unOrgIndex[to_.ucPointCount++] = from.unOrgIndex[point];
    return true;
  }

  const tagPREP_CDATA& from_;
  const tagPREP_CDATA& sampling_;
  tagPREP_CDATA& to_;
};

}  // namespace

bool MAIN_RetouchPreprocessedData(tagJUNG_CAND& cand, const tagPREP_CDATA& from, const tagPREP_CDATA& sampling,
                                  tagPREP_CDATA& to) {
  SegmentWriter writer(from, sampling, to);
  const int first = cand.cFirstStroke;
  const int last = cand.cLastStroke;
  const int stroke_start = sampling.cSegStart[first];
  const int stroke_last = sampling.cSegStart[last + 1] - 1;
  // A vowel needs at least two samples.
  if (cand.ucVowelStart >= cand.ucVowelEnd) return false;
  for (int s = 0; s < first; ++s) {
    if (!writer.WriteStroke(s)) return false;
  }
  // A single point is no part of a letter.
  if (cand.ucVowelStart > stroke_start && cand.ucChoEnd > stroke_start &&
      !writer.Write(first, stroke_start, cand.ucChoEnd)) {
    return false;
  }
  // The segments written so far give the index: two whole strokes and the cut-off start of the
  // third make it 3.
  cand.cJungSeg = to.cSegCount;
  for (int s = first; s <= last; ++s) {
    // Only the first and the last stroke can be cut; those between are taken whole.
    const int begin = s == first ? cand.ucVowelStart : sampling.cSegStart[s];
    const int end = s == last ? cand.ucVowelEnd : sampling.cSegStart[s + 1] - 1;
    if (begin > end || !writer.Write(s, begin, end)) return false;
  }
  cand.cJungSegEnd = to.cSegCount;
  if (cand.ucVowelEnd < stroke_last && cand.ucJongStart < stroke_last &&
      !writer.Write(last, cand.ucJongStart, stroke_last)) {
    return false;
  }
  for (int s = last + 1; s < from.cSegCount; ++s) {
    if (!writer.WriteStroke(s)) return false;
  }
  return true;
}

bool kavRecognizeHangul(tagKAVRC& rc, tagKAVINKC& ink, tagKAVRESULT& result, tagHANSEGRES* segments) {
  result.Clear();
  // Written back to the caller's rc, so the lower limit stays after the call.
  rc.nCandidate = std::min(rc.nCandidate, kMaxCandidates);
  // Has to come before preprocessing, since it changes the order of the ink's points and strokes.
  // The caller's ink is changed.
  ORDER_SettleVowel(ink);
  if (!PREP_Preprocessing(rc, ink) || !PREP_SameIntervalSampling(ink, hangul._udPrepData, hangul._udSampling) ||
      !SRCH_SearchVowel(rc, hangul._udSampling, hangul._udPrepData)) {
    return false;
  }
  const auto cands = std::span(hangul._udJungCand).first(hangul._cJungCand);
  const auto& starts = hangul._udSampling.cSegStart;
  for (tagJUNG_CAND& cand : cands) {
    // Only a vowel that begins or ends inside a stroke is joined to something. All candidates are
    // handled before the first is recognised, because Share compares the borders of later slots.
    if (cand.ucVowelStart != starts[cand.cFirstStroke] || cand.ucVowelEnd != starts[cand.cLastStroke + 1] - 1) {
      LIGAT_RemoveLigarture(cand);
    }
  }
  // Ascending order matters: each slot hands its consonants only to those behind it.
  for (int i = 0; i < hangul._cJungCand; ++i) RecognizeLetters(rc, ink, i);
  MAIN_MakeResultListing(rc, segments);
  MAIN_GetBestCandidate(rc, result);
  if (result.nCand == 0) return false;
  result.nInkStrokes = ink.nStrokes;
  tagKAVRECT box;
  PREP_GetBoundingRectangle(ink.udPoints, 0, ink.nPoints, box);
  for (tagCANDINFO& cand : std::span(result.udCandList).first(result.nCand)) {
    cand.unCode = CODE_KsaCodeChange(cand.unCode, rc.nRecogMode);
    cand.udRect = box;
  }
  // Points into the shared state, so the next recognition overwrites what the caller sees through
  // it.
  if (segments != nullptr) segments->pudSampling = &hangul._udSampling;
  return true;
}

}  // namespace umber
