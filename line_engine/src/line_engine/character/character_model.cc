/*
 * Opens the binary image of a recognition model and answers questions about the options in it.
 * Open hands one Reader and one half-filled model to six read functions in turn. They check
 * counts, offsets and indices against the size of the image and against values that earlier
 * functions have stored, so their order matters. The Reader has a flag that a failed check clears
 * for good, and Open gives up after the first function that leaves it cleared. Tables stay where
 * they are: the model points into the image, which has to outlive it.
 */
#include "line_engine/character_model.h"

#include <algorithm>

#include "line_engine/features.h"
#include "line_engine/limits.h"

namespace line_engine {

namespace {

using Model = CharacterModel;

constexpr int kCenterSize = 16;
// The candidates need some room to be sifted in, whatever the model says.
constexpr size_t kMinWorkSize = 4096;

// Offsets are those of the longer header. The other has shorter version texts before them.
enum Field {
  kKind = 4,
  kTexts = 8,
  kFeatureType = 104,
  kSquares = 105,
  kWeight = 107,
  kEncoding = 108,
  kProducts = 109,
  kWorkSize = 112,
  kRangeMask = 116,
  kDefaultRange = 120,
  kTemplates = 124,
  kClasses = 128,
  kClusterMask = 132,
  // There is room for 128 offsets of four bytes: 136 + 4 * 128 = 648, where the next field begins.
  kSections = 136,
  kFeatures = 648,
  kDimensionCount = 650,
  kMultiplier = 652,
  kShift = 654,
  kClusterRanges = 658,
  kClassRanges = 666,
  kCodeMap = 676,
  kCodeMapKind = 678,
  kOptions = 680,
  kBounds = 682,
  kKeeps = 690,
  kLevels = 730,
  kClustersKept = 738,
  kData = 746,
};

class Reader {
 public:
  Reader(const Script& script, const void* image, size_t size)
      : m_image(static_cast<const uint8_t*>(image)), m_size(size), m_shift(kFeatureType - kTexts) {
    // Three version texts of 32 bytes give a shift of 96 - 96 = 0, the longer header. With 16
    // bytes it would be 96 - 48 = 48, and the fields from kFeatureType on lie that much lower.
    m_shift -= 3 * script.version_text_size;
  }

  // Get checks no bounds, so this has to hold before the first field is read.
  bool HasHeader() const { return m_image && m_size >= static_cast<size_t>(kData - m_shift); }
  template <typename T>
  T Get(int field) const {
    return kavrin::LoadLittleEndian<T>(m_image + (field < kFeatureType ? field : field - m_shift));
  }
  int Short(int field) const { return Get<int16_t>(field); }

  // A section that may be missing has the offset 0 then.
  bool Has(int section) const { return Get<uint32_t>(kSections + 4 * section) != 0; }

  // `count` elements of a section, `skip` bytes behind its start.
  const uint8_t* Bytes(int section, uint64_t size, uint64_t skip = 0) {
    // Stored offsets count from the end of the header. The sum is taken in 64 bits, so that a
    // large 32-bit offset can't wrap round to a valid place.
    const uint64_t start = uint64_t{Get<uint32_t>(kSections + 4 * section)} + skip + (kData - m_shift);
    // The first comparison guards the second: with a start behind the end, the unsigned difference
    // would wrap to a huge size.
    m_good = m_good && start <= m_size && size <= m_size - start;
    return m_good ? m_image + start : nullptr;
  }
  template <typename T>
  void Read(int section, int64_t count, Column<T>* column, uint64_t skip = 0) {
    // Counts often come from signed 16-bit fields. A negative one fails here, before it is
    // multiplied, and leaves an empty column.
    Require(count >= 0 && count <= INT32_MAX);
    const uint8_t* data = Bytes(section, m_good ? count * sizeof(T) : 0, skip);
    *column = m_good ? Column<T>{data, static_cast<int>(count)} : Column<T>{};
  }
  // A count at the start of a section.
  int Count(int section, uint64_t skip = 0) {
    const uint8_t* data = Bytes(section, 4, skip);
    const uint32_t count = data ? kavrin::LoadLittleEndian<uint32_t>(data) : 0;
    Require(count <= INT32_MAX);
    return m_good ? static_cast<int>(count) : 0;
  }

