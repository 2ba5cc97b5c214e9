/*
 * Connects the recognizer interface to one engine shared by the whole process: Initialize starts
 * it and notes the owner, Run and GestureRecognize pass ink to it, and the destructor closes it
 * only if this object is still the owner.
 */
#include "umber/umber.h"

#include <algorithm>
#include <utility>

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
  if (umber::MRecognize(*m_context, ink.written, texts, reading.words) != kSuccess) return kFailed;
  reading.is_ranked = reading.words.empty();
  // The engine counts the strokes of the whole line.
  uint32_t before = 0;
  // Makes the end strokes relative to their word: if the first word ends at 3, an end of 5 in the
  // second becomes 2. before moves only after the whole word, as its blocks share it.
  for (BlockMatrix& word : reading.words) {
    uint32_t end = before;
    for (Block& block : word) {
      if (block.indexes.empty()) continue;
      end = std::max(end, block.indexes.back());
      block.indexes.back() -= before;
    }
    before = end;
  }
  return texts.empty() || reading.positions.PushBack(std::move(texts)) ? kSuccess : KAVRIN_FAIL(kOutOfMemory);
}

Result Umber::GestureRecognize(const Trace& trace, MutableArray<Candidates>& positions) {
  Candidates gesture;
  if (umber::MRecognizeGesture(trace, gesture) > kFailed) return kFailed;
  return gesture.empty() || positions.PushBack(std::move(gesture)) ? kSuccess : KAVRIN_FAIL(kOutOfMemory);
}

}  // namespace kavrin::hwr
