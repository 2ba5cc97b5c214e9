/*
 * Recognizes ink by its string of segments, each a direction and a length packed into one byte.
 * Open checks a dictionary image and must succeed before the other functions find anything; the
 * dictionary points into the image, which must outlive it. Recognition turns the ink into a
 * string, matches it with the templates of each wanted class by dynamic programming and keeps the
 * best in a sorted list. A second measure retraces the cheapest match of two strings and weighs
 * its errors by length.
 */
#include "line_engine/segment_recognizer.h"

#include <algorithm>
#include <cstring>

#include "line_engine/auxiliary/segment_string.h"

namespace line_engine {

namespace {

constexpr size_t kHeader = 44;
constexpr size_t kParameters = 836;
constexpr int kWorst = 0xFFFF;
constexpr int kMaxLength = 255;

// What a segment costs against another.
class Costs {
 public:
  explicit Costs(const uint8_t* parameters) : m_directions(parameters + 196), m_lengths(parameters + 452) {}
  int operator()(uint8_t a, uint8_t b) const {
    // The low four bits are the direction, which counts three times, and the high four the length.
    // Table costs of 40 for direction and 3 for length give 123.
    return 3 * m_directions[16 * (a & 15) + (b & 15)] + m_lengths[16 * (a >> 4) + (b >> 4)];
  }

