// Compact images: endings that many words share are stored once, and lists of letters that stand at many vertices are
// numbered sets. A vertex has children of its own, which stand in the next level as in plain images, and shared ones
// anywhere in the tree, named by their ordinals. docs/formats/cursive-dictionary.md has the bytes.
#include <algorithm>

#include "dictionary/pzdict.h"
#include "porting/bytes.h"

namespace dictionary {

namespace {

constexpr uint32_t kGroup = 16;  // vertices that share an entry of a level's index
constexpr size_t kRunSize = 7;

// Shared children: two or three bytes each, high byte first.
bool ReadOrdinals(kavrin::ByteReader* bytes, size_t count, std::vector<uint32_t>* ordinals) {
  for (; count > 0; --count) {
    uint8_t first, second, third;
    if (!bytes->ReadU8(&first) || !bytes->ReadU8(&second)) return false;
    uint32_t ordinal = (first & 0x7F) << 8 | second;
    if (!(first & 0x80)) {
      if (!bytes->ReadU8(&third)) return false;
      ordinal = ordinal << 8 | third;
    }
    ordinals->push_back(ordinal);
  }
  return true;
}

// A table of numbered sets. Sets of one size make up runs.
class Sets {
 public:
  // Sets below `few` are found through the first list of runs, the others through the second.
  Sets(std::span<const std::byte> table, int few) : table_(table), few_(few) {}

  // Moves `bytes` to the run's first set.
  bool Find(int number, kavrin::ByteReader* bytes, int* first, uint8_t* size) const {
    *bytes = kavrin::ByteReader(table_);
    uint32_t runs = 4, second;
    if (!bytes->ReadU32(&second)) return false;
    if (number >= few_) runs = second;
    uint32_t end = kRunSize, sets = 0;
    bool found = false;
    for (uint32_t at = 0; at < end; at += kRunSize) {
      uint16_t run_first;
      uint32_t offset;
      uint8_t run_size;
      if (!bytes->Seek(size_t{runs} + at) || !bytes->ReadU16(&run_first) || !bytes->ReadU32(&offset) ||
          !bytes->ReadU8(&run_size)) {
        return false;
      }
      if (at == 0) end = offset;  // the list ends where the sets begin
      if (run_first > number) break;
      found = true;
      *first = run_first;
      sets = offset;
      *size = run_size;
    }
    return found && bytes->Seek(size_t{runs} + sets);
  }

