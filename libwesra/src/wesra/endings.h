#pragma once

#include <string_view>

#include "wesra/records.h"

// Verb forms. An ending is cut at every place where one can begin, and the stem gets back what the ending took from it:
// 갑니다 is 가 and ㅂ니다, 했다 is 하, 었 and 다, 흘러 is 흐르 and 어.
namespace kavrin::wesra {

// KWord::irrtype: how the stem was found. The lexicon must have the stem with the same irregular class; the later ones
// limit it by kind.
enum Irregular : uint8_t {
  kRegular = 0,
  kD = 1,         // 걷, 걸어
  kB = 2,         // 돕, 도와
  kL = 3,         // 흐르, 흘러
  kR = 4,         // 이르, 이르러
  kS = 5,         // 짓, 지어
  kU = 6,         // 푸, 퍼
  kH = 7,         // 파랗, 파래
  kLDropped = 8,  // 살, 사니
  kAnyClass = 17,
  kRegularOnly = 18,
  kVerbOnly = 19,
  kAdjectiveOnly = 20,
  kCopulaOnly = 21,
};

// Adds an analysis for each verb form that the word can be. Answers where the shortest regular ending begins, in
// syllables: as many as the word has for none, lowered for each pre-final ending.
int IsolateEndings(std::string_view text, ZelmWord* word, Work* work);

// Cuts 겠, 었, 시 from the stems of the analyses from `first` on and adds their irregular readings. Lowers *position as
// IsolateEndings says.
void IsolatePrefinalEndings(std::string_view text, int first, ZelmWord* word, int* position);

// Syllables that lose a final ㄷ or ㅅ in front of a vowel: 걷, 걸어; 짓, 지어. The argument is the form without it.
bool IsDIrregular(Syllable s);
bool IsSIrregular(Syllable s);

}  // namespace kavrin::wesra
