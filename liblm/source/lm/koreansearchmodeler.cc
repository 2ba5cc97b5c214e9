/*
 * Ranks readings of a line by the candidates' own scores plus weighted n-gram scores. Initialize
 * takes the model out of the context; Run then adds the path of first candidates, has MakePath
 * search a matrix with one column per position, rescores the whole list and sorts it. Without a
 * model the same steps run on the candidates' scores alone.
 */
#include "lm/koreansearchmodeler.h"

#include <algorithm>

namespace kavrin::lm {
namespace {

// For neighbours that the model says nothing about.
constexpr double kNoModelScore = -14.0;

enum WeightIndex : uint32_t { kNeighbours = 1, kWholePath = 2 };

double GetWeight(const Context& context, WeightIndex index) {
  const auto& weights = context.GetAlpha();
  return index < weights.size() ? weights[index] : 0.0;
}

// The path must have a node, or this divides 0 by 0; Run and Rescore see to that.
double MeanScore(Path& path) {
  double sum = 0;
  for (Node& node : path) sum += node.score[kLanguageScore];
  return sum / path.size();
}

// The views point into the node's words, so the node must outlive their use.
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
  // Set only on success, so after a damaged model the search runs as if there were none.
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
  // A push that failed would leave a path that skips a position, which is no reading of the line.
  if (first.size() == positions.size()) {
    // Decides, with the search's own score, the order of paths that end up equal.
    first.score = MeanScore(first);
    paths.PushBack(std::move(first));
  }
  MakePath(context);
  // Replaces the search's scores, also those of paths that were in the list before, so that all
  // compare on one scale.
  for (Path& path : paths) Rescore(path, GetWeight(context, kWholePath));
  paths.Sort(ScoreCompare);
  return kSuccess;
}

void KoreanSearchModeler::MakePath(Context& context) {
  auto& positions = context.GetNodeData();
  SearchMatrix matrix(kCandidates, positions.size());
  if (matrix.rows() == 0) return;
  for (uint32_t column = 0; column < matrix.columns(); ++column) PlaceCandidates(positions[column], column, &matrix);
  FindReadings(context, &matrix);

  // Of equal readings the one with the later last candidate.
  uint32_t best_row = 0;
  double best = kLowestScore;
  // Counts down to row 0, and only a greater score replaces the best. With a and b both at -1, row
  // 1 is met first and b stays.
  for (uint32_t row = kCandidates; row-- != 0;) {
    const MatrixNode& cell = matrix.At(row, matrix.columns() - 1);
    if (cell.empty() || !(cell.score > best)) continue;
    best = cell.score;
    best_row = row;
  }
  AppendReading(matrix, best_row, context);
  context.GetPathList().Sort(ScoreCompare);
}

void KoreanSearchModeler::PlaceCandidates(List<Node>& position, uint32_t column, SearchMatrix* matrix) const {
  uint32_t rows = 0;
  for (auto it = position.begin(); it != position.end() && rows < kCandidates; ++it) {
    if (Knows(*it)) matrix->At(rows++, column).candidate = it;
  }
  // Keeps every column filled, since a column without a candidate would cut all readings off.
  if (rows == 0) matrix->At(0, column).candidate = position.begin();
}

double KoreanSearchModeler::ComputeScore(MatrixNode* previous, Position candidate, Context& context) {
  const double score = SearchModeler::ComputeScore(previous, candidate, context);
  const double weight = GetWeight(context, kNeighbours);
  if (!model_ || weight == 0) return score;
  neighbours_.Clear();
  AppendWords(*previous->candidate, &neighbours_);
  AppendWords(*candidate, &neighbours_);
  const double model_score = ModelScore(neighbours_);
  return score + weight * (model_score == 0 ? kNoModelScore : model_score);
}

void KoreanSearchModeler::Rescore(Path& path, double weight) const {
  if (path.empty()) return;
  path.score = MeanScore(path);
  if (!model_ || weight == 0) return;
  Words words;
  for (const Node& node : path) AppendWords(node, &words);
  // A lookup without an answer adds 0 here, while ComputeScore charges kNoModelScore for it.
  path.score += weight * ModelScore(words);
}

bool KoreanSearchModeler::Knows(const Node& node) const {
  const auto known = [this](const WideString& word) { return model_->Find(word) != NgramModel::kUnknownWord; };
  // The test for a model comes first because the lambda dereferences it. A candidate without words
  // counts as known.
  return !model_ || std::all_of(node.task.words.begin(), node.task.words.end(), known);
}

double KoreanSearchModeler::ModelScore(const Words& words) const {
  double score = 0;
  (void)model_->Lookup(words, score);
  return score;
}

}  // namespace kavrin::lm
