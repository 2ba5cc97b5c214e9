/*
 * Turns the bytes of template blocks into ModelSets when they are first asked for and keeps them
 * until the source changes. GetCurModelInfo has ReadBlock fetch the bytes, ReadSet checks and
 * sizes the part for each number of strokes, and ReadModels spreads the points over the groups.
 * Throughout, false from ReadBlock and ReadSet means short memory, while damage only leaves a set
 * empty. The static `blocks` hold the results, and callers get pointers into them.
 */
#include "common/templateblock.h"

#include "common/efeature.h"
#include "porting/bytes.h"

// A block begins with an offset for each number of strokes. There stand the number of models and the models themselves:
// a serial number, code and info (in narrow blocks of a byte each), and for each stroke its size in bytes, the shapes
// it may have, and the points. All numbers are little-endian.
namespace umber {
namespace {

constexpr uint16_t kStrokeSize = sizeof(tagENGFEATURE::ucPoints);

// kMissing records that the source gave no bytes, so it isn't asked again at each call.
struct Block {
  enum { kUnread, kMissing, kRead } state = kUnread;
  ModelSet sets[kMaxCharacterStrokes];  // by number of strokes, less 1
};

TemplateSource template_source = nullptr;
uint32_t source_count = 0;
Block blocks[kHebrewTemplate + 1];

using Kind = ModelSet::Kind;

bool ReadKind(bool narrow, kavrin::ByteReader* reader, Kind* kind) {
  uint16_t code = 0;
  if (!narrow) {
    if (!reader->ReadU16(&code) || !reader->ReadU16(&kind->info)) return false;
    kind->code = code;
    return true;
  }
  uint8_t bytes[2];
  if (!reader->ReadU8(&bytes[0]) || !reader->ReadU8(&bytes[1])) return false;
  *kind = {bytes[0], bytes[1]};
  return true;
}

// Reads the models of one number of strokes. False when they are damaged.
bool ReadModels(kavrin::ByteReader reader, tagTemplate id, int strokes, kavrin::MutableArray<Kind>* kinds,
                ModelSet* set) {
  for (uint32_t i = 0; i < kinds->size(); ++i) {
    if (!reader.Skip(sizeof(uint16_t)) || !ReadKind(IsNarrow(id), &reader, &(*kinds)[i])) return false;
    // All strokes of a model are gathered first, because SettleOrder works on the whole model
    // before its strokes are given their places in the groups.
    tagENGFEATURE model[kMaxCharacterStrokes];
    for (int stroke = 0; stroke < strokes; ++stroke) {
      uint16_t size;
      std::span<const std::byte> points;
      if (!reader.ReadU16(&size) || size != kStrokeSize || !reader.Skip(sizeof(uint16_t)) ||
          !reader.ReadSpan(size, &points)) {
        return false;
      }
      std::memcpy(model[stroke].ucPoints, points.data(), size);
    }
    SettleOrder(id, model, strokes);
    for (int stroke = 0; stroke < strokes; ++stroke) {
      // Model 40 of a set with 3 strokes goes to groups 3 to 5, one for each stroke, and there to
      // column 8.
      ModelGroup& group = set->groups[i / ModelGroup::kModels * strokes + stroke];
      for (int k = 0; k < kStrokeSize; ++k) {
        const tagKAVPOINTB& p = model[stroke].ucPoints[k / 2];
        const uint8_t coordinate = k % 2 == 0 ? p.x : p.y;
        group.rows[k][i % ModelGroup::kModels] = coordinate;
        set->largest = std::max(set->largest, coordinate);
      }
    }
  }
  return true;
}

// False when memory is short.
bool ReadSet(std::span<const std::byte> block, tagTemplate id, int strokes, ModelSet* set) {
  kavrin::ByteReader reader(block);
  uint32_t offset;
  uint16_t count;
  // The offset for 3 strokes stands at byte 8. The count is held against the bytes that are left
  // before memory is taken for it: each model needs at least its points, so a damaged count can't
  // ask for far more than the block could hold.
  if (!reader.Seek(sizeof(offset) * (strokes - 1)) || !reader.ReadU32(&offset) || !reader.Seek(offset) ||
      !reader.ReadU16(&count) || reader.left() / (kStrokeSize * strokes) < count) {
    return true;
  }
  // Rounds up to whole groups: 33 models of 2 strokes need 4, the last two holding one model each.
  const size_t groups = (count + ModelGroup::kModels - 1) / ModelGroup::kModels * static_cast<size_t>(strokes);
  kavrin::MutableArray<Kind> kinds;  // of each model
  if (!kinds.Resize(count) || !set->groups.Reserve(groups) || !set->groups.Resize(groups)) return false;
  if (!ReadModels(reader, id, strokes, &kinds, set)) {
    *set = ModelSet();
    return true;
  }

  // Sorting and dropping repeats gives each kind one index, which the binary search then finds for
  // each model. Kinds B, A, B become the list A, B and the models 1, 0, 1. Memory for the models
  // is reserved here, so adding them below doesn't need more.
  if (!set->kinds.Assign(kinds) || !set->models.Reserve(count)) return false;
  std::sort(set->kinds.begin(), set->kinds.end());
  set->kinds.Erase(std::unique(set->kinds.begin(), set->kinds.end()), set->kinds.end());
  for (const Kind& kind : kinds) {
    const Kind* found = std::lower_bound(set->kinds.begin(), set->kinds.end(), kind);
    set->models.PushBack(static_cast<uint16_t>(found - set->kinds.begin()));
  }
  return true;
}

bool ReadBlock(tagTemplate id, Block* block) {
  const std::span<const std::byte> bytes = template_source(id);
  if (bytes.empty()) {
    block->state = Block::kMissing;
    return true;
  }
  for (int strokes = 1; strokes <= kMaxCharacterStrokes; ++strokes) {
    if (!ReadSet(bytes, id, strokes, &block->sets[strokes - 1])) return false;
  }
  block->state = Block::kRead;
  return true;
}

}  // namespace

void SetTemplateSource(TemplateSource source) {
  template_source = source;
  ++source_count;
  // Empties the sets in place, so a pointer from GetCurModelInfo shouldn't be used across this
  // call.
  for (Block& block : blocks) block = Block();
}

uint32_t CountTemplateSources() { return source_count; }

const ModelSet* GetCurModelInfo(tagTemplate id, int strokes) {
  if (template_source == nullptr || id < 0 || id > kHebrewTemplate) return nullptr;
  if (strokes < 1 || strokes > kMaxCharacterStrokes) return nullptr;
  Block& block = blocks[id];
  // A block that ran short of memory halfway goes back to unread, so no partial sets remain and
  // the next call tries again.
  if (block.state == Block::kUnread && !ReadBlock(id, &block)) block = Block();
  return block.state == Block::kRead ? &block.sets[strokes - 1] : nullptr;
}

void ForgetMissingBlocks() {
  for (Block& block : blocks) {
    if (block.state == Block::kMissing) block.state = Block::kUnread;
  }
}

}  // namespace umber
