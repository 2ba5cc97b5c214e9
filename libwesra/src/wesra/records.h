#pragma once

#include <atomic>
#include <cstdint>

#include "porting/memory.h"
#include "wesra/fixedstring.h"
#include "wesra/options.h"
#include "wesra/syllable.h"
#include "wesra/wordfile.h"
#include "wesra/wordmemory.h"

// The records that an analysis works on. A sentence has words, a word up to ten analyses and a ranking of them. Their
// text is Johab while the analysis runs and has the output code behind it.
namespace kavrin::wesra {

inline constexpr size_t kMaxSentence = 2047;  // bytes
inline constexpr size_t kMaxWord = 54;
inline constexpr int kMaxWords = 100;
inline constexpr int kMaxAnalyses = 10;

// Which morphemes an analysis has. Endings stand behind a verb, its suffix or an auxiliary verb.
enum Pattern : uint8_t {
  kNoPattern = 0,
  kNoun = 1,  // with or without a noun suffix, as in all noun patterns
  kNounParticle = 2,
  kNounEnding = 3,  // noun, verb suffix, ending
  kNounEndingParticle = 4,
  kNounParticleCopula = 6,  // noun, particle, copula, ending
  kVerb = 11,               // verb, ending
  kVerbParticle = 12,       // verb, ending, particle
  kVerbAuxiliary = 14,      // verb, ending, auxiliary verb, ending
  kVerbAuxiliaryParticle = 15,
  kModifier = 21,  // adverb, determiner or interjection
  kNounVerb = 31,  // noun, verb, ending
  kSymbol = 35,    // a lone symbol, particle or ending
};

// Where an analysis comes from.
enum Origin : uint8_t {
  kOrdinary = 0,
  kPreanalysed = 1,
  kAbbreviation = 2,
  kCompound = 3,
  kNameWithI = 4,
  kPrefix = 5,
  kVerbPrefix = 6,
  kNounVerbRepair = 7,
};

// Bits of KWord::pomi until the forms are put into shape; then it is an index of PrefinalEnding.
inline constexpr uint8_t kFuture = 1;      // 겠
inline constexpr uint8_t kDoublePast = 2;  // 었 behind another past
inline constexpr uint8_t kPast = 4;
inline constexpr uint8_t kHonorific = 8;  // 시

inline constexpr uint8_t kKnownWithoutCode = 10;  // dicinfo of a word that needs no lexicon
inline constexpr uint8_t kCompoundCode = 100;

// One analysis of a word. Strings have room for three bytes a syllable, which UTF-8 output needs.
struct KWord {
  int32_t score = 0;  // lower is better
  uint8_t pattern = kNoPattern;
  // Kind of the stem: N noun, Z unknown or modifier, V predicate, B adverb, D determiner, L interjection, j particle,
  // e ending, q sentence mark, Q other symbol, u kana.
  char tag = 0;
  char subtag = 0;  // refines it: $ and @ Latin, * mixed, O name with 이, ? guessed, N with particle, C compound ...
  uint8_t dicinfo = 0;  // code of the lexicon (CodeLetters), 0 for a stem that it doesn't have
  uint8_t nsfx = 0;     // NounSuffix
  uint8_t vsfx = 0;     // VerbSuffix
  uint8_t pomi = 0;
  uint8_t irrtype = 0;    // how the verb is conjugated
  uint8_t joemtype = 0;   // form of the ending's beginning; 15 a dropped copula
  uint8_t variant = 0;    // form of the pre-final ending
  uint8_t xomi = 0;       // AuxiliaryEnding
  uint8_t aotype = 0;     // form of the 아/어 in front of an auxiliary verb
  uint8_t josatype = 0;   // form of the particle; 6 and 7 stand in front of the copula
  uint8_t josaclass = 0;  // 1 게 behind 네, 내, 제; 2 께; 3 한테
  uint8_t origin = kOrdinary;
  FixedString<81> stem;
  FixedString<42> josa;
  FixedString<30> eomi;
  FixedString<15> xverb;  // auxiliary verb; in kNounVerb the verb
};

enum WordStatus : char {
  kNotAnalysed = 0,
  kAnalysed = 'S',
  kFailedWord = 'F',  // guesses only
  kGuessed = 'W',     // a guess that holds together
};

struct ZelmWord {
  FixedString<kMaxWord> text;  // in the input code
  WordStatus status = kNotAnalysed;
  int count = 0;
  KWord analyses[kMaxAnalyses];
  // Indexes of analyses, best first. One may stand twice.
  int rankcount = 0;
  uint8_t rank[kMaxAnalyses + 1] = {};

  void Clear() {
    status = kNotAnalysed;
    count = 0;
    rankcount = 0;
  }
  // A new, empty analysis at the end; null when there are ten.
  KWord* Add() {
    if (count >= kMaxAnalyses) return nullptr;
    return &(analyses[count++] = KWord{});
  }
  // A copy of an analysis, to be read in another way: what the lexicon said stays behind. Null when there are ten.
  KWord* AddCopy(const KWord& from) {
    KWord* added = Add();
    if (added == nullptr) return nullptr;
    *added = from;
    added->score = 0;
    added->dicinfo = 0;
    added->origin = kOrdinary;
    added->xverb.Clear();
    return added;
  }
  // False when the ranking is full.
  bool Rank(int analysis) {
    if (rankcount >= static_cast<int>(sizeof(rank))) return false;
    rank[rankcount++] = static_cast<uint8_t>(analysis);
    return true;
  }
  KWord* best() { return rankcount > 0 ? &analyses[rank[0]] : nullptr; }
  const KWord* best() const { return rankcount > 0 ? &analyses[rank[0]] : nullptr; }
};

struct ZelmOut {
  FixedString<kMaxSentence> sentence;
  char type = 'T';  // D statement, Q question, I exclamation, T anything else
  int count = 0;
  ZelmWord words[kMaxWords];
};

// What an analyser owns: everything that its steps change. They pass it along.
struct Work : BuiltinBase {
  Options options;
  ZelmOut out;
  WordMemory memory;
  WordFile frequent_words;  // consulted with Options::use_frequent_words
  WordFile stop_words;      // with Options::use_stop_words
  std::atomic<int> owners{1};

  // A new analysis of a word, or null with kTooManyAnalyses.
  KWord* Add(ZelmWord* word, std::string_view text) {
    KWord* added = word->Add();
    if (added == nullptr) options.Fail(kTooManyAnalyses, text);
    return added;
  }
};

}  // namespace kavrin::wesra
