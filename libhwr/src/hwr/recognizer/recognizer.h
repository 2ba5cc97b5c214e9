#pragma once

#include "hwr/segmentation/segmentation.h"
#include "porting/memoryblock.h"
#include "porting/sort.h"
#include "porting/stream.h"
#include "porting/string.h"

namespace kavrin::hwr {

// The adapter over one recognition engine. Those that read an ink cell by cell derive from CellRecognizer.
class Recognizer : public ProcessorPrototype {
 public:
  static constexpr int32_t kNoScore = 0x7fffffff;

  // One alternative. Higher scores are better; kNoScore ranks last.
  struct Candidate {
    WideString text;
    int32_t score = 0;
    int32_t stroke_count = 0;  // the strokes that it took
    int32_t spare = 0;
  };
  using Candidates = MutableArray<Candidate>;

  // What a recognizer says of one cell.
  struct Block {
    Candidates candidates;
    Rect bound = {0, 0, 0, 0};
    bool empty = false;              // recognised, but nothing found
    MutableArray<uint32_t> indexes;  // the last one is the stroke count of texts that end here
  };
  struct BlockMatrix : TriangularMatrix<Block> {
    bool continues_word = false;  // of the matrix before it: the word was too long for one search
    int32_t latin_score = 0;      // that of its best reading, where this has no other letters than Latin ones
  };

  // An ink at the end of its way through a chain's stages.
  struct Ink {
    const Trace& written;                                 // as the caller gave it
    const Trace& prepared;                                // by the preprocessors
    FeatureMap& features;                                 // of the prepared one, as the cells
    const MutableArray<Segmentation::CellMatrix>& cells;  // for each group of strokes; none without segmentation
  };

  // What was read.
  struct Reading {
    MutableArray<Candidates> positions;  // of the text: a character, a word or a whole line each, best first
    bool is_ranked = false;              // the order is final, else the language model ranks them
    MutableArray<BlockMatrix> words;     // or what each run of strokes may be: the path search makes positions of it
  };

  using ProcessorPrototype::Initialize;

  virtual Result Initialize(const MemoryBlock<unsigned char>&) { return Initialize(); }
  virtual Result GetMemoryBlock(BasicOMStream<char, CharTraits<char>>&) { return kNotSupported; }

  virtual Result Run(const Ink& ink, Reading& reading) = 0;
};

using RecognizerManager = ProcessorManager<Recognizer>;

// Best first; a candidate without a score goes last.
inline void SortByScore(Recognizer::Candidates& candidates) {
  Sort(candidates.begin(), candidates.end(), [](const Recognizer::Candidate& a, const Recognizer::Candidate& b) {
    return a.score != Recognizer::kNoScore && (b.score == Recognizer::kNoScore || a.score > b.score);
  });
}

}  // namespace kavrin::hwr
