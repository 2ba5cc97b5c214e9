/*
 * Looks words up in sorted tables and answers with a code that stands for a set of letters. A
 * Johab word is rewritten as a Key in the tables' own code, its number of syllables picks the
 * table, and a binary search finds the record. Nouns, predicates and modifiers have codes of their
 * own ranges, so that one list of letters serves them all. Compounds and surnames are in short
 * lists that are searched from the front. Nothing here keeps state between calls.
 */
#include "wesra/lexicon.h"

#include <algorithm>
#include <cstring>
#include <iterator>

#include "cconv/korean.h"
#include "wesra/lexicon_table.h"

namespace kavrin::wesra {
namespace {

// The place in the list is the code, so entries can't be moved or taken out without changing the
// tables. Some letters stand here twice, such as IJ at 23 and 75.
constexpr std::string_view kCodeLetters[] = {
    "",      "N",    "NU",    "U",    "NP",       "M",   "P",     "NM",   "NUM",    "NPU",  "",     "PU",   "NPUM",
    "J",     "I",    "T",     "TI",   "Jb",       "S",   "Jh",    "C",    "Tl",     "",     "IJ",   "TJ",   "",
    "Jl",    "IS",   "Ig",    "TC",   "TIJ",      "Il",  "In",    "CS",   "Td",     "Tg",   "Tn",   "Ts",   "",
    "ICS",   "TW",   "TS",    "Tb",   "Id",       "IC",  "TCS",   "TICS", "Jr",     "Is",   "TlIl", "TlJl", "TIS",
    "Ib",    "W",    "K",     "TsIs", "TnIn",     "IWK", "IW",    "TIW",  "TIC",    "TWK",  "WK",   "TgIg", "IgW",
    "TbIb",  "TId",  "TICJW", "TIl",  "TdId",     "TIs", "TdIId", "JWK",  "TlIlJl", "TTdI", "IJ",   "IJbJ", "TJ",
    "TTsIs", "JK",   "TbJ",   "InW",  "TlIlIrJl", "IIg", "IgJWK", "TgI",  "TICW",   "IWK",  "TTd",  "TlI",  "Tu",
    "TS",    "IsJs", "TJWK",  "B",    "D",        "L",   "BL",    "BD",   "DL",     "c"};
static_assert(std::size(kCodeLetters) == kCompoundCode + 1);

// Added to the codes of the tables, which start at 1 in each: the first predicate code becomes 13,
// letter J, and the first modifier code becomes 94, letter B.
constexpr uint8_t kBeforePredicates = 12;
constexpr uint8_t kBeforeModifiers = 93;

// A word as the tables write it.
class Key {
 public:
  // `text` is Johab. Words with other characters than the syllables of the tables are in none of them.
  explicit Key(std::string_view text) {
    // Twelve syllables of two bytes are the most that fit. `syllables_` is set only after the last
    // character, so a word that fails on the way counts as 0 syllables.
    if (text.size() > sizeof(data_) || text.size() % 2 != 0) return;
    for (size_t at = 0; at < text.size(); at += 2) {
      const uint16_t code = text[at] < 0 ? utility::korean::KSC_code(SyllableAt(text, at)) : 0;
      if (code == 0) return;
      // Without the high bits both bytes are plain ASCII: 가, 0xB0A1, becomes 0x30 0x21.
      data_[at] = static_cast<char>(code >> 8 & 0x7F);
      data_[at + 1] = static_cast<char>(code & 0x7F);
    }
    syllables_ = text.size() / 2;
  }
  size_t syllables() const { return syllables_; }  // 0 for a word of no table
  const char* data() const { return data_; }
  // The number of the first syllable in rows of 94: 가 is 0, and 나, 0xB3AA, is 3 * 94 + 9 = 291.
  // Only for a key that has syllables.
  int first() const { return (data_[0] - 0x30) * 94 + data_[1] - 0x21; }

