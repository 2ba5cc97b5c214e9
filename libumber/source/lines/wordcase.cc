/*
 * Settles which look-alike characters of a finished word are small letters, capitals or digits.
 * RUNON_PostProcessing judges a single character by its size in the writing area. For a longer
 * word, GetPostPssInfo counts how many characters fit one kind throughout or two kinds with a
 * split between them, and the codes are changed in place to suit the best pattern. CaseCorrector
 * then compares stroke boxes to correct the case; it must come after the change, since it reads
 * the new codes to estimate the heights of the line.
 */
#include "lines/wordcase.h"

#include "common/calls.h"
#include "common/charclass.h"
#include "common/charpost.h"
#include "common/state.h"
#include "lines/erunon.h"
#include "lines/helpers.h"

namespace umber {
namespace {

// --- Kinds of words -------------------------------------------------------------------------------------------------

bool CanBeLower(CharType type) { return type == kLowerShape || type == kBothCases || type == kDigitOrLetter; }
bool CanBeUpper(CharType type) { return type == kUpperShape || type == kBothCases; }
// A digit-or-letter type counts as small and as digit, one of both cases as small and as capital,
// so the counts of a word can add up to more than its length.
bool CanBeDigit(CharType type) { return type == kDigitShape || type == kDigitOrLetter; }

enum Pattern { kLower, kUpper, kDigits, kLowerDigits, kCapitalised, kUpperDigits, kDigitsLower, kDigitsUpper };

struct WordShape {
  Pattern pattern;
  int split;  // where the second kind of characters begins
  int score;  // characters that fit
};

CharType GetType(const RunonWord& word, int i) {
  const char16_t code = word.codes[i];
  const bool is_one_stroke = word.strokes[i + 1] - word.strokes[i] == 1;
  // Elsewhere in the word the general type counts; at the ends this answer keeps such an n from
  // being taken for a digit.
  if (code == 'n' && is_one_stroke && (i == 0 || i == word.length - 1)) return kLowerShape;
  if (code < 0xc0) {
    const CharType type = RUNON_GetCharType(code);
    return is_one_stroke ? type : RefineCharType(type, code);
  }
  constexpr std::u16string_view kAlike = u"ÇÒÓÔÕÖÙÚÛÜçòóôõöùúûüĆćĈĉĊċČčŌōŎŏŐőŚśŜŝŞşŠšŨũŪūŬŭŮůŰűŲųŴŵŹźŻżŽž";
  if (IsAmong(kAlike, code)) return kBothCases;
  if (IsUpperMode(code)) return kUpperShape;
  return IsLowerMode(code) ? kLowerShape : kOtherShape;
}

// The split with the most characters that fit; of equal ones the first or the last.
template <typename F, typename G>
WordShape FindSplit(Pattern pattern, const CharType* types, int n, F is_first, G is_second, bool prefers_last) {
  // Starts as if the whole word were of the second kind and moves one character at a time to the
  // first: small, small, digit scores 1, then 2, then 3 at split 2. Splits that leave a part empty
  // aren't tried. A doubtful character at the border leaves the score equal, so taking the first
  // split after letters and the last one after digits hands it to the digits.
  WordShape best{pattern, 0, 0};
  int score = static_cast<int>(std::count_if(types, types + n, is_second));
  for (int split = 1; split < n; ++split) {
    score += is_first(types[split - 1]) - is_second(types[split - 1]);
    if (score > best.score || (prefers_last && score == best.score)) best = {pattern, split, score};
  }
  return best;
}

WordShape GetPostPssInfo(const RunonWord& word) {
  const int n = word.length;
  CharType types[kMaxStrokes];
  for (int i = 0; i < n; ++i) types[i] = GetType(word, i);
  const auto count = [&](bool (*fits)(CharType)) { return static_cast<int>(std::count_if(types, types + n, fits)); };
  const int lower = count(CanBeLower);
  const int upper = count(CanBeUpper);
  int digits = count(CanBeDigit);

  // Digits stay unless a kind of letters beats them: 3 small, 1 capital and 3 digits make kDigits.
  // If the three counts are equal, an s decides for small letters.
  Pattern pattern = kDigits;
  if (lower > upper) {
    if (lower > digits) pattern = kLower;
  } else if (lower < upper) {
    if (upper > digits) pattern = kUpper;
  } else if (digits < lower) {
    pattern = kLower;
  } else if (digits == lower) {
    const auto s = std::count_if(word.codes, word.codes + n, [](char16_t code) { return IsAmong(u"sS", code); });
    if (s > 0) pattern = kLower;
    digits -= static_cast<int>(s);
  }
  WordShape best{pattern, 0, pattern == kLower ? lower : pattern == kUpper ? upper : digits};
  // lower counts the first character if it can be small, but this pattern wants a capital there. A
  // capital shape adds 1, one of both cases is counted already, and others cost 1: a capital shape
  // before four small ones scores 4 + 1 = 5.
  const int start = types[0] == kUpperShape ? 1 : types[0] == kBothCases ? 0 : -1;
  for (const WordShape& shape : {
           FindSplit(kLowerDigits, types, n, CanBeLower, CanBeDigit, false),
           WordShape{kCapitalised, 1, lower + start},
           FindSplit(kUpperDigits, types, n, CanBeUpper, CanBeDigit, false),
           FindSplit(kDigitsLower, types, n, CanBeDigit, CanBeLower, true),
           FindSplit(kDigitsUpper, types, n, CanBeDigit, CanBeUpper, true),
       }) {
    // The comparison is strict, so a pattern of two kinds must fit more characters than the
    // uniform one, and of equal ones the first listed stays.
    if (shape.score > best.score) best = shape;
  }
  return best;
}

char16_t Exchange(char16_t code, std::u16string_view from, std::u16string_view to) {
  // Pairs characters by position, so both strings need the same length; a code that isn't in from
  // stays as it is.
  const size_t i = from.find(code);
  return i == from.npos ? code : to[i];
}

void IntoLower(RunonWord& word, int from, int to) {
  for (char16_t* code = word.codes + from; code < word.codes + to; ++code) {
    *code =
        *code >= 0xc0 ? ToLower(*code) : Exchange(*code, u"12Z6BG7N89CDFHJKMOPSTUVWXY", u"lzzbbbnnqqcdfhjkmopsiuvwxy");
  }
}

void IntoUpper(RunonWord& word, int from, int to) {
  for (char16_t* code = word.codes + from; code < word.codes + to; ++code) {
    *code =
        *code >= 0xc0 ? ToUpper(*code) : Exchange(*code, u"1il2z6o7nabcfgshjkmptuvwxy", u"IIIZZOONNABCFSSHJKMPTUVWXY");
  }
}

void IntoDigit(RunonWord& word, int from, int to) {
  for (int i = from; i < to; ++i) {
    const bool is_one_stroke = word.strokes[i + 1] - word.strokes[i] == 1;
    // One written with more than one stroke stays a letter even among digits.
    if (IsAmong(u"Zz", word.codes[i]) && !is_one_stroke) continue;
    word.codes[i] = Exchange(word.codes[i], u"LlOoSsZzaegqbn", u"11005522999967");
  }
}

// --- Heights --------------------------------------------------------------------------------------------------------

class CaseCorrector {
 public:
  CaseCorrector(const tagKAVRC& rc, const SpanReader& reader, RunonWord& word)
      : rc_(rc), reader_(reader), word_(word) {}

