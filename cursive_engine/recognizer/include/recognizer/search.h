// Reads a word: finds the letters whose prototypes make up its string of elements, led by a dictionary.
//
//   SearchSettings settings = SearchSettings::ForLanguage(lowlevel::kEnglish);
//   settings.main = dict;
//   for (const Answer& answer : Search(xrdata, rc, settings)) ... answer.text, answer.score     the best first
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "dictionary/pzdict.h"
#include "lowlevel/types.h"
#include "recognizer/cutnet.h"
#include "recognizer/letternet.h"
#include "recognizer/prototypes.h"
#include "recognizer/triads.h"

namespace recognizer {

// Kinds of characters that answers may have outside the dictionary.
enum CharacterSet : uint16_t {
  kAlphabet = 0x01,
  kDigits = 0x02,
  kMathSymbols = 0x04,
  kLeadingPunctuation = 0x08,
  kTrailingPunctuation = 0x10,
  kOtherSymbols = 0x20,
};

// Where words come from.
enum Source : uint16_t {
  kVocabularies = 0x01,
  kCharacterSet = 0x02,
  kTriads = 0x04,           // rate strings of letters that no dictionary has
  kLexicalDatabase = 0x08,  // numbers, prices, times and dates
};

struct SearchSettings {
  // Everything that the language's texts have.
  static SearchSettings ForLanguage(int language);
  SearchSettings();
  // Leaves only these digits and these signs; null for no limit.
  void Restrict(const std::string* allowed_digits, const std::string* allowed_symbols);

  int language = lowlevel::kEnglish;
  uint16_t sources = kVocabularies | kCharacterSet | kTriads | kLexicalDatabase;
  uint16_t character_sets = 0x3F;
  bool capitals = true;     // also where the dictionary has small letters
  bool upper_case = false;  // answers are turned into capitals
  bool one_letter = false;  // the whole string is one
  bool apart = false;       // letters end only at breaks
  bool look_alikes = true;  // an upright stroke is offered as a digit, a letter and a bar
  int beam_width = 200;     // partial answers kept at each place, at most 256
  int beam_delta = 100;     // how far they may be behind the best
  int min_score = 100;      // of 1000 and more for a perfect match
  int score_window = 300;   // how far answers may be behind the first
  int max_answers = 5;
  std::string alphabet, digits, math_symbols, leading_punctuation, trailing_punctuation, other_symbols;

  const Prototypes* prototypes = &Prototypes::BuiltIn();
  // Not owned; null for none.
  const dictionary::PzDict* main = nullptr;
  const dictionary::PzDict* user = nullptr;
  const dictionary::PzDict* prefixes;
  const dictionary::PzDict* suffixes;
  const Triads* triads = nullptr;
  // Null for none.
  const LetterNet* net = &LetterNet::BuiltIn();
  const CutNet* cut_net = &CutNet::BuiltIn();

  // Where an apostrophe stands that isn't in the string, as the trace has x: only answers with it are looked for.
  std::optional<int> apostrophe;

  // Asked now and then; once it answers true, the search ends with nothing. Null for none.
  using Stop = std::function<bool()>;
  const Stop* stop = nullptr;
  bool stopped() const { return stop != nullptr && (*stop)(); }
};

struct Answer {
  struct Part {
    uint8_t variant;  // of the letter's prototypes; kRaised when the letter became a capital afterwards
    int first;        // the letter's elements
    int count;
    int weight;
  };
  std::string text;
  int score = 0;            // 0 to 100
  std::vector<Part> parts;  // one for each character
};
inline constexpr uint8_t kRaised = 15;

// Takes what low_level has written. Empty when nothing fits.
std::vector<Answer> Search(const lowlevel::xrdata_type& xrdata, const lowlevel::rc_type& rc,
                           const SearchSettings& settings);

}  // namespace recognizer
