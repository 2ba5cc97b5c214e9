#pragma once

#include <string_view>

#include "hwr/recognizer/cellrecognizer.h"
#include "hwr/recognizer/tulvane/engine_ink.h"
#include "line_engine/thai.h"
#include "porting/utility/scorenormalizer.h"

namespace kavrin::hwr {

// Thai through the line engine's recogniser of single characters: each cell of a line is recognised as one. Some
// characters are written in two strokes that are characters themselves, and marks depend on where they stand; that is
// put right here.
class ThaiWrapper : public CellRecognizer {
 public:
  explicit ThaiWrapper(Context* context);

  ThaiWrapper* Clone() const override { return new ThaiWrapper(context_); }

  // Takes the Thai model. 5 without memory, 1 when it is missing or damaged.
  Result Initialize() override;
  using CellRecognizer::Run;
  using Recognizer::Initialize;
  Result Run(const Trace& trace, FeatureMap& features, const Segmentation::CellMatrix& cells,
             BlockMatrix& blocks) override;

  // Weighs a cell's candidates by where its strokes lie to those before and to the line.
  virtual Result PostProcess(FeatureMap& features, const Segmentation::Cell& cell, Candidates& candidates);

 private:
  // The engine's range bits for the languages of the request.
  uint32_t ConvertMode() const;

  // One character: the engine's answers, then the checks.
  Result Recognize(const Trace& trace, Candidates& out);
  int32_t RunEngine(const Trace& trace);

  // Whether one of the engine's first `count` answers for a stroke alone is among these.
  bool ReadsAs(const Trace& stroke, int32_t count, std::u16string_view codes);
  // The score's factor for a character of two strokes that look like its parts, else 1.
  int32_t CheckTwoStrokes(const Trace& trace, char16_t code);
  // A dot may be read as a one.
  void CheckDot(const Trace& trace, Candidates& out) const;

  LinearScoreNormalizer<int> normalizer_;
  line_engine::CharacterModel model_{};
  line_engine::TVThaiParam param_{};
  line_engine::TVThaiResult results_[line_engine::kMaxThaiResults];
  MutableArray<line_engine::Candidate> workspace_;
  EngineInk ink_;
};

}  // namespace kavrin::hwr
