/*
 * Combines the letters found for each reading of the vowel into whole syllables and ranks them by
 * distance. MAIN_MakeResultListing goes through hangul._udJungCand, joins each vowel with its
 * initials and finals, and adds penalties for unusual sizes, places and joints to the distances of
 * the letters. The nearest syllables gather unsorted in hangul._udHangulCand.
 * MAIN_GetBestCandidate then picks them out by distance and spoils the list in doing so, so the
 * listing has to be made anew before each use.
 */
#include "hangul/listing.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>

#include "hangul/codes.h"
#include "hangul/match.h"
#include "hangul/preprocess.h"

namespace umber {
namespace {

constexpr int kRareSyllable = 18;  // penalties
constexpr int kBadJoint = 20;
// Greater than the distances that count; marks entries that were already moved to the result and
// is the start value when looking for the nearest.
constexpr int kTaken = 32767;

using Size = LetterSize;
// For letters that can't stand there: large enough to put them last.
constexpr Size kNever = {127, 127};

// The sizes that letters have in a frame of 72, measured over many writers. Initials and vowels without a final
// consonant, then with one; by the type of the vowel, but for vowels themselves.
struct InitialSizes {
  // The letter's number in a code, which for consonants is also its place after U+3130: ㄱ is 1 and
  // ㅎ is 30.
  uint8_t field;
  // First index: the type of the vowel, 0 upright, 1 level, 2 composite. Second: 1 if there is a
  // final consonant.
  Size sizes[3][2];
};
constexpr InitialSizes kInitialSizes[] = {
    {1, {{{33, 44}, {32, 31}}, {{40, 39}, {38, 22}}, {{32, 28}, {31, 22}}}},   // ㄱ
    {2, {{{43, 43}, {43, 30}}, {{52, 37}, {54, 25}}, {{44, 29}, {43, 24}}}},   // ㄲ
    {4, {{{45, 39}, {42, 26}}, {{47, 30}, {43, 19}}, {{39, 24}, {35, 18}}}},   // ㄴ
    {7, {{{45, 42}, {42, 29}}, {{47, 31}, {45, 22}}, {{40, 25}, {38, 21}}}},   // ㄷ
    {8, {{{52, 40}, {51, 29}}, {{59, 35}, {58, 25}}, {{50, 28}, {49, 24}}}},   // ㄸ
    {9, {{{43, 49}, {42, 36}}, {{47, 38}, {46, 28}}, {{42, 33}, {39, 28}}}},   // ㄹ
    {17, {{{37, 43}, {36, 31}}, {{44, 33}, {43, 24}}, {{37, 27}, {32, 24}}}},  // ㅁ
    {18, {{{35, 48}, {34, 34}}, {{40, 37}, {39, 28}}, {{34, 35}, {34, 28}}}},  // ㅂ
    {19, {{{47, 46}, {47, 34}}, {{54, 36}, {55, 29}}, {{53, 36}, {55, 28}}}},  // ㅃ
    {21, {{{39, 45}, {38, 32}}, {{46, 36}, {44, 25}}, {{38, 30}, {36, 24}}}},  // ㅅ
    {22, {{{49, 44}, {48, 32}}, {{55, 38}, {56, 27}}, {{47, 31}, {47, 26}}}},  // ㅆ
    {23, {{{34, 36}, {32, 25}}, {{37, 28}, {34, 19}}, {{32, 23}, {28, 18}}}},  // ㅇ
    {24, {{{43, 44}, {41, 32}}, {{49, 37}, {48, 26}}, {{43, 31}, {41, 26}}}},  // ㅈ
    {25, {{{51, 43}, {51, 32}}, {{58, 35}, {61, 27}}, {{52, 30}, {52, 27}}}},  // ㅉ
    {26, {{{43, 52}, {42, 39}}, {{49, 42}, {48, 32}}, {{42, 37}, {38, 30}}}},  // ㅊ
    {27, {{{37, 46}, {36, 34}}, {{41, 37}, {42, 26}}, {{35, 31}, {34, 25}}}},  // ㅋ
    {28, {{{42, 45}, {40, 34}}, {{47, 36}, {45, 27}}, {{41, 32}, {38, 27}}}},  // ㅌ
    {29, {{{46, 47}, {45, 35}}, {{54, 37}, {54, 28}}, {{50, 33}, {54, 28}}}},  // ㅍ
    {30, {{{40, 53}, {39, 40}}, {{46, 40}, {44, 30}}, {{40, 37}, {37, 30}}}},  // ㅎ
};

struct VowelSizes {
  uint8_t field;
  Size sizes[2];
};
// Vowel numbers have holes (8, 9, 16, 17, 24 and 25), so rows are looked up by the field and not
// by their index.
constexpr VowelSizes kVowelSizes[] = {
    {2, {{23, 69}, {20, 37}}},  {3, {{23, 69}, {20, 38}}},  {4, {{26, 69}, {24, 40}}},  {5, {{28, 70}, {24, 43}}},
    {6, {{32, 68}, {29, 37}}},  {7, {{38, 69}, {36, 38}}},  {10, {{33, 68}, {30, 38}}}, {11, {{40, 69}, {40, 39}}},
    {12, {{66, 33}, {64, 20}}}, {13, {{66, 68}, {66, 41}}}, {14, {{66, 67}, {64, 42}}}, {15, {{65, 68}, {60, 43}}},
    {18, {{66, 35}, {66, 24}}}, {19, {{69, 37}, {65, 20}}}, {20, {{69, 63}, {61, 43}}}, {21, {{70, 64}, {66, 43}}},
    {22, {{69, 67}, {62, 46}}}, {23, {{69, 39}, {65, 23}}}, {26, {{68, 9}, {66, 9}}},   {27, {{68, 68}, {62, 43}}},
    {28, {{6, 69}, {5, 37}}},
};

// By the type of the vowel.
struct FinalSizes {
  uint8_t field;
  Size sizes[3];
};
// ㄸ, ㅃ and ㅉ (8, 19 and 25) have no row since they don't occur as finals; GetFinalSize answers
// kNever for them.
constexpr FinalSizes kFinalSizes[] = {
    {1, {{41, 26}, {44, 24}, {35, 24}}},   // ㄱ
    {2, {{55, 27}, {58, 25}, {57, 23}}},   // ㄲ
    {3, {{66, 29}, {62, 26}, {62, 25}}},   // ㄳ
    {4, {{43, 21}, {48, 20}, {39, 18}}},   // ㄴ
    {5, {{63, 29}, {53, 29}, {53, 29}}},   // ㄵ
    {6, {{56, 31}, {55, 30}, {53, 29}}},   // ㄶ
    {7, {{51, 27}, {54, 25}, {50, 24}}},   // ㄷ
    {9, {{48, 30}, {50, 27}, {43, 27}}},   // ㄹ
    {10, {{62, 32}, {59, 30}, {59, 29}}},  // ㄺ
    {11, {{63, 29}, {63, 29}, {62, 28}}},  // ㄻ
    {12, {{62, 31}, {62, 28}, {62, 28}}},  // ㄼ
    {13, {{61, 31}, {65, 29}, {61, 28}}},  // ㄽ
    {14, {{63, 28}, {63, 25}, {62, 25}}},  // ㄾ
    {15, {{61, 32}, {62, 32}, {61, 32}}},  // ㄿ
    {16, {{65, 33}, {62, 32}, {61, 31}}},  // ㅀ
    {17, {{42, 26}, {45, 24}, {38, 23}}},  // ㅁ
    {18, {{37, 30}, {39, 29}, {34, 28}}},  // ㅂ
    {20, {{62, 31}, {60, 29}, {60, 29}}},  // ㅄ
    {21, {{49, 28}, {54, 27}, {47, 25}}},  // ㅅ
    {22, {{57, 28}, {50, 24}, {52, 25}}},  // ㅆ
    {23, {{35, 22}, {39, 20}, {31, 19}}},  // ㅇ
    {24, {{54, 28}, {54, 28}, {53, 27}}},  // ㅈ
    {26, {{53, 33}, {51, 31}, {51, 30}}},  // ㅊ
    {27, {{50, 29}, {43, 30}, {41, 29}}},  // ㅋ
    {28, {{48, 30}, {50, 27}, {47, 29}}},  // ㅌ
    {29, {{60, 31}, {58, 29}, {57, 28}}},  // ㅍ
    {30, {{42, 34}, {44, 32}, {41, 32}}},  // ㅎ
};

// Null if there is no row for the letter; the callers turn that into kNever.
template <typename Row, size_t n>
constexpr const Row* Find(const Row (&rows)[n], int field) {
  for (const Row& row : rows) {
    if (row.field == field) return &row;
  }
  return nullptr;
}

// Overlaps of the initial with the final consonant that cost nothing, by the type of the vowel.
struct Overlap {
  int8_t min_x, min_y, max_x, max_y;
};
// x is how far the initial's right edge lies beyond the final's left edge, y how far its bottom
// lies below the final's top. Under an upright vowel the two may overlap by 15 in height,
// otherwise not at all. Under a level vowel the final may also start at most 10 to the right of
// the initial.
constexpr Overlap kOverlaps[] = {{-127, -127, 127, 15}, {-10, -127, 127, 0}, {-127, -127, 127, 0}};

// Letters that the pen runs well into or out of.
constexpr uint32_t Letters(std::u16string_view text) {
  // Consonants take bits 1 to 30, the same numbers as the fields of the size tables, so a mask can
  // be tested with a letter's field directly. Vowels from ㅐ on would no longer fit into 32 bits.
  uint32_t bits = 0;
  for (const char16_t c : text) bits |= 1u << (c - 0x3130);
  return bits;
}
constexpr uint32_t kMostFinals = Letters(u"ㄱㄲㄳㄴㄵㄶㄷㄹㄺㄻㄼㄽㄾㄿㅀㅁㅅㅆㅇㅈㅋㅌㅍㅎ");
constexpr uint32_t kUnderTick = Letters(u"ㄱㄲㄳㄴㄵㄶㄹㄺㄻㄼㄽㄾㄿㅀㅅㅆㅇ");
constexpr uint32_t kUnderUu = Letters(u"ㄱㄲㄳㄷㄹㄺㄻㄼㄽㄾㄿㅀㅅㅆㅇㅈㅉㅋㅌㅍㅎ");
struct Joints {
  std::u16string_view vowels;
  // Masks of the consonants from which, or into which, the pen may run without a penalty.
  uint32_t initials, finals;
};
// Each of the 21 vowels stands in exactly one row. One that is missing here would cost kBadJoint
// at every joint.
constexpr Joints kJoints[] = {
    {u"ㅏㅐㅑㅒㅣ", Letters(u"ㄴㄷㄸㄹㅌ"), kMostFinals},
    {u"ㅓㅔ", Letters(u"ㄱㄲㅂㅃㅅㅆㅇㅈㅉㅊㅋㅎ"), kMostFinals},
    {u"ㅕㅖ", Letters(u"ㄱㄲㅁㅂㅃㅅㅆㅇㅈㅉㅊㅋㅎ"), kMostFinals},
    {u"ㅗ", Letters(u"ㄴㄷㄸㄹㅁㅂㅃㅇㅈㅉㅊㅌㅍㅎ"), kUnderTick},
    {u"ㅘㅙㅚ", Letters(u"ㄴㄷㄸㄹㅁㅂㅃㅇㅈㅉㅊㅌㅍㅎ"), kMostFinals},
    {u"ㅛ", Letters(u"ㄴㄷㄹㅁㅂㅃㅇㅈㅉㅊㅌㅍㅎ"), kUnderTick},
    {u"ㅜ", Letters(u"ㄱㄲㄴㅅㅆㅇㅈㅉㅊㅎ"), kUnderUu},
    {u"ㅝ", Letters(u"ㄱㄲㄴㅇㅈㅉㅊㅎ"), kMostFinals & ~Letters(u"ㄷ")},
    {u"ㅞ", Letters(u"ㄱㄲㅇㅈㅉㅊㅎ"), kMostFinals},
    {u"ㅟ", Letters(u"ㄱㄲㅅㅇㅈㅉㅊㅎ"), kMostFinals},
    {u"ㅠ", Letters(u"ㄱㄲㄴㅅㅇㅈㅉㅊㅎ"), kUnderUu | Letters(u"ㄸ")},
    {u"ㅡ", Letters(u"ㄱㄲㅇㅊ"), Letters(u"ㄴㄵㄶㅅㅆ")},
    {u"ㅢ", Letters(u"ㄲㅇㅊ"), kMostFinals},
};

// The table is written in Unicode letters, so the vowel's field is first put into its place in a
// KSA code, five bits up, and converted.
const Joints* FindJoints(int vowel) {
  const uint16_t letter = CODE_Ksa2Unicode(static_cast<uint16_t>(0x8000 | vowel << 5));
  const auto row = std::find_if(std::begin(kJoints), std::end(kJoints),
                                [letter](const Joints& j) { return j.vowels.find(letter) != j.vowels.npos; });
  return row == std::end(kJoints) ? nullptr : row;
}

// The mean error of width and height, rounded down. A ㄱ of 40 by 40 before an upright vowel
// without a final, where 33 by 44 is usual, costs (7 + 4) / 2 = 5.
int GetSizePenalty(int width, int height, const Size& expected) {
  return (std::abs(width - expected.width) + std::abs(height - expected.height)) / 2;
}

int GetFinalPlacePenalty(const tagJUNG_CAND& cand, int type) {
  const tagKAVRECT& cho = cand.udChoRect;
  const tagKAVRECT& jong = cand.udJongRect;
  const Overlap& allowed = kOverlaps[type];
  const int x = cho.nRight - jong.nLeft;
  const int y = cho.nBottom - jong.nTop;
  // Only what exceeds the allowed range counts. With a level vowel, an initial that reaches 4
  // below the final's top costs 4, which the factor at the end makes 10.
  int penalty = std::max(allowed.min_x - x, 0) + std::max(x - allowed.max_x, 0) + std::max(allowed.min_y - y, 0) +
                std::max(y - allowed.max_y, 0);
  // A final that ends above the bottom of the initial is hardly a final: 3 too high adds 12, and
  // from 8 on it stays at 30.
  if (jong.nBottom < cho.nBottom) penalty += std::min((cho.nBottom - jong.nBottom) * 4, 30);
  return penalty * 5 / 2;
}

int GetCompositePenalty(const tagJUNG_CAND& cand) {
  const tagKAVRECT& level = cand.udJungRect1;
  const tagKAVRECT& upright = cand.udJungRect2;
  if (level == tagKAVRECT{} || upright == tagKAVRECT{}) return 0;  // the halves aren't known
  // Measured from whichever reaches further right, the level half or the initial, as the upright
  // half stands beside both.
  const int gap = upright.nLeft - std::max(level.nRight, cand.udChoRect.nRight);
  // Positive if the level half lies wholly below the upright one.
  const int below = level.nTop - upright.nBottom;
  // A gap of 20 costs 5. The second part starts with a jump: 8 below is free, 9 costs 6. Each part
  // stops at 20.
  return (gap > 15 ? std::min(gap - 15, 20) : 0) + (below > 8 ? std::min(below - 3, 20) : 0);
}

// The two strokes of the vowel, cut from the samples.
struct Halves {
  // Indices into the sampled points; a half ends before the next index, so `middle` belongs to the
  // second.
  int first, middle, end;
};
bool GetHalves(const tagJUNG_CAND& cand, Halves* halves) {
  const auto& starts = hangul._udSampling.cSegStart;
  // Only a vowel that touches exactly two strokes can be cut at the start of the second one. It
  // may begin inside the first stroke, if that also wrote the initial.
  if (cand.cLastStroke != cand.cFirstStroke + 1) return false;
  *halves = {cand.ucVowelStart, starts[cand.cLastStroke], cand.ucVowelEnd + 1};
  // Neither half may be empty, since the callers read the first and last point of both.
  return halves->first < halves->middle && halves->middle < halves->end;
}

// The bar of a level vowel stands too high beside the consonant.
int GetLevelPenalty(const tagJUNG_CAND& cand) {
  Halves halves;
  if (!GetHalves(cand, &halves)) return 0;
  const tagKAVPOINTB* points = hangul._udSampling.udPoints.data();
  const tagKAVRECT first = PREP_GetBoundingRectangleB(points, halves.first, halves.middle);
  const tagKAVRECT second = PREP_GetBoundingRectangleB(points, halves.middle, halves.end);
  // The wider half is the bar, the other one the tick; of equally wide ones the first is taken.
  const bool is_second = second.Width() > first.Width();
  const int left = points[is_second ? halves.middle : halves.first].y;
  const int right = points[is_second ? halves.end - 1 : halves.middle - 1].y;
  // y grows downwards, so the smaller one is the higher end of the bar. It must not lie above the
  // middle of the initial. For an initial from 10 to 40, an end at 24 costs 40 and one at 25
  // nothing.
  return 2 * std::min(left, right) < cand.udChoRect.nTop + cand.udChoRect.nBottom ? 40 : 0;
}

// The tick of an upright vowel crosses the bar.
int GetUprightPenalty(const tagJUNG_CAND& cand) {
  Halves halves;
  const auto& starts = hangul._udSampling.cSegStart;
  // Both strokes have to belong to the vowel whole. If a part of one is a consonant's, the vowel's
  // share of it says too little about where the tick stands.
  if (!GetHalves(cand, &halves) || halves.first != starts[cand.cFirstStroke] ||
      halves.end != starts[cand.cLastStroke + 1]) {
    return 0;
  }
  const tagKAVPOINTB* points = hangul._udSampling.udPoints.data();
  const tagKAVRECT first = PREP_GetBoundingRectangleB(points, halves.first, halves.middle);
  const tagKAVRECT second = PREP_GetBoundingRectangleB(points, halves.middle, halves.end);
  const int difference = first.Height() - second.Height();
  // Equally high strokes don't tell which is the bar, and neither looks like a tick.
  if (difference == 0) return 20;
  const tagKAVRECT& tick = difference < 0 ? first : second;
  const int bar = points[difference < 0 ? halves.middle : halves.first].x;
  // For a tick 20 wide the margin is 8: the bar costs only if it starts more than 8 inside both
  // edges of the tick. Nearer to an edge it counts as touching.
  const int margin = 2 * tick.Width() / 5;
  return bar > tick.nLeft + margin && bar < tick.nRight - margin ? 20 : 0;
}

int GetShapePenalty(const tagJUNG_CAND& cand, int type) {
  // A width of 0 means that there is no final, whose box then must not be judged.
  int penalty = cand.ucJongWidth != 0 ? GetFinalPlacePenalty(cand, type) : 0;
  // The checks of the vowel itself compare two parts, so they are left out for vowels without that
  // attribute.
  if ((cand.udJung.unAttr & kTwoParts) != 0) {
    penalty += type == 2 ? GetCompositePenalty(cand) : type == 1 ? GetLevelPenalty(cand) : GetUprightPenalty(cand);
  }
  return penalty;
}

// Whether the request admits the syllable; rare ones cost.
bool MAIN_CheckKSC(const tagKAVRC& rc, uint16_t code, int* penalty) {
  *penalty = 0;
  // Syllables that have a KS C code pass free of charge. Others pass only in kRareHangulMode and
  // cost kRareSyllable. The penalty is set in either case, but counts only if the answer is true.
  if (CODE_Ksa2Ksc(code, kHangulMode) != kNoKsc) return true;
  *penalty = kRareSyllable;
  return (rc.nRecogMode & kRareHangulMode) != 0;
}

// What it costs that the pen ran from one letter into the next. Codes are fields.
int PENALTY_ChoJungConnectInfo(int initial, int vowel) {
  const Joints* joints = FindJoints(vowel);
  // The shift binds tighter than the mask, so this tests the bit of the letter. Fields must be
  // below 32.
  return joints != nullptr && (joints->initials >> initial & 1) != 0 ? 0 : kBadJoint;
}

int PENALTY_JungJongConnectInfo(int vowel, int final) {
  const Joints* joints = FindJoints(vowel);
  return joints != nullptr && (joints->finals >> final & 1) != 0 ? 0 : kBadJoint;
}

// Keeps the best ones.
void MAIN_InsertJohapResult(const tagJOHAPCAND& cand) {
  auto& list = hangul._udHangulCand;
  // The list isn't kept in order. Once it is full, a new syllable replaces the farthest one, if it
  // is nearer than that. The same code may get in several times, from different readings of the
  // vowel.
  if (hangul._cHangulCount < kMaxJohapCands) {
    list[hangul._cHangulCount++] = cand;
    return;
  }
  const auto worst = std::max_element(list.begin(), list.end(), [](auto& a, auto& b) { return a.nDist < b.nDist; });
  if (cand.nDist < worst->nDist) *worst = cand;
}

}  // namespace

// Starts a new list. A syllable's distance is the mean over its letters, so that those with and
// without a final can be compared.
void MAIN_MakeResultListing(const tagKAVRC& rc, tagHANSEGRES* segments) {
  hangul._cHangulCount = 0;
  const tagJUNG_CAND* best = nullptr;
  int best_distance = kTaken;
  const auto& starts = hangul._udSampling.cSegStart;
  for (int slot = 0; slot < hangul._cJungCand; ++slot) {
    const tagJUNG_CAND& cand = hangul._udJungCand[slot];
    // All three letters must have been found. The final's first place is looked at even if there
    // is no final, so it has to hold something other than kNoJaso then.
    if (cand.udJung.nDist == kNoJaso || cand.udChoCand[0].nDist == kNoJaso || cand.udJongCand[0].nDist == kNoJaso) {
      continue;
    }
    const uint16_t vowel = cand.udJung.unCode;
    const int type = MAIN_WhatTypeVowel(vowel);
    const int shape = GetShapePenalty(cand, type);
    // The vowel starts in the middle of a stroke, so the pen came from the initial without being
    // lifted. Its end is checked likewise; ucVowelEnd is the last point and not the one after it.
    const bool joined_before = cand.ucVowelStart != starts[cand.cFirstStroke];
    const bool joined_after = cand.ucVowelEnd != starts[cand.cLastStroke + 1] - 1;
    const auto add = [&](uint16_t code, int distance) {
      MAIN_InsertJohapResult({code, distance});
      // Of equally near syllables the first one decides the reading of the vowel.
      if (distance < best_distance) {
        best_distance = distance;
        best = &cand;
      }
    };
    for (const tagJASOCAND& cho : cand.udChoCand) {
      // Candidates lie at the front of the list, so the first unused place ends it.
      if (cho.nDist == kNoJaso || cho.unCode == 0) break;
      const int initial = InitialOf(cho.unCode);
      const uint16_t open = static_cast<uint16_t>(0x8000 | cho.unCode | vowel);
      // What both kinds of syllables pay: the distances of vowel and initial, shape, joint and
      // sizes. `closed` picks the usual sizes, which are smaller in height above a final.
      const auto get_distance = [&](bool closed) {
        return cand.udJung.nDist + cho.nDist + shape +
               (joined_before ? PENALTY_ChoJungConnectInfo(initial, VowelOf(vowel)) : 0) +
               GetSizePenalty(cand.ucChoWidth, cand.ucChoHeight, GetInitialSize(initial, type, closed)) +
               GetSizePenalty(cand.ucJungWidth, cand.ucJungHeight, GetVowelSize(VowelOf(vowel), closed));
      };
      int rare;
      if (cand.ucJongWidth == 0) {
        // Two letters, so half the sum: a vowel at 30 and an initial at 20 without penalties give
        // 25.
        if (MAIN_CheckKSC(rc, open, &rare)) add(open, (get_distance(false) + rare) / 2);
        continue;
      }
      for (const tagJASOCAND& jong : cand.udJongCand) {
        if (jong.nDist == kNoJaso || jong.unCode == 0) break;
        // Finals are matched as plain consonants and carry their letter where initials do. In the
        // syllable its number goes into the lowest bits.
        const int final = InitialOf(jong.unCode);
        const uint16_t code = static_cast<uint16_t>(open | final);
        if (!MAIN_CheckKSC(rc, code, &rare)) continue;
        // Three letters, so a third of the sum: 30, 20 and 40 without penalties give 30.
        add(code, (get_distance(true) + rare + jong.nDist +
                   (joined_after ? PENALTY_JungJongConnectInfo(VowelOf(vowel), final) : 0) +
                   GetSizePenalty(cand.ucJongWidth, cand.ucJongHeight, GetFinalSize(final, type))) /
                      3);
      }
    }
  }
  // `best` points into the global candidates, which the next letters overwrite, so the caller gets
  // a copy. Without any syllable the segments stay as they were.
  if (segments != nullptr && best != nullptr) segments->udBestJung = *best;
}

void MAIN_GetBestCandidate(const tagKAVRC& rc, tagKAVRESULT& result) {
  result.nCand = 0;
  const auto begin = hangul._udHangulCand.begin();
  const auto end = begin + hangul._cHangulCount;
  // No more turns than entries, so the search for the smallest never sees an empty or used-up
  // list.
  for (int turn = std::min(rc.nCandidate, hangul._cHangulCount); turn > 0; --turn) {
    const auto best = std::min_element(begin, end, [](auto& a, auto& b) { return a.nDist < b.nDist; });
    const tagCANDINFO* known = result.udCandList;
    const tagCANDINFO* const known_end = known + result.nCand;
    // One code can come from several readings. Only its nearest gets into the result; a repeated
    // one still uses up its turn, so there may be fewer results than asked for.
    if (std::none_of(known, known_end, [&](auto& c) { return c.unCode == best->unCode; })) {
      result.udCandList[result.nCand++] = {best->unCode, 0, best->nDist, {}};
    }
    // Takes the entry out of the following turns. This overwrites its distance in the global list.
    best->nDist = kTaken;
  }
}

LetterSize GetInitialSize(int initial, int vowel_type, bool closed) {
  const InitialSizes* row = Find(kInitialSizes, initial);
  // `vowel_type` indexes the row unchecked and has to be 0, 1 or 2.
  return row != nullptr ? row->sizes[vowel_type][closed] : kNever;
}

LetterSize GetVowelSize(int vowel, bool closed) {
  const VowelSizes* row = Find(kVowelSizes, vowel);
  return row != nullptr ? row->sizes[closed] : kNever;
}

LetterSize GetFinalSize(int final, int vowel_type) {
  const FinalSizes* row = Find(kFinalSizes, final);
  return row != nullptr ? row->sizes[vowel_type] : kNever;
}

}  // namespace umber
