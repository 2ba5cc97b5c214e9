#include "mphl/mph.h"

#include <bit>

#include "porting/bytes.h"

// Each word has three vertices, one in each range, by its hashes. The file's builder gave the vertices values such that
// their sum tells which of the three the word stands on, and no two words stand on the same one. Its rank among all
// vertices with a word is the word's place.

namespace kavrin::mphl {
namespace {

constexpr size_t kHeadSize = 44;
constexpr size_t kEntrySize = 8;

}  // namespace

bool Mphl::Attach(const void* data, size_t size) {
  *this = Mphl();
  ByteReader reader(data, size);
  Mphl set;
  uint32_t unused = 0;
  uint32_t ranks_at = 0;
  uint32_t vertices_at = 0;
  uint32_t entries_at = 0;
  bool sound = reader.Skip(8) && reader.ReadU32(&set.words_) && reader.ReadU32(&unused) &&
               reader.ReadU32(&set.range_) && reader.ReadU32(&set.seed_) && reader.ReadU32(&unused) &&
               reader.ReadU32(&set.rank_shift_) && reader.ReadU32(&ranks_at) && reader.ReadU32(&vertices_at) &&
               reader.ReadU32(&entries_at);
  // A vertex is a 32-bit number.
  const uint64_t vertices = uint64_t{set.range_} * 3;
  sound = sound && vertices != 0 && vertices <= UINT32_MAX && set.words_ <= vertices && set.rank_shift_ < 32;
  const auto holds = [size](uint32_t offset, uint64_t bytes) {
    return offset >= kHeadSize && offset <= size && bytes <= size - offset;
  };
  sound = sound && holds(ranks_at, (((vertices - 1) >> set.rank_shift_) + 1) * sizeof(uint32_t)) &&
          holds(vertices_at, (vertices + 3) / 4) && holds(entries_at, uint64_t{set.words_} * kEntrySize);
  if (!sound) {
    KAVRIN_LOG(kError, "Damaged word set.\n");
    return false;
  }
  const auto* block = static_cast<const uint8_t*>(data);
  set.ranks_ = block + ranks_at;
  set.vertices_ = block + vertices_at;
  set.entries_ = block + entries_at;
  *this = set;
  return true;
}

uint32_t Mphl::CountFree(uint32_t vertex, uint32_t count) const {
  // The eight bytes up to the vertex's own one; the first of them may lie in front of the table, but not of the block.
  auto values = LoadLittleEndian<uint64_t>(vertices_ + vertex / 4 - 7);
  // Out go the vertex and those behind it, then those in front of the wanted ones. A shift by 64 isn't defined.
  values <<= 8 - vertex % 4 * 2;
  values = values >> 1 >> (63 - 2 * count);
  return static_cast<uint32_t>(std::popcount(values & values >> 1 & 0x5555555555555555));
}

uint32_t Mphl::Rank(uint32_t vertex) const {
  const uint32_t block = vertex >> rank_shift_;
  uint32_t count = vertex - (block << rank_shift_);
  uint32_t rank = LoadLittleEndian<uint32_t>(ranks_ + size_t{block} * sizeof(uint32_t)) + count;
  for (; count > kCountAtOnce; count -= kCountAtOnce, vertex -= kCountAtOnce) rank -= CountFree(vertex, kCountAtOnce);
  return rank - CountFree(vertex, count);
}

uint32_t Mphl::Find(std::u16string_view word) const {
  if (!attached()) {
    KAVRIN_LOG(kError, "raw data fault.\n");
    return kAbsent;
  }
  const Hash hash = HashWord(word, seed_);
  const uint32_t vertices[] = {hash.a % range_, hash.b % range_ + range_, hash.c % range_ + 2 * range_};
  const uint32_t sum = VertexValue(vertices[0]) + VertexValue(vertices[1]) + VertexValue(vertices[2]);
  const uint32_t rank = Rank(vertices[sum % 3]);
  if (rank >= words_) return kAbsent;
  const uint8_t* entry = entries_ + rank * kEntrySize;
  if (LoadLittleEndian<uint32_t>(entry + 4) != CheckWord(word)) return kAbsent;
  return LoadLittleEndian<uint32_t>(entry);
}

}  // namespace kavrin::mphl
