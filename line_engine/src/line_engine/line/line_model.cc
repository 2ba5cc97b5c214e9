/*
 * Opens the model of a line from little-endian bytes and looks up costs and classes in it.
 * LineModel::Open walks the tagged sections and hands them to PairModel::Open and
 * GeometryModel::Open. Each builds a local model and copies it out only when its checks have
 * passed, so a failure leaves the caller's model alone. The tables aren't copied but point into
 * the bytes, which must outlive the model. The lookups rely on what was checked at opening.
 */
#include "line_engine/line_model.h"

#include <algorithm>
#include <iterator>
#include <string_view>

namespace line_engine {

namespace {

// Closes both the arrays of the pair model and the list of sections.
constexpr uint32_t kEndMark = 0x9BDF8ACE;

// Takes one array behind the other, each on a 4-byte boundary.
class Arrays {
 public:
  Arrays(const uint8_t* data, size_t size, size_t start) : data_(data), size_(size), at_(start) {}

  template <typename T>
  bool Take(size_t count, Column<T>* column) {
    // Rounds up to a multiple of 4 from the start of the data: 105 becomes 108.
    const size_t start = (at_ + 3) & ~size_t{3};
    // Dividing the room that is left, instead of multiplying the count, can't overflow. The first
    // test keeps the subtraction from wrapping.
    if (start > size_ || count > (size_ - start) / sizeof(T)) return false;
    *column = {data_ + start, static_cast<int>(count)};
    at_ = start + count * sizeof(T);
    return true;
  }

