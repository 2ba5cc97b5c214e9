/*
 * Reads ink as a line (kavRecognizeSentence) or as one character (kavRecognizeOneChar). Both check
 * and mend the request, try gestures, and then let the bits of nRecogMode choose the recognisers.
 * A line mostly goes to a single reader, while the candidates for a character are merged from
 * templates, kana and Hangul in turn. The steps share the engine state: Ink2InkC fills
 * engine._udInkC, Ink2engData engine._cvtData and GetFeature engine._pFet, and later rules read
 * these, so the order matters. Mode bits are changed on copies of the request, and
 * engine._nOrgRecMode keeps the wanted mode.
 */
#include "common/kavpen.h"

#include <algorithm>
#include <utility>

#include "bpmf/kanacodes.h"
#include "common/calls.h"
#include "common/candidates.h"
#include "common/charclass.h"
#include "common/charpost.h"
#include "common/coderange.h"
#include "common/efeature.h"
#include "common/gesture.h"
#include "common/matching.h"
#include "common/resample.h"
#include "pairs/character.h"

namespace umber {
namespace {

// With either bit set, kavRecognizeOneChar doesn't answer a dot by its size alone but sends it on
// to the recognisers.
constexpr uint32_t kNoDotModes = kNoDotMode1 | kNoDotMode2;
// Modes served by templates.
constexpr uint32_t kArabicModes = kArabicScriptModes | kArabicSymbolMode;
constexpr uint32_t kTemplateModes = kAlnumModes | kArabicModes | kBopomofoMode;

// Options that make a line one of mixed classes; the last two have no other meaning.
constexpr uint32_t kMixedLineOptions = kMixedOptions | 0x1800;

// While this is null, RecognizeLine counts 0 results for a mixed line.
LineReader line_reader = nullptr;

// Classes of characters and the options that stand for them in a mixed mode.
constexpr struct {
  // SetMixedMode uses the table twice: it sets the option for each mode bit that is there, then
  // clears the bits of all rows. Gesture, Hangul and Bopomofo bits have no row, so they stay in
  // the mode and still steer what follows.
  uint32_t mode, option;
} kMixedClasses[] = {
    {kUpperMode, kMixedUpper},       {kLowerMode, kMixedLower},
    {kDigitMode, kMixedDigits},      {kSecondSymbolMode, kMixedSecondSymbols},
    {kSymbolMode, kMixedSymbols},    {kHiraganaMode, kMixedHiragana},
    {kKatakanaMode, kMixedKatakana},
};

// Bits of one group are no mix: capitals with small letters, or Hiragana with Katakana, give
// false. Letters with digits, digits with signs, or kana with Hangul give true.
bool IsMixed(uint32_t mode) {
  const auto has_both = [mode](uint32_t a, uint32_t b) { return (mode & a) != 0 && (mode & b) != 0; };
  return has_both(kLetterModes, kDigitMode | kSymbolModes) || has_both(kAlnumModes | kSecondSymbolMode, kKoreanModes) ||
         has_both(kDigitMode, kSymbolModes) || has_both(kKanaModes, kKoreanModes | kAlnumModes);
}

// A wanted case of letters admits the other one, too: they share templates. What comes after puts it right.
uint32_t WithBothCases(uint32_t mode) { return (mode & kLetterModes) != 0 ? mode | kLetterModes : mode; }

void SetOptions(tagKAVRC& rc) {
  for (const auto& [mode, option] : kMixedClasses) {
    if ((rc.nRecogMode & mode) != 0) rc.nRecogOption |= option;
  }
}

// Whether the ink can be read. Clamps the number of wanted candidates and mends the ends of the table of strokes.
bool CheckRequest(tagKAVRC& rc, tagKAVINK& ink) {
  // The counts must be checked first, because they index the table of strokes below.
  if (ink.nStrokes <= 0 || ink.nStrokes > kMaxStrokes || ink.nPoints <= 0 || ink.nPoints > kMaxPoints) return false;
  if (rc.nCandidate < 0) rc.nCandidate = 1;
  rc.nCandidate = std::min(rc.nCandidate, kMaxCandidates);
  ink.unStrokeEnd[0] = 0;
  if (ink.unStrokeEnd[ink.nStrokes] != ink.nPoints) {
    // The last stroke can be given its end only if points are left for it. With two strokes,
    // unStrokeEnd[1] at 40 and nPoints 40, it would be empty, so the ink is refused; with nPoints
    // 60 its end becomes 60.
    if (ink.nPoints <= ink.unStrokeEnd[ink.nStrokes - 1]) return false;
    ink.unStrokeEnd[ink.nStrokes] = static_cast<uint16_t>(ink.nPoints);
  }
  return true;
}

// Whether no dot can be a full stop or part of a letter.
bool HasNoDots(const tagKAVRC& rc) {
  // Kana or Korean must be wanted, and nothing from this list. The entries then remove slips,
  // which changes the caller's ink.
  constexpr uint32_t kWithDots = kAlnumModes | kSymbolModes | kArabicModes | kBopomofoMode;
  return (rc.nRecogMode & (kKanaModes | kKoreanModes)) != 0 && (rc.nRecogMode & kWithDots) == 0;
}

int RecognizeLatinLine(const tagKAVRC& request, tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT* results, int max) {
  const uint32_t mode = rc.nRecogMode;
  engine._nOrgRecMode = mode;
  rc.nRecogMode = WithBothCases(mode);
  // Digits or letters without signs and Hangul go to ARUNON, and so does a line with the
  // right-to-left option. The rest goes to RUNON.
  const bool letters_and_digits = (mode & kLetterDigitModes) != 0 && (mode & (kSymbolModes | kHangulMode)) == 0;
  const int count = letters_and_digits || (rc.nRecogOption & kRightToLeftOption) != 0
                        ? ARUNON_WordRecognition(rc, ink, results, max)
                        : RUNON_WordRecognition(rc, ink, results, max);
  // A line of one character gets rules that kavRecognizeOneChar uses, too. They need the compact
  // ink, so they are skipped when Ink2InkC fails.
  if (count == 1 && Ink2InkC(engine._udInkC, ink)) {
    CHAR_EngPostProcessing(request, ink, results[0], engine._udInkC);
    CHAR_NumPostProcessing(request, engine._udInkC, results[0]);
  }
  // The order matters: the wanted mode comes back, then the codes are changed to fit it, which can
  // make two candidates equal, and then the duplicates go.
  rc.nRecogMode = mode;
  RUNON_ChangeCodeByRecMode(rc, results, count);
  std::for_each_n(results, count, RemoveDupCands);
  return count;
}

// Whether a line has several characters, and none but kana.
bool IsKanaText(const tagKAVRESULT* results, int count) {
  // One character isn't enough to call a line kana. A result without candidates counts as a space,
  // and code 0 passes, so unread places don't spoil the line.
  return count > 1 && std::all_of(results, results + count, [](const tagKAVRESULT& result) {
           const char16_t code = result.nCand == 0 ? u' ' : result.udCandList[0].unCode;
           return code == 0 || IsAmong(u" ー。、「」", code) || GetKanaType(code) != KanaType::kNone;
         });
}

// Parts a line into words where its gaps are widest. Returns the new number of results.
int InsertSpaces(int spaces, tagKAVRESULT* results, int count, int max) {
  const auto is_space = [](const tagKAVRESULT& result) { return result.udCandList[0].unCode == u' '; };
  for (; spaces > 0 && count < max; --spaces) {
    // Starting at 0 leaves out characters that touch or overlap. Places beside a space are passed
    // over, so the next round takes another gap. With boxes from 0 to 10, 14 to 20 and 40 to 50
    // the gaps are 4 and 20: place becomes 2, and the new space spans 21 to 22.
    int widest = 0, place = 0;
    for (int i = 1; i < count; ++i) {
      const int gap = results[i].udCandList[0].udRect.nLeft - results[i - 1].udCandList[0].udRect.nRight;
      if (gap <= widest || is_space(results[i]) || is_space(results[i - 1])) continue;
      widest = gap;
      place = i;
    }
    if (place == 0) break;
    // The tail moves up by one place; the loop's test of count < max keeps room for it.
    std::move_backward(results + place, results + count, results + count + 1);
    ++count;
    tagKAVRECT box = results[place - 1].udCandList[0].udRect;
    box.nLeft = static_cast<int16_t>(box.nRight + 1);
    box.nRight = static_cast<int16_t>(box.nRight + 2);
    results[place].Clear();
    results[place].nInkStrokes = results[place - 1].nInkStrokes;
    results[place].nCand = 1;
    results[place].udCandList[0] = {u' ', 0, 0, box};
  }
  return count;
}

// Who reads kana alone knows their words. Leaves the results, and returns 0, where that finds anything else.
int ReadKanaText(const tagKAVRC& request, const tagKAVINK& ink, tagKAVRESULT* results, int max) {
  // Works on a copy and in its own array, so results keeps the mixed reading if this one fails.
  // max must not exceed kMaxResults, the size of words; kavRecognizeSentence sees to that.
  tagKAVRC rc = request;
  rc.nRecogMode &= kKanaModes | kUnicodeOutput;
  tagKAVRESULT words[kMaxResults];
  const int count = kavRecognizeSentenceKana(rc, ink, words, max);
  if (!IsKanaText(words, count)) return 0;
  std::copy_n(words, count, results);
  return count;
}

// Takes two requests: rc has lost the bits that SetMixedMode turned into options, while request
// still has them. The first test that fits decides, so Bopomofo goes before digits and kana before
// Korean.
int RecognizeLine(const tagKAVRC& request, tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT* results, int max) {
  const uint32_t mode = rc.nRecogMode;
  // Mixed lines come as texts already.
  const auto as_texts = [&](int count) {
    MakeTexts(results, count, rc.nCandidate);
    return count;
  };
  if ((mode & kBopomofoMode) != 0) {
    rc.nRecogMode = request.nRecogMode & ~kGestureMode;  // with the classes that a mixed mode leaves to options
    return as_texts(kavRecognizeSentenceBPMF(rc, ink, results, max));
  }
  // Letters have become options by now, so it is digits or signs in the mode that lead here.
  if ((mode & kAlnumModes) != 0 && (mode & kArabicScriptModes) == 0) {
    return as_texts(RecognizeLatinLine(request, rc, ink, results, max));
  }
  if ((mode & kKanaModes) != 0) return as_texts(kavRecognizeSentenceKana(rc, ink, results, max));
  // Korean bits stay in the mode even beside Latin ones, so such a line ends here and never gets
  // to line_reader.
  if ((mode & kKoreanModes) != 0) return kKoreanLine;
  if ((rc.nRecogOption & kMixedLineOptions) == 0) return kavRecognizeSentenceIn(rc, ink, results, max);
  const int count = line_reader == nullptr ? 0 : line_reader(rc, ink, results, max);
  if ((request.nRecogMode & kKanaModes) == 0) return count;
  KANA_ReadSigns(ink, results, count);
  if (!IsKanaText(results, count)) return count;
  // Counted now, because ReadKanaText overwrites results. InsertSpaces puts up to as many back at
  // the widest gaps.
  const auto spaces =
      std::count_if(results, results + count, [](const auto& result) { return result.udCandList[0].unCode == u' '; });
  const int read = ReadKanaText(request, ink, results, max);
  return read == 0 ? count : as_texts(InsertSpaces(static_cast<int>(spaces), results, read, max));
}

// Templates of one block, merged into the result. Signs of the block can be exchanged before.
void AddTemplates(const tagKAVRC& rc, uint32_t mode, tagTemplate id, int strokes, tagKAVRESULT& result,
                  char16_t (*convert)(char16_t) = nullptr) {
  // Each pass matches under its own mode, set on a copy. Codes are converted before the merge, so
  // mergeKavResult meets them in their final form.
  tagKAVRC pass = rc;
  pass.nRecogMode = mode;
  tagKAVRESULT found;
  found.Clear();
  if (!newTestLetter(pass, id, engine._pFet, strokes, found)) return;
  for (int i = 0; i < found.nCand && convert != nullptr; ++i) {
    found.udCandList[i].unCode = convert(found.udCandList[i].unCode);
  }
  mergeKavResult(result, found);
}

char16_t ToArabicSign(char16_t code) {
  switch (code) {
    case ';':
      return 0x61b;
    case '?':
      return 0x61f;
    case ',':
      return 0x60c;
    default:
      return code;
  }
}

// Arabic-Indic digits may be wanted without letters.
bool IsArabicRequest(const tagKAVRC& rc) {
  // The option is enough by itself, but not when letters of another script are wanted;
  // RecognizeFeatures then takes its Bopomofo or Latin branch.
  constexpr uint32_t kOtherLetters = kLetterModes | kBopomofoMode | kKanaModes | kKoreanModes;
  const bool digits = (rc.nRecogOption & kArabicDigitsOption) != 0 && (rc.nRecogMode & kOtherLetters) == 0;
  return (rc.nRecogMode & kArabicModes) != 0 || digits;
}

// Merges up to four passes. Urdu is matched with the Arabic letters, Persian with its own block.
// Digits by option are matched without the Persian and Urdu bits; ChangeArabicCodes gives them the
// languages' own forms later.
void MatchArabic(const tagKAVRC& rc, int strokes, tagKAVRESULT& result) {
  const uint32_t mode = rc.nRecogMode;
  if ((mode & kArabicScriptModes) != 0) {
    const tagTemplate letters = (mode & kPersianMode) != 0 ? kPersianTemplate : kArabicTemplate;
    AddTemplates(rc, mode & ~kDigitMode, letters, strokes, result);
  }
  if ((rc.nRecogOption & kArabicDigitsOption) != 0) {
    const uint32_t digits = (mode | kDigitMode | kArabicMode) & ~(kPersianMode | kUrduMode);
    AddTemplates(rc, digits, kArabicTemplate, strokes, result);
  }
  if ((mode & (kDigitMode | kSymbolMode)) != 0) AddTemplates(rc, mode, kLatinTemplate, strokes, result);
  if ((mode & kArabicSymbolMode) != 0) {
    AddTemplates(rc, mode | kSymbolMode, kArabicSymbolTemplate, strokes, result, ToArabicSign);
  }
}

// Capitals that look like their small letters bring these along.
void AddCaseTwins(const tagKAVRC& rc, tagKAVRESULT& result) {
  // nCand may grow inside the loop. A twin brings no further twins, because a small letter isn't
  // in the list of capitals. It copies the capital's entry except for the code, so C and c start
  // with the same distance.
  for (int i = 0; i < result.nCand; ++i) {
    const char16_t code = result.udCandList[i].unCode;
    const char16_t small = ToLower(code);
    if (std::u16string_view(u"COPSUVWXYZ").find(code) == std::u16string_view::npos || !IsSameMode(rc, small)) continue;
    tagKAVRESULT twin;
    twin.Clear();
    twin.udCandList[0] = result.udCandList[i];
    twin.udCandList[0].unCode = small;
    twin.nCand = 1;
    mergeKavResult(result, twin);
  }
}

// The languages' own forms of letters and digits that share a template.
void ChangeArabicCodes(const tagKAVRC& rc, tagKAVRESULT& result) {
  const uint32_t mode = rc.nRecogMode;
  const bool urdu = (mode & kUrduMode) != 0;
  const bool persian = (mode & kPersianMode) != 0;
  const bool arabic = (mode & kArabicMode) != 0;
  const bool digits = (mode & kDigitMode) != 0 || (rc.nRecogOption & kArabicDigitsOption) != 0;
  for (int i = 0; i < result.nCand; ++i) {
    char16_t& code = result.udCandList[i].unCode;
    if (urdu && code == 0x629) code = 0x6c3;
    if (urdu && code == 0x6c0) code = 0x6c2;
    // Takes the code of the first candidate, which has been changed by then. The entry so becomes
    // a duplicate that RemoveDupCands can drop; if it is the first itself, it keeps its code.
    if (urdu && code == 0x647) code = result.udCandList[0].unCode;
    if ((persian || urdu) && code == 0x649) code = 0x6cc;
    if ((arabic || persian) && code == 0xfe8b) code = 0x626;
    // Moves a digit by 0x90: 0x662 becomes 0x6f2.
    if ((persian || urdu) && digits && code >= 0x660 && code <= 0x669) code += 0x6f0 - 0x660;
  }
  RemoveDupCands(result);
}

void AddKana(const tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT& result) {
  tagKAVRESULT found;
  found.Clear();
  engData& data = engine._cvtData;
  if (kavRecognizeKana(rc, engine._udInkC, found, data)) {
    CRANGE_ConvertKanaDistance(found, ink.nStrokes);
    mergeKavResult(result, found);
  }
  const tagKAVRECT box = {data.nMinY, data.nMinX, data.nMaxX, data.nMaxY};
  // An area that counts as a page for this box is replaced by an empty one. The two rules below
  // run even when no kana was found, since result can have candidates from the templates.
  const tagKAVRECT area = IsPage(GetSettingArea(), box) ? tagKAVRECT{} : GetSettingArea();
  kavInsertSmallKanaBySize(result, box, area, GetSizeRate());
  kavPostKanaByLocation(rc, result, box, area);
}

void AddHangul(const tagKAVRC& request, const tagKAVINK& ink, tagKAVRESULT& result) {
  // Both passes write to this shared result, so the first one's findings must be merged before the
  // second begins. CHAR_HanPostProcessing follows a wanted pass even when that found nothing.
  tagKAVRESULT& found = engine._udHanResult;
  if ((request.nRecogMode & kSyllableModes) != 0) {
    tagKAVRC rc = request;
    rc.nRecogMode &= ~kJasoModes;
    if (kavRecognizeHangul(rc, engine._udInkC, found, nullptr)) {
      mergeKavResult(result, found);
      SimiarMixPairwise(rc, engine._udInkC, result);
    }
    CHAR_HanPostProcessing(rc, ink, result);
  }
  if ((request.nRecogMode & kJasoModes) != 0) {
    tagKAVRC rc = request;
    rc.nRecogMode &= ~kSyllableModes;
    if (kavRecognizeHangulJasoIn(rc, ink, 0, ink.nStrokes, engine._udInkC, found)) {
      // Distances of single letters are converted before the merge, like those of kana and
      // templates; syllables are merged as they are.
      CRANGE_ConvertDistance(found, kJasoDistances);
      mergeKavResult(result, found);
    }
    CHAR_HanPostProcessing(rc, ink, result);
  }
}

}  // namespace

void SetLineReader(LineReader reader) { line_reader = reader; }

int kavRecognizeSentence(tagKAVRC& rc, tagKAVINK& ink, tagKAVRESULT* results, int max) {
  if (max <= 0 || !CheckRequest(rc, ink)) return 0;
  results[0].Clear();
  // Who reads Korean lines counts the strokes.
  if (HasNoDots(rc) && (rc.nRecogMode & kKoreanModes) == 0) RemoveSlips(ink);
  // Mode bits change on this copy alone, so the caller's rc keeps its mode.
  tagKAVRC local = rc;
  SetMixedMode(local);
  if ((local.nRecogMode & kGestureMode) != 0) {
    const bool may_be_gesture = Ink2InkC(engine._udInkC, ink) && !IsTooShort(engine._udInkC);
    const char16_t gesture = may_be_gesture ? kavRecognizeGesture(rc, engine._udInkC) : char16_t{kNoGesture};
    if (CHAR_GesPostProcessing(local, gesture, results[0])) return 1;
  }
  const int count = RecognizeLine(rc, local, ink, results, std::min(max, kMaxResults));
  rc.nCandidate = local.nCandidate;
  return count;
}

bool kavRecognizeOneChar(tagKAVRC& request, tagKAVINK& ink, tagKAVRESULT& result) {
  result.Clear();
  if (!CheckRequest(request, ink)) return false;
  result.nInkStrokes = ink.nStrokes;
  if (HasNoDots(request)) RemoveSlipsAndSerifs(ink);
  if (!Ink2InkC(engine._udInkC, ink)) return false;
  const tagKAVINKC& compact = engine._udInkC;
  engine._udHanResult.Clear();

  tagKAVRC rc = request;
  rc.nCandidate = kMaxCandidates;  // rules look beyond those that the caller will see
  // Comes before the mode is saved in _nOrgRecMode, so the bit is still there when the mode is
  // restored and the codes are turned into Unicode.
  if ((rc.nRecogMode & kRareHangulMode) != 0 && (rc.nRecogMode & (kUnicodeOutput | kKssmOutput)) != 0) {
    rc.nRecogMode |= kUnicodeOutput;
  }
  engine._nOrgRecMode = rc.nRecogMode;
  if ((rc.nEuroLang1 & kBrazilian) != 0) rc.nEuroLang1 = (rc.nEuroLang1 & ~kBrazilian) | kPortuguese;

  if ((rc.nRecogMode & kGestureMode) != 0) {
    const char16_t gesture = IsTooShort(compact) ? char16_t{kNoGesture} : kavRecognizeGesture(rc, compact);
    if (CHAR_GesPostProcessing(rc, gesture, result)) return true;
  }

  const bool dot = IsDotSize(compact, 7);
  const bool arabic_digits = (rc.nRecogMode & kArabicScriptModes) != 0 && (rc.nRecogMode & kDigitMode) != 0;
  // A dot gets its code from what is wanted: a full stop for small letters, a zero for Persian
  // with digits by option. With kDigitMode beside an Arabic script it goes on to the templates
  // instead.
  if (dot && (rc.nRecogMode & kNoDotModes) == 0 && !arabic_digits &&
      ((rc.nRecogMode & kAlnumModes) != 0 || IsArabicRequest(rc))) {
    const char16_t code = kavGetDotSizeCode(rc);
    if (code == '.' && !IsUserCharSet(code)) return false;
    result.udCandList[0] = {code, 0, 99, {}};
    result.nCand = 1;
    ConfirmSymbolByLocation(rc, result, ink);
    CRANGE_ConvertAlnumDistance(result, 1);
    return true;
  }
  if (rc.nRecogMode == 0 && rc.nReserved1 == 0) return false;

  SetOneCharMixedMode(rc);
  if ((rc.nRecogMode & kTemplateModes) != 0 || IsArabicRequest(rc)) {
    rc.nRecogMode = WithBothCases(rc.nRecogMode & ~kSyllableModes);
    tagKAVRESULT found;
    found.Clear();
    kavRecognizeAlnum(rc, compact, found);
    CRANGE_ConvertAlnumDistance(found, ink.nStrokes);
    mergeKavResult(result, found);
    // True settles the character: kana and Hangul aren't tried.
    if (CHAR_EngPostProcessing(rc, ink, result, compact)) return true;
    CHAR_NumPostProcessing(rc, compact, result);
  }
  ChangeArabicCodes(rc, result);
  if ((rc.nRecogMode & kKanaModes) != 0) AddKana(rc, ink, result);
  // AddHangul needs the syllable bits that were cleared for the templates.
  rc.nRecogMode = engine._nOrgRecMode;
  // A dot is never read as Hangul. This is the last merge, so result can then be cut from the
  // kMaxCandidates of rc to the caller's number.
  if (!dot) AddHangul(rc, ink, result);
  while (result.nCand > request.nCandidate) RemoveOneCand(result, result.nCand - 1);

  if ((rc.nRecogMode & kUnicodeOutput) != 0) {
    for (int i = 0; i < result.nCand; ++i) {
      char16_t& code = result.udCandList[i].unCode;
      // Templates give some signs codes from 128 to 159; the table turns 128 into €, for example.
      if (code >= 128 && code < 160) code = _latin1Symbol[code - 128];
    }
  }
  return result.nCand > 0;
}

bool kavRecognizeAlnum(const tagKAVRC& rc, const tagKAVINKC& ink, tagKAVRESULT& result) {
  ClearCandidates(result);
  // Features are computed from engine._cvtData, so a failed conversion must end here. result was
  // cleared before and stays empty.
  if (!Ink2engData(rc, ink, engine._cvtData)) return false;
  GetFeature(engine._cvtData, engine._pFet);
  return IsPossibleShape(rc.nRecogMode, engine._cvtData) && RecognizeFeatures(rc, ink, result);
}

bool IsPossibleShape(uint32_t mode, const StrokeBox& box) {
  if ((mode & kArabicScriptModes) != 0) return true;
  // A box of 100 by 20 gives 5 and isn't flat yet; one of 100 by 10 gives 10 and is. The height
  // must not be 0.
  const bool flat = box.nWidth / box.nHeight > 5;
  return mode != 0 && (!flat || (mode & (kSymbolModes | kArabicSymbolMode | kBopomofoMode)) != 0);
}

bool RecognizeFeatures(const tagKAVRC& rc, const tagKAVINKC& ink, tagKAVRESULT& result) {
  ClearCandidates(result);
  const uint32_t mode = rc.nRecogMode;
  engData& data = engine._cvtData;
  const Character character(rc, ink, engine._pFet);

  const bool vietnamese = (mode & kLetterModes) != 0 && (rc.nEuroLang1 & kVietnamese) != 0;
  char16_t vowel = 0;
  char16_t tone = 0;
  // One branch runs: Arabic goes before Bopomofo, and extended letters and Vietnamese tones are
  // tried in the last one alone.
  if (IsArabicRequest(rc)) {
    MatchArabic(rc, data.ucStrokes, result);
  } else if ((mode & kBopomofoMode) != 0) {
    AddTemplates(rc, mode, kBopomofoTemplate, data.ucStrokes, result);
    if ((mode & (kDigitMode | kSymbolMode)) != 0) AddTemplates(rc, mode, kLatinTemplate, data.ucStrokes, result);
  } else {
    AddTemplates(rc, mode, kLatinTemplate, data.ucStrokes, result);
    if ((mode & kLetterModes) != 0 &&
        ((rc.nEuroLang1 & kExtendedLanguages1) != 0 || (rc.nEuroLang2 & kLatinLanguages2) != 0)) {
      AddTemplates(rc, mode, kLatinExtendedTemplate, data.ucStrokes, result);
    }
    tagKAVRESULT toned;
    toned.Clear();
    if (vietnamese && RecoIncludingToneMark(character, toned, &vowel, &tone)) {
      mergeKavResult(result, toned);
    }
  }

  SetBoundRect(result, data);
  PairWiseRecognizer(character, result);
  // Twins come after the pair rules, so they copy an entry as those leave it. The Bopomofo rules
  // depend on the first candidate's code, not on the mode.
  AddCaseTwins(rc, result);
  if (IsBPMFMode(result.udCandList[0].unCode)) BPMFPairWiseRecognition(result, data, engine._pFet, rc);
  ChangeOrderDevPriority(rc, result, ink.nStrokes);
  if (vietnamese) PairVietComp_Latin(character, result, vowel, tone);
  return result.udCandList[0].unCode != kNoCode;
}

bool kavRecognizeHangulJaso(const tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT& result) {
  return ink.nStrokes < 9 && kavRecognizeHangulJasoIn(rc, ink, 0, ink.nStrokes, engine._udInkC, result);
}

bool SetMixedMode(tagKAVRC& rc) {
  // Who reads mixed lines knows words, so letters alone go there, too.
  if (!IsMixed(rc.nRecogMode) && (rc.nRecogMode & kLetterModes) == 0) return false;
  // The options must be set before the bits are cleared. kLetterDigitModes ends as three options,
  // for capitals, small letters and digits, with none of those bits left in the mode.
  SetOptions(rc);
  for (const auto& [mode, option] : kMixedClasses) rc.nRecogMode &= ~mode;
  return true;
}

bool SetOneCharMixedMode(tagKAVRC& rc) {
  // Letters alone count as unmixed here, unlike in SetMixedMode.
  if (!IsMixed(rc.nRecogMode)) return false;
  SetOptions(rc);
  return true;
}

}  // namespace umber
