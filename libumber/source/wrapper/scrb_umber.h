#pragma once

#include <cstddef>
#include <span>

#include "hwr/context/context.h"
#include "hwr/recognizer/recognizer.h"
#include "umber/templates.h"

// What the framework calls of the engine. There is one engine in a process, and one request runs at a time.
namespace umber {

// Starts the engine, again if it runs. Its templates come from the context's model files until it is closed.
void MCreateHWR(const kavrin::hwr::Context* context);
void MCloseHWR();

// Reads a trace in the way the context's setting asks for: texts, best first, or of a Korean line a matrix for each
// word. 1 when nothing was recognised.
kavrin::Result MRecognize(const kavrin::hwr::Context& context, const kavrin::hwr::Trace& trace,
                          kavrin::hwr::Recognizer::Candidates& texts,
                          kavrin::MutableArray<kavrin::hwr::Recognizer::BlockMatrix>& words);

// Appends the gesture; 1 when the ink isn't one, 4 for more than one stroke. Needs no started engine.
kavrin::Result MRecognizeGesture(const kavrin::hwr::Trace& trace, kavrin::hwr::Recognizer::Candidates& texts);

// A template block, empty when the model files have none. Valid until the engine is closed.
std::span<const std::byte> GetTempletModel(tagTemplate id);

}  // namespace umber
