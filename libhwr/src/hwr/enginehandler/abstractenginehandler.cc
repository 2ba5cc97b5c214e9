/*
 * Creates and deletes the stages of an engine; initializing again replaces them with fresh ones,
 * and finalizing twice deletes nothing a second time.
 */
#include "hwr/enginehandler/abstractenginehandler.h"

#include <utility>

namespace kavrin::hwr {

Result AbstractEngineHandler::Initialize() {
  (void)Finalize();
  stages_ = new Stages;
  return stages_ == nullptr ? KAVRIN_FAIL(kOutOfMemory) : kSuccess;
}

Result AbstractEngineHandler::Finalize() {
  delete std::exchange(stages_, nullptr);
  return kSuccess;
}

Result AbstractEngineHandler::Update() {
  context().needs_update = false;
  return kSuccess;
}

}  // namespace kavrin::hwr
