#pragma once

#include <string_view>

#include "porting/array.h"
#include "wesra/keywords.h"

// The words that tell what a text is about. Texts are KS C 5601.
namespace kavrin::wesra {

struct DocumentTerm {
  static constexpr int kMaxPositions = 20;

  FixedString<kMaxWord> text;
  char type = 0;  // that of Keyword
  int frequency = 1;
  int weight = 0;  // up to 1000
  int position_count = 1;
  uint16_t positions[kMaxPositions] = {};  // words from the beginning of the text, ascending

  bool AddPosition(uint16_t position);
};
using DocumentTerms = MutableArray<DocumentTerm>;

struct KeySentence {
  std::string_view text;  // part of the document
  int score = 0;          // higher is better
};

class TermExtractor {
 public:
  enum Order {
    kAsFound = 0,  // and equal terms stay apart
    kByText = 1,
    kByFrequency = 2,
    kByWeight = 3,
    kByPosition = 4,
  };

  // Work must outlive the extractor.
  explicit TermExtractor(Work* work) : work_(*work) {}

  // Lists of nouns that weigh more, and of ones that weigh less; empty unless they are loaded.
  WordFile domain_nouns;
  WordFile modifier_nouns;

  // The terms of a text. A positive count asks for so many of the heaviest, one from -9 to -1 for those that occur so
  // often, one below for so many percent; 0 for all. With `spaced`, positions are 100 times the number of the sentence
  // and the word in it. False without memory.
  bool Extract(std::string_view text, int count, Order order, bool spaced, DocumentTerms* terms);
  // The same for a text file; false when it can't be read, too.
  bool ExtractFile(const char* path, int count, Order order, bool spaced, DocumentTerms* terms);
  // The terms of a search query, whose weights say how much of it they are, in percent.
  bool ExtractQuery(std::string_view query, DocumentTerms* terms);
  // Every sentence with how much of the text's terms it has.
  bool ScoreSentences(std::string_view text, MutableArray<KeySentence>* sentences);

 private:
  bool AddSentence(std::string_view sentence, int base, bool query, DocumentTerms* terms);
  int BaseWeight(const Keyword& term, const Keyword* next, int length) const;
  void WeighQuery(std::span<const Keyword> stems, DocumentTerms* terms) const;

  Work& work_;
};

// Takes the next sentence off the front of a text.
std::string_view TakeSentence(std::string_view* text);

}  // namespace kavrin::wesra
