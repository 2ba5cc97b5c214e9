#include "hwr/optimalpath/optimalpathmanager.h"

namespace kavrin::hwr {

Result OptimalPathManager::Run(const MutableArray<Recognizer::BlockMatrix>& matrices,
                               MutableArray<Recognizer::Candidates>& lines) {
  for (const auto& matrix : matrices) {
    if (!lines.Resize(lines.size() + 1)) return KAVRIN_FAIL(kOutOfMemory);
    const Result result = get()->Run(matrix, &lines.back());
    if (result != kSuccess && result != kInvalidArgument) return result;
  }
  return kSuccess;
}

}  // namespace kavrin::hwr