  void Require(bool condition) { m_good = m_good && condition; }
  bool good() const { return m_good; }

 private:
  const uint8_t* m_image;
  size_t m_size;
  int m_shift;
  bool m_good = true;
};

void ReadProjection(Reader& r, Model* m) {
  m->feature_type = r.Get<uint8_t>(kFeatureType);
  m->feature_count = r.Short(kFeatures);
  m->dimensions = r.Short(kDimensionCount);
  r.Require(m->feature_count >= 0 && m->feature_count <= FeatureSize(m->feature_type));
  r.Require(m->dimensions >= 1 && m->dimensions <= kMaxDimensions);
  // One byte has the form of the weights in its upper bits and that of the templates in 0x0C,
  // which ReadTemplates takes. 0x54, for example, means wide and dense weights with nibble
  // templates.
  const int flags = r.Get<uint8_t>(kEncoding);
  m->wide_weights = flags & 0x30;
  m->dense_weights = flags >= 0x40;
  m->indexed_weights = !m->wide_weights && !m->dense_weights && (r.Get<uint8_t>(kProducts) & 3) == 1;
  m->multiplier = r.Short(kMultiplier);
  m->shift = r.Short(kShift) & 31;
  // A negative count would turn into a huge unsigned number in the product below.
  if (!r.good()) return;
  m->weights = r.Bytes(1, uint64_t{1} * m->feature_count * m->dimensions * (m->wide_weights ? 2 : 1));
  if (m->indexed_weights) m->products = r.Bytes(0, 255 * 512);
}

void ReadTemplates(Reader& r, Model* m) {
  const int encoding = r.Get<uint8_t>(kEncoding) & 0x0C;
  m->encoding = encoding == 4 ? Model::kNibbles : encoding == 8 ? Model::kCodeWords : Model::kBytes;
  m->rows = m->dimensions;
  if (m->encoding == Model::kNibbles) {
    // Two dimensions share a row, so 9 dimensions give 4 rows and the last dimension has none.
    m->rows = m->dimensions / 2;
    m->quantizers = r.Bytes(2, 256 * m->rows);
    m->decoders = r.Bytes(3, 32 * m->rows);
  } else if (m->encoding == Model::kCodeWords) {
    // Section 2 starts with the number of segments, followed by a one-byte size for each and then
    // by the numbers of words. Segments of 2 and 3 dimensions with 256 and 16 words need 2 * 256 +
    // 3 * 16 = 560 bytes of code words.
    m->rows = m->segments = r.Count(2);
    r.Read(2, m->segments, &m->segment_sizes, 4);
    r.Read(2, m->segments, &m->segment_words, uint64_t{4} + m->segments);
    uint64_t dimensions = 0, values = 0;
    for (int i = 0; i < m->segments && r.good(); i++) {
      r.Require(m->segment_words[i] <= 256);
      dimensions += m->segment_sizes[i];
      values += m->segment_sizes[i] * m->segment_words[i];
    }
    r.Require(dimensions <= static_cast<uint64_t>(m->dimensions));
    m->code_words = r.Bytes(3, values);
  }

  const uint32_t templates = r.Get<uint32_t>(kTemplates), classes = r.Get<uint32_t>(kClasses);
  r.Require(templates <= INT32_MAX && classes <= INT32_MAX);
  if (!r.good()) return;
  m->template_count = static_cast<int>(templates);
  // Without a count of classes, each template is a class of its own. class_templates stays empty
  // then, and the loop that checks it does nothing.
  m->class_count = static_cast<int>(classes ? classes : templates);
  m->templates = r.Bytes(30, uint64_t{templates} * m->rows);
  r.Read(32, m->class_count, &m->class_codes);
  if (classes) r.Read(31, m->class_count, &m->class_templates);
  for (int i = 0; i < m->class_templates.size && r.good(); i++) r.Require(m->class_templates[i] < templates);
  // Code words that aren't in the book.
  for (int row = 0; m->encoding == Model::kCodeWords && row < m->rows && r.good(); row++) {
    // Templates are stored by row, not one after the other: with 1000 templates, the words of row
    // 2 start at byte 2000.
    const uint8_t* first = m->templates + size_t{templates} * row;
    r.Require(std::all_of(first, first + templates, [&](uint8_t word) { return word < m->segment_words[row]; }));
  }
  if (r.Get<uint8_t>(kSquares) == 2) r.Read(5, 512, &m->squares);
}

void ReadRanges(Reader& r, Model* m) {
  int clusters = 0;
  // Table 0 has the blocks that match by any shared bit, table 1 those that need all their bits.
  // Their class ranges are in sections 7 to 10 and 11 to 14, their cluster ranges in 15 to 20 and
  // 21 to 26.
  for (int i = 0; i < 2; i++) {
    Model::Ranges& ranges = m->classes[i];
    const int entries = r.Short(kClassRanges + 2 * i), first = 7 + 4 * i;
    Column<uint32_t>* const columns[] = {&ranges.masks, &ranges.languages, &ranges.first_classes, &ranges.class_counts};
    for (int k = 0; k < 4; k++) r.Read(first + k, entries, columns[k]);

    Model::Ranges& grouped = m->clusters[i];
    const int groups = r.Short(kClusterRanges + 2 * i), first_group = 15 + 6 * i;
    Column<uint32_t>* const group_columns[] = {&grouped.masks,          &grouped.languages,     &grouped.first_clusters,
                                               &grouped.cluster_counts, &grouped.first_classes, &grouped.class_counts};
    for (int k = 0; k < 6; k++) r.Read(first_group + k, groups, group_columns[k]);
    ranges.all_bits = grouped.all_bits = i == 1;

    const auto check = [&](uint32_t start, uint32_t count, int limit) {
      // Compares with a difference, as start + count could wrap: 0xFFFFFFFF + 2 would pass as 1.
      r.Require(count <= static_cast<uint32_t>(limit) && start <= limit - count);
    };
    for (const Model::Ranges* table : {&ranges, &grouped}) {
      for (int k = 0; k < table->masks.size && r.good(); k++) {
        check(table->first_classes[k], table->class_counts[k], m->class_count);
      }
    }
    for (int k = 0; k < groups && r.good(); k++) {
      check(grouped.first_clusters[k], grouped.cluster_counts[k], INT32_MAX);
      // The number of clusters is taken from the highest end of a range: ranges of 5 from 0 and of
      // 3 from 5 make 8. The limit in the check before keeps this sum within an int.
      if (r.good()) clusters = std::max<int>(clusters, grouped.first_clusters[k] + grouped.cluster_counts[k]);
    }
  }
  m->cluster_mask = r.Get<uint32_t>(kClusterMask);
  // A model without clusters needs neither sections 27 to 29 nor the minimum of dimensions that
  // the centers ask for.
  if (!clusters) return;
  const int width = m->script->cluster_start_size;
  m->cluster_starts = r.Bytes(27, uint64_t{1} * clusters * width);
  r.Read(28, clusters, &m->cluster_sizes);
  m->cluster_centers = r.Bytes(29, uint64_t{kCenterSize} * clusters);
  r.Require(m->dimensions >= kCenterSize);
  for (int i = 0; i < clusters && r.good(); i++) {
    // The size is compared first, so that the difference in the second condition can't be
    // negative.
    r.Require(m->cluster_sizes[i] <= m->class_count &&
              m->ClusterStart(i) <= static_cast<uint32_t>(m->class_count - m->cluster_sizes[i]));
  }
}

void ReadStages(Reader& r, Model* m) {
  for (int i = 0, last = 0; i < 4; i++) {
    m->bounds[i] = r.Short(kBounds + 2 * i);
    // Bounds may repeat but not fall, and they end within the rows: 4, 8, 8, 16 passes for 16
    // rows, 8, 4 doesn't. This needs the rows that ReadTemplates has set.
    r.Require(m->bounds[i] >= last && m->bounds[i] <= m->rows);
    last = m->bounds[i];
    m->levels[i] = r.Short(kLevels + 2 * i);
    // Zero and negative counts are raised to 1 here and in the keeps below, rather than refused.
    m->clusters_kept[i] = std::max(r.Short(kClustersKept + 2 * i), 1);
  }
  for (int i = 0; i < 5; i++) {
    const auto count = [&](int k) { return std::max(r.Short(kKeeps + 8 * i + 2 * k), 1); };
    m->keeps[i] = {{count(0), count(1), count(2)}, count(3)};
  }
}

void ReadCodes(Reader& r, Model* m) {
  const int options = r.Short(kOptions);
  r.Read(40, options, &m->option_codes);
  r.Read(41, options, &m->option_masks);
  r.Read(42, options, &m->option_languages);
  const int mapped = r.Get<uint16_t>(kCodeMap);
  // With no entries the kind is set to 0, whatever the image says, so that no kind goes without
  // its columns.
  m->code_map_kind = mapped ? r.Get<uint16_t>(kCodeMapKind) : 0;
  if (m->code_map_kind == 2 || m->code_map_kind == 4) r.Read(38, mapped, &m->code_map_keys);
  if (m->code_map_kind == 2) r.Read(39, mapped, &m->code_map_values);
  if (m->code_map_kind == 4) r.Read(39, mapped, &m->code_map_wide_values);
  if (r.Has(46)) {
    const int pairs = r.Count(46);
    r.Read(46, pairs, &m->conversion_keys, 4);
    // The values follow all the keys, which have two bytes each: with 3 pairs they start at 4 + 6
    // = 10.
    r.Read(46, pairs, &m->conversion_values, 4 + uint64_t{2} * pairs);
  }
  // The three sections are of use only together. If one is missing, all three pointers and columns
  // stay empty.
  if (r.Has(43) && r.Has(44) && r.Has(45)) {
    m->bracket_weights = r.Bytes(43, 256 * 8);
    m->bracket_shapes = r.Bytes(44, 16);
    r.Read(45, 30, &m->bracket_codes);
  }
}

void ReadScores(Reader& r, Model* m) {
  if (!m->script->levels_scores) return;
  m->look_alike_weight = r.Get<uint8_t>(kWeight);
  if (r.Has(47)) {
    const int ranges = r.Count(47);
    r.Read(47, ranges, &m->unlevelled_starts, 4);
    r.Read(47, ranges, &m->unlevelled_counts, 4 + uint64_t{4} * ranges);
  }
  if (!r.Has(48)) return;
  int counts[6];
  // Section 48 begins with six counts, 24 bytes in all: the records, a table of four-byte entries
  // that is skipped here, and the four class tables. The records have 16 bytes each, so 3 records
  // and 5 skipped entries put the first class table at 24 + 48 + 20 = 92.
  for (int i = 0; i < 6; i++) counts[i] = r.Count(48, 4 * i);
  r.Require(counts[0] >= 1);
  r.Read(48, int64_t{16} * counts[0], &m->score_records, 24);
  uint64_t at = 24 + uint64_t{16} * counts[0] + uint64_t{4} * counts[1];
  int highest = 0;
  for (int i = 0; i < 4; i++) {
    r.Read(48, counts[2 + i], &m->score_classes[i], at);
    at += counts[2 + i];
    for (int k = 0; k < m->score_classes[i].size; k++) {
      // Classes are signed bytes, so 0xFF is -1 and doesn't raise the highest.
      highest = std::max<int>(highest, static_cast<int8_t>(m->score_classes[i][k]));
    }
  }
  // Checks the records from 0 up to the highest class in use, but none behind the last record:
  // with 3 records and a highest class of 5, these are 0 to 2. A zero divisor or multiplier in a
  // later record is let through.
  for (int i = 0; i <= std::min(highest, counts[0] - 1) && r.good(); i++) {
    const Model::ScoreRecord record = m->GetScoreRecord(i);
    r.Require(record.divisor && record.multiplier);
  }
}

}  // namespace

bool CharacterModel::Open(const Script& script, const void* image, size_t size, size_t work_size,
                          CharacterModel* model) {
  Reader r(script, image, size);
  if (!r.HasHeader() || r.Get<uint32_t>(kKind) != 3) return false;
  CharacterModel m{};
  m.script = &script;
  m.work_size = r.Get<uint32_t>(kWorkSize);
  m.range_mask = r.Get<uint32_t>(kRangeMask);
  m.default_range = r.Get<uint32_t>(kDefaultRange);
  if (m.work_size > work_size || work_size < kMinWorkSize) return false;
  // ReadTemplates needs the dimensions from ReadProjection, ReadRanges the number of classes and
  // ReadStages the rows. The model is filled in a local copy, so the caller's stays as it was on
  // failure.
  for (void (*const read)(Reader&, CharacterModel*) :
       {ReadProjection, ReadTemplates, ReadRanges, ReadStages, ReadCodes, ReadScores}) {
    read(r, &m);
    if (!r.good()) return false;
  }
  *model = m;
  return true;
}

// One fitting entry is enough, even behind others with the same code that don't fit.
bool CharacterModel::Admits(uint32_t code, uint32_t range, uint32_t language) const {
  for (int i = 0; i < option_codes.size; i++) {
    if (option_codes[i] == code && (option_masks[i] & range) &&
        (option_languages[i] == kAnyLanguage || option_languages[i] == language)) {
      return true;
    }
  }
  return false;
}

// Unlike in Admits, the first entry with the code decides. With masks 1 and then 2 for one code,
// range 2 is admitted but not switched on. A request for any language fits each entry here.
bool CharacterModel::IsSwitchedOn(uint32_t code, uint32_t range, uint32_t language) const {
  for (int i = 0; i < option_codes.size; i++) {
    if (option_codes[i] != code) continue;
    return (option_masks[i] & range) &&
           (language == kAnyLanguage || option_languages[i] == kAnyLanguage || option_languages[i] == language);
  }
  return false;
}

// Looks for the class in the blocks that an option's own range and language select, not those of
// the request. The result is 0 if no such option covers the class.
uint32_t CharacterModel::ConversionOf(uint32_t character_class) const {
  const auto has = [&](const Ranges& ranges, uint32_t range, uint32_t language) {
    for (int i = 0; i < ranges.masks.size; i++) {
      // The unsigned difference below tests both ends of the block at once: from 10 with 5
      // classes, class 12 gives 2 and is inside, while class 9 wraps to a huge number.
      const uint32_t mask = ranges.masks[i], own = ranges.languages[i];
      // Here blocks without bits count among those whose bits are all there.
      if ((ranges.all_bits ? (mask & range) == mask : (mask & range) != 0) &&
          (own == kAnyLanguage || language == kAnyLanguage || own == language) &&
          character_class - ranges.first_classes[i] < ranges.class_counts[i]) {
        return true;
      }
    }
    return false;
  };
  // 漢 comes before 汉, so a class that both options cover counts as traditional.
  for (const auto& [code, flag] : {std::pair{0x6F22u, kTraditional}, std::pair{0x6C49u, kSimplified}}) {
    for (int i = 0; i < option_codes.size; i++) {
      if (option_codes[i] != code) continue;
      const uint32_t range = option_masks[i], language = option_languages[i];
      if (has(clusters[0], range, language) || has(clusters[1], range, language) || has(classes[0], range, language) ||
          has(classes[1], range, language)) {
        return flag;
      }
    }
  }
  return 0;
}

}  // namespace line_engine
