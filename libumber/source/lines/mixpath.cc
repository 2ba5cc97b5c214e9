/*
 * Turns the matrix of each word into ranked texts for the whole line. MIXPATH_Matrix2Res goes
 * through the parts of the words, has MIXPATH_PostProcess read each one and collects the readings
 * in Texts, which then writes one text per candidate index. MIXPATH_PostProcess searches paths by
 * distance and adds penalties for boxes that don't suit each other; after that come the Hangul
 * rules, the word scores of MIXREV_PostWordComposition and the kana check, all on the same array
 * with the best path first. Scores are ten times the mean distance per character, penalties
 * included, so that whole numbers are fine enough.
 */
#include "lines/mixpath.h"

#include <bit>
#include <initializer_list>

#include "common/baseline.h"
#include "common/calls.h"
#include "common/charclass.h"
#include "common/offsetclass.h"
#include "lines/helpers.h"
#include "umber/lonecharacter.h"

// Paths grow from left to right. Of those that end at the same block only the best kOpenPaths go on, by the mean
// distance of their characters: so there are always some that reach the end, if any can.
namespace umber {
namespace {

// The limit holds for each block boundary, so the work grows with the square of a part's blocks
// and not with the number of ways to cut it.
constexpr int kOpenPaths = 100;
constexpr uint32_t kBaseLineModes = kKanaModes | kLetterModes | kSymbolMode;

// --- Search ---------------------------------------------------------------------------------------------------------

struct OpenPath {
  // Blocks count from the word's start and not from the part's, so block numbers must stay below
  // 64.
  uint64_t ends;  // a bit for the last block of each character
  int32_t distance;
  int32_t characters;

  bool IsBefore(const OpenPath& other) const {
    // Compares the means without a division: 100 over 2 characters comes before 156 over 3, since
    // 100 * 3 < 156 * 2. The products are 64 bits wide so that they can't overflow.
    return int64_t{distance} * other.characters < int64_t{other.distance} * characters;
  }
};

struct OpenPaths {
  OpenPath paths[kOpenPaths];  // best first
  int count = 0;

