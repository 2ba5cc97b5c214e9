/*
 * Reads the matrices of a line in order, each adding its lists of texts to the same array. When a
 * matrix continues a word, its first list is merged into the last one before it. FinishLine comes
 * after all merging, so that it gets joined words and not their parts.
 */
#include "hwr/optimalpath/optimalpathmanager.h"

#include <utility>

namespace kavrin::hwr {

namespace {

using Candidate = Recognizer::Candidate;
using Candidates = Recognizer::Candidates;

// The texts of a word whose parts were read one by one: the best of both parts, and then, by score, those in which one
// part differs from it. False without memory.
bool JoinParts(const Candidates& first, const Candidates& second, Candidates* word) {
  const auto add = [&](uint32_t a, uint32_t b) {
    Candidate joined;
    joined.score = static_cast<int32_t>((int64_t{first[a].score} + second[b].score) / 2);
    joined.stroke_count = first[a].stroke_count + second[b].stroke_count;
    return joined.text.Assign(first[a].text.view()) && joined.text.Append(second[b].text.view()) &&
           word->PushBack(std::move(joined));
  };
  const auto loss = [](const Candidates& part, uint32_t i) { return int64_t{part[0].score} - part[i].score; };
  if (!add(0, 0)) return false;
  uint32_t a = 1;
  uint32_t b = 1;
  while (word->size() < BasicOptimalPath::kMaxResultPathSize && (a < first.size() || b < second.size())) {
    // A joined score is a mean, so it falls by half of what the changed part loses, and taking the
    // smaller loss first keeps the list ranked. With scores 100, 90 and 80, 75 the results are 90,
    // 87 and 85. Equal losses change the first part.
    const bool changes_first = b == second.size() || (a < first.size() && loss(first, a) <= loss(second, b));
    if (!(changes_first ? add(a++, 0) : add(0, b++))) return false;
  }
  return true;
}

}  // namespace

Result OptimalPathManager::Run(const MutableArray<Recognizer::BlockMatrix>& matrices,
                               MutableArray<Recognizer::Candidates>& lines) {
  for (const auto& matrix : matrices) {
    const uint32_t next = lines.size();
    const Result result = get()->ReadWords(matrix, lines);
    // An invalid argument costs this matrix alone; other failures end the run before FinishLine.
    if (result != kSuccess && result != kInvalidArgument) return result;
    // Joining needs a list from before this matrix and one that it added itself.
    if (!matrix.continues_word || next == 0 || next == lines.size()) continue;
    Candidates& before = lines[next - 1];
    if (lines[next].empty() || before.empty()) continue;
    Candidates word;
    if (!JoinParts(before, lines[next], &word)) return KAVRIN_FAIL(kOutOfMemory);
    before = std::move(word);
    // Later lists of the same matrix move up by one and stay words of their own.
    lines.Erase(&lines[next]);
  }
  get()->FinishLine(lines);
  return kSuccess;
}

}  // namespace kavrin::hwr
