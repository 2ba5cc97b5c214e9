/*
 * Tells how a Korean word is built and cuts it into a pattern and a key. The longer Parse drops
 * one mark at the end, then chooses by the first unit: digits go to ParseNumber, contractions to
 * IsContraction, other words with letters or syllables to TypeOfMixedWord, and the rest must be
 * single letters or faces. Words that aren't Hangul alone then pass from TypeOfMixedWord to
 * Analyse, which needs an analyser from outside or one made by Initialize to find a key. The
 * shorter Parse hands the word to NormaliseKoreanWord and needs no analyser.
 */
#include "lm/syntax/koreansyntaxparser.h"

#include <algorithm>
#include <string_view>

#include "lm/syntax/koreancharacters.h"
#include "lm/syntax/koreanjamo.h"
#include "lm/syntax/koreanwordform.h"

namespace kavrin::lm {
namespace {

using View = std::u16string_view;

constexpr bool IsTrailingMark(WideChar c) { return View(u"!,.?").find(c) != View::npos; }

// Takes the units of a kind off the front.
template <typename Kind>
View Take(View* text, Kind kind) {
  const size_t size = std::find_if_not(text->begin(), text->end(), kind) - text->begin();
  const View taken = text->substr(0, size);
  text->remove_prefix(size);
  return taken;
}

bool TakeUnit(View* text, WideChar unit) {
  if (text->empty() || text->front() != unit) return false;
  text->remove_prefix(1);
  return true;
}

// "PC", "pc" or "Pc".
bool IsWordCased(View letters) {
  // The letters must not be empty, for substr(1) would throw. The second test passes over the
  // first letter; "pC" fails both.
  return std::ranges::all_of(letters, IsCapital) || std::ranges::all_of(letters.substr(1), IsSmall);
}

bool IsContraction(View word) {
  const size_t apostrophe = word.find(u'\'');
  if (apostrophe == View::npos) return false;
  const View letters = word.substr(0, apostrophe);
  const View ending = word.substr(apostrophe + 1);
  for (const View negated : {u"aren", u"can", u"couldn", u"doesn", u"don", u"hasn", u"haven", u"isn", u"won"}) {
    // The first letter may be a capital, so "Isn'" matches "isn": 'i' - 'a' + 'A' is 'I'.
    if (letters.size() == negated.size() && letters.substr(1) == negated.substr(1) &&
        (letters[0] == negated[0] || letters[0] == negated[0] - u'a' + u'A')) {
      // An unfinished ending passes too: "don'" has an empty one, with which "t" begins.
      return View(u"t").starts_with(ending);
    }
  }
  return ((letters == u"He" || letters == u"She") && View(u"s").starts_with(ending)) ||
         (letters == u"I" && View(u"m").starts_with(ending)) || (letters == u"You" && View(u"re").starts_with(ending));
}

struct Number {
  int32_t type = -1;       // kPlainNumber to kDecimal; -1 for none
  bool may_go_on = false;  // with another number right behind it
};

// The first separator behind the digits settles the kind. The text is left behind what was taken,
// even on failure.
Number TakeNumber(View* text) {
  const size_t digits = Take(text, IsDigit).size();
  if (digits == 0) return {};
  if (TakeUnit(text, u'%')) return {kPercentage, true};
  if (TakeUnit(text, u'/')) return {Take(text, IsDigit).empty() ? -1 : kFraction};
  if (TakeUnit(text, u'.')) return {Take(text, IsDigit).empty() ? -1 : kDecimal};
  // The time and telephone numbers: 12:30, 010-1234-5678.
  if (TakeUnit(text, u':')) {
    const size_t minutes = Take(text, IsDigit).size();
    return {minutes == 1 || minutes == 2 ? kOddNumber : -1};
  }
  if (!text->empty() && text->front() == u'-') {
    while (TakeUnit(text, u'-')) {
      const size_t group = Take(text, IsDigit).size();
      // Groups behind a hyphen have one to four digits; the first group, already taken, may be
      // longer.
      if (group == 0 || group > 4) return {};
    }
    return {kOddNumber};
  }
  if (!TakeUnit(text, u',')) return {kPlainNumber};
  const size_t group = Take(text, IsDigit).size();
  if (group == 0) return {};
  if (group != 3) return {kOddNumber};
  if (digits > 3) return {};
  int groups = 1;
  for (; TakeUnit(text, u','); ++groups) {
    // Takes just three digits after each further comma: of "1,234,5678" it takes "1,234,567" and
    // leaves the 8 to begin the next number.
    if (text->size() < 3 || !std::ranges::all_of(text->substr(0, 3), IsDigit)) return {};
    text->remove_prefix(3);
  }
  return {kGroupedNumber, groups > 1};
}

// In the order of the types.
constexpr WideChar kNumberLetters[] = u"AFPACD";

// Words that begin with a digit. `mark` is the mark behind them, or 0.
bool ParseNumber(View word, WideChar mark, WideString* pattern, WideString* key, int32_t* type) {
  View rest = word;
  Number number = TakeNumber(&rest);
  if (number.type < 0) return false;
  // Digits can be left over only behind a percentage or a number of several groups; elsewhere the
  // last run of digits is taken whole.
  if (rest.empty() || IsDigit(rest.front())) {
    // Numbers alone. Each one's key begins with the letter of the one before.
    View begin = word;
    while (true) {
      *key = WideString();
      // "12%3" first gives the key "12%" and the pattern "P", then the key "P3" and the pattern
      // "A".
      if (begin.data() != word.data()) key->Append(pattern->view());
      key->Append(begin.substr(0, begin.size() - rest.size()));
      (void)pattern->Assign(View(&kNumberLetters[number.type], 1));
      *type = number.type;
      if (rest.empty()) break;
      if (!number.may_go_on) return false;
      begin = rest;
      number = TakeNumber(&rest);
      if (number.type < 0) return false;
    }
    // A mark with which the number could go on doesn't end it.
    if (mark == u',') return number.type != kPlainNumber && number.type != kGroupedNumber;
    // "123." is refused, as it may become a decimal; "1,234." passes, since TakeNumber takes no
    // point behind groups.
    return mark != u'.' || number.type != kPlainNumber;
  }
  if (number.type == kPlainNumber && IsLetter(rest.front())) {
    const View letters = Take(&rest, IsLetter);
    if (!std::ranges::all_of(letters, IsCapital) && !std::ranges::all_of(letters, IsSmall)) return false;
    (void)key->Assign(word.substr(0, word.size() - rest.size()));
    (void)pattern->Assign(u"M");
    pattern->Append(Take(&rest, IsSyllable));
    *type = pattern->size() == 1 ? kMeasure : kMeasureHangul;
    return rest.empty();
  }
  // Numbers with Hangul behind each.
  (void)key->Assign(word.substr(0, word.size() - rest.size()));
  // For "3개5개" the first round gives "A개" with the key "3", the second "A개" with the key "A개5".
  while (true) {
    const View hangul = Take(&rest, IsSyllable);
    if (hangul.empty()) return false;
    (void)pattern->Assign(View(&kNumberLetters[number.type], 1));
    pattern->Append(hangul);
    *type = kNumberHangul + number.type;
    if (rest.empty()) return true;
    const View begin = rest;
    number = TakeNumber(&rest);
    if (number.type < 0) return false;
    *key = *pattern;
    key->Append(begin.substr(0, begin.size() - rest.size()));
  }
}

// The type of a word that begins with a letter or a syllable; -1 when it isn't written so.
int32_t TypeOfMixedWord(View word) {
  View rest = word;
  if (IsLetter(word.front())) {
    if (!IsWordCased(Take(&rest, IsLetter))) return -1;
    const bool has_digits = !Take(&rest, IsDigit).empty();
    const bool has_hangul = !Take(&rest, IsSyllable).empty();
    if (!rest.empty()) return -1;
    // The types of Latin words lie in a row: "MP3를" has digits and Hangul and gets kLatin + 3.
    return kLatin + (has_digits ? 1 : 0) + (has_hangul ? 2 : 0);
  }
  Take(&rest, IsSyllable);
  if (rest.empty()) return kHangul;
  if (!Take(&rest, IsDigit).empty()) {
    const bool has_hangul = !Take(&rest, IsSyllable).empty();
    if (!rest.empty()) return -1;
    return has_hangul ? kHangulNumberHangul : kHangulNumber;
  }
  const View letters = Take(&rest, IsLetter);
  if (letters.empty()) return -1;
  if (rest.empty()) return IsWordCased(letters) ? kHangulLatin : -1;
  // With a single syllable behind them the letters may be of any case: "비타민CdE를" passes, "비타민CdE"
  // doesn't.
  return rest.size() == 1 && IsSyllable(rest[0]) ? kHangulLatinHangul : -1;
}

}  // namespace

Result KoreanSyntaxParser::Initialize() {
  if (analyzer_ != nullptr || own_ != nullptr) return kSuccess;
  std::unique_ptr<ma::KoreanMorphologyAnalyzer> analyzer(new ma::KoreanMorphologyAnalyzer);
  const Result result = analyzer == nullptr ? KAVRIN_FAIL(kOutOfMemory) : analyzer->Initialize();
  if (result == kSuccess) {
    // Kept only when it is ready, so that a failed call can be made again.
    own_ = std::move(analyzer);
  } else {
    KAVRIN_LOG(kError, "Korean morphologyAnalyzer init fail..");
  }
  return result;
}

// The clone is given the same analyser from outside, which must outlive both, but gets its own
// copy of one made here. The caller owns the clone.
KoreanSyntaxParser* KoreanSyntaxParser::Clone() const {
  auto* clone = new KoreanSyntaxParser(language_, number_tag_, analyzer_);
  if (clone != nullptr && own_ != nullptr) clone->own_.reset(own_->Clone());
  return clone;
}

Result KoreanSyntaxParser::Parse(const WideString& word, WideString* out, bool* valid, int32_t* flags) {
  *valid = NormaliseKoreanWord(word, number_tag_, out, flags);
  return kSuccess;
}

// *type must come in as 0: marks and single letters only add bits, and an empty word leaves it
// alone. When *valid is false, the other results may be half written.
Result KoreanSyntaxParser::Parse(const WideString& word, WideString* pattern, WideString* key, bool* valid,
                                 int32_t* type) {
  pattern->Clear();
  key->Clear();
  View body = word;
  const WideChar mark = !body.empty() && IsTrailingMark(body.back()) ? body.back() : 0;
  if (mark != 0) body.remove_suffix(1);
  *valid = true;
  if (body.empty()) {
  } else if (IsDigit(body.front())) {
    *valid = ParseNumber(body, mark, pattern, key, type);
  } else if (IsLetter(body.front()) && IsContraction(body)) {
    (void)pattern->Assign(body.substr(0, body.find(u'\'')));
    *type = kContraction;
    *valid = mark == 0;
  } else if (IsLetter(body.front()) || IsSyllable(body.front())) {
    const int32_t found = TypeOfMixedWord(body);
    *valid = found >= 0;
    if (*valid) {
      *type = found;
      (void)pattern->Assign(body);
      if (found != kHangul) Analyse(pattern, key);
    }
  } else {
    // A face such as ㅋ.ㅋ could still come of a single letter and a mark.
    *valid = IsJamoWord(body) && !(body.size() == 1 && IsEye(body[0]) && (mark == u',' || mark == u'.'));
    if (*valid) *type |= kJamo;
  }
  if (*valid && mark != 0) *type |= kTrailingMark;
  return kSuccess;
}

// Takes the whole word in pattern and splits it: "PC방을" gives the key "PC방" and the pattern "N을".
void KoreanSyntaxParser::Analyse(WideString* pattern, WideString* key) {
  ma::MorphologyAnalyzer* analyzer = analyzer_ != nullptr ? analyzer_ : own_.get();
  WideString result;
  // Without a result the key is empty and the whole word stands behind the N, as in "N한글12자".
  if (analyzer != nullptr && analyzer->Analysis(*pattern, &result) != kSuccess) result.Clear();
  (void)key->Assign(ma::FirstMorpheme(result));
  WideString rest(u"N");
  // Cuts by length alone; the key isn't compared with the beginning of the word.
  if (key->size() < pattern->size()) rest.Append(pattern->view().substr(key->size()));
  *pattern = std::move(rest);
}

}  // namespace kavrin::lm
