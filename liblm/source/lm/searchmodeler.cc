#include "lm/searchmodeler.h"

#include <algorithm>

// Every cell continues the best reading of the column before; at the end the readings are followed back from the last
// column.

namespace kavrin::lm {

SearchModeler* SearchModeler::Clone() const { return new SearchModeler(*this); }

Result SearchModeler::Run(Context& context) {
  Context::NodeData& positions = context.GetNodeData();
  if (positions.empty()) return kSuccess;
  // Without a candidate in some position there is no reading of the whole.
  if (std::ranges::none_of(positions, &List<Node>::empty)) {
    SearchMatrix matrix(kCandidates, positions.size());
    if (matrix.rows() == 0) return KAVRIN_FAIL(kOutOfMemory);
    for (uint32_t column = 0; column < matrix.columns(); ++column) {
      uint32_t row = 0;
      for (auto it = positions[column].begin(); it != positions[column].end() && row < kCandidates; ++it, ++row) {
        matrix.At(row, column).candidate = it;
      }
    }
    FindReadings(context, &matrix);
    // From the last row up: the sort turns equal readings round.
    for (uint32_t row = kCandidates; row-- != 0;) {
      if (matrix.At(row, matrix.columns() - 1).empty()) continue;
      if (AppendReading(matrix, row, context)) continue;
      context.GetPathList().Clear();
      return KAVRIN_FAIL(kOutOfMemory);
    }
  }
  context.GetPathList().Sort(ScoreCompare);
  return kSuccess;
}

void SearchModeler::FindReadings(Context& context, SearchMatrix* matrix) {
  for (uint32_t column = 0; column < matrix->columns(); ++column) {
    for (uint32_t row = 0; row < kCandidates && !matrix->At(row, column).empty(); ++row) {
      MatrixNode& cell = matrix->At(row, column);
      if (column == 0) {
        cell.score = ComputeScore(cell.candidate, context);
        continue;
      }
      cell.score = kLowestScore;
      cell.previous_row = 0;
      for (uint32_t previous = 0; previous < kCandidates; ++previous) {
        MatrixNode& before = matrix->At(previous, column - 1);
        if (before.empty()) break;
        const double score = ComputeScore(&before, cell.candidate, context);
        if (score > cell.score) {
          cell.score = score;
          cell.previous_row = static_cast<int32_t>(previous);
        }
      }
    }
  }
}

bool SearchModeler::AppendReading(const SearchMatrix& matrix, uint32_t last_row, Context& context) {
  Path path;
  path.score = matrix.At(last_row, matrix.columns() - 1).score;
  uint32_t row = last_row;
  for (uint32_t column = matrix.columns(); column-- != 0;) {
    const Node& candidate = *matrix.At(row, column).candidate;
    if (!path.Insert(path.begin(), candidate) || path.front().text.size() != candidate.text.size()) return false;
    row = static_cast<uint32_t>(matrix.At(row, column).previous_row);
  }
  return context.GetPathList().PushBack(std::move(path));
}

double SearchModeler::ComputeScore(Position candidate, Context&) { return candidate->score[kLanguageScore]; }

double SearchModeler::ComputeScore(MatrixNode* previous, Position candidate, Context&) {
  return previous->score + candidate->score[kLanguageScore];
}

bool SearchModeler::RanksBefore(double score, double other) {
  if (score == Path::kNoScore) return false;
  return other == Path::kNoScore || score > other;
}

}  // namespace kavrin::lm
