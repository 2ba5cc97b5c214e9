#pragma once

#include "hwr/recognizer/recognizer.h"

namespace kavrin::hwr {

// The recognizer over the character engine. It writes what it reads into the context's result itself; only Korean lines
// are handed on as matrices, one for each word.
//
// There is one engine in a process, and the instance that was initialised last has it.
class Umber : public Recognizer {
 public:
  explicit Umber(Context* context) : m_context(context) {}
  Umber(const Umber&) = delete;
  Umber& operator=(const Umber&) = delete;
  ~Umber() override;

  Umber* Clone() const override { return new Umber(m_context); }
  int32_t get_id() const override { return kUmberId; }

  Result Initialize() override;
  using Recognizer::Initialize;
  using Recognizer::Run;
  Result Run(const Trace& trace, FeatureMap& features, MutableArray<BlockMatrix>& blocks) override;

  // Appends the gesture to the result; nothing when the ink isn't one. 1 for ink that can't be one, such as two
  // strokes. Needs no instance.
  static Result GestureRecognize(const Trace& trace, ResultObject* result);

 private:
  Context* m_context;
};

}  // namespace kavrin::hwr
