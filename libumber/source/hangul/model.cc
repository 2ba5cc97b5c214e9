/*
 * Turns a block of letter records into the arrays in hangul._udModels. Each record is read and
 * checked, equal shapes are stored once, and the models are sorted so that each class is one run
 * in the list. MODEL_LoadModel builds all this in a local object and moves it into the global
 * state only when everything succeeded, so a refused block leaves nothing behind.
 */
#include <algorithm>
#include <numeric>
#include <string_view>

#include "common/calls.h"
#include "hangul/match.h"
#include "hangul/preprocess.h"
#include "porting/bytes.h"

// The block is checked once, here. Its records are then put into arrays, by class.
namespace umber {
namespace {

constexpr size_t kUnusedBeforeCode = 2;
constexpr size_t kUnusedAfterCode = 11;

// shape is a view into the image, not a copy, so the image must stay in place until ReadModels is
// done.
struct Record {
  uint16_t jaso_class, strokes, points, attr, code;
  std::span<const std::byte> shape;  // stroke starts and points

  // The order follows the bytes: strokes and points must be known before the shape's length is.
  // Two strokes with five points take 3 + 2 * 5 = 13 bytes.
  bool Read(kavrin::ByteReader* reader) {
    return reader->ReadU16(&jaso_class) && reader->ReadU16(&strokes) && reader->ReadU16(&points) &&
           reader->ReadU16(&attr) && reader->Skip(kUnusedBeforeCode) && reader->ReadU16(&code) &&
           reader->Skip(kUnusedAfterCode) && reader->ReadSpan(strokes + 1 + 2 * points, &shape) && IsValid();
  }
  int start(int stroke) const { return std::to_integer<int>(shape[stroke]); }
  std::string_view bytes() const { return {reinterpret_cast<const char*>(shape.data()), shape.size()}; }

