/*
 * Changes the distances of kana read from spans of blocks, so that a reading that suits its
 * surroundings gains on one that doesn't. A smaller distance is better: likely readings are
 * divided, unlikely ones get an addition. KANA_DistRegulation treats one result: the first
 * candidate picks the case, and Span measures the gaps, overlaps and links that the case asks
 * about. The other two functions walk the results of the whole line in place, so the line has to
 * be read before they run.
 */
#include "bpmf/kanacells.h"

#include "bpmf/kanacodes.h"
#include "common/blockmeasures.h"
#include "common/candidates.h"
#include "common/charclass.h"
#include "common/geometry.h"
#include "common/segmentation.h"

namespace umber {
namespace {

constexpr int32_t kGood = 665;  // a distance up to this one is that of a kana
constexpr int32_t kVeryGood = 221;

// The blocks first to last as one character.
class Span {
 public:
  Span(const LineCells& cells, const tagKAVINKC& ink, int first, int last)
      : cells_(cells), ink_(ink), first_(first), last_(last), box_(GetBoundRect(cells.form(), first, last)) {}

  // Whether a neighbour comes as near as the gap.
  bool IsConnected(int gap, tagGAPDIR sides) const {
    const Range range = GetRange(cells_.form().Boundary(last_) - cells_.form().Boundary(first_) + 1);
    for (int i = range.from; i <= range.to; ++i) {
      if (i >= first_ && i <= last_) continue;
      const tagKAVRECT& box = Box(i);
      // A block lies to the left only when both its edges are further left than the span's. One
      // that covers the span is therefore tested whatever the sides.
      if (sides == kNotLeft && box.nLeft < box_.nLeft && box.nRight < box_.nRight) continue;
      if (sides == kNotRight && box.nLeft > box_.nLeft && box.nRight > box_.nRight) continue;
      // A negative gap asks for an overlap of that many columns, which several callers use.
      if (GetColumnsBetween(box_, box) <= gap) return true;
    }
    return false;
  }

  // Two and a half times as wide as high.
  bool IsFlat() const { return 25 * box_.Height() <= 10 * box_.Width(); }

  // Whether a block lies as near as the gap to the leftmost one that isn't a bar.
  bool IsGapped(int gap) const {
    int left = first_;
    for (int i = first_ + 1; i <= last_; ++i) {
      const tagKAVRECT& box = Box(i);
      // A bar is more than three times as wide as high: 40 by 13 is one, 39 by 13 isn't.
      if (box.Width() <= 3 * box.Height() && box.nLeft < Box(left).nLeft) left = i;
    }
    for (int i = first_; i <= last_; ++i) {
      // True means that something is near, not that it is apart. A span of one block has nothing
      // to compare and gives false.
      if (i != left && GetColumnsBetween(Box(left), Box(i)) <= gap) return true;
    }
    return false;
  }

  // Whether the gaps within are smaller than those to the neighbours. Of the latter kNotLeft takes only those to the
  // right, kNotRight only those to the left.
  bool HasOwnGaps(int gap, tagGAPDIR sides) const {
    if (last_ - first_ > 4) return false;
    // The greatest distance from a block to its nearest companion. If A and B are 3 apart, B and C
    // 8, and A and C 20, the nearest ones are 3, 3 and 8, so it is 8. A single block has 0, so a
    // neighbour that overlaps it fails the test.
    int widest = first_ == last_ ? 0 : -kNoGap;
    int left = first_;
    int right = first_;
    for (int i = first_; i <= last_; ++i) {
      int nearest = kNoGap;
      for (int k = first_; k <= last_; ++k) {
        if (k != i) nearest = std::min(nearest, GetColumnsBetween(Box(i), Box(k)));
      }
      if (first_ != last_) widest = std::max(widest, nearest);
      if (Box(i).nLeft < Box(left).nLeft) left = i;
      if (Box(i).nRight > Box(right).nRight) right = i;
    }
    if (first_ == 0 && last_ == cells_.blocks() - 1 && 3 * widest <= gap) return true;
    // Counts from 0 and not from the span's own strokes, so it can reach further than the range in
    // IsConnected.
    const Range range = GetRange(0);
    for (int i = range.from; i < first_ && sides != kNotLeft; ++i) {
      if (GetColumnsBetween(Box(left), Box(i)) < widest) return false;
    }
    // Measures from the block that reaches furthest right, which needn't be the last one. The loop
    // above does the same with the leftmost.
    for (int i = last_ + 1; i <= range.to && sides != kNotRight; ++i) {
      if (GetColumnsBetween(Box(right), Box(i)) < widest) return false;
    }
    return true;
  }

