#pragma once

#include <optional>

#include "hwr/optimalpath/basicoptimalpath.h"
#include "hwr/optimalpath/koreanestimators.h"
#include "hwr/optimalpath/texttree.h"

namespace kavrin::hwr {

// Path search for Korean. Words are set apart where the writer left a wide gap, and within longer runs where the
// analyser sees a word's end. Words that aren't written like Korean ones halve the score of their text, doubtful ones
// take a share of what the last candidate brought.
class KoreanOptimalPath : public BasicOptimalPath {
 public:
  // The analyser that is registered when the path is initialised must stay until it is destroyed. Without one no spaces
  // are set within a run.
  KoreanOptimalPath(Context* context, const ma::MorphologyAnalyzerManager* analyzers)
      : BasicOptimalPath(context), analyzers_(analyzers) {}

  KoreanOptimalPath* Clone() const override { return new KoreanOptimalPath(context_, analyzers_); }
  // Word sets that aren't there are only logged; their words are doubtful then.
  Result Initialize() override;
  Result ReadWords(const Recognizer::BlockMatrix& matrix, MutableArray<Recognizer::Candidates>& words) override;

 protected:
  // Of a hundred lines that are read right, one needs more. Where letters and signs look like parts of syllables,
  // others would go on to look for a second.
  uint32_t max_followed(uint32_t) const override { return max_followed_; }
  void BeginLine() override {
    verdicts_.Clear();
    word_verdicts_.Clear();
    words_ = TextTree();
  }
  SpaceType SpaceSplit(const Recognizer::Block& previous, const Recognizer::Block& next) override;
  bool IsSpaceSplit(SpaceType type, std::u16string_view word) override;
  int32_t ComputeScore(bool complete, Segment* segment, int32_t candidate_score) override;
  std::optional<int32_t> BoundScore(const Segment& segment, int32_t candidate_score) const override {
    return MeanScore(segment, candidate_score);
  }

 private:
  static constexpr uint32_t kMaxFollowed = 1500;
  // For each part of a run that is too long for one: such runs are rarely text, and have many parts.
  static constexpr uint32_t kMaxFollowedInRun = 400;
  // Texts whose verdicts are remembered; a line rarely has more.
  static constexpr size_t kMaxRemembered = 1 << 18;

  // What the checks say of a text.
  struct Verdict {
    double penalty = 0.0;  // share of the last candidate's score
    uint8_t refused = 0;   // words that halve the score
    bool failed = false;
    bool known = false;
  };

  Verdict Check(bool complete, std::u16string_view text);
  Verdict CheckWord(bool complete, std::u16string_view word);
  static void Remember(size_t place, const Verdict& verdict, MutableArray<Verdict>* verdicts);
  Verdict Recall(bool complete, const Segment& segment);

  uint32_t max_followed_ = kMaxFollowed;
  const ma::MorphologyAnalyzerManager* analyzers_;
  ma::MorphologyAnalyzer* analyzer_ = nullptr;
  KoreanDictManager sets_;
  std::optional<EstimatorManager> estimators_;
  lm::SyntaxParserManager parser_;

  // Two for each text id, the second one for complete texts. Texts come up again and again in a search.
  MutableArray<Verdict> verdicts_;
  // The same of their words, which many texts share.
  TextTree words_;
  MutableArray<Verdict> word_verdicts_;
  WideString text_;
  WideString spaced_;
  WideString word_;
  WideString pattern_;
  WideString key_;
};

}  // namespace kavrin::hwr
