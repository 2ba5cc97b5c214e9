#include "lm/syntax/koreanjamo.h"

#include <algorithm>

namespace kavrin::lm {
namespace {

using View = std::u16string_view;

bool IsOneOf(char16_t unit, View set) { return set.find(unit) != View::npos; }

bool IsRepeatedLetter(View text) {
  return IsOneOf(text[0], u"ㄱㄳㄴㄹㅁㅂㅃㅅㅇㅉㅋㅌㅍㅎㅗㅜㅠㅡ") && text.find_first_not_of(text[0]) == View::npos;
}

bool IsRepeatedPair(View text) {
  if (text.size() % 2 != 0) return false;
  const auto is_pair = [first = text.substr(0, 2)](View pair) { return pair == first; };
  constexpr View kPairs[] = {u"ㄴㅁ", u"ㄷㅂ", u"ㅅㄱ", u"ㅇㄴ", u"ㅇㄹ", u"ㅇㅁ",
                             u"ㅈㄷ", u"ㅈㄹ", u"ㅈㅅ", u"ㅊㅋ", u"ㅋㄷ", u"ㅋㅌ"};
  return std::ranges::any_of(kPairs, is_pair) && text.substr(2) == text.substr(0, text.size() - 2);
}

bool IsAbbreviation(View text) {
  for (const View whole : {u"ㄱㅈㄹ", u"ㅇㅈㄹ", u"ㅁㄴㅇㄹ", u"ㅅㅂㄹㅁ", u"ㅅㅂㄻ", u"ㅆㅂㄹㅁ", u"ㅆㅂㄻ"}) {
    if (text == whole) return true;
  }
  for (size_t i = 0; i < text.size(); ++i) {
    if (!IsOneOf(text[i], i % 2 == 0 ? u"ㅅㅆ" : u"ㅂ")) return false;
  }
  return text.size() % 2 == 0;
}

// Faces of an eye, a mouth or one or two marks, and an eye.
bool IsFaces(View text) {
  while (!text.empty()) {
    const auto is = [text](size_t i, View set) { return i < text.size() && IsOneOf(text[i], set); };
    size_t mouth = 1;
    if (!is(1, u"ㅁㅂㅅㅇㅍㅡ")) {
      while (mouth <= 2 && is(mouth, u",.")) ++mouth;
      if (mouth == 1) return false;
      --mouth;
    }
    if (!IsEye(text[0]) || mouth + 1 >= text.size() || !IsEye(text[mouth + 1])) return false;
    text.remove_prefix(mouth + 2);
  }
  return true;
}

}  // namespace

bool IsEye(char16_t unit) { return IsOneOf(unit, u"@ㅅㅇㅋㅌㅍㅎㅜㅠㅡ"); }

bool IsJamoWord(View text) {
  if (text.empty()) return false;
  if (text.size() == 1 && IsOneOf(text[0], u"ㄲㄷㄸㄻㅀㅆㅈㅊㅏㅐㅑㅓㅔㅕㅛㅣ")) return true;
  return IsRepeatedLetter(text) || IsRepeatedPair(text) || IsAbbreviation(text) || IsFaces(text) ||
         (text.size() > 1 && IsEye(text[0]) && IsRepeatedLetter(text.substr(1)));
}

}  // namespace kavrin::lm
