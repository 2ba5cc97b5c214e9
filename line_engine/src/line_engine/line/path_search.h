#pragma once

#include "line_engine/line/blocks.h"
#include "line_engine/line/lattice.h"
#include "line_engine/line_model.h"
#include "line_engine/user_pairs.h"

namespace line_engine {

// A text for the first blocks of a line. The lower the total, the better.
struct Path {
  int16_t recognition;  // mean distance of the characters
  int16_t language;
  int16_t segmentation;
  int16_t geometry;
  uint32_t total;
  uint32_t hash;  // of the text
  uint8_t length;
  uint8_t characters;
  uint16_t text[kMaxLineCodes + 1];
  uint8_t ends[kMaxLineText + 1];

  bool IsFull() const { return length >= kMaxLineText || characters >= kMaxLineText; }
  uint16_t LastCode(int back = 0) const;  // without spaces; 0 when there are fewer
  void Append(uint16_t code);
};

// The best paths that end at each block, 28 of them. Characters of up to seven blocks only look back that far.
class PathSearch {
 public:
  // The best texts for blocks 0 to `count` - 1, or as far as there is room in a text. On finished ink, spaces have to
  // be seen. `characters`: only texts of so many, 0 for all. False when there is none; `texts` stays as it was.
  bool Run(const LineModel& model, const Blocks& blocks, const Lattice& lattice, int count, bool finished,
           int characters, LineTexts* texts, const UserPairs& habits = UserPairs(nullptr));
  // Whether the last search ended for want of room.
  bool stopped() const { return stopped_; }
  void Reset() { stopped_ = false; }

 private:
  static constexpr int kPaths = 28;
  static constexpr int kPositions = 2 * kMaxRun;  // what can't be read at a line's end may be long

  struct List {
    int count;
    int worst;
    Path paths[kPaths];

    bool Takes(uint32_t total) const { return count < kPaths || total <= paths[worst].total; }
    void Insert(const Path& path);
    bool IsFull() const;
  };

  List& At(int block) { return lists_[block % kPositions]; }
  struct Request {
    const LineModel& model;
    const Blocks& blocks;
    const UserPairs& habits;
  };
  void Begin(const Request& request, const Cell& cell, int last);
  void Extend(const Request& request, const Cell& cell, int first, int last);

  bool stopped_;
  List lists_[kPositions];
};

}  // namespace line_engine
