#pragma once

#include "hwr/optimalpath/texttree.h"
#include "hwr/optimalpath/wordcase.h"
#include "hwr/recognizer/recognizer.h"

namespace kavrin::hwr {

// Reads a line part by part: only readings that have come equally far are compared, so that one with few wide letters
// doesn't crowd out one with many narrow ones. Where a gap may be a space or none, the words decide. Case doesn't count
// before a word is complete.
class BeamSearch {
 public:
  // What is known of a script's words. Costs are in units of the candidates' scores. All words come in small letters.
  class Language {
   public:
    static constexpr int32_t kRefused = INT32_MAX;  // for what is never written

    // Of the last letter, behind those before it.
    virtual int32_t LetterCost(std::u16string_view word) = 0;
    // Of the word as a whole, beyond what its letters cost.
    virtual int32_t WordCost(std::u16string_view word, bool is_alone) = 0;
    // Of a space between two characters, beyond what the words cost.
    virtual int32_t SpaceCost(WideChar before, WideChar next) const = 0;
    virtual bool IsName(std::u16string_view word) const = 0;
    // How odd a capital amid a sentence is, in percent.
    virtual int32_t CapitalOddity(std::u16string_view word) const = 0;
    virtual WideChar ToSmall(WideChar c) const = 0;
    virtual WideChar ToCapital(WideChar c) const = 0;

   protected:
    ~Language() = default;
  };

  // Readings kept for each part that they may have come to.
  static constexpr uint32_t kWidth = 40;

  // A gap of `space_width` is as likely a space as none; 0 for ink of one word.
  BeamSearch(const Recognizer::BlockMatrix& matrix, int32_t space_width, Language* language)
      : matrix_(matrix), space_width_(space_width), language_(*language) {}

  // Appends the readings of each word, the best first, each text once. 2, and an empty list, when no candidate covers
  // the first part, 5 without memory.
  Result Run(MutableArray<Recognizer::Candidates>* words);

 private:
  static constexpr uint32_t kNone = UINT32_MAX;
  static constexpr int32_t kUnknown = INT32_MIN;

  // The same texts come up again and again, from other strokes and candidates.
  struct Cost {
    int32_t letter = kUnknown;
    int32_t word = kUnknown;
  };

  // A reading of the parts up to `end`: its last letter, and the reading that this goes on from.
  struct Step {
    int64_t total;
    int64_t rank;  // total, and what the last word costs as it stands
    uint32_t parent;
    uint32_t text;
    uint32_t word;  // the part that the last word begins with
    uint32_t first;
    uint32_t end;
    int32_t weight;  // of all cells
    WideChar last;   // the last letter
    bool is_skipped;
  };
  // A cell's candidate in small letters.
  struct Option {
    uint32_t end;
    WideChar letter;
    int32_t cost;
  };
  struct Word {
    uint32_t first;
    uint32_t end;
  };

  bool ListOptions();
  bool ListAlphabet();
  bool ListOptionsOf(const Word& cell);
  // Finds the readings of some parts, the cheapest first. False without memory, as all below.
  bool Search(const Word& parts, bool may_split);
  bool Follow(uint32_t from, uint32_t first, const Word& parts, bool may_split);
  // What it costs to take a gap for none, or below 0 for a space: at its worst with twice and half the usual width.
  int64_t OddityOfGap(const Step& before, const Word& letter) const;
  // Adds a letter to the reading in text_.
  bool Add(Step step, const Option& option, bool is_last);
  void Keep(const Step& step);
  // Whether a reading with that total would be among the last of those that have come to `end`, or far behind.
  bool IsTooDear(int64_t total, uint32_t end);
  // What the last letter and the last word of the reading in text_ cost; kUnknown without memory.
  int32_t LetterCost(uint32_t text);
  int32_t WordCost(const Step& step, bool is_last);
  bool AppendWord(const Word& word, Recognizer::Candidates* out);
  bool ListLetters(const Step& last, const Word& word, WideString* small);

  std::span<Step> steps(uint32_t end) { return {&steps_[size_t{end} * kWidth], kept_[end]}; }

  const Recognizer::BlockMatrix& matrix_;
  const int32_t space_width_;
  Language& language_;
  bool follows_all_ = false;  // of the readings that end in the same letter only the best, but however dear it is
  bool is_one_word_ = true;   // unless the best reading of the line has several
  bool has_small_ = false;
  bool has_capitals_ = false;
  WideString alphabet_;  // the small letters of ASCII that any cell has
  MutableArray<Option> options_;
  MutableArray<uint32_t> first_option_;  // by the first part, and one more
  // Room for kWidth readings of each end; while they are found a heap, the worst in front.
  MutableArray<Step> steps_;
  MutableArray<uint32_t> kept_;  // by end
  MutableArray<int64_t> least_;  // the best rank, by end
  TextTree texts_;
  MutableArray<Cost> costs_;  // by text
  WideString text_;           // of the reading that is followed
  MutableArray<WordCase::Letter> letters_;
};

}  // namespace kavrin::hwr
