/*
 * Copies, assigns and empties a block of ink, where each copy gets a verification of its own.
 */
#include "ink/inkset.h"

#include <utility>

namespace kavrin::ink {

InkBlock::InkBlock(const InkBlock& other)
    : text(other.text),
      trace(other.trace),
      attrib(other.attrib),
      segments(other.segments),
      words(other.words),
      verify(other.verify == nullptr ? nullptr : std::make_unique<Verify>(*other.verify)) {}

// The parameter is already a separate value, so assigning a block to itself works too.
InkBlock& InkBlock::operator=(InkBlock other) noexcept {
  text = std::move(other.text);
  trace = std::move(other.trace);
  attrib = other.attrib;
  segments = std::move(other.segments);
  words = std::move(other.words);
  verify = std::move(other.verify);
  return *this;
}

void InkBlock::Clear() {
  text.Clear();
  trace.Clear();
  attrib = 0;
  // The entries of segments.deleted stay.
  segments.Clear();
  segments.info.Clear();
  segments.text_map.Clear();
  verify.reset();
}

}  // namespace kavrin::ink
