/*
 * Cuts handwriting into lines and words at thin places of its projections and has each word read
 * on its own. RecognizeByWord leads the way: it measures the strokes, gets the lines from
 * GetLineSeparate and the words from GetSpaceSeparate, which share Project and Split, and appends
 * each word's characters to results. Groups are stroke numbers with a closing end entry, so group
 * i runs from entry i up to entry i + 1. For mixed requests MIX_WordRecognition reads a word twice
 * and compares the readings on the scale of kavGetConfidenceLevel.
 */
#include "common/lineseparate.h"

#include <cstdlib>

#include "common/blockmeasures.h"
#include "common/bounds.h"
#include "common/calls.h"
#include "common/candidates.h"
#include "common/resample.h"
#include "common/state.h"

namespace umber {
namespace {

constexpr int kMaxSeparators = 19;  // from this many characters, or lines, on there are no more spaces
constexpr int kBin = 2;             // units

using Profile = kavrin::MutableArray<int32_t>;

// How many lines between neighbouring points pass each bin, in the direction of the coordinate.
bool Project(const tagKAVINK& ink, int first, int end, int16_t tagKAVPOINT::*coordinate, int least, int most,
             Profile& profile) {
  constexpr int kWindow = 5;
  Profile raw;
  // 120 units give 61 bins, the last of them empty; 121 units give 61 as well, with the last in
  // use. GetLineSeparate repeats this formula and must agree with it.
  const int bins = (most + 1 - least) / kBin + 1;
  if (!raw.Resize(bins, 0)) return false;
  for (int stroke = first; stroke < end; ++stroke) {
    // Begins at a stroke's second point, so the pen's way from one stroke to the next isn't
    // counted.
    for (int i = ink.unStrokeEnd[stroke] + 1; i < ink.unStrokeEnd[stroke + 1]; ++i) {
      const auto [from, to] = std::minmax({ink.udPoints[i - 1].*coordinate, ink.udPoints[i].*coordinate});
      for (int v = from; v <= to; ++v) ++raw[(v - least) / kBin];
    }
  }
  if (!profile.Resize(bins, 0)) return false;
  std::copy(raw.begin(), raw.end(), profile.begin());
  // A median of five hides lone gaps and peaks of one or two bins. It reads raw, so that smoothed
  // counts don't feed into later windows. The first bin and the last four keep their raw counts.
  for (int i = 0; i + kWindow < bins; ++i) {  // medians
    int32_t window[kWindow];
    std::copy_n(raw.begin() + i, kWindow, window);
    std::nth_element(window, window + kWindow / 2, window + kWindow);
    profile[i + 1] = window[kWindow / 2];
  }
  return true;
}

// Starts a group at the first stroke beyond each thin part of the profile, which has least_run bins below the limit.
template <class Position>
bool Split(const Profile& profile, int32_t limit, int least_run, int least, int first, int end, Position position,
           StrokeGroups& groups) {
  const int bins = static_cast<int>(profile.size());
  int stroke = first;
  for (int k = std::max(bins / 10, 1); k < bins - bins / 10; ++k) {
    // Only a fall from the limit or more to below it passes, so a thin part is looked at once, at
    // its first bin.
    if (profile[k - 1] < limit || profile[k] >= limit) continue;
    int last = k;
    while (last + 1 < bins && profile[last + 1] < limit) ++last;
    if (last + 1 == bins || last + 1 - k < least_run) continue;
    // The boundaries only grow, so stroke goes on from where the last thin part left it. groups
    // must have its first entry by now: the comparison with back() keeps a group from being empty.
    const int boundary = last * kBin + least;
    while (stroke < end && position(stroke) <= boundary) ++stroke;
    // Whoever goes back to write a mark hasn't left the line or word.
    bool clean = stroke < end && stroke > groups.back();
    for (int later = stroke; later < end && clean; ++later) clean = position(later) > boundary;
    if (clean && !groups.PushBack(stroke)) return false;
  }
  return groups.PushBack(end);
}

// count is the divisor and must not be 0; MIX_WordRecognition calls this only when both readings
// have characters.
int32_t GetMeanDistance(const tagKAVRESULT* results, int count) {
  int32_t sum = 0;
  for (int i = 0; i < count; ++i) sum += results[i].udCandList[0].nDist;
  return sum / count;
}

void AddSpace(tagKAVRESULT* results, int max, int* count) {
  if (*count >= max) return;
  tagKAVRESULT& space = results[(*count)++];
  space.Clear();
  space.nCand = 1;
  space.udCandList[0] = {' ', 0, 0, {}};
}

// A syllable's final consonant stands below the rest and looks like a second line.
bool IsOneSyllable(const tagKAVRC& rc, const tagKAVINK& ink) {
  tagKAVRC syllable = rc;
  syllable.nRecogMode &= ~kJasoModes;
  tagKAVRESULT result;
  result.Clear();
  // The recogniser works on the engine's shared ink, so it runs only once the conversion into it
  // has succeeded.
  return Ink2InkC(engine._udInkC, ink) && kavRecognizeHangul(syllable, engine._udInkC, result, nullptr) &&
         result.udCandList[0].nDist < 112;
}

// Stroke ends are counted from the first copied point. With ends 0, 10, 25, 40, strokes 1 and 2
// become 0, 15, 30.
void CopyStrokes(const tagKAVINK& ink, int first, int end, tagKAVINK& out) {
  const int start = ink.unStrokeEnd[first];
  out.nStrokes = end - first;
  out.nPoints = ink.unStrokeEnd[end] - start;
  for (int i = first; i <= end; ++i) out.unStrokeEnd[i - first] = static_cast<uint16_t>(ink.unStrokeEnd[i] - start);
  std::copy_n(ink.udPoints + start, out.nPoints, out.udPoints);
}

}  // namespace

int RecognizeByWord(const tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT* results, int max) {
  tagKAVINK clean;
  // Only the measuring uses the preprocessed ink. The stroke numbers found in it are applied to
  // the caller's ink below, so both must have the same strokes in the same order.
  WORD_Preprocessing(ink, clean);
  tagKAVRECT boxes[kMaxStrokes];
  int width;
  int height;
  WORD_CharSizeEstimation(clean, boxes, &width, &height);
  const int size = (width + height) / 2;
  StrokeGroups lines;
  StrokeGroups words;
  if (!GetLineSeparate(rc, clean, boxes, size, lines)) return 0;
  const bool hangul = (rc.nRecogMode & kSyllableModes) != 0;
  // Two lines whose first is narrower than three characters may be one syllable. The recogniser
  // comes last in the condition, after the cheap tests. Dropping the middle entry joins the lines:
  // 0, 2, 5 becomes 0, 5.
  if (lines.size() == 3 && hangul && 3 * size > boxes[lines[1] - 1].nRight - boxes[0].nLeft && IsOneSyllable(rc, ink)) {
    lines[1] = lines[2];
    lines.Resize(2);
  }

  const bool mixed = hangul && (rc.nRecogMode & kLetterModes) != 0;
  const int line_count = static_cast<int>(lines.size()) - 1;
  int count = 0;
  for (int line = 0; line < line_count; ++line) {
    // When memory runs out, the words read so far are given up too: the caller gets 0.
    if (!GetSpaceSeparate(clean, lines[line], lines[line + 1], boxes, size, words)) return 0;
    const int word_count = static_cast<int>(words.size()) - 1;
    for (int word = 0; word < word_count; ++word) {
      tagKAVINK part;
      CopyStrokes(ink, words[word], words[word + 1], part);
      // A fresh copy for each word, so that a change made to it while reading can't reach the next
      // word.
      tagKAVRC copy = rc;
      count += mixed ? MIX_WordRecognition(rc, part, results + count, max - count)
                     : RUNON_WordRecognition(copy, part, results + count, max - count);
      if (word + 1 < word_count && count < kMaxSeparators) AddSpace(results, max, &count);
    }
    if (line + 1 < line_count && line < kMaxSeparators) AddSpace(results, max, &count);
  }
  return count;
}

bool GetLineSeparate(const tagKAVRC& rc, const tagKAVINK& ink, const tagKAVRECT* boxes, int size, StrokeGroups& lines) {
  lines.Resize(0);
  if (!lines.PushBack(0)) return false;
  tagKAVRECT box;
  PREP_GetBoundingRectangle(ink.udPoints, 0, ink.nPoints, box);
  const int bins = (box.nBottom + 1 - box.nTop) / kBin + 1;
  // A bin is two units, so ink lower than about two characters is one line: with size 40, anything
  // up to 77 units high.
  if (bins < size || (rc.nRecogMode & kLineMode) == 0) return lines.PushBack(ink.nStrokes);

  Profile profile;
  if (!Project(ink, 0, ink.nStrokes, &tagKAVPOINT::y, box.nTop, box.nBottom, profile)) return false;
  const auto middle = profile.begin() + bins / 2;
  const auto upper = std::max_element(profile.begin(), middle);
  const auto lower = std::max_element(middle, profile.end());
  // The fullest bin of each half is taken for a line of writing, and the thinnest between them
  // sets the limit. If that one counts 3, the limit is 5, so lines that touch a little can still
  // be parted.
  const int32_t limit = *std::min_element(upper, lower) + 2;
  const auto centre = [boxes](int stroke) { return (boxes[stroke].nTop + boxes[stroke].nBottom) / 2; };
  return Split(profile, limit, 4, box.nTop, 0, ink.nStrokes, centre, lines);
}

bool GetSpaceSeparate(const tagKAVINK& ink, int first, int end, const tagKAVRECT* boxes, int size,
                      StrokeGroups& words) {
  words.Resize(0);
  if (!words.PushBack(first)) return false;
  tagKAVRECT box;
  PREP_GetBoundingRectangle(ink.udPoints, ink.unStrokeEnd[first], ink.unStrokeEnd[end], box);
  Profile profile;
  if (!Project(ink, first, end, &tagKAVPOINT::x, box.nLeft, box.nRight, profile)) return false;
  const auto left = [boxes](int stroke) { return boxes[stroke].nLeft; };
  // Here a thin part must be empty after the medians. size / 2 is a character in bins, and 7/10 of
  // it is needed: 14 bins, or 28 units, for size 40.
  return Split(profile, 1, size / 2 * 7 / 10, box.nLeft, first, end, left, words);
}

int MIX_WordRecognition(const tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT* results, int max) {
  // A negative max would otherwise become a negative count for the copy at the end.
  if (max < 0) return 0;
  tagKAVRESULT latin[kMaxResults];
  tagKAVRESULT hangul[kMaxResults];
  tagKAVRC copy = rc;
  copy.nRecogMode = rc.nRecogMode & ~kSyllableModes;
  const int latin_count = RUNON_WordRecognition(copy, ink, latin, kMaxResults);
  copy = rc;
  copy.nRecogMode = rc.nRecogMode & ~kLetterModes;
  const int hangul_count = kavRecognizeSentenceIn(copy, ink, hangul, kMaxResults);

  // Without Hangul the Latin reading stays, even if it is empty too; without Latin the Hangul one
  // does.
  bool keep_latin = hangul_count == 0;
  if (latin_count > 0 && hangul_count > 0) {
    int latin_level = kavGetConfidenceLevel(GetMeanDistance(latin, latin_count), kLetterDigitModes);
    const int hangul_level = kavGetConfidenceLevel(GetMeanDistance(hangul, hangul_count), kHangulMode);
    // The arrangement decides only close cases. Latin at 60 loses to Hangul at 57, but with its
    // characters apart it falls to 55 and wins. Equal levels go to Latin.
    if ((latin_level <= 80 || hangul_level <= 80) && std::abs(latin_level - hangul_level) <= 20) {
      const int state = kavGetArrangeState(latin, latin_count);
      if (state == 1) latin_level -= 5;
      if (state == 0) latin_level += 20;
    }
    keep_latin = latin_level <= hangul_level;
  }
  const int count = std::min(keep_latin ? latin_count : hangul_count, max);
  std::copy_n(keep_latin ? latin : hangul, count, results);
  return count;
}

int kavGetConfidenceLevel(int32_t distance, uint32_t kind) {
  int32_t best = 5174;
  int32_t worst = kUnread;
  if (kind == kHangulMode) {
    best = 30;
    worst = 100;
  } else if (kind == kLetterDigitModes) {
    best = 20;
    worst = 1100;
  }
  if (distance <= best) return 1;
  // Linear between best and worst: a Hangul distance of 65 gives 100 - 35 * 100 / 70 = 50.
  return distance >= worst ? 100 : 100 - (worst - distance) * 100 / (worst - best);
}

int kavGetArrangeState(const tagKAVRESULT* results, int count) {
  if (count == 0) return 0;
  tagKAVRECT all = results[0].udCandList[0].udRect;
  int least_bottom = all.nBottom;
  for (int i = 1; i < count; ++i) {
    const tagKAVRECT& box = results[i].udCandList[0].udRect;
    least_bottom = std::min<int>(least_bottom, box.nBottom);
    all = all.Union(box);
  }
  // y grows downwards: a character that ends in the upper half of the common box isn't on one line
  // with the rest.
  if (least_bottom <= (all.nTop + all.nBottom) / 2) return 0;
  const int width = all.Width() / count;
  bool apart = true;
  for (int i = 1; i < count; ++i) {
    const int overlap = results[i - 1].udCandList[0].udRect.nRight - results[i].udCandList[0].udRect.nLeft;
    // More than 4/10 of the mean width is too much overlap. A negative overlap is a gap, and each
    // must be at least 2 units for state 1.
    if (10 * overlap > 4 * width) return 0;
    apart = apart && overlap < -1;
  }
  return apart ? 1 : 5;
}

void MergeRecogResults(int max, tagKAVRESULT& a, const tagKAVRESULT& b, bool only_b) {
  const auto set_level = [](tagCANDINFO& c, uint32_t kind) { c.nDist = kavGetConfidenceLevel(c.nDist, kind); };
  for (int i = 0; i < a.nCand && !only_b; ++i) {
    set_level(a.udCandList[i], a.udCandList[i].unCode >= 0x8000 ? kHangulMode : kLetterDigitModes);
  }
  // b stays as it is; its copy gets the levels. Both lists must be on the one scale before they
  // are merged, as Hangul and Latin distances have different ranges.
  tagKAVRESULT hangul = b;
  for (int i = 0; i < b.nCand; ++i) set_level(hangul.udCandList[i], kHangulMode);
  mergeKavResult(a, hangul);
  while (a.nCand > max) RemoveOneCand(a, a.nCand - 1);
}

int RemoveDotsFromResult(tagKAVRESULT* results, int count) {
  const auto is_dot = [](const tagKAVRESULT& result) { return result.udCandList[0].unCode == '.'; };
  tagKAVRESULT* end = std::remove_if(results, results + count, is_dot);
  // remove_if keeps the order but leaves leftovers behind the new end, hence the clearing.
  std::for_each(end, results + count, [](tagKAVRESULT& result) { result.Clear(); });
  return static_cast<int>(end - results);
}

}  // namespace umber