  void Insert(const OpenPath& path) {
    // A full list takes only a path that beats its last one; an equal one is turned away, as it
    // would have to stand behind it.
    if (count == kOpenPaths && !path.IsBefore(paths[count - 1])) return;
    OpenPath* place = std::upper_bound(paths, paths + count, path,
                                       [](const OpenPath& a, const OpenPath& b) { return a.IsBefore(b); });
    if (count < kOpenPaths) ++count;
    // count is already raised if there was room. In a full list it isn't, and the last path is
    // overwritten and falls out.
    std::move_backward(place, paths + count - 1, paths + count);
    *place = path;
  }
};

// The lowest bit is the end of the first character, and each next character starts one block
// behind the last end. With part.first 2 and bits 3 and 5 the characters are blocks 2 to 3 and 4
// to 5.
void SetPath(tagMATRIXLST& word, const SegmentPart& part, uint64_t ends, tagPATHCANDIDATE* path) {
  path->nChar = 0;
  for (int start = part.first; ends != 0; ends &= ends - 1) {
    const int end = std::countr_zero(ends);
    path->udSeg[path->nChar++] = {start, end, 0, word.Result(start, end)};
    start = end + 1;
  }
}

// --- Shapes ---------------------------------------------------------------------------------------------------------

const tagCANDINFO& Best(const tagBSEGMENT& character) { return character.pudResult->udCandList[0]; }

// Neither side may be over a third of the height: at 50, sides of up to 16 are small.
bool IsSmall(const tagKAVRECT& box, int height) { return 3 * box.Height() <= height && 3 * box.Width() <= height; }

// A small character is cheap only if it can be one that is small by nature.
int32_t GetSizePenalty(const tagKAVRESULT& result) {
  constexpr int32_t kMost = 20;
  // The first candidate with a fitting offset decides, and its distance behind the best one is the
  // penalty. A comma that is itself the best costs 0; a 'B' without any such candidate costs 20.
  for (int i = 0; i < result.nCand; ++i) {
    const int offset = AOFFSET_GetOffsetOfCode(result.udCandList[i].unCode);
    if (offset == 1 || (offset >= 8 && offset <= 15)) {
      return std::min(result.udCandList[i].nDist - result.udCandList[0].nDist, kMost);
    }
  }
  return kMost;
}

bool IsSmallMark(char16_t code) { return IsAmong(u",.'`", code); }

// How far, in percent, a character's box may reach over the next one's.
int GetOverlapLimit(char16_t code) {
  if (IsAmong(u"ijl1!()|{}[]:;/ㅣ", code)) return 0;
  if (IsSmallMark(code)) return -100;
  return code == 'T' ? 55 : 70;
}

// Whether a near candidate has the property.
template <typename F>
bool HasNear(const tagKAVRESULT& result, F property) {
  constexpr int32_t kNear = 69;
  // Relies on candidates in the order of their distances: the loop ends at the first one beyond
  // kNear.
  for (int i = 0; i < result.nCand && result.udCandList[i].nDist <= kNear; ++i) {
    if (property(result.udCandList[i].unCode)) return true;
  }
  return false;
}

int32_t GetOverlapPenalty(const tagBSEGMENT& before, const tagBSEGMENT& character, int height) {
  const tagKAVRECT& a = Best(before).udRect;
  const tagKAVRECT& b = Best(character).udRect;
  // Boxes that are half the height or more apart vertically don't crowd each other, nor do they if
  // the second ends at least a third of the height to the left of the first.
  if (2 * (std::max(a.nTop, b.nTop) - std::min(a.nBottom, b.nBottom)) >= height || b.nRight <= a.nLeft - height / 3) {
    return 0;
  }
  // The ratio is the share of a box that is clear of its neighbour, so a higher limit is stricter:
  // 70 wants 70 percent clear, 0 only that the boxes begin or end in the right order. Each missing
  // percent costs a point, up to 10.
  const auto get_excess = [](int limit, int ratio) { return std::clamp(limit - ratio, 0, 10); };
  // Take 'a' from 0 to 40 and 'b' from 20 to 60: 20 * 100 / 41 leaves 48 percent of the first
  // clear, 22 short of 70, which is cut to 10. The second box gives 10 as well, so the pair costs
  // 20.
  int32_t penalty =
      get_excess(GetOverlapLimit(Best(before).unCode), (b.nLeft - a.nLeft) * 100 / (a.nRight + 1 - a.nLeft)) +
      get_excess(GetOverlapLimit(Best(character).unCode), (b.nRight - a.nRight) * 100 / (b.Width() + 1));
  if (IsSmallMark(Best(character).unCode) || Best(before).unCode == 'T') penalty /= 3;

  // The voicing mark of a kana, read as a character of its own.
  const auto looks_like_mark = [](char16_t code) { return IsAmong(u"ぃいりソハリ0noOu", code); };
  // The small box has to lie wholly in the upper half of the character before. Both characters
  // also need a near candidate that fits, so a raised mark behind a letter that can't be such a
  // kana isn't punished.
  if (IsSmall(b, height) && 2 * b.nBottom <= a.nTop + a.nBottom && HasNear(*before.pudResult, ConvertableKana) &&
      HasNear(*character.pudResult, looks_like_mark)) {
    penalty += 20;
  }
  return penalty;
}

// A stem close behind a syllable that could still take it into its vowel.
int32_t GetVowelPenalty(const tagBSEGMENT& before, const tagBSEGMENT& character) {
  const tagKAVRECT& a = Best(before).udRect;
  const tagKAVRECT& b = Best(character).udRect;
  // Unicode numbers the syllables as (consonant * 21 + vowel) * 28 + final, counted from 가. A
  // remainder by 28 means a final consonant and thus a complete syllable: 각 is 1 and leaves here.
  const int syllable = Best(before).unCode - 0xac00;
  if (syllable < 0 || syllable > 0xd7a3 - 0xac00 || syllable % 28 != 0) return 0;
  // The bits are vowel numbers: ㅏ, ㅑ, ㅓ, ㅕ, ㅗ, ㅘ, ㅜ, ㅝ and ㅡ. Each becomes another vowel when a ㅣ
  // follows, as ㅏ becomes ㅐ.
  constexpr uint32_t kVowels = 1 << 0 | 1 << 2 | 1 << 4 | 1 << 6 | 1 << 8 | 1 << 9 | 1 << 13 | 1 << 14 | 1 << 18;
  if ((kVowels & 1 << syllable / 28 % 21) == 0) return 0;
  // A stem is at least three times as high as wide and begins no further left than the middle of
  // the syllable. It must also run along more than three quarters of the syllable's height.
  if (3 * b.Width() > b.Height() || 2 * b.nLeft < a.nLeft + a.nRight) return 0;
  if (4 * (std::min(a.nBottom, b.nBottom) - std::max(a.nTop, b.nTop)) <= 3 * a.Height()) return 0;
  const int gap = b.nLeft - a.nRight;
  // With a syllable about 40 wide, a gap of 2 costs 15, one of 6 costs 7 and one of 10 nothing.
  // Overlapping boxes have a negative gap and cost 15.
  if (10 * gap < a.Width()) return 15;
  return 5 * gap < a.Width() ? 7 : 0;
}

// The strokes of an い, read as characters of their own. What stands behind a し is higher.
int32_t GetSplitKanaPenalty(const tagBSEGMENT& before, const tagBSEGMENT& character) {
  const tagKAVRECT& a = Best(before).udRect;
  const tagKAVRECT& b = Best(character).udRect;
  // For the first character a near し is enough; of the second the best candidate counts. Its
  // height decides between stroke and digit: behind a し of 50, a stem of 30 is punished and one of
  // 50 isn't.
  const bool is_split = HasNear(*before.pudResult, [](char16_t code) { return code == u'し'; }) &&
                        IsAmong(u"1lI|7jJi", Best(character).unCode) && 5 * b.Height() < 4 * a.Height() &&
                        b.nTop < a.nBottom && b.nLeft - a.nRight < a.Height();
  return is_split ? 30 : 0;
}

int32_t GetShapePenalty(const tagPATHCANDIDATE& path) {
  int height = 0;
  // The tallest box is the measure for all the others, so it has to be known before the first
  // penalty.
  for (int i = 0; i < path.nChar; ++i) height = std::max(height, Best(path.udSeg[i]).udRect.Height());
  int32_t penalty = 0;
  for (int i = 0; i < path.nChar; ++i) {
    const tagBSEGMENT& character = path.udSeg[i];
    if (IsSmall(Best(character).udRect, height)) penalty += GetSizePenalty(*character.pudResult);
    // Size counts for the first character too; the other penalties need a neighbour on the left.
    if (i == 0) continue;
    penalty += GetOverlapPenalty(path.udSeg[i - 1], character, height) + GetVowelPenalty(path.udSeg[i - 1], character) +
               GetSplitKanaPenalty(path.udSeg[i - 1], character);
  }
  return penalty;
}

// --- Hangul that was read as Latin letters and digits ---------------------------------------------------------------

constexpr std::u16string_view kStemBar = u"tvrVfL";
constexpr std::u16string_view kStem = u"l1|I";
constexpr std::u16string_view kTwoStems = u"H시";
constexpr std::u16string_view kBar = u"tf";

struct HangulRule {
  char16_t syllable;
  int count;
  std::u16string_view codes[3];
};

// What may stand for a consonant, and the syllables that it makes with ㅐ and ㅣ.
constexpr struct {
  std::u16string_view codes;
  char16_t with_ae, with_i;
} kConsonants[] = {{u"L", u'내', u'니'},       {u"Cc(", u'대', u'디'},    {u"2zZ근", u'래', u'리'},
                   {u"BDR", u'매', u'미'},     {u"6uU0oO", u'애', u'이'}, {u"E", u'태', u'티'},
                   {u"긍능궁눙", u'해', u'히'}};

// The whole path must consist of the pieces, each judged by its best candidate. Pieces inside a
// longer path don't match.
bool Matches(const HangulRule& rule, const tagPATHCANDIDATE& path) {
  if (path.nChar != rule.count) return false;
  for (int i = 0; i < rule.count; ++i) {
    if (!IsAmong(rule.codes[i], Best(path.udSeg[i]).unCode)) return false;
  }
  return true;
}

// A path that has the syllable overtakes one that has its pieces.
bool ApplyHangulRule(const HangulRule& rule, tagPATHCANDIDATE* paths, int count) {
  // Both are in tenths: the syllable may have a mean of up to 69, and it gets ahead by half a
  // point.
  constexpr int32_t kWorstScore = 690;
  constexpr int32_t kLead = 5;
  // Starts at 1, since a syllable that is already the best path has nothing to overtake.
  int k = 1;
  while (k < count && paths[k].nScore <= kWorstScore && Best(paths[k].udSeg[0]).unCode != rule.syllable) ++k;
  if (k >= count || paths[k].nScore > kWorstScore) return false;
  // Only pieces that rank before the syllable matter. If none match, pieces is paths + k, which
  // still is a path of the array, so its score can be read before the check.
  const tagPATHCANDIDATE* pieces =
      std::find_if(paths, paths + k, [&rule](const tagPATHCANDIDATE& path) { return Matches(rule, path); });
  const int32_t score = pieces->nScore - kLead;
  if (pieces == paths + k || score >= paths[k].nScore || score <= 0) return false;
  // MIXREV_PostWordComposition computes scores anew from the distances, so these have to shrink
  // too or the lead would be lost. With pieces at 450 and the syllable at 600 the new score is
  // 445, and a distance of 60 becomes 60 * 445 / 600 = 44. The divisor is above 0 because score
  // is, and score is the smaller one.
  for (int i = 0; i < paths[k].nChar; ++i) {
    int32_t& distance = paths[k].udSeg[i].pudResult->udCandList[0].nDist;
    distance = static_cast<int32_t>(int64_t{distance} * score / paths[k].nScore);
  }
  paths[k].nScore = score;
  return true;
}

void SortPaths(tagPATHCANDIDATE* paths, int count) {
  for (int i = 1; i < count; ++i) {
    const auto is_before = [](int32_t score, const tagPATHCANDIDATE& path) { return score < path.nScore; };
    // Goes behind all equal scores, so paths that tie keep their order.
    std::rotate(std::upper_bound(paths, paths + i, paths[i].nScore, is_before), paths + i, paths + i + 1);
  }
}

void RecomposeHangul(tagPATHCANDIDATE* paths, int count) {
  bool changed = false;
  const auto apply = [&](char16_t syllable, std::initializer_list<std::u16string_view> codes) {
    HangulRule rule{syllable, static_cast<int>(codes.size()), {}};
    // HangulRule has room for three pieces; a longer list would be copied past its end.
    std::copy(codes.begin(), codes.end(), rule.codes);
    // The rule runs even if changed is already set. It sees the scores that earlier rules lowered,
    // but the paths stay in their places until all rules are done.
    changed |= ApplyHangulRule(rule, paths, count);
  };
  constexpr std::u16string_view kGiyeok = u"17J";
  apply(u'가', {kGiyeok, kStemBar});
  apply(u'개', {kGiyeok, kTwoStems});
  apply(u'개', {kGiyeok, kStem, kBar});
  apply(u'개', {kGiyeok, kStemBar, kStem});
  apply(u'기', {kGiyeok, kStem});
  for (const auto& [codes, with_ae, with_i] : kConsonants) {
    apply(with_ae, {codes, kTwoStems});
    apply(with_ae, {codes, kStem, kBar});
    apply(with_ae, {codes, kStemBar, kStem});
    apply(with_i, {codes, kStem});
  }
  if (changed) SortPaths(paths, count);
}

// --- Kana -----------------------------------------------------------------------------------------------------------

bool IsKanaText(const tagPATHCANDIDATE& path) {
  char16_t before = 0;
  for (int i = 0; i < path.nChar; ++i) {
    // Looks at the chosen candidate and not at the best, so nCandIdx must be settled before.
    const char16_t code = path.udSeg[i].pudResult->udCandList[path.udSeg[i].nCandIdx].unCode;
    if (!KANACTX_MayFollow(before, code, kAllKanaRules)) return false;
    before = code;
  }
  return true;
}

// The best path stays when none is kana as it is written.
int RemoveImpossibleKana(tagPATHCANDIDATE* paths, int count) {
  // Stable, so that the paths that pass keep their ranking. If none passes nothing moves, and the
  // 1 below leaves the former best.
  const tagPATHCANDIDATE* kept = std::stable_partition(paths, paths + count, IsKanaText);
  return std::max(static_cast<int>(kept - paths), 1);
}

// --- Texts ----------------------------------------------------------------------------------------------------------

struct Character {
  char16_t code;
  int32_t end;  // the stroke behind it
  tagKAVRECT box;
};

// A reading of a part of the line, its characters in the order of the list.
struct Reading {
  // An index into the characters and not a pointer, so it holds while the array grows.
  int first, count;  // characters
  int32_t distance;  // ten times the mean
};

struct LinePart {
  bool begins_word;
  int first, count;  // readings
  // Counts from the part's first reading and only goes up, so WriteTo can't start again from the
  // best text.
  int chosen;
};

class Texts {
 public:
  // False without memory.
  bool Add(const tagPATHCANDIDATE* paths, int count, bool begins_word) {
    // first must be taken before any reading goes in. Everything needed is copied, because the
    // caller's paths last only for one part.
    LinePart part{begins_word, static_cast<int>(readings_.size()), count, 0};
    for (int i = 0; i < count; ++i) {
      if (!readings_.PushBack({static_cast<int>(characters_.size()), paths[i].nChar, paths[i].nScore})) return false;
      for (int k = 0; k < paths[i].nChar; ++k) {
        const tagBSEGMENT& character = paths[i].udSeg[k];
        const tagCANDINFO& candidate = character.pudResult->udCandList[character.nCandIdx];
        if (!characters_.PushBack({candidate.unCode, character.pudResult->nInkStrokes, candidate.udRect})) return false;
      }
    }
    return parts_.PushBack(part);
  }

