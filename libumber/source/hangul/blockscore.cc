/*
 * Weighs, for spans of two to four neighbouring blocks, the reading as one character against the
 * readings of its two parts, and writes the new distances back into the word's matrix. Run goes
 * from short spans to long ones, so a longer span sees parts that were already changed. Score
 * fetches the three readings and stores what a Calc method answers for the whole; these methods
 * may also double the distance of a part on the spot. Spans without candidates are passed over.
 * Smaller distances are better throughout.
 */
#include "hangul/blockscore.h"

#include <cstdlib>
#include <optional>
#include <string_view>
#include <utility>

#include "common/charclass.h"
#include "hangul/codes.h"

// Blocks that stand apart make the one character farther, blocks that touch nearer. Gaps are compared with the width of
// the whole in small ratios.
namespace umber {
namespace {

constexpr int kSureTwo = 70;   // a single character is only made nearer than this if it was
constexpr int kRiulGiyuk = 9;  // finals in the order of Unicode
constexpr int kFinalGiyuk = 1;
constexpr int kFinalRiul = 8;
constexpr int kFinalIung = 21;

bool IsConsonantCode(char16_t code) { return code >= 0x3131 && code <= 0x314e; }
bool IsLetterCode(char16_t code) { return code >= 0x3131 && code <= 0x3163; }

// The first candidate of a span.
struct Reading {
  tagKAVRESULT* result;

  // Must hold before the other members are used, as they read the first candidate without a test.
  explicit operator bool() const { return result != nullptr && result->nCand > 0; }
  tagCANDINFO& top() const { return result->udCandList[0]; }
  char16_t code() const { return top().unCode; }
  int distance() const { return top().nDist; }
  const tagKAVRECT& box() const { return top().udRect; }
  int width() const { return box().Width(); }
  int height() const { return box().Height(); }

  bool IsSyllable() const { return code() >= 0xac00; }
  // Syllables are ordered by initial, vowel and final, with 28 finals to a vowel and 588 syllables
  // to an initial. 각 is 0xac01 and gives 1; 개 is 0xac1c, so its vowel is 28 / 28 = 1 after ㅏ,
  // which is ㅐ. The final has a meaning only for syllables, so callers test that first.
  int final() const { return (code() - 0xac00) % 28; }
  // As a letter of its own; 0 for what isn't a syllable.
  char16_t vowel() const { return IsSyllable() ? static_cast<char16_t>(u'ㅏ' + (code() - 0xac00) % 588 / 28) : u'\0'; }
  bool IsOpen() const { return IsSyllable() && final() == 0; }
  // Writes to the matrix itself, so later comparisons of other spans see the doubled value.
  void Double() const { top().nDist = std::min(2 * distance(), kUnread); }
};

int GetGap(const Reading& a, const Reading& b) { return b.box().nLeft - a.box().nRight; }

class Scorer {
 public:
  Scorer(const tagKAVRC& rc, tagMATRIXLST& word)
      : word_(word), n_(word.udForm.nBlock), options_(rc.nRecogOption & kEmoticonOptions) {}

  // The order matters: in a word where 가 goes from 60 to 80 as two blocks, a three-block 개 made of
  // 가 and a ㅣ at 40 is then compared with 120, not 100.
  void Run() {
    for (int i = 0; i + 1 < n_; ++i) {
      Score(i, i + 1, i, kSureTwo, [this](const auto&... readings) { return CalcTwoBlock(readings...); });
    }
    for (int i = 0; i + 2 < n_; ++i) ScoreThree(i);
    for (int i = 0; i + 3 < n_; ++i) ScoreFour(i);
  }

 private:
  Reading At(int first, int last) const { return {word_.Result(first, last)}; }

  // What a good reading has at most.
  int GetGoodDistance(char16_t code) const { return options_ == 0 && code < 0xac00 ? 44 : 50; }
  int GetFairDistance(char16_t code) const { return options_ == 0 && code < 0xac00 ? 64 : 65; }
  // Good excludes its limit and fair includes it. Without emoticon options a letter at 45 isn't
  // good, as its limit is 44, but a syllable at 45 is.
  bool IsGood(const Reading& r) const { return r.distance() < GetGoodDistance(r.code()); }
  bool IsFair(const Reading& r) const { return r.distance() <= GetFairDistance(r.code()); }