  // Whether the second stroke begins at the first one.
  bool IsLinked(int distance) const {
    if (ink_.nStrokes < 2) return false;
    const tagKAVPOINT& start = ink_.udPoints[ink_.unStrokeEnd[1]];
    // The start of the second stroke is also one past the end of the first, so the search stays
    // within the first stroke. With a distance of 40 the limit is 10, and 10 itself is too far.
    return std::any_of(ink_.udPoints, &start,
                       [&](const tagKAVPOINT& p) { return newGetPointDist(p, start) < distance / 4; });
  }

  // Whether the first two blocks lie over each other, by more than a tenth of the narrower one.
  bool IsOverlapping() const {
    if (first_ == last_) return false;
    const tagKAVRECT& a = Box(first_);
    const tagKAVRECT& b = Box(first_ + 1);
    // Columns 10 to 29 and 25 to 60 share 5. Blocks that stand apart give 0 or less and fail
    // below.
    const int overlap = std::min(a.nRight, b.nRight) - std::max(a.nLeft, b.nLeft) + 1;
    const int narrower = std::min(a.Width(), b.Width()) + 1;
    return 10 * overlap > narrower;
  }

 private:
  struct Range {
    int from, to;
  };
  // The neighbours that could join the span in a character. To the right the last block counts in place of the next.
  Range GetRange(int strokes) const {
    Range range = {first_, last_};
    // Both directions start from the same count, so strokes taken on the left don't shorten the
    // range on the right.
    for (int n = strokes; range.from > 0; --range.from) {
      n += cells_.Strokes(range.from - 1, range.from - 1);
      if (n > kMaxCharacterStrokes) break;
    }
    for (int n = strokes; range.to < cells_.blocks() - 1; ++range.to) {
      n += cells_.Strokes(range.to, range.to);
      if (n > kMaxCharacterStrokes) break;
    }
    return range;
  }
  const tagKAVRECT& Box(int i) const { return cells_.form().pudBlock[i].udRect; }

