/*
 * Looks up words by binary search in a sorted byte image that it refers to but doesn't own.
 * KDF_ReadDict parses and checks an image, and Search relies on the checked offsets to stay inside
 * the data. The functions at the end answer from one of two global sources: an installed
 * vocabulary comes first, and _udMainDict is asked only without one. Matching regardless of
 * accents works with the dictionary alone.
 */
#include "lines/worddict.h"

#include <algorithm>

#include "common/calls.h"
#include "common/charclass.h"
#include "porting/bytes.h"
#include "porting/library/debug.h"

namespace umber {
namespace {

// The letters from U+00C0 on without their accents; * for those that have none.
constexpr char16_t kFirstFolded = 0xc0;
// Indexed by the code less 0xc0: é, U+00E9, is at 41 and gives e. Case is kept, and ß, having a *,
// stays itself.
constexpr std::string_view kFolded =
    "AAAAAA*CEEEEIIIIDNOOOOO*OUUUUY**aaaaaa*ceeeeiiiidnooooo*ouuuuy*y"
    "AaAaAaCcCcCcCcDdDdEeEeEeEeEeGgGgGgGgHhHhIiIiIiIiIi**JjKk*LlLlLlLlLlNnNnNnn**OoOoOo**RrRrRrSsSsSsSsTtTtTt"
    "UuUuUuUuUuUuWwYyYZzZzZz";
static_assert(kFolded.size() == 0x17f - kFirstFolded);

char16_t Fold(char16_t code) {
  if (code < kFirstFolded || code >= kFirstFolded + kFolded.size()) return code;
  const char base = kFolded[code - kFirstFolded];
  return base == '*' ? code : static_cast<char16_t>(base);
}

struct Word {
  char16_t codes[kMaxDictWord];
  int length;
  operator std::u16string_view() const { return {codes, static_cast<size_t>(length)}; }
};

// b must be at least as long as a; Search only offers entries of the word's own length.
int CompareFolded(std::u16string_view a, std::u16string_view b) {
  for (size_t i = 0; i < a.size(); ++i) {
    const int difference = Fold(a[i]) - Fold(b[i]);
    if (difference != 0) return difference;
  }
  return 0;
}

// The first entry met for which compare(entry) is 0.
template <typename F>
bool Search(const tagKDFDICT& dict, size_t length, F compare, Word* found) {
  if (length < 1 || length > kMaxDictWord) return false;
  const size_t size = length * dict.width + dict.flag;
  const size_t begin = dict.off[length - 1];
  if (begin == dict.off[length]) return false;
  // low and high count entries, not bytes, and high is exclusive. A positive order means that the
  // wanted word comes after the entry. found is overwritten at each probe, so it holds a match
  // only when the answer is true.
  for (size_t low = 0, high = (dict.off[length] - begin) / size; low < high;) {
    const size_t middle = (low + high) / 2;
    const std::byte* entry = &dict.data[begin + middle * size];
    found->length = static_cast<int>(length);
    for (size_t i = 0; i < length; ++i, entry += dict.width) {
      const int second = dict.width == 2 ? std::to_integer<int>(entry[1]) : 0;
      found->codes[i] = static_cast<char16_t>(std::to_integer<int>(entry[0]) | second << 8);
    }
    const int order = compare(*found);
    if (order == 0) return true;
    if (order > 0) {
      low = middle + 1;
    } else {
      high = middle;
    }
  }
  return false;
}

}  // namespace

tagKDFDICT _udMainDict{};

bool KDF_ReadDict(tagKDFDICT& dict, std::span<const std::byte> image) {
  kavrin::ByteReader reader(image);
  std::span<const std::byte> magic;
  uint8_t version, width, lengths, flag;
  if (!reader.ReadSpan(4, &magic) || !reader.ReadU8(&version) || !reader.ReadU8(&width) || !reader.ReadU8(&lengths) ||
      !reader.ReadU8(&flag)) {
    return false;
  }
  constexpr std::string_view kMagic = "KDWR";
  const auto is_equal = [](std::byte a, char b) { return a == static_cast<std::byte>(b); };
  if (!std::equal(magic.begin(), magic.end(), kMagic.begin(), is_equal) || version != 1) return false;
  if (lengths > kMaxDictWord) return false;
  tagKDFDICT read{{}, {}, width, flag};
  // With 7 as the longest length the image holds 8 offsets; off[8] to off[10] then repeat off[7],
  // which leaves the longer lengths empty.
  for (int i = 0; i <= kMaxDictWord; ++i) {
    if (i > lengths) {
      read.off[i] = read.off[lengths];
    } else if (!reader.ReadU32(&read.off[i])) {
      return false;
    }
  }
  if (!reader.ReadSpan(reader.left(), &read.data) || !KDF_IsValidDict(read)) return false;
  dict = read;
  return true;
}

// Offsets that never fall, ranges of whole entries and an end inside the data are what keeps
// Search from reading outside. The width is checked first, so the divisor is at least 1.
bool KDF_IsValidDict(const tagKDFDICT& dict) {
  if (dict.width < 1 || dict.width > 2 || dict.flag < 0 || dict.flag > 1) return false;
  for (int length = 1; length <= kMaxDictWord; ++length) {
    const uint32_t begin = dict.off[length - 1];
    const uint32_t end = dict.off[length];
    if (begin > end || (end - begin) % (length * dict.width + dict.flag) != 0) return false;
  }
  return dict.off[kMaxDictWord] <= dict.data.size();
}

int KDF_GetCurMaxWordLen(const tagKDFDICT& dict) {
  int length = kMaxDictWord;
  while (length > 0 && dict.off[length] == dict.off[length - 1]) --length;
  return length;
}

bool KDF_SearchData(const tagKDFDICT& dict, std::u16string_view word) {
  Word found;
  // This must be the order of the image, or the search would turn the wrong way: cafe and café are
  // equal when folded, and the plain comparison then puts cafe first.
  const auto compare = [word](std::u16string_view entry) {
    const int order = CompareFolded(word, entry);
    return order != 0 ? order : word.compare(entry);
  };
  return Search(dict, word.size(), compare, &found);
}

bool KDF_SearchDataApprox(const tagKDFDICT& dict, std::span<char16_t> word) {
  Word found;
  const std::u16string_view wanted(word.data(), word.size());
  const auto compare = [wanted](std::u16string_view entry) { return CompareFolded(wanted, entry); };
  if (!Search(dict, word.size(), compare, &found)) return false;
  // Both have the same length, so the entry fits. Of several words that differ only in accents,
  // the one met first is taken.
  std::copy_n(found.codes, found.length, word.begin());
  return true;
}

namespace {

bool (*vocabulary)(std::u16string_view word);

}  // namespace

void SetVocabulary(bool (*has)(std::u16string_view word)) { vocabulary = has; }

bool kavLoadMainDict() {
  if (!_udMainDict.data.empty()) return true;
  KAVRIN_LOG(kWarning, "Language vocabulary is not loaded...\n");
  return false;
}

int GetDictMaxWordLen() {
  if (vocabulary != nullptr) return kMaxDictWord;
  return kavLoadMainDict() ? KDF_GetCurMaxWordLen(_udMainDict) : 0;
}

bool kavCheckWordInDict(std::u16string_view word) {
  if (vocabulary != nullptr) return vocabulary(word);
  return kavLoadMainDict() && KDF_SearchData(_udMainDict, word);
}

bool kavCheckWordInDictApprox(const tagKAVRC& rc, std::span<char16_t> word) {
  // The dictionary is asked last, so that requests without these languages don't log the warning
  // about a missing one.
  return rc.nEuroLang1 != 0 && vocabulary == nullptr && kavLoadMainDict() && KDF_SearchDataApprox(_udMainDict, word);
}

void kavCloseAllDict() { _udMainDict = {}; }

}  // namespace umber