  // The span as one character against its two parts, of which the first ends with the block middle.
  template <typename Calc>
  void Score(int first, int last, int middle, int ceiling, Calc calc) {
    const Reading m = At(first, last);
    const Reading p = At(first, middle);
    const Reading q = At(middle + 1, last);
    if (!m || !p || !q) return;
    const int before = m.distance();
    const int distance = std::min(calc(m, p, q), kUnread);
    // Above the ceiling the whole can only get farther. With a ceiling of 70 and 90 from calc, 45
    // becomes 90, but 95 stays 95.
    m.top().nDist = before > ceiling ? std::max(distance, before) : distance;
  }

  // The last block of the first of two parts with the least sum, -1 without any.
  int FindSplit(int first, int last) const {
    int found = -1;
    int least = 0;
    for (int middle = first; middle < last; ++middle) {
      const Reading p = At(first, middle);
      const Reading q = At(middle + 1, last);
      if (!p || !q) continue;
      const int sum = p.distance() + q.distance();
      // With equal sums the earliest split is kept.
      if (found >= 0 && sum >= least) continue;
      found = middle;
      least = sum;
    }
    return found;
  }
  // A ㅣ that closes an open syllable may be its last block.
  bool EndsWithII(const Reading& m) const { return m.IsOpen() && IsFair(m) && m.vowel() == u'ㅣ'; }

  void ScoreThree(int i) {
    const Reading m = At(i, i + 2);
    if (!m) return;
    // An open syllable with ㅣ is split before its last block, without regard to the sums.
    const int middle = EndsWithII(m) ? i + 1 : FindSplit(i, i + 2);
    if (middle < 0) return;
    Score(i, i + 2, middle, GetFairDistance(m.code()),
          [this, i](const auto&... readings) { return CalcThreeBlock(readings..., i); });
  }

  void ScoreFour(int i) {
    const Reading m = At(i, i + 3);
    if (!m) return;
    // Without emoticon options the split is fixed: three blocks and one before a closing ㅣ, else
    // two and two. If a part there is unread, Score leaves the span as it is.
    const int middle = options_ != 0 ? FindSplit(i, i + 3) : EndsWithII(m) ? i + 2 : i + 1;
    if (middle < 0) return;
    Score(i, i + 3, middle, kSureTwo, [this, i](const auto&... readings) { return CalcFourBlock(readings..., i); });
  }

  // Ends a comparison when the one character is clearly nearer or farther than the mean of its parts.
  static std::optional<int> CompareWithMean(int distance, int sum, int a, int b) {
    // With 10 and 9 the one character wins when the mean is over 1.9 times its distance, with 2
    // and 3 when it is over 2.5 times. For 45 against 140 + 150 the mean is 145, and 10 * 100 > 9
    // * 45 ends it with 45.
    const int difference = distance - sum / 2;
    if (a * std::abs(difference) <= b * distance) return std::nullopt;
    return difference < 0 ? distance : std::max(distance, sum);
  }

  // A comma isn't a final ㄱ; ㄹ and ㄱ over each other aren't ㄺ.
  static int CloseTwo(int distance, int sum, const Reading& m, const Reading& p, const Reading& q) {
    if (q.code() == u',') {
      // The mark must be at most a third as high as the whole and stand clear to the right. 각 at
      // 45 against 가 and a comma at 40 each becomes max(90, 80) = 90.
      const bool is_comma = 3 * q.height() <= m.height() && m.IsSyllable() && GetGap(p, q) > 0 &&
                            (m.final() == kRiulGiyuk || m.final() == kFinalGiyuk);
      return is_comma ? std::max(2 * distance, sum) : distance;
    }
    return IsSplitFinal(m, p, q) ? sum : distance;
  }
  static bool IsSplitFinal(const Reading& m, const Reading& p, const Reading& q) {
    // The ㄱ has to begin in the upper half of the whole, which puts it beside the ㄹ part rather
    // than at the bottom.
    return m.IsSyllable() && m.final() == kRiulGiyuk && p.IsSyllable() && p.final() == kFinalRiul &&
           q.code() == u'ㄱ' && 2 * (q.box().nTop - m.box().nTop) < m.height();
  }

