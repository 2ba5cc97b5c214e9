/*
 * Holds the texts and images of a document and moves them to and from streams. One template for
 * each kind lists the fields in file order, and both Write and Read go through it, so the two
 * can't drift apart. The bytes of an image belong to an ImageBytes, which enters its block in a
 * table shared by the whole process under a mutex. The table tells a block that already has an
 * owner from a new one: the first is copied, the second taken over.
 */
#include "cursive/objects.h"

#include <cstdlib>
#include <cstring>
#include <mutex>
#include <new>
#include <unordered_map>

#include "cursive/stream.h"

namespace cursive {
namespace {

// The fields of a font in the order of the file.
template <typename Font, typename Field>
bool EachField(Font& font, Field field) {
  // The order of these loops is the file format; moving a field makes existing files unreadable.
  // The first field that fails ends the work.
  for (auto* number : {&font.height, &font.width, &font.escapement, &font.orientation, &font.weight}) {
    if (!field(*number)) return false;
  }
  for (auto* byte : {&font.italic, &font.underline, &font.strikeout, &font.charSet, &font.outPrecision,
                     &font.clipPrecision, &font.quality, &font.pitchAndFamily}) {
    if (!field(*byte)) return false;
  }
  for (auto& unit : font.faceName) {
    if (!field(unit)) return false;
  }
  return true;
}

// Text is const for writing and not for reading. The operands of && run from left to right, which
// fixes the order in the file.
template <typename Text, typename Field>
bool EachTextField(Text& text, Field field) {
  return field(text.x) && field(text.y) && field(text.height) && field(text.width) && field(text.valueC) &&
         field(text.colour) && field(text.spare[0]) && field(text.spare[1]) && field(text.word) && field(text.valueA) &&
         EachField(text.font, field) && field(text.valueD) && field(text.valueB);
}

// The size is passed separately because Read learns it before there are any bytes to hold it.
template <typename Image, typename Size, typename Field>
bool EachImageField(Image& image, Size& size, Field field) {
  for (auto& corner : image.corners) {
    if (!field(corner.x) || !field(corner.y)) return false;
  }
  return field(image.height) && field(image.width) && field(size) && field(image.zOrder) && field(image.hostValue);
}

struct ImageBlocks {
  std::mutex mutex;
  std::unordered_map<const void*, uint32_t> sizes;
};

// Never destroyed: images may outlive this file's statics.
ImageBlocks& OwnedBlocks() {
  static auto* blocks = new ImageBlocks;
  return *blocks;
}

// Uses malloc because ImageBytes releases its blocks with free.
void* CopyBlock(const void* data, uint32_t size) {
  void* copy = std::malloc(size);
  if (copy == nullptr) throw std::bad_alloc();
  return std::memcpy(copy, data, size);
}

// A missing path, a file that can't be read in full and an empty file all give empty bytes.
ImageBytes ReadFile(const char* path) {
  FILE* file = path == nullptr ? nullptr : std::fopen(path, "rb");
  if (file == nullptr) return {};
  CCVFileStream stream(file);
  std::vector<uint8_t> bytes;
  const bool complete = stream.ReadBytes(stream.GetSize(), &bytes);
  std::fclose(file);
  if (!complete || bytes.empty()) return {};
  return {CopyBlock(bytes.data(), bytes.size()), static_cast<uint32_t>(bytes.size())};
}

}  // namespace

CTextObject::CTextObject(int x, int y, int width, int height, const tagLOGFONTW* font, const char16_t* text) {
  SetFrame(x, y, width, height);
  if (font != nullptr) this->font = *font;
  if (text != nullptr) this->text = text;
}

RECT CTextObject::GetRect() const {
  // Adding in float keeps x + width from overflowing an int.
  const float left = x, top = y;
  return {left, top, left + width, top + height};
}

void CTextObject::SetFrame(int x, int y, int width, int height) {
  this->x = x;
  this->y = y;
  this->width = width;
  this->height = height;
}

bool CTextObject::Write(CCVStream& s) const {
  // Counts UTF-16 units without the closing zero, though that is written too: "ab" gives a size of
  // 2 followed by 6 bytes.
  const auto size = static_cast<int32_t>(text.size());
  return HasContent() && EachTextField(*this, [&](auto value) { return s.Put(value); }) && s.Put(size) &&
         s.Write(text.c_str(), (size + 1) * sizeof(char16_t));
}

bool CTextObject::Read(CCVStream& s) {
  int32_t size;
  std::vector<uint8_t> bytes;
  // The limit keeps the byte count small enough: the largest size let through, 1073741822, makes
  // 2147483646 bytes. After a failure the object may be partly overwritten.
  if (!EachTextField(*this, [&](auto& value) { return s.Get(&value); }) || !s.Get(&size) || size < 0 ||
      size >= INT32_MAX / 2 || !s.ReadBytes((uint32_t{1} + size) * sizeof(char16_t), &bytes)) {
    return false;
  }
  // A name from a file may fill the whole array, so its end is set here.
  font.faceName[std::size(font.faceName) - 1] = 0;
  text.resize(size);
  if (size != 0) std::memcpy(text.data(), bytes.data(), size * sizeof(char16_t));
  return true;
}

// The empty constructor makes sure that the block is freed, whatever fails here.
ImageBytes::ImageBytes(void* block, uint32_t size) : ImageBytes() {
  if (block == nullptr || size == 0) return;
  ImageBlocks& blocks = OwnedBlocks();
  std::lock_guard lock(blocks.mutex);
  // A block that has an owner would be freed twice if it were taken over, so it is copied, and no
  // more of it than the table knows: asking for 12 bytes of a block of 9 copies 9.
  if (const auto owned = blocks.sizes.find(block); owned != blocks.sizes.end()) {
    size = std::min(size, owned->second);
    block = CopyBlock(block, size);
  }
  // Set before the table is touched: if the insertion throws, the destructor finds the block here
  // and frees it.
  data_ = static_cast<uint8_t*>(block);
  size_ = size;
  blocks.sizes[block] = size;
}

// The other's block is in the table, so this makes a separate copy.
ImageBytes::ImageBytes(const ImageBytes& other) : ImageBytes(other.data_, other.size_) {}

ImageBytes::~ImageBytes() {
  if (data_ == nullptr) return;
  {
    ImageBlocks& blocks = OwnedBlocks();
    std::lock_guard lock(blocks.mutex);
    // The entry must go before the block is freed. Otherwise another thread could get the same
    // address from malloc and enter it, only to have its entry erased here.
    blocks.sizes.erase(data_);
  }
  std::free(data_);
}

CImageObject::CImageObject(int x, int y, int width, int height, ImageBytes bytes, void* userData)
    : bytes(std::move(bytes)), userData(userData) {
  if (!HasContent()) return;
  // Summed as double, since x + width may exceed an int. The corners run around the frame from (x,
  // y): next to it, opposite, and below it.
  const auto right = ToInt(double{1} * x + width), bottom = ToInt(double{1} * y + height);
  corners[1] = {right, y};
  corners[2] = {right, bottom};
  corners[3] = {x, bottom};
  SetFrame(x, y, width, height);
}

CImageObject::CImageObject(int x, int y, const char* path, int width, int height)
    : CImageObject(x, y, width, height, ReadFile(path), nullptr) {}

CImageObject::CImageObject(const CImageObject& source)
    : ImageBlock(source), bytes(source.bytes), userData(source.HasContent() ? source.userData : nullptr) {}

RECT CImageObject::GetRect() const {
  return {static_cast<float>(corners[0].x), static_cast<float>(corners[0].y), static_cast<float>(corners[2].x),
          static_cast<float>(corners[2].y)};
}

// Moves only the first corner; GetRect takes its right and bottom from corners[2], which stays as
// it is.
void CImageObject::SetFrame(int x, int y, int width, int height) {
  corners[0] = {x, y};
  this->width = width;
  this->height = height;
}

bool CImageObject::Write(CCVStream& s) const {
  const uint32_t size = bytes.size();
  return HasContent() && EachImageField(*this, size, [&](auto value) { return s.Put(value); }) &&
         s.Write(bytes.data(), size);
}

bool CImageObject::Read(CCVStream& s) {
  uint32_t size;
  std::vector<uint8_t> content;
  if (!EachImageField(*this, size, [&](auto& value) { return s.Get(&value); }) || size == 0 ||
      !s.ReadBytes(size, &content)) {
    return false;
  }
  // The vector can't give up its buffer to be released with free, so the content is copied to a
  // block that can.
  bytes = ImageBytes(CopyBlock(content.data(), size), size);
  return true;
}

}  // namespace cursive
