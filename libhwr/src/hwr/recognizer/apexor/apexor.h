#pragma once

#include <memory>

#include "apexor/engine_handler.h"
#include "hwr/recognizer/apexor/cellrules.h"
#include "hwr/recognizer/cellrecognizer.h"
#include "lm/resource.h"
#include "porting/utility/scorenormalizer.h"

namespace kavrin::hwr {

// The recognizer over the template-matching engine: each cell of a line is recognised as one character. Bengali,
// Hebrew, Hindi and extended gestures use it as it is; the other scripts derive from it, name their templates and put
// the scores right with what they know of their characters.
//
// A candidate's score is 5000 minus the engine's distance: higher is better.
class Apexor : public CellRecognizer {
 public:
  explicit Apexor(Context* context);
  ~Apexor() override;

  Apexor* Clone() const override { return new Apexor(context_); }

  // Makes the engine and gives it the templates of the context's languages. 1 when there are none, 5 without memory.
  Result Initialize() override;
  using CellRecognizer::Run;
  using Recognizer::Initialize;
  // One character, at most 10 candidates.
  Result Run(const Trace& trace, Candidates& out) override;
  // A line. A cell that the engine can't match gets an empty block.
  Result Run(const Trace& trace, FeatureMap& features, const Segmentation::CellMatrix& cells,
             BlockMatrix& blocks) override;

  // Adjusts the candidates of a cell by what the features say of its strokes.
  virtual Result PostProcess(FeatureMap&, const Segmentation::Cell&, Candidates&) { return kSuccess; }

 protected:
  // What the engine needs for one language of a request.
  struct Language {
    uint32_t bits = 0;         // SCRB::LanguageBit of the templates to take
    uint32_t type = 0;         // its character-type bits, besides those of the request's options
    bool use_options = true;   // whether the request's options choose character types
    bool use_letters = false;  // answer the language's own letters only
    bool any_letters = false;  // the language's letters aren't known, so the request can't be narrowed to letter sets
    // The cells of a line are scaled so that the dense rows of its ink are that high. Drawn letters prefer 200, as in
    // ink/, and people's 100.
    int32_t core_height = 150;
    lm::LanguageRange::Language templates[3] = {};  // model files, up to the first kNone
  };
  // A request may name languages that this adapter has nothing for: an empty record.
  virtual Language GetLanguage(const lm::LanguageRange& range) const;
  // Whether letters have accents, which some write before the letter. The templates have them behind it.
  virtual bool has_accents() const { return false; }
  // How many templates a cell of a line gets its candidates from. Several may be of one letter.
  virtual uint32_t nearest() const { return 15; }
  // Whether a line's cell is a stroke so small that it may be a dot, whatever its shape.
  virtual bool MayBeDot(const FeatureMap&, const Segmentation::Cell&) const { return false; }
  // What stands for the usual signs in a line: those that the path search leaves to times of day and the like, too.
  virtual std::u16string_view usual_signs() const { return u"?.,!@-:"; }

 private:
  // Goes without a missing file. False without memory.
  bool LoadTemplateData(lm::LanguageRange::Language language, SCRB::vector<SCRB::TemplateData>& blocks) const;
  SCRB::ResultCode SetUserData();
  SCRB::ResultCode SetInk(const Trace& trace, double scale);
  // Appends the engine's answers for one character.
  SCRB::ResultCode Recognize(const Trace& trace, double scale, Candidates& out);
  // Adds the answers for `character_`, another form of the same ink, which cost that share of their score.
  SCRB::ResultCode RecognizeAgain(double scale, double cost, Candidates& out);
  // Reads the character in `character_` once more with its first strokes written last, and adds what that tells.
  SCRB::ResultCode RecognizeWithMarksLast(uint32_t marks, double scale, Candidates& candidates);
  // Adds accented letters, of what the cell looks like without its marks.
  SCRB::ResultCode RecognizeWithoutMarks(const Segmentation::Cell& cell, const Marks& marks, double scale,
                                         Candidates& candidates);
  // Adds what the cell looks like without a stroke that only mends another, which no template has.
  SCRB::ResultCode RecognizeUnpatched(const Segmentation::Cell& cell, double scale, Candidates& out);

  LinearScoreNormalizer<int> normalizer_;
  std::unique_ptr<SCRB::EngineHandler> engine_;
  int32_t core_height_ = 0;          // the largest of the languages
  bool has_marked_letters_ = false;  // whether the languages have any
  Trace character_;                  // scratch space, to allocate it once
};

}  // namespace kavrin::hwr
