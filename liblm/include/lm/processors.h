#pragma once

#include "lm/context.h"
#include "porting/utility/processormanager.h"

// The kinds of processors that the language model is assembled from, and their registries.

namespace kavrin::lm {

// Rewrites or scores the candidates of the lattice.
class Corrector : public ProcessorPrototype {
 public:
  virtual Result Run(Context& context) = 0;
};
using CorrectorManager = ProcessorManagerMap<Corrector>;

// Works on the ranked paths.
class Postprocess : public ProcessorPrototype {
 public:
  virtual Result Run(Context& context) = 0;
};
using PostprocessManager = ProcessorManagerMap<Postprocess>;

// Checks and normalises a word of one script. Each form takes the word, then where its normal form goes and whether it
// is valid; the parsers of the scripts tell what the other arguments are. A form that a script doesn't offer answers 9
// and writes nothing.
class SyntaxParser : public ProcessorPrototype {
 public:
  virtual Result Parse(const WideString&, WideString*, bool*, int32_t*) { return kNotSupported; }
  virtual Result Parse(const WideString&, WideString*, WideString*, bool*, int32_t*) { return kNotSupported; }
  virtual Result Parse(const WideString&, WideString*, bool*, int32_t&, int32_t&) { return kNotSupported; }
};
using SyntaxParserManager = ProcessorManager<SyntaxParser>;

}  // namespace kavrin::lm

namespace kavrin::ma {

// Cuts text into morphemes and puts its spaces right.
class MorphologyAnalyzer : public ProcessorPrototype {
 public:
  virtual Result Analysis(const WideString& text, WideString* result) = 0;
  virtual Result AdjustAutoSpacing(const WideString& text, WideString* result) = 0;
};
using MorphologyAnalyzerManager = ProcessorManager<MorphologyAnalyzer>;

}  // namespace kavrin::ma
