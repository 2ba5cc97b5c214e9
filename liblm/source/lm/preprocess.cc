/*
 * Prepares the candidates of a lattice for the correctors that follow. Run goes through a position
 * once, rates each candidate against the first, cuts its text into words and puts a variant
 * without the first space behind it.
 */
#include "lm/preprocess.h"

#include <algorithm>

#include "porting/math.h"

namespace kavrin::lm {
namespace {

// From 0 to 1: how good a score is, measured by the first one of its position. Scores may be negative as a whole.
double RelativeValue(double score, double top) {
  if (score == 0.0 && top == 0.0) return 1.0;
  // A top of 0 never reaches the division: a score above it gives 0, one below it 1. With a
  // negative top lower is better, so for -2 a score of -1 gives 0.5 and -4 gives 1.
  const bool rising = top > 0.0;
  if (rising ? score < 0.0 : score > 0.0) return 0.0;
  if (rising ? score > top : score < top) return 1.0;
  constexpr double kScale = 5000.0;
  return score * (kScale / top) / kScale;
}

}  // namespace

Result PreProcess::Run(Context& context) {
  for (List<Node>& position : context.GetNodeData()) {
    if (position.empty()) continue;
    const double top = position.front().score[kRecognitionScore];
    for (auto at = position.begin(); at != position.end();) {
      // The iterator moves on first, so the joined copy lands directly behind its node and isn't
      // visited itself.
      Node& node = *at++;
      // Has to be set before Concatenate, which copies the scores.
      node.score[kLanguageScore] = Math::Log(RelativeValue(node.score[kRecognitionScore], top));
      Separate(node);
      if (Node joined; Concatenate(node, joined)) position.Insert(at, std::move(joined));
    }
  }
  return kSuccess;
}

void PreProcess::Separate(Node& node) {
  const auto spaces = std::count(node.text.begin(), node.text.end(), u' ');
  node.task.words.Reserve(static_cast<size_t>(spaces) + 1);
  Tokenize(node.text, u' ', &node.task.words);
}

bool PreProcess::Concatenate(const Node& source, Node& target) {
  const auto text = source.text.view();
  const size_t space = text.find(u' ');
  if (space == text.npos) return false;
  target.data = source.data;
  target.score = source.score;
  target.text.Clear();
  target.text += text.substr(0, space);
  target.text += text.substr(space + 1);
  target.task.words.Reserve(1);
  target.task.words.PushBack(target.text);
  return true;
}

}  // namespace kavrin::lm
