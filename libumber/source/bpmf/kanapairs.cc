/*
 * Settles close calls between kana that templates confuse, by looking at the strokes themselves.
 * Basic kana are split by script, run through the pair rules of each and merged again; a
 * one-stroke sound mark is tested for a zigzag or a round shape; and a voiced kana is doubted when
 * its mark lies where a stroke of the body might. The functions work in place on a candidate list,
 * whose first entry is the reading so far.
 */
#include "bpmf/kanapairs.h"

#include "bpmf/kanacodes.h"
#include "bpmf/kanarules.h"
#include "common/charclass.h"

namespace umber {
namespace {

constexpr uint16_t kShapePenalties = 0x40;

using Rules = char16_t (*)(const Kana&, char16_t top, int info);

// Needs at least one candidate, since the rules start from the first. A rare kana is not brought
// to the front, even if the rules choose it.
void ApplyRules(Rules rules, const Kana& k, tagKAVRESULT& result) {
  const tagCANDINFO& top = result.udCandList[0];
  const char16_t winner = rules(k, top.unCode, top.unModelInfo);
  if (winner != kUndecided && winner != kNoCode && !IsRareKana(winner)) MakeFirstCand(result, winner, kMaxCandidates);
}

void ApplyRulesOfScript(Rules rules, const Kana& k, tagKAVRESULT& result) {
  if (result.nCand == 0) return;
  ApplyRules(rules, k, result);
  // Read after the rules, which may have put another kana first: the penalty is for the new
  // winner.
  const auto& [code, info, distance, box] = result.udCandList[0];
  if ((info & kShapePenalties) != 0) kavAddResScore(result, GetKanaShapePenalty(k, code));
}

// The strokes whose mark may be a part of the body.
constexpr int kNoLimit = 1000;
// The limits say how far right of the reference point the mark may begin, and how far above it it
// may end, to be taken for a part of the body. For グ the mark must begin at least 5 left of the
// point and reach at least 5 below it; kNoLimit leaves the height out.
constexpr struct {
  char16_t code;
  bool top_stroke;  // the reference is on it; otherwise on a large one
  bool rightmost;   // and that point of it; otherwise the topmost
  int x_limit, y_limit;
} kDividedKana[] = {
    {u'ぶ', true, false, 5, kNoLimit},  {u'ぷ', true, false, 5, kNoLimit}, {u'ば', false, false, 5, kNoLimit},
    {u'ゾ', false, false, 5, kNoLimit}, {u'グ', false, true, -5, -5},
};

int64_t GetArea(const StrokeBox& box) { return int64_t{box.nWidth} * box.nHeight; }

// Of the two largest strokes of the body the one farther right; kNone when they are small.
int FindLargeStroke(const Character& c, const MarkStrokes& mark) {
  const int64_t body = int64_t{mark.body.Width()} * mark.body.Height();
  int large[kMaxCharacterStrokes];
  int count = 0;
  for (int k = 0; k < c.strokes(); ++k) {
    // Large is more than a fifth of the body's box: with a body of 80 by 90, over 1440. A straight
    // upright or level stroke has next to no area and drops out.
    if (!mark.Has(k) && GetArea(c.data.udStroke[k]) * 5 > body) large[count++] = k;
  }
  std::stable_sort(large, large + count,
                   [&c](int a, int b) { return GetArea(c.data.udStroke[a]) > GetArea(c.data.udStroke[b]); });
  if (count == 0) return kNone;
  const auto centre = [&c](int k) { return c.data.udStroke[k].nCenterX; };
  return count > 1 && centre(large[1]) >= centre(large[0]) ? large[1] : large[0];
}

}  // namespace

bool IsRareKana(char16_t code) { return IsAmong(u"ゑゝゞゟヰヱヽヾヿ", code); }

// Acts only when a basic kana leads. A candidate that is neither hiragana nor katakana goes into
// neither list and so is gone from the result.
void BasicKanaPairwise(const Character& c, tagKAVRESULT& result) {
  if (GetKanaType(result.udCandList[0].unCode) != KanaType::kBasic) return;
  const Kana k(c);
  tagKAVRESULT katakana;
  katakana.Clear();
  tagKAVRESULT hiragana = katakana;
  for (int i = 0; i < result.nCand; ++i) {
    const tagCANDINFO& candidate = result.udCandList[i];
    if (IsHiraganaCode(candidate.unCode)) {
      hiragana.udCandList[hiragana.nCand++] = candidate;
    } else if (IsKatakanaCode(candidate.unCode)) {
      katakana.udCandList[katakana.nCand++] = candidate;
    }
  }
  // Taken before the merge, after which the lists can't be told apart. The rules between scripts
  // make sense only if both had candidates.
  const bool mixed = hiragana.nCand > 0 && katakana.nCand > 0;
  ApplyRulesOfScript(BasicHiraganaPairwise, k, hiragana);
  ApplyRulesOfScript(BasicKatakanaPairwise, k, katakana);
  // The list started out cleared and is about to replace the result, so the stroke count has to be
  // carried over.
  hiragana.nInkStrokes = result.nInkStrokes;
  result = hiragana;
  mergeKavResult(result, katakana);
  if (mixed && result.nCand > 0) ApplyRules(MixedKanaPairwise, k, result);
}

void KanaDakutenPairwise(const Character& mark, tagKAVRESULT& result) {
  if (result.nCand == 0 || mark.strokes() != 1) return;
  const Stroke s = mark[0];
  const int first = s.RightBulge(0, 8).index;
  const Bulge turn = first == kNone ? Bulge{} : s.LeftBulge(first, 11);
  const int before = turn ? s.RightBulge(0, turn.index).height : 0;
  // A bulge to the right and then one to the left, both of at least 6 and together 36: 20 and 16
  // will do, 30 and 5 won't.
  const bool zigzags = before >= 6 && turn.height >= 6 && before + turn.height >= 36;

  const bool tall = mark.data.nWidth < mark.data.nHeight;
  const int a = tall ? s.Top() : s.Left();
  const int b = tall ? s.Bottom() : s.Right();
  tagKAVPOINT points[kFeaturePoints];
  std::transform(s.points(), s.points() + kFeaturePoints, points, Widen);
  // The stroke must stray at least 15 from the chord between its ends along the longer side of the
  // box. Without two different points there is no chord.
  const bool round = a != b && GetMaxChordDist(points, 0, 11, &points[a], &points[b]) >= 15;

  const tagCANDINFO& top = result.udCandList[0];
  if (top.unCode == kHandakuten && zigzags && (top.unModelInfo & 1) != 0) {
    MakeFirstCand(result, kDakuten, kMaxCandidates);
  }
  int removed = 0;
  for (int i = 0; i < result.nCand; ++i) {
    tagCANDINFO& candidate = result.udCandList[i];
    // What fits its shape is left alone: ゛ when the stroke zigzags, ゜ when it is round, and other
    // codes in either case. A misfit at 1500 goes to 4500, one at 2000 is dropped.
    if (candidate.unCode == kDakuten ? zigzags : candidate.unCode != kHandakuten || round) continue;
    if (candidate.nDist >= 2000) {
      candidate = {kNoCode, 0, kNoMatch, {}};
      ++removed;
    } else {
      candidate.nDist += 3000;
    }
  }
  // The dropped entries have the distance kNoMatch and sort to the end, where the smaller count
  // cuts them off. The list may end up empty.
  kavSortCandidate(result.udCandList, result.nCand);
  result.nCand -= removed;
}

void KanaPair_Divided_from_Whole(const Character& c, const MarkStrokes& mark, tagKAVRESULT& result) {
  const auto* row = std::find_if(std::begin(kDividedKana), std::end(kDividedKana),
                                 [&result](const auto& r) { return r.code == result.udCandList[0].unCode; });
  if (row == std::end(kDividedKana) || result.nCand == 0 || mark.count == 0) return;
  const int reference = row->top_stroke ? c.TopStroke() : FindLargeStroke(c, mark);
  if (reference == kNone) return;
  const Stroke s = c[reference];
  const int i = row->rightmost ? s.Rightmost(0, 10) : s.Highest(0, 10);
  int left = 100;
  int bottom = 0;
  for (int k = 0; k < mark.count; ++k) {
    left = std::min(left, c[mark.strokes[k]].min_x());
    bottom = std::max(bottom, c[mark.strokes[k]].max_y());
  }
  // For ば with the point at x = 55, a mark that begins at 58 is close enough to go on, and one
  // that begins at 62 leaves the result as it is.
  if (left - s.x(i) > row->x_limit || s.y(i) - bottom > row->y_limit) return;

  int32_t distances[kMaxCandidates];
  tagCANDINFO* list = result.udCandList;
  std::transform(list, list + result.nCand, distances, [](const tagCANDINFO& candidate) { return candidate.nDist; });
  // Kana without a mark move to the front, and the order within both groups stays. The distances
  // remain with the places, so the list is still sorted: ば at 400 and は at 600 become は at 400 and
  // ば at 600.
  std::stable_partition(list, list + result.nCand,
                        [](const tagCANDINFO& candidate) { return !HasSoundMark(candidate.unCode); });
  for (int k = 0; k < result.nCand; ++k) list[k].nDist = distances[k];
}

}  // namespace umber