  // Characters that stand alone among words of letters and numbers; lonecharacter.h tells what they are.
  void ReadLoneCharacters(const tagKAVRC& rc) {
    for (uint32_t i = 0; i < parts_.size(); ++i) {
      const LinePart& part = parts_[i];
      const bool is_last = i + 1 == parts_.size();
      // The word has to consist of this part alone, with a best reading of one character. A
      // following part that doesn't begin a word would belong to the same word.
      if (!part.begins_word || !(is_last || parts_[i + 1].begins_word) || readings_[part.first].count != 1) continue;
      Character& character = characters_[readings_[part.first].first];
      // Strokes from the end of the character before to the end of this one: a stem is a single
      // stroke, at least four times as high as wide.
      const int start = i == 0 ? 0 : LastOf(parts_[i - 1]).end;
      const bool is_stem = character.end - start == 1 && 4 * character.box.Width() <= character.box.Height();
      // Other languages have words of one letter: "z", "s".
      const bool may_be_digit = IsSameMode(rc, '1') && rc.nEuroLang1 == 0 && rc.nEuroLang2 == 0;
      // What is read as a stem is looked at only if it was written as one, anything else only
      // where it may be a digit.
      if (IsAmong(u"Il1|", character.code) ? !is_stem : !may_be_digit) continue;
      char16_t code = 'I';
      if (IsSameMode(rc, '1')) {
        // The texts are those of the parts next to this one. They are temporaries, so views of
        // them hold only until the call returns.
        code = ReadLoneCharacter(i == 0 ? Word{} : TextOf(parts_[i - 1]), character.code,
                                 is_last ? Word{} : TextOf(parts_[i + 1]));
      }
      if (code != character.code) Exchange(part, code, is_stem);
    }
  }

