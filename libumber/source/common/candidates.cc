/*
 * Keeps lists of candidates, nearest first, in two places: in a result, which counts its entries,
 * and in the engine's shared best-model arrays, whose unused places hold kNoCode at kNoMatch.
 * Templates enter the arrays by distance and may then be filtered by language. A result is loaded
 * into them when lists are merged or before pair rules run. The rules leave their verdict in the
 * arrays, and PairWiseRecognizer carries it back into the result.
 */
#include "common/candidates.h"

#include "common/calls.h"
#include "common/charclass.h"
#include "common/state.h"
#include "pairs/character.h"

namespace umber {
namespace {

constexpr tagCANDINFO kNoCandidate = {kNoCode, 0, kNoMatch, {}};

bool IsEmpty(char16_t code) { return code == kNoCode || code == 0; }

void SetBuffer(int i, const tagCANDINFO& candidate) {
  engine._ucMinModels[i] = candidate.unCode;
  engine._unMinDist[i] = candidate.nDist;
  engine._cModelInfo[i] = candidate.unModelInfo;
}

// The arrays have no room for a box, so the one returned is empty.
tagCANDINFO GetBuffer(int i) { return {engine._ucMinModels[i], engine._cModelInfo[i], engine._unMinDist[i], {}}; }

// The letter itself, or its other case when the template stands for both; 0 when the languages have neither.
char16_t FindInLanguages(const tagKAVRC& rc, char16_t code, uint16_t info) {
  if (MatchingEuroLang(rc, code)) return code;
  if ((info & kSharedModel) == 0) return 0;
  const char16_t other = IsUpperMode(code) ? ToLower(code) : ToUpper(code);
  // Codes without another case, such as ß or a digit, come back unchanged from the conversion and
  // end here with 0.
  return other != code && MatchingEuroLang(rc, other) ? other : 0;
}

}  // namespace

bool InCands(char16_t code, int* index) {
  for (int i = 0; i < kMaxCandidates; ++i) {
    if (engine._ucMinModels[i] != code) continue;
    if (index != nullptr) *index = i;
    return true;
  }
  return false;
}

bool InCandsResult(const tagKAVRESULT& result, char16_t code, int* index) {
  for (int i = 0; i < result.nCand; ++i) {
    if (result.udCandList[i].unCode != code) continue;
    if (index != nullptr) *index = i;
    return true;
  }
  return false;
}

void ClearBuffer() {
  for (int i = 0; i < kMaxCandidates; ++i) SetBuffer(i, kNoCandidate);
}

void ClearCandidates(tagKAVRESULT& result) {
  result.nCand = 0;
  std::fill_n(result.udCandList, kMaxCandidates, kNoCandidate);
}

void InsertCandidateToBuffer(int32_t distance, char16_t code, uint16_t info) {
  int i = kMaxCandidates - 1;
  if (distance >= engine._unMinDist[i]) return;
  // A known code moves i from the last place to its own, so the shift below closes over the old
  // entry instead of pushing out the last one. When the code is unknown, InCands leaves i alone.
  if (InCands(code, &i) && distance >= engine._unMinDist[i]) return;
  // Stops at equal distances: the earlier template stays ahead.
  for (; i > 0 && engine._unMinDist[i - 1] > distance; --i) {
    engine._ucMinModels[i] = engine._ucMinModels[i - 1];
    engine._unMinDist[i] = engine._unMinDist[i - 1];
    engine._cModelInfo[i] = engine._cModelInfo[i - 1];
  }
  SetBuffer(i, {code, info, distance, {}});
}

void RecoverInternalBuffer(const tagKAVRESULT& result) {
  for (int i = 0; i < kMaxCandidates; ++i) SetBuffer(i, i < result.nCand ? result.udCandList[i] : kNoCandidate);
}

void EuroCharFilteringByLang(const tagKAVRC& rc) {
  // Taken first, because the loop packs the kept letters over the front of the list.
  const tagCANDINFO top = GetBuffer(0);
  int kept = 0;
  for (int i = 0; i < kMaxCandidates && !IsEmpty(engine._ucMinModels[i]); ++i) {
    tagCANDINFO candidate = GetBuffer(i);
    candidate.unCode = FindInLanguages(rc, candidate.unCode, candidate.unModelInfo);
    if (candidate.unCode != 0) SetBuffer(kept++, candidate);
  }
  for (; kept < kMaxCandidates; ++kept) SetBuffer(kept, kNoCandidate);
  // A relative is sought only when an accented letter lost the first place. Bit 31 of nEuroLang1
  // alone doesn't count as a language here.
  if ((rc.nRecogMode & kLetterModes) != 0 && (rc.nEuroLang1 & 0x7fffffff) != 0 && IsEuroAccentChars(top.unCode) &&
      engine._ucMinModels[0] != top.unCode) {
    InsertSimilarBaseCode(rc, top);
  }
}

void InsertSimilarBaseCode(const tagKAVRC& rc, const tagCANDINFO& candidate) {
  constexpr int kNoBase = 29;
  const int base = GetBaseCode(candidate.unCode);
  // Nothing to add when the new first candidate is already a form of the same base letter.
  if (base == kNoBase || base == GetBaseCode(engine._ucMinModels[0])) return;
  int32_t penalty = 0;
  const int accent = GetPossibleSimilarAccent(rc, base, GetAccentType(candidate.unCode), &penalty);
  char16_t code;
  if (accent >= 0 && GetCompositeAccentChar(base, accent, &code) && IsSameMode(rc, code)) {
    InsertCandidateToBuffer(candidate.nDist + penalty, code, candidate.unModelInfo);
  }
}

void kavSortCandidate(tagCANDINFO* candidates, int n) {
  const auto is_nearer = [](const tagCANDINFO& a, const tagCANDINFO& b) { return a.nDist < b.nDist; };
  for (tagCANDINFO* c = candidates; c < candidates + n; ++c) {
    // Everything before c is sorted; c moves behind the last one that isn't farther, which keeps
    // ties in order.
    std::rotate(std::upper_bound(candidates, c, *c, is_nearer), c, c + 1);
  }
}

void mergeKavResult(tagKAVRESULT& a, const tagKAVRESULT& b) {
  tagCANDINFO all[2 * kMaxCandidates];
  int count = 0;
  for (const tagKAVRESULT* result : {&std::as_const(a), &b}) {
    for (int i = 0; i < result->nCand; ++i) {
      if (!IsEmpty(result->udCandList[i].unCode)) all[count++] = result->udCandList[i];
    }
  }
  kavSortCandidate(all, count);
  ClearCandidates(a);
  for (int i = 0; i < std::min(count, kMaxCandidates); ++i) {
    // The list is sorted, so the first appearance of a code is its nearest and later ones are
    // dropped: B at 150 beats B at 200.
    if (!InCandsResult(a, all[i].unCode)) a.udCandList[a.nCand++] = all[i];
  }
  RecoverInternalBuffer(a);
}

void kavAddResScore(tagKAVRESULT& result, int32_t delta) {
  int removed = 0;
  for (int i = 0; i < result.nCand; ++i) {
    tagCANDINFO& candidate = result.udCandList[i];
    candidate.nDist = std::max(candidate.nDist + delta, 0);
    if (candidate.nDist <= kNoMatch) continue;
    candidate.unCode = kNoCode;
    candidate.nDist = kNoMatch;
    ++removed;
  }
  // Shortening the count from the end relies on ascending distances, so that the emptied
  // candidates are the last ones.
  result.nCand -= removed;
}

void SetBoundRect(tagKAVRESULT& result, const engData& data) {
  for (int i = 0; i < result.nCand; ++i) {
    result.udCandList[i].udRect = {data.nMinY, data.nMinX, data.nMaxX, data.nMaxY};
  }
}

void MakeFirstCand(tagKAVRESULT& result, char16_t code, int max) {
  tagCANDINFO* list = result.udCandList;
  if (result.nCand == 0) {
    list[0] = {code, 0, 100, {}};
    result.nCand = 1;
    return;
  }
  int from;
  if (!InCandsResult(result, code, &from)) {
    if (result.nCand < std::min(max, kMaxCandidates)) {
      list[result.nCand] = list[result.nCand - 1];
      list[result.nCand++].nDist += 50;
    }
    // The place just added, or that of the last old candidate when there was no room, is
    // overwritten with the code.
    from = result.nCand - 1;
    list[from] = {code, list[0].unModelInfo, list[from].nDist, list[0].udRect};
  }
  for (; from > 0; --from) {
    std::swap(list[from], list[from - 1]);
    // Puts the distances back where they were while the codes move: bringing C forward in A 100, B
    // 150, C 300 gives C 100, A 150, B 300.
    std::swap(list[from].nDist, list[from - 1].nDist);
  }
}

void RemoveOneCand(tagKAVRESULT& result, int index) {
  tagCANDINFO* list = result.udCandList;
  std::copy(list + index + 1, list + result.nCand, list + index);
  list[--result.nCand] = kNoCandidate;
}

void RemoveDupCands(tagKAVRESULT& result) {
  // Backwards, so that a removal shifts only entries already examined.
  for (int i = result.nCand - 1; i > 0; --i) {
    int first;
    if (InCandsResult(result, result.udCandList[i].unCode, &first) && first < i) RemoveOneCand(result, i);
  }
}

void MakeTexts(tagKAVRESULT* results, int count, int texts) {
  struct Change {
    int32_t loss;
    int character;
    tagCANDINFO candidate;
  } changes[kMaxCandidates];
  texts = std::min(texts, kMaxCandidates);
  int found = 1;  // the first text changes nothing
  for (int i = 0; i < count; ++i) {
    const tagCANDINFO* list = results[i].udCandList;
    for (int k = 1; k < results[i].nCand; ++k) {
      // Only the first letter's case is in doubt.
      if (i > 0 && ToLower(list[k].unCode) == ToLower(list[0].unCode)) continue;
      const int32_t loss = list[k].nDist - list[0].nDist;
      // changes[0] is never filled, so with fewer than two texts there is no worst change to
      // compare with.
      if (found >= texts && (texts < 2 || loss >= changes[texts - 1].loss)) continue;
      if (found < texts) ++found;
      int place = found - 1;
      // Keeps the changes sorted by loss from place 1 on; a full list loses its worst one.
      for (; place > 1 && loss < changes[place - 1].loss; --place) changes[place] = changes[place - 1];
      changes[place] = {loss, i, list[k]};
    }
  }
  for (int i = 0; i < count; ++i) {
    if (results[i].nCand == 0) continue;
    tagCANDINFO* list = results[i].udCandList;
    // Each further text differs from the first in one character, so the other characters repeat
    // their best candidate.
    for (int k = 1; k < found; ++k) list[k] = changes[k].character == i ? changes[k].candidate : list[0];
    std::fill(list + found, list + kMaxCandidates, kNoCandidate);
    results[i].nCand = found;
  }
}

bool PairWiseRecognizer(const Character& c, tagKAVRESULT& result) {
  const tagKAVRC& rc = c.rc;
  const char16_t top = result.udCandList[0].unCode;
  const int32_t before = result.udCandList[0].nDist;
  if (IsEmpty(top)) return false;
  RecoverInternalBuffer(result);
  if ((rc.nEuroLang1 & kEuropeanLanguages1) != 0 || (rc.nEuroLang2 & kLatinLanguages2) != 0) {
    Eng_Latin1_EX_PairWiseRecognition(c);
  }
  if ((rc.nRecogMode & kArabicScriptModes) != 0) {
    // The Arabic rules return a code instead of writing it, and the rules for signs, asked last,
    // can overrule those for letters.
    const auto consult = [&c](auto rules) {
      const char16_t code = rules(c);
      if (code != 0) c.SetCode(code);
    };
    consult(ArabicPairWiseRecognition);
    if ((rc.nRecogMode & kSymbolMode) != 0) consult(ArabicSymbolPairWiseRecognition);
  } else if ((rc.nRecogMode & kAlnumModes) != 0) {
    AlnumPairWiseRecognition(c);
  }
  const char16_t winner = c.Code();
  if (winner != top && winner != kNoCode) {
    if (!IsSameMode(rc, winner)) {
      // The request doesn't admit it. What the rules said about distances was about this code.
      engine._ucMinModels[0] = top;
      engine._unMinDist[0] = before;
    } else {
      MakeFirstCand(result, winner, rc.nCandidate);
    }
  }

  // A rule may have changed its winner's distance, too.
  const int32_t after = engine._unMinDist[0];
  // A winner that got worse takes the whole list along, keeping the differences: 100, 150 with a
  // new 130 becomes 130, 180. One that got better, say 80, changes alone.
  if (before < after) {
    for (int i = 0; i < result.nCand; ++i) {
      int32_t& distance = result.udCandList[i].nDist;
      distance = std::clamp(distance + after - before, 0, kNoMatch);
    }
  } else {
    result.udCandList[0].nDist = after;
  }
  if ((rc.nRecogOption & kMixedOptions) != 0) MIXPAIR_AddShapePenalty(c, result);
  return true;
}

}  // namespace umber
