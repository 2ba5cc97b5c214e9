/*
 * Finds the classes whose templates lie nearest to a query. Classes are gathered from the allowed
 * codes, the nearest clusters or the ranges of the request, and get a distance over the first rows
 * at once. Run then alternates between dropping the farther entries and adding more rows to the
 * rest. The survivors are ranked by full squared distance, except for code words. The stages share
 * m_list, whose distances grow with the rows, so entries are comparable only when the same rows
 * were added to them.
 */
#include "line_engine/character/search.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace line_engine {

namespace {

using Model = CharacterModel;
constexpr uint32_t kMaxDistance = 0xFFFF;
constexpr uint32_t kRepetitionMark = 0x3005;

bool IsCharacter(uint32_t code) { return code > 32 && code != kRepetitionMark; }

// Serves one search. The list is the request's work space and is overwritten; its entries hold
// class numbers, not character codes.
class Searcher {
 public:
  Searcher(const CharacterRequest& request, const Query& query)
      : m_request(request),
        m_model(*request.model),
        m_query(query),
        m_list(request.work.data()),
        m_capacity(static_cast<int>(request.work.size())) {
    // Looked up by difference plus 256. Differences of bytes run from -255 to 255, and 255 * 255 =
    // 65025 fits into 16 bits; the square of -256 wouldn't, hence the 0.
    for (int d = -256; d < 256; d++) {
      m_squares[d + 256] =
          m_model.squares.size ? m_model.squares[d + 256] : static_cast<uint16_t>(d == -256 ? 0 : d * d);
    }
  }

  int Run(Candidate* found);

 private:
  template <typename Use>
  void ForRanges(const Model::Ranges (&tables)[2], const Use& use) const {
    for (const Model::Ranges& table : tables) {
      for (int i = 0; i < table.masks.size; i++) {
        if (table.Applies(i, m_request.range, m_request.language)) use(table, i);
      }
    }
  }
  int CountClasses(const Model::Ranges (&tables)[2]) const;
  int LevelOf(int classes) const;

  void Append(uint32_t entry, uint32_t distance);
  void GatherClusters(int level);
  void GatherClasses();
  void GatherAllowed();
  void MeasureNew();
  void KeepBest(int count);

  // Adds the distance over some rows to the entries from `first` up to `end`.
  void Measure(int first, int end, int from, int to);
  // The same over the first rows for kRun entries, whose templates begin at a column.
  static constexpr int kRun = 16;
  void MeasureRun(int first, int column, int to);
  void MeasureCodeWords(int first, int from, int to);
  uint32_t FullDistance(uint32_t character_class) const;

  uint32_t CodeOf(const Candidate& c) const { return m_model.class_codes[static_cast<int>(c.code)]; }
  int RemoveRepeatedClasses(Candidate* list, int count) const;
  int RankByFullDistance(const Model::Keep& keep, Candidate* found);

