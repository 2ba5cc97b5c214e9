/*
 * Finds issues by the characters they concern; where none matches, the getters return false or an
 * empty comment, while Named adds one.
 */
#include "ink/verify.h"

#include <algorithm>

namespace kavrin::ink {

// The first issue whose characters begin with ids wins: {3} finds {3, -4}, and empty ids find the
// first issue. The size test keeps std::equal from reading past a shorter list.
std::vector<Issue>::iterator Verify::GetIssue(const Ids& ids) {
  return std::find_if(issues_.begin(), issues_.end(), [&](const Issue& issue) {
    return issue.characters.size() >= ids.size() && std::equal(ids.begin(), ids.end(), issue.characters.begin());
  });
}

bool Verify::IsComplete(const Ids& ids) {
  const auto issue = GetIssue(ids);
  return issue != issues_.end() && issue->complete;
}

std::u16string Verify::GetTaggerComment(const Ids& ids) {
  const auto issue = GetIssue(ids);
  return issue == issues_.end() ? std::u16string() : issue->tagger_comment;
}

std::u16string Verify::GetVerifierComment(const Ids& ids) {
  const auto issue = GetIssue(ids);
  return issue == issues_.end() ? std::u16string() : issue->verifier_comment;
}

// The reference points into the vector, so adding another issue may invalidate it.
Issue& Verify::Named(const Ids& ids) {
  const auto issue = GetIssue(ids);
  if (issue != issues_.end()) return *issue;
  issues_.emplace_back().characters = ids;
  return issues_.back();
}

}  // namespace kavrin::ink
