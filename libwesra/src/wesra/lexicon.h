#pragma once

#include <cstdint>
#include <string_view>

#include "wesra/records.h"

// All words that the analyser knows. Texts are Johab unless a name says otherwise; nothing here allocates.
//
// A word's code tells its kinds: CodeLetters(code) is a string of letters, each with the irregular class behind it.
// Nouns have N, P (pronoun), U (dependent noun) and M (number); predicates T, I, J, S, C, W, K; modifiers B, D, L.
namespace kavrin::wesra {

std::string_view CodeLetters(uint8_t code);  // "" for codes above 100 too
bool HasLetter(uint8_t code, char letter);
uint8_t CodeOfLetters(std::string_view letters);  // 0 for none

// 0 for an unknown word. Nouns have up to eight syllables, predicate stems up to six.
uint8_t NounCode(std::string_view word);  // kCompoundCode for known compounds too
uint8_t PredicateCode(std::string_view stem);
uint8_t ModifierCode(std::string_view word);
// Looks for the stem among the nouns and sets dicinfo; a known compound gets the subtag C.
bool FindNoun(KWord* analysis);

// How a known compound noun is split: a digit for the syllables of each part, "0" for one that stays whole. Null for
// others.
const char* CompoundSplit(std::string_view word);
// Compounds that begin with Latin letters or digits, in KS C 5601. The digits count bytes.
const char* MixedCompoundSplit(std::string_view ksc_word);

// Adds the analysis of a word that is known as a whole.
bool AddPreanalysed(std::string_view text, ZelmWord* word);

// Whole particles (에서는) and endings (었습니다 without its pre-final 었: 습니다), in normal form.
bool IsParticle(std::string_view text);
bool IsEnding(std::string_view text);

// Frequency of a family name; 0 for other syllables.
int SurnameFrequency(Syllable s);

// How often a blank was seen around two neighbouring syllables, scaled to 93. `split` and `together` are never both 0.
struct SpacingPair {
  uint8_t before;
  uint8_t split;
  uint8_t after;
  uint8_t together;
};
// Takes syllables by SyllableIndex. False for a pair that wasn't seen.
bool FindSpacingPair(int first, int second, SpacingPair* pair);

// ---- Suffixes and endings by the indexes that analyses hold; empty for others.
std::u16string_view NounSuffix(int index);
std::u16string_view VerbSuffix(int index);
std::u16string_view AuxiliaryEnding(int index);
// The first 16 follow from the bits kFuture, kDoublePast, kPast and kHonorific, the others are forms of them. A digit
// in front marks a past that is fused into the stem: 0았 for the ㅆ of 갔.
std::u16string_view PrefinalEnding(int index);
// The first entry that begins with a syllable, and the entry that equals a text; 0 for none.
int NounSuffixIndex(Syllable s);
int VerbSuffixIndex(std::string_view suffix);

}  // namespace kavrin::wesra
