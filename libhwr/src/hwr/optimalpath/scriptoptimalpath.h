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

  // A vocabulary that isn't there only takes its check away. 5 without memory.
  Result Initialize() override;

 protected:
  virtual std::unique_ptr<lm::SyntaxParser> MakeParser(lm::LanguageRange::Language language) const = 0;
  // Whether a missing vocabulary is an error.
  virtual bool expects_vocabulary() const { return true; }

  // Whether the vocabulary has the end of a word, in small letters.
  virtual bool IsKnown(std::u16string_view ending) const;

  void BeginLine() override;
  int32_t ComputeScore(bool complete, Segment* segment, int32_t candidate_score) override;
  std::optional<int32_t> BoundScore(const Segment& segment, int32_t candidate_score) const override {
    return MeanScore(segment, candidate_score);
  }

 private:
  // What the checks say of a text.
  struct Verdict {
    double missing = 0.0;          // share of the score that endings missing from the vocabulary cost
    double unlisted = 0.0;         // share of words that the vocabulary has only the end of
    uint8_t oddities = 0;          // marks and numbers that cost a share each
    bool is_word_like = true;      // a text that isn't written like a word keeps half of its score
    bool begins_number = false;    // not word-like only because a digit must follow, as after "3."
    bool ends_number = false;      // the last sign of such a text can be a full stop or a comma
    bool has_stray_colon = false;  // a colon that isn't followed by a digit or doesn't follow one
    bool ends_with_colon = false;  // stray unless a digit follows
    bool known = false;
  };

  Verdict Check(std::u16string_view text);
  void CheckWords(std::u16string_view text, Verdict* verdict) const;
  Verdict Recall(const Segment& segment);

  bool only_times_ = false;  // have colons
  lm::LanguageRange::Language language_ = lm::LanguageRange::kNone;
  std::unique_ptr<lm::SyntaxParser> parser_;
  lm::BasicVocabMph vocabulary_;
  bool has_whole_words_ = false;  // the vocabulary tells words from their ends; a blank among its words says so

  // By text id: texts come up again and again in a search, as other strokes and candidates give the same text.
  MutableArray<Verdict> verdicts_;
  WideString text_;
  WideString parsed_;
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

// The vocabulary needn't have the words with their particles.
class HebrewOptimalPath : public ScriptOptimalPath {
 public:
  using ScriptOptimalPath::ScriptOptimalPath;
  HebrewOptimalPath* Clone() const override { return new HebrewOptimalPath(context_); }

 protected:
  std::unique_ptr<lm::SyntaxParser> MakeParser(lm::LanguageRange::Language language) const override;
  bool expects_vocabulary() const override { return false; }
  bool IsKnown(std::u16string_view ending) const override;
};

}  // namespace kavrin::hwr
