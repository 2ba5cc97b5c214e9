#include "wrapper/runon.h"

#include <utility>

#include "libhwr/blocksegmentation.h"
#include "libhwr/converter.h"
#include "lines/mixrunon.h"

namespace umber {
namespace {

using kavrin::hwr::Converter;
using kavrin::hwr::Recognizer;

kavrin::MutableArray<Recognizer::BlockMatrix> _hwr_matrix_array;

}  // namespace

int MRunonRecognize(const tagKAVRC& rc, const tagKAVINK& ink, tagKAVRESULT* results, int max) {
  return MIXRUNON_Recognize(rc, ink, results, max);
}

void MRunonRecognize(const tagKAVRC& rc, const tagKAVINK& ink) {
  tagKAVRC mode = rc;
  SetOrgMode(mode);
  SpanReader reader(ink);
  MixedLine line;
  kavrin::hwr::Trace trace;
  if (Converter::ConvertInk(ink, trace) != kavrin::kSuccess ||
      !Korean_BlockSegmentation(trace, std::max(reader.width(), reader.height()), line.blocks) ||
      !MIXRUNON_ReadWords(mode, reader, line)) {
    return;
  }
  for (int i = 0; i < line.count; ++i) {
    Recognizer::BlockMatrix matrix;
    if (Converter::ConvertMatrix(line.words[i], Converter::kMixedMatrix, matrix) != kavrin::kSuccess) return;
    // The path search gives up a line that has a word without readings.
    if (matrix.dimension() > 0 && !_hwr_matrix_array.PushBack(std::move(matrix))) return;
  }
}

bool HasHwrMatrix() { return !_hwr_matrix_array.empty(); }
void MGetHwrMatrix(kavrin::MutableArray<Recognizer::BlockMatrix>& out) { out = std::exchange(_hwr_matrix_array, {}); }
void ClearHwrMatrix() { _hwr_matrix_array.DestroyAllocData(); }

}  // namespace umber
