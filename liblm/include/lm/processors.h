#pragma once

#include "lm/context.h"
#include "porting/utility/processormanager.h"
#include "wesra/morphologyanalyzer.h"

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