 private:
  std::span<const std::byte> table_;
  int few_;
};

struct Children {
  std::vector<uint8_t> letters;  // of a vertex's own children, then of the shared ones
  std::vector<uint32_t> shared;
};

bool ReadShared(kavrin::ByteReader* bytes, uint8_t head, const Sets& sets, Children* children) {
  if (head & 0x40 || !(head & 0x20)) return ReadOrdinals(bytes, head & 15, &children->shared);
  int number = head & 15, first = 0;
  uint8_t low, size = 0;
  if (!(head & 0x10)) {
    if (!bytes->ReadU8(&low)) return false;
    number = number << 8 | low;
  }
  kavrin::ByteReader set;
  if (!sets.Find(number, &set, &first, &size)) return false;
  for (; first <= number; ++first) {
    children->shared.clear();
    if (!ReadOrdinals(&set, size, &children->shared)) return false;
  }
  return true;
}

bool ReadLetters(kavrin::ByteReader* bytes, const Sets& sets, Children* children) {
  uint8_t letter;
  if (!bytes->ReadU8(&letter)) return false;
  if (!(letter & 0x80)) {
    for (;;) {
      children->letters.push_back(letter & 0x7F);
      if (letter & 0x80) return true;  // the last one
      if (!bytes->ReadU8(&letter)) return false;
    }
  }
  int number = letter & 0x3F, first = 0;
  uint8_t low, size = 0;
  if (!(letter & 0x40)) {
    if (!bytes->ReadU8(&low)) return false;
    number = number << 8 | low;
  }
  kavrin::ByteReader set;
  if (!sets.Find(number, &set, &first, &size) || !set.Skip(size_t{size} * (number - first))) return false;
  children->letters.resize(size);
  return std::all_of(children->letters.begin(), children->letters.end(), [&](uint8_t& c) { return set.ReadU8(&c); });
}

}  // namespace

bool PzDict::ReadCompact(std::span<const std::byte> body, std::span<const std::byte> letter_sets,
                         std::span<const std::byte> child_sets) {
  const Sets letters(letter_sets, 64), shared(child_sets, 16);
  kavrin::ByteReader table(body);
  uint32_t start, ordinal;
  if (!table.ReadU32(&start) || start == 0 || start % 8 != 0 || start > kLevels * 8) return false;
  const int levels = static_cast<int>(start / 8);
  kavrin::ByteReader bytes(body);
  if (!bytes.Seek(start) || !table.Seek(0)) return false;

  uint32_t expected = 1;  // vertices of this level
  for (int level = 0; level < levels; ++level) {
    const size_t begin = bytes.position();
    first_[level] = static_cast<uint32_t>(vertices_.size());
    if (!table.ReadU32(&start) || !table.ReadU32(&ordinal) || start != begin || ordinal != first_[level] ||
        expected > kMaxLevel) {
      return false;
    }
    kavrin::ByteReader groups(body);
    if (!groups.Seek(begin) || !bytes.Skip(size_t{8} * ((expected + kGroup - 1) / kGroup))) return false;
    uint32_t own_children = 0;
    for (uint32_t i = 0; i < expected; ++i) {
      uint32_t offset, child;
      if (i % kGroup == 0 && (!groups.ReadU32(&offset) || !groups.ReadU32(&child) ||
                              offset != bytes.position() - begin || child != own_children)) {
        return false;
      }
      uint8_t head, letter;
      Vertex v = {static_cast<uint32_t>(links_.size()), 0, 0, 0, 0};
      if (!bytes.ReadU8(&head) || !ReadHead(head, level, &v, &letter)) return false;
      Children children;
      if (letter != 0) {
        children.letters = {letter};
      } else if (!(head & 0x80)) {
        if (!ReadShared(&bytes, head, shared, &children) || !ReadLetters(&bytes, letters, &children)) return false;
        if (children.letters.size() < children.shared.size() || children.letters.size() > 255) return false;
      }
      const size_t own = children.letters.size() - children.shared.size();
      if (own_children + own > kMaxLevel) return false;
      for (size_t k = 0; k < children.letters.size(); ++k) {
        if (children.letters[k] < kFirstLetter) return false;
        const uint32_t to = k < own ? first_[level] + expected + own_children++ : children.shared[k - own];
        links_.push_back({to, children.letters[k]});
      }
      // Shared ones come before others of the same letter.
      const auto list = links_.begin() + v.first_child;
      std::inplace_merge(list, list + static_cast<long>(own), links_.end(),
                         [](const Link& a, const Link& b) { return a.symbol < b.symbol; });
      v.count = static_cast<uint8_t>(children.letters.size());
      vertices_.push_back(v);
    }
    expected = own_children;
  }
  std::fill(first_ + levels, std::end(first_), static_cast<uint32_t>(vertices_.size()));
  return expected == 0 && bytes.left() == 0 && HasEnds();
}

// Shared children could lead in circles.
bool PzDict::HasEnds() const {
  std::vector<uint8_t> heights(vertices_.size());  // levels that the tree has from there on; 0 for unknown
  const auto measure = [&](const auto& self, uint32_t ordinal, int depth) -> bool {
    if (ordinal >= vertices_.size() || depth + std::max<int>(1, heights[ordinal]) > kLevels) return false;
    if (heights[ordinal] != 0) return true;
    const Vertex& v = vertices_[ordinal];
    int height = 1;
    for (uint32_t i = 0; i < v.count; ++i) {
      const uint32_t child = links_[v.first_child + i].child;
      if (!self(self, child, depth + 1)) return false;
      height = std::max(height, heights[child] + 1);
    }
    heights[ordinal] = static_cast<uint8_t>(height);
    return true;
  };
  return measure(measure, 0, 0);
}

}  // namespace dictionary
