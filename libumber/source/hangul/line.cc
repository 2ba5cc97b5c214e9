/*
 * Turns the ink of a line into results by way of blocks and spans. Cleaned ink yields sizes and
 * blocks, and gaps divide these into segments. In each segment the spans of neighbouring blocks
 * are read as a letter or a syllable into a table, from which the results are written at the end.
 * Reading goes through the engine's one compact ink, so each use overwrites the last. If a step
 * fails, the answer is 0 and not part of a line.
 */
#include "common/blockmeasures.h"
#include "common/bounds.h"
#include "common/calls.h"
#include "common/pathsearch.h"
#include "common/resample.h"
#include "common/segmentation.h"
#include "common/state.h"
#include "hangul/blocks.h"
#include "hangul/blockscore.h"
#include "hangul/codes.h"
#include "hangul/spanchoice.h"
#include "lines/mixrunon.h"

// A line of nothing but Hangul: syllables, and single letters beside them if the request admits these.
namespace umber {
namespace {

constexpr int kMaxSpanStrokes = 16;
constexpr int kMaxLetterBlocks = 4;

// True for a double consonant that has no initial form and so can't begin a syllable.
bool IsFinalOnly(char16_t code) { return IsDoubleConsonant(code) && InitialOf(CODE_Unicode2Ksa(code)) == 0; }

// The blocks first to last as a letter, a syllable or what fits better; without a candidate if they are neither.
void ReadSpan(const tagKAVRC& rc, const tagKAVINK& ink, const tagMATRIXLST& word, int first, int last, int size,
              tagKAVRESULT& result) {
  result.Clear();
  const tagCFORM& form = word.udForm;
  const int start = form.Boundary(first);
  const int end = form.Boundary(last + 1);
  if (end - start > kMaxSpanStrokes) return;
  tagKAVINKC& compact = engine._udInkC;
  tagKAVRESULT letter;
  letter.Clear();
  // The letter is read first because it works in the same compact ink that is filled for the
  // syllable afterwards; the comparison at the end is handed that ink. At most four blocks are
  // tried as a letter.
  if ((rc.nRecogMode & kJasoModes) != 0 && last - first < kMaxLetterBlocks &&
      (!kavRecognizeHangulJasoIn(rc, ink, start, end, compact, letter) || IsFinalOnly(letter.udCandList[0].unCode))) {
    letter.Clear();
  }
  if ((rc.nRecogMode & kSyllableModes) == 0) {
    result = letter;
    return;
  }
  tagKAVRC syllables = rc;
  // Letters have had their turn, so this pass looks for syllables only.
  syllables.nRecogMode &= ~kJasoModes;
  if (!Ink2InkC2(ink, start, end, compact) || !kavRecognizeHangul(syllables, compact, result, nullptr)) result.Clear();
  if ((rc.nRecogMode & kJasoModes) != 0 && (result.nCand > 0 || letter.nCand > 0)) {
    result = FindBestCand(Span(ink, compact, word, first, last, size), result, letter);
  }
}

bool WORD_CharacterSegmentation(const tagKAVRC& request, const tagKAVINK& ink, const tagCFORM& form, int size,
                                tagMATRIXLST& word) {
  if (!word.Start(form)) return false;
  tagKAVRC rc = request;
  rc.nCandidate = kMaxCandidates;
  // The steps on the table work with Unicode whatever was requested. The caller converts the codes
  // after the results are written.
  rc.nRecogMode |= kUnicodeOutput;
  for (int first = 0; first < form.nBlock; ++first) {
    if (!MayBeginAt(word, first)) continue;
    for (int last = first; last < form.nBlock; ++last) {
      tagKAVRESULT result;
      ReadSpan(rc, ink, word, first, last, size, result);
      if (result.nCand == 0) continue;
      tagKAVRESULT* cell = word.Add(first, last);
      if (cell == nullptr) return false;
      *cell = result;
      // Counts strokes up to the end of the span, not just those inside it.
      cell->nInkStrokes = form.Boundary(last + 1);
      cell->udCandList[0].udRect = GetBoundRect(form, first, last);
    }
  }
  // Runs once the table is filled, and only if both letters and syllables were admitted.
  if ((rc.nRecogMode & kJasoModes) != 0 && (rc.nRecogMode & kSyllableModes) != 0) WORD_MixJasoEmoProcess(rc, word);
  return true;
}

}  // namespace

// Tells whether the whole ink reads well as one syllable, in which case the caller doesn't look
// for gaps. The ink must be less than twice as wide as high: for a height of 50, a width of 99
// passes and 100 doesn't. It overwrites the engine's compact ink.
bool IsGoodOneHangul(const tagKAVRC& request, const tagKAVINK& ink) {
  constexpr int kGood = 80;
  tagKAVINKC& compact = engine._udInkC;
  if (!Ink2InkC(compact, ink)) return false;
  tagKAVRECT box;
  PREP_GetBoundingRectangle(compact.udPoints, 0, compact.nPoints, box);
  tagKAVRC rc = request;
  rc.nRecogMode &= ~kJasoModes;
  tagKAVRESULT result;
  return 2 * box.Height() > box.Width() && kavRecognizeHangul(rc, compact, result, nullptr) &&
         result.udCandList[0].nDist < kGood;
}

// Converts in place from Unicode, so it must run only once on the same results.
void WORD_ChangeHangulCode(const tagKAVRC& rc, tagKAVRESULT* results, int count) {
  for (int i = 0; i < count; ++i) {
    for (int k = 0; k < results[i].nCand; ++k) {
      char16_t& code = results[i].udCandList[k].unCode;
      code = CODE_UnicodeCodeChange(code, rc.nRecogMode);
    }
  }
}

int kavRecognizeSentenceIn(const tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT* results, int max) {
  // Emoticons among Hangul aren't read by lines.
  if ((rc.nRecogMode & kKoreanModes) == 0 || (rc.nRecogOption & kEmoticonOptions) != 0) return 0;
  tagKAVINK clean;
  WORD_Preprocessing(ink, clean);
  tagKAVRECT boxes[kMaxStrokes];
  int width;
  int height;
  WORD_CharSizeEstimation(clean, boxes, &width, &height);
  BlockList blocks;
  if (!WORD_BlockSegment(rc, boxes, ink.nStrokes, (std::max(width, height) + 2) / 4, blocks)) return 0;
  LineMeasures line{WORD_AverageWidth(blocks, width), WORD_AverageHeight(blocks, height), 0};
  // Weights the larger side double: a width of 30 and a height of 60 give 50.
  line.size = (2 * std::max(line.width, line.height) + std::min(line.width, line.height)) / 3;
  const int gap = IsGoodOneHangul(rc, ink) ? kNoGap : WORD_AverageHorizontalGap(blocks, line.size);

  tagMATRIXLST words[kMaxSegments];
  int count = 0;
  for (uint32_t first = 0; first < blocks.size() && count < kMaxSegments; ++count) {
    tagCFORM form = WORD_GetNextBlockSegment(rc, blocks, static_cast<int>(first), gap);
    tagBasicBlock* begin = &blocks[first];
    // Moves on by the count from before the merge, since merging can change it and the next
    // segment starts after the original blocks.
    first += form.nBlock;
    form.nBlock = WORD_MergeBasicBlock(rc, boxes, begin, form.nBlock, line);
    if (!WORD_CharacterSegmentation(rc, ink, form, line.size, words[count])) return 0;
  }
  const int written = WORD_MATRIX2RCRESULT(rc, words, count, results, max);
  if ((rc.nRecogMode & kUnicodeOutput) == 0) WORD_ChangeHangulCode(rc, results, written);
  return written;
}

}  // namespace umber
