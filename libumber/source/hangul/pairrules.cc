/*
 * Settles which of two similar letters was written, by choosing a rule for the leading candidate
 * and moving the rule's winner up. Consonants inside a syllable go through PAIR_ConsonantRules:
 * Examine collects verdicts in a Finding, and ConsonantList applies them to the list. Letters that
 * stand alone go through the three PAIR_Jaso functions, which first scale the global samples back
 * to the written proportions and then let Promote reorder the result. The rules also read the
 * shared state in hangul, so it must be set or restored before they run.
 */
#include "hangul/pairrules.h"

#include "common/candidates.h"
#include "hangul/angles.h"
#include "hangul/codes.h"
#include "hangul/consonantpairs.h"
#include "hangul/letterpairs.h"
#include "hangul/match.h"
#include "hangul/preprocess.h"

namespace umber {
namespace {

// What rules found about one candidate.
struct Finding {
  uint16_t winner = 0;  // 0: no rule ran
  // Room for two is enough, because Examine takes at most two verdicts for a candidate.
  std::array<uint16_t, 2> losers{};
  int loser_count = 0;

  // Takes a rule's verdict on a pair. Answers whether the first candidate still leads.
  bool Take(const Verdict& verdict, uint16_t code, uint16_t other) {
    winner = verdict.code;
    // Only a firm verdict names a loser. Otherwise the winner still moves up, but nobody gets a
    // penalty.
    if (verdict.firm) losers[loser_count++] = verdict.code == code ? other : code;
    return verdict.code == code;
  }
};

// Asks the rules that fit the candidate's code and stroke count. Where there are two, the second
// runs only if the candidate survived the first: if ㄱ loses to ㄴ, ㄹ isn't tried and ㄴ is the
// winner. If it beats both firmly, ㄴ and ㄹ are both losers.
Finding Examine(const tagKAVINKC& ink, const tagPREPJASO& jaso, const tagJASOCAND& cand, int segment,
                const auto& has_rival) {
  const uint16_t code = cand.unCode;
  const int strokes = jaso.cSegCount;
  Finding found;
  switch (code) {
    case kSsangGiyuk:
      if (strokes == 2 && has_rival(kJiut)) found.Take(PAIR_DistinctGG1Jiut2(jaso, code), code, kJiut);
      break;
    case kGiyuk:
      if (strokes != 1) break;
      if (has_rival(kNiun) && !found.Take(PAIR_DistinctGiyuk_Niun(jaso, code), code, kNiun)) break;
      if (has_rival(kRiul)) found.Take(PAIR_PairRIUL_GIYUK(jaso, code), code, kRiul);
      break;
    case kNiun:
      if (strokes == 1 && has_rival(kGiyuk)) found.Take(PAIR_DistinctGiyuk_Niun(jaso, code), code, kGiyuk);
      break;
    case kDigut:
      // This rule gets no strokes, only the segment. The data which that segment belongs to is in
      // hangul._pudPdata, set by PAIR_ConsonantRules.
      if (strokes == 1 && has_rival(kRiul)) found.Take(PAIR_newDistinctDigut_Riul(segment, code), code, kRiul);
      break;
    case kRiul:
      if (strokes == 1) {
        if (has_rival(kDigut) && !found.Take(PAIR_newDistinctDigut_Riul(segment, code), code, kDigut)) break;
        if (has_rival(kGiyuk)) found.Take(PAIR_PairRIUL_GIYUK(jaso, code), code, kGiyuk);
      } else if ((cand.unAttr & kLookAlike1) != 0) {
        found.Take(PAIR_PairRIUL_TIUT(ink, jaso, code), code, kTiut);
      }
      break;
    case kMium:
    case kBiup: {
      const uint16_t other = code == kMium ? kBiup : kMium;
      if ((cand.unAttr & kLookAlike1) != 0 && !found.Take(PAIR_PairMIUM_BIUP_1(ink, jaso, code), code, other)) break;
      if ((cand.unAttr & kLookAlike2) != 0) found.Take(PAIR_PairMIUM_BIUP_2(ink, jaso, code), code, other);
      break;
    }
    case kSiot:
      if (strokes == 2 && has_rival(kJiut)) found.Take(PAIR_DistinctSiot_Jiut(jaso, code), code, kJiut);
      break;
    case kJiut:
      if (strokes != 2) break;
      if (has_rival(kSsangGiyuk) && !found.Take(PAIR_DistinctJiut1GG2(segment, code), code, kSsangGiyuk)) break;
      if (has_rival(kSiot)) found.Take(PAIR_DistinctSiot_Jiut(jaso, code), code, kSiot);
      break;
    case kTiut:
      if (strokes >= 2 && (cand.unAttr & kLookAlike1) != 0) {
        found.Take(PAIR_PairRIUL_TIUT(ink, jaso, code), code, kRiul);
      }
      break;
  }
  return found;
}

// Brings the records of a single letter to the proportions of the box.
void Restore(tagPREP_CDATA& data, const tagKAVRECT& box) {
  RestoreOrgXYScaleB(data.udPoints.data(), data.ucPointCount, box);
}

void RestoreAll(tagKAVINKC& ink, const tagKAVRECT& box) {
  Restore(hangul._udPrepData, box);
  Restore(hangul._udSampling, box);
  RestoreOrgXYScale(ink.udPoints, ink.nPoints, box);
}

// The winner comes first if it's among the candidates at all.
void Promote(const tagKAVRC& rc, tagKAVRESULT& result, uint16_t winner) {
  // Unlike ConsonantList::Place, this can't add a letter: a winner that isn't listed changes
  // nothing. The result must have at least one candidate.
  if (winner != result.udCandList[0].unCode && InCandsResult(result, winner)) {
    MakeFirstCand(result, winner, rc.nCandidate);
  }
}

// The rule for a vowel that leads, when vowels are compared with each other. Codes without a rule
// come back unchanged.
uint16_t FindVowel(const Letter& p, const tagKAVINKC& ink, uint16_t code, uint16_t info) {
  switch (code) {
    case kAA:
    case kOO:
      return PAIR_DistinctAA_OO(p, code);
    case kEO:
    case kUU:
      return PAIR_DistinctEO_UU(p, code);
    case kEUI:
      return PAIR_DistinctEO_EUI(p);
    case kII: {
      if (p.strokes() != 1) return code;
      // A flagged ㅣ is first compared with ㅓ. If it's bent like one, ㅓ and ㅜ are told apart next;
      // if not, ㅡ and ㅣ are, by the ink.
      const bool is_bent = (info & kLookAlike1) != 0 && PAIR_DistinctEO_II(p) == kEO;
      return is_bent ? PAIR_DistinctEO_UU(p, kEO) : PAIR_DistinctEU_II(ink, 0);
    }
    case kEU:
      return p.strokes() == 1 ? PAIR_DistinctEU_II(ink, 0) : code;  // a ㅣ that begins with a hook
    default:
      break;
  }
  // The rules below are for vowels of at least two strokes.
  if (p.strokes() < 2) return code;
  switch (code) {
    case kAI:
    case kOI:
      return PAIR_DistinctAI_OI(p, code);
    case kEOI:
      return PAIR_DistinctUI_EOI(p);
    case kYEO:
      return PAIR_DistinctUI_YEO(p);
    case kYU:
      return PAIR_DistinctUI_YU(p);
    default:
      return code;
  }
}

// Serves both directions, with code as the letter that leads. With three strokes or more that
// letter stays.
uint16_t DistinctSiotOO(const Letter& p, uint16_t code, int size) {
  return p.strokes() == 1   ? PAIR_DistinctSIOT_OO_1Stk(p, code, size)
         : p.strokes() == 2 ? PAIR_DistinctSIOT_OO_2Stk(p, code)
                            : code;
}

// The letter that leads is a vowel; a consonant was found, too.
uint16_t FindConsonant(const Letter& p, uint16_t code, uint16_t consonant, int32_t distance, int size) {
  const int strokes = p.strokes();
  const auto choose = [&](bool is_consonant) { return is_consonant ? consonant : code; };
  // Some rules know a third letter, which doesn't count here.
  const auto accept = [&](uint16_t found) { return choose(found == consonant); };
  switch (code) {
    case kYU:
      if (consonant == kJiut && strokes >= 2) return PAIR_DistinctJIUT_YU(p, code);
      if (consonant == kPiup && strokes == 3) return PAIR_DistinctPIUP_YU(p, code);
      break;
    case kYEO:
      if (consonant == kTiut && strokes >= 3) return choose(PAIR_DistinctTIUT_YEO(p));
      break;
    case kAI:
      if (consonant == kMium) return choose(PAIR_DistinctMIUM_AI(p));
      break;
    case kAA:
      switch (consonant) {
        case kSiot:
          return choose(PAIR_DistinctSIOT_AA(p));
        case kJiut:
          return choose(PAIR_DistinctJIUT_AA(p));
        case kKiuk:
          return choose(PAIR_DistinctKIUK_AA(p));
        case kTiut:
          return choose(PAIR_DistinctTIUT_AA(p));
        case kNiun:
          return accept(PAIR_DistinctAA_OO_NIUN(p, code));
        default:
          break;
      }
      break;
    case kEO:
    case kUU:
      if (consonant == kGiyuk) return accept(PAIR_DistinctEO_UU_GIYUK(p, code, size));
      break;
    case kUI:
      if (consonant == kChiut) return PAIR_DistinctCHIUT_UI(p, code);
      break;
    case kOO:
      // A ㅅ at a distance of 100 or more is too far to challenge ㅗ.
      if (consonant == kSiot && distance < 100) return accept(DistinctSiotOO(p, code, size));
      if (consonant == kNiun) return accept(PAIR_DistinctAA_OO_NIUN(p, code));
      break;
    case kII:
      if (consonant == kRiul || consonant == kDigut) return choose(PAIR_DistinctDigut_Riul2_II(p));
      break;
    case kEU:
      // The one rule here that gets the preprocessed points instead of the samples, so RestoreAll
      // must have scaled both.
      if (consonant == kGiyuk) return accept(PAIR_DistinctGiyuk_EU(Letter(hangul._udPrepData), code));
      if (consonant == kNiun) return accept(PAIR_DistinctNiun_EU(p, code, size));
      break;
    default:
      break;
  }
  return code;
}

// The other way round.
uint16_t FindVowel(const Letter& p, uint16_t code, uint16_t vowel, int size) {
  const auto choose = [&](bool is_vowel) { return is_vowel ? vowel : code; };
  switch (code) {
    case kNiun:
      // Any answer but ㄴ counts for the vowel that was found: with ㅏ found, an answer of ㅗ still
      // gives ㅏ.
      return choose((vowel == kOO || vowel == kAA) && PAIR_DistinctAA_OO_NIUN(p, code) != code);
    case kRiul:
    case kDigut:
      return choose(vowel == kEU && PAIR_DistinctEU_DIGUT_RIUL(p));
    case kSiot:
      return choose(vowel == kOO && DistinctSiotOO(p, code, size) != code);
    case kGiyuk:
      return choose((vowel == kUU || vowel == kEO) && p.strokes() == 1 &&
                    PAIR_DistinctEO_UU_GIYUK(p, code, size) != code);
    default:
      return code;
  }
}

}  // namespace

// Keeps a reference, so changes go straight to the caller's array, which must outlive the list.
// Counting stops at the first empty or too distant entry, and whatever follows it is ignored.
ConsonantList::ConsonantList(std::array<tagJASOCAND, 4>& cands) : cands_(cands) {
  while (count_ < 4 && cands[count_].unCode != 0 && cands[count_].nDist < kNoJaso) ++count_;
}

bool ConsonantList::HasRival(int i, uint16_t code) const {
  constexpr int kClose = 55;
  return std::any_of(cands_.begin() + i + 1, cands_.begin() + count_, [&](const tagJASOCAND& cand) {
    // The limit itself is excluded: next to a candidate at 40, one at 94 is a rival and one at 95
    // isn't.
    return cand.unCode == code && cand.nDist < cands_[i].nDist + kClose;
  });
}

void ConsonantList::Place(int i, uint16_t winner, std::span<const uint16_t> losers) {
  constexpr int kPenalty = 20;
  const auto is_winner = [winner](const tagJASOCAND& cand) { return cand.unCode == winner; };
  // A winner at place i or before it stays where it is; only the losers are dealt with then.
  if (std::none_of(cands_.begin(), cands_.begin() + i + 1, is_winner)) {
    int from = static_cast<int>(std::find_if(cands_.begin() + i, cands_.begin() + count_, is_winner) - cands_.begin());
    tagJASOCAND cand{winner, 0, 0};
    if (from < count_) {
      cand = cands_[from];
    } else {
      // The winner wasn't listed, so the list grows by one, or its last candidate drops out if
      // there are four. With ㄱ:40 ㄹ:50 ㄴ:60 ㅇ:70, ㅁ at place 0 gives ㅁ:40 ㄱ:40 ㄹ:50 ㄴ:60.
      count_ = std::min(count_ + 1, 4);
      from = count_ - 1;
    }
    cand.nDist = cands_[i].nDist;
    // Goes from the back so that nothing is overwritten before it has moved. The penalty marks
    // move along with their candidates.
    for (int k = from; k > i; --k) {
      cands_[k] = cands_[k - 1];
      penalised_[k] = penalised_[k - 1];
    }
    cands_[i] = cand;
    penalised_[i] = false;
  }
  for (const uint16_t loser : losers) {
    // Starts at i, so candidates ahead of that place keep their distances. The list isn't sorted
    // again, and a penalised candidate can stand before a nearer one.
    for (int k = i; k < count_; ++k) {
      if (penalised_[k] || cands_[k].unCode != loser) continue;
      penalised_[k] = true;
      cands_[k].nDist += kPenalty;
    }
  }
}

void PAIR_ConsonantRules(const tagKAVINKC& ink, const tagPREP_CDATA& data, const tagPREPJASO& jaso,
                         std::array<tagJASOCAND, 4>& cands, int segment) {
  ConsonantList list(cands);
  if (list.count() == 0) return;
  constexpr int kClearLead = 35;
  // The second candidate is examined only if it's close: with 40 and 75 both are, with 40 and 76
  // only the first. A list of one never reads cands[1].
  const int examined = list.count() == 1 || cands[1].nDist - cands[0].nDist > kClearLead ? 1 : 2;
  // Must be set before Examine, because some rules find the strokes only through it.
  hangul._pudPdata = &data;
  for (int i = 0; i < examined; ++i) {
    // The second round sees the list as the first left it. A leader that was firmly beaten now
    // stands at place 1 with its penalty and isn't examined again.
    if (list.IsPenalised(i)) continue;
    const Finding found =
        Examine(ink, jaso, cands[i], segment, [&list, i](uint16_t code) { return list.HasRival(i, code); });
    if (found.winner != 0) list.Place(i, found.winner, std::span(found.losers).first(found.loser_count));
  }
}

void PAIR_JasoConsonantRules(const tagKAVRC& rc, tagKAVRESULT& result, const tagKAVRECT& box) {
  if (result.nCand == 0) return;
  // Scaled before Letter is made from it, so that the rules measure the written proportions.
  Restore(hangul._udSampling, box);
  const Letter p(hangul._udSampling);
  const uint16_t code = result.udCandList[0].unCode;
  const bool is_like_other = (result.udCandList[0].unModelInfo & kLookAlike1) != 0;
  // ㄹ appears twice: in one stroke it may be ㄷ, in several it may be ㅌ, but the latter only if its
  // model is flagged.
  if ((code == kRiul || code == kDigut) && p.strokes() == 1) {
    Promote(rc, result, PAIR_DistinctDigut_Riul2(p, code));
  } else if ((code == kRiul || code == kTiut) && p.strokes() >= 2 && is_like_other) {
    Promote(rc, result, PAIR_DistinctRiul_Tiut(p, code));
  } else if (code == kSiot && p.strokes() == 2 && is_like_other) {
    Confirm_2stk_SIOT(p, result);
  }
}

void PAIR_JasoVowelRules(const tagKAVRC& rc, tagKAVRESULT& result, tagKAVINKC& ink, const tagKAVRECT& box) {
  if (result.nCand == 0) return;
  RestoreAll(ink, box);
  const tagCANDINFO& top = result.udCandList[0];
  // Code and flags are read from top before Promote can reorder the list it refers to.
  Promote(rc, result, FindVowel(Letter(hangul._udSampling), ink, top.unCode, top.unModelInfo));
}

void PAIR_JasoConsonantVowelRules(const tagKAVRC& rc, tagKAVRESULT& result, uint16_t consonant, uint16_t vowel,
                                  int32_t distance, tagKAVINKC& ink, const tagKAVRECT& box) {
  if (result.nCand == 0) return;
  RestoreAll(ink, box);
  // Comes after the scaling, so that the segment types belong to the restored points.
  PREP_SetSegmentType(hangul._udSampling);
  const Letter p(hangul._udSampling);
  const tagKAVRECT written = p.Box();
  // The 1 keeps the size above zero even for a dot.
  const int size = std::max(written.Width(), written.Height()) + 1;
  const uint16_t code = result.udCandList[0].unCode;
  // A leader without an initial is a vowel, so the consonant is the challenger; otherwise the
  // vowel is. The other of the two arguments isn't used.
  Promote(rc, result,
          InitialOf(code) == 0 ? FindConsonant(p, code, consonant, distance, size) : FindVowel(p, code, vowel, size));
}

}  // namespace umber
