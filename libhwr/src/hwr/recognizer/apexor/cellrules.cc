/*
 * Corrects the scores of a cell's candidates by the size and place of its strokes, which the
 * engine's matching of shapes leaves open. Some functions only measure, such as those for marks,
 * main strokes and the place in the line, and others use that to lower or exchange scores. What
 * they know comes from the feature map, the cell or the writing area, and nothing is kept between
 * calls. Where a feature is missing, a rule goes without it or leaves the scores alone. Candidates
 * are neither removed nor reordered, so the best may no longer be first afterwards.
 */
#include "hwr/recognizer/apexor/cellrules.h"

#include <algorithm>

#include "hwr/feature/baseline.h"
#include "hwr/feature/corpusline.h"
#include "hwr/feature/mainsub.h"
#include "hwr/feature/normalizevalue.h"
#include "hwr/feature/segmentbound.h"

namespace kavrin::hwr {

namespace {

// Whether a small stroke stands low beside or below the larger ones, or all are small.
bool HasStop(const FeatureMap& features, const Segmentation::Cell& cell) {
  // A single stroke has nothing beside it that it could be the stop of.
  if (cell.strokes.size() < 2) return false;
  const auto* bounds = features.Find<SegmentBound>();
  const auto* size = features.Find<NormalizeValue>();
  if (bounds == nullptr || size == nullptr) return false;
  // The longer side counts, so that a thin but long stroke isn't taken for a dot.
  const auto side_of = [](const Rect& r) { return std::max(r.Width(), r.Height()); };
  // Most characters end here, which saves finding their line.
  if (std::none_of(cell.strokes.begin(), cell.strokes.end(), [&](uint32_t stroke) {
        // Half the rate is the wider of the two limits used below, so no stroke that could be
        // small is lost here.
        return stroke < bounds->size() && 2 * side_of((*bounds)[stroke]) < size->rate;
      })) {
    return false;
  }
  const auto* zone = features.Find<BaseLine>();
  // With a rate of 200 and a zone from 100 to 200, a side below 50 is small anywhere. Up to 99 it
  // is small only if it ends below 225 and starts below 166, in the lowest third. Without a zone
  // only the first limit holds.
  const auto is_small = [&](const Rect& r) {
    const int64_t side = side_of(r);
    // A comma is larger than a dot and hangs below the line.
    return 4 * side < size->rate ||
           (zone != nullptr && 2 * side < size->rate && 8 * (int64_t{r.bottom} - zone->bottom) > size->rate &&
            3 * (int64_t{r.top} - zone->top) > 2 * zone->Height());
  };
  // Top and bottom of the large strokes. They start crossed, and still being so after the loop
  // means that there was no large stroke.
  int32_t top = INT32_MAX;
  int32_t bottom = INT32_MIN;
  for (const uint32_t stroke : cell.strokes) {
    // Checked for each stroke here, so the loops below can index the bounds directly.
    if (stroke >= bounds->size()) return false;
    const Rect& r = (*bounds)[stroke];
    if (is_small(r)) continue;
    top = std::min(top, r.top);
    bottom = std::max(bottom, r.bottom);
  }
  // Two dots or more are a sign. The stem of an i is none, however short.
  if (top > bottom) {
    // In a zone 90 high, a stroke of 8 by 31 is a stem: over a third of the zone and more than
    // twice as high as wide. One such stroke is enough to rule the sign out.
    return std::none_of(cell.strokes.begin(), cell.strokes.end(), [&](uint32_t stroke) {
      const Rect& r = (*bounds)[stroke];
      return zone != nullptr && 3 * r.Height() > zone->Height() && r.Height() > 2 * r.Width();
    });
  }
  return std::any_of(cell.strokes.begin(), cell.strokes.end(), [&](uint32_t stroke) {
    const Rect& dot = (*bounds)[stroke];
    // Low means starting below the middle of the large strokes, or in the lower half of the line.
    // Twice the top is compared with the sum, which saves halving.
    const bool is_low = 2 * int64_t{dot.top} > int64_t{top} + bottom || GetPlace(features, dot) < 0;
    // A small stroke in the column of a large one is a part of it unless it lies clear below. With
    // a rate of 200, up to 10 to the right or below still counts as touching.
    const bool is_within = std::any_of(cell.strokes.begin(), cell.strokes.end(), [&](uint32_t other) {
      const Rect& r = (*bounds)[other];
      const int64_t touch = size->rate / 20;  // as the tail of "ц" does
      return !is_small(r) && r.left <= dot.right && dot.left <= r.right + touch && dot.top <= r.bottom + touch;
    });
    return is_small(dot) && is_low && !is_within;
  });
}

// The last small stroke that hangs below the large ones; -1 without one.
template <typename IsSmall>
int32_t FindTail(const Segmentation::Cell& cell, const SegmentBound::DataType& bounds, const IsSmall& is_small) {
  // GetMarks has checked the strokes' indexes and that one of them is large, so the bounds are
  // indexed directly and the body is never left empty.
  Rect body = {INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
  for (const uint32_t stroke : cell.strokes) {
    if (!is_small(bounds[stroke])) body = body.Union(bounds[stroke]);
  }
  const int64_t size = std::max(Width(cell), Height(cell));
  // Runs backwards because a tail is usually written last. The result is a position in the cell's
  // list, not the number of the stroke.
  for (uint32_t i = cell.strokes.size(); i-- > 0;) {
    const Rect& r = bounds[cell.strokes[i]];
    // A tail has to end below the body and may start at most a tenth of the cell's size above the
    // body's bottom. Otherwise it is a part of the letter.
    if (!is_small(r) || r.bottom <= body.bottom || 10 * (int64_t{body.bottom} - r.top) >= size) continue;
    // A full stop stands beside the letter.
    const bool is_dot = 10 * std::max(r.Width(), r.Height()) < size;
    // In a cell of size 128 whose body ends at 100 on the right, the middle of a tail may lie up
    // to 112, but that of a dot has to stay left of 88.
    const int64_t middle = (int64_t{r.left} + r.right) / 2;
    if (middle > body.left && middle < body.right + (is_dot ? -size : size) / 10) return static_cast<int32_t>(i);
  }
  return -1;
}

// The nearest strokes on either side that are higher than `least`; null where there is none. Lines may rise or fall, so
// that marks are told by their neighbours, not by the whole line's zone.
struct Neighbours {
  // Both point into the bounds that were searched and are valid only as long as those are.
  const Rect* left = nullptr;
  const Rect* right = nullptr;
  bool empty() const { return left == nullptr && right == nullptr; }
};
// Leaves out only the cell's first stroke, so it is meant for cells of exactly one; an empty cell
// must not come here.
Neighbours FindNeighbours(const SegmentBound::DataType& bounds, const Segmentation::Cell& cell, int64_t least) {
  Neighbours found;
  for (uint32_t i = 0; i < bounds.size(); ++i) {
    const Rect& r = bounds[i];
    if (r.Height() <= least || i == cell.strokes[0]) continue;
    if (r.left <= cell.bound.left) {
      // Among the strokes that start no further right than the cell, the nearest is the one that
      // reaches furthest right.
      if (found.left == nullptr || r.right > found.left->right) found.left = &r;
    } else if (found.right == nullptr || r.left < found.right->left) {
      found.right = &r;
    }
  }
  return found;
}

}  // namespace

// Collects the class bits of main and lesser strokes apart. They are added to what `classes`
// holds, so it has to come in empty, and after a false it may be half filled.
bool GetCellClasses(const FeatureMap& features, const Segmentation::Cell& cell, CellClasses* classes) {
  const auto* records = features.Find<MainSub>();
  if (records == nullptr) return false;
  for (const uint32_t stroke : cell.strokes) {
    if (stroke >= records->size()) return false;
    const uint32_t bits = (*records)[stroke];
    if ((bits & MainSub::kSub) != 0) {
      classes->sub |= bits;
      ++classes->sub_count;
    } else {
      classes->main |= bits;
    }
  }
  return true;
}

// Looks at the first character of each candidate only, so a longer text counts by how it starts.
bool HasAnyOf(std::u16string_view characters, const Recognizer::Candidates& candidates) {
  return std::any_of(candidates.begin(), candidates.end(), [=](const Recognizer::Candidate& candidate) {
    return characters.find(candidate.text[0]) != characters.npos;
  });
}

// The penalty is in per cent: with 25, a score of 5000 becomes 3750. Fractions are dropped.
void ApplyPenalty(const Segmentation::Cell& cell, Recognizer::Candidates& candidates) {
  if (cell.penalty == 0) return;
  for (auto& candidate : candidates) {
    candidate.score = static_cast<int32_t>(candidate.score * ((100 - cell.penalty) * 0.01));
  }
}

// Takes off a share of the score: 0.05 of 5000 leaves 4750.
void Lower(double share, int32_t* score) { *score = static_cast<int32_t>(*score - share * *score); }

// 1 for high, -1 for low, 0 without a zone. Only the top edge counts: in a zone from 100 to 200, a
// top of 149 is high and one of 150 is low, however far down the stroke goes.
int GetPlace(const FeatureMap& features, const Rect& bound) {
  const auto* zone = features.Find<BaseLine>();
  if (zone == nullptr) return 0;
  return 2 * int64_t{bound.top} < int64_t{zone->top} + zone->bottom ? 1 : -1;
}

Marks GetMarks(const FeatureMap& features, const Segmentation::Cell& cell) {
  Marks marks;
  if (cell.strokes.size() < 2) return marks;
  const auto* bounds = features.Find<SegmentBound>();
  if (bounds == nullptr) return marks;
  const int64_t size = std::max(Width(cell), Height(cell));
  // Small is less than 45 per cent of the cell's longer side, so it is relative to this character
  // and not to the line.
  const auto is_small = [&](const Rect& r) { return 20 * std::max(r.Width(), r.Height()) < 9 * size; };
  int32_t top = INT32_MAX;
  for (const uint32_t stroke : cell.strokes) {
    if (stroke >= bounds->size()) return marks;
    if (const Rect& r = (*bounds)[stroke]; !is_small(r)) top = std::min(top, r.top);
  }
  // All strokes are small, so there is no letter that they could be marks of.
  if (top == INT32_MAX) return marks;
  uint32_t leading = 0;
  for (uint32_t i = 0; i < cell.strokes.size(); ++i) {
    const Rect& r = (*bounds)[cell.strokes[i]];
    // The bar of an E or T may lie just above its stem.
    const bool is_flat = 4 * r.Height() < r.Width();
    // A mark has to end above all the large strokes. In a cell of size 150, a flat stroke less
    // than 5 above them is taken for a bar instead.
    if (!is_small(r) || r.bottom >= top || (is_flat && 30 * (int64_t{top} - r.bottom) < size)) continue;
    // As long as the count equals the index, all strokes so far were marks. For mark, letter, mark
    // this gives one leading mark of two, so the marks aren't first.
    if (marks.count == i) ++leading;
    ++marks.count;
    // Shifting by 64 or more is undefined. Later marks are still counted, so the count can exceed
    // the number of bits set.
    if (i < 64) marks.above |= uint64_t{1} << i;
    // Long is more than 16 per cent of the size, so over 24 in a cell of 150. One long mark is
    // enough.
    marks.is_long = marks.is_long || 100 * std::max(r.Width(), r.Height()) > 16 * size;
  }
  marks.first = marks.count > 0 && leading == marks.count;
  marks.tail = FindTail(cell, *bounds, is_small);
  return marks;
}

// Searches all the ink, as the stem may be in another cell. Under a stem 120 high, the dot has to
// start 13 to 59 below it and be less than 20 aside, and the stem less than 40 wide. The dot can't
// be its own stem, since it doesn't start below itself.
bool IsUnderStem(const FeatureMap& features, const Rect& dot) {
  const auto* bounds = features.Find<SegmentBound>();
  return bounds != nullptr && std::any_of(bounds->begin(), bounds->end(), [&](const Rect& r) {
           const int64_t height = r.Height();
           const int64_t gap = int64_t{dot.top} - r.bottom;
           const int64_t aside = std::max(int64_t{dot.left} - r.right, int64_t{r.left} - dot.right);
           return 10 * gap > height && 2 * gap < height && 6 * aside < height && 3 * r.Width() < height;
         });
}

bool IsLowDot(const FeatureMap& features, const Segmentation::Cell& cell, int64_t least_letter) {
  constexpr int64_t kSurelyHigher = 9;  // times half its size: beside lower ones it may be a comma
  const auto* bounds = features.Find<SegmentBound>();
  if (bounds == nullptr || cell.strokes.size() != 1) return false;
  const int64_t size = std::max(Width(cell), Height(cell));
  // Strokes no higher than `least_letter` times the dot are passed over, so another dot beside
  // this one has no say.
  const Neighbours beside = FindNeighbours(*bounds, cell, least_letter * size);
  // A missing neighbour doesn't object. One that is there has to be over 4.5 times the dot's size,
  // so at least 46 for a dot of 10, and have its middle above the dot's top.
  const auto is_above = [&](const Rect* r) {
    return r == nullptr ||
           (2 * r->Height() > kSurelyHigher * size && 2 * int64_t{cell.bound.top} > int64_t{r->top} + r->bottom);
  };
  // At least one neighbour is needed, as a dot on its own has nothing to be low against.
  return !beside.empty() && is_above(beside.left) && is_above(beside.right);
}

void CheckLowMark(const FeatureMap& features, const Segmentation::Cell& cell, Recognizer::Candidates& candidates) {
  const auto* bounds = features.Find<SegmentBound>();
  const auto* corpus = features.Find<CorpusLine>();
  if (bounds == nullptr || bounds->size() < 2 || cell.strokes.size() != 1) return;
  // The mark has to be less than half a character high and start in the lower half of the line.
  // Without a zone the place is 0, which ends the check too.
  if (corpus == nullptr || 2 * Height(cell) >= corpus->char_size || GetPlace(features, cell.bound) >= 0) return;
  for (auto& candidate : candidates) {
    const WideChar c = candidate.text[0];
    // Digits and what lies outside ASCII are halved. Plain letters and signs such as the comma
    // keep their score.
    if (c >= 0x80 || (c >= u'0' && c <= u'9')) Halve(&candidate.score);
  }
}

void CheckStops(const FeatureMap& features, const Segmentation::Cell& cell, Recognizer::Candidates& candidates) {
  const auto* bounds = features.Find<SegmentBound>();
  // Without other ink, a dot's place in the line says nothing about what it is.
  const bool is_alone = bounds == nullptr || bounds->size() <= cell.strokes.size();
  const bool has_stop = HasStop(features, cell);
  // A dot that is high, or under a stem, speaks against a full stop or comma. The candidates are
  // looked at first, which often saves measuring the line.
  const bool is_other = !is_alone && HasAnyOf(u".,", candidates) &&
                        (GetPlace(features, cell.bound) > 0 || IsUnderStem(features, cell.bound));
  if (!has_stop && !is_other) return;
  // Vietnamese letters may have a dot below, others a tail that is written last.
  const auto takes_dot = [](WideChar c) {
    // These have a small low part of their own, so finding one in the cell doesn't speak against
    // them.
    constexpr std::u16string_view kOthers = u"!\"%:;=?ĄąÇçĘęĢĶķĻļŅņĮįŞşŢţŲų";
    return kOthers.find(c) != kOthers.npos || (c >= 0x1EA0 && c <= 0x1EF9);
  };
  for (auto& candidate : candidates) {
    const WideChar c = candidate.text[0];
    // Both reasons share one condition, so that a candidate is halved once at most.
    if ((has_stop && !takes_dot(c)) || (is_other && (c == u'.' || c == u','))) Halve(&candidate.score);
  }
}

// Lowers the score of a sign by its number of strokes and by its class bits from MainSub. Signs
// that aren't listed keep theirs.
void CheckPunctuation(WideChar sign, size_t strokes, uint32_t classes, int32_t* score) {
  switch (sign) {
    case u'"':
      if ((classes & MainSub::kAbove) != 0) CutScore(score);
      break;
    case u'\'':
      // One stroke makes an apostrophe, so more of them halve it and the class isn't asked. A
      // single one is cut in any case, and once more if it is classed as above.
      if (strokes > 1) {
        Halve(score);
      } else {
        CutScore(score);
        if ((classes & MainSub::kAbove) != 0) CutScore(score);
      }
      break;
    case u',':
    case u'.':
      if (strokes > 1) {
        Halve(score);
      } else if ((classes & MainSub::kBelow) != 0) {
        CutScore(score);
      }
      break;
    case u':':
    case u';':
      // Both signs consist of two parts, so one stroke or three speak against them.
      if (strokes != 2) Halve(score);
      break;
    default:
      break;
  }
}

// Measures the cell's main strokes for comparison with the rest of the ink, and is false when
// there is no rest. It adds to `main`, which has to come in fresh and may be half filled after a
// false.
bool GetMainStrokes(const FeatureMap& features, const Segmentation::Cell& cell, MainStrokes* main) {
  const auto* bounds = features.Find<SegmentBound>();
  if (bounds == nullptr || cell.strokes.size() == bounds->size()) return false;
  // Measured when it's first asked for: not for a character on its own.
  const auto* classes = features.Find<MainSub>();
  if (classes == nullptr) return false;
  const auto is_main = [](int32_t bits) { return (bits & MainSub::kSub) == 0; };
  for (const uint32_t stroke : cell.strokes) {
    if (stroke >= classes->size() || stroke >= bounds->size()) return false;
    if (!is_main((*classes)[stroke])) continue;
    ++main->count;
    main->top = std::min(main->top, (*bounds)[stroke].top);
    main->bottom = std::max(main->bottom, (*bounds)[stroke].bottom);
  }
  // Counted over all the ink, not just the cell, so that a caller can tell how much else there is.
  main->count_in_ink = static_cast<uint32_t>(std::count_if(classes->begin(), classes->end(), is_main));
  return true;
}

void CheckCase(const FeatureMap& features, const Segmentation::Cell& cell, std::u16string_view capitals,
               std::u16string_view small_letters, Recognizer::Candidates& candidates) {
  // Comes first because the measuring below is wasted on cells without a letter of either list.
  if (!HasAnyOf(capitals, candidates) && !HasAnyOf(small_letters, candidates)) return;
  MainStrokes main;
  if (!GetMainStrokes(features, cell, &main)) return;
  const auto* zone = features.Find<BaseLine>();
  if (zone == nullptr) return;
  // Strokes that lie wholly below the line count as having no height, not a negative one.
  const int64_t top = std::min(zone->bottom, main.top);
  // The core zone is as high as the small letters. Capitals are half as high again, or more.
  // Where all letters are as high, the zone only missed the tops of small ones.
  const auto* corpus = features.Find<CorpusLine>();
  // Without the corpus line the height alone decides.
  const bool mixed = corpus == nullptr || corpus->trust || corpus->has_small;
  // In a zone from 100 to 200, a top of 70 makes it a capital, as 130 is 1.3 times the zone; with
  // 71 it is a small letter. The other case then loses a twentieth, enough to decide between near
  // equals only.
  const bool capital = mixed && (zone->bottom - top) * 10 >= zone->Height() * 13;
  const std::u16string_view wrong = capital ? small_letters : capitals;
  for (auto& candidate : candidates) {
    if (wrong.find(candidate.text[0]) != wrong.npos) Lower(0.05, &candidate.score);
  }
}

namespace {

// Whether an area is there, and no page, where that much room says nothing.
bool TellsSize(const Rect& ink, const Rect& area) {
  constexpr int kPage = 8;  // times the ink's height
  // Ink 50 high can be judged in an area of up to 400.
  return (area.left != area.right || area.top != area.bottom) && area.Height() <= kPage * ink.Height();
}

}  // namespace

void TellCaseByArea(const Rect& ink, const Rect& area, std::span<Recognizer::Candidate> candidates) {
  if (!TellsSize(ink, area)) return;
  // Only the part of the ink inside the area counts, so a stroke that runs out of it doesn't make
  // a letter taller.
  const int64_t top = std::max(ink.top, area.top), bottom = std::min(ink.bottom, area.bottom);
  // In an area from 0 to 100, ink from 50 to 100 is small, as it fills no more than half. So is
  // ink from 40 to 95, with 40 free above and 5 below. Ink from 20 to 90 is a capital.
  const bool small = bottom - top <= area.Height() / 2 || top - area.top > 3 * (area.bottom - bottom);
  constexpr std::u16string_view kSameShape = u"COPSUVWXZ";
  constexpr char16_t kCaseBit = 0x20;
  for (auto& candidate : candidates) {
    if (candidate.text.size() != 1) continue;
    // In ASCII the two cases differ in this one bit, as "S" is 0x53 and "s" is 0x73.
    const char16_t letter = candidate.text[0], capital = letter & ~kCaseBit, other = letter ^ kCaseBit;
    // Goes on only with a letter that already has the case the area speaks for.
    if (kSameShape.find(capital) == kSameShape.npos || (letter == capital) == small) continue;
    for (auto& o : candidates) {
      if (o.text.view() == std::u16string_view(&other, 1) && candidate.score < o.score) {
        // Exchanging keeps the pair's standing among the other candidates: for small ink, "s" with
        // 4600 and "S" with 4700 change places. If the other case isn't among the candidates,
        // nothing happens.
        std::swap(candidate.score, o.score);
      }
    }
  }
}

void TellSignsByArea(const Rect& ink, const Rect& area, std::span<Recognizer::Candidate> candidates) {
  // Between long and short, and between high and low, either may be meant.
  if (!TellsSize(ink, area)) return;
  const int64_t height = ink.Height(), room = area.Height();
  // Positive when the ink lies above the middle of the area, as y grows downwards. Ink from 10 to
  // 30 in an area from 0 to 100 gives 60, for a middle that is 30 higher.
  const int64_t rise = int64_t{area.top} + area.bottom - ink.top - ink.bottom;  // of the middle, twice
  // In a room of 100, over 50 is long and under 40 is short. What lies between is neither, and no
  // sign is cut for it.
  const bool is_long = 2 * height > room, is_short = 5 * height < 2 * room;
  // High and low are asked of short ink only, and start where its middle is more than a tenth of
  // the room away from the area's.
  const bool is_high = is_short && 5 * rise > room, is_low = is_short && 5 * rise < -room;
  for (auto& candidate : candidates) {
    if (candidate.text.size() != 1) continue;
    const auto is_in = [&](std::u16string_view signs) { return signs.find(candidate.text[0]) != signs.npos; };
    // Short ink speaks against strokes and brackets, long or low ink against quotes, long or high
    // ink against commas and full stops. A sign is in one group only, so it is cut once at most.
    if ((is_short && is_in(u"/\\|()[]")) || ((is_long || is_low) && is_in(u"'`")) ||
        ((is_long || is_high) && is_in(u",."))) {
      CutScore(&candidate.score);
    }
  }
}

}  // namespace kavrin::hwr
