#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "wesra/fixedstring.h"

// Johab, the code in which the analyser thinks: a syllable is two bytes, high byte first, with five bits each for the
// initial consonant, the vowel and the final consonant. Rules read and change these fields. Rules in the source are
// written with Hangul: s == Johab(u'가'), IsOneOf(s, u"은는이가"), EndsWith(stem, u"에서").
namespace kavrin::wesra {

using Syllable = uint16_t;  // 0 stands for none

inline constexpr int kNoInitial = 1;
inline constexpr int kNoVowel = 2;
inline constexpr int kNoFinal = 1;

constexpr int Initial(Syllable s) { return s >> 10 & 31; }
constexpr int Vowel(Syllable s) { return s >> 5 & 31; }
constexpr int Final(Syllable s) { return s & 31; }
constexpr Syllable Compose(int initial, int vowel, int final) {
  return static_cast<Syllable>(0x8000 | initial << 10 | vowel << 5 | final);
}
constexpr Syllable WithInitial(Syllable s, int initial) { return Compose(initial, Vowel(s), Final(s)); }
constexpr Syllable WithVowel(Syllable s, int vowel) { return Compose(Initial(s), vowel, Final(s)); }
constexpr Syllable WithFinal(Syllable s, int final) { return Compose(Initial(s), Vowel(s), final); }
constexpr Syllable WithoutFinal(Syllable s) { return WithFinal(s, kNoFinal); }
constexpr bool HasFinal(Syllable s) { return Final(s) != kNoFinal; }
// Any two-byte code.
constexpr bool IsWide(Syllable s) { return s >= 0x8000; }
constexpr bool IsHangul(Syllable s) { return s >= 0x8861 && s <= 0xD3BD && Vowel(s) != kNoVowel; }

// By Unicode. Rules compare with written syllables all the time, and a look is cheaper than the divisions.
inline constexpr auto kJohabSyllables = [] {
  std::array<Syllable, 19 * 21 * 28> codes{};
  for (int place = 0; place < static_cast<int>(codes.size()); ++place) {
    const int vowel = place / 28 % 21;
    const int final = place % 28;
    codes[place] = Compose(place / 588 + 2, vowel + 3 + 2 * ((vowel + 1) / 6), final <= 16 ? final + 1 : final + 2);
  }
  return codes;
}();

// The code of a Hangul syllable, of a single consonant (as an initial without vowel) or of a single vowel; 0 for
// others.
constexpr Syllable Johab(char16_t unit) {
  constexpr std::u16string_view kConsonants = u"ㄱㄲㄴㄷㄸㄹㅁㅂㅃㅅㅆㅇㅈㅉㅊㅋㅌㅍㅎ";
  if (unit >= 0xAC00 && unit <= 0xD7A3) return kJohabSyllables[unit - 0xAC00];
  if (unit >= u'ㅏ' && unit <= u'ㅣ') {
    return Compose(kNoInitial, Vowel(kJohabSyllables[28 * (unit - u'ㅏ')]), kNoFinal);
  }
  const size_t consonant = kConsonants.find(unit);
  if (consonant == std::u16string_view::npos) return 0;
  return Compose(static_cast<int>(consonant) + 2, kNoVowel, kNoFinal);
}
// Field values of a letter, for comparisons: Vowel(s) == VowelOf(u'ㅏ'), Final(s) == FinalOf(u'ㄹ').
constexpr int InitialOf(char16_t letter) { return Initial(Johab(letter)); }
constexpr int VowelOf(char16_t letter) { return Vowel(Johab(letter)); }
constexpr int FinalOf(char16_t letter) {
  constexpr std::u16string_view kFinals = u"ㄱㄲㄳㄴㄵㄶㄷㄹㄺㄻㄼㄽㄾㄿㅀㅁㅂㅄㅅㅆㅇㅈㅊㅋㅌㅍㅎ";
  const int place = static_cast<int>(kFinals.find(letter)) + 1;
  return place <= 16 ? place + 1 : place + 2;
}

constexpr bool IsOneOf(Syllable s, std::u16string_view set) {
  for (const char16_t unit : set) {
    if (Johab(unit) == s) return true;
  }
  return false;
}

// ---- Johab text. Positions are bytes.

// The character that begins at a position: two bytes, or the ASCII code; 0 at the end.
constexpr Syllable SyllableAt(std::string_view text, size_t at) {
  if (at >= text.size()) return 0;
  const auto lead = static_cast<uint8_t>(text[at]);
  if (lead < 0x80) return lead;
  return at + 1 < text.size() ? static_cast<Syllable>(lead << 8 | static_cast<uint8_t>(text[at + 1])) : 0;
}
// Where the last character begins; 0 in an empty text.
constexpr size_t LastAt(std::string_view text) {
  size_t last = 0;
  for (size_t at = 0; at < text.size(); at += text[at] < 0 ? 2 : 1) last = at;
  return last;
}
constexpr Syllable First(std::string_view text) { return SyllableAt(text, 0); }
constexpr Syllable Last(std::string_view text) { return SyllableAt(text, LastAt(text)); }
// Every character has two bytes.
constexpr bool IsAllWide(std::string_view text) {
  for (size_t at = 0; at < text.size(); at += 2) {
    if (text[at] >= 0) return false;
  }
  return text.size() % 2 == 0;
}

constexpr bool StartsWith(std::string_view text, std::u16string_view hangul) {
  if (text.size() < hangul.size() * 2) return false;
  for (size_t i = 0; i < hangul.size(); ++i) {
    if (SyllableAt(text, 2 * i) != Johab(hangul[i])) return false;
  }
  return true;
}
constexpr bool Equals(std::string_view text, std::u16string_view hangul) {
  return text.size() == hangul.size() * 2 && StartsWith(text, hangul);
}
// For texts whose characters all have two bytes.
constexpr bool EndsWith(std::string_view text, std::u16string_view hangul) {
  return text.size() >= hangul.size() * 2 && StartsWith(text.substr(text.size() - hangul.size() * 2), hangul);
}

// A syllable as text, to append or compare.
struct SyllableText {
  constexpr SyllableText(Syllable s) : bytes{static_cast<char>(s >> 8), static_cast<char>(s)} {}
  constexpr operator std::string_view() const { return {bytes, 2}; }
  char bytes[2];
};

template <size_t kRoom>
bool Append(FixedString<kRoom>* text, std::u16string_view hangul) {
  for (const char16_t unit : hangul) {
    const char ascii = static_cast<char>(unit);
    if (!text->Append(unit < 0x80 ? std::string_view(&ascii, 1) : SyllableText(Johab(unit)))) return false;
  }
  return true;
}
template <size_t kRoom>
void Prepend(std::u16string_view hangul, FixedString<kRoom>* text) {
  const FixedString<kRoom> rest = *text;
  text->Clear();
  Append(text, hangul);
  text->Append(rest);
}
template <size_t kRoom>
void SetSyllable(FixedString<kRoom>* text, size_t at, Syllable s) {
  if (at + 2 > text->size()) return;
  text->data()[at] = static_cast<char>(s >> 8);
  text->data()[at + 1] = static_cast<char>(s);
}
template <size_t kRoom>
void SetLast(FixedString<kRoom>* text, Syllable s) {
  SetSyllable(text, LastAt(*text), s);
}

// ---- Other codes

// 0 to 2349 for the syllables of KS C 5601, in their order; -1 for everything else. Every table by syllable is indexed
// with it.
int SyllableIndex(Syllable s);

// In place; a character keeps its length. Symbols and letters keep their identity, Hanja become their reading (at the
// start of a word of several characters as the spelling rules have it: 女子 is 여자), codes of nothing become "??".
void KscToJohab(char* text, size_t size);
// Symbols and syllables; "??" for codes of nothing.
void JohabToKsc(char* text, size_t size);

// The Hanja of a text in KS C 5601 as they are read, one by one. Other characters stay.
void ReadHanja(char* ksc, size_t size);

template <size_t kRoom>
void KscToJohab(FixedString<kRoom>* text) {
  KscToJohab(text->data(), text->size());
}
template <size_t kRoom>
void JohabToKsc(FixedString<kRoom>* text) {
  JohabToKsc(text->data(), text->size());
}

}  // namespace kavrin::wesra