  const CharacterRequest& m_request;
  const Model& m_model;
  const Query& m_query;
  Candidate* m_list;
  int m_capacity;
  int m_count = 0;
  int m_measured = 0;  // entries that have the distance over the first rows
  uint16_t m_squares[512];
};

int Searcher::CountClasses(const Model::Ranges (&tables)[2]) const {
  int64_t count = 0;
  ForRanges(tables, [&](const Model::Ranges& table, int i) { count += table.class_counts[i]; });
  return static_cast<int>(std::min<int64_t>(count, INT32_MAX));
}

// Below either of the first two bounds is level 0. With 100, 200, 400 and 800, 150 classes give 0,
// 200 give 1 and 800 give 3.
int Searcher::LevelOf(int classes) const {
  const int* t = m_model.levels;
  return classes < t[0] || classes < t[1] ? 0 : classes < t[2] ? 1 : classes < t[3] ? 2 : 3;
}

// Keeps the order of the list, in which the next rows are then read: from left to right. Among equals the first stay.
void Searcher::KeepBest(int count) {
  // Works like a radix sort that stops at the place wanted: one pass counts the upper 12 bits, the
  // next the lower 12 among those with the right upper ones. So distances must stay below 2^24.
  if (m_count <= count) return;
  // The last distance to stay, its upper 12 bits first, and how many have it.
  constexpr int kBits = 12;
  constexpr uint32_t kMask = (1 << kBits) - 1;
  uint32_t highest = 0;
  for (int i = 0; i < m_count; i++) highest |= m_list[i].distance;
  uint32_t last = 0;
  int with_last = count;
  for (int shift = highest > kMask ? kBits : 0; shift >= 0; shift -= kBits) {
    uint32_t counts[kMask + 1] = {};
    for (int i = 0; i < m_count; i++) {
      const uint32_t distance = m_list[i].distance;
      counts[distance >> shift & kMask] += shift || distance >> kBits == last >> kBits;
    }
    uint32_t digit = 0;
    // Takes the entries with smaller digits off the number to keep. For 5 3 5 9 5 and a count of
    // 3, the 3 leaves 2, so the last distance is 5 and two of its three entries stay.
    for (; static_cast<int>(counts[digit]) < with_last; digit++) with_last -= static_cast<int>(counts[digit]);
    last |= digit << shift;
  }
  int kept = 0;
  for (int i = 0; i < m_count; i++) {
    const Candidate c = m_list[i];
    // Added up without a branch, as nobody can foretell which ones stay.
    const int is_last = c.distance == last;
    // Written in any case, but `kept` moves on only for an entry that stays. It can't pass i, so
    // nothing unread is lost.
    m_list[kept] = c;
    kept += static_cast<int>(c.distance < last) + (is_last & static_cast<int>(with_last > 0));
    with_last -= is_last;
  }
  // The entries now count as measured, so a caller must have added the first rows before or set
  // m_measured back, as GatherClusters does.
  m_count = m_measured = count;
}

// A full list is cut to half. New entries have distance 0 and would win against measured ones, so
// they are measured first.
void Searcher::Append(uint32_t entry, uint32_t distance) {
  m_list[m_count++] = {entry, distance};
  if (m_count < m_capacity) return;
  MeasureNew();
  KeepBest(m_capacity / 2);
}

void Searcher::GatherClasses() {
  ForRanges(m_model.classes, [&](const Model::Ranges& table, int i) {
    const uint32_t first = table.first_classes[i], end = first + table.class_counts[i];
    for (uint32_t c = first; c < end; c++) Append(c, 0);
  });
  MeasureNew();
}

// Goes through the classes, so a code with several brings them all. The binary search needs
// `allowed` in ascending order. Range and language play no part.
void Searcher::GatherAllowed() {
  for (int c = 0; c < m_model.class_count; c++) {
    if (std::binary_search(m_request.allowed.begin(), m_request.allowed.end(), m_model.class_codes[c])) Append(c, 0);
  }
  MeasureNew();
}

// Classes that look alike stand in clusters. Only the classes of the nearest clusters are measured.
void Searcher::GatherClusters(int level) {
  ForRanges(m_model.clusters, [&](const Model::Ranges& table, int i) {
    for (uint32_t k = 0; k < table.cluster_counts[i]; k++) {
      const uint32_t cluster = table.first_clusters[i] + k;
      const uint8_t* center = m_model.cluster_centers + size_t{16} * cluster;
      uint32_t distance = 0;
      for (int d = 0; d < 16; d++) distance += std::abs(center[d] - m_query.values[d]);
      // Entries are clusters here. Their distance is complete, so KeepBest may run without
      // MeasureNew, which would take the numbers for classes.
      m_list[m_count++] = {cluster, distance};
      if (m_count == m_capacity) KeepBest(m_capacity / 2);
    }
  });
  // Half the room at least is left for their classes.
  KeepBest(std::min(m_model.clusters_kept[level], m_capacity / 2));
  const int clusters = m_count, room = m_capacity - clusters;
  // Nearest first, because the loop below stops at the first cluster that doesn't fit.
  std::sort(m_list, m_list + clusters);

  // The classes go behind the clusters first.
  int count = 0;
  for (int i = 0; i < clusters; i++) {
    const int cluster = static_cast<int>(m_list[i].code), size = m_model.cluster_sizes[cluster];
    if (count + size >= room) break;
    const uint32_t first = m_model.ClusterStart(cluster);
    for (int k = 0; k < size; k++) m_list[clusters + count++] = {first + k, 0};
  }
  std::copy_n(m_list + clusters, count, m_list);
  m_count = count;
  // KeepBest may have left a number of clusters here, while the classes have no distance yet.
  m_measured = 0;
  MeasureNew();
  // And leave room for the classes without clusters.
  const int others = std::min(CountClasses(m_model.classes), 1024);
  // With 1024 entries, 40 clusters and 300 other classes, 724 stay. In a small work space the
  // difference can fall below 1.
  KeepBest(std::max(clusters < others ? m_capacity - others : room, 1));
}

// Adds the rows before bounds[0] to the entries from m_measured on. Run goes on from bounds[0], so
// no row counts twice.
void Searcher::MeasureNew() {
  const int to = m_model.bounds[0];
  if (m_model.encoding == Model::kCodeWords) {
    MeasureCodeWords(m_measured, 0, to);
  } else {
    // Classes gathered from a range stand side by side in each row.
    int i = m_measured;
    // Looks for 16 neighbouring columns. A shorter stretch goes through Measure, and the next
    // begins where it broke off: columns 0 to 9 and 50 to 79 make 10 by Measure, 16 by MeasureRun
    // and a rest of 14.
    for (int run = i; i + kRun <= m_count; i = run) {
      const int column = m_model.TemplateOf(m_list[i].code);
      while (run < i + kRun && m_model.TemplateOf(m_list[run].code) == column + run - i) run++;
      run == i + kRun ? MeasureRun(i, column, to) : Measure(i, run, 0, to);
    }
    Measure(i, m_count, 0, to);
  }
  m_measured = m_count;
}

void Searcher::Measure(int first, int end, int from, int to) {
  const bool nibbles = m_model.encoding == Model::kNibbles;
  // A row holds one value of each template. The halves of a byte of nibbles count apart: 0x52
  // against 0x37 gives 2 + 5 = 7.
  for (int r = from; r < to; r++) {
    const uint8_t* row = m_model.templates + size_t{1} * m_model.template_count * r;
    const int query = nibbles ? m_query.nibbles[r] : m_query.values[r];
    for (int i = first; i < end; i++) {
      const int value = row[m_model.TemplateOf(m_list[i].code)];
      m_list[i].distance += nibbles ? std::abs((value >> 4) - (query >> 4)) + std::abs((value & 15) - (query & 15))
                                    : std::abs(value - query);
    }
  }
}

// 16 templates at a time. The compiler turns these into the processor's vector instructions.
using Bytes = uint8_t __attribute__((vector_size(16)));
using Sums = uint16_t __attribute__((vector_size(16)));

Bytes Difference(Bytes a, Bytes b) { return a > b ? a - b : b - a; }

void Searcher::MeasureRun(int first, int column, int to) {
  const size_t stride = m_model.template_count;
  const uint8_t* row = m_model.templates + column;
  for (int start = 0; start < to; start += 256) {  // what 16 bits hold
    Sums even{}, odd{};
    for (int r = start; r < std::min(start + 256, to); r++, row += stride) {
      Bytes cells;
      std::memcpy(&cells, row, sizeof(cells));
      Bytes difference;
      if (m_model.encoding == Model::kNibbles) {
        const Bytes query = Bytes{} + m_query.nibbles[r];
        difference = Difference(cells >> 4, query >> 4) + Difference(cells & 15, query & 15);
      } else {
        difference = Difference(cells, Bytes{} + m_query.values[r]);
      }
      // Splits the 16 differences into two sets of eight with room to add. On a little-endian
      // processor the low byte of a pair belongs to the even template, as the loop below expects.
      const Sums pairs = reinterpret_cast<Sums>(difference);
      even += pairs & 255;
      odd += pairs >> 8;
    }
    for (int k = 0; k < 8; k++) {
      m_list[first + 2 * k].distance += even[k];
      m_list[first + 2 * k + 1].distance += odd[k];
    }
  }
}

void Searcher::MeasureCodeWords(int first, int from, int to) {
  const uint8_t* query = m_query.values.data();
  const uint8_t* words = m_model.code_words;
  // Segments differ in size, so the loop starts at 0 even for a later `from`: `query` and `words`
  // reach their place by walking over the earlier ones.
  for (int segment = 0; segment < to; segment++) {
    const int size = m_model.segment_sizes[segment], count = m_model.segment_words[segment];
    if (segment >= from) {
      // The distances from the query to the words of a segment are worked out once; a template
      // then costs one lookup by the word number in its cell.
      uint32_t distances[256] = {};
      for (int d = 0; d < size; d++) {
        for (int w = 0; w < count; w++) {
          distances[w] =
              std::min<uint32_t>(distances[w] + m_squares[256 + query[d] - words[d * count + w]], kMaxDistance);
        }
      }
      const uint8_t* row = m_model.templates + size_t{1} * m_model.template_count * segment;
      for (int i = first; i < m_count; i++) {
        uint32_t& distance = m_list[i].distance;
        distance = std::min(distance + distances[row[m_model.TemplateOf(m_list[i].code)]], kMaxDistance);
      }
    }
    query += size;
    words += size * count;
  }
}

// Sums squares, where Measure sums plain differences. Nibbles are decoded first, by 16 values for
// the high and 16 for the low half, and compared with the query's bytes.
uint32_t Searcher::FullDistance(uint32_t character_class) const {
  const uint8_t* cell = m_model.templates + m_model.TemplateOf(character_class);
  const uint8_t* query = m_query.values.data();
  const uint16_t* squares = m_squares + 256;
  uint32_t sum = 0;
  if (m_model.encoding == Model::kNibbles) {
    const uint8_t* decoder = m_model.decoders;
    for (int r = 0; r < m_model.rows; r++, cell += m_model.template_count, query += 2, decoder += 32) {
      sum += squares[decoder[*cell >> 4] - query[0]] + squares[decoder[16 + (*cell & 15)] - query[1]];
    }
  } else {
    for (int d = 0; d < m_model.dimensions; d++, cell += m_model.template_count) sum += squares[*cell - query[d]];
  }
  return std::min(sum, kMaxDistance);
}

// Two classes of one code both stay when either is to be converted: they may become different characters.
int Searcher::RemoveRepeatedClasses(Candidate* list, int count) const {
  // In a list of 128 or more, conversions aren't looked up and repeated codes go in any case. The
  // first entry stays whatever its code is.
  const bool conversions = count < 128;
  const auto converts = [&](const Candidate& c) { return conversions && m_model.ConversionOf(c.code) != 0; };
  int kept = std::min(count, 1);
  for (int i = 1; i < count; i++) {
    const uint32_t code = CodeOf(list[i]);
    const bool repeats = std::any_of(
        list, list + kept, [&](const Candidate& c) { return CodeOf(c) == code && !converts(c) && !converts(list[i]); });
    if (IsCharacter(code) && !repeats) list[kept++] = list[i];
  }
  return kept;
}

int Searcher::RankByFullDistance(const Model::Keep& keep, Candidate* found) {
  // Each block may bring better ones than the last, since it was chosen by part of the distance only.
  int ranked = 0;
  Candidate merged[2 * kMaxCandidates];
  for (int at = 0; at < m_count && ranked < m_request.count; at += keep.block) {
    Candidate* block = m_list + at;
    int size = std::min(keep.block, m_count - at);
    // Brings the nearest of the rest to the front by partial distance. The others keep theirs for
    // the next round, so full and partial distances aren't mixed.
    if (size < m_count - at) std::nth_element(block, block + size, m_list + m_count);
    for (int i = 0; i < size; i++) block[i].distance = FullDistance(block[i].code);
    std::sort(block, block + size);
    size = std::min(RemoveRepeatedClasses(block, size), kMaxCandidates);
    const Candidate* end = std::merge(block, block + size, found, found + ranked, merged);
    ranked = std::min(RemoveRepeatedClasses(merged, static_cast<int>(end - merged)), m_request.count);
    std::copy_n(merged, ranked, found);
  }
  return ranked;
}

int Searcher::Run(Candidate* found) {
  int level = -1;
  if (!m_request.allowed.empty()) {
    GatherAllowed();
  } else if (m_model.cluster_mask & m_request.range) {
    level = LevelOf(CountClasses(m_model.clusters));
    GatherClusters(level);
    GatherClasses();
  } else {
    level = LevelOf(CountClasses(m_model.classes));
    GatherClasses();
  }
  // Level -1, left as it is for allowed codes, takes the first of the keeps.
  const Model::Keep& keep = m_model.keeps[level + 1];
  for (int i = 0; i < 3; i++) {
    KeepBest(keep.counts[i]);
    const int from = m_model.bounds[i], to = m_model.bounds[i + 1];
    m_model.encoding == Model::kCodeWords ? MeasureCodeWords(0, from, to) : Measure(0, m_count, from, to);
  }
  if (m_model.encoding != Model::kCodeWords) return RankByFullDistance(keep, found);

  // Code words have squared distances already and need no second ranking. Twice the block is kept,
  // as repeated codes drop out afterwards.
  if (m_count > keep.block) KeepBest(2 * keep.block);
  std::sort(m_list, m_list + m_count);
  const int count = std::min(RemoveRepeatedClasses(m_list, m_count), m_request.count);
  std::copy_n(m_list, count, found);
  return count;
}

}  // namespace

int Search(const CharacterRequest& request, const Query& query, Candidate* found) {
  return Searcher(request, query).Run(found);
}

int RemoveRepeated(Candidate* list, int count) {
  int kept = std::min(count, 1);
  for (int i = 1; i < count; i++) {
    const bool repeats = std::any_of(list, list + kept, [&](const Candidate& c) { return c.code == list[i].code; });
    if (IsCharacter(list[i].code) && !repeats) list[kept++] = list[i];
  }
  return kept;
}

}  // namespace line_engine