  // Judges the characters from to to - 1 by the writing lines that the others give, and some others, too.
  void ChangeCase(int from, int to) {
    int32_t top, base;
    // With no character outside the range there's no line to compare with, and the word stays as
    // it is.
    if (!GetLetterPosY(from, to, &top, &base)) return;
    for (int i = 0; i < word_.length; ++i) {
      if (i >= from && i < to) {
        CorrectLetter(i, top, base);
      } else if (GetLetterPosY(i, i + 1, &top, &base)) {
        CorrectByHeight(i, base - top);
      }
    }
  }

  // In a word of capitals, a letter of a doubtful case tells whether all but the first are small.
  void ChangeCapitals() {
    const tagKAVRECT first = Box(0);
    const auto is_doubtful = [](char16_t code) { return IsAmong(u"kcpuvwxyCPUVWXYlozOZ012sS5", code); };
    const char16_t* begin = word_.codes;
    const char16_t* end = begin + word_.length;
    const char16_t* found = std::find_if(begin + 1, end, is_doubtful);
    if (found == end) return;
    const int32_t top = Box(static_cast<int>(found - begin)).nTop;
    // With a first letter from 0 to 100, the doubtful one must start below 40 for the rest to
    // become small.
    if (top <= first.nTop + 2 * first.Height() / 5) return;
    for (int i = 1; i < word_.length; ++i) {
      char16_t& code = word_.codes[i];
      if (IsUpperMode(code)) code = code == 'I' ? u'l' : ToLower(code);
    }
  }

