/*
 * Reads an ink as a single word by a search over stroke boundaries. The spans that end at a
 * boundary are read, their distances adjusted by context, and their candidates appended to the
 * paths that reach the span's start; RunonPaths keeps the cheapest few per boundary. The word is
 * then traced back from the last boundary, post-processed and written out with the other
 * candidates. Boundaries must be handled in ascending order, since paths point back by rank into
 * earlier lists. The global engine's flag and ink buffer are used meanwhile, so calls must not
 * overlap.
 */
#include "lines/erunon.h"

#include <string_view>

#include "common/calls.h"
#include "common/candidates.h"
#include "common/charpost.h"
#include "common/resample.h"
#include "common/state.h"
#include "lines/fullstop.h"
#include "lines/spanrules.h"
#include "lines/wordcase.h"

namespace umber {
namespace {

constexpr int32_t kDeadCost = 60000;
constexpr int32_t kMisplacedCost = 750;
constexpr int32_t kLeftOutCost = 5000;  // of a stroke that is in no character
constexpr uint32_t kNoDotModes = kNoDotMode1 | kNoDotMode2;

bool HasAccent(char16_t code) {
  return IsGraveChar(code) || IsAcuteChar(code) || IsCircumflexChar(code) || IsTildeChar(code) || IsRingChar(code);
}

// Whether a character in this box can't follow the path's last one: it ends above it.
bool IsMisplaced(const tagKAVRECT& box, const t_Result& path) {
  // y grows downwards. After a box from 0 to 100, a box that ends at 30 is misplaced if the last
  // code has an accent; otherwise only one that ends above 20 is.
  const tagKAVRECT& before = path.udRect;
  if (2 * box.nBottom < before.nTop + before.nBottom && HasAccent(path.unCode)) return true;
  return 5 * box.nBottom < 4 * before.nTop + before.nBottom;
}

void SetFullStop(const tagKAVRECT& box, tagKAVRESULT& result) {
  ClearCandidates(result);
  result.nCand = 1;
  result.udCandList[0] = {'.', 0, 99, box};
}

class WordSearch {
 public:
  WordSearch(const tagKAVRC& rc, SpanReader& reader) : rc_(rc), reader_(reader), strokes_(reader.ink().nStrokes) {}

  // False without memory.
  bool Run() {
    if (!paths_.Start(strokes_, rc_.nCandidate) || !results_.Reserve(strokes_ * kMaxCharacterStrokes) ||
        !results_.Resize(strokes_ * kMaxCharacterStrokes)) {
      return false;
    }
    for (int end = 1, last = 0; end <= strokes_; ++end) {
      for (int first = end - 1; first >= std::max(end - kMaxCharacterStrokes, 0); --first) AddSpan(first, end);
      if (paths_.count(end) > 0) {
        last = end;
      } else if (end == strokes_ || end - last == kMaxCharacterStrokes) {
        // Nothing gets past the next stroke.
        LeaveOut(last);
        // The loop goes on at last + 1, so the spans are tried again, now also from the boundary
        // that has just become reachable.
        end = ++last;
      }
    }
    return true;
  }

  RunonWord GetWord() const {
    RunonWord word;
    Visit([&word](const t_Result&, int) { ++word.length; });
    int i = word.length;
    word.strokes[i] = strokes_;
    Visit([&](const t_Result& path, int start) {
      word.codes[--i] = path.unCode;
      // Strokes left out ahead of the first character go to it, so it begins at 0 wherever its
      // reading began.
      word.strokes[i] = i == 0 ? 0 : start;
    });
    return word;
  }

