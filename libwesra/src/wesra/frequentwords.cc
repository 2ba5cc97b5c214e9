#include "wesra/frequentwords.h"

#include <string_view>

// tag      N, V and other kinds of stems; c a compound noun, u an unknown one
// length   bytes of the stem less 2: 2 to ; for 0 to 9, then a letter from c on
// pattern  a small letter, which stands for an entry of kPatterns; 1 for others
// prefinal, verb suffix: hexadecimal digits
// suffix   two characters, of which two bits count
namespace kavrin::wesra {
namespace {

constexpr size_t kGroup = 7;
constexpr uint8_t kPatterns[] = {12, 13, 14, 15, 1, 1, 1, 1, 1, 1, 1, 1, 1, 2, 3, 4, 5, 6, 1, 1, 1, 7, 8, 9, 10, 11};

// The value of a hexadecimal digit; 16 for others.
int Hexadecimal(char c) {
  if (c >= '0' && c <= '9') return c - '0';
  return c >= 'a' && c <= 'f' ? c - 'a' + 10 : 16;
}

// False for an analysis that the word can't have.
bool Read(std::string_view group, std::string_view johab, KWord* a) {
  const char tag = group[0];
  const size_t length = static_cast<size_t>((group[1] - (group[1] < '<' ? '2' : 'Y')) & 15) + 2;
  const int pomi = Hexadecimal(group[3]);
  const int vsfx = Hexadecimal(group[4]);
  if (length > johab.size() || WholeCharacters(johab, length).size() != length || pomi > 15 || vsfx > 14) return false;
  a->tag = tag == 'c' || tag == 'u' ? 'N' : tag;
  a->subtag = tag == 'c' ? 'C' : tag;
  a->dicinfo = tag == 'c' ? kCompoundCode : tag == 'N' || tag == 'V' ? 1 : 0;
  a->pattern = group[2] >= 'a' && group[2] <= 'z' ? kPatterns[group[2] - 'a'] : 1;
  a->pomi = static_cast<uint8_t>(pomi);
  a->vsfx = static_cast<uint8_t>(vsfx);
  a->nsfx = static_cast<uint8_t>(group[5] & 3);
  a->stem.Assign(johab.substr(0, length));
  if (a->tag == 'N') a->josa.Assign(johab.substr(length));
  if (a->tag == 'V') a->eomi.Assign(johab.substr(length));
  return true;
}

}  // namespace

bool FindFrequentWord(const WordFile& words, ZelmWord* word, const Options& options) {
  FixedString<kMaxWord> ksc(word->text);
  FixedString<kMaxWord> johab(word->text);
  if (options.input_code == kKscCode) {
    KscToJohab(&johab);
  } else {
    JohabToKsc(&ksc);
  }
  if (SyllableIndex(First(johab)) < 0) return false;
  const auto info = words.Find(ksc);
  if (!info || info->size() < kGroup || info->size() / kGroup > kMaxAnalyses) return false;
  word->Clear();
  for (std::string_view rest = *info; rest.size() >= kGroup; rest.remove_prefix(kGroup)) {
    KWord* added = word->Add();
    if (!Read(rest, johab, added)) {
      word->Clear();
      return false;
    }
    added->score = 10 * word->count;
    word->Rank(word->count - 1);
  }
  word->status = kAnalysed;
  return true;
}

}  // namespace kavrin::wesra
