#include "hwr/recognizer/cellrecognizer.h"

#include <algorithm>

namespace kavrin::hwr {

namespace {

// A letter that nothing matches, such as one in more strokes than any template has, would leave no way through its
// word. Where there is none, the strokes in the way may be read as nothing, so that the rest of the word comes out.
// False without memory.
bool PassOverUnread(Recognizer::BlockMatrix& blocks) {
  const uint32_t parts = blocks.dimension();
  MutableArray<uint32_t> unread;  // of the parts from here to the end
  if (!unread.Resize(parts + size_t{1}, 0)) return false;
  for (uint32_t first = parts; first-- > 0;) {
    unread[first] = unread[first + 1] + 1;
    for (uint32_t last = first; last < parts; ++last) {
      if (!blocks.At(first, last).candidates.empty()) unread[first] = std::min(unread[first], unread[last + 1]);
    }
  }
  if (unread[0] == 0 || unread[0] == parts) return true;
  for (uint32_t part = 0; part < parts; ++part) {
    Recognizer::Block& block = blocks.At(part, part);
    if (unread[part] != unread[part + 1] + 1 || !block.candidates.empty()) continue;
    if (!block.candidates.PushBack({}) || (block.indexes.empty() && !block.indexes.PushBack(part + 1))) return false;
  }
  return true;
}

}  // namespace

Result CellRecognizer::Run(const Ink& ink, Reading& reading) {
  const int32_t strokes = ink.written.CountStrokes();
  const auto add_character = [&](Candidates&& candidates) {
    for (Candidate& candidate : candidates) candidate.stroke_count = strokes;
    return reading.positions.PushBack(std::move(candidates));
  };
  if (ink.cells.empty()) {
    Candidates character;
    if (const Result result = Run(ink.prepared, character); result != kSuccess) return result;
    return add_character(std::move(character)) ? kSuccess : KAVRIN_FAIL(kOutOfMemory);
  }

  MutableArray<BlockMatrix>& blocks = reading.words;
  if (!blocks.Resize(ink.cells.size())) return KAVRIN_FAIL(kOutOfMemory);
  for (uint32_t i = 0; i < blocks.size(); ++i) {
    const Result result = Run(ink.prepared, ink.features, ink.cells[i], blocks[i]);
    if (result != kSuccess) return result;
    blocks[i].continues_word = ink.cells[i].continues_word;
  }
  if (context_->languages.single_character) {
    for (auto& matrix : blocks) {
      for (auto& block : matrix) {
        if (!add_character(std::move(block.candidates))) return KAVRIN_FAIL(kOutOfMemory);
      }
    }
    blocks.Clear();
    return kSuccess;
  }
  // Part of a gesture is none.
  if (context_->may_leave_out_strokes &&
      lm::PrimaryLanguage(context_->languages) != lm::LanguageRange::kGestureExtension) {
    for (auto& matrix : blocks) {
      if (!PassOverUnread(matrix)) return KAVRIN_FAIL(kOutOfMemory);
    }
  }
  return kSuccess;
}

}  // namespace kavrin::hwr
