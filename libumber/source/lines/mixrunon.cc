#include "lines/mixrunon.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "common/blockmeasures.h"
#include "common/calls.h"
#include "common/candidates.h"
#include "common/charclass.h"
#include "common/segmentation.h"
#include "lines/brackets.h"
#include "lines/hangulwords.h"
#include "lines/mixmain.h"
#include "lines/mixpath.h"

namespace umber {
namespace {

// Better readings than this don't count as better.
constexpr int32_t kBestDistance = 39;
constexpr int32_t kClearDistance = 59;
constexpr int32_t kWorstDistance = 119;
constexpr int kMaxSpanStrokes = 16;
// Writing never has so many spans in a row that are no character: of those that begin with the same block, and of all.
constexpr int kMostFruitless = 8;
constexpr int kScribble = 64;

// People who print Latin letters wide apart also part their words more. A space is as much wider than the gap that
// letters usually have on the line as a character is wider than the space. The numbers are learnt from people's lines.
int GetLatinGap(const BlockList& blocks, int size) {
  constexpr double kBorder = 1.6;
  constexpr double kLeast = 0.5;  // of a character, for letters that touch
  int gaps[kMaxStrokes];
  const int count = std::min<int>(static_cast<int>(blocks.size()), kMaxStrokes);
  gaps[0] = size / 5;  // the only one of two characters tells nothing
  for (int i = 1; i < count; ++i) gaps[i] = std::max(blocks[i].udRect.nLeft - blocks[i - 1].udRect.nRight, 0);
  int* const middle = gaps + (count - 1) / 2;
  std::nth_element(gaps, middle, gaps + count);
  return static_cast<int>(std::max(kLeast * size, kBorder * std::sqrt(static_cast<double>(size) * *middle)));
}

int GetWordGap(const tagKAVRC& rc, const tagKAVINK& ink, const BlockList& blocks, int size) {
  constexpr uint32_t kOtherScripts = kSyllableModes | kJasoModes | kKanaModes;
  if ((rc.nRecogMode & kLetterModes) != 0 && (rc.nRecogMode & kOtherScripts) == 0) return GetLatinGap(blocks, size);
  const bool is_one_syllable = (rc.nRecogMode & kSyllableModes) != 0 && IsGoodOneHangul(rc, ink);
  const int gap = is_one_syllable ? kNoGap : WORD_AverageHorizontalGap(blocks, size);
  constexpr int kLeastWithSymbols = 15;
  return (rc.nRecogMode & kSymbolMode) != 0 ? std::max(gap, kLeastWithSymbols) : gap;
}

// Whether something is surely there, other than a Hangul syllable.
bool IsClear(const tagKAVRESULT& result) {
  for (int i = 0; i < result.nCand && result.udCandList[i].nDist <= kClearDistance; ++i) {
    const char16_t code = result.udCandList[i].unCode;
    if (code < 0xac00 || code > 0xd7a3) return true;
  }
  return false;
}

// What a span costs whose neighbours are so near that they may be parts of the character.
int32_t GetConnectionPenalty(const tagCFORM& form, int first, int last, int size, const tagKAVRESULT& result) {
  const auto is_connected = [&](int gap, tagGAPDIR sides = kBothSides, int strokes = kMaxSpanStrokes) {
    return WORD_IsConnectedBlk(form, first, last, gap, sides, strokes);
  };
  const int overlap = is_connected(-(size / 5));
  if (!IsClear(result)) return 5 * overlap;
  int32_t penalty = (is_connected(size / 10) ? 5 : 0) + 10 * overlap;
  constexpr std::u16string_view kThin = u"'(),/1I\\`l{|}";
  if (kThin.find(result.udCandList[0].unCode) != kThin.npos) {
    if (is_connected(size / 5, kNotLeft, 6)) penalty += 5;
    if (is_connected(-(size / 10))) penalty += 15;
  }
  return penalty;
}

// Nothing is written as so many stems side by side, but they are soon drawn: as tallies, or to shade something.
bool IsFence(const tagCFORM& form, int first, int last) {
  constexpr int kMostStems = 3;
  if (last - first < kMostStems) return false;
  for (int i = first; i <= last; ++i) {
    const tagKAVRECT& box = form.pudBlock[i].udRect;
    if (box.Height() <= 4 * box.Width()) return false;
  }
  return true;
}

// False when the span isn't a character.
bool ReadSpan(const tagKAVRC& rc, SpanReader& reader, const tagCFORM& form, int first, int last, int size,
              tagKAVRESULT& result) {
  const int end = form.Boundary(last + 1);
  if (end - form.Boundary(first) > kMaxSpanStrokes || IsFence(form, first, last)) return false;
  if (!MIXMAIN_RecognizeOneChar(rc, reader, form, first, last, size, result) || result.nCand == 0) return false;
  result.nInkStrokes = end;
  kavAddResScore(result, std::max(kBestDistance - result.udCandList[0].nDist, 0));
  kavAddResScore(result, GetConnectionPenalty(form, first, last, size, result));
  return result.nCand > 0 && result.udCandList[0].nDist <= kWorstDistance;
}

bool AddBracket(char16_t code, const tagCFORM& form, int block, tagMATRIXLST& word) {
  tagKAVRESULT* cell = word.Add(block, block);
  if (cell == nullptr) return false;
  cell->nInkStrokes = form.Boundary(block + 1);
  cell->nCand = 1;
  cell->udCandList[0] = {code, 0, kBestDistance, form.pudBlock[block].udRect};
  return true;
}

// A word that has more blocks than fit is cut anywhere, perhaps within a character, which spoils the one before it,
// too. Leaves its last two characters to the next segment.
void LeaveLastCharacters(tagMATRIXLST& word) {
  tagPATHCANDIDATE path{};
  for (SegmentPart part{0, -1}; GetNextPart(word, part.last + 1, &part);) WORD_MakeBSEGMENTlist(word, part, &path);
  const int all = word.udForm.nBlock;
  const int kept = path.nChar < 2 ? 0 : path.udSeg[path.nChar - 2].nStart;
  if (kept == 0) return;
  for (int first = 0; first < kept; ++first) {
    std::copy_n(&word.nResult[first * all], kept, &word.nResult[first * kept]);
  }
  word.nResult.Resize(kept * kept);
  word.udForm.nBlock = kept;
}

}  // namespace

int MIXRUNON_Recognize(const tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT* results, int max) {
  tagKAVRC local = rc;
  SetOrgMode(local);
  SpanReader reader(ink);
  MixedLine line;
  if (!MIXRUNON_BlockSegment(reader, line.blocks)) return 0;
  if (!MIXRUNON_ReadWords(local, reader, line)) return 0;
  const int count = MIXPATH_Matrix2Res(local, line.words, line.count, results, max);
  if ((local.nRecogMode & kUnicodeOutput) == 0) WORD_ChangeHangulCode(local, results, count);
  return count;
}

void SetOrgMode(tagKAVRC& rc) {
  constexpr struct {
    uint32_t option, mode;
  } kClasses[] = {
      {kMixedUpper, kUpperMode},       {kMixedLower, kLowerMode},
      {kMixedDigits, kDigitMode},      {kMixedSecondSymbols, kSecondSymbolMode},
      {kMixedSymbols, kSymbolMode},    {kMixedHiragana, kHiraganaMode},
      {kMixedKatakana, kKatakanaMode},
  };
  if ((rc.nRecogOption & kMixedSecondSymbols) != 0) rc.nRecogOption |= kMixedSymbols;
  for (const auto& [option, mode] : kClasses) {
    if ((rc.nRecogOption & option) != 0) rc.nRecogMode |= mode;
  }
}

bool MIXRUNON_BlockSegment(const SpanReader& reader, BlockList& blocks) {
  const int gap = (std::max(reader.width(), reader.height()) + 2) / 4;
  const int strokes = reader.ink().nStrokes;
  blocks.Resize(0);
  if (!blocks.Reserve(strokes)) return false;
  for (int i = 0; i < strokes; ++i) {
    const tagKAVRECT& box = reader.Box(i);
    if (i > 0) {
      tagBasicBlock& block = blocks.back();
      if (box.nLeft < block.udRect.nRight - 7 * gap / 5 && box.nTop < block.udRect.nBottom + gap) {
        WORD_MakeRect(block.udRect, box);
        block.nEndStroke = i + 1;
        continue;
      }
    }
    blocks.PushBack({i, i + 1, box, 0});
  }
  return true;
}

bool MIXRUNON_ReadWords(const tagKAVRC& rc, SpanReader& reader, MixedLine& line) {
  const int height = WORD_AverageHeight(line.blocks, reader.height());
  const int width = WORD_AverageWidth(line.blocks, reader.width());
  const int size = (2 * std::max(width, height) + std::min(width, height)) / 3;
  const int gap = GetWordGap(rc, reader.ink(), line.blocks, size);
  const HangulWords hangul(line.blocks, size, gap);
  const bool is_hangul = (rc.nRecogMode & kSyllableModes) != 0;
  const auto next_word = [&](int first) {
    return is_hangul ? hangul.GetNext(rc, first) : WORD_GetNextBlockSegment(rc, line.blocks, first, gap);
  };
  const int blocks = static_cast<int>(line.blocks.size());
  int fruitless = 0;
  for (int first = 0; first < blocks && line.count < kMaxSegments; ++line.count) {
    const tagCFORM form = next_word(first);
    tagMATRIXLST& word = line.words[line.count];
    if (!MIXRUNON_CharacterSegmentation(rc, reader, form, size, word, &fruitless)) return false;
    const bool is_cut = form.nBlock == kMaxSegmentBlocks && next_word(first + form.nBlock - 1).nBlock > 1;
    if (is_cut) LeaveLastCharacters(word);
    word.goes_on = is_cut;
    if (!is_cut) fruitless = 0;
    first += word.udForm.nBlock;
  }
  return true;
}

bool MIXRUNON_CharacterSegmentation(const tagKAVRC& rc, SpanReader& reader, const tagCFORM& form, int size,
                                    tagMATRIXLST& word, int* fruitless) {
  if (!word.Start(form)) return false;
  tagKAVRC all = rc;
  all.nCandidate = kMaxCandidates;
  const int end = form.nBlock - 1;
  const bool has_brackets = IsSameMode(rc, '(') && form.Boundary(1) - form.Boundary(0) == 1 &&
                            form.Boundary(end + 1) - form.Boundary(end) == 1 &&
                            AreRoundBrackets(reader, form.Boundary(0), form.Boundary(end));
  for (int first = 0; first < form.nBlock; ++first) {
    if (!MayBeginAt(word, first)) continue;
    // Within a scribble, only the shortest spans are tried until one of them is a character.
    const int most = *fruitless < kScribble ? kMostFruitless : 2;
    int missed = 0;
    for (int last = first; last < form.nBlock && missed < most; ++last) {
      tagKAVRESULT result;
      if (has_brackets && (first == 0 || last == end)) {
        if (first != last) continue;
        if (!AddBracket(first == 0 ? u'(' : u')', form, first, word)) return false;
        continue;
      }
      if (!ReadSpan(all, reader, form, first, last, size, result)) {
        ++missed;
        ++*fruitless;
        continue;
      }
      missed = *fruitless = 0;
      tagKAVRESULT* cell = word.Add(first, last);
      if (cell == nullptr) return false;
      *cell = result;
    }
  }
  return true;
}

bool MayBeginAt(const tagMATRIXLST& word, int block) {
  bool is_covered = false;
  for (int first = 0; first < block; ++first) {
    if (word.Distance(first, block - 1) < kUnread) return true;
    for (int last = block; last < word.udForm.nBlock; ++last) is_covered |= word.Distance(first, last) < kUnread;
  }
  return !is_covered;
}

}  // namespace umber
