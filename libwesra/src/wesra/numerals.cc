/*
 * Reads numbers made of ASCII digits, Hangul digits and units, and uses them to classify a text,
 * to write it in digits or to close the blanks inside it. The work is done by Reader, whose Read
 * must run once before its results are asked for. It reads a Johab copy, while ConvertNumeral cuts
 * the KS C 5601 text at the same end(); this fits because a Hangul syllable takes two bytes in
 * both codes. JoinNumerals goes token by token and carries a number along while it ends with a
 * unit.
 */
#include "wesra/numerals.h"

#include <algorithm>
#include <charconv>

#include "wesra/tokenizer.h"

namespace kavrin::wesra {
namespace {

constexpr std::u16string_view kDigits = u"일이삼사오육칠팔구";
constexpr std::u16string_view kSmallUnits = u"십백천";
constexpr std::u16string_view kLargeUnits = u"만억조";

constexpr size_t kLongestToken = 30;
constexpr size_t kLongestNumeral = 49;

// The place in a set from 1; 0 for others.
int PlaceIn(std::u16string_view set, Syllable s) {
  for (size_t i = 0; i < set.size(); ++i) {
    if (Johab(set[i]) == s) return static_cast<int>(i) + 1;
  }
  return 0;
}
bool IsAsciiDigit(Syllable s) { return s >= '0' && s <= '9'; }

// A number at the beginning of a text, and its value.
class Reader {
 public:
  explicit Reader(std::string_view text) : text_(text) { KscToJohab(&text_); }