  int CalcTwoBlock(const Reading& m, const Reading& p, const Reading& q) const {
    const int sum = p.distance() + q.distance();
    const int gap = GetGap(p, q);
    const int w = m.width();
    const int h = m.height();
    int distance = m.distance();
    const auto close = [&] { return CloseTwo(distance, sum, m, p, q); };
    // Two fifths of the sum is four fifths of the mean: parts of 40 and 50 bring the whole down to
    // 36. `close` captures `distance` by reference, so it sees this value.
    const auto join = [&] { distance = std::min(distance, 2 * sum / 5); };
    // A gap over 11/20 of the width settles it: 105 in 190 gives 2100 > 2090, and the whole gets
    // the sum.
    if (20 * gap > 11 * w) return sum;
    const bool is_double = IsDoubleConsonant(m.code());
    if (!is_double && m.code() != u'걱' && !m.IsOpen()) {
      // Of the readings that are neither double consonants, open syllables nor 걱, only these three
      // letters are judged by their gap. The others just pass the tests for a comma and a split
      // final.
      if (!IsAmong(u"ㅊㅈㅅ", m.code())) return close();
      if (const auto result = CompareWithMean(distance, sum, 2, 3)) return *result;
      if (1000 * gap >= 10 * w || 50 * w >= 91 * h) {
        distance = std::max(distance, sum);
      } else {
        join();
        if (IsGood(m)) p.Double();
      }
      return close();
    }
    if (const auto result = CompareWithMean(distance, sum, 10, 9)) return *result;
    if (is_double) return CalcDoubleOfTwo(m, p, q);

    const char16_t vowel = m.vowel();
    // A ㅣ has to be more than twice as high as wide to count as the vowel.
    if (vowel == u'ㅣ' && q.height() <= 2 * q.width()) return std::max(distance, sum);
    if (p.code() == q.code() && IsAmong(u"ㅎㅋ", p.code())) return std::max(distance, sum);  // laughter
    // For ㅏ and a width of 90 the limit is 21330, so a gap of 21 still joins and one of 22
    // separates. A shape that is too wide separates only if there is a gap at all; touching blocks
    // go on to the tests below.
    if (1000 * gap >= GetVowelGap(m, p, q) * w || 8 * w >= 13 * h) {
      if (gap > 0) {
        distance = std::max(distance, sum);
        return close();
      }
    }
    // A second part that is hardly higher than the first, below 29/27 of it, earns no bonus,
    // unless the syllable, its vowel or the second code is listed here.
    const bool is_low = !IsAmong(u"저커걱띠끼삐씨찌", m.code()) && !IsAmong(u"ㅗㅛㅜㅡ", vowel) &&
                        !IsAmong(u",.ㅡ~", q.code()) && 27 * q.height() < 29 * p.height();
    if (vowel == u'ㅣ' || is_low) return close();
    join();
    // IsGood reads the stored distance of the whole, which Score replaces only after this returns.
    // The sum was taken before, so doubling p doesn't change the answer.
    if (!(p.IsSyllable() && q.IsSyllable()) && IsGood(m)) p.Double();
    return close();
  }

  // The gap from which on a vowel doesn't belong to what stands before it, in thousandths of the width of both.
  static int GetVowelGap(const Reading& m, const Reading& p, const Reading& q) {
    const char16_t vowel = m.vowel();
    // With these vowels a gap of any size separates, since the limit is 0.
    if (IsAmong(u"ㅗㅛㅜㅝㅠㅡ", vowel)) return 0;
    if (vowel == u'ㅣ') return 471;
    if (IsAmong(u"ㅘㅙㅚㅞㅟㅢ", vowel)) return 182;
    if (vowel == u'ㅏ') return 237;
    return IsConsonantCode(p.code()) && (IsLetterCode(q.code()) || IsAmong(u"저끼띠삐씨찌", m.code())) ? 226 : 286;
  }

  // ㄲ and so on from two blocks.
  int CalcDoubleOfTwo(const Reading& m, const Reading& p, const Reading& q) const {
    const int sum = p.distance() + q.distance();
    const int gap = GetGap(p, q);
    int distance = m.distance();
    const bool is_same = p.code() == q.code();
    // Equal parts must be one of the five consonants that can be doubled. Unequal parts fail here
    // only if both are syllables.
    if (is_same ? !IsAmong(u"ㄱㄷㅂㅅㅈ", p.code()) : p.IsSyllable() && q.IsSyllable()) {
      return std::max(distance, sum);
    }
    if (options_ == 0 && !(IsConsonantCode(p.code()) && IsConsonantCode(q.code()))) return distance;
    const int limit = options_ == 0 && is_same ? 150 : 250;
    if (gap > 0 && (1000 * gap >= limit * m.width() || 34 * m.width() >= 57 * m.height())) {
      distance = std::max(distance, sum);
    } else {
      // Two ㄱ at 40 with a gap of 5, 100 wide and 60 high together, get here because 5000 < 15000
      // and 3400 < 3420. ㄲ goes from 45 to 32, and ㄱ isn't doubled, as 45 isn't good for a letter.
      if (IsFair(p) && IsFair(q)) distance = std::min(distance, 2 * sum / 5);
      if (IsGood(m)) p.Double();
    }
    return CloseTwo(distance, sum, m, p, q);
  }

