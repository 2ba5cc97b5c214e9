#pragma once

#include "hwr/context/context.h"
#include "hwr/enginehandler/stages.h"
#include "hwr/trace.h"
#include "porting/string.h"

namespace kavrin::hwr {

// What the C interface drives: one engine that is told paths and languages and then runs on traces.
class AbstractEngineHandler : public ProcessorPrototype {
 public:
  AbstractEngineHandler() = default;
  // A clone starts without stages, until its Initialize.
  AbstractEngineHandler(const AbstractEngineHandler& other) : ProcessorPrototype(other) {}
  AbstractEngineHandler& operator=(const AbstractEngineHandler&) = delete;
  ~AbstractEngineHandler() override { (void)Finalize(); }

  Result Initialize() override;
  Result Finalize() override;

  virtual Result Run(const Trace& trace) = 0;

  // The setters mark the chain as out of date.
  virtual void set_area(const Rect&) { context().needs_update = true; }
  virtual Result set_range(const lm::LanguageRangeMap& map) = 0;
  virtual void set_library_path(const char* path) = 0;
  virtual void set_resource_path(const char* path) = 0;
  virtual const String& resource_path() const { return stages_->language_model.resource().static_path(); }
  virtual Result Update();

  Context& context() { return stages_->context; }

 protected:
  Stages* stages_ = nullptr;
};

using EngineHandlerManager = ProcessorManager<AbstractEngineHandler>;

}  // namespace kavrin::hwr