  // What was found for the characters of the word; the word's own come first.
  int WriteTo(const RunonWord& word, tagKAVRESULT* results, int max) const {
    int i = word.length;
    Visit([&](const t_Result& path, int start) {
      if (--i >= max) return;
      // Only nRead strokes were read; the path may also cover strokes left out behind them.
      const tagKAVRESULT& found = Result(start, start + path.nRead);
      tagKAVRESULT& result = results[i];
      result.Clear();
      result.nInkStrokes = word.strokes[i + 1];
      result.nCand = 1;
      const tagCANDINFO& top = found.udCandList[0];
      result.udCandList[0] = {word.codes[i], top.unModelInfo, top.nDist, path.udRect};
      for (int k = 0; k < found.nCand && result.nCand < kMaxCandidates; ++k) {
        const tagCANDINFO& candidate = found.udCandList[k];
        if (candidate.unCode != kNoCode && !InCandsResult(result, candidate.unCode)) {
          result.udCandList[result.nCand++] = candidate;
        }
      }
    });
    return std::min(word.length, max);
  }

 private:
  // Each end has kMaxCharacterStrokes cells, ordered by the length of the span: (1, 3) is at 2 *
  // kMaxCharacterStrokes + 1.
  tagKAVRESULT& Result(int first, int end) { return results_[(end - 1) * kMaxCharacterStrokes + end - first - 1]; }
  const tagKAVRESULT& Result(int first, int end) const { return const_cast<WordSearch*>(this)->Result(first, end); }

  // The characters of the best text, the last one first, and where they begin.
  template <typename F>
  void Visit(F visit) const {
    int end = strokes_;
    for (const t_Result* path = paths_.Best(end); path != nullptr && path->unCode != 0;) {
      end -= path->cStrokes;
      visit(*path, end);
      // nPrevious is a rank in the list at the start of this character. The path without a code
      // ends the walk.
      path = &paths_.Get(end, path->nPrevious);
    }
  }

  bool IsFullStop(int first) const {
    if (first == 0) return IsDot(rc_, reader_.Box(0), nullptr);
    const t_Result* path = paths_.Best(first);
    const bool has_character = path != nullptr && path->unCode != 0;
    const PreviousCharacter before = {has_character ? path->unCode : u'\0',
                                      has_character ? path->udRect : reader_.Box(first - 1)};
    return IsDot(rc_, reader_.Box(first), &before);
  }

  void AddSpan(int first, int end) {
    tagKAVRESULT& found = Result(first, end);
    const tagKAVRECT box = reader_.Box(first, end);
    if (end - first == 1 && IsFullStop(first)) {
      SetFullStop(box, found);
    } else if (reader_.Read(rc_, first, end, found)) {
      ConfirmUpperLowerCode(rc_, engine._udInkC, found);
    }
    // The adjustments go to a copy; the cell keeps the distances as read, for WriteTo and for
    // later spans.
    tagKAVRESULT result = found;
    Regulate({rc_, reader_, paths_, first, end, result});
    before_ = result.udCandList[0].unCode;
    tagCANDINFO* list = result.udCandList;
    if (list[0].nDist <= 64) list[0].nDist = 99;
    // Restores ascending order after the changes: 50, 60, 70 become 99, 134, 169. It stops at the
    // first candidate that isn't cheaper than the one before.
    for (int i = 1; i < result.nCand && list[i].nDist < list[i - 1].nDist; ++i) list[i].nDist = list[i - 1].nDist + 35;
    for (int i = 0; i < std::min(result.nCand, rc_.nCandidate); ++i) {
      if (list[i].nDist < kNoMatch) AddCandidate(first, end, list[i], box);
    }
  }

  void Regulate(const RunonSpan& span) {
    const bool has_languages = rc_.nEuroLang1 != 0 || rc_.nEuroLang2 != 0;
    if ((rc_.nRecogMode & kLetterDigitModes) != 0 && !has_languages) {
      const int last = span.end - 1;
      const char16_t alone = last == 0 ? char16_t{kNoCode} : Result(last - 1, last).udCandList[0].unCode;
      RUNON_AlnumDistRegulation(span, before_, alone);
    }
    if ((rc_.nEuroLang1 & kEuropeanLanguages1) != 0) {
      const tagKAVRECT all = reader_.Box(0, strokes_);
      RUNON_LatinDistRegulation(span, before_, all.nBottom + 1 - all.nTop);
    }
  }

