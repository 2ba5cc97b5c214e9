#include "wrapper/runon.h"

#include <utility>

#include "common/kavpen.h"
#include "libhwr/blocksegmentation.h"
#include "libhwr/converter.h"
#include "lines/mixrunon.h"

namespace umber {

using kavrin::hwr::Converter;
using kavrin::hwr::Recognizer;

bool MReadKoreanWords(const tagKAVRC& rc, const tagKAVINK& ink, kavrin::MutableArray<Recognizer::BlockMatrix>& words) {
  tagKAVRC mode = rc;
  SetMixedMode(mode);
  SetOrgMode(mode);
  SpanReader reader(ink);
  MixedLine line;
  kavrin::hwr::Trace trace;
  if (Converter::ConvertInk(ink, trace) != kavrin::kSuccess ||
      !Korean_BlockSegmentation(trace, std::max(reader.width(), reader.height()), line.blocks) ||
      !MIXRUNON_ReadWords(mode, reader, line)) {
    return false;
  }
  bool begins_word = true;
  for (int i = 0; i < line.count; ++i) {
    begins_word |= i == 0 || !line.words[i - 1].goes_on;
    Recognizer::BlockMatrix matrix;
    if (Converter::ConvertMatrix(line.words[i], Converter::kMixedMatrix, matrix) != kavrin::kSuccess) return false;
    // The path search gives up a line that has a word without readings.
    if (matrix.dimension() == 0) continue;
    matrix.continues_word = !begins_word;
    begins_word = false;
    if (!words.PushBack(std::move(matrix))) return false;
  }
  return true;
}

}  // namespace umber
