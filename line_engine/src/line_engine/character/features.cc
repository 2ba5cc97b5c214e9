// Each block of features looks along lines of the grid: rows, columns and diagonals, from either end. What is counted
// goes into a counter for the direction met and for the band in which the line lies. Counters are bytes and wrap.
//
// A look along a line starts as a word whose bit i is the i-th cell from where one looks. The planes of the direction
// map give such words without visiting cells; only hits are read from the cells.

#include "line_engine/features.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <span>
#include <utility>

#include "line_engine/character/direction_map.h"
#include "line_engine/character/grid_features.h"
#include "line_engine/limits.h"

namespace line_engine {

namespace {

using Family = DirectionMap::Family;
using Lines = DirectionMap::Lines;
constexpr int kSide = kGridSide;
constexpr int kLast = kSide - 1;

uint64_t Reverse(uint64_t v) {
  v = (v >> 1 & 0x5555555555555555) | (v & 0x5555555555555555) << 1;
  v = (v >> 2 & 0x3333333333333333) | (v & 0x3333333333333333) << 2;
  v = (v >> 4 & 0x0F0F0F0F0F0F0F0F) | (v & 0x0F0F0F0F0F0F0F0F) << 4;
  return __builtin_bswap64(v);
}

constexpr uint64_t Low(int bits) { return bits < 64 ? (uint64_t{1} << bits) - 1 : ~uint64_t{0}; }

// The eight ways to look along a line.
struct Way {
  Family family;
  int dx;
  int dy;

  int Line(int x, int y) const {
    const int first = DirectionMap::kFirstLine[family];
    switch (family) {
      case Family::kRows:
        return first + y;
      case Family::kColumns:
        return first + x;
      case Family::kFalling:
        return first + x - y + kLast;
      default:
        return first + x + y;
    }
  }
  bool Forward() const { return family == Family::kColumns ? dy > 0 : dx > 0; }
  int Position(int x, int y) const { return family == Family::kColumns ? y : x; }
};

constexpr Way kRight{Family::kRows, 1, 0}, kLeft{Family::kRows, -1, 0};
constexpr Way kDown{Family::kColumns, 0, 1}, kUp{Family::kColumns, 0, -1};
constexpr Way kRightDown{Family::kFalling, 1, 1}, kLeftUp{Family::kFalling, -1, -1};
constexpr Way kRightUp{Family::kRising, 1, -1}, kLeftDown{Family::kRising, -1, 1};

// The ranks of the six directions that are counted when one looks along an orientation: all but that orientation's two.
constexpr std::array<std::array<uint8_t, 8>, 4> kRanks{
    {{0, 0, 1, 2, 0, 3, 4, 5}, {0, 0, 1, 2, 3, 0, 4, 5}, {0, 1, 0, 2, 3, 4, 0, 5}, {0, 1, 2, 0, 3, 4, 5, 0}}};

// Diagonals whose crossings are counted, in the order of their counters: 32 lines, beginning at that through a corner
// and going away from it by `step`. Counted are 32 cells of line i, from low + i * low_step on.
struct DiagonalScan {
  Family family;
  int step;
  int low;
  int low_step;
};
constexpr DiagonalScan kDiagonalScans[] = {{Family::kFalling, -1, 0, 0}, {Family::kFalling, 1, 0, 1},
                                           {Family::kRising, 1, 32, 0},  {Family::kRising, -1, 32, -1},
                                           {Family::kFalling, 1, 32, 0}, {Family::kFalling, -1, 32, -1},
                                           {Family::kRising, -1, 0, 0},  {Family::kRising, 1, 0, 1}};

// A cell's eight directions as eight bytes.
constexpr std::array<uint64_t, 256> kSpread = [] {
  std::array<uint64_t, 256> spread{};
  for (int cell = 0; cell < 256; cell++) {
    for (int b = 0; b < 8; b++) spread[cell] |= uint64_t{cell >> b & 1u} << 8 * b;
  }
  return spread;
}();

// How often each direction was met, a byte for each, by the lines of one band: 64 at most.
struct Entries {
  uint64_t first = 0;
  uint64_t after_gap = 0;
};

class Extractor {
 public:
  Extractor(const Script& script, DirectionMap& map, uint8_t* out) : m_script(script), m_map(map), m_out(out) {}