 private:
  const uint8_t* data_;
  size_t size_, at_;
};

// Words of the pair model: the round zero, ideographs, then these signs. All digits are one word, and so are capital
// and small letters.
constexpr int kZero = 0, kLastIdeograph = 20924, kDigit = 20925 + 37, kCapital = kDigit + 1, kSmall = kDigit + 2;
// The order is part of the format: a sign's place gives its word, from 20925 for the first. kDigit
// follows directly, so the number of signs is fixed at 37, plus the closing 0.
constexpr char16_t kSigns[] = u"、。～‘’“”《》！＃￥％＆＇（）＊＋，－．／：；＜＝＞？＠［＼］｀｛｜｝";
static_assert(std::size(kSigns) == 38);

constexpr int kNoWord = -1;

int WordOf(uint16_t code) {
  if (code == u'〇') return kZero;
  // U+4E00 becomes word 1, as 0 is the round zero. The last one, U+9FBB, becomes 20924.
  if (code >= 0x4E00 && code <= 0x9FBB) return code - 0x4DFF;
  if (code >= 0xFF10 && code <= 0xFF19) return kDigit;
  if (code >= 0xFF21 && code <= 0xFF3A) return kCapital;
  if (code >= 0xFF41 && code <= 0xFF5A) return kSmall;
  // Leaves out the closing 0, which would otherwise make code 0 a sign.
  const char16_t* const end = std::end(kSigns) - 1;
  const char16_t* const sign = std::find(std::begin(kSigns), end, code);
  return sign == end ? kNoWord : static_cast<int>(kLastIdeograph + 1 + (sign - kSigns));
}

// The values are row and column numbers in class_costs, so their order matters.
enum Class { kIdeographs, kLetters, kDigits, kOperators, kOtherSigns };

Class ClassOfWord(int word) {
  if (word <= kLastIdeograph) return kIdeographs;
  if (word >= kDigit) return word == kDigit ? kDigits : kLetters;
  const char16_t sign = kSigns[word - kLastIdeograph - 1];
  return std::u16string_view(u"＊＋－＝．").find(sign) != std::u16string_view::npos ? kOperators : kOtherSigns;
}

// A classifier starts with a 4-byte count of stumps, then has one byte for each with the number of
// its feature. The caller must have made sure that all classifiers lie within the data.
bool CheckStumps(const uint8_t* classifier, int count, int features) {
  for (; count > 0; count--, classifier += GeometryModel::kClassifierSize) {
    const uint32_t stumps = kavrin::LoadLittleEndian<uint32_t>(classifier);
    if (stumps > GeometryModel::kMaxStumps) return false;
    if (std::any_of(classifier + 4, classifier + 4 + stumps, [&](uint8_t f) { return f >= features; })) return false;
  }
  return true;
}

}  // namespace

bool PairModel::Open(const uint8_t* data, size_t size, PairModel* model) {
  constexpr size_t kHeader = 104;
  if (size < kHeader || kavrin::LoadLittleEndian<uint16_t>(data) != 2) return false;
  const int words = kavrin::LoadLittleEndian<uint16_t>(data + 4) + 1;
  const int thresholds = kavrin::LoadLittleEndian<uint16_t>(data + 6);
  const uint32_t pairs = kavrin::LoadLittleEndian<uint32_t>(data + 8);
  PairModel opened;
  opened.backoff = data[36];
  opened.bias = data[37];
  opened.disabled = data[38] != 0;
  opened.classes = data[39];
  opened.class_costs = {data + 40, 64};
  Column<uint32_t> end;
  Arrays arrays(data, size, kHeader);
  // Each word that WordOf can return needs an entry in the columns, so there must be more than
  // kSmall words. The arrays are taken in the order in which they are stored, and the end mark
  // behind them shows that the counts were right.
  if (words <= kSmall || pairs > INT32_MAX || !arrays.Take(pairs, &opened.successors) ||
      !arrays.Take(pairs, &opened.pair_costs) || !arrays.Take(words, &opened.backoffs) ||
      !arrays.Take(words, &opened.starts) || !arrays.Take(thresholds, &opened.thresholds) ||
      !arrays.Take(words, &opened.single_costs) || !arrays.Take(1, &end) || end[0] != kEndMark) {
    return false;
  }
  for (int word = 0, start = 0; word < words; word++) {
    const int next = opened.StartOf(word);
    // Starts that never fall and never pass the last pair let CostOf search between two of them
    // without further checks.
    if (next < start || next > opened.successors.size) return false;
    start = next;
  }
  *model = opened;
  return true;
}

// Starts are kept modulo 65,000; a threshold is the first word of the next 65,000 pairs.
int PairModel::StartOf(int word) const {
  // Finds how many thresholds are at or below the word; all but the first add 65,000. With
  // thresholds 0, 9,000 and 15,000, word 10,000 has two, so a stored 1,200 means 66,200.
  int low = 0, high = thresholds.size;
  while (low < high) {
    const int middle = (low + high) / 2;
    thresholds[middle] <= static_cast<uint32_t>(word) ? low = middle + 1 : high = middle;
  }
  const int64_t start = starts[word] + int64_t{65000} * std::max(low - 1, 0);
  // Computed in 64 bits and capped, so that a huge start can't turn negative.
  return static_cast<int>(std::min<int64_t>(start, INT32_MAX));
}

int PairModel::CostOf(uint16_t code) const {
  const int word = WordOf(code);
  return disabled || word == kNoWord ? 255 : single_costs[word];
}

int PairModel::CostOf(uint16_t first, uint16_t second, bool* is_known) const {
  if (is_known) *is_known = true;
  const int a = WordOf(first), b = WordOf(second);
  // The same as the estimate for unknown pairs below, with 255 for both costs: 510 * 181 is
  // 92,310. is_known stays true here.
  if (disabled || a == kNoWord || b == kNoWord) return (backoff * 181 + 92310) >> 8;
  // The successors of a word lie together in ascending order, up to the start of the next word or,
  // for the last word, the end of the column.
  int low = StartOf(a), high = a + 1 < starts.size ? StartOf(a + 1) : successors.size;
  const int end = high;
  while (low < high) {
    const int middle = (low + high) / 2;
    successors[middle] < b ? low = middle + 1 : high = middle;
  }
  int cost;
  if (low < end && successors[low] == b) {
    // Stored costs are shifted by 64: with a bias of 10, a stored 80 costs 26.
    cost = std::max(bias + pair_costs[low] - 64, 0);
  } else {
    // Estimated from both words alone, scaled by about 0.71. Costs of 100, 40 and 60 give 200 *
    // 181 / 256, or 141.
    cost = (single_costs[b] + backoff + backoffs[a]) * 181 >> 8;
    if (is_known) *is_known = false;
  }
  // A stored 36 changes nothing, and less makes the pair cheaper. With at most 7 classes the index
  // is at most 4 * 7 + 4 = 32, well within the 64 entries.
  if (classes >= 2 && classes <= 7) cost += class_costs[ClassOfWord(a) * classes + ClassOfWord(b)] - 36;
  return std::max(cost, 0);
}

bool GeometryModel::Open(const uint8_t* data, size_t size, GeometryModel* model) {
  constexpr size_t kHeader = 16;
  if (size < kHeader) return false;
  const auto count_at = [&](int offset) { return size_t{kavrin::LoadLittleEndian<uint16_t>(data + offset)}; };
  const uint32_t runs = kavrin::LoadLittleEndian<uint32_t>(data);
  const size_t classes = count_at(4), codes = count_at(6), histograms = count_at(8), groups = count_at(10);
  // One for each run length, one for marks, a generic one for pairs, and one for each ordered pair
  // of classes, stored in this order.
  const size_t classifiers = runs + 2 + classes * classes;
  if (runs < 4 || runs > 11 || !classes || histograms == 1 || histograms == 2) return false;
  const size_t table = kHeader + classifiers * kClassifierSize, group_table = table + 4 * codes;
  // Each part is compared with what the parts before it leave, so no subtraction wraps. A
  // histogram takes 512 bytes, 256 values of 2 bytes.
  if (size < group_table || size - group_table < groups || size - group_table - groups < groups * histograms * 512) {
    return false;
  }
  GeometryModel opened;
  opened.run_classifier_count = static_cast<int>(runs);
  opened.classes = static_cast<int>(classes);
  opened.histogram_weight = static_cast<int>(histograms);
  opened.pair_weight = kavrin::LoadLittleEndian<int32_t>(data + 12);
  opened.run_classifiers = data + kHeader;
  opened.mark_classifier = opened.RunClassifier(opened.run_classifier_count);
  opened.generic_classifier = opened.mark_classifier + kClassifierSize;
  opened.pair_classifiers = opened.generic_classifier + kClassifierSize;
  opened.class_table = data + table;
  opened.class_count = static_cast<int>(codes);
  opened.groups = {data + group_table, static_cast<int>(groups)};
  opened.histograms = {data + group_table + groups, static_cast<int>(groups * histograms * 256)};
  // The mark classifier directly follows those for runs and uses the same features, hence the one
  // more.
  if (!CheckStumps(opened.run_classifiers, static_cast<int>(runs) + 1, kRunFeatures) ||
      !CheckStumps(opened.generic_classifier, static_cast<int>(1 + classes * classes), kPairFeatures)) {
    return false;
  }
  for (size_t i = 0; i < codes; i++) {
    // Classes select a pair classifier, so one out of range would point past them.
    if (kavrin::LoadLittleEndian<uint16_t>(opened.class_table + 4 * i + 2) >= classes) return false;
  }
  *model = opened;
  return true;
}

// A binary search over entries of 4 bytes, code and class, in ascending order of codes. Codes
// without an entry get class 0, which exists because Open refuses a model without classes.
int GeometryModel::ClassOf(uint16_t code) const {
  int low = 0, high = class_count;
  while (low < high) {
    const int middle = (low + high) / 2;
    const uint8_t* entry = class_table + 4 * middle;
    const uint16_t found = kavrin::LoadLittleEndian<uint16_t>(entry);
    if (found == code) return kavrin::LoadLittleEndian<uint16_t>(entry + 2);
    found < code ? low = middle + 1 : high = middle;
  }
  return 0;
}

bool LineModel::Open(const uint8_t* data, size_t size, LineModel* model) {
  constexpr uint32_t kMagic = 0x00727064;
  enum Tag { kPairs = 0x736C6D, kGeometry = 0x67736D, kWeights = 0x667064 };
  kavrin::ByteReader reader(data, size);
  LineModel opened;
  uint32_t magic, unused, tag, length;
  uint16_t kind, language;
  if (!reader.ReadU32(&magic) || magic != kMagic || !reader.ReadU32(&unused) || !reader.ReadU16(&kind) ||
      !reader.ReadU16(&language) || !reader.ReadU32(&unused)) {
    return false;
  }
  bool pairs = false, geometry = false, weights = false;
  // ReadSpan has already passed the section's bytes, so an unknown tag is simply skipped. The
  // sections may come in any order.
  while (reader.ReadU32(&tag) && tag != kEndMark) {
    std::span<const std::byte> bytes;
    if (!reader.ReadU32(&length) || !reader.ReadSpan(length, &bytes)) return false;
    const auto* section = reinterpret_cast<const uint8_t*>(bytes.data());
    switch (tag) {
      case kPairs:
        if (!(pairs = PairModel::Open(section, length, &opened.pairs))) return false;
        break;
      case kGeometry:
        if (!(geometry = GeometryModel::Open(section, length, &opened.geometry))) return false;
        break;
      case kWeights:
        // A longer section is accepted, and only its leading bytes are used.
        if (!(weights = length >= sizeof(PathWeights))) return false;
        opened.weights = kavrin::LoadLittleEndian<PathWeights>(section);
        break;
    }
  }
  // All three sections and the end mark are required.
  if (tag != kEndMark || !pairs || !geometry || !weights) return false;
  // Also tells models apart: the line recognizer takes two with the same data pointer as one and
  // searches once.
  opened.data = data;
  opened.language = language;
  *model = opened;
  return true;
}

}  // namespace line_engine
