/*
 * Reads and writes sets of samples as a compact binary file: a 32-bit count, then blocks of text,
 * stroke ends and points in 16-bit numbers. Writing checks the whole set, builds the file in
 * memory and only then opens the target. Reading loads the file at once and parses blocks in
 * sequence, since their sizes vary. ReadBlock must take the fields in the order in which
 * AppendBlock puts them. Marks that don't end a stroke and z values aren't stored.
 */
#include "ink/vnkio.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <memory>

#include "porting/bytes.h"
#include "porting/files.h"

namespace kavrin::ink {

namespace {

using hwr::Point;
using hwr::Trace;
using File = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

constexpr uint16_t kLongText = u' ';  // a length and the text follow
constexpr size_t kLimit = INT16_MAX;

void AppendBlock(const InkBlock& block, ByteWriter& out) {
  const auto& text = block.text;
  // A single space takes the long form, as its own code announces that form.
  if (text.size() == 1 && text[0] != kLongText) {
    out.U16(text[0]);
  } else if (text.empty()) {
    out.U16(0);
  } else {
    out.U16(kLongText);
    out.U16(static_cast<uint16_t>(text.size()));
    out.Write(text.data(), text.size() * sizeof(WideChar));
  }
  uint16_t strokes = 0;
  uint16_t points = 0;
  for (const Point& point : block.trace) {
    strokes += Trace::EndsWriting(point) ? 1 : 0;
    points += Trace::IsMark(point) ? 0 : 1;
  }
  out.U16(strokes);
  out.U16(points);
  out.U16(0);  // attribute
  // Where the strokes end, counted in points.
  out.U16(0);
  // Three points, an end, two points and an end give 0, 3, 5. Points behind the last end are
  // stored but lie in no stroke, so reading drops them.
  uint16_t index = 0;
  for (const Point& point : block.trace) {
    if (Trace::EndsWriting(point)) out.U16(index);
    index += Trace::IsMark(point) ? 0 : 1;
  }
  for (const Point& point : block.trace) {
    if (Trace::IsMark(point)) continue;
    out.U16(static_cast<uint16_t>(point.x));
    out.U16(static_cast<uint16_t>(point.y));
  }
}

// Keeps the counts in AppendBlock from wrapping and within what ReadCount accepts.
bool Fits(const InkBlock& block) {
  const size_t marks = std::count_if(block.trace.begin(), block.trace.end(), Trace::IsMark);
  return block.text.size() <= kLimit && marks <= kLimit && block.trace.size() - marks <= kLimit;
}

bool ReadCount(ByteReader& in, uint16_t* count) { return in.ReadU16(count) && *count <= kLimit; }

// False at the end of the data and for counts or stroke ends that can't be.
bool ReadBlock(ByteReader& in, InkBlock* block) {
  uint16_t code;
  if (!in.ReadU16(&code)) return false;
  uint16_t length = 0;
  if (code == kLongText && !ReadCount(in, &length)) return false;
  if (length == 0) {
    // The long form with length zero thus gives a space.
    if (code != 0) block->text += static_cast<WideChar>(code);
  } else {
    std::span<const std::byte> text;
    if (!in.ReadSpan(size_t{length} * sizeof(WideChar), &text) || !block->text.Resize(length)) return false;
    std::memcpy(block->text.data(), text.data(), text.size());
    // Ends the text at the first zero character; without one, find gives npos and the whole text
    // stays.
    block->text.Resize(block->text.view().substr(0, block->text.view().find(u'\0')).size());
  }

  uint16_t strokes;
  uint16_t points;
  uint16_t attribute;
  std::span<const std::byte> ends;
  std::span<const std::byte> table;
  // The spans are taken before memory is reserved, so counts larger than the data are refused
  // first. The reserve covers the loop below: stroke ends can't go back, so no point is added
  // twice, and a stroke adds at most one mark.
  if (!ReadCount(in, &strokes) || !ReadCount(in, &points) || !in.ReadU16(&attribute) ||
      !in.ReadSpan((size_t{strokes} + 1) * sizeof(uint16_t), &ends) ||
      !in.ReadSpan(size_t{points} * 2 * sizeof(int16_t), &table) || !block->trace.Reserve(size_t{strokes} + points)) {
    return false;
  }
  block->attrib = attribute > kLimit ? 2 : 0;
  uint16_t begin = LoadLittleEndian<uint16_t>(ends.data());
  // ReadCount holds strokes at 32767 or below; with 65535, k would wrap and the loop would not
  // end.
  for (uint16_t k = 1; k <= strokes; ++k) {
    const uint16_t end = LoadLittleEndian<uint16_t>(ends.data() + k * sizeof(uint16_t));
    if (end < begin || end > points) return false;
    for (uint16_t i = begin; i < end; ++i) {
      const std::byte* point = table.data() + i * 2 * sizeof(int16_t);
      block->trace.PushBack({LoadLittleEndian<int16_t>(point), LoadLittleEndian<int16_t>(point + sizeof(int16_t)), 0});
    }
    // A stroke without points leaves no mark.
    if (end > begin) block->trace.PushBack(Trace::Mark(Trace::kEndStroke));
    begin = end;
  }
  return true;
}

Result ReportShortWrite() {
  std::printf("Error No: %d\n", errno);
  return KAVRIN_FAIL(kFailed);
}

constexpr Result kNoFile{6};

}  // namespace

Result VnkIO::Read(const String& path, InkSet& set, uint32_t first, uint32_t count) {
  set.Clear();
  MutableArray<std::byte> bytes;
  if (!ReadFile(path.CStr(), &bytes)) {
    KAVRIN_LOG(kError, "Error No: %d\n", errno);
    return KAVRIN_FAIL(kNoFile);
  }
  ByteReader in(bytes.data(), bytes.size());
  uint32_t blocks;
  if (!in.ReadU32(&blocks)) {
    KAVRIN_LOG(kError, "Error No: %d\n", errno);
    return KAVRIN_FAIL(kFailed);
  }
  // Added in 64 bits: 3 + UINT32_MAX would wrap to 2 in 32 bits.
  const uint64_t end = std::min<uint64_t>(blocks, uint64_t{first} + count);
  for (uint64_t i = 0; i < end; ++i) {
    InkBlock block;
    // A block that can't be read ends the loop; the blocks before it are kept and the result is
    // still success.
    if (!ReadBlock(in, &block)) break;
    if (i < first) continue;
    set.PushBack(std::move(block));
  }
  return kSuccess;
}

Result VnkIO::Write(const String& path, const InkSet& set) {
  if (set.empty()) return kFailed;
  if (!std::all_of(set.begin(), set.end(), Fits)) return KAVRIN_FAIL(kOutOfRange);
  MutableArray<std::byte> bytes;
  ByteWriter out(&bytes);
  out.U32(set.size());
  for (const InkBlock& block : set) AppendBlock(block, out);
  if (!out.ok()) return KAVRIN_FAIL(kOutOfMemory);

  File file(std::fopen(path.CStr(), "wb"), std::fclose);
  if (file == nullptr) {
    KAVRIN_LOG(kError, "Error No: %d -> %s\n", errno, path.CStr());
    return KAVRIN_FAIL(kNoFile);
  }
  // The report reads errno before the destructor of file closes the stream, which could change it.
  if (std::fwrite(bytes.data(), 1, bytes.size(), file.get()) != bytes.size()) return ReportShortWrite();
  // The last bytes may only now meet a full disk.
  if (std::fclose(file.release()) != 0) return ReportShortWrite();
  KAVRIN_LOG(kDebug, "created file : %s\n", path.CStr());
  return kSuccess;
}

Result VnkIO::Append(const String&, const InkSet&) { return KAVRIN_FAIL(kNotSupported); }

// Takes the count from the header without looking at the blocks, and gives 0 on failure.
int32_t VnkIO::GetSize(const String& path) {
  const File file(std::fopen(path.CStr(), "rb"), std::fclose);
  uint32_t blocks = 0;
  if (file == nullptr || std::fread(&blocks, sizeof(blocks), 1, file.get()) != 1) {
    KAVRIN_LOG(kError, "Error No: %d\n", errno);
    return 0;
  }
  return static_cast<int32_t>(blocks);
}

}  // namespace kavrin::ink
