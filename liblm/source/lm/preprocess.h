#pragma once

#include "lm/processors.h"

namespace kavrin::lm {

// The first corrector: makes the candidates of a position comparable and cuts them into words.
//
// A candidate's language score is the logarithm of its recognition score relative to the first candidate of its
// position: 0 for the same or a better score, minus infinity for one of the other sign. A candidate with a space is
// followed by a copy with its first space removed, whose text is a single word.
class PreProcess : public Corrector {
 public:
  static constexpr int32_t kId = 0;

  PreProcess* Clone() const override { return new PreProcess(*this); }
  Result Run(Context& context) override;

  // Fills a node's words from its text.
  static void Separate(Node& node);
  // Makes target the copy of source without its first space; false when there is none.
  static bool Concatenate(const Node& source, Node& target);
};

}  // namespace kavrin::lm
