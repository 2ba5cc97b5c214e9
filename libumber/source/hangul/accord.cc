/*
 * Adds to the distances of a vowel and its consonants where their boxes or strokes run into each
 * other. For the initial consonant PAIR_ConfirmJungAccordCho first measures the overlap and then
 * lets ShapeCheck look at single strokes; PAIR_ConfirmJongAccordJung measures the final one. Two
 * records are in use: segment numbers belong to the `data` passed in, while the vowel's pieces and
 * the point indices in the candidate belong to hangul._udSampling. Both must come from the same
 * writing, and an index of one must not be used in the other.
 */
#include "hangul/accord.h"

#include <cstdlib>

#include "hangul/codes.h"
#include "hangul/consonantpairs.h"
#include "hangul/preprocess.h"

// An initial consonant lies left of an upright vowel or above a level one, a final consonant below. Where boxes overlap
// all three letters become farther; those consonants less whose strokes usually reach over.
namespace umber {
namespace {

using ConsonantCands = std::array<tagJASOCAND, 3>;

// Overlaps below this are ignored, in some cases after they were divided by 2 or 3.
constexpr int kLeastOverlap = 3;
constexpr int kOddShape = 30;

template <typename... Codes>
constexpr bool IsOneOf(uint16_t code, Codes... codes) {
  return ((code == codes) || ...);
}

// ㅅ and what is made of it reach both sideways, below, and down, at the right.
bool IsSiotLike(uint16_t code) { return IsOneOf(code, kSiot, kSsangSiot, kJiut, kSsangJiut, kChiut); }
bool ReachesSideways(uint16_t code) {
  return IsSiotLike(code) || IsOneOf(code, kNiun, kDigut, kSsangDigut, kRiul, kTiut, kPiup, kHiut);
}
bool ReachesDown(uint16_t code) { return IsSiotLike(code) || IsOneOf(code, kGiyuk, kSsangGiyuk, kKiuk); }

// Adds to each candidate's distance what `get_penalty` answers for its code.
void Penalise(ConsonantCands& cands, const auto& get_penalty) {
  for (tagJASOCAND& cand : cands) {
    // Code 0 marks an empty place, whose distance must stay as it is.
    if (cand.unCode != 0) cand.nDist += get_penalty(cand.unCode);
  }
}

// Does nothing when the code isn't among the candidates.
void PenaliseFirst(ConsonantCands& cands, uint16_t code) {
  const auto found = std::ranges::find(cands, code, &tagJASOCAND::unCode);
  if (found != cands.end()) found->nDist += kOddShape;
}

Samples GetSamples() { return SamplesOf(hangul._udSampling); }

// The parts first to last of the vowel, from 1. Without them a box that nothing reaches into.
tagKAVRECT GetPartBox(const tagJUNG_CAND& cand, int first, int last) {
  const auto& parts = cand.udPieces;
  // With edges this far out, subtracting them from a consonant's edge gives a negative overlap, so
  // callers need no case of their own.
  if (parts.nCount < last) return {32767, 32767, 32767, 32767};
  return PREP_GetBoundingRectangleB(GetSamples().points(), parts.ucStart[first - 1], parts.ucEnd[last - 1] + 1);
}

// Measures only the upright part of a vowel, so that a level bar or an extra first piece doesn't
// pass for an overlap. kAA in 3 pieces, for example, leaves out the first; in 2 it counts whole.
tagKAVRECT GetUprightBox(const tagJUNG_CAND& cand, const tagKAVRECT& whole) {
  const int parts = cand.udPieces.nCount;
  switch (cand.udJung.unCode) {
    case kII:
      return parts == 2 ? GetPartBox(cand, 2, 2) : whole;
    case kAA:
      return parts == 3 ? GetPartBox(cand, 2, 3) : whole;
    case kYA:
      return parts == 4 ? GetPartBox(cand, 2, 4) : whole;
    case kOA:
    case kOAI:
    case kOI:
    case kUI:
      return GetPartBox(cand, 3, 3);
    case kEUI:
      return GetPartBox(cand, 2, 2);
    default:
      return whole;
  }
}

// How far the initial consonant reaches through the bar of a vowel that lies under it.
void PAIR_ConfirmCJCrossingUU(tagJUNG_CAND& cand) {
  if (cand.udPieces.nCount == 0) return;
  const Samples p = GetSamples();
  const int low = p.Lowest(0, cand.ucChoEnd);
  const int start = cand.udPieces.ucStart[0];
  const int end = cand.udPieces.ucEnd[0];
  int depth;
  if (IsOneOf(cand.udJung.unCode, kEU, kEUI)) {
    // The bar may slant, so the depth is taken at right angles to the line between its ends, and
    // doubled. A consonant whose box dips below the bar's higher end needn't cross it.
    const int length = p.Distance(start, end);
    depth = length == 0 ? 0 : 2 * std::max(-p.Cross(start, low, end) / length, 0);
  } else {
    const int top = p.Highest(start, end);
    // Here plain height will do: a consonant down to 49 and a bar whose top is at 40 give 9, added
    // to the vowel and to consonants that don't reach down.
    depth = top == kNone ? 0 : p.y(low) - p.y(top);
    if (depth < 2) return;
  }
  cand.udJung.nDist += depth;
  Penalise(cand.udChoCand, [depth](uint16_t code) { return ReachesDown(code) ? 0 : depth; });
}

void PAIR_CheckCJOverlap(tagJUNG_CAND& cand, const tagKAVRECT& initial, const tagKAVRECT& vowel) {
  const uint16_t code = cand.udJung.unCode;
  const bool has_left_tick = IsOneOf(code, kEO, kEOI, kYEO, kYEOI);
  int across = 0;
  if (has_left_tick) {
    // The tick points at the consonant and is expected to come near it, so only a third of the
    // overlap counts and the vowel isn't charged. 49 against 40 gives 3.
    across = (initial.nRight - vowel.nLeft) / 3;
  } else if (IsOneOf(code, kAA, kAI, kYA, kYAI, kII, kOA, kOAI, kOI, kUI, kEUI)) {
    across = initial.nRight - GetUprightBox(cand, vowel).nLeft;
    if (across >= kLeastOverlap) cand.udJung.nDist += across;
  }
  if (across >= kLeastOverlap) {
    Penalise(cand.udChoCand, [across, has_left_tick](uint16_t consonant) {
      // These three are charged even though they reach over: in full, or with 5 units let off
      // where a tick points left.
      if (IsOneOf(consonant, kGiyuk, kSsangGiyuk, kKiuk)) return has_left_tick ? std::max(across - 5, 0) : across;
      return ReachesSideways(consonant) ? 0 : across;
    });
  }

  int down = 0;
  if (IsOneOf(code, kUU, kUEO, kUEOI, kUI, kYU, kEU, kEUI)) {
    PAIR_ConfirmCJCrossingUU(cand);
  } else if (IsOneOf(code, kOO, kYO)) {
    down = (initial.nBottom - vowel.nTop) / 3;
  } else if (IsOneOf(code, kOA, kOAI, kOI)) {
    // Only the first piece counts here, as the upright part of these vowels begins higher and
    // would always seem to overlap.
    down = (initial.nBottom - GetPartBox(cand, 1, 1).nTop) / 3;
  }
  if (down >= kLeastOverlap) {
    Penalise(cand.udChoCand, [down](uint16_t consonant) { return ReachesDown(consonant) ? 0 : down; });
  }
}

// What the strokes before and in the vowel say against some consonants: it's they that these strokes belong to.
class ShapeCheck {
 public:
  ShapeCheck(const tagPREP_CDATA& data, tagJUNG_CAND& cand, const tagKAVRECT& initial, const tagKAVRECT& vowel)
      : data_(data),
        p_(SamplesOf(data)),
        cand_(cand),
        initial_(initial),
        vowel_(vowel),
        is_joined_(cand.ucVowelStart != hangul._udSampling.cSegStart[cand.cFirstStroke]) {}