  int WriteTo(tagKAVRESULT* results, int max, int texts) {
    if (parts_.empty()) return 0;
    std::for_each_n(results, max, [](tagKAVRESULT& result) { result.Clear(); });
    int most = 0;
    int text = 0;
    // At least one text is written. The number of texts is checked before ChangeOnePart, so no
    // part moves on without its text being written.
    do {
      const int written = WriteText(text, results, max);
      // What a longer text has here doesn't belong to this one.
      for (int i = written; i < max; ++i) results[i].udCandList[text] = {};
      most = std::max(most, written);
      ++text;
    } while (text < texts && ChangeOnePart());
    for (int i = 0; i < max; ++i) results[i].nCand = text;
    return most;
  }

 private:
  struct Word {
    char16_t codes[kMaxSegmentBlocks];
    size_t size = 0;
    operator std::u16string_view() const { return {codes, size}; }
  };

  // The last character of the part's best reading.
  const Character& LastOf(const LinePart& part) const {
    const Reading& reading = readings_[part.first];
    return characters_[reading.first + reading.count - 1];
  }

  // The part's best reading.
  Word TextOf(const LinePart& part) const {
    const Reading& reading = readings_[part.first];
    Word word;
    for (; word.size < static_cast<size_t>(reading.count); ++word.size) {
      word.codes[word.size] = characters_[reading.first + word.size].code;
    }
    return word;
  }

