#pragma once

#include "line_engine/engine.h"
#include "line_engine/line/path_search.h"
#include "line_engine/line/read_run.h"

namespace line_engine {

struct LineRequest {
  CharacterRequest characters;  // its memory and box are the line's own
  // Two searches, and the better list comes first. Either may be missing; if both are the same, one search does.
  const LineModel* simplified = nullptr;
  const LineModel* traditional = nullptr;
};

// Reads a line of writing. It keeps what it found out, so that a line may be read again and again while it is written:
// then only blocks that changed are read anew. It lives in the caller's workspace and is Reset before anything else.
class LineRecognizer {
 public:
  void Reset();
  bool IsBusy() const { return busy_ == BusyMark(); }

  // The first `count` entries of the ink; without an ink end among them there is more to come, and the last block is
  // left out. kNoResult when there is no text, kNothing when it is called from within itself. The texts of the last
  // call then stay.
  Result Recognize(const InkPoint* ink, int count, const LineRequest& request);

  // A gesture becomes the only text.
  bool ReadGesture(const InkPoint* ink, const LineRequest& request);

  const LineTexts& texts() const { return texts_; }
  // See TVRC_GetCharacterInk.
  InkRange InkOf(int text, int place) const;

  // Reads a character of a text once more. `request` as for Recognize.
  void ReadCharacter(const InkPoint* ink, int text, int place, const LineRequest& request, Cell* cell);

  // Makes one character of those from `first` to `last` in a text. False when they can't be one.
  bool JoinCharacters(const InkPoint* ink, int text, int first, int last, const LineRequest& request);

  // Shows in the ink where the characters of a text end: the last stroke's end becomes kCharacterEnd. The same for no
  // text takes the marks away.
  void MarkCharacterEnds(int text, InkPoint* ink) const;

 private:
  void ReadBlocks(const InkPoint* ink, int first, int last, const LineRequest& request, Cell* cell);
  Result RecognizeBlocks(const InkPoint* ink, int count, const LineRequest& request);
  // Fills the lattice for all runs that end before a block.
  void ReadRuns(const InkPoint* ink, int end, const LineRequest& request);
  bool Search(const LineModel* model, const InkPoint* ink, const LineRequest& request, LineTexts* texts);
  void MergeTexts();

  // The workspace may hold anything at first, but hardly this.
  uintptr_t BusyMark() const { return reinterpret_cast<uintptr_t>(this) + 0x01020304; }

  uintptr_t busy_;
  bool finished_;  // the last ink had an end
  int covered_;    // leading blocks that the texts are made of
  int read_;       // leading blocks whose runs the lattice has
  Blocks blocks_;
  Lattice lattice_;
  PathSearch search_;
  LineTexts texts_, simplified_, traditional_;
  Candidate memory_[kCharacterWorkSpace / sizeof(Candidate)];
};

inline constexpr InkPoint kCharacterEnd{0, InkPoint::kMark};

// How many strokes there are, and whether the ink ends among these entries.
int CountStrokes(const InkPoint* ink, int count, bool* finished);

}  // namespace line_engine