 private:
  tagKAVRECT Box(int i) const { return reader_.Box(word_.strokes[i], word_.strokes[i + 1]); }

  // The heights of capitals and of the line, as all characters but from to to - 1 suggest. False if there are none.
  bool GetLetterPosY(int from, int to, int32_t* top, int32_t* base) const {
    int count = 0;
    int32_t tops = 0;
    int32_t bases = 0;
    for (int i = 0; i < word_.length; ++i) {
      if (i >= from && i < to) continue;
      const tagKAVRECT box = Box(i);
      const int32_t height = box.Height();
      const char16_t code = word_.codes[i];
      ++count;
      tops += box.nTop;
      bases += box.nBottom;
      if (IsNumericMode(code) || IsUpperAlpha(code) || IsAmong(u"dbhflk", code)) continue;
      // Shifts the box's edges to where a capital's would be: a 'p' from 50 to 150 gives about 0
      // and 100. A letter with neither ascender nor descender has its own height added above it.
      if (IsAmong(u"pgyq", code)) {
        tops -= height / 2;
        bases += height / 2 - height;
      } else if (IsAmong(u"ti", code)) {
        tops -= height / 3;
      } else if (code == 'j') {
        tops -= height / 5;
        bases -= 2 * height / 5;
      } else {
        tops -= height;
      }
    }
    if (count == 0) return false;
    *top = tops / count;
    *base = bases / count;
    return true;
  }

  void CorrectLetter(int i, int32_t top, int32_t base) {
    const tagKAVRECT box = Box(i);
    const int32_t height = box.Height();
    const int32_t line = base - top;
    char16_t& code = word_.codes[i];
    const char16_t before = code;
    // A capital can come out of this only at the start of the word, a small letter anywhere in the
    // range. With a line of 100, a height of 62 is small (496 against 500) and 63 isn't.
    if (i == 0 && height > line) {
      if (IsAmong(u"ocuswvzxman", code)) code = ToUpper(code);
    } else if (8 * height < 5 * line) {
      code = Exchange(code, u"OCUSWVZXMANL2", u"ocuswvzxmancz");
    }
    if (i > 0) return;
    if (before == 'k') {
      if (IsUpperK()) code = 'K';
    } else if (IsAmong(u"yp", before) && box.nTop < top) {
      code = ToUpper(before);
    }
  }

  // The arm begins as high as the stem.
  bool IsUpperK() const {
    // strokes[1] is the number of strokes of the first character, and without a second one there
    // is no arm to compare.
    if (word_.strokes[1] < 2) return false;
    const tagKAVRECT& stem = reader_.Box(0);
    return reader_.Box(1).nTop < stem.nTop + stem.Height() / 4;
  }