  void Run() {
    switch (cand_.udJung.unCode) {
      case kEO:
      case kEOI:
      case kYEO:
      case kYEOI:
        return CheckLeftTick();
      case kOO:
      case kYO:
        if (cand_.udPieces.nCount > 0 && p_.x(Last(0)) < GetSamples().x(cand_.udPieces.ucStart[0])) {
          PenaliseFirst(cand_.udChoCand, kGiyuk);
        }
        return;
      case kII:
        CheckII();
        [[fallthrough]];
      case kAA:
      case kAI:
      case kYA:
      case kYAI:
        // Compares the middle of the consonant with the top of the vowel without dividing: a box
        // from 0 to 40 has its middle at 20, so a vowel that starts at 21 is charged.
        if (is_joined_ && initial_.nTop + initial_.nBottom < 2 * vowel_.nTop) cand_.udJung.nDist += kOddShape;
        return;
      default:
        return;
    }
  }

 private:
  int First(int segment) const { return data_.cSegStart[segment]; }
  // Reads the start of the next segment, so cSegStart needs an entry beyond the last one.
  int Last(int segment) const { return data_.cSegStart[segment + 1] - 1; }
  tagKAVRECT BoxOf(int first, int end) const { return PREP_GetBoundingRectangleB(p_.points(), first, end); }

