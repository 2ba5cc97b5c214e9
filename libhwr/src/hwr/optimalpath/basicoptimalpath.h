#pragma once

#include <optional>
#include <string_view>

#include "hwr/recognizer/recognizer.h"

namespace kavrin::hwr {

// Joins the blocks of a line into ranked texts. A path covers the parts of the line in order with cells of the block
// matrix, one candidate chosen in each; the texts of its cells form words (segments). The search is best-first over a
// bounded list of open paths. A script's search overrides the hooks.
class BasicOptimalPath : public ProcessorPrototype {
 public:
  // Open paths that pruning keeps, and how many set it off.
  static constexpr uint32_t kSearchPathSize = 100;
  static constexpr uint32_t kMaxSearchPathSize = 1000;
  // With so many followed paths, and so many more for each part, a line is taken to its end without looking for better
  // ones. Written text rarely needs half of them.
  static constexpr uint32_t kMaxFollowedPathSize = 1000;
  static constexpr uint32_t kMaxFollowedOfPart = 25;
  // The search ends with this many complete paths.
  static constexpr uint32_t kMaxResultPathSize = 100;

  // Ranks last and is never followed.
  static constexpr int32_t kInfinite = 0x7fffffff;

  // A cell of a path: the parts first to last with one of the block's candidates.
  struct Link {
    uint32_t first;
    uint32_t last;
    uint32_t candidate;
  };

  // A word of a path. The hook keeps its running total in sum.
  struct Segment {
    std::u16string_view text;
    uint32_t text_id = 0;  // the same for the same text within a line; ids are dense
    int64_t sum = 0;
    int32_t count = 1;  // cells
  };

  // A finished reading of the line.
  struct Path {
    MutableArray<Link> links;
    MutableArray<WideString> words;
    int32_t score;
  };

  // What a script says about the gap between two blocks; 0 offers no word break.
  using SpaceType = int32_t;

  explicit BasicOptimalPath(Context* context) : context_(context) {}

  BasicOptimalPath* Clone() const override { return new BasicOptimalPath(context_); }

  // Fills `out` with the line's texts, best first and each once. 2 for a matrix without parts or whose first part no
  // candidate covers.
  Result Run(const Recognizer::BlockMatrix& matrix, Recognizer::Candidates* out);

  // Appends the texts of each word that the line is cut into; one list, unless a script's search finds words.
  virtual Result ReadWords(const Recognizer::BlockMatrix& matrix, MutableArray<Recognizer::Candidates>& words);
  // May change the order of the words' texts by what stands beside them.
  virtual void FinishLine(MutableArray<Recognizer::Candidates>&) {}

 protected:
  // A script whose scores cost much looks at fewer paths.
  virtual uint32_t max_followed(uint32_t parts) const { return kMaxFollowedPathSize + kMaxFollowedOfPart * parts; }
  // Called before each line: the answers remembered for the last one are void.
  virtual void BeginLine() {}
  virtual SpaceType SpaceSplit(const Recognizer::Block&, const Recognizer::Block&) { return 0; }
  virtual bool IsSpaceSplit(SpaceType type, std::u16string_view) { return type != 0; }
  // The score of a segment to whose text a candidate was just added. `complete` tells that the path covers the line.
  virtual int32_t ComputeScore(bool complete, Segment* segment, int32_t candidate_score);
  // What ComputeScore answers at most for this segment, if that is known without looking at its text. The search then
  // asks ComputeScore only for the paths for which it matters; the readings are the same.
  virtual std::optional<int32_t> BoundScore(const Segment&, int32_t) const { return std::nullopt; }
  // The answer where checks can only lower the mean of the cells' scores.
  static std::optional<int32_t> MeanScore(const Segment& segment, int32_t candidate_score) {
    if (candidate_score < 0 || segment.sum < 0) return std::nullopt;
    return ClampToInt32((segment.sum + candidate_score) / segment.count);
  }
  // May change the finished readings.
  virtual Result CheckDictionary(const Recognizer::BlockMatrix&, MutableArray<Path>&) { return kSuccess; }

  Context* context_;

 private:
  Result MakeCandidates(const Recognizer::BlockMatrix& matrix, const MutableArray<Path>& results,
                        Recognizer::Candidates* out);
  friend class PathSearch;
};

}  // namespace kavrin::hwr
