#include "umber/umber.h"

#include <utility>

#include "hwr/optimalpath/optimalpathmanager.h"
#include "wrapper/scrb_umber.h"

namespace kavrin::hwr {

namespace {

const Umber* engine_owner = nullptr;

}  // namespace

Umber::~Umber() {
  if (engine_owner != this) return;
  umber::MCloseHWR();
  engine_owner = nullptr;
}

Result Umber::Initialize() {
  umber::MCreateHWR(m_context);
  engine_owner = this;
  return kSuccess;
}

Result Umber::Run(const Ink& ink, Reading& reading) {
  Candidates texts;
  MutableArray<BlockMatrix> words;
  if (umber::MRecognize(*m_context, ink.written, texts, words) != kSuccess) return kFailed;
  reading.is_ranked = words.empty();
  if (reading.is_ranked) {
    return texts.empty() || reading.positions.PushBack(std::move(texts)) ? kSuccess : KAVRIN_FAIL(kOutOfMemory);
  }
  if (ink.path.get() == nullptr) return kSuccess;
  const Result result = ink.path.Run(words, reading.positions);
  // The matrices count the strokes of the whole line.
  int32_t before = 0;
  for (Candidates& position : reading.positions) {
    if (position.empty()) continue;
    const int32_t end = position[0].stroke_count;
    for (Candidate& candidate : position) candidate.stroke_count -= before;
    before = end;
  }
  return result;
}

Result Umber::GestureRecognize(const Trace& trace, MutableArray<Candidates>& positions) {
  Candidates gesture;
  if (umber::MRecognizeGesture(trace, gesture) > kFailed) return kFailed;
  return gesture.empty() || positions.PushBack(std::move(gesture)) ? kSuccess : KAVRIN_FAIL(kOutOfMemory);
}

}  // namespace kavrin::hwr
