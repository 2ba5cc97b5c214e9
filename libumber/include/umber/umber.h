#pragma once

#include "hwr/recognizer/recognizer.h"

namespace kavrin::hwr {

// The recognizer over the character engine, which prepares the ink itself. The words of a Korean line are left to the
// path search; all else is ranked already.
//
// There is one engine in a process, and the instance that was initialised last has it.
class Umber : public Recognizer {
 public:
  explicit Umber(Context* context) : m_context(context) {}
  Umber(const Umber&) = delete;
  Umber& operator=(const Umber&) = delete;
  ~Umber() override;

  Umber* Clone() const override { return new Umber(m_context); }

  Result Initialize() override;
  using Recognizer::Initialize;
  Result Run(const Ink& ink, Reading& reading) override;

  // Appends the gesture; nothing when the ink isn't one. 1 for ink that can't be one, such as two strokes. Needs no
  // instance.
  static Result GestureRecognize(const Trace& trace, MutableArray<Candidates>& positions);

 private:
  Context* m_context;
};

}  // namespace kavrin::hwr