  void Run(int type, const InkPoint* ink);
  void MeasureSides() {
    Look();
    EnterSides(0, 4);
  }

 private:
  // Fills m_all, and m_crossing for those who call Cross().
  void Look();
  void LookForCrossings();
  // The first `length` cells from (x, y) on.
  static uint64_t Cells(const Lines& lines, const Way& way, int x, int y, int length) {
    const uint64_t line = lines[way.Line(x, y)];
    const int at = way.Position(x, y);
    return (way.Forward() ? line >> at : Reverse(line) >> (kLast - at)) & Low(length);
  }
  uint8_t CellAt(const Way& way, int x, int y, int step) const {
    return m_map.Cell(x + way.dx * step, y + way.dy * step);
  }

  // The directions of the first ink, and of the first that follows a gap.
  void Enter(const Way& way, int x, int y, int length, Entries* entries) const;
  // Adds them to the counters: those of one direction are side by side.
  static void Add(std::span<const Entries> entries, uint8_t* out);
  // The directions of up to `layers` hits on ink that crosses the line.
  void Cross(const Way& way, int x, int y, int length, uint8_t* out, int stride, int layer, int layers);

  void EnterSides(int at, int bands);
  void EnterDiagonals(int at);
  void EnterLongDiagonals(int at);
  void CrossMiddle(int at);
  void CrossDiagonals(int at);
  void FindSides(int at);
  void CountSides(int at);
  void CountDiagonalEnds(int at);
  void CountDiagonalLines(int at);
  void CountBlocks(int at);

  // Calls look(way, x, y, length, position) for the diagonals that are longer than a quarter of the longest.
  template <typename Visit>
  static void ForLongDiagonals(const Visit& look);

  template <int kBands, typename Count>
  void CountDiagonals(std::span<const DiagonalScan> scans, uint8_t* out, const Count& count);

