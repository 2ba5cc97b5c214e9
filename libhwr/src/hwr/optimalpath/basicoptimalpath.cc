/*
 * Makes the ranked texts of a line from its block matrix. Run has PathSearch find the complete
 * paths, then lets CheckDictionary change them, and last has MakeCandidates join their words, drop
 * repeated texts and sort by score; in this order the ranking sees what the check changed. The
 * search gets the score of a growing word from ComputeScore.
 */
#include "hwr/optimalpath/basicoptimalpath.h"

#include <algorithm>

#include "hwr/optimalpath/pathsearch.h"
#include "porting/sort.h"

namespace kavrin::hwr {

namespace {

using Candidate = Recognizer::Candidate;

// By text, a prefix before its extensions; equal texts by falling score.
bool AscendingCodeCompare(const Candidate& a, const Candidate& b) {
  const int order = a.text.view().compare(b.text.view());
  return order != 0 ? order < 0 : a.score > b.score;
}

bool DescendingCandidateScoreCompare(const Candidate& a, const Candidate& b) { return a.score > b.score; }

}  // namespace

int32_t BasicOptimalPath::ComputeScore(bool, Segment* segment, int32_t candidate_score) {
  // The count must include the new cell already: 3000 and then 4000 with a count of 2 give 7000 /
  // 2 = 3500.
  segment->sum += candidate_score;
  return ClampToInt32(segment->sum / segment->count);
}

Result BasicOptimalPath::Run(const Recognizer::BlockMatrix& matrix, Recognizer::Candidates* out) {
  if (matrix.dimension() == 0) return kInvalidArgument;
  BeginLine();
  MutableArray<Path> results;
  if (const Result result = PathSearch(this, matrix).Run(&results); result != kSuccess) return result;
  if (const Result result = CheckDictionary(matrix, results); result != kSuccess) return result;
  return MakeCandidates(matrix, results, out);
}

Result BasicOptimalPath::ReadWords(const Recognizer::BlockMatrix& matrix, MutableArray<Recognizer::Candidates>& words) {
  // The new list stays in words even when Run fails.
  return words.Resize(words.size() + 1) ? Run(matrix, &words.back()) : KAVRIN_FAIL(kOutOfMemory);
}

Result BasicOptimalPath::MakeCandidates(const Recognizer::BlockMatrix& matrix, const MutableArray<Path>& results,
                                        Recognizer::Candidates* out) {
  // Makes room for all paths at once, so the PushBack at the end of the loop needs no more memory
  // for the list.
  if (!out->Reserve(out->size() + size_t{results.size()})) return KAVRIN_FAIL(kOutOfMemory);
  for (const Path& path : results) {
    Candidate candidate;
    for (const WideString& word : path.words) {
      const bool written =
          (candidate.text.empty() || candidate.text.PushBack(u' ')) && candidate.text.Append(word.view());
      if (!written) return KAVRIN_FAIL(kOutOfMemory);
    }
    candidate.score = path.score;
    const Link& last = path.links.back();
    const auto& indexes = matrix.At(last.first, last.last).indexes;
    candidate.stroke_count = indexes.empty() ? 0 : static_cast<int32_t>(indexes.back());
    out->PushBack(std::move(candidate));
  }
  // The order of candidates with equal scores comes from these two sorts.
  Sort(out->begin(), out->end(), AscendingCodeCompare);
  // Equal texts are neighbours now with the best score in front, and unique keeps the first: "ab"
  // with 900 and 700 leaves 900.
  out->Erase(
      std::unique(out->begin(), out->end(), [](const Candidate& a, const Candidate& b) { return a.text == b.text; }),
      out->end());
  Sort(out->begin(), out->end(), DescendingCandidateScoreCompare);
  return kSuccess;
}

}  // namespace kavrin::hwr
