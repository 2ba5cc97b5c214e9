#include "hwr/recognizer/apexor/cellrules.h"

#include <algorithm>

#include "hwr/feature/baseline.h"
#include "hwr/feature/corpusline.h"
#include "hwr/feature/mainsub.h"
#include "hwr/feature/segmentbound.h"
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

void CheckPunctuation(WideChar sign, size_t strokes, uint32_t classes, int32_t* score) {
  switch (sign) {
    case u'"':
      if ((classes & MainSub::kAbove) != 0) CutScore(score);
      break;
    case u'\'':
      if (strokes > 1) {
        Halve(score);
      } else {
        CutScore(score);
        if ((classes & MainSub::kAbove) != 0) CutScore(score);
      }
      break;
    case u',':
    case u'.':
      if (strokes > 1) {
        Halve(score);
      } else if ((classes & MainSub::kBelow) != 0) {
        CutScore(score);
      }
      break;
    case u':':
    case u';':
      if (strokes != 2) Halve(score);
      break;
    default:
      break;
  }
}

bool GetMainStrokes(const FeatureMap& features, const Segmentation::Cell& cell, MainStrokes* main) {
  const auto* bounds = features.Find<SegmentBound>();
  if (bounds == nullptr || cell.strokes.size() == bounds->size()) return false;
  // Measured when it's first asked for: not for a character on its own.
  const auto* classes = features.Find<MainSub>();
  if (classes == nullptr) return false;
  const auto is_main = [](int32_t bits) { return (bits & MainSub::kSub) == 0; };
  for (const uint32_t stroke : cell.strokes) {
    if (stroke >= classes->size() || stroke >= bounds->size()) return false;
    if (!is_main((*classes)[stroke])) continue;
    ++main->count;
    main->top = std::min(main->top, (*bounds)[stroke].top);
    main->bottom = std::max(main->bottom, (*bounds)[stroke].bottom);
  }
  main->count_in_ink = static_cast<uint32_t>(std::count_if(classes->begin(), classes->end(), is_main));
  return true;
}

void CheckCase(const FeatureMap& features, const Segmentation::Cell& cell, std::u16string_view capitals,
               std::u16string_view small_letters, Recognizer::Candidates& candidates) {
  if (!HasAnyOf(capitals, candidates) && !HasAnyOf(small_letters, candidates)) return;
  MainStrokes main;
  if (!GetMainStrokes(features, cell, &main)) return;
  const auto* zone = features.Find<BaseLine>();
  if (zone == nullptr) return;
  const int64_t top = std::min(zone->bottom, main.top);
  // The core zone is as high as the small letters. Capitals are half as high again, or more.
  // Where all letters are as high, the zone only missed the tops of small ones.
  const auto* corpus = features.Find<CorpusLine>();
  const bool mixed = corpus == nullptr || corpus->trust;
  const bool capital = mixed && (zone->bottom - top) * 10 >= (int64_t{zone->bottom} - zone->top) * 13;
  const std::u16string_view wrong = capital ? small_letters : capitals;
  for (auto& candidate : candidates) {
    if (wrong.find(candidate.text[0]) != wrong.npos) Lower(0.05, &candidate.score);
  }
}

void SortByScore(Recognizer::Candidates& candidates) {
  Sort(candidates.begin(), candidates.end(), [](const Recognizer::Candidate& a, const Recognizer::Candidate& b) {
    return a.score != Recognizer::kNoScore && (b.score == Recognizer::kNoScore || a.score > b.score);
  });
}

}  // namespace kavrin::hwr