 private:
  size_t syllables_ = 0;
  char data_[24];
};

// Reads a number of three digits to the base 64, written as characters from '0' on: "012" is 0 *
// 4096 + 1 * 64 + 2 = 66.
int HeadAt(const char* heads, int syllable) {
  int start = 0;
  for (int i = 0; i < 3; ++i) start = start << 6 | (heads[syllable * 3 + i] - '0');
  return start;
}

// The record of a word, or null. The code follows the word's characters.
const char* Find(const WordTable& table, const Key& key, bool coded) {
  int low = 0;
  int high = table.count;
  size_t skipped = 0;
  // With heads, the search is limited to the records from the start of this first syllable to the
  // start of the next. These records leave the first syllable out, so the comparison skips two
  // bytes.
  if (table.heads != nullptr) {
    low = HeadAt(table.heads, key.first());
    high = HeadAt(table.heads, key.first() + 1);
    skipped = 2;
  }
  const size_t length = key.syllables() * 2 - skipped;
  // A coded word of three syllables in a table with heads takes 4 bytes and 1 for the code, so
  // records are 5 apart.
  const size_t stride = length + (coded ? 1 : 0);
  while (low < high) {
    const int middle = (low + high) / 2;
    const char* record = table.words + middle * stride;
    // The search works only while the records are sorted by their bytes, as memcmp orders them.
    const int order = std::memcmp(key.data() + skipped, record, length);
    if (order == 0) return record + length;
    if (order < 0) {
      high = middle;
    } else {
      low = middle + 1;
    }
  }
  return nullptr;
}

// The index of a table is the number of syllables of its words. Longer words than the last table
// has are not found.
template <size_t kSize>
bool Contains(const WordTable (&tables)[kSize], const Key& key) {
  return key.syllables() > 0 && key.syllables() < kSize && Find(tables[key.syllables()], key, false) != nullptr;
}

template <size_t kSize>
uint8_t Code(const WordTable (&tables)[kSize], const Key& key) {
  if (key.syllables() == 0 || key.syllables() >= kSize) return 0;
  const char* found = Find(tables[key.syllables()], key, true);
  // Codes are written as characters from '!' on, so '"' is 1. A '!' would be 0 and look like a
  // missing word.
  return found == nullptr ? 0 : static_cast<uint8_t>(*found - '!');
}

// Compounds that their parts don't give away.
struct Compound {
  constexpr Compound(std::u16string_view w, const char* s) : word(w), split(s), first(Johab(w[0])) {}
  std::u16string_view word;
  const char* split;
  Syllable first;  // 0 for a letter
};
// The digits count the syllables of the parts: 사회복지사 with "23" is 사회 and 복지사.
constexpr Compound kCompounds[] = {{u"고속도로", "22"},       {u"국회의원", "22"},     {u"대한민국", "0"},
                                   {u"사회복지사", "23"},     {u"서울대학교", "23"},   {u"서울특별시", "23"},
                                   {u"신용카드", "22"},       {u"아르바이트", "0"},    {u"아이스크림", "0"},
                                   {u"오스트레일리아", "0"},  {u"이산화탄소", "0"},    {u"인공지능", "22"},
                                   {u"자유민주주의", "24"},   {u"주민등록번호", "42"}, {u"초등학교", "0"},
                                   {u"컴퓨터프로그램", "34"}, {u"텔레비전", "0"},      {u"휴대전화", "22"}};
// The digits count bytes of KS C 5601.
constexpr Compound kMixedCompounds[] = {{u"3D프린터", "26"}, {u"IT기업", "24"}, {u"PC방", "22"}, {u"TV프로그램", "28"}};

}  // namespace

// A code beyond the list has no letters, so HasLetter is false for it.
std::string_view CodeLetters(uint8_t code) { return code < std::size(kCodeLetters) ? kCodeLetters[code] : ""; }

bool HasLetter(uint8_t code, char letter) { return CodeLetters(code).find(letter) != std::string_view::npos; }

uint8_t CodeOfLetters(std::string_view letters) {
  // The first match counts, so IJ gives 23 and never 75.
  const auto* found = std::find(std::begin(kCodeLetters) + 1, std::end(kCodeLetters), letters);
  return letters.empty() || found == std::end(kCodeLetters) ? 0 : static_cast<uint8_t>(found - kCodeLetters);
}

// A noun with a code of its own wins over the plain list, which stands for code 1, letter N.
// Compounds come last, and those longer than kLongestNoun are turned away before that.
uint8_t NounCode(std::string_view word) {
  const Key key(word);
  if (key.syllables() == 0 || key.syllables() > kLongestNoun) return 0;
  if (const uint8_t code = Code(kCodedNouns, key); code != 0) return code;
  if (Contains(kNouns, key)) return 1;
  return CompoundSplit(word) != nullptr ? kCompoundCode : 0;
}

uint8_t PredicateCode(std::string_view stem) {
  const uint8_t code = Code(kPredicates, Key(stem));
  // 0 must stay 0, or a missing stem would get 12, a code of nouns.
  return code == 0 ? 0 : code + kBeforePredicates;
}

uint8_t ModifierCode(std::string_view word) {
  const uint8_t code = Code(kModifiers, Key(word));
  return code == 0 ? 0 : code + kBeforeModifiers;
}

// Writes `dicinfo` even when the word is unknown, then as 0. `subtag` changes only for a listed
// compound.
bool FindNoun(KWord* analysis) {
  analysis->dicinfo = NounCode(analysis->stem);
  if (analysis->dicinfo == kCompoundCode) analysis->subtag = 'C';
  return analysis->dicinfo != 0;
}

// Null means that the word isn't listed. A listed word with "0" gives a string, so NounCode still
// knows 대한민국 as a compound.
const char* CompoundSplit(std::string_view word) {
  const Syllable first = First(word);
  for (const Compound& compound : kCompounds) {
    if (compound.first == first && Equals(word, compound.word)) return compound.split;
  }
  return nullptr;
}

// Takes KS C 5601, not Johab. "28" for TV프로그램 is two letters and four syllables of two bytes.
const char* MixedCompoundSplit(std::string_view ksc_word) {
  for (const Compound& compound : kMixedCompounds) {
    // The listed words all begin with an ASCII character, so one byte rules out most others before
    // the costly conversion.
    if (!ksc_word.starts_with(static_cast<char>(compound.word[0]))) continue;
    FixedString<40> text;
    Append(&text, compound.word);
    JohabToKsc(&text);
    if (text.view() == ksc_word) return compound.split;
  }
  return nullptr;
}

bool IsParticle(std::string_view text) { return Contains(kParticles, Key(text)); }
bool IsEnding(std::string_view text) { return Contains(kEndings, Key(text)); }

// Answers 0 for a syllable that isn't listed; 김 gives 10690, which is 10.69 million people.
int SurnameFrequency(Syllable s) {
  // Thousands of people.
  struct Surname {
    char16_t name;
    int count;
  };
  constexpr Surname kSurnames[] = {
      {u'김', 10690}, {u'이', 7307}, {u'박', 4192}, {u'최', 2334}, {u'정', 2408}, {u'강', 1234}, {u'조', 1455},
      {u'윤', 1021},  {u'장', 1021}, {u'임', 1014}, {u'한', 773},  {u'오', 763},  {u'서', 752},  {u'신', 911},
      {u'권', 706},   {u'황', 697},  {u'안', 686},  {u'송', 683},  {u'류', 642},  {u'전', 559},  {u'홍', 558},
      {u'고', 471},   {u'문', 464},  {u'양', 460},  {u'손', 457},  {u'배', 400},  {u'백', 382},  {u'허', 326},
      {u'유', 302},   {u'남', 275},  {u'심', 272},  {u'노', 256},  {u'하', 231},  {u'곽', 203},  {u'성', 199},
      {u'차', 194},   {u'주', 194},  {u'우', 194},  {u'구', 193},  {u'나', 172},  {u'민', 171},  {u'진', 170},
      {u'지', 160},   {u'엄', 144},  {u'채', 131},  {u'원', 129},  {u'천', 121},  {u'방', 94},   {u'공', 91},
      {u'현', 88},    {u'함', 80},   {u'변', 79},   {u'염', 69},   {u'여', 80},   {u'추', 60},   {u'도', 57},
      {u'소', 52},    {u'석', 57},   {u'선', 42},   {u'설', 42},   {u'마', 38},   {u'길', 38},   {u'연', 34},
      {u'위', 32},    {u'표', 31},   {u'명', 29},   {u'기', 29},   {u'반', 28},   {u'왕', 25},   {u'금', 25},
      {u'옥', 25},    {u'육', 23},   {u'인', 22},   {u'맹', 22},   {u'제', 22},   {u'모', 21},   {u'탁', 21},
      {u'국', 20},    {u'어', 18},   {u'은', 16},   {u'편', 15},   {u'용', 14},   {u'예', 13},   {u'경', 15},
      {u'봉', 11},    {u'사', 10},   {u'부', 10},   {u'가', 9},    {u'복', 9},    {u'태', 9}};
  for (const Surname& surname : kSurnames) {
    if (Johab(surname.name) == s) return surname.count;
  }
  return 0;
}

}  // namespace kavrin::wesra
