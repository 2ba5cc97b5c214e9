#pragma once

#include <array>
#include <memory>

#include "hwr/apexor/context.h"

namespace SCRB {

// Edits an ink in place, before it's classified. One object serves all inks of an engine, one after the other.
class Preprocessor : public Object {
 public:
  explicit Preprocessor(Context* context) : m_pContext(context) {}
  virtual ResultCode Run(Ink* ink) = 0;

 protected:
  Context* m_pContext;
};

enum PreprocessorId : uint16_t {
  kCleanupInk = 1,
  kNormallizeSpace = 2,
  kNormallizeTimeSpace = 3,
  kRemoveShirorekha = 4,
  kResizeShirorekha = 5,
  kQuantizedSlope = 6,
  kFindDot = 7,
  kRemoveDot = 9,
};

// The preprocessors that a language's writing needs, in order. False without memory.
bool ChoosePreprocessors(uint32_t language, uint32_t type, vector<uint16_t>* ids);

// Runs the context's list of preprocessors over an ink, once per ink.
class PreprocessorManager : public ModuleManager {
 public:
  using ModuleManager::ModuleManager;

  // The preprocessor of an id, created on first use and kept.
  ResultCode GetObject(uint32_t id, Preprocessor** out);
  ResultCode Run(Ink* ink);

 private:
  std::array<std::unique_ptr<Preprocessor>, 10> m_objects;
};

}  // namespace SCRB
