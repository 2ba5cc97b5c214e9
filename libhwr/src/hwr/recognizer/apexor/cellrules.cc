#include "hwr/recognizer/apexor/cellrules.h"

#include <algorithm>

#include "hwr/feature/mainsub.h"
#include "porting/sort.h"

namespace kavrin::hwr {

bool GetCellClasses(const FeatureMap& features, const Segmentation::Cell& cell, CellClasses* classes) {
  const auto* records = features.Find<MainSub>();
  if (records == nullptr) return false;
  for (const uint32_t stroke : cell.strokes) {
    if (stroke >= records->size()) return false;
    const uint32_t bits = (*records)[stroke];
    if ((bits & MainSub::kSub) != 0) {
      classes->sub |= bits;
      ++classes->sub_count;
    } else {
      classes->main |= bits;
    }
  }
  return true;
}

bool HasAnyOf(std::u16string_view characters, const Recognizer::Candidates& candidates) {
  return std::any_of(candidates.begin(), candidates.end(), [=](const Recognizer::Candidate& candidate) {
    return characters.find(candidate.text[0]) != characters.npos;
  });
}

void ApplyPenalty(const Segmentation::Cell& cell, Recognizer::Candidates& candidates) {
  if (cell.penalty == 0) return;
  for (auto& candidate : candidates) {
    candidate.score = static_cast<int32_t>(candidate.score * ((100 - cell.penalty) * 0.01));
  }
}

void Lower(double share, int32_t* score) { *score = static_cast<int32_t>(*score - share * *score); }

void SortByScore(Recognizer::Candidates& candidates) {
  Sort(candidates.begin(), candidates.end(), [](const Recognizer::Candidate& a, const Recognizer::Candidate& b) {
    return a.score != Recognizer::kNoScore && (b.score == Recognizer::kNoScore || a.score > b.score);
  });
}

}  // namespace kavrin::hwr