  // ㅓ, ㅕ and so on: the tick may be the last stroke of the consonant.
  void CheckLeftTick() {
    const int begin = cand_.cJungSeg;
    const int strokes = cand_.cJungSegEnd - begin;
    const uint16_t vowel = cand_.udJung.unCode;
    ConsonantCands& cands = cand_.udChoCand;
    // The consonant consists of segments 0 and 1. For kJiut the second must begin below the top of
    // the first, must not end higher than it began, and must come down at least to the height
    // where the vowel starts.
    if (begin == 2) {
      const int start = p_.y(First(1));
      const int end = p_.y(Last(1));
      if (end < start || start <= BoxOf(0, First(1)).nTop || end < p_.y(First(2))) PenaliseFirst(cands, kJiut);
    }
    const int tick_start = First(begin);
    const int tick_end = Last(begin);
    const bool is_eo = strokes == 2 && vowel == kEO;
    // Asks which letter the tick fits better. With the consonant's left edge at 0 and the vowel's
    // right edge at 71, a tick from 5 to 50 is 5 from the one and 21 from the other, so it speaks
    // against kDigut.
    if (is_eo && std::abs(p_.x(tick_start) - initial_.nLeft) < std::abs(vowel_.nRight - p_.x(tick_end))) {
      PenaliseFirst(cands, kDigut);
    }
    const int y = p_.y(tick_end);
    // Either the tick falls by more than 5 and ends in the lowest third of the consonant's box, or
    // the second stroke of kYEO or kYEOI ends more than 2 above the end of the first.
    const bool is_giyuk_odd = (is_eo && p_.y(tick_start) + 5 < y && y > initial_.nBottom - initial_.Height() / 3) ||
                              (strokes >= 3 && IsOneOf(vowel, kYEO, kYEOI) && p_.y(Last(begin + 1)) < y - 2);
    const int over = initial_.nRight - vowel_.nLeft;
    const int beyond = over > 2 ? over - 2 : 0;
    // For coordinates from 0 up this holds once the overlap is 2 or more: 49 and 40 have their
    // middle at 44, right of 40.
    const bool is_over = !is_joined_ && vowel_.nLeft < (initial_.nRight + vowel_.nLeft) / 2;
    Penalise(cands, [&](uint16_t code) {
      if (code == kGiyuk) return beyond + (is_giyuk_odd ? kOddShape : 0);
      if (IsOneOf(code, kBiup, kKiuk, kSsangGiyuk, kSsangBiup)) return beyond;
      // PAIR_CheckCJOverlap spares these codes because they reach sideways. Here they pay the
      // whole overlap after all, unless consonant and vowel are joined.
      return is_over && (IsSiotLike(code) || code == kHiut) ? over : 0;
    });
  }

  // ㅣ alone: what stands before it may be a consonant and the tick of another vowel.
  void CheckII() {
    const int begin = cand_.cJungSeg;
    ConsonantCands& cands = cand_.udChoCand;
    if (begin == 2) {
      const tagKAVRECT stroke = BoxOf(0, First(1));
      const int start = p_.y(First(1));
      if (p_.y(Last(1)) <= start || start <= stroke.nTop) PenaliseFirst(cands, kJiut);
      const int end = p_.x(Last(1));
      // The second stroke ends at or beyond the right edge of the first and closer to the vowel's.
      // With the first ending at 40, the second at 55 and the vowel at 60, that is 5 against 15.
      if (end >= stroke.nRight && std::abs(end - vowel_.nRight) < std::abs(end - stroke.nRight)) {
        PenaliseFirst(cands, kKiuk);
      }
    }
    // `bar` is the first point of the last segment before the vowel. It counts against kTiut when
    // the pen went up to reach it and it ends closer to the vowel than it starts to the left edge
    // of what came before.
    if (begin == 2 || begin == 3) {
      const int bar = First(begin - 1);
      const tagKAVRECT before = BoxOf(0, bar);
      if (p_.y(bar) < p_.y(bar - 1) &&
          std::abs(vowel_.nRight - p_.x(First(begin) - 1)) < std::abs(p_.x(bar) - before.nLeft)) {
        PenaliseFirst(cands, kTiut);
      }
    }
    // The closer look at the stroke comes last, so it is taken only when a single stroke of more
    // than 5 points has kRiul in first place.
    if (!is_joined_ && begin == 1 && First(1) > 5 && cands[0].unCode == kRiul && PAIR_DistinctDigut_Riul(0) == kDigut) {
      cands[0].nDist += kOddShape;
    }
  }

