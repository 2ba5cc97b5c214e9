#include "wrapper/runon.h"

#include <algorithm>
#include <span>
#include <utility>

#include "common/charclass.h"
#include "common/kavpen.h"
#include "common/segmentation.h"
#include "libhwr/blocksegmentation.h"
#include "libhwr/converter.h"
#include "lines/mixpath.h"
#include "lines/mixrunon.h"
#include "lines/worddict.h"

namespace umber {

using kavrin::hwr::Converter;
using kavrin::hwr::Recognizer;

namespace {

// The framework's search knows no Latin words, and takes "lo" for a b. What the engine's own search finds in the
// vocabulary stands in the matrix as one reading of the whole word. The search changes the word's distances.
bool AddLatinWord(const tagKAVRC& rc, tagMATRIXLST& word, Recognizer::BlockMatrix& matrix) {
  SegmentPart part;
  if (!GetNextPart(word, 0, &part) || part.first != 0 || part.last + 1 != word.udForm.nBlock) return true;
  tagPATHCANDIDATE paths[kMaxMixedPaths];
  const int count = MIXPATH_PostProcess(rc, word, part, paths);
  for (const tagPATHCANDIDATE& path : std::span(paths, count)) {
    Recognizer::Candidate candidate;
    for (int i = 0; i < path.nChar; ++i) {
      candidate.text += path.udSeg[i].pudResult->udCandList[path.udSeg[i].nCandIdx].unCode;
    }
    const std::u16string_view text = candidate.text;
    if (text.size() != static_cast<size_t>(path.nChar)) return false;
    // The framework knows better about Hangul and numbers.
    if (std::any_of(text.begin(), text.end(), [](char16_t code) { return code >= 0x3000; })) return true;
    if (std::all_of(text.begin(), text.end(), IsNumericMode)) return true;
    const int32_t score = Converter::ToScore(path.nScore / 10);
    if (&path == paths && score != Recognizer::kNoScore) matrix.latin_score = score;
    if (text.size() < 2 || !kavCheckWordInDict(text)) continue;
    Recognizer::Block& block = matrix.At(0, matrix.dimension() - 1);
    candidate.score = score;
    if (block.indexes.empty()) {
      const tagKAVRECT box = GetBoundRect(word.udForm, part.first, part.last);
      block.bound = {box.nLeft, box.nTop, box.nRight, box.nBottom};
      if (!block.indexes.PushBack(word.udForm.Boundary(part.last + 1))) return false;
    }
    return block.candidates.PushBack(std::move(candidate));
  }
  return true;
}

}  // namespace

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
    const bool is_whole = begins_word && !line.words[i].goes_on;
    if (is_whole && (rc.nRecogMode & kLetterModes) != 0 && !AddLatinWord(mode, line.words[i], matrix)) return false;
    begins_word = false;
    if (!words.PushBack(std::move(matrix))) return false;
  }
  return true;
}

}  // namespace umber
