#pragma once

#include <array>

#include "apexor/engine_handler.h"
#include "hwr/recognizer/recognizer.h"

namespace kavrin::hwr {

// The strokes of a character that stand above or hang below its letter.
struct LetterMarks {
  static constexpr uint32_t kMost = 4;

  std::array<Range, kMost> above;
  uint32_t count = 0;  // of those above
  const Range* tail = nullptr;
  int64_t height = 0;  // of the character with its marks
};

// Puts accented letters together: their templates are drawings, while those of plain letters know how people write.
// Given what the character looks like without its marks, it adds the letters with accents that look like these, as far
// as the engine may answer them, and lowers other accented candidates. False without memory.
bool AddMarkedLetters(const LetterMarks& marks, Recognizer::Candidates plain, SCRB::EngineHandler* engine,
                      Recognizer::Candidates* candidates);

}  // namespace kavrin::hwr