  // How the single blocks of a span stand to each other.
  struct Gaps {
    // `last` is the latest gap that is neither wide nor touching, and stays 0 if there is none.
    int wide = 0, touching = 0, last = 0;
  };
  Gaps CountGaps(int first, int last, int numerator, int denominator, int width) const {
    Gaps gaps;
    for (int i = first; i < last; ++i) {
      const Reading a = At(i, i);
      const Reading b = At(i + 1, i + 1);
      if (a.result == nullptr || b.result == nullptr) continue;
      const int gap = GetGap(a, b);
      // For three blocks this asks for 29 * gap > 14 * width: 250 in 380 is wide, with 7250 >
      // 5320.
      if (numerator * gap > denominator * width) {
        ++gaps.wide;
      } else if (gap <= 0) {
        ++gaps.touching;
      } else {
        gaps.last = gap;
      }
    }
    return gaps;
  }

  int CalcThreeBlock(const Reading& m, const Reading& p, const Reading& q, int i) const {
    const int sum = p.distance() + q.distance();
    const int gap = GetGap(p, q);
    const int w = m.width();
    const int h = m.height();
    int distance = m.distance();
    if (m.IsSyllable()) {
      const Gaps gaps = CountGaps(i, i + 2, 29, 14, w);
      // Each wide gap doubles the distance. 45 with one wide gap is 90, and a sum of 120 then
      // wins.
      if (gaps.wide > 0) return std::max(distance << gaps.wide, sum);
      if (gaps.touching == 2) distance = 46 * distance / 47;
    }
    if (IsDoubleConsonant(m.code())) {
      if (const auto result = CompareWithMean(distance, sum, 2, 3)) return *result;
      if (options_ == 0 && !(IsConsonantCode(p.code()) && IsConsonantCode(q.code()))) return distance;
      const int limit = options_ != 0 || p.code() == q.code() ? 150 : 250;
      if (gap > 0 && (1000 * gap >= limit * w || 21 * w >= 51 * h)) return std::max(distance, sum);
      return IsFair(p) && IsFair(q) && 2 * sum < 7 * distance ? 2 * sum / 7 : distance;
    }
    // These are fixed spans, whatever split was chosen: `before` is the same entry as p when the
    // split comes after the second block, and doubling it changes p in the matrix, but not `sum`.
    const Reading before = At(i, i + 1);
    const Reading middle = At(i + 1, i + 1);
    const Reading last = At(i + 2, i + 2);
    if (!m.IsSyllable()) {
      // ㅑ keeps its distance here, but two ㅡ that overlap sideways by more than a third of the
      // width are made farther as letters.
      if (m.code() == u'ㅑ' && IsFair(m) && middle && last && middle.code() == u'ㅡ' && last.code() == u'ㅡ' &&
          3 * (middle.box().nRight - last.box().nLeft) > w) {
        middle.Double();
        last.Double();
      }
      return distance;
    }
    // Must come before the vowel tests, which leave ㅚ without a bonus.
    if (m.code() == u'최' && m.distance() <= 60 && p.code() == u'누' && q.code() == u'디' && gap < 0) {
      return std::min(distance, 2 * sum / 7);
    }
    if (m.final() == kRiulGiyuk) return IsSplitFinal(m, p, q) ? sum : distance;
    if (m.final() == kFinalGiyuk) {
      const bool is_comma = last && last.code() == u',' && 3 * last.height() <= h && before && GetGap(before, last) > 0;
      return is_comma ? std::max(2 * distance, sum) : distance;
    }
    if (m.final() != 0) return distance;

    const char16_t vowel = m.vowel();
    // A mark that doesn't stand clear of the first two blocks speaks against reading them as a
    // syllable of their own.
    if (last && IsAmong(u".,", last.code()) && IsAmong(u"ㅏㅘ", vowel) && before && GetGap(before, last) <= 0) {
      before.Double();
    }
    if (vowel == u'ㅣ' && q.height() <= 2 * q.width()) return std::max(distance, sum);
    if (const auto result = CompareWithMean(distance, sum, 10, 9)) return *result;
    // The first part already has a ㅣ, to which the second part would add the rest of ㅐ.
    const bool is_ai = vowel == u'ㅐ' && p.vowel() == u'ㅣ';
    if (vowel != u'ㅏ' && !is_ai) return distance;
    // ㅐ allows a gap of less than 95 thousandths of the width, ㅏ less than 206. When this fails, ㅐ
    // falls back to the sum, while ㅏ keeps its distance.
    if (1000 * gap < (is_ai ? 95 : 206) * w && 19 * w < 30 * h) return std::min(distance, 2 * sum / 7);
    return is_ai ? sum : distance;
  }

