#include "lm/searchmodeler.h"

#include "porting/matrix.h"

// A column of cells for each word position, a row for each of its first candidates. Every cell continues the best
// reading of the column before; at the end the readings are followed back from the last column.

namespace kavrin::lm {
namespace {

// What a cell's score must exceed to be a predecessor.
constexpr double kLowestScore = -2147483648.0;

}  // namespace

SearchModeler* SearchModeler::Clone() const { return new SearchModeler(*this); }

Result SearchModeler::Run(Context& context) {
  Context::NodeData& positions = context.GetNodeData();
  if (positions.empty()) return kSuccess;
  const uint32_t columns = positions.size();
  Matrix<MatrixNode> matrix(kCandidates, columns);
  MutableArray<uint32_t> rows;  // of one reading, by column
  if (matrix.rows() == 0 || !rows.Resize(columns)) return kSuccess;

  // Without a candidate in some position there is no reading of the whole.
  bool complete = true;
  for (uint32_t column = 0; column < columns; ++column) {
    List<Node>& candidates = positions[column];
    complete = complete && !candidates.empty();
    uint32_t row = 0;
    for (auto it = candidates.begin(); it != candidates.end() && row < kCandidates; ++it, ++row) {
      MatrixNode& cell = matrix.At(row, column);
      cell.candidate = it;
      if (column == 0) {
        cell.score = ComputeScore(it, context);
        continue;
      }
      cell.score = kLowestScore;
      cell.previous_row = 0;
      for (uint32_t previous = 0; previous < kCandidates; ++previous) {
        MatrixNode& before = matrix.At(previous, column - 1);
        if (before.candidate == Position()) break;
        const double score = ComputeScore(&before, it, context);
        if (score > cell.score) {
          cell.score = score;
          cell.previous_row = static_cast<int32_t>(previous);
        }
      }
    }
  }

  // From the last row up: the sort turns equal readings round.
  List<Path>& paths = context.GetPathList();
  for (uint32_t last = kCandidates; complete && last-- != 0;) {
    if (matrix.At(last, columns - 1).candidate == Position()) continue;
    rows[columns - 1] = last;
    for (uint32_t column = columns - 1; column != 0; --column) {
      rows[column - 1] = static_cast<uint32_t>(matrix.At(rows[column], column).previous_row);
    }
    Path path;
    path.score = matrix.At(last, columns - 1).score;
    for (uint32_t column = 0; column < columns; ++column) path.PushBack(*matrix.At(rows[column], column).candidate);
    if (path.size() == columns) paths.PushBack(std::move(path));
  }
  if (paths.size() > 1) paths.Sort(ScoreCompare);
  return kSuccess;
}

double SearchModeler::ComputeScore(Position candidate, Context&) { return candidate->score[kLanguageScore]; }

double SearchModeler::ComputeScore(MatrixNode* previous, Position candidate, Context&) {
  return previous->score + candidate->score[kLanguageScore];
}

bool SearchModeler::ScoreCompare(const Path& a, const Path& b) {
  if (a.score == Path::kNoScore) return false;
  return b.score == Path::kNoScore || a.score > b.score;
}

}  // namespace kavrin::lm
