#include "umber/umber.h"

#include "wrapper/runon.h"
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

Result Umber::Run(const Trace& trace, FeatureMap&, MutableArray<BlockMatrix>& blocks) {
  if (umber::MRecognize(*m_context, trace) != kSuccess) return kFailed;
  umber::MGetHwrMatrix(blocks);
  return kSuccess;
}

Result Umber::GestureRecognize(const Trace& trace, ResultObject* result) {
  return umber::MRecognizeGesture(trace, result) > kFailed ? kFailed : kSuccess;
}

}  // namespace kavrin::hwr