  void AddCandidate(int first, int end, const tagCANDINFO& candidate, const tagKAVRECT& box) {
    for (int i = 0; i < paths_.count(first); ++i) {
      const t_Result& path = paths_.Get(first, i);
      // Still true after strokes were left out at the start, as these paths have no code either.
      const bool is_first = path.unCode == 0;
      const int state = RUNON_CheckContext(path.unContext, candidate.unCode, is_first);
      // A dead context replaces the candidate's own distance rather than forbidding it, so a word
      // of no known pattern can still be found.
      int32_t distance = path.nDist + (state == kDeadContext ? kDeadCost : candidate.nDist);
      if (!is_first && (rc_.nRecogMode & kSymbolModes) == 0 && IsMisplaced(box, path)) distance += kMisplacedCost;
      const auto strokes = static_cast<int16_t>(end - first);
      paths_.Insert(end, {distance, candidate.unCode, strokes, strokes, static_cast<int16_t>(i),
                          static_cast<int16_t>(state), box});
    }
  }

  // The stroke counts to the character before it, at the first place to the one behind.
  void LeaveOut(int stroke) {
    for (int i = 0; i < paths_.count(stroke); ++i) {
      t_Result path = paths_.Get(stroke, i);
      path.nDist += kLeftOutCost;
      // nRead stays as it is, so that WriteTo still finds the reading without this stroke.
      ++path.cStrokes;
      paths_.Insert(stroke + 1, path);
    }
  }