  // Puts the code first in a part of one character; what was first takes its place. Unless it must be the code, that
  // happens only if the code was nearly as good.
  void Exchange(const LinePart& part, char16_t code, bool must_be) {
    // In tenths, like the scores: the code may be up to 5 points worse. Only the codes change
    // places; distances and boxes stay, so the readings remain in order.
    constexpr int32_t kNear = 50;
    char16_t& first = characters_[readings_[part.first].first].code;
    for (int k = 1; k < part.count; ++k) {
      const Reading& other = readings_[part.first + k];
      char16_t& second = characters_[other.first].code;
      // The first single character with this code settles it, even if it is too far behind to be
      // exchanged.
      if (other.count != 1 || second != code) continue;
      if (must_be || other.distance - readings_[part.first].distance <= kNear) std::swap(first, second);
      return;
    }
    if (must_be) first = code;
  }

  int WriteText(int text, tagKAVRESULT* results, int max) {
    int written = 0;
    const auto write = [&](const Character& character, int32_t distance) {
      if (written == max) return;
      tagKAVRESULT& result = results[written++];
      result.nInkStrokes = character.end;
      result.udCandList[text] = {character.code, 0, distance / 10, character.box};
    };
    Character last{};
    int32_t distance = 0;
    for (const LinePart& part : parts_) {
      // Nothing written yet means no space, so a line can't begin with one. The space has no
      // stroke of its own: it ends where the last character does, takes the distance of the
      // reading before and gets a narrow box to the right, 41 to 42 behind a right edge of 40.
      if (part.begins_word && written > 0) {
        const auto right = last.box.nRight;
        last.box.nLeft = static_cast<int16_t>(right + 1);
        last.box.nRight = static_cast<int16_t>(right + 2);
        write({u' ', last.end, last.box}, distance);
      }
      const Reading& reading = readings_[part.first + part.chosen];
      distance = reading.distance;
      for (int i = 0; i < reading.count; ++i) {
        last = characters_[reading.first + i];
        write(last, distance);
      }
    }
    return written;
  }

