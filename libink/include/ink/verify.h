#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace kavrin::ink {

// A finding about some characters of a sample, with the comments of those who label and those who check.
struct Issue {
  bool complete = false;
  std::vector<int32_t> characters;  // ids
  std::u16string tagger_comment;
  std::u16string verifier_comment;
};

// The findings about a sample. A list of character ids names the first issue whose own list begins with it; setting
// something for a list that names none adds an issue.
class Verify {
 public:
  using Ids = std::vector<int32_t>;

  explicit Verify(int32_t number) : number_(number) {}

  int32_t GetNumber() const { return number_; }
  std::vector<Issue>::const_iterator IssueBegin() const { return issues_.begin(); }
  std::vector<Issue>::const_iterator IssueEnd() const { return issues_.end(); }
  std::vector<Issue>::iterator GetIssue(const Ids& ids);

  bool IsHaveIssue(const Ids& ids) { return GetIssue(ids) != issues_.end(); }
  bool IsComplete(const Ids& ids);
  std::u16string GetTaggerComment(const Ids& ids);
  std::u16string GetVerifierComment(const Ids& ids);

  void AddIssue(const Issue& issue) { issues_.push_back(issue); }
  void SetComplete(const Ids& ids, bool complete) { Named(ids).complete = complete; }
  void SetTaggerComment(const Ids& ids, std::u16string comment) { Named(ids).tagger_comment = std::move(comment); }
  void SetVerifierComment(const Ids& ids, std::u16string comment) { Named(ids).verifier_comment = std::move(comment); }

 private:
  Issue& Named(const Ids& ids);

  int32_t number_;
  std::vector<Issue> issues_;
};

}  // namespace kavrin::ink
