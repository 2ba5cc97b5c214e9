/*
 * Turns the engine's ink and readings into the framework's traces and block matrices, and the
 * framework's texts back into the engine's results. The engine rates by distance, where less is
 * better, the framework by score, where more is better, so a reading passes through the conversion
 * that the matrix type selects. Nothing is kept between calls.
 */
#include "libhwr/converter.h"

#include "common/segmentation.h"
#include "porting/utility/scorenormalizer.h"

namespace kavrin::hwr {
namespace {

using umber::tagCANDINFO;
using umber::tagKAVINK;
using umber::tagKAVRECT;
using umber::tagKAVRESULT;

// Distances above 120 are no readings.
const LinearScoreNormalizer<int> kMixedScores(-208333, 120, 0, 0, Recognizer::kNoScore, 5000, false);

// Applied one way and in mixed lines only: c brings C, but C doesn't bring c. A code may have
// several rows, as v does with V and u.
constexpr struct {
  char16_t code;
  char16_t alternate;
} kAlternates[] = {{'c', 'C'}, {'o', 'O'}, {'p', 'P'}, {'s', 'S'}, {'u', 'U'}, {'v', 'V'},
                   {'w', 'W'}, {'x', 'X'}, {'z', 'Z'}, {'h', 'n'}, {'v', 'u'}};
constexpr int32_t kAlternatePenalty = 10;

// The division rounds down, so tiny distances cost nothing: 6 gives 5000, 100 gives 5000 - 16 =
// 4984 and 30000 gives 2. Negative distances count as 0.
int32_t GetAlnumScore(int32_t distance) {
  return distance > umber::kUnread ? Recognizer::kNoScore : 5000 - 833 * std::max(distance, 0) / 5000;
}

bool Add(char16_t code, int32_t score, Recognizer::Candidates& out) {
  Recognizer::Candidate candidate;
  candidate.text += code;
  candidate.score = score;
  return out.PushBack(std::move(candidate));
}

bool ConvertResult(const tagKAVRESULT& result, Converter::MatrixType type, Recognizer::Candidates& out) {
  for (int i = 0; i < result.nCand; ++i) {
    const tagCANDINFO& candidate = result.udCandList[i];
    const bool is_mixed = type == Converter::kMixedMatrix;
    const int32_t score = is_mixed ? kMixedScores.Convert(candidate.nDist) : GetAlnumScore(candidate.nDist);
    if (score == Recognizer::kNoScore) continue;
    if (!Add(candidate.unCode, score, out)) return false;
    for (const auto& [code, alternate] : kAlternates) {
      // The alternate may fall below 0 and is still kept: a z at distance 120 scores 0 and its Z
      // -10.
      if (is_mixed && code == candidate.unCode && !Add(alternate, score - kAlternatePenalty, out)) return false;
    }
  }
  return true;
}

}  // namespace

Result Converter::ConvertInk(const tagKAVINK& ink, Trace& trace) {
  trace.Clear();
  // Room for one item per point and one mark per stroke, so the results of PushBack below needn't
  // be checked.
  if (!trace.Reserve(size_t{0} + ink.nPoints + ink.nStrokes)) return kOutOfMemory;
  for (int i = 0; i < ink.nStrokes; ++i) {
    // unStrokeEnd[i] is where stroke i begins. An empty stroke gets no mark either.
    if (ink.unStrokeEnd[i] == ink.unStrokeEnd[i + 1]) continue;
    for (int k = ink.unStrokeEnd[i]; k < ink.unStrokeEnd[i + 1]; ++k) {
      trace.PushBack({ink.udPoints[k].x, ink.udPoints[k].y, 0});
    }
    trace.PushBack(Trace::Mark(Trace::kEndStroke));
  }
  return kSuccess;
}

Result Converter::ConvertMatrix(const umber::tagMATRIXLST& word, MatrixType type, Recognizer::BlockMatrix& matrix) {
  int n = 0;
  umber::SegmentPart part{0, -1};
  while (GetNextPart(word, part.last + 1, &part)) n += part.last + 1 - part.first;
  if (!matrix.Resize(n)) return kOutOfMemory;
  int left_out = 0;  // before the part
  part = {0, -1};
  for (int end = 0; GetNextPart(word, end, &part); end = part.last + 1) {
    // With readings for blocks 1 and 3-4 of five, left_out is 1 and then 2, so they land in rows 0
    // and 1-2.
    left_out += part.first - end;
    for (int first = part.first; first <= part.last; ++first) {
      for (int last = first; last <= part.last; ++last) {
        const tagKAVRESULT* result = word.Result(first, last);
        if (result == nullptr) continue;
        Recognizer::Block& block = matrix.At(first - left_out, last - left_out);
        const tagKAVRECT box = GetBoundRect(word.udForm, first, last);
        block.bound = {box.nLeft, box.nTop, box.nRight, box.nBottom};
        if (!block.indexes.PushBack(word.udForm.Boundary(last + 1)) ||
            !ConvertResult(*result, type, block.candidates)) {
          matrix.Clear();
          return kOutOfMemory;
        }
      }
    }
  }
  return kSuccess;
}

int32_t Converter::ToScore(int32_t distance) { return kMixedScores.Convert(distance); }

int Converter::ConvertCandidates(const MutableArray<Recognizer::Candidates>& words, tagKAVRESULT* results) {
  uint32_t ranks = words.empty() ? 0 : umber::kMaxCandidates;
  for (const auto& word : words) ranks = std::min(ranks, word.size());
  int count = 0;
  for (uint32_t rank = 0; rank < ranks; ++rank) {
    WideString text;
    for (const auto& word : words) {
      if (&word != words.begin()) text += u' ';
      text.Append(word[rank].text);
    }
    if (text.size() > umber::kMaxResults) {
      KAVRIN_LOG(kWarning, "Text truncated\n");
      text.Resize(umber::kMaxResults);
    }
    // count only grows, so a longer text clears just the characters it adds and keeps the earlier
    // ranks in the others.
    for (int size = static_cast<int>(text.size()); count < size; ++count) results[count].Clear();
    for (uint32_t i = 0; i < text.size(); ++i) {
      results[i].udCandList[rank].unCode = text[i];
      results[i].nCand = static_cast<int32_t>(ranks);
    }
  }
  return count;
}

}  // namespace kavrin::hwr
