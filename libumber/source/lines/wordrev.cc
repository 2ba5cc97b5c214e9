/*
 * Replaces the best path's reading by one that is a word, if such a word costs little more.
 * WORD_CheckWordRevision picks the limits by the first character, and for a good score only
 * restores accents. Otherwise FindWord tries the leading paths, in the combinations that
 * SetLastCandidates admits and WORDREV_GetNextMixCase counts through. A word that is found
 * overwrites the first candidates in the recognition results, and its path moves to the front.
 */
#include "lines/wordrev.h"

#include <algorithm>
#include <utility>

#include "common/calls.h"
#include "common/candidates.h"
#include "common/charclass.h"
#include "lines/worddict.h"

namespace umber {
namespace {

// What is tried.
struct Limits {
  int32_t gate;  // paths with better scores only get their accents checked
  int32_t window;
  int longest;
  int32_t sure;  // the best candidate of a distance up to this one stays
  int alternatives;
  int paths;
};
constexpr Limits kLimits = {700, 500, 10, 60, 5, 5};
constexpr Limits kBopomofoLimits = {0, 1500, 5, 0, 5, 10};

// A path's characters with the codes and distances of their best candidates.
struct Reading {
  char16_t codes[kMaxDictWord];
  int32_t distances[kMaxDictWord];
  int32_t sum;
};

tagCANDINFO& Candidate(const tagBSEGMENT& character, int i) { return character.pudResult->udCandList[i]; }

bool RestoreAccents(const tagKAVRC& rc, tagPATHCANDIDATE& path, int longest) {
  if ((rc.nRecogMode & kLetterModes) == 0 || path.nChar < 2 || path.nChar > longest) return false;
  char16_t word[kMaxDictWord];
  for (int i = 0; i < path.nChar; ++i) word[i] = Candidate(path.udSeg[i], 0).unCode;
  if (!kavCheckWordInDictApprox(rc, {word, static_cast<size_t>(path.nChar)})) return false;
  for (int i = 0; i < path.nChar; ++i) Candidate(path.udSeg[i], 0).unCode = word[i];
  return true;
}

// For each character, the last candidate that is tried. They are admitted in the order of what they lose, until there
// are too many combinations.
void SetLastCandidates(const Limits& limits, const tagPATHCANDIDATE& path, uint8_t* last) {
  constexpr int kMaxCombinations = 3125;
  struct Alternative {
    int32_t loss;
    int character;
    auto operator<=>(const Alternative&) const = default;
  } alternatives[kMaxDictWord * kMaxCandidates];
  int count = 0;
  for (int i = 0; i < path.nChar; ++i) {
    const int32_t distance = Candidate(path.udSeg[i], 0).nDist;
    const int end = distance <= limits.sure ? 1 : std::min(path.udSeg[i].pudResult->nCand, limits.alternatives);
    for (int k = 1; k < end; ++k) {
      const int32_t loss = Candidate(path.udSeg[i], k).nDist - distance;
      // The break takes the candidates to be in order of distance. The counts in last need that
      // order as well: the second one admitted for a character has to be its candidate 2.
      if (loss > limits.window) break;
      alternatives[count++] = {loss, i};
    }
  }
  std::sort(alternatives, alternatives + count);
  int combinations = 1;
  for (const Alternative* a = alternatives; a < alternatives + count; ++a) {
    // The product holds last + 1 as a factor, so the division is exact. With 2 and 1 choices, one
    // more for the second character makes 2 / 1 * 2 = 4. The limit of 3125 lets five characters
    // have five choices each; the alternative that would exceed it isn't admitted.
    combinations = combinations / (last[a->character] + 1) * (last[a->character] + 2);
    if (combinations > kMaxCombinations) break;
    ++last[a->character];
  }
}

// The cheapest combination of candidates that is a word. The path's own reading wins if it is one.
bool FindWord(const tagKAVRC& rc, const Limits& limits, const tagPATHCANDIDATE& path, Reading* best) {
  const int n = path.nChar;
  uint8_t digits[kMaxDictWord] = {};
  uint8_t last[kMaxDictWord] = {};
  SetLastCandidates(limits, path, last);
  best->sum = INT32_MAX;
  bool is_first = true;
  do {
    Reading reading;
    reading.sum = 0;
    bool has_letter = false;  // a single Hangul letter
    for (int i = 0; i < n; ++i) {
      const tagCANDINFO& candidate = Candidate(path.udSeg[i], digits[i]);
      reading.codes[i] = candidate.unCode;
      reading.distances[i] = candidate.nDist;
      reading.sum += candidate.nDist;
      has_letter |= candidate.unCode >= 0x3131 && candidate.unCode <= 0x3163;
    }
    const bool is_wanted = reading.sum <= best->sum && !(has_letter && (rc.nRecogMode & kJasoModes) != 0);
    const std::span<char16_t> word(reading.codes, n);
    // The exact search comes first, so a word with the right accents stays as it is. The
    // approximate one writes its accents into reading.codes through the span, and best then takes
    // them over.
    if (is_wanted && (kavCheckWordInDict({reading.codes, word.size()}) || kavCheckWordInDictApprox(rc, word))) {
      *best = reading;
      if (is_first) return true;
    }
    is_first = false;
  } while (WORDREV_GetNextMixCase(digits, last, n));
  return best->sum != INT32_MAX;
}

}  // namespace

bool WORDREV_GetNextMixCase(uint8_t* digits, const uint8_t* limits, int n) {
  // Works like a counter: a digit at its limit goes back to 0, and the one to its left is raised.
  // Limits of 1 and 2 give 00, 01, 02, 10, 11, 12.
  for (int i = n - 1; i >= 0; --i) {
    if (digits[i] < limits[i]) {
      ++digits[i];
      return true;
    }
    digits[i] = 0;
  }
  return false;
}

void RestoreCapitalI(const tagKAVRC& rc, const tagPATHCANDIDATE& path) {
  const int n = path.nChar;
  if (n == 0 || n > kMaxDictWord || Candidate(path.udSeg[0], 0).unCode != 'l' || !IsSameMode(rc, 'I')) return;
  char16_t codes[kMaxDictWord];
  for (int i = 0; i < n; ++i) codes[i] = Candidate(path.udSeg[i], 0).unCode;
  const std::u16string_view word(codes, static_cast<size_t>(n));
  if (n > 2 && kavCheckWordInDict(word)) return;  // "ls" is a word, too
  // word is a view of codes, so the check below sees the capital.
  codes[0] = 'I';
  if (n == 1 || kavCheckWordInDict(word)) MakeFirstCand(*path.udSeg[0].pudResult, 'I', rc.nCandidate);
}

bool WORD_CheckWordRevision(const tagKAVRC& rc, tagPATHCANDIDATE* paths, int count) {
  const char16_t first = paths[0].nChar == 0 ? 0 : Candidate(paths[0].udSeg[0], 0).unCode;
  const int longest = GetDictMaxWordLen();
  if (first == 0 || longest == 0) return false;
  const Limits& limits = IsBPMFMode(first) ? kBopomofoLimits : kLimits;
  if (paths[0].nScore <= limits.gate) return RestoreAccents(rc, paths[0], longest);

  // Scores are ten times a mean distance, hence the factor. With a score of 1500 and a window of
  // 500, a word must score below 6500.
  const int32_t worst = paths[0].nScore + 10 * limits.window;
  int32_t best = INT32_MAX;
  for (int p = 0; p < std::min(count, limits.paths); ++p) {
    tagPATHCANDIDATE& path = paths[p];
    const int least = (rc.nRecogMode & kBopomofoMode) != 0 ? 1 : 2;
    if (path.nChar < least || path.nChar > std::min(longest, limits.longest)) continue;
    // Ends the loop instead of skipping the path, which counts on paths in order of their scores.
    if (path.nScore >= worst || path.nScore > best) break;
    Reading reading;
    if (!FindWord(rc, limits, path, &reading)) continue;
    // Distances of 170 and 150 give 10 * 320 / 2 = 1600.
    const int32_t score = 10 * reading.sum / path.nChar;
    if (score >= worst || score > best) continue;
    for (int i = 0; i < path.nChar; ++i) {
      tagCANDINFO& candidate = Candidate(path.udSeg[i], 0);
      candidate.unCode = reading.codes[i];
      candidate.nDist = reading.distances[i];
    }
    path.nScore = best = score;
    // The former first path goes to place p, which the loop is done with, so no path is tried
    // twice.
    std::swap(paths[0], path);
  }
  return best != INT32_MAX;
}

}  // namespace umber