  const tagKAVRC& rc_;
  SpanReader& reader_;
  const int strokes_;
  RunonPaths paths_;
  kavrin::MutableArray<tagKAVRESULT> results_;  // of all spans
  char16_t before_ = ' ';                       // the best code of the span read last
};

}  // namespace

// The lists for the boundaries 0 to strokes lie one after another, width places each. Boundary 0
// gets one empty path without cost, from which the others grow.
bool RunonPaths::Start(int strokes, int width) {
  width_ = width;
  const size_t size = static_cast<size_t>(strokes + 1) * width;
  if (!paths_.Reserve(size) || !paths_.Resize(size)) return false;
  std::fill_n(counts_, strokes + 1, 0);
  counts_[0] = 1;
  paths_[0] = {};
  return true;
}

// Keeps the list in ascending order by insertion from the back. A full list drops its dearest
// path, and of equal ones the earlier stays ahead: 200 into a full 100, 200, 300 gives 100, 200,
// 200. The width must be at least 1, as a full list is compared by its last entry.
void RunonPaths::Insert(int end, const t_Result& path) {
  t_Result* begin = &paths_[end * width_];
  int& count = counts_[end];
  if (count == width_ && begin[count - 1].nDist <= path.nDist) return;
  if (count < width_) ++count;
  t_Result* place = begin + count - 1;
  for (; place > begin && place[-1].nDist > path.nDist; --place) *place = place[-1];
  *place = path;
}

CharType RUNON_GetCharType(char16_t code) {
  constexpr struct {
    std::u16string_view codes;
    CharType type;
  } kTypes[] = {{u"qglabdefhijmrt", kLowerShape},
                {u"IABDEFGHJLMNQRT", kUpperShape},
                {u"3468", kDigitShape},
                {u"kKcpuvwxyCPUVWXY", kBothCases},
                {u"n79", kDigitOrLetter}};
  for (const auto& [codes, type] : kTypes) {
    if (codes.find(code) != codes.npos) return type;
  }
  return kOtherShape;
}

// Behind the first character some doubtful codes are settled: 7 counts as a digit and n as a small
// letter, while 9 stays open.
CharType RefineCharType(CharType type, char16_t code) {
  switch (code) {
    case '5':
    case '0':
    case '7':
      return kDigitShape;
    case 'Z':
    case 'z':
      return kBothCases;
    case 'n':
      return kLowerShape;
    default:
      return type;
  }
}

int RUNON_CheckContext(int state, char16_t code, bool is_first) {
  // X: no word goes on like this.
  constexpr uint8_t X = kDeadContext;
  // A row per state and a column per CharType, so the enum's order is part of the table. State 0
  // is the start of a word.
  constexpr uint8_t kNext[][6] = {
      {1, 2, 3, 4, 5, 6},      {1, X, 7, 1, 1, 1},     {8, 9, 10, 11, 12, 13}, {14, 15, 3, 16, 3, 3},
      {1, 9, 7, 17, 18, 19},   {1, 15, 3, 20, 5, 21},  {1, 9, 3, 17, 22, 23},  {X, X, 7, X, 7, 7},
      {8, X, X, 8, 8, 8},      {X, 9, 10, 9, 10, 9},   {X, X, 10, X, 10, 10},  {8, 9, 10, 11, 12, 13},
      {8, X, 10, 8, 12, 12},   {8, 9, 10, 11, 12, 13}, {14, X, X, 14, 14, 14}, {X, 15, X, 15, X, 15},
      {14, 15, X, 16, 14, 16}, {1, 9, 7, 17, 18, 19},  {1, X, 7, 1, 18, 18},   {1, 9, 7, 17, 18, 19},
      {1, 15, 7, 20, 1, 21},   {1, 15, 3, 20, 24, 21}, {1, 15, 3, 1, 22, 22},  {1, 9, 3, 25, 22, 23},
      {1, 15, 3, 1, 24, 21},   {1, 9, 3, 25, 22, 25},
  };
  // Full stops and missing codes leave the state as it is; a dead one stays dead and never serves
  // as a row.
  if (state == kDeadContext || code == '.' || code == kNoCode) return state;
  const CharType type = RUNON_GetCharType(code);
  return kNext[state][is_first ? type : RefineCharType(type, code)];
}

int RUNON_WordRecognition(tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT* results, int max) {
  if ((rc.nRecogMode & kLetterDigitModes) != 0 && (rc.nRecogMode & (kSymbolMode | kUrduMode)) == kSymbolMode) return 0;
  // Writes to the caller's request: a negative number becomes 1, a large one is capped, and 0 asks
  // for nothing.
  rc.nCandidate = rc.nCandidate < 0 ? 1 : std::min(rc.nCandidate, kMaxCandidates);
  if (rc.nCandidate == 0 || max < 1) return 0;
  SpanReader reader(ink);
  const bool may_be_dot = ink.nStrokes == 1 && (rc.nRecogMode & kNoDotModes) == 0;
  if (may_be_dot && IsDot(rc, reader.Box(0), nullptr)) {
    SetFullStop(reader.Box(0), results[0]);
    ConfirmSymbolByLocation(rc, results[0], ink);
    return 1;
  }
  engine._bAlnumWordRec = true;
  WordSearch search(rc, reader);
  int count = 0;
  if (search.Run()) {
    RunonWord word = search.GetWord();
    // Comes before WriteTo, which takes the codes from the word.
    RUNON_PostProcessing(rc, reader, word);
    count = search.WriteTo(word, results, max);
  }
  // Reached when memory runs out as well, so the flag doesn't stay set.
  engine._bAlnumWordRec = false;
  // A second look at a lone stroke that wasn't a dot by its box. The ink is converted first, since
  // the check works on the result.
  if (count == 1 && may_be_dot && Ink2InkC(engine._udInkC, ink) &&
      IsDotPostConfirm(engine._udInkC, results[0].udCandList[0].nDist)) {
    SetFullStop(reader.Box(0), results[0]);
  }
  return count;
}

}  // namespace umber
