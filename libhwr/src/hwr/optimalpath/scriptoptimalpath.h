#pragma once

#include <memory>

#include "hwr/optimalpath/basicoptimalpath.h"
#include "lm/processors.h"
#include "lm/vocabmph.h"

namespace kavrin::hwr {

// Path search for scripts whose text is checked as it grows: a text that isn't written like a word of the language
// halves its score, and endings that the language's vocabulary lacks lower it. Words aren't split here, so a line is
// one segment.
class ScriptOptimalPath : public BasicOptimalPath {
 public:
  using BasicOptimalPath::BasicOptimalPath;

  // A vocabulary that isn't there only takes its check away. Always 0.
  Result Initialize() override;

 protected:
  virtual std::unique_ptr<lm::SyntaxParser> MakeParser(lm::LanguageRange::Language language) const = 0;
  // Whether a missing vocabulary is an error.
  virtual bool expects_vocabulary() const { return true; }

  void BeginLine() override;
  int32_t ComputeScore(bool complete, Segment* segment, int32_t candidate_score) override;

 private:
  // What the checks say of a text.
  struct Verdict {
    double factor = 1.0;   // 0.5 for a text that isn't written like a word
    double style = 0.0;    // share of the score that odd marks and numbers cost
    double missing = 0.0;  // share that endings missing from the vocabulary cost
  };
  // Texts come up again and again in a search: other strokes and candidates give the same text.
  struct Remembered {
    uint32_t hash;
    uint32_t begin;
    uint32_t size;
    Verdict verdict;
  };
  static constexpr uint32_t kFree = UINT32_MAX;

  Verdict Check(std::u16string_view text);
  double MissingWords(std::u16string_view text) const;
  const Verdict& Recall(std::u16string_view text);
  bool Rehash(uint32_t slots);

  lm::LanguageRange::Language language_ = lm::LanguageRange::kNone;
  std::unique_ptr<lm::SyntaxParser> parser_;
  lm::BasicVocabMph vocabulary_;

  MutableArray<Remembered> remembered_;
  WideString texts_;
  MutableArray<uint32_t> slots_;  // indexes into remembered_, found by hash
  Verdict last_;                  // the answer while there's no memory to remember it
  WideString text_;
  WideString parsed_;
};

class LatinOptimalPath : public ScriptOptimalPath {
 public:
  using ScriptOptimalPath::ScriptOptimalPath;
  LatinOptimalPath* Clone() const override { return new LatinOptimalPath(context_); }

 protected:
  std::unique_ptr<lm::SyntaxParser> MakeParser(lm::LanguageRange::Language language) const override;
  bool expects_vocabulary() const override { return false; }  // many Latin-script languages have none
};

class GreekOptimalPath : public ScriptOptimalPath {
 public:
  using ScriptOptimalPath::ScriptOptimalPath;
  GreekOptimalPath* Clone() const override { return new GreekOptimalPath(context_); }

 protected:
  std::unique_ptr<lm::SyntaxParser> MakeParser(lm::LanguageRange::Language language) const override;
};

class CyrillicOptimalPath : public ScriptOptimalPath {
 public:
  using ScriptOptimalPath::ScriptOptimalPath;
  CyrillicOptimalPath* Clone() const override { return new CyrillicOptimalPath(context_); }

 protected:
  std::unique_ptr<lm::SyntaxParser> MakeParser(lm::LanguageRange::Language language) const override;
};

}  // namespace kavrin::hwr