  const tagPREP_CDATA& data_;
  const Samples p_;
  tagJUNG_CAND& cand_;
  const tagKAVRECT& initial_;
  const tagKAVRECT& vowel_;
  const bool is_joined_;
};

// How far the final consonant reaches through the bar above it.
int PAIR_GetJJOverlapPenaltyEU(const tagJUNG_CAND& cand) {
  const int parts = cand.udPieces.nCount;
  if (parts == 0) return 0;
  const Samples p = GetSamples();
  const int start = cand.udPieces.ucStart[parts - 1];
  const int end = cand.udPieces.ucEnd[parts - 1];
  const int top = p.Highest(cand.ucJongStart, p.last());
  if (start > end || top == kNone) return 0;
  // Going from the leftmost to the rightmost point gives the cross product the same sign whichever
  // way the bar was drawn.
  const int left = p.Leftmost(start, end);
  const int right = p.Rightmost(start, end);
  const int length = p.Distance(left, right);
  return length == 0 ? 0 : 2 * std::max(p.Cross(left, top, right) / length, 0);
}

void PAIR_CheckJJOverlap(tagJUNG_CAND& cand, const tagKAVRECT& final, const tagKAVRECT& vowel) {
  constexpr int kTolerance = 6;
  const uint16_t code = cand.udJung.unCode;
  const auto beyond = [](int overlap) { return std::max(overlap - kTolerance, 0); };
  const bool is_bar_last = IsOneOf(code, kOO, kYO, kEU);
  // Under a bar the depth is measured from the bar itself, for other vowels as half the overlap of
  // the boxes: 40 against 30 gives 5. Only the first kind charges the vowel too.
  const int down = is_bar_last ? PAIR_GetJJOverlapPenaltyEU(cand) : (vowel.nBottom - final.nTop) / 2;
  if (down >= kLeastOverlap) {
    if (is_bar_last) cand.udJung.nDist += down;
    Penalise(cand.udJongCand, [&](uint16_t consonant) {
      return IsOneOf(consonant, kBiup, kNiun, kSiot, kSsangSiot, kChiut, kHiut) ? beyond(down) : down;
    });
  }
  if (is_bar_last) return;
  // How far the final consonant sticks out to the right of the vowel: 71 against 50 gives 21, a
  // third of which is 7. kGiyuk pays 7, and kMium only the 1 beyond the tolerance.
  const int across = (final.nRight - vowel.nRight) / (IsOneOf(code, kEO, kYEO, kOI, kUEO, kUI, kEUI, kII) ? 3 : 2);
  if (across < kLeastOverlap) return;
  constexpr uint16_t kRiulGiyuk = 10 << 10;  // ㄺ
  Penalise(cand.udJongCand, [&](uint16_t consonant) {
    return IsOneOf(consonant, kSsangGiyuk, kGiyuk, kIung, kKiuk, kRiulGiyuk) ? across : beyond(across);
  });
}

struct Boxes {
  tagKAVRECT initial, vowel, final;
};

Boxes GetBoxes(const tagPREP_CDATA& data, const tagJUNG_CAND& cand) {
  const int vowel = data.cSegStart[cand.cJungSeg];
  const int final = data.cSegStart[cand.cJungSegEnd];
  const tagKAVPOINTB* points = data.udPoints.data();
  return {PREP_GetBoundingRectangleB(points, 0, vowel), PREP_GetBoundingRectangleB(points, vowel, final),
          PREP_GetBoundingRectangleB(points, final, data.ucPointCount)};
}

}  // namespace

void PAIR_ConfirmJungAccordCho(const tagPREP_CDATA& data, tagJUNG_CAND& cand) {
  // No segment comes before the vowel, so there is no initial consonant to compare.
  if (cand.cJungSeg == 0) return;
  // Sets shared state that outlives the call, so `data` must live as long as others may read it
  // there.
  hangul._pudPdata = &data;
  const Boxes boxes = GetBoxes(data, cand);
  PAIR_CheckCJOverlap(cand, boxes.initial, boxes.vowel);
  ShapeCheck(data, cand, boxes.initial, boxes.vowel).Run();
  // Keeps the first candidate within the limit however much was added. The others may go beyond
  // it.
  cand.udChoCand[0].nDist = std::min(cand.udChoCand[0].nDist, kNoJaso);
}

void PAIR_ConfirmJongAccordJung(const tagPREP_CDATA& data, tagJUNG_CAND& cand) {
  const Boxes boxes = GetBoxes(data, cand);
  PAIR_CheckJJOverlap(cand, boxes.final, boxes.vowel);
}

}  // namespace umber