  const Script& m_script;
  DirectionMap& m_map;
  uint8_t* m_out;
  // Lines that hold any direction.
  Lines m_all;
  // Without the directions along the line.
  Lines m_crossing;
};

void Extractor::Look() {
  const auto plane = [&](int b) { return m_map.GetPlane(b).data(); };
  const uint64_t *const p0 = plane(0), *const p1 = plane(1), *const p2 = plane(2), *const p3 = plane(3);
  const uint64_t *const p4 = plane(4), *const p5 = plane(5), *const p6 = plane(6), *const p7 = plane(7);
  for (size_t i = 0; i < m_all.size(); i++) {
    m_all[i] = p0[i] | p1[i] | p2[i] | p3[i] | p4[i] | p5[i] | p6[i] | p7[i];
  }
}

void Extractor::LookForCrossings() {
  for (int f = 0; f < DirectionMap::kFamilies; f++) {
    const auto pair = [&](int i) -> std::pair<const Lines&, const Lines&> {
      return {m_map.GetPlane((f + i) % 4), m_map.GetPlane((f + i) % 4 + 4)};
    };
    const auto [a1, a2] = pair(1);
    const auto [b1, b2] = pair(2);
    const auto [c1, c2] = pair(3);
    const int first = DirectionMap::kFirstLine[f];
    const int last = first + (f == Family::kRows || f == Family::kColumns ? kSide : 2 * kSide);
    for (int i = first; i < last; i++) m_crossing[i] = a1[i] | a2[i] | b1[i] | b2[i] | c1[i] | c2[i];
  }
}

inline void Extractor::Enter(const Way& way, int x, int y, int length, Entries* entries) const {
  const uint64_t line = m_all[way.Line(x, y)];
  const int at = way.Position(x, y);
  int first, after_gap;  // 64 if there is none
  if (way.Forward()) {
    const uint64_t cells = line >> at & Low(length);
    if (!cells) return;
    first = std::countr_zero(cells);
    after_gap = std::countr_zero(cells & ~(cells << 1) & (cells - 1));
  } else {
    // The same from the upper end, which spares turning the word round.
    const uint64_t cells = line << (kLast - at) & ~Low(kSide - length);
    if (!cells) return;
    first = std::countl_zero(cells);
    after_gap = std::countl_zero(cells & ~(cells >> 1) & Low(kLast - first));
  }
  entries->first += kSpread[CellAt(way, x, y, first)];
  entries->after_gap += kSpread[CellAt(way, x, y, after_gap % kSide)] & -uint64_t{after_gap < kSide};
}

void Extractor::Add(std::span<const Entries> entries, uint8_t* out) {
  for (uint64_t Entries::*const layer : {&Entries::first, &Entries::after_gap}) {
    for (int b = 0; b < DirectionMap::kDirections; b++) {
      for (const Entries& e : entries) *out++ += static_cast<uint8_t>(e.*layer >> 8 * b);
    }
  }
}

void Extractor::Cross(const Way& way, int x, int y, int length, uint8_t* out, int stride, int layer, int layers) {
  const unsigned own = 0x11u << way.family;
  uint64_t cells = Cells(m_crossing, way, x, y, length);
  for (int i = 0; i < layers; i++, out += layer) {
    // Each layer looks one cell less far.
    cells &= Low(length - i);
    if (!cells) return;
    const int hit = std::countr_zero(cells);
    for (unsigned bits = CellAt(way, x, y, hit) & ~own; bits; bits &= bits - 1) {
      out[kRanks[way.family][std::countr_zero(bits)] * stride]++;
    }
    // The next hit is at least two cells further.
    cells &= ~Low(hit + 2);
  }
}

void Extractor::EnterSides(int at, int bands) {
  const bool right_first = bands == 4 && m_script.right_before_top;
  Entries entries[4 * 8];
  Entries* const left = entries;
  Entries* const right = left + (right_first ? 1 : 2) * bands;
  Entries* const top = left + (right_first ? 2 : 1) * bands;
  Entries* const bottom = left + 3 * bands;
  for (int i = 0; i < kSide; i++) {
    const int band = i * bands / kSide;
    Enter(kRight, 0, i, 32, left + band);
    Enter(kLeft, kLast, i, 32, right + band);
    Enter(kDown, i, 0, 32, top + band);
    Enter(kUp, i, kLast, 32, bottom + band);
  }
  Add(std::span(entries).first(4 * bands), m_out + at);
}

void Extractor::EnterDiagonals(int at) {
  Entries entries[32];
  const auto enter = [&](const Way& way, int x, int y, int length, int position) {
    Enter(way, x, y, length, entries + position);
  };
  for (int i = 0; i < kSide; i++) {
    const int band = i >> 4, falling = 32 - (i >> 1), rising = (i >> 1) + 1;
    enter(kRightDown, 0, i, falling, 3 - band);
    enter(kRightDown, i, 0, falling, 4 + band);
    enter(kLeftDown, i, 0, rising, 8 + band);
    enter(kLeftDown, kLast, i, falling, 12 + band);
    enter(kLeftUp, i, kLast, rising, 16 + band);
    enter(kLeftUp, kLast, i, rising, 23 - band);
    enter(kRightUp, 0, i, rising, 24 + band);
    enter(kRightUp, i, kLast, falling, 28 + band);
  }
  Add(entries, m_out + at);
}

template <typename Visit>
void Extractor::ForLongDiagonals(const Visit& look) {
  for (int i = 0; i < 32; i++) {
    const int band = i >> 4, length = 32 - (i >> 1);
    look(kRightDown, 0, i, length, 1 - band);
    look(kRightDown, i, 0, length, 2 + band);
    look(kLeftDown, kLast, i, length, 4 + band);
    look(kRightUp, i, kLast, length, 6 + band);
  }
  for (int i = 32; i < kSide; i++) {
    const int band = i >> 4, length = (i >> 1) + 1;
    look(kLeftDown, i, 0, length, 6 + band);
    look(kLeftUp, i, kLast, length, 8 + band);
    look(kLeftUp, kLast, i, length, 15 - band);
    look(kRightUp, 0, i, length, 12 + band);
  }
}

void Extractor::EnterLongDiagonals(int at) {
  Entries entries[16];
  ForLongDiagonals(
      [&](const Way& way, int x, int y, int length, int position) { Enter(way, x, y, length, entries + position); });
  Add(entries, m_out + at);
}

void Extractor::CrossDiagonals(int at) {
  uint8_t* out = m_out + at;
  ForLongDiagonals(
      [&](const Way& way, int x, int y, int, int position) { Cross(way, x, y, 32, out + position, 16, 96, 3); });
}

void Extractor::CrossMiddle(int at) {
  uint8_t* out = m_out + at;
  const auto cross = [&](const Way& way, int x, int y, int length, int position) {
    Cross(way, x, y, length, out + position, 8, 48, 2);
  };
  if (!m_script.central_square) {
    for (int i = 0; i < kSide; i++) {
      cross(kRight, 16, i, 32, i >> 4);
      cross(kDown, i, 16, 32, 4 + (i >> 4));
    }
    return;
  }
  for (int i = 16; i < 48; i++) {
    const int band = (i - 16) >> 4;
    cross(kRight, 16, i, 16, band);
    cross(kDown, i, 16, 16, 2 + band);
    cross(kLeft, 47, i, 16, 4 + band);
    cross(kUp, i, 47, 16, 6 + band);
  }
}

// How many of eight lines have ink in their lower half, and in the upper 32 bits, how many in their upper half.
uint64_t CountHalves(const uint64_t* lines) {
  constexpr uint64_t kBelowTop = 0x7FFFFFFF7FFFFFFF;
  uint64_t counts = 0;
  // The sum carries into the top bit of a half if any bit below is set.
  for (int i = 0; i < 8; i++) counts += (((lines[i] & kBelowTop) + kBelowTop) | lines[i]) >> 31 & 0x100000001;
  return counts;
}

void Extractor::FindSides(int at) {
  const int right = m_script.right_before_top ? 8 : 16, top = 24 - right;
  for (int b = 0; b < DirectionMap::kDirections; b++) {
    uint8_t* out = m_out + at + b * 32;
    const uint64_t* rows = m_map.GetPlane(b).data() + DirectionMap::kFirstLine[Family::kRows];
    const uint64_t* columns = m_map.GetPlane(b).data() + DirectionMap::kFirstLine[Family::kColumns];
    for (int band = 0; band < 8; band++) {
      const uint64_t in_rows = CountHalves(rows + 8 * band), in_columns = CountHalves(columns + 8 * band);
      out[band] += static_cast<uint8_t>(in_rows);
      out[right + band] += static_cast<uint8_t>(in_rows >> 32);
      out[top + band] += static_cast<uint8_t>(in_columns);
      out[24 + band] += static_cast<uint8_t>(in_columns >> 32);
    }
  }
}

// The number of bits in each byte.
constexpr uint64_t CountBytes(uint64_t v) {
  v -= v >> 1 & 0x5555555555555555;
  v = (v & 0x3333333333333333) + (v >> 2 & 0x3333333333333333);
  return (v + (v >> 4)) & 0x0F0F0F0F0F0F0F0F;
}

constexpr uint64_t kOnes = 0x0101010101010101;

// Crossings are halved and cut off: many mean no more than some.
uint8_t Soften(uint32_t count) { return static_cast<uint8_t>(std::min(static_cast<uint8_t>(count) / 2, 16)); }

void Extractor::CountSides(int at) {
  for (const Family family : {Family::kRows, Family::kColumns}) {
    uint8_t* out = m_out + at + (family == Family::kRows ? 0 : 48);
    for (int pair = 0, rank = 0; pair < 4; pair++) {
      if (pair == family) continue;
      const uint64_t* one = m_map.GetPlane(pair).data() + DirectionMap::kFirstLine[family];
      const uint64_t* other = m_map.GetPlane(pair + 4).data() + DirectionMap::kFirstLine[family];
      for (int band = 0; band < 8; band++) {
        uint64_t counts = 0;  // of eight lines, 128 a byte at most
        for (int i = 8 * band; i < 8 * band + 8; i++) counts += CountBytes(one[i]) + CountBytes(other[i]);
        const uint64_t halves = (counts & 0x00FF00FF00FF00FF) + (counts >> 8 & 0x00FF00FF00FF00FF);
        out[rank * 8 + band] = Soften(static_cast<uint32_t>(halves + (halves >> 16)) & 0xFFFF);
        out[24 + rank * 8 + band] = Soften(static_cast<uint32_t>((halves >> 32) + (halves >> 48)) & 0xFFFF);
      }
      rank++;
    }
  }
}

template <int kBands, typename Count>
void Extractor::CountDiagonals(std::span<const DiagonalScan> scans, uint8_t* out, const Count& count) {
  constexpr int kLines = 32 / kBands;
  for (const DiagonalScan& scan : scans) {
    const int middle = DirectionMap::kFirstLine[scan.family] + kLast;
    for (int pair = 0; pair < 4; pair++) {
      if (pair == scan.family) continue;
      const uint64_t* one = m_map.GetPlane(pair).data() + middle;
      const uint64_t* other = m_map.GetPlane(pair + 4).data() + middle;
      for (int band = 0; band < kBands; band++) {
        uint64_t counts = 0;  // 64 a byte at most
        for (int i = band * kLines; i < (band + 1) * kLines; i++) {
          counts += count(scan, i, one[scan.step * i], other[scan.step * i]);
        }
        *out++ = Soften(static_cast<uint32_t>(counts * kOnes >> 56));
      }
    }
  }
}

void Extractor::CountDiagonalEnds(int at) {
  CountDiagonals<4>(kDiagonalScans, m_out + at, [](const DiagonalScan& scan, int i, uint64_t one, uint64_t other) {
    // Both fit into one word, since each has but 32 cells.
    const uint64_t cells = Low(32) << (scan.low + scan.low_step * i);
    return CountBytes((one & cells) | std::rotl(other & cells, 32));
  });
}

void Extractor::CountDiagonalLines(int at) {
  CountDiagonals<8>(
      std::span(kDiagonalScans).first(4), m_out + at,
      [](const DiagonalScan&, int, uint64_t one, uint64_t other) { return CountBytes(one) + CountBytes(other); });
}

// Blocks of 16 x 16 cells lie at every eighth cell, so that most cells belong to four. A block counts the orientations
// in it, and cells near its centre for more.
void Extractor::CountBlocks(int at) {
  // Four 16-bit counters a block, one for each orientation. The outermost blocks lie half outside and aren't kept.
  uint64_t blocks[9][9] = {};
  // What a cell counts for in the four blocks, by its place in the eighth of the grid.
  struct Weights {
    uint8_t own, left, above, left_above;
  };
  static constexpr auto kWeights = [] {
    std::array<std::array<Weights, 4>, 4> weights{};
    const auto ring = [](int i) { return std::min(i, 7 - i) + 1; };
    const auto weight = [&](int v, int u) { return static_cast<uint8_t>(std::min(ring(v), ring(u))); };
    for (int v = 0; v < 4; v++) {
      for (int u = 0; u < 4; u++)
        weights[v][u] = {weight(v, u), weight(v, 4 + u), weight(4 + v, u), weight(4 + v, 4 + u)};
    }
    return weights;
  }();
  for (int y = 0; y < kSide; y++) {
    const int row = y >> 3, v = (y & 7) >> 1;
    uint64_t cells = 0;
    for (int b = 0; b < DirectionMap::kDirections; b++) {
      cells |= m_map.GetPlane(b)[DirectionMap::kFirstLine[Family::kRows] + y];
    }
    for (; cells; cells &= cells - 1) {
      const int x = std::countr_zero(cells), column = x >> 3, u = (x & 7) >> 1;
      const uint8_t cell = m_map.Cell(x, y);
      const uint64_t pairs = (cell | cell >> 4) & 15;
      const uint64_t counters = (pairs & 1) | (pairs & 2) << 15 | (pairs & 4) << 30 | (pairs & 8) << 45;
      const Weights& weights = kWeights[v][u];
      blocks[row + 1][column + 1] += counters * weights.own;
      blocks[row + 1][column] += counters * weights.left;
      blocks[row][column + 1] += counters * weights.above;
      blocks[row][column] += counters * weights.left_above;
    }
  }
  static constexpr auto kRoots = [] {
    std::array<uint8_t, 256> roots{};
    for (int i = 1; i < 256; i++) {
      const int root = roots[i - 1];
      roots[i] = static_cast<uint8_t>((root + 1) * (root + 1) <= i ? root + 1 : root);
    }
    return roots;
  }();
  uint8_t* out = m_out + at;
  for (int row = 1; row < 8; row++) {
    for (int column = 1; column < 8; column++) {
      for (int j = 0; j < 4; j++) *out++ = kRoots[blocks[row][column] >> 16 * j & 255];
    }
  }
}

void Extractor::Run(int type, const InkPoint* ink) {
  // Blocks behind the drawing of the links see them as strokes.
  Look();
  switch (type) {
    case 1:
      EnterSides(0, 8);
      // Adds to the second half of the block before it. Stored models rest on that.
      EnterDiagonals(256);
      return;
    case 2:
    case 3:
      EnterSides(0, 4);
      EnterDiagonals(256);
      m_map.DrawLinks<false>(ink);
      FindSides(768);
      if (type == 3) CountBlocks(1024);
      return;
    case 4:
      EnterSides(0, 4);
      EnterLongDiagonals(256);
      CountSides(512);
      m_map.DrawLinks(ink);
      FindSides(608);
      CountBlocks(864);
      CountDiagonalLines(1060);
      return;
    default:
      EnterSides(0, 4);
      LookForCrossings();
      CrossMiddle(256);
      CrossDiagonals(352);
      CountSides(640);
      m_map.DrawLinks(ink);
      FindSides(736);
      CountBlocks(992);
      CountDiagonalEnds(1188);
  }
}

}  // namespace

int FeatureSize(int type) {
  static constexpr int kSizes[] = {0, 1024, 1024, 1220, 1156, kMaxFeatures};
  return type < 1 || type > kFeatureTypes ? 0 : kSizes[type];
}

int MeasureFeatures(const Script& script, int type, const InkPoint* ink, uint8_t* features) {
  std::array<InkPoint, kMaxCharacterPoints> clean;
  if (!CleanInk(ink, clean)) return 0;
  const int strokes = NormalizeInk(script, type, clean.data());
  if (strokes) MeasureGrid(script, type, clean.data(), features);
  return strokes;
}

void MeasureGrid(const Script& script, int type, const InkPoint* ink, uint8_t* features) {
  DirectionMap map;
  map.DrawStrokes(ink);
  std::memset(features, 0, FeatureSize(type));
  Extractor(script, map, features).Run(type, ink);
}

void MeasureSides(const Script& script, const InkPoint* ink, uint8_t* features) {
  DirectionMap map;
  map.DrawStrokes(ink);
  std::memset(features, 0, kSideFeatures);
  Extractor(script, map, features).MeasureSides();
}

}  // namespace line_engine
