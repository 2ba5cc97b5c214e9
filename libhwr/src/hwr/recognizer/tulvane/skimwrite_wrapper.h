#pragma once

#include <span>

#include "hwr/recognizer/tulvane/engine_ink.h"
#include "line_engine/engine.h"

namespace kavrin::hwr {

// Chinese through the line engine, which prepares the ink itself and answers whole texts, best first, without scores.
// The engine reads some fifteen characters at a time, and a longer line in pieces.
class SkimwriteWrapper : public Recognizer {
 public:
  explicit SkimwriteWrapper(Context* context) : context_(context) {}

  SkimwriteWrapper* Clone() const override { return new SkimwriteWrapper(context_); }

  // Takes the Chinese model. 5 without memory, 1 when it is missing or damaged.
  Result Initialize() override;
  using Recognizer::Initialize;
  Result Run(const Ink& ink, Reading& reading) override { return Run(ink.written, reading.positions); }
  Result Run(const Trace& trace, MutableArray<Candidates>& lines);

 private:
  Result RunLine(const Trace& written, Candidates* texts);
  // Leaves out the signs that nobody wants. False without memory.
  bool AppendWanted(std::span<const uint16_t> codes, WideString* text) const;
  // Adds the text `before` with codes behind it, unless it is empty or there already. False without memory.
  bool AddText(const WideString& before, std::span<const uint16_t> codes, int32_t stroke_count,
               Candidates* texts) const;

  // The engine's range bits for the languages of the request; 0 is its default.
  uint32_t ConvertMode() const;

  Context* context_;
  line_engine::TVRecogContext engine_{};
  MutableArray<unsigned char> workspace_;
  EngineInk ink_;
};

}  // namespace kavrin::hwr
