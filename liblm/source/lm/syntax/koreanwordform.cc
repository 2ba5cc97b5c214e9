/*
 * Checks a Korean word and writes its dictionary form in one pass. Syllables are copied, while
 * runs of letters, numbers and words of single letters become a digit or, with tags, a tag or
 * nothing. Scanner::Run looks at the next unit and hands over to the method for its kind; these
 * eat from the front of rest_, write to out_ and note in last_ what came before, on which the next
 * step depends. NormaliseKoreanWord then adds the flags to the caller's.
 */
#include "lm/syntax/koreanwordform.h"

#include <algorithm>

#include "lm/syntax/koreancharacters.h"
#include "lm/syntax/koreanjamo.h"
#include "lm/syntax/koreansyntaxparser.h"
#include "lm/syntax/latinsyntaxparser.h"

namespace kavrin::lm {
namespace {

using View = std::u16string_view;

bool IsOneOf(WideChar c, View set) { return set.find(c) != View::npos; }

// The word is a row of runs, each of one script, with marks in between.
class Scanner {
 public:
  Scanner(View word, bool tags, WideString* out) : rest_(word), tags_(tags), out_(*out) {}

  bool Run() {
    if (rest_.empty()) return false;
    // Comes first, for a face such as "@.@" would fail as a row of runs.
    if (IsJamoWord(rest_)) {
      Put(u"<jaso>", u"3");
      flags |= KoreanWordFlags::kOnlyJamo;
      return true;
    }
    if (!IsSyllable(next()) && !IsLetter(next()) && !IsDigit(next()) && !TakeLeadingMark()) return false;
    bool negated = false;
    while (!rest_.empty() && !negated) {
      if (IsSyllable(next())) {
        // Behind letters only if they begin the word.
        if (last_ == kLatin && has_hangul_) return false;
        while (!rest_.empty() && IsSyllable(next())) out_.PushBack(Take());
        has_hangul_ = true;
        last_ = kHangul;
      } else if (IsLetter(next())) {
        // "PC방PC" is refused: letters go right behind Hangul only if there were none before.
        if (last_ == kHangul && has_latin_) return false;
        if (!TakeLetters(&negated)) return false;
      } else if (IsDigit(next())) {
        TakeNumber();
      } else if (!TakeMark()) {
        return false;
      }
    }
    if (!rest_.empty()) return false;
    // Digits don't count here: "PC3" is only Latin and also has a number.
    if (has_latin_ && !has_hangul_) flags = (flags & ~KoreanWordFlags::kLatin) | KoreanWordFlags::kOnlyLatin;
    if (only_number_) flags = (flags & ~WordFlags::kNumber) | WordFlags::kOnlyNumber;
    return true;
  }

  int32_t flags = 0;
  bool closes_quotation = false;

 private:
  enum Last { kNothing, kHangul, kLatin, kNumber };

  WideChar next() const { return rest_.front(); }
  WideChar Take() {
    const WideChar unit = rest_.front();
    rest_.remove_prefix(1);
    return unit;
  }
  void Put(View tag, View digit) { out_.Append(tags_ ? tag : digit); }
  void PutLatin() {
    // With tags, letters leave no trace in the text: "PC방" becomes "방", without tags "4방".
    Put(u"", u"4");
    flags |= KoreanWordFlags::kLatin;
  }

  bool TakeLeadingMark() {
    const WideChar mark = Take();
    const bool sign = IsOneOf(mark, u"#$%+-");
    const bool quote = IsOneOf(mark, u"\"'");
    if (!sign && !quote && !IsOneOf(mark, u"!&*=?\\@(),./:;<>[]^_{}~`")) return false;
    if (rest_.empty()) {
      flags |= WordFlags::kOnlyPunctuation;
      return true;
    }
    flags |= WordFlags::kPunctuation | (quote ? WordFlags::kOpenQuotation : 0);
    // One leading mark at most, and before digits only a sign: "-3" passes, "!3" doesn't.
    return IsSyllable(next()) || IsLetter(next()) || (sign && IsDigit(next()));
  }

  bool TakeLetters(bool* negated) {
    const size_t size = std::find_if_not(rest_.begin(), rest_.end(), IsLetter) - rest_.begin();
    View letters = rest_.substr(0, size);
    rest_.remove_prefix(size);
    PutLatin();
    const bool can_negate =
        std::ranges::any_of(std::initializer_list<View>{u"can", u"couldn", u"doesn", u"don", u"hasn", u"haven"},
                            [letters](View word) { return word == letters; });
    // Only at the end of the word; "can't" gives "44".
    if (can_negate && rest_ == u"'t") {
      rest_ = {};
      PutLatin();
      flags |= KoreanWordFlags::kNegation;
      *negated = true;
    }
    // "CDs"
    if (letters.size() > 2 && letters.back() == u's' && IsCapital(letters[1])) letters.remove_suffix(1);
    has_latin_ = true;
    last_ = kLatin;
    return std::ranges::all_of(letters, IsCapital) || std::ranges::all_of(letters.substr(1), IsSmall);
  }

  void TakeNumber() {
    only_number_ = last_ == kNothing;
    // A separator belongs to the number only with a digit behind it. In "3." it is left to
    // TakeMark, which takes no mark behind a number, and the word is refused.
    while (!rest_.empty() &&
           (IsDigit(next()) || (rest_.size() > 1 && IsOneOf(next(), u"*+,-./=~") && IsDigit(rest_[1])))) {
      Take();
    }
    Put(u"<num>", u"2");
    flags |= WordFlags::kNumber;
    only_number_ = only_number_ && rest_.empty();
    last_ = kNumber;
  }

  // A mark behind a run: it ends the word or joins the next run.
  bool TakeMark() {
    if (last_ == kNumber || last_ == kNothing) return false;
    const WideChar mark = Take();
    const bool quote = IsOneOf(mark, u"\"'");
    // "사과!!!" ends with one mark repeated; "사과!?" doesn't match and is refused.
    if (rest_.empty() || std::ranges::all_of(rest_, [mark](WideChar c) { return c == mark && IsOneOf(c, u"!?."); })) {
      rest_ = {};
      flags |= WordFlags::kPunctuation;
      closes_quotation = quote;
      return quote || IsOneOf(mark, u"!&*=?@\\#$%,.:;");
    }
    // A sign before digits sets no punctuation bit: "약-3.5" gives "약2" with the number's bit
    // alone.
    if (IsDigit(next())) return IsOneOf(mark, u"#$%+-");
    if (!IsLetter(next())) return false;
    flags |= WordFlags::kPunctuation;
    if (last_ == kLatin) {
      out_.PushBack(u' ');
      return IsOneOf(mark, u"&.@-'");
    }
    if (quote) flags |= WordFlags::kOpenQuotation;
    return quote || IsOneOf(mark, u"!&*=?@\\#$%+-");
  }

  View rest_;
  bool tags_;
  WideString& out_;
  Last last_ = kNothing;
  bool has_hangul_ = false;
  bool has_latin_ = false;
  bool only_number_ = false;
};

}  // namespace

bool NormaliseKoreanWord(View word, bool tags, WideString* out, int32_t* flags) {
  out->Clear();
  Scanner scanner(word, tags, out);
  const bool valid = scanner.Run();
  if (flags != nullptr) {
    *flags |= scanner.flags;
    // With quotation marks at both ends the bit is set and cleared again; with one at the end
    // alone it is set, unless the caller's bit was set already.
    if (scanner.closes_quotation) *flags ^= WordFlags::kOpenQuotation;
  }
  return valid;
}

}  // namespace kavrin::lm