 private:
  bool IsValid() const {
    // The range is tested first, so MATCH_GetStrokeNumber is asked only about classes that exist.
    if (jaso_class >= kJasoClasses || strokes != MATCH_GetStrokeNumber(jaso_class)) return false;
    // Consonant codes may use only bits 10 to 14, vowel codes only bits 5 to 9.
    const uint16_t field = jaso_class < VowelClass(1, 0) ? 31 << 10 : 31 << 5;
    // A start is one byte, so its equality with points also keeps points at 255 or less, the size
    // of the buffer in AppendShape.
    if (code == 0 || (code & ~field) != 0 || start(0) != 0 || start(strokes) != points) return false;
    for (int k = 0; k < strokes; ++k) {
      // Starts rise strictly, so no stroke is empty.
      if (start(k) >= start(k + 1)) return false;
    }
    return true;
  }
};

// Two paths for a letter, with as many points each: one for each stroke, and one through all of them.
bool AppendShape(const Record& record, JasoModels* models, tagJASOMODEL* model) {
  // Offsets rather than pointers, because they stay right when the arrays grow.
  model->udStarts = models->starts.size();
  model->udPoints = models->points.size();
  const size_t count = record.points;
  if (!models->starts.Resize(model->udStarts + record.strokes + 1) ||
      !models->points.Resize(model->udPoints + 2 * count)) {
    return false;
  }
  tagKAVPOINTB points[255];
  for (size_t i = 0; i < count; ++i) {
    const std::byte* p = &record.shape[record.strokes + 1 + 2 * i];
    points[i] = {std::to_integer<uint8_t>(p[0]), std::to_integer<uint8_t>(p[1])};
  }
  // Five points take ten places: 0 to 4 for the separate strokes, 5 to 9 for the path through all.
  // The pointers are taken after both arrays have their new size.
  PathPoint* const strokes = &models->points[model->udPoints];
  PathPoint* const whole = strokes + count;
  MakePath(points, 0, record.points, whole);
  for (int k = 0; k < record.strokes; ++k) {
    MakePath(points, record.start(k), record.start(k + 1), strokes + record.start(k));
    // Marks where strokes begin in the joint path. It must follow the MakePath call that fills
    // whole.
    whole[record.start(k)].is_start = -1;
  }
  for (int k = 0; k <= record.strokes; ++k) {
    models->starts[model->udStarts + k] = static_cast<uint16_t>(record.start(k));
  }
  return true;
}

bool ReadModels(const uint8_t* image, uint32_t size, JasoModels* models) {
  kavrin::ByteReader reader(image, size);
  uint32_t length;
  // The length doesn't count its own four bytes. Bytes after it are ignored, and a length of 0
  // gives an empty but valid set.
  if (!reader.ReadU32(&length) || length > reader.left()) return false;
  reader = kavrin::ByteReader(image + sizeof(length), length);
  kavrin::MutableArray<Record> records;
  for (uint32_t count = 0; reader.left() > 0; ++count) {
    if (!records.Resize(count + 1) || !records.back().Read(&reader)) return false;
  }

  // Equal shapes get the same points.
  const uint32_t count = records.size();
  kavrin::MutableArray<uint32_t> order;
  if (!order.Resize(count) || !models->models.Resize(count)) return false;
  std::iota(order.begin(), order.end(), 0);
  // The stroke count is part of the key because bytes alone are ambiguous: 2 strokes with 5 points
  // and 4 strokes with 4 points both take 13.
  const auto shape = [&records](uint32_t i) { return std::pair(records[i].strokes, records[i].bytes()); };
  std::sort(order.begin(), order.end(), [&](uint32_t a, uint32_t b) { return shape(a) < shape(b); });
  size_t points = 0;
  size_t starts = 0;
  for (const Record& record : records) {
    points += 2 * record.points;
    starts += record.strokes + 1;
  }
  // An upper bound, as if no shape were shared.
  if (!models->points.Reserve(points) || !models->starts.Reserve(starts)) return false;
  for (uint32_t i = 0; i < count; ++i) {
    const Record& record = records[order[i]];
    tagJASOMODEL& model = models->models[order[i]];
    if (i > 0 && shape(order[i]) == shape(order[i - 1])) {
      // Copies the offsets of the neighbour in sorted order, which is already filled in. The
      // fields that differ by record are set below.
      model = models->models[order[i - 1]];
    } else if (!AppendShape(record, models, &model)) {
      return false;
    }
    model.unClass = record.jaso_class;
    model.unCode = record.code;
    model.unAttr = record.attr;
    model.ucStrokes = static_cast<uint8_t>(record.strokes);
    model.unPoints = record.points;
  }

  const auto key = [](const tagJASOMODEL& m) { return std::pair(m.unClass, m.unCode); };
  std::stable_sort(models->models.begin(), models->models.end(),
                   [&](const auto& a, const auto& b) { return key(a) < key(b); });
  uint32_t largest = 0;
  uint32_t next = 0;
  // Runs one past the last class, so class c always covers classes[c] up to classes[c + 1], and
  // the last entry is the number of models. A class without models has equal bounds.
  for (int c = 0; c <= kJasoClasses; ++c) {
    const uint32_t first = next;
    models->classes[c] = first;
    while (next < count && models->models[next].unClass == c) ++next;
    largest = std::max(largest, next - first);
  }
  return models->work.Resize(largest) && models->order.Resize(largest);
}

}  // namespace

bool MODEL_LoadModel(const uint8_t* image, uint32_t size) {
  // While models are loaded, a new image isn't even looked at; MODEL_FreeModel must come first.
  if (hangul.isModelLoaded) return true;
  if (image == nullptr) return false;
  JasoModels models{};
  if (!ReadModels(image, size, &models)) return false;
  hangul._udModels = std::move(models);
  hangul.isModelLoaded = true;
  return true;
}

void MODEL_FreeModel() {
  hangul._udModels = {};
  hangul.isModelLoaded = false;
}

}  // namespace umber
