/*
 * Builds small lattices from plain tables and turns nodes and paths back into short strings, so
 * that a test can compare a whole result with one literal. FillLattice writes into a context;
 * WordsOf and PathsOf only read, and both rely on Narrow.
 */
#pragma once

#include <cstdio>
#include <string>
#include <string_view>
#include <vector>

#include "lm/context.h"

// Lattices and their content as text, for tests.

namespace kavrin::lm {

struct TestCandidate {
  std::u16string_view text;
  double score;
};

// Each inner list becomes one position, with its candidates in the given order. Only the score
// under kind is set. Nodes are appended, so the context should be fresh.
inline void FillLattice(Context* context, const std::vector<std::vector<TestCandidate>>& positions, ScoreMapId kind) {
  context->GetNodeData().Resize(positions.size());
  for (size_t i = 0; i < positions.size(); ++i) {
    for (const TestCandidate& candidate : positions[i]) {
      Node node;
      node.text = WideString(candidate.text);
      node.score[kind] = candidate.score;
      context->GetNodeData()[i].PushBack(std::move(node));
    }
  }
}

// ASCII texts only.
inline std::string Narrow(std::u16string_view text) { return std::string(text.begin(), text.end()); }

// "U,S,A"
inline std::string WordsOf(const Node& node) {
  std::string words;
  for (const WideString& word : node.task.words) {
    if (!words.empty()) words += ',';
    words += Narrow(word);
  }
  return words;
}

// "ab:-3 ac:-4": the texts of each path run together, with its score.
inline std::string PathsOf(const List<Path>& paths) {
  std::string all;
  for (const Path& path : paths) {
    if (!all.empty()) all += ' ';
    for (const Node& node : path) all += Narrow(node.text);
    char score[40];
    // Ten significant digits without trailing zeros print -3.0 as "-3" and hide small rounding
    // errors; the buffer has ample room for that.
    std::snprintf(score, sizeof(score), ":%.10g", path.score);
    all += score;
  }
  return all;
}

}  // namespace kavrin::lm
