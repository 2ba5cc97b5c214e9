#pragma once

#include <span>

#include "hwr/recognizer/latin_words.h"
#include "hwr/recognizer/tulvane/line_ink.h"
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
  // A character of a line's best text, and its strokes in the trace; a space has none.
  struct Character {
    char16_t code;
    ConstRange strokes;
  };
  // Adds those of the engine's best text, whose codes these are.
  bool AppendCharacters(const LineInk& line, std::span<const uint16_t> codes,
                        MutableArray<Character>* characters) const;
  // Behind the English words that begin with a character; the character itself if none do.
  static const Character* FindLatinEnd(const MutableArray<Character>& line, const Character* start);
  // Puts texts in front whose English words are read again.
  Result ReadLatinWords(const MutableArray<Character>& characters, Candidates* texts);
  // The form of a code that the request wants, 0 for none. Times keep their colon where the usual signs are named.
  char16_t WantedAt(std::span<const uint16_t> codes, size_t i) const;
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
  LatinWords latin_words_;
};

}  // namespace kavrin::hwr