  const LineCells& cells_;
  const tagKAVINKC& ink_;
  int first_, last_;
  tagKAVRECT box_;
};

}  // namespace

void KANA_DistRegulation(const LineCells& cells, const tagKAVINKC& ink, int c, int first, int last,
                         tagKAVRESULT& result) {
  const int n = ink.nStrokes;
  // Comes before distance is read, so the limits below apply to the distance after the division by
  // the strokes. The result must have a candidate, as the first one is read without a test.
  if (n > 1) WORD_DivideDistance(result, n);
  const Span span(cells, ink, first, last);
  // Stays as it is while the result changes: later additions in a case use this value and not the
  // sum so far.
  const int32_t distance = result.udCandList[0].nDist;
  const auto add = [&result](int32_t more) { kavAddResScore(result, more); };
  const auto halve_if = [&](bool is_likely) {
    if (is_likely) WORD_DivideDistance(result, 2);
  };
  const bool good = distance <= kGood;
  const bool very_good = distance <= kVeryGood;
  switch (result.udCandList[0].unCode) {
    case u'い':
      if (n != 2) return;
      // With c = 60, pieces up to 30 apart can halve the distance, pieces more than 40 apart add
      // 100, and between these nothing changes.
      if (span.IsGapped(c / 2) && span.HasOwnGaps(c, kBothSides)) return halve_if(very_good);
      if (!span.IsGapped(2 * c / 3)) add(100);
      return;
    case u'く':
    case u'し':
      // Both additions can apply, 550 in all. On the right a near block is enough, on the left it
      // has to overlap.
      if (span.IsConnected(c / 5, kNotLeft)) add(250);
      if (span.IsConnected(-c / 5, kNotRight)) add(300);
      return;
    case u'け':
    case u'は':
    case u'ほ':
    case u'げ':
    case u'ば':
    case u'ぱ':
    case u'ぼ':
    case u'ぽ': {
      if (n < 2 || !very_good || span.IsConnected(-c / 4, kNotRight)) return;
      // Adding the distance to itself doubles it, here for a span too flat for these kana.
      if (span.IsFlat()) return add(distance);
      const bool marked = HasSoundMark(result.udCandList[0].unCode);
      // A kana with a mark may have a close neighbour on the right and still be favoured.
      return halve_if((marked || !span.IsConnected(c / 5, kNotLeft)) && span.IsGapped(c / 5));
    }
    case u'さ':
      if (span.IsConnected(-c / 6, kNotRight)) add(200);
      return;
    case u'と':
      if (span.IsConnected(-c / 6, kNotRight)) return add(200);
      if (!span.HasOwnGaps(c, kNotRight)) add(300);
      return;
    case u'ど':
    case u'な':
      if (distance > 666) return add(distance);
      return halve_if(good && span.IsOverlapping());
    case u'に':
      if (n < 2) return;
      // The additions pile up: a distance of 500 becomes 1000 here and 1500 if the next test holds
      // as well.
      if (distance > 498) add(distance);
      if (span.IsConnected(-c / 4, kNotLeft)) add(distance);
      if (n == 2 && !span.IsGapped(-c / 5)) return add(200);
      if (!very_good || span.IsConnected(-c / 8, kNotRight)) return;
      return span.IsGapped(c / 2) ? WORD_DivideDistance(result, 2) : add(distance / 3);
    case u'こ':
    case u'ご':
    case u'ナ':
      if (span.IsConnected(c / 14, kNotRight)) add(180);
      return;
    case u'ぎ':
    case u'ボ':
      return halve_if(n == 6 && good && span.IsOverlapping());
    case u'も':
    case u'を':
    case u'モ':
      return halve_if(n == 3 && good && span.IsOverlapping());
    case u'ク':
    case u'ト':
      return halve_if(n == 2 && good && span.IsLinked(c) && !span.IsConnected(c / 9, kNotLeft));
    case u'グ':
    case u'ゲ':
    case u'ダ':
    case u'ド':
    case u'ロ':
      return halve_if(good && span.IsLinked(c));
    case u'ケ':
    case u'タ':
      return halve_if(n == 3 && good && span.IsLinked(c) && !span.IsConnected(c / 9, kNotLeft));
    case u'シ':
      return halve_if(n >= 2 && distance <= 166 && !span.IsConnected(c / 5, kNotLeft) && span.HasOwnGaps(c, kNotRight));
    case u'ス':
      return halve_if(n == 2 && good && span.IsOverlapping() && !span.IsConnected(c / 9, kNotLeft));
    case u'ツ':
      return halve_if(n >= 2 && very_good && !span.IsConnected(c / 5, kNotLeft) && span.HasOwnGaps(c, kNotRight));
    case u'ヅ':
      if (n < 2) return;
      if (distance > 444) return add(100);
      return halve_if(very_good && span.HasOwnGaps(c, kNotRight));
    case u'ノ':
      if (span.IsConnected(c / 9, kNotLeft)) add(400);
      return;
    case u'ハ':
      if (n != 2) return;
      // IsLinked takes a quarter of its argument, so the second stroke has to begin less than c
      // from the first. Otherwise the distance doubles.
      if (!span.IsLinked(4 * c) || span.IsConnected(c / 9, kNotLeft)) return add(distance);
      return halve_if(distance <= 332);
    case u'バ':
      if (very_good && !span.IsConnected(-c / 4, kNotRight)) WORD_DivideDistance(result, 3);
      return;
    case u'ポ':
      return halve_if(n == 5 && good && span.IsOverlapping());
    case u'ヘ':
    case u'ー':
      if (span.IsConnected(-c / 5, kBothSides)) add(400);
      return;
    case u'ム':
    case u'ン':
      return halve_if(n == 2 && good && span.IsOverlapping() && !span.IsConnected(c / 7, kNotRight));
    case u'ラ':
      if (span.IsConnected(0, kNotLeft)) add(100);
      return;
    case u'ル':
      if (n != 2) return;
      // The limit works out at three quarters of c.
      return span.IsLinked(3 * c) ? halve_if(distance <= 332) : add(distance);
    case u'レ':
      if (span.IsConnected(-c / 5, kNotRight)) add(300);
      return;
    case u'ワ':
      // A division by 50 nearly settles the matter: 200 becomes 4.
      if (n == 2 && good && span.IsLinked(c)) WORD_DivideDistance(result, 50);
      return;
    case u'ヽ':
    case u'ヾ':
      if (span.IsConnected(c / 15, kBothSides)) add(400);
      return;
    default:
      return;
  }
}

void KANA_RegByBlockLocation(LineCells& cells, int c) {
  bool accepted[kMaxStrokes][kMaxCharacterStrokes] = {};  // by first block and length: plausible characters
  const int n = cells.blocks();

  // The best one that ends with a block, for those that begin after it.
  const auto find_before = [&](int last) -> const tagKAVRECT* {
    const tagKAVRESULT* best = nullptr;
    // The lower bound keeps the length within the second index of accepted.
    for (int s = std::max(0, last - kMaxCharacterStrokes + 1); s <= last; ++s) {
      const tagKAVRESULT* result = cells.Result(s, last);
      if (result == nullptr || result->nCand == 0 || !accepted[s][last - s]) continue;
      // A long vowel mark is no measure for the height of what follows.
      if (result->udCandList[0].unCode == u'ー') continue;
      if (best == nullptr || result->udCandList[0].nDist < best->udCandList[0].nDist) best = result;
    }
    return best == nullptr || best->udCandList[0].nDist >= 667 ? nullptr : &best->udCandList[0].udRect;
  };

  // Goes from left to right, because find_before relies on what was accepted for earlier first
  // blocks.
  for (int s = 0; s < n; ++s) {
    const tagKAVRECT* before = nullptr;
    // Walks back to the nearest block where a usable character ends, passing over those without
    // one.
    for (int e = s - 1; e >= 0 && before == nullptr; --e) before = find_before(e);
    // Without a usable character from the first block nothing later is accepted either, and the
    // whole line stays as it was.
    if (s > 0 && before == nullptr) continue;
    for (int e = s; e <= cells.LastEnd(s); ++e) {
      tagKAVRESULT& result = *cells.Result(s, e);
      if (result.nCand == 0) continue;
      const tagKAVRECT box = GetBoundRect(cells.form(), s, e);
      if (s == 0) {
        // The first block has nothing before it, so its size is compared with c instead. As s is
        // 0, e is also the length index.
        accepted[s][e] = result.udCandList[0].nDist <= kGood && 2 * box.Height() > c;
        continue;
      }
      const int strokes = cells.Strokes(s, e);
      const int width = box.nRight + 1 - box.nLeft;
      const int height = box.nBottom + 1 - box.nTop;
      const char16_t code = result.udCandList[0].unCode;
      const int top = before->nTop;
      const int bottom = before->nBottom;
      if (strokes == 1 && width > height) continue;
      int32_t penalty = 0;
      if (3 * width < c && 3 * height < c) {
        // Low pieces may be small kana. If the character before spans 10 to 70, a piece that ends
        // at 50 or lower is spared when its code has a small form; others get 999.
        if (3 * box.nBottom >= top + 2 * bottom && GetSmallKana(code) != code) continue;
        penalty = 999;
      } else if (strokes < 3 && code != u'ー' && std::max(width, height) <= c) {
        // With the same 10 to 70, a piece that ends above 40 gets 666 and one that ends above 46
        // gets 333.
        if (2 * box.nBottom < top + bottom) {
          penalty = 666;
        } else if (5 * box.nBottom < 2 * top + 3 * bottom) {
          penalty = 333;
        }
      }
      // A penalised span isn't accepted, so it can't become the measure for later ones.
      if (penalty != 0) {
        kavAddResScore(result, penalty);
      } else {
        // Has to begin in the upper third of the one before, at 30 or higher for 10 to 70. The
        // distance isn't tested here but in find_before.
        accepted[s][e - s] = 3 * box.nTop <= 2 * top + bottom;
      }
    }
  }
}

void KANA_RegByCompositionRule(LineCells& cells) {
  for (int s = 0; s + 1 < cells.blocks(); ++s) {
    tagKAVRESULT* both = cells.Result(s, s + 1);
    const tagKAVRESULT* second = cells.Result(s + 1, s + 1);
    if (both == nullptr || both->nCand == 0 || cells.Strokes(s, s + 1) != 2) continue;
    if (both->udCandList[0].unCode != u'い' || second->nCand == 0) continue;
    const tagCANDINFO& alone = second->udCandList[0];
    constexpr std::u16string_view kStrokesOfI = u"つゝし";  // its second stroke looks like these
    // A second block that reads well by itself as some other kana speaks against い.
    if (!IsAmong(kStrokesOfI, alone.unCode) && alone.nDist < 222) kavAddResScore(*both, 300);
  }
}

}  // namespace umber