  void Read() {
    // Ranks count from 1, so 4 lets any unit come first. 십백 is refused because 백 (2) is not below
    // 십 (1). A large unit sets small back to 4, which lets 천 appear again in 3천만5천.
    int small = 4;  // units stand in falling order
    int large = 4;
    for (size_t at = 0; at < text_.size(); at += IsWide(SyllableAt(text_, at)) ? 2 : 1) {
      const Syllable s = SyllableAt(text_, at);
      // When the loop breaks at this character, the number ends in front of it.
      end_ = at;
      if (IsAsciiDigit(s)) {
        if (last_ == kWritten) return Refuse();
        ++ascii_digits;
        AddDigit(s - '0');
        last_ = kAscii;
      } else if (const int digit = PlaceIn(kDigits, s)) {
        // A Hangul digit may stand only at the start or behind a unit, so 삼사 and 3사 are refused.
        if (last_ != kUnit) return Refuse();
        ++written_digits;
        AddDigit(digit);
        last_ = kWritten;
      } else if (const int unit = PlaceIn(kSmallUnits, s)) {
        if (unit >= small) return Refuse();
        small = unit;
        constexpr uint64_t kValues[] = {10, 100, 1000};
        // A unit without digits counts once: 천 is 1000.
        Add(&group_, Multiply(last_ == kUnit ? 1 : digits_, kValues[unit - 1]));
        EndDigits(true);
      } else if (const int rank = PlaceIn(kLargeUnits, s)) {
        if (rank >= large) return Refuse();
        large = rank;
        small = 4;
        // In 3천5만, group_ holds 3000 and digits_ 5 at this point, so 만 multiplies 3005 and gives
        // 30050000.
        Add(&group_, digits_);
        constexpr uint64_t kValues[] = {10'000, 100'000'000, 1'000'000'000'000};
        // 만 alone is 10000, but in 0만 last_ is kAscii, so the group stays 0.
        Add(&value_, Multiply(group_ == 0 && last_ == kUnit ? 1 : group_, kValues[rank - 1]));
        group_ = 0;
        EndDigits(true);
      } else if (s != ',' || last_ != kAscii || !IsAsciiDigit(SyllableAt(text_, at + 1))) {
        // A comma gets past this test only between two ASCII digits. It changes neither digits_
        // nor last_, so 1,000 is read on as 1000.
        break;
      }
      end_ = at + (IsWide(s) ? 2 : 1);
    }
    // Digits with no unit behind them count as they are: 3억5 is 300000005.
    Add(&group_, digits_);
    Add(&value_, group_);
  }

  bool refused() const { return refused_; }
  bool fits() const { return fits_; }
  bool has_units() const { return has_units_; }
  uint64_t value() const { return value_; }
  size_t end() const { return end_; }  // bytes
  std::string_view johab() const { return text_; }

  int ascii_digits = 0;
  int written_digits = 0;

 private:
  enum Last { kUnit, kAscii, kWritten };

  void Refuse() {
    refused_ = true;
    end_ = 0;
  }
  // The builtin stands in front of fits_ so that the sum is still formed after an overflow. Once
  // false, fits_ stays false.
  void Add(uint64_t* sum, uint64_t value) { fits_ = !__builtin_add_overflow(*sum, value, sum) && fits_; }
  uint64_t Multiply(uint64_t a, uint64_t b) {
    uint64_t product = 0;
    fits_ = !__builtin_mul_overflow(a, b, &product) && fits_;
    return product;
  }
  void AddDigit(int digit) {
    digits_ = Multiply(digits_, 10);
    Add(&digits_, static_cast<uint64_t>(digit));
  }
  void EndDigits(bool unit) {
    digits_ = 0;
    last_ = kUnit;
    has_units_ = has_units_ || unit;
  }

  FixedString<kMaxSentence> text_;
  size_t end_ = 0;
  uint64_t value_ = 0;
  uint64_t group_ = 0;   // below the next large unit
  uint64_t digits_ = 0;  // in front of the next unit
  Last last_ = kUnit;
  bool has_units_ = false;
  bool refused_ = false;
  bool fits_ = true;
};

bool IsOtherWord(std::string_view two) {
  for (const std::u16string_view word : {u"일조", u"이조", u"사조", u"육조", u"구조", u"이만", u"오만", u"팔만",
                                         u"일천", u"이천", u"사천", u"구천", u"백사", u"천사", u"만사", u"조사"}) {
    if (Equals(two, word)) return true;
  }
  return false;
}

// Without a blank, find_first_of gives npos, and min turns that into the whole length.
size_t TokenLength(std::string_view text) { return std::min(text.find_first_of(" \t\r\n"), text.size()); }

}  // namespace

Numeral FindNumeral(std::string_view text) {
  Reader number(text);
  number.Read();
  const size_t end = number.end();
  if (number.refused() || end == 0) return Numeral::kNone;
  const std::string_view rest = number.johab().substr(end);
  // Comes before IsOtherWord, so 이만원 is a counted number although 이만 alone is none.
  if (StartsWith(rest, u"년") || StartsWith(rest, u"원") || StartsWith(rest, u"달러") || StartsWith(rest, u"미터")) {
    // 사원 and 이원 are taken for words, 오원 for an amount.
    const bool word = StartsWith(rest, u"원") && end == 2 && IsOneOf(First(number.johab()), u"일이삼사구");
    return word ? Numeral::kNone : Numeral::kCounted;
  }
  if (end == 4 && IsOtherWord(number.johab().substr(0, 4))) return Numeral::kNone;
  if (rest.empty()) return Numeral::kWhole;
  if (number.written_digits >= 2 || end > 3) return Numeral::kFollowed;
  // end exceeds the count of ASCII digits once a unit or comma was read: 3만명 has end 3 and one
  // digit and is kFollowed, 3개 has end 1 and is kNone.
  return number.ascii_digits > 0 && end > static_cast<size_t>(number.ascii_digits) ? Numeral::kFollowed
                                                                                   : Numeral::kNone;
}

// FindNumeral is not asked here, so 사람 becomes 4람; a caller that wants words left alone must ask
// it first. The text must not be a view of *out, which is cleared before the rest is copied.
bool ConvertNumeral(std::string_view text, FixedString<kMaxSentence>* out) {
  Reader number(text);
  number.Read();
  out->Assign(text);
  if (number.refused() || number.end() == 0 || !number.fits()) return false;
  out->Clear();
  if (number.has_units()) {
    // The largest 64-bit value, 18446744073709551615, fills all 20 places; to_chars writes no
    // terminator.
    char digits[20];
    const auto end = std::to_chars(digits, digits + sizeof(digits), number.value()).ptr;
    out->Append({digits, static_cast<size_t>(end - digits)});
  } else {
    // With the zeros in front.
    const std::string_view johab = number.johab().substr(0, number.end());
    for (size_t at = 0; at < johab.size(); at += johab[at] < 0 ? 2 : 1) {
      const Syllable s = SyllableAt(johab, at);
      if (s == ',') continue;
      const char digit = static_cast<char>(IsAsciiDigit(s) ? s : '0' + PlaceIn(kDigits, s));
      out->Append({&digit, 1});
    }
  }
  out->Append(text.substr(number.end()));
  return true;
}

void JoinNumerals(std::string_view text, FixedString<kMaxSentence>* out) {
  out->Clear();
  FixedString<kLongestToken> before;  // the last token, when the next one may belong to it
  while (!text.empty()) {
    const size_t length = TokenLength(text);
    const std::string_view token = text.substr(0, length);
    // Punctuation other than a comma ends the part that is tried behind the earlier token.
    const size_t number =
        std::find_if(token.begin(), token.end(), [](char c) { return IsPunctuation(c) && c != ','; }) - token.begin();
    FixedString<kLongestToken + kLongestNumeral> joined(before);
    joined.Append(token.substr(0, number));
    // 5천원 joins 3만. 5천 doesn't join 3천, as 3천5천 is refused, and 3개 doesn't join 조, being kNone by
    // itself.
    const bool joins = !before.empty() && joined.size() <= kLongestNumeral && FindNumeral(token) != Numeral::kNone &&
                       FindNumeral(joined) != Numeral::kNone;
    if (joins) {
      // The blanks were copied before this token was known and are taken back now.
      while (out->size() > 0 && std::string_view(" \t\r\n").find(out->view().back()) != std::string_view::npos) {
        out->Truncate(out->size() - 1);
      }
    }
    out->Append(token);
    // After a join the whole run is kept, so in 3억 2만 1천 the last token is tried behind 3억2만.
    // Otherwise a new run starts with this token.
    if (token.size() > kLongestToken || !joins) joined.Assign(token);
    FixedString<kMaxWord> johab(joined);
    KscToJohab(&johab);
    const Syllable last = Last(johab);
    const bool open =
        joined.size() <= kLongestToken && (PlaceIn(kSmallUnits, last) != 0 || PlaceIn(kLargeUnits, last) != 0);
    before.Assign(open ? joined.view() : "");
    text.remove_prefix(length);
    const size_t next = std::min(text.find_first_not_of(" \t\r\n"), text.size());
    out->Append(text.substr(0, next));
    text.remove_prefix(next);
  }
}

}  // namespace kavrin::wesra
