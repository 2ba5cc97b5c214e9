#pragma once

#include "hwr/segmentation/segmentation.h"
#include "porting/memoryblock.h"
#include "porting/sort.h"
#include "porting/stream.h"
#include "porting/string.h"

namespace kavrin::hwr {

// The adapter over one recognition engine. An adapter offers some of the Run forms; the others answer 9, not supported.
class Recognizer : public ProcessorPrototype {
 public:
  // Ids by which the engine handler picks the road of an ink.
  enum Id : int32_t {
    kApexorId = 5001,
    kUmberId = 5002,
    kThaiId = 5003,
    kSkimwriteId = 5004,
    kCorvistaId = 5007,
    kMultiRecognizerId = 5010,
  };

  static constexpr int32_t kNoScore = 0x7fffffff;

  // One alternative. Higher scores are better; kNoScore ranks last.
  struct Candidate {
    WideString text;
    int32_t score = 0;
    int32_t stroke_count = 0;  // strokes processed up to the end of this candidate's ink
    int32_t spare = 0;
  };
  using Candidates = MutableArray<Candidate>;

  // What a recognizer says of one cell.
  struct Block {
    Candidates candidates;
    int32_t cell_word = 0;
    Rect bound = {0, 0, 0, 0};
    bool empty = false;              // recognised, but nothing found
    MutableArray<uint32_t> indexes;  // the last one is the stroke count of texts that end here
  };
  using BlockMatrix = TriangularMatrix<Block>;

  using ProcessorPrototype::Initialize;

  virtual int32_t get_id() const = 0;
  virtual Result Initialize(const MemoryBlock<unsigned char>&) { return Initialize(); }
  virtual Result GetMemoryBlock(BasicOMStream<char, CharTraits<char>>&) { return kNotSupported; }

  // The parts of each line into candidate lists.
  virtual Result Run(const Trace&, const MutableArray<MutableArray<Segmentation::Part>>&, MutableArray<Candidates>&) {
    return kNotSupported;
  }
  // The whole trace as one character.
  virtual Result Run(const Trace&, Candidates&) { return kNotSupported; }
  // The whole trace into candidate lists, without and with a box for each.
  virtual Result Run(const Trace&, MutableArray<Candidates>&) { return kNotSupported; }
  virtual Result Run(const Trace&, MutableArray<Candidates>&, MutableArray<Rect>&) { return kNotSupported; }
  // One matrix of cells into one of blocks.
  virtual Result Run(const Trace&, FeatureMap&, const Segmentation::CellMatrix&, BlockMatrix&) { return kNotSupported; }
  // The whole trace into matrices of blocks.
  virtual Result Run(const Trace&, FeatureMap&, MutableArray<BlockMatrix>&) { return kNotSupported; }
};

using RecognizerManager = ProcessorManager<Recognizer>;

// Best first; a candidate without a score goes last.
inline void SortByScore(Recognizer::Candidates& candidates) {
  Sort(candidates.begin(), candidates.end(), [](const Recognizer::Candidate& a, const Recognizer::Candidate& b) {
    return a.score != Recognizer::kNoScore && (b.score == Recognizer::kNoScore || a.score > b.score);
  });
}

}  // namespace kavrin::hwr
