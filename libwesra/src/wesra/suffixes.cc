/*
 * Holds the texts of suffixes, auxiliary endings and prefinal endings, which the analyses store as
 * small numbers. The lookups turn a number into its text, and two searches turn noun and verb
 * suffixes back into numbers. stems.cc also writes some of these numbers directly, so entries must
 * keep their places.
 */
#include <iterator>

#include "wesra/lexicon.h"

namespace kavrin::wesra {
namespace {

// stems.cc uses 31 to 35, 39 and 40 as literals for the longer suffixes.
constexpr std::u16string_view kNounSuffixes[] = {
    u"",   u"들", u"적", u"중",   u"등",   u"랑",     u"뿐",   u"식",   u"상", u"성", u"형", u"화",   u"별",  u"용",
    u"측", u"간", u"째", u"쪽",   u"쯤",   u"시",     u"내",   u"하",   u"껏", u"씩", u"속", u"뒤",   u"씨",  u"및",
    u"후", u"경", u"당", u"들뿐", u"끼리", u"들끼리", u"짜리", u"들간", u"면", u"네", u"외", u"때문", u"들중"};

constexpr std::u16string_view kVerbSuffixes[] = {u"",   u"이", u"하",   u"되",   u"스럽", u"시키", u"있",  u"없",
                                                 u"같", u"답", u"당하", u"만하", u"드리", u"받",   u"null"};

constexpr std::u16string_view kAuxiliaryEndings[] = {u"어", u"고", u"게", u"아", u"야", u"ㅏ",
                                                     u"ㅓ", u"ㅕ", u"ㅐ", u"ㅙ", u"nu", u"지"};

// In the first 16 entries, 1 is 겠, 2 and 4 are 었 each, and 8 is 시. So 13, which is 8 + 4 + 1,
// gives 시었겠.
constexpr std::u16string_view kPrefinalEndings[] = {
    // By their bits.
    u"", u"겠", u"었", u"었겠", u"었", u"었겠", u"었었", u"었었겠", u"시", u"시겠", u"시었", u"시었겠", u"시었",
    u"시었겠", u"시었었", u"시었었겠",
    // 16: forms of 었 and 으시
    u"았", u"았겠", u"았었", u"았었겠", u"였", u"였겠", u"였었", u"였었겠", u"으시", u"으시겠", u"으시었", u"으시었겠",
    u"으시었었", u"으시었었겠",
    // 30: 시 with 어
    u"셔", u"셨", u"셨겠", u"셨었", u"셨었겠",
    // 35: fused into the stem
    u"ㅆ", u"ㅆ겠", u"ㅆ었", u"ㅆ었겠", u"0았", u"0았겠", u"0았었", u"0았었겠", u"0었", u"0었겠", u"0었었", u"0었었겠",
    u"0였", u"0였겠", u"0였었", u"0였었겠", u"0앴", u"0앴겠", u"0앴었", u"0앴었겠", u"5앴", u"5앴겠", u"5앴었",
    u"5앴었겠",
    // 59
    u"으셔", u"으셨", u"으셨겠", u"으셨었", u"으셨었겠", u"렀", u"렀겠", u"렀었", u"렀었겠"};
// Catches an entry added or lost, but not two that changed places.
static_assert(std::size(kPrefinalEndings) == 68);

template <size_t kSize>
std::u16string_view At(const std::u16string_view (&table)[kSize], int index) {
  // A number outside the table gives the empty text, the same as entry 0.
  return index >= 0 && static_cast<size_t>(index) < kSize ? table[index] : u"";
}

}  // namespace

std::u16string_view NounSuffix(int index) { return At(kNounSuffixes, index); }
std::u16string_view VerbSuffix(int index) { return At(kVerbSuffixes, index); }
std::u16string_view AuxiliaryEnding(int index) { return At(kAuxiliaryEndings, index); }
std::u16string_view PrefinalEnding(int index) { return At(kPrefinalEndings, index); }

// Compares just the first syllable, so the first match wins: 들 is 1 because it stands before 들뿐 at
// 31.
int NounSuffixIndex(Syllable s) {
  for (size_t i = 1; i < std::size(kNounSuffixes); ++i) {
    if (Johab(kNounSuffixes[i][0]) == s) return static_cast<int>(i);
  }
  return 0;
}

// The whole suffix must match, and 0 means none. The loop stops before the last entry, which is
// therefore never found.
int VerbSuffixIndex(std::string_view suffix) {
  for (size_t i = 1; i + 1 < std::size(kVerbSuffixes); ++i) {
    if (Equals(suffix, kVerbSuffixes[i])) return static_cast<int>(i);
  }
  return 0;
}

}  // namespace kavrin::wesra