  // A small ㄱ or ) at the end of a word is a comma.
  void RepairComma(const Reading& last, int height) const {
    if (!last || 5 * last.height() > 2 * height || !IsAmong(u"ㄱ)", last.code())) return;
    tagCANDINFO* list = last.result->udCandList;
    tagCANDINFO* end = list + last.result->nCand;
    // The search skips the first candidate, which is known to be no comma. A comma found farther
    // down trades places together with its own distance; otherwise the first candidate only
    // changes its code.
    tagCANDINFO* comma = std::find_if(list + 1, end, [](const tagCANDINFO& c) { return c.unCode == u','; });
    if (comma != end) {
      std::swap(*list, *comma);
    } else {
      list->unCode = u',';
    }
  }

  int CalcFourBlock(const Reading& m, const Reading& p, const Reading& q, int i) const {
    const int sum = p.distance() + q.distance();
    const int w = m.width();
    const int h = m.height();
    int distance = m.distance();
    const char16_t vowel = m.vowel();
    if (m.IsSyllable()) {
      const Gaps gaps = CountGaps(i, i + 3, 11, 36, w);
      if (gaps.wide > 0) return std::max(distance << gaps.wide, sum);
      // Needs at least two touching pairs; if all three touch, `last` is 0 and passes.
      if (gaps.touching >= 2 && vowel == u'ㅏ' && 1000 * gaps.last < 267 * w && 50 * w < 91 * h) {
        distance = std::min(distance, 2 * sum / 5);
      }
    }
    const Reading last = At(i + 3, i + 3);
    // Comes before the tests of the last code below, so that a repaired comma counts there at
    // once.
    if ((options_ & 2) != 0 && i + 4 == n_) RepairComma(last, h);
    if (IsDoubleConsonant(m.code())) {
      if (const auto result = CompareWithMean(distance, sum, 2, 3)) return *result;
      const bool is_pair =
          (p.code() == u'ㅂ' && q.code() == u'ㅅ') || (p.code() == q.code() && p.code() == m.code() - 1);
      if (options_ == 0 && !is_pair) return distance;
      const int gap = GetGap(p, q);
      const bool is_apart = gap > 0 && !(1000 * gap < 150 * w && 18 * w < 38 * h);
      return is_apart ? std::max(distance, sum) : std::min(distance, 2 * sum / 9);
    }
    if (!m.IsSyllable() || !last || !IsAmong(u".,", last.code())) return distance;
    // A mark at the end was probably read as the final, so the whole has to be at least as far as
    // its parts.
    if (m.final() == kFinalGiyuk || m.final() == kFinalIung) return std::max(2 * distance, sum);
    const Reading before = At(i, i + 1);
    if (m.final() != 0 || !before) return distance;
    const bool is_apart = GetGap(before, last) > 0;
    // With ㅏ and ㅘ a mark that isn't clear of the first two blocks makes those two farther. With
    // other vowels a mark that is clear makes the whole farther.
    if (IsAmong(u"ㅏㅘ", vowel)) {
      if (!is_apart) before.Double();
      return distance;
    }
    return is_apart ? std::max(2 * distance, sum) : distance;
  }

  tagMATRIXLST& word_;
  const int n_;
  const uint32_t options_;
};

}  // namespace

void WORD_MixJasoEmoProcess(const tagKAVRC& rc, tagMATRIXLST& word) { Scorer(rc, word).Run(); }

}  // namespace umber
