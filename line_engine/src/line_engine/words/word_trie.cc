/*
 * Looks words up in a byte image, one character at a time. The constructor finds the tables
 * through the header. Find then takes turns between Locate, which decodes the node at a place and
 * numbers its first child, and a search among that node's labels. A label leads on by counting
 * children, or through PlaceOf to a numbered node of some level. Bytes are read through At, which
 * gives 0 past the end of the image.
 */
#include "line_engine/words/word_trie.h"

#include <algorithm>

namespace line_engine {

namespace {

constexpr uint32_t kPacked = 1, kIndexed = 0x4, kExtraByte = 0x8, kLevelSizes = 0x20;

// The first byte of a node.
constexpr uint32_t kPlainLeaf = 128, kLastLeaf = 132;

int TypeOf(uint32_t first) {
  if (first == kPlainLeaf) return 1;
  if (first > kPlainLeaf && first <= kLastLeaf) return 4;
  return first >= 64 && first < 128 ? 3 : 2;
}

}  // namespace

WordTrie::WordTrie(const void* data, size_t size) : data_(static_cast<const uint8_t*>(data)), size_(data ? size : 0) {
  constexpr size_t kBeforeTrie = 52, kHeader = 24, kSizeTable = 64;
  const size_t trie = At(0, 4) + kBeforeTrie;
  // Returning here leaves no levels, so Find answers kNotListed.
  if (trie > size_ || size_ - trie < kHeader + 8) return;
  flags_ = At(trie + 4, 4);
  label_table_ = trie + At(trie + 12, 4);
  list_table_ = label_table_ + At(trie + 16, 4);
  levels_ = trie + kHeader;
  const size_t table = At(levels_, 4), sizes = flags_ != kPacked && flags_ & kLevelSizes ? kSizeTable : 0;
  // The entries of the levels, 8 bytes each, fill the space before the first level, so its offset
  // tells their count: 24 means 3 levels. With kLevelSizes, 64 bytes of that space are no entries.
  level_count_ = static_cast<int>(std::min<size_t>(table > sizes ? (table - sizes) / 8 : 0, 255));
}

uint32_t WordTrie::At(size_t offset, int bytes) const {
  uint32_t value = 0;
  for (int i = 0; i < bytes && offset + i < size_; i++) value |= uint32_t{data_[offset + i]} << 8 * i;
  return value;
}

// Numbers of two or three bytes. More than two of them have their length in front.
size_t WordTrie::ReadItems(size_t at, int count, uint32_t* items) const {
  at += count > 2;
  for (int i = 0; i < count; i++) {
    const uint32_t a = At(at, 1), b = At(at + 1, 1);
    const bool is_short = a & 0x80;
    // The high bit marks the short form: 0x80 0x05 is 5 in two bytes, 0x01 0x00 0x05 is 65,541 in
    // three.
    items[i] = is_short ? (a & 0x7F) << 8 | b : a << 16 | b << 8 | At(at + 2, 1);
    at += is_short ? 2 : 3;
  }
  return at;
}

// Where a shared list of labels or of far nodes stands.
size_t WordTrie::FindInTable(size_t table, uint32_t number, uint32_t* size, bool lists) const {
  // An entry holds an offset, the number of its first list and the size its lists share. Entries
  // must ascend by first number, as the search stops before the first one above `number`.
  size_t entry = table + 8;
  const size_t end = entry + std::min<size_t>(At(table, 4), 1 << 16);
  while (entry + 8 < end && At(entry + 12, 2) <= number) entry += 8;
  *size = std::min<uint32_t>(At(entry + 6, 2), kMostLabels);
  const uint32_t place = number - std::min(At(entry + 4, 2), number);
  size_t at = table + At(entry, 4);
  if (!lists) return at + size_t{place} * *size;
  // These lists differ in length, so there is one offset for 8 of them and the rest are read past:
  // place 11 takes the second offset and skips 3 lists.
  at = table + At(at + 4 * (place / 8), 4);
  uint32_t skipped[kMostLabels];
  for (uint32_t i = 0; i < place % 8; i++) at = ReadItems(at, static_cast<int>(*size), skipped);
  return at;
}

void WordTrie::ReadPacked(size_t at, Node* node) const {
  const size_t start = at;
  const uint32_t first = At(at++, 1);
  int far = static_cast<int>(first & 15);
  if (first >= 32 && first < 64) {
    // Without bit 16 the number goes on in the next byte: 0x21 0x05 is list 261.
    const uint32_t number = first & 16 ? first & 15 : (first & 15) << 8 | At(at++, 1);
    uint32_t size;
    const size_t list = FindInTable(list_table_, number, &size, true);
    far = static_cast<int>(size);
    (void)ReadItems(list, far, node->far);
  } else {
    at = ReadItems(at, far, node->far);
  }
  const uint32_t labels = At(at++, 1);
  size_t from = at;
  if (labels < 128) {
    node->labels = static_cast<int>(labels);
    at += labels;
  } else {
    const uint32_t number = labels >= 192 ? labels & 63 : (labels & 63) << 8 | At(at++, 1);
    uint32_t size;
    from = FindInTable(label_table_, number, &size, false);
    node->labels = static_cast<int>(size);
  }
  for (int i = 0; i < node->labels; i++) node->label[i] = At(from + i, 1) & 0x7F;
  // The last `far` labels have the far nodes: of 3 labels with 1 far node, the first two lead to
  // the next level and the third to far[0].
  node->inner = std::max(node->labels - far, 0);
  node->size = at - start;
}

void WordTrie::Read(size_t at, Node* node) const {
  const uint32_t first = At(at, 1);
  node->type = TypeOf(first);
  const bool extra = flags_ != kPacked && flags_ & kExtraByte;
  if (first >= kPlainLeaf) {
    const bool is_leaf = first <= kLastLeaf;
    // A byte above 132 is a whole node with a single label: 0xE3 is 'c' and has one child.
    node->labels = node->inner = !is_leaf;
    node->label[0] = first & 0x7F;
    node->size = is_leaf && first > kPlainLeaf && extra ? 2 : 1;
    return;
  }
  if (flags_ == kPacked) return ReadPacked(at, node);
  size_t from = at + 1;
  int labels = static_cast<int>(first & 7);
  if (!(first & 8)) labels = labels << 8 | static_cast<int>(At(from++, 1));
  from += extra && first >= 64;
  node->labels = node->inner = std::min(labels, kMostLabels);
  for (int i = 0; i < node->labels; i++) node->label[i] = static_cast<uint8_t>(At(from + i, 1));
  node->size = from + node->labels - at;
}

int WordTrie::Locate(const Place& place, Node* node) const {
  const size_t level = LevelAt(place.level);
  size_t at = level;
  uint32_t child = 0;
  int before = place.index;
  if (flags_ == kPacked) {
    // Offsets of 16 bits, with lists of the blocks from which on there is another 65,536.
    const uint32_t block = static_cast<uint32_t>(place.index) / 8, table = At(level, 2);
    const size_t entry = level + table + 4 * size_t{block};
    at = level + table + At(entry, 2);
    child = At(entry + 2, 2);
    if (table != 4) {
      // Listed blocks up to this one add 65,536 apiece: if 5 and 18 are listed for nodes, block 20
      // starts 131,072 bytes further on.
      const uint32_t nodes = At(level + 2, 2), children = At(level + 4, 2);
      for (uint32_t i = 0; i < nodes + children; i++) {
        if (At(level + 6 + 2 * size_t{i}, 2) > block) continue;
        i < nodes ? at += 0x10000 : child += 0x10000;
      }
    }
    before %= 8;
  } else if (flags_ & kIndexed) {
    const size_t entry = level + 4 * (static_cast<size_t>(place.index) / 16);
    at = level + At(entry, 2);
    child = At(entry + 2, 2);
    before %= 16;
  }
  // Nodes differ in size, so those before the wanted one are decoded in turn. Their inner labels
  // are counted because their children come first on the next level; far labels have no child
  // there.
  for (Read(at, node); before > 0 && at < size_; before--) {
    child += static_cast<uint32_t>(node->inner);
    at += node->size;
    Read(at, node);
  }
  return static_cast<int>(child);
}

WordTrie::Place WordTrie::PlaceOf(uint32_t number) const {
  int level = 0;
  while (level + 1 < level_count_ && FirstNumber(level + 1) <= number) level++;
  // With levels that begin at 0, 1 and 3, number 1 is index 0 of level 1. The cap bounds the walk
  // in Locate.
  return {level, static_cast<int>(std::min<uint32_t>(number - std::min(FirstNumber(level), number), 0xFFFF))};
}

WordStatus WordTrie::Find(std::u16string_view text, Place* place) const {
  if (text.empty() || !level_count_) return kNotListed;
  Place now = place ? *place : Place();
  Node node;
  int child = Locate(now, &node);
  for (const char16_t code : text) {
    const uint8_t* const labels = node.label;
    // The character isn't narrowed to a byte, so U+0161 doesn't match the label 0x61.
    const auto found = static_cast<int>(std::find(labels, labels + node.labels, code) - labels);
    if (found == node.labels) return kNotListed;
    now = found < node.inner ? Place{now.level + 1, child + found} : PlaceOf(node.far[found - node.inner]);
    if (now.level >= level_count_) return kNotListed;
    child = Locate(now, &node);
  }
  if (place) *place = now;
  return node.type == 4 ? kWholeWord : node.type == 3 ? kWholeWordAndPrefix : kWordPrefix;
}

}  // namespace line_engine
