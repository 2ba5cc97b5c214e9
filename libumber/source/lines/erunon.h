#pragma once

#include "common/segments.h"
#include "lines/spanreader.h"

// Words read stroke by stroke, in writing order. After each stroke there is a list of the best texts that end there;
// each text goes on with every character that the next one to six strokes may be. Here stands what the rules of this
// search share.
namespace umber {

// A text: its last character, and where the text before that one is found.
struct t_Result {
  int32_t nDist;      // of all characters
  char16_t unCode;    // 0: nothing was written yet
  int16_t cStrokes;   // of the last character, with those behind it that nothing could read
  int16_t nRead;      // without them
  int16_t nPrevious;  // index of the text before, among those that end where this character begins
  int16_t unContext;  // see RUNON_CheckContext
  tagKAVRECT udRect;  // of the last character
};

// The texts by the number of strokes they take, best first.
class RunonPaths {
 public:
  // width: how many texts are kept for each end. False without memory.
  bool Start(int strokes, int width);

  int count(int end) const { return counts_[end]; }
  const t_Result& Get(int end, int i) const { return paths_[end * width_ + i]; }
  // The best one, null when there is none.
  const t_Result* Best(int end) const { return counts_[end] == 0 ? nullptr : &Get(end, 0); }
  // Behind those that are as good.
  void Insert(int end, const t_Result& path);

 private:
  int width_;
  int counts_[kMaxStrokes + 1];
  kavrin::MutableArray<t_Result> paths_;
};

// What a character's shape allows it to be.
enum CharType { kLowerShape, kUpperShape, kDigitShape, kBothCases, kDigitOrLetter, kOtherShape };
CharType RUNON_GetCharType(char16_t code);
// The same for a character that is known not to be the simplest of its shapes.
CharType RefineCharType(CharType type, char16_t code);

// How plausible a text's mixture of cases and digits is: the state after one more character. kDeadContext for one that
// no word has. is_first: the character stands at the beginning.
inline constexpr int kDeadContext = 255;
int RUNON_CheckContext(int state, char16_t code, bool is_first);

// A span as one character, with its candidates.
struct RunonSpan {
  const tagKAVRC& rc;
  const SpanReader& reader;
  const RunonPaths& paths;
  int first, end;  // strokes
  tagKAVRESULT& result;

  int strokes() const { return end - first; }
  char16_t& code() const { return result.udCandList[0].unCode; }
  int32_t& distance() const { return result.udCandList[0].nDist; }
};

}  // namespace umber