  void CorrectByHeight(int i, int32_t line) {
    const tagKAVRECT box = Box(i);
    const int32_t height = box.Height();
    char16_t& code = word_.codes[i];
    // For a line of 160, an 'h' below 90 becomes 'n', a 'j' from 90 to 119 becomes 'i', and an 'i'
    // above 320 becomes 'j'.
    if (16 * height < 9 * line) {
      if (code == 'h') code = 'n';
    } else if (16 * height < 12 * line) {
      if (code == 'j') code = 'i';
    } else if (height > 2 * line && code == 'i') {
      code = 'j';
    }
    if (height < line && code == u'ĺ' && kavIsValidEuroAlpha(rc_, u'í', true)) code = u'í';
    if (4 * height > 5 * line && code == u'í' && kavIsValidEuroAlpha(rc_, u'ĺ', true)) code = u'ĺ';
  }

  const tagKAVRC& rc_;
  const SpanReader& reader_;
  RunonWord& word_;
};

void CorrectSingle(const tagKAVRC& rc, const tagKAVRECT& box, char16_t& code) {
  const char16_t before = code;
  const tagKAVRECT area = GetSettingArea();
  if (HasSameShapeUpper(ToLower(code)) && (rc.nRecogMode & kLetterModes) == kLetterModes) {
    // A case that engine._nOrgRecMode doesn't include isn't introduced, whatever the size says.
    if (kavIsUpperSize(code, area, box, GetSizeRate())) {
      if (IsLowerMode(code) && (engine._nOrgRecMode & kUpperMode) != 0) code = ToUpper(code);
    } else if (IsUpperMode(code) && (engine._nOrgRecMode & kLowerMode) != 0) {
      code = ToLower(code);
    }
  }
  if ((rc.nRecogMode & kSymbolMode) == 0 || (rc.nRecogMode & kUrduMode) != 0) return;
  // Gets the code from before the change of case, and a sign found here replaces the letter.
  const char16_t sign = kavSymbolOfLocation(rc, before, box, area);
  if (sign != 0 && sign != kNoCode) code = sign;
}

}  // namespace

void RUNON_PostProcessing(const tagKAVRC& rc, const SpanReader& reader, RunonWord& word) {
  const int n = word.length;
  if (n == 1) return CorrectSingle(rc, reader.Box(0, word.strokes[1]), word.codes[0]);
  if (n == 0 || (rc.nRecogMode & kLetterModes) == 0) return;

  const auto [pattern, split, score] = GetPostPssInfo(word);
  const bool has_digits = (rc.nRecogMode & kDigitMode) != 0;
  const auto into_digit = [&](int from, int to) {
    // Without kDigitMode the digit part keeps its codes, but the split still limits which
    // characters are changed as letters.
    if (has_digits) IntoDigit(word, from, to);
  };
  CaseCorrector corrector(rc, reader, word);
  switch (pattern) {
    case kLower:
      IntoLower(word, 0, n);
      return corrector.ChangeCase(0, 1);
    case kUpper:
      IntoUpper(word, 0, n);
      return corrector.ChangeCapitals();
    case kDigits:
      return into_digit(0, n);
    case kCapitalised:
      IntoUpper(word, 0, 1);
      IntoLower(word, 1, n);
      corrector.ChangeCase(0, 1);
      if (n == 2) corrector.ChangeCase(1, 2);
      return;
    case kLowerDigits:
      IntoLower(word, 0, split);
      into_digit(split, n);
      // ChangeCase leaves the range it judges out of the line's heights, so the letters are
      // measured against the digits behind them.
      return corrector.ChangeCase(0, split);
    case kUpperDigits:
      IntoUpper(word, 0, split);
      into_digit(split, n);
      return corrector.ChangeCase(0, split);
    case kDigitsLower:
      into_digit(0, split);
      IntoLower(word, split, n);
      return corrector.ChangeCase(split, n);
    case kDigitsUpper:
      into_digit(0, split);
      IntoUpper(word, split, n);
      return corrector.ChangeCase(split, n);
  }
}

}  // namespace umber