 private:
  const uint8_t* m_directions;
  const uint8_t* m_lengths;
};

// The cheapest way to match two strings in order, where a segment may stand for several. `cells`, when given, keeps the
// whole table, a row for each segment of b.
int Match(const Costs& costs, std::span<const uint8_t> a, std::span<const uint8_t> b, uint32_t* cells) {
  // Two rows suffice for the cost alone, since a cell looks back one row at most. Without `cells`,
  // `a` may have at most kMaxLength segments; neither string may be empty.
  uint32_t rows[2][kMaxLength];
  const size_t n = a.size();
  for (size_t j = 0; j < b.size(); j++) {
    uint32_t* row = cells ? cells + j * n : rows[j & 1];
    const uint32_t* above = cells ? row - n : rows[~j & 1];
    for (size_t i = 0; i < n; i++) {
      const uint32_t cost = costs(a[i], b[j]);
      uint32_t best = i || j ? UINT32_MAX : cost;
      // A diagonal step moves on in both strings and so counts twice. Every path then has the same
      // total weight, a.size() + b.size() - 1, by which ScoreOf divides.
      if (i && j) best = above[i - 1] + 2 * cost;
      if (i) best = std::min(best, row[i - 1] + cost);
      if (j) best = std::min(best, above[i] + cost);
      row[i] = best;
    }
  }
  // The last row is b.size() - 1, whose parity is the opposite of the size's.
  const uint32_t* last = cells ? cells + (b.size() - 1) * n : rows[~b.size() & 1];
  return static_cast<int>(last[n - 1]);
}

int ScoreOf(const SegmentDictionary& dictionary, int place, std::span<const uint8_t> string) {
  kavrin::ByteReader reader(dictionary.image, dictionary.size);
  uint8_t variants = 0;
  int best = kWorst;
  // A template is a count of variants, then a length byte and that many segments for each. If any
  // read fails, the whole class gets kWorst, whatever its earlier variants scored.
  if (!reader.Seek(dictionary.templates[place]) || !reader.ReadU8(&variants)) return kWorst;
  for (; variants; variants--) {
    uint8_t length = 0;
    std::span<const std::byte> bytes;
    if (!reader.ReadU8(&length) || !reader.ReadSpan(length, &bytes)) return kWorst;
    // Match needs at least one segment. A class with only empty variants stays at kWorst.
    if (!length) continue;
    const std::span<const uint8_t> segments(reinterpret_cast<const uint8_t*>(bytes.data()), length);
    const int steps = static_cast<int>(string.size() + segments.size()) - 1;
    best = std::min(best, Match(Costs(dictionary.parameters), string, segments, nullptr) / steps);
  }
  return best;
}

}  // namespace

bool SegmentDictionary::Open(const void* image, size_t size, SegmentDictionary* dictionary) {
  const auto* bytes = static_cast<const uint8_t*>(image);
  if (!bytes || size < kHeader + kParameters || std::memcmp(bytes + 4, "TVZSeg", 6) != 0) return false;
  const auto declared = kavrin::LoadLittleEndian<uint32_t>(bytes);
  const auto classes = kavrin::LoadLittleEndian<uint32_t>(bytes + 36);
  // Each class takes 6 bytes, 4 for its template's offset and 2 for its code. Dividing the room
  // instead of multiplying the count can't overflow. A failed check leaves `dictionary` unchanged.
  if (declared > size || declared < kHeader + kParameters || classes > (declared - kHeader - kParameters) / 6) {
    return false;
  }
  const int count = static_cast<int>(classes);
  const uint8_t* templates = bytes + kHeader + kParameters;
  *dictionary = {bytes, declared, bytes + kHeader, {templates, count}, {templates + size_t{4} * classes, count}};
  return true;
}

int TVZ_RecognizeSeg(const SegmentDictionary& dictionary, const InkPoint* ink, std::span<Candidate> found,
                     std::span<const uint16_t> codes) {
  if (!dictionary.image || found.empty()) return 0;
  const SegmentString segments = MakeSegmentString(ink, SegmentScale(dictionary.parameters), SegmentCoding::kBins);
  if (!segments.count) return 0;
  uint8_t packed[SegmentString::kMax];
  for (int i = 0; i < segments.count; i++) {
    // This needs the coarse bins: fine directions go beyond 15 and would spill into the length
    // bits.
    packed[i] = static_cast<uint8_t>(segments.lengths[i] << 4 | segments.directions[i]);
  }
  const std::span<const uint8_t> string(packed, segments.count);

  // The best so far stay sorted; equal ones in the order of their classes.
  size_t count = 0;
  const auto add = [&](int place) {
    const Candidate c{dictionary.codes[place], static_cast<uint32_t>(ScoreOf(dictionary, place, string))};
    const auto end = found.begin() + count;
    const auto at = std::upper_bound(found.begin(), end, c,
                                     [](const Candidate& a, const Candidate& b) { return a.distance < b.distance; });
    // The list is full and the class is no better than its last entry.
    if (at == found.end()) return;
    count += count < found.size();
    std::copy_backward(at, found.begin() + count - 1, found.begin() + count);
    *at = c;
  };
  if (codes.empty()) {
    for (int place = 0; place < dictionary.codes.size; place++) add(place);
  }
  for (const uint16_t code : codes) {
    // Codes that the dictionary lacks are skipped, and a code given twice is entered twice.
    if (const int place = dictionary.codes.Find(code); place >= 0) add(place);
  }
  return static_cast<int>(count);
}

int SegRec_ComputeLenWeightedErrorByDP(const SegmentDictionary& dictionary, std::span<const uint8_t> a,
                                       std::span<const uint8_t> b) {
  constexpr int kUnmatched = 240;
  constexpr size_t kMax = SegmentString::kMax;
  if (!dictionary.image || a.empty() || b.empty()) return 0;
  // Cut to the size for which `cells` has room.
  a = a.first(std::min(a.size(), kMax));
  b = b.first(std::min(b.size(), kMax));
  const Costs costs(dictionary.parameters);
  uint32_t cells[kMax * kMax];
  Match(costs, a, b, cells);
  const auto cell = [&](size_t i, size_t j) { return cells[j * a.size() + i]; };
  const auto length = [](uint8_t segment) { return segment >> 4; };
  int error = 0, weight = 0;
  const auto add = [&](int cost, int share) {
    error += cost * share;
    weight += share;
  };

  size_t i = a.size() - 1, j = b.size() - 1;
  // Goes back from the last cell by asking which step of Match gives its value. The diagonal is
  // asked first and wins ties, so as many segments as possible along the way count as matched
  // pairs.
  while (i && j) {
    const uint32_t cost = costs(a[i], b[j]);
    if (cell(i, j) == cell(i - 1, j - 1) + 2 * cost) {
      add(static_cast<int>(cost), length(a[i]) + length(b[j]));
      i--;
      j--;
    } else if (cell(i, j) == cell(i - 1, j) + cost) {
      // A segment that shares its partner with another counts as unmatched. The added 1 gives
      // weight even to one of length 0.
      add(kUnmatched, length(a[i--]) + 1);
    } else {
      add(kUnmatched, length(b[j--]) + 1);
    }
  }
  // One string is down to its first segment, which matches the most similar of the other's rest.
  const std::span<const uint8_t> rest = i >= j ? a.first(i + 1) : b.first(j + 1);
  // The loop ends with at least one index at 0. If i >= j that is j, so the rest of `a` faces the
  // first segment of `b`; otherwise it is the other way round.
  const uint8_t single = i >= j ? b[0] : a[0];
  const auto best = std::min_element(rest.begin(), rest.end(),
                                     [&](uint8_t x, uint8_t y) { return costs(x, single) < costs(y, single); });
  for (auto segment = rest.begin(); segment != rest.end(); ++segment) {
    if (segment == best) {
      add(costs(*segment, single), length(*segment) + length(single));
    } else {
      add(kUnmatched, length(*segment) + 1);
    }
  }
  // The weight is 0 when the only pair has two lengths of 0; the error is then 0 whatever the
  // directions.
  return weight ? error / weight : 0;
}

}  // namespace line_engine
