#pragma once

#include "hwr/context/context.h"
#include "hwr/preprocessor/preprocessor.h"

namespace kavrin::hwr {

// Brings ink to one size and place, so that what is read depends neither on the unit of its coordinates nor on where it
// stands. The first step of every chain whose stages count in units; an engine that takes the ink as it was written has
// a chain without it.
//
// It also puts the request's writing area into the context, in the coordinates of the new ink. A line gets none: within
// a full screen each of its letters would look like a dot.
class StandardInk : public Preprocessor {
 public:
  static constexpr int kId = 6;
  enum Kind : int32_t { kCharacter, kLine };

  // The height of a line's characters, and the free rows above them, which the rows' profile needs.
  static constexpr int32_t kCharSize = 60;
  static constexpr int32_t kRowsAbove = 360;
  // The larger side of a character.
  static constexpr int32_t kCharacterSide = 300;

  StandardInk(Context* context, Kind kind) : context_(context), kind_(kind) {}
  StandardInk* Clone() const override { return new StandardInk(*this); }

  // Always kSuccess. Ink without extent is only moved.
  Result Run(Trace& trace) override;

 private:
  double GetCharacterScale(const Rect& box, const Rect& area) const;

  Context* context_;
  Kind kind_;
};

}  // namespace kavrin::hwr
