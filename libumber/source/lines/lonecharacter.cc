#include "umber/lonecharacter.h"

#include <algorithm>
#include <iterator>

#include "common/charclass.h"

namespace umber {
namespace {

// Words that usually have I before them. Most others behind an upright stroke are things that are counted.
constexpr std::u16string_view kBehindI[] = {
    u"agree",   u"also",   u"always",   u"am",    u"ask",     u"asked",      u"ate",    u"believe", u"bought", u"bring",
    u"buy",     u"call",   u"called",   u"came",  u"can",     u"cannot",     u"come",   u"could",   u"did",    u"do",
    u"eat",     u"feel",   u"felt",     u"find",  u"forgot",  u"found",      u"gave",   u"get",     u"give",   u"go",
    u"got",     u"guess",  u"had",      u"hate",  u"have",    u"hear",       u"heard",  u"hope",    u"just",   u"keep",
    u"knew",    u"know",   u"learn",    u"leave", u"left",    u"like",       u"liked",  u"live",    u"lived",  u"lost",
    u"love",    u"loved",  u"made",     u"make",  u"may",     u"mean",       u"meet",   u"met",     u"might",  u"miss",
    u"must",    u"need",   u"never",    u"often", u"only",    u"play",       u"prefer", u"promise", u"put",    u"ran",
    u"read",    u"really", u"remember", u"said",  u"saw",     u"say",        u"see",    u"send",    u"sent",   u"shall",
    u"should",  u"speak",  u"still",    u"study", u"suppose", u"take",       u"talk",   u"tell",    u"thank",  u"think",
    u"thought", u"told",   u"took",     u"tried", u"try",     u"understand", u"use",    u"used",    u"wait",   u"walk",
    u"want",    u"wanted", u"was",      u"watch", u"well",    u"went",       u"will",   u"wish",    u"wonder", u"work",
    u"worked",  u"would",  u"write",    u"wrote",
};
// Words that have I behind them, whatever follows.
constexpr std::u16string_view kBeforeI[] = {
    u"Am",  u"Can", u"Could", u"Did",   u"Do",     u"May",   u"Shall", u"Should", u"am",   u"can",   u"could",
    u"did", u"do",  u"may",   u"shall", u"should", u"would", u"when",  u"what",   u"that", u"since", u"because"};

template <size_t kCount>
bool Has(const std::u16string_view (&words)[kCount], std::u16string_view word) {
  // Compares exactly, so upper and lower case count: "Can" is found only where the table lists it
  // in that form.
  return std::find(std::begin(words), std::end(words), word) != std::end(words);
}

// A letter that is no word: "a b s" and "S M L" are lists.
bool IsLetter(std::u16string_view word) {
  // A and a are words, and the others are ways to read the word I, so none of them makes a list.
  // Digits don't either.
  constexpr std::u16string_view kWords = u"AIa1l|";
  return word.size() == 1 && !IsNumericMode(word[0]) && kWords.find(word[0]) == kWords.npos;
}

}  // namespace

char16_t ReadLoneCharacter(std::u16string_view before, char16_t code, std::u16string_view after) {
  if (before.empty() && after.empty()) return code;
  constexpr std::u16string_view kStems = u"Il1|";
  if (kStems.find(code) == kStems.npos) {
    constexpr std::u16string_view kLetters = u"SsZzq";
    const size_t i = kLetters.find(code);
    // The index joins the two strings, so they must keep the same order and length: S and s give
    // 5, Z and z give 2, q gives 9. Behind "b" an s stays an s.
    return i == kLetters.npos || IsLetter(before) || IsLetter(after) ? code : u"55229"[i];
  }
  const bool is_beside_number =
      (!before.empty() && IsNumericMode(before.back())) || (!after.empty() && IsNumericMode(after[0]));
  // The word behind is asked first and outweighs a number: "5 1 am" gives I. The word in front
  // counts only with no number beside the stroke, so "do l 5" gives 1.
  if (Has(kBehindI, after)) return 'I';
  return !is_beside_number && Has(kBeforeI, before) ? u'I' : u'1';
}

}  // namespace umber
