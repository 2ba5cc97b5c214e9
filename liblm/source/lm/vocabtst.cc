#include "lm/vocabtst.h"

#include "porting/bytes.h"

// A node is a 16-bit unit, 16 unused bits and the 32-bit number of nodes from here to the next sibling. Siblings stand
// in ascending order, a node's children right after it, and a child of unit 0 ends a word.

namespace kavrin::lm {
namespace {

constexpr size_t kNodeSize = 8;
constexpr size_t kOffsetsAt = 20;

}  // namespace

bool BasicVocabTst::Attach(const void* data, size_t size) {
  *this = BasicVocabTst();
  ByteReader reader(data, size);
  uint32_t offset = 0;
  uint32_t count = 0;
  if (!reader.Skip(kOffsetsAt) || !reader.ReadU32(&offset) || !reader.ReadU32(&count) || offset > size ||
      count > (size - offset) / kNodeSize) {
    KAVRIN_LOG(kError, "Damaged word tree.\n");
    return false;
  }
  if (count != 0) {
    nodes_ = static_cast<const uint8_t*>(data) + offset;
    size_ = count;
  }
  return true;
}

BasicVocabTst::Match BasicVocabTst::Find(std::u16string_view text) const {
  const auto unit_at = [this](uint32_t node) { return LoadLittleEndian<WideChar>(nodes_ + node * kNodeSize); };
  uint32_t node = 0;
  for (const WideChar unit : text) {
    // Without this, a zero inside the text would step over the end of a word to what stands behind it.
    if (unit == 0) return kAbsent;
    while (node < size_ && unit_at(node) < unit) {
      const auto jump = LoadLittleEndian<uint32_t>(nodes_ + node * kNodeSize + 4);
      // Beyond the nodes: no sibling (the file then has 0x7fffffff), or damage like a jump to itself.
      if (jump == 0 || jump >= size_ - node) return kAbsent;
      node += jump;
    }
    if (node >= size_ || unit_at(node) != unit) return kAbsent;
    ++node;
  }
  if (node >= size_) return kAbsent;
  if (unit_at(node) == 0) return kWord;
  return text.empty() ? kAbsent : kPrefix;
}

}  // namespace kavrin::lm
