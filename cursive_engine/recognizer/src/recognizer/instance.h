// The recogniser that stands behind a HWRRecognizer.
#pragma once

#include <scrb/hwr.h>
#include <scrb/reco.h>

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "recognizer/corrections.h"
#include "recognizer/dicts.h"
#include "recognizer/guard.h"
#include "recognizer/session.h"
#include "recognizer/shapes.h"
#include "recognizer/worker.h"

namespace recognizer {

struct Instance {
  explicit Instance(int32_t language)
      : language(language),
        session(language == HWR_BRAZILIAN ? HWR_PORTUGUESE : language),
        shapes(session.settings().language) {}

  int32_t language;
  int32_t mode = HWR_TEXT;
  std::optional<std::string> digits, symbols;
  Dicts dicts;
  Corrections corrections;
  Triads triads;  // of the main dictionary
  Session session;
  Shapes shapes;
  uint8_t letter_shapes[RECO_SHAPES_SIZE];  // the answer of HWR_GetLetterShapes
  std::vector<Word> words;
  std::string text;
  std::string flipped;  // the answer of HWR_WordFlipCase
  Worker worker{&session};
};

// For those who only want what the worker doesn't touch.
inline Instance* Peek(HWRRecognizer hwr) { return static_cast<Instance*>(hwr); }

// Calls the function while the worker rests: it may change everything. Without a recogniser, or without memory, the
// answer is `neutral`.
template <typename Answer, typename Function>
Answer With(HWRRecognizer hwr, Answer neutral, Function function) {
  if (hwr == nullptr) return neutral;
  Peek(hwr)->worker.Rest();
  return Guard(neutral, [&] { return function(*Peek(hwr)); });
}

}  // namespace recognizer