  // The next reading of the part that loses least by it. False when no part has another one.
  bool ChangeOnePart() {
    LinePart* best = nullptr;
    int32_t least = INT32_MAX;
    for (LinePart& part : parts_) {
      if (part.chosen + 1 == part.count) continue;
      // A part's readings lie side by side, best first, so reading[1] is the next one. If the
      // parts can lose 30 and 10, the second moves first and the other one a text later; in a tie
      // the part further left moves.
      const Reading* reading = &readings_[part.first + part.chosen];
      const int32_t loss = reading[1].distance - reading[0].distance;
      if (loss >= least) continue;
      least = loss;
      best = &part;
    }
    if (best != nullptr) ++best->chosen;
    return best != nullptr;
  }

  kavrin::MutableArray<Character> characters_;
  kavrin::MutableArray<Reading> readings_;
  kavrin::MutableArray<LinePart> parts_;
};

}  // namespace

// The part needs at least one block, as scores are divided by the number of characters, and paths
// needs room for kMaxMixedPaths.
int MIXPATH_SearchPaths(tagMATRIXLST& word, const SegmentPart& part, tagPATHCANDIDATE* paths) {
  // open[i] holds paths that cover the part's first i blocks. A path only ever moves to a higher
  // index, so each list is complete when its turn comes and doesn't change while it is read.
  OpenPaths open[kMaxSegmentBlocks + 1];  // by the block they go on with, from the part's first
  const int n = part.last + 1 - part.first;
  // The empty path from which all others grow. Nothing else gets into open[0], so IsBefore never
  // meets a path without characters.
  open[0].paths[open[0].count++] = {};
  for (int i = 0; i < n; ++i) {
    if (open[i].count == 0) continue;
    for (int last = part.first + i; last <= part.last; ++last) {
      const int32_t distance = word.Distance(part.first + i, last);
      if (distance >= kUnread) continue;
      for (int k = 0; k < open[i].count; ++k) {
        const OpenPath& path = open[i].paths[k];
        open[last + 1 - part.first].Insert(
            {path.ends | uint64_t{1} << last, path.distance + distance, path.characters + 1});
      }
    }
  }

  int found = 0;
  // So far only distances counted. Boxes can be judged now that the paths are whole, and that may
  // change the order.
  for (int k = 0; k < open[n].count; ++k) {
    tagPATHCANDIDATE path;
    SetPath(word, part, open[n].paths[k].ends, &path);
    path.nPenalty = GetShapePenalty(path);
    // Two characters of 50 with a penalty of 20 make (100 + 20) * 10 / 2 = 600.
    path.nScore = (open[n].paths[k].distance + path.nPenalty) * 10 / path.nChar;
    if (found < kMaxMixedPaths) {
      ++found;
    } else if (path.nScore >= paths[found - 1].nScore) {
      continue;
    }
    // The last place is either new or holds the worst path, which is given up. Equal scores stay
    // in the order in which they were found.
    int place = found - 1;
    for (; place > 0 && path.nScore < paths[place - 1].nScore; --place) paths[place] = paths[place - 1];
    paths[place] = path;
  }
  if (found == 0) {
    // Every block belongs to some character, but these don't join.
    WORD_MakeBSEGMENTlist(word, part, paths);
    found = 1;
  }
  return found;
}

int MIXPATH_PostProcess(const tagKAVRC& rc, tagMATRIXLST& word, const SegmentPart& part, tagPATHCANDIDATE* paths) {
  int count = MIXPATH_SearchPaths(word, part, paths);
  const bool has_base_line = (rc.nRecogMode & kBaseLineModes) != 0;
  // Works on the best path alone, so it is called again below, when another path may have come
  // first.
  if (has_base_line) ARPOST_BaseLinePostProcess(rc, paths[0], word.udForm);
  // Goes by the best candidates, so it must run before MIXREV_PostWordComposition chooses others
  // and builds its scores on the distances left here.
  RecomposeHangul(paths, count);
  count = MIXREV_PostWordComposition(rc, paths, count);
  if (has_base_line) ARPOST_BaseLinePostProcess(rc, paths[0], word.udForm);
  return (rc.nRecogMode & kKanaModes) != 0 ? RemoveImpossibleKana(paths, count) : count;
}

int MIXPATH_Matrix2Res(const tagKAVRC& rc, tagMATRIXLST* words, int count, tagKAVRESULT* results, int max) {
  const int wanted = std::clamp(rc.nCandidate, 1, kMaxMixedPaths);
  Texts texts;
  for (int i = 0; i < count; ++i) {
    // With last at -1 the first search for a part begins at block 0.
    SegmentPart part{0, -1};
    // Only the first part of a word can begin one, and not even that if the word before goes on.
    // The other parts join without a space.
    for (bool begins_word = i == 0 || !words[i - 1].goes_on; GetNextPart(words[i], part.last + 1, &part);
         begins_word = false) {
      tagPATHCANDIDATE paths[kMaxMixedPaths];
      const int found = MIXPATH_PostProcess(rc, words[i], part, paths);
      // Without memory for one part there is no result at all, rather than a line with a hole in
      // it.
      if (!texts.Add(paths, std::min(found, wanted), begins_word)) return 0;
    }
  }
  // Has to come before WriteTo, since it changes the codes that are written.
  if (IsSameMode(rc, 'I')) texts.ReadLoneCharacters(rc);
  return texts.WriteTo(results, max, wanted);
}

}  // namespace umber
