#pragma once

// The generated tables of the lexicon: sorted words, written with printable characters. A syllable takes two, its code
// of KS C 5601 without the top bits.
namespace kavrin::wesra {

// Words of one length, one behind the other. With `heads` they stand without their first syllable: for each syllable of
// KS C 5601 and one more, three digits to the base 64 (from '0') say where the words that begin with it start. Each
// word may have a character with its code behind it, '!' for 0.
struct WordTable {
  const char* heads;
  const char* words;
  int count;
};

inline constexpr int kLongestNoun = 8;
inline constexpr int kLongestPredicate = 6;
inline constexpr int kLongestModifier = 8;
inline constexpr int kLongestParticle = 12;
inline constexpr int kLongestEnding = 7;

// By length, from 0. Those with codes hold them lowered by the number in front of the first code of their kind.
extern const WordTable kNouns[kLongestNoun + 1];       // without codes: plain nouns
extern const WordTable kCodedNouns[kLongestNoun + 1];  // nouns of other kinds; they come first
extern const WordTable kPredicates[kLongestPredicate + 1];
extern const WordTable kModifiers[kLongestModifier + 1];
extern const WordTable kParticles[kLongestParticle + 1];  // without codes
extern const WordTable kEndings[kLongestEnding + 1];      // without codes

// For each reading of Hanja in KS C 5601, in order: its first character, as a place among the 4888, and the reading, as
// an offset from U+AC00.
struct HanjaReading {
  unsigned short first;
  unsigned short syllable;
};
extern const HanjaReading kHanjaReadings[];
extern const int kHanjaReadingCount;

}  // namespace kavrin::wesra
