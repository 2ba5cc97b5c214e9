#include "koreansearchmodeler.h"

#include <algorithm>

namespace kavrin::lm {
namespace {

// What a cell's score must exceed to be taken.
constexpr double kLowestScore = -2147483648.0;
// For neighbours that the model says nothing about.
constexpr double kNoModelScore = -14.0;

enum WeightIndex : uint32_t { kNeighbours = 1, kWholePath = 2 };

double GetWeight(const Context& context, WeightIndex index) {
  const auto& weights = context.GetAlpha();
  return index < weights.size() ? weights[index] : 0.0;
}

double MeanScore(Path& path) {
  double sum = 0;
  for (Node& node : path) sum += node.score[kLanguageScore];
  return sum / path.size();
}

void AppendWords(const Node& node, MutableArray<std::u16string_view>* words) {
  for (const WideString& word : node.task.words) words->PushBack(word.view());
}

}  // namespace

Result KoreanSearchModeler::Initialize() {
  model_.reset();
  const auto& blocks = context_->GetDBMap();
  const auto* vocabulary = blocks.Find(Resource::kLanguageModelVocab);
  const auto* tables = blocks.Find(Resource::kLanguageModel);
  if (vocabulary == blocks.end() || tables == blocks.end()) return kSuccess;
  MSNgramModel model;
  model.SetData(vocabulary->second, tables->second);
  const Result result = model.Initialize();
  if (result == kSuccess) model_ = model;
  return result;
}

Result KoreanSearchModeler::Run(Context& context) {
  auto& positions = context.GetNodeData();
  const auto is_empty = [](const List<Node>& position) { return position.empty(); };
  if (positions.empty() || std::any_of(positions.begin(), positions.end(), is_empty)) return kSuccess;

  List<Path>& paths = context.GetPathList();
  Path first;
  for (const List<Node>& position : positions) first.PushBack(position.front());
  if (first.size() == positions.size()) {
    // Decides, with the search's own score, the order of paths that end up equal.
    first.score = MeanScore(first);
    paths.PushBack(std::move(first));
  }
  MakePath(context);
  for (Path& path : paths) Rescore(path, GetWeight(context, kWholePath));
  paths.Sort(ScoreCompare);
  return kSuccess;
}

void KoreanSearchModeler::MakePath(Context& context) const {
  auto& positions = context.GetNodeData();
  const uint32_t columns = positions.size();
  const double weight = GetWeight(context, kNeighbours);
  Matrix<MatrixNode> matrix(kCandidates, columns);
  MutableArray<Position> reading;
  if (matrix.rows() == 0 || !reading.Resize(columns)) return;

  Words words;
  for (uint32_t column = 0; column < columns; ++column) {
    const uint32_t rows = PlaceCandidates(positions[column], column, &matrix);
    for (uint32_t row = 0; row < rows; ++row) {
      MatrixNode& cell = matrix.At(row, column);
      const double own_score = cell.candidate->score[kLanguageScore];
      if (column == 0) {
        cell.score = own_score;
        continue;
      }
      cell.score = kLowestScore;
      cell.previous_row = 0;
      for (uint32_t previous = 0; previous < kCandidates; ++previous) {
        const MatrixNode& before = matrix.At(previous, column - 1);
        if (before.candidate == Position()) break;
        double score = before.score + own_score;
        if (model_ && weight != 0) score += weight * NeighbourScore(*before.candidate, *cell.candidate, &words);
        if (score > cell.score) {
          cell.score = score;
          cell.previous_row = static_cast<int32_t>(previous);
        }
      }
    }
  }

  // Of equal readings the one with the later last candidate.
  uint32_t row = 0;
  double best = kLowestScore;
  for (uint32_t last = kCandidates; last-- != 0;) {
    const MatrixNode& cell = matrix.At(last, columns - 1);
    if (cell.candidate == Position() || !(cell.score > best)) continue;
    best = cell.score;
    row = last;
  }
  Path path;
  path.score = matrix.At(row, columns - 1).score;
  for (uint32_t column = columns; column-- != 0;) {
    const MatrixNode& cell = matrix.At(row, column);
    reading[column] = cell.candidate;
    row = static_cast<uint32_t>(cell.previous_row);
  }
  for (const Position& candidate : reading) path.PushBack(*candidate);
  if (path.size() == columns) context.GetPathList().PushBack(std::move(path));
  context.GetPathList().Sort(ScoreCompare);
}

uint32_t KoreanSearchModeler::PlaceCandidates(List<Node>& position, uint32_t column, Matrix<MatrixNode>* matrix) const {
  uint32_t rows = 0;
  for (auto it = position.begin(); it != position.end() && rows < kCandidates; ++it) {
    if (Knows(*it)) matrix->At(rows++, column).candidate = it;
  }
  if (rows == 0) matrix->At(rows++, column).candidate = position.begin();
  return rows;
}

double KoreanSearchModeler::NeighbourScore(const Node& a, const Node& b, Words* words) const {
  words->Clear();
  AppendWords(a, words);
  AppendWords(b, words);
  const double score = ModelScore(*words);
  return score == 0 ? kNoModelScore : score;
}

void KoreanSearchModeler::Rescore(Path& path, double weight) const {
  if (path.empty()) return;
  path.score = MeanScore(path);
  if (!model_ || weight == 0) return;
  Words words;
  for (const Node& node : path) AppendWords(node, &words);
  path.score += weight * ModelScore(words);
}

bool KoreanSearchModeler::Knows(const Node& node) const {
  const auto known = [this](const WideString& word) { return model_->Find(word) != NgramModel::kUnknownWord; };
  return !model_ || std::all_of(node.task.words.begin(), node.task.words.end(), known);
}

double KoreanSearchModeler::ModelScore(const Words& words) const {
  double score = 0;
  model_->Lookup(words, score);
  return score;
}

}  // namespace kavrin::lm
