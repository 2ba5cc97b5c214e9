#include "hwr/optimalpath/optimalpathmanager.h"

namespace kavrin::hwr {

Result OptimalPathManager::Run(const MutableArray<Recognizer::BlockMatrix>& matrices,
                               MutableArray<Recognizer::Candidates>& lines) {
  for (const auto& matrix : matrices) {
    const Result result = get()->ReadWords(matrix, lines);
    if (result != kSuccess && result != kInvalidArgument) return result;
  }
  return kSuccess;
}

}  // namespace kavrin::hwr
