// How a document is saved, loaded, copied and pasted.
#include <algorithm>
#include <climits>
#include <cstdlib>
#include <cstring>

#include "cursive/files.h"
#include "cursive/inkdata.h"

namespace cursive {
namespace {

// The caller frees the block.
bool HandOut(const CCVMemStream& s, int size, void** data) {
  if (data == nullptr) return false;
  void* block = std::malloc(size);
  if (block == nullptr) return false;
  *data = std::memcpy(block, s.data(), size);
  return true;
}

}  // namespace

bool CInkData::Write(uint32_t flags, FILE* file, void** data, int* size) const {
  const uint32_t form = flags & kForm;
  const bool memory = (flags & kMemory) != 0;
  if (memory && form == kRaw) {
    const int written = CopyRawInk(data);
    if (written != 0 && size != nullptr) *size = written;
    return written != 0;
  }
  // All of it is made before anything is written: the file may hold other data that must not suffer from a failure.
  CCVMemStream s;
  if (form == kCompressed) {
    // Pressures are stored only in files; in memory the flag has no effect.
    if (!WriteCompressedInk(content_, !memory && (flags & kPressures) != 0, s)) return false;
  } else if (form != kRaw || !WriteRawInk(content_.strokes, false, s)) {
    return false;
  }
  // A small write may stay in the buffer of the FILE, so a full disk can show up only when it is
  // flushed.
  if (!memory) return CCVFileStream(file).Write(s.data(), s.GetSize()) && std::fflush(file) == 0;
  if (!HandOut(s, s.GetSize(), data)) return false;
  if (size != nullptr) *size = s.GetSize();
  return true;
}

bool CInkData::Read(uint32_t flags, FILE* file, const void* data, int size, bool skipImages) {
  const bool memory = (flags & kMemory) != 0;
  CCVMemStream bytes(data, size);
  CCVFileStream inFile(file);
  CCVStream& s = memory ? static_cast<CCVStream&>(bytes) : inFile;
  switch (flags & kForm) {
    case kRaw: {
      ElementArray<CVStroke> strokes;
      if (!ReadRawInk(s, &strokes)) return false;
      // Raw ink is added to the document, not put in its place. The old history goes first; from
      // memory, Append then records the new strokes as a step, so that loading them can be undone.
      FreeUndo();
      Append(std::move(strokes), 0, 0, memory);
      return true;
    }
    case kCompressed:
      return ReadCompressed(s, memory && skipImages);
    default:
      return false;
  }
}

bool CInkData::ReadCompressed(CCVStream& s, bool skipImages) {
  InkContent loaded;
  const bool complete = ReadCompressedInk(s, skipImages, &loaded);
  // An incomplete load is dropped, unless the document has neither content nor history to lose;
  // then the part that was read stays, though the result is still false.
  if (complete || (content_.IsEmpty() && !CanUndo() && !CanRedo())) {
    content_ = std::move(loaded);
    FreeUndo();
  }
  return complete;
}

int CInkData::CopyRawInk(void** data) const {
  CCVMemStream s;
  return WriteRawInk(content_.strokes, true, s) && HandOut(s, s.GetSize(), data) ? s.GetSize() : 0;
}

bool CInkData::PasteRawInk(const void* data, int size, int x, int y) {
  CCVMemStream s(data, size);
  ElementArray<CVStroke> strokes;
  if (!ReadRawInk(s, &strokes)) return false;
  Append(std::move(strokes), x, y, true);
  return true;
}

// Puts the top left corner of the box around the strokes at (x, y). A stroke from (12, 22) with a
// pen of 1 has its box from (10, 20); for (100, 50) it moves by 90 and 30, to (102, 52). The
// position (0, 0) leaves the strokes where they are.
void CInkData::Append(ElementArray<CVStroke> strokes, int x, int y, bool recordUndo) {
  // As double, x - left can't overflow the way two ints could.
  double left = INT_MAX, top = INT_MAX;
  for (const auto& stroke : strokes) {
    RECT box;
    if (!CalcStrokeRect(stroke.get(), &box, true)) continue;
    left = std::min<double>(left, ToInt(box.left));
    top = std::min<double>(top, ToInt(box.top));
  }
  const bool stays = (x == 0 && y == 0) || (left == 0 && top == 0);
  auto step = std::make_unique<CUndoData>(kStrokesAdded);
  for (auto& stroke : strokes) {
    if (!stays) stroke->Move(static_cast<float>(x - left), static_cast<float>(y - top));
    step->strokes.push_back({stroke->number, 0, nullptr});
    content_.strokes.Add(std::move(stroke));
  }
  if (recordUndo) Record(std::move(step));
}

}  // namespace cursive
