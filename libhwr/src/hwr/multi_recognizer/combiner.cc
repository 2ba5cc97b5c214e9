/*
 * Pools the lists of a piece and merges equal texts. Combine checks the shape before anything is
 * touched, CombineImpl moves the candidates over, and CompactionCandidate sorts, merges and
 * shortens each list. A candidate gets its FusionScore calls first and then one
 * FinalizeFusionScore.
 */
#include "hwr/multi_recognizer/combiner.h"

#include <algorithm>

#include "hwr/multi_recognizer/multi_recognizer.h"

namespace kavrin::hwr {
namespace {

using Candidate = Recognizer::Candidate;
using Candidates = Recognizer::Candidates;

}  // namespace

Result Combiner::Combine(MutableArray<Piece>& aligned, MutableArray<Candidates>& fused) {
  return ValidateCand(aligned) ? CombineImpl(aligned, fused) : kFailed;
}

bool Combiner::ValidateCand(const MutableArray<Piece>& aligned) {
  return !aligned.empty() && !aligned[0].empty() &&
         std::all_of(aligned.begin(), aligned.end(),
                     [&](const Piece& piece) { return piece.size() == aligned[0].size(); });
}

Result Combiner::CombineImpl(MutableArray<Piece>& aligned, MutableArray<Candidates>& fused) {
  fused.Clear();
  if (!fused.Resize(aligned.size())) return kOutOfMemory;
  for (uint32_t i = 0; i < aligned.size(); ++i) {
    size_t size = 0;
    for (const Candidates& list : aligned[i]) size += list.size();
    if (!fused[i].Reserve(size)) return kOutOfMemory;
    // The space for all candidates is reserved above, so adding them needs no more memory.
    for (Candidates& list : aligned[i]) {
      for (Candidate& candidate : list) fused[i].PushBack(std::move(candidate));
    }
    CompactionCandidate(fused[i]);
  }
  return kSuccess;
}

void Combiner::CompactionCandidate(Candidates& list) {
  // Sorted first, so that of equal texts the best one stays and the others are added to it.
  SortByScore(list);
  Candidate* kept = list.begin();
  for (Candidate* at = list.begin(); at != list.end(); ++at) {
    if (at->score <= 0) continue;
    for (Candidate* other = at + 1; other != list.end(); ++other) {
      if (other->text != at->text) continue;
      FusionScore(*at, *other);
      // Marks it as merged; the outer loop passes over it.
      other->score = 0;
    }
    FinalizeFusionScore(*at);
    std::swap(*kept++, *at);
  }
  // What merged goes before the list is sorted anew: a candidate halved to 0 could lose its place to it.
  list.Erase(kept, list.end());
  // Sums change the order: 4000 becomes 2000, while 3000 + 2000 becomes 2500.
  SortByScore(list);
  if (list.size() > MultiRecognizer::kMaxCand) list.Erase(list.begin() + MultiRecognizer::kMaxCand, list.end());
}

void Combiner::FusionScore(Candidate& into, const Candidate& from) {
  into.score = ClampToInt32(int64_t{into.score} + from.score);
}

void Combiner::FinalizeFusionScore(Candidate& candidate) { candidate.score /= 2; }

}  // namespace kavrin::hwr
