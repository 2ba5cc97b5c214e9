/*
 * Reads stroke models out of a dictionary image in place: Open keeps a pointer to the caller's
 * bytes and the other methods hand out pointers into them, so the image must outlive the models
 * and what they return. Open checks only length and mark, so each offset into a section is checked
 * later, by Section. A code leads through FindVariants to lists of radical ids, GetRadical turns
 * an id into states with their costs, and GetState and GetLinkState give one state's cost row and
 * transition pair.
 */
#include "line_engine/stroke_models.h"

#include <cstring>

namespace line_engine {

namespace {

constexpr size_t kHeader = 1936;
constexpr int kSectionTable = 1872;
constexpr int kRadicalHeader = 44;
// Transition numbers start at byte 5 of a record, one byte for each state, so 39 of them just fill
// the 44 bytes of the header.
constexpr int kMaxRadicalStates = 39;
// Up to 19 transition numbers end before byte 24, where the places begin. A longer radical has
// transitions there, and so no places.
constexpr int kMaxPlacedStates = 19;
constexpr int kPlaces = 24;

// How many observations each feature tells apart.
constexpr int kSymbols[] = {36, 36, 64, 64, 16, 32};

}  // namespace

bool StrokeModels::Open(const void* image, size_t size, StrokeModels* models) {
  const auto* bytes = static_cast<const uint8_t*>(image);
  if (!bytes || size < kHeader || std::memcmp(bytes + 4, "TVDHMM", 6) != 0) return false;
  models->m_image = bytes;
  models->m_size = size;
  const auto features = models->Header<uint32_t>(48);
  models->m_symbols = models->m_link_symbols = 0;
  // The first feature present alone sets the symbols of link states, while the others add up: with
  // bits 0 and 2 set, links have 36 symbols and states 36 + 64 = 100.
  for (int i = 0; i < 6; i++) {
    if (!(features >> i & 1)) continue;
    if (!models->m_symbols) models->m_link_symbols = kSymbols[i];
    models->m_symbols += kSymbols[i];
  }
  return true;
}

int StrokeModels::RadicalCount() const {
  const auto count = Header<uint32_t>(36);
  return count < m_size / 4 ? static_cast<int>(count) : 0;
}

// Compares the size with what is left behind the offset instead of adding the two, so a huge size
// can't wrap around.
const uint8_t* StrokeModels::Section(int section, uint64_t offset, uint64_t size) const {
  offset += Header<uint32_t>(kSectionTable + 4 * section);
  return offset <= m_size && size <= m_size - offset ? m_image + offset : nullptr;
}

int StrokeModels::FindVariants(uint32_t code, std::span<Variant, kMaxVariants> variants) const {
  const auto classes = Header<uint32_t>(40);
  // Each class takes 2 bytes of code and 4 of offset, so more than a sixth of the image can't be
  // true.
  if (!classes || classes > m_size / 6) return 0;
  const Column<uint16_t> codes{Section(6, 0, uint64_t{2} * classes), static_cast<int>(classes)};
  const Column<uint32_t> offsets{Section(5, 0, uint64_t{4} * classes), static_cast<int>(classes)};
  const int place = codes.data && offsets.data && code <= 0xFFFF ? codes.Find(code) : -1;
  if (place < 0) return 0;

  const auto type = Header<uint32_t>(532);
  const int link_columns = type == 3 ? 2 : type == 1 || type == 2 ? 1 : 0;
  uint64_t at = offsets[place];
  const uint8_t* head = Section(7, at, 2);
  const int count = head ? head[1] : 0;
  at += 2;
  for (int i = 0; i < count; i++) {
    const uint8_t* entry = Section(7, at, 2);
    if (!entry) return i;
    // One link fewer than radicals, rounded up to an even number. With 3 radicals and two columns
    // an entry takes 2 + 6 + 2 * 2 = 12 bytes.
    const int radicals = entry[1], links = radicals / 2 * 2;
    const int size = 2 + 2 * radicals + link_columns * links;
    // A damaged entry ends the list; the variants before it stay valid.
    if (!Section(7, at, size)) return i;
    const uint8_t* data = entry + 2 + 2 * radicals;
    variants[i] = {{entry + 2, radicals}, link_columns ? data : nullptr, link_columns == 2 ? data + links : nullptr};
    at += size;
  }
  return count;
}

bool StrokeModels::GetRadical(int id, Radical* radical) const {
  if (id < 0 || id >= RadicalCount()) return false;
  const uint8_t* offset = Section(2, uint64_t{4} * id, 4);
  if (!offset) return false;
  const auto at = kavrin::LoadLittleEndian<uint32_t>(offset);
  const uint8_t* record = Section(1, at, kRadicalHeader);
  if (!record) return false;
  const int states = record[4];
  if (!states || states > kMaxRadicalStates || !Section(1, at, kRadicalHeader + uint64_t{1} * states * m_symbols)) {
    return false;
  }
  // GetState reads its transition pair without a check, so each number must be proved here.
  for (int i = 0; i < states; i++) {
    if (!Section(4, uint64_t{2} * record[5 + i], 2)) return false;
  }
  *radical = {kavrin::LoadLittleEndian<uint16_t>(record),
              kavrin::LoadLittleEndian<uint16_t>(record + 2),
              states,
              record + 5,
              HasPlaces() && states <= kMaxPlacedStates ? record + kPlaces : nullptr,
              record + kRadicalHeader};
  return true;
}

StrokeModels::State StrokeModels::GetState(const Radical& radical, int state) const {
  const uint8_t* pair = Section(4, uint64_t{2} * radical.transitions[state], 2);
  return {radical.costs + state * m_symbols, static_cast<uint16_t>(m_symbols), pair[0], pair[1]};
}

// The low four bits choose the cost row, the high four each sixteenth pair: 0x25 takes row 5 and
// pair 32.
bool StrokeModels::GetLinkState(uint8_t link, State* state) const {
  const uint8_t* costs = Section(3, uint64_t{1} * (link & 15) * m_link_symbols, m_link_symbols);
  const uint8_t* pair = Section(4, uint64_t{2} * 16 * (link >> 4), 2);
  if (!costs || !pair) return false;
  *state = {costs, static_cast<uint16_t>(m_link_symbols), pair[0], pair[1]};
  return true;
}

bool StrokeModels::GetSectionRadical(int id, SectionRadical* radical) const {
  constexpr int kCounts = 7;
  const uint8_t* offset = Section(10, uint64_t{4} * id, 4);
  if (!offset) return false;
  const auto at = kavrin::LoadLittleEndian<uint32_t>(offset);
  const uint8_t* record = Section(9, at, 1 + kCounts);
  if (!record || !record[0] || record[0] > kCounts) return false;
  int states = 0;
  // The counts say how many states each type has, and none may be zero. The states start at byte
  // 8, behind all seven counts, however many are used.
  for (int type = 0; type < record[0]; type++) {
    if (!record[1 + type]) return false;
    states += record[1 + type];
  }
  if (!Section(9, at, 1 + kCounts + uint64_t{kSectionState} * states)) return false;
  *radical = {record[0], record + 1, record + 1 + kCounts};
  return true;
}

// One radical that can't be read makes the whole count 0. Two radicals of one state each give 3
// with a link state between them, 2 without.
int StrokeModels::CountStates(const Variant& variant) const {
  int states = HasLinkStates() ? variant.radicals.size - 1 : 0;
  for (int i = 0; i < variant.radicals.size; i++) {
    Radical radical;
    if (!GetRadical(variant.radicals[i], &radical)) return 0;
    states += radical.states;
  }
  return states;
}

}  // namespace line_engine
