/*
 * Mends characters of numbers in place, one for one, so the length of the text stays. Three passes
 * follow each other: a leading i or j before a comma and two digits, stems in runs that hold a
 * digit, and at last the signs between terms.
 */
#include "hwr/recognizer/number_text.h"

#include <algorithm>
#include <string_view>

namespace kavrin::hwr {

namespace {

constexpr std::u16string_view kStems = u"Il|丨";

bool IsDigit(char16_t c) { return c >= u'0' && c <= u'9'; }
bool IsLetter(char16_t c) { return (c >= u'A' && c <= u'Z') || (c >= u'a' && c <= u'z'); }
bool IsAmong(std::u16string_view codes, char16_t c) { return codes.find(c) != codes.npos; }

}  // namespace

void MendNumbers(std::span<char16_t> text, bool with_signs) {
  const auto at = [text](size_t i) { return i < text.size() ? text[i] : u'\0'; };
  // Comes first because a letter before a run would shield it: "i,20l" has to be "1,20l" before
  // the next pass makes it "1,201".
  for (size_t i = 0; i < text.size(); ++i) {
    // "1,200" with a serif or a dot of the pen.
    if (IsAmong(u"ij", text[i]) && at(i + 1) == u',' && IsDigit(at(i + 2)) && IsDigit(at(i + 3)) &&
        (i == 0 || !IsLetter(text[i - 1]))) {
      text[i] = u'1';
    }
  }
  const auto belongs = [](char16_t c) { return IsDigit(c) || IsAmong(kStems, c) || IsAmong(u",.:/+-", c); };
  for (size_t begin = 0; begin < text.size();) {
    size_t end = begin;
    while (belongs(at(end))) ++end;
    const std::span<char16_t> number = text.subspan(begin, end - begin);
    // A run that touches a letter is part of a name: "A4l" stays.
    const bool is_word = (begin > 0 && IsLetter(text[begin - 1])) || IsLetter(at(end));
    if (!is_word && std::any_of(number.begin(), number.end(), IsDigit)) {
      std::replace_if(
          number.begin(), number.end(), [](char16_t c) { return IsAmong(kStems, c); }, u'1');
    }
    // The character at `end` doesn't belong to a run, so it is skipped, which also moves on past
    // empty runs.
    begin = end + 1;
  }
  if (!with_signs) return;
  const auto is_term = [&](size_t i) { return IsDigit(at(i)) || IsLetter(at(i)); };
  for (size_t i = 1; i + 1 < text.size(); ++i) {
    const size_t sign = std::u16string_view(u"十二一").find(text[i]);
    if (sign != std::u16string_view::npos && is_term(i - 1) && is_term(i + 1)) text[i] = u"+=-"[sign];
  }
}

}  // namespace kavrin::hwr
