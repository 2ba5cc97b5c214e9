#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "cursive/stroke.h"

namespace cursive {

class CCVStream;

// A font as hosts describe it.
struct tagLOGFONTW {
  int32_t height, width, escapement, orientation, weight;
  uint8_t italic, underline, strikeout, charSet, outPrecision, clipPrecision, quality, pitchAndFamily;
  char16_t faceName[32];  // with its end

  bool operator==(const tagLOGFONTW&) const = default;
};

// What a file keeps of a text box, but for the text. The values a to d and `word` are the host's; the engine keeps
// them.
struct TextBlock {
  int32_t x = 0;
  int32_t y = 0;
  int32_t height = 0;
  int32_t width = 0;
  int32_t valueC = -1;
  uint32_t colour = 0;
  uint32_t spare[2] = {};
  int32_t word = 1;
  uint32_t valueA = 0;
  tagLOGFONTW font = {};
  uint32_t valueD = 0;
  uint32_t valueB = 0;

  bool operator==(const TextBlock&) const = default;
};

struct CTextObject : TextBlock {
  CTextObject() = default;
  // Font and text may be null.
  CTextObject(int x, int y, int width, int height, const tagLOGFONTW* font, const char16_t* text);
  // A copy has no user data.
  CTextObject(const CTextObject& source) : TextBlock(source), text(source.text) {}

  RECT GetRect() const;
  void SetFrame(int x, int y, int width, int height);
  bool HasContent() const { return !text.empty(); }
  // False without content.
  [[nodiscard]] bool Write(CCVStream& s) const;
  [[nodiscard]] bool Read(CCVStream& s);

  LifeNumber number;
  std::u16string text;
  void* userData = nullptr;
  int32_t hitTestIndex = -1;
};

// The bytes of an image, in a block from malloc. It knows all blocks that belong to images, so that a host may hand
// back what it read from one: nothing gets a second owner.
class ImageBytes {
 public:
  ImageBytes() = default;
  // Takes the block over, or copies it if it belongs to an image already.
  ImageBytes(void* block, uint32_t size);
  ImageBytes(const ImageBytes& other);
  ImageBytes(ImageBytes&& other) noexcept { swap(other); }
  ImageBytes& operator=(ImageBytes other) noexcept {
    swap(other);
    return *this;
  }
  ~ImageBytes();

  uint8_t* data() const { return data_; }
  uint32_t size() const { return size_; }
  void Shrink(uint32_t size) { size_ = std::min(size, size_); }

 private:
  void swap(ImageBytes& other) noexcept {
    std::swap(data_, other.data_);
    std::swap(size_, other.size_);
  }

  uint8_t* data_ = nullptr;
  uint32_t size_ = 0;
};

// What a file keeps of an image, but for its size and bytes.
struct ImageBlock {
  POINT corners[4] = {};  // clockwise from the top left
  int32_t height = 0;
  int32_t width = 0;
  int32_t zOrder = 0;  // among the strokes
  double hostValue = 0;
};

struct CImageObject : ImageBlock {
  CImageObject() = default;
  // Without bytes the image stays empty and has no frame.
  CImageObject(int x, int y, int width, int height, ImageBytes bytes, void* userData);
  CImageObject(int x, int y, const char* path, int width, int height);
  CImageObject(const CImageObject& source);

  RECT GetRect() const;
  // Moves the first corner only.
  void SetFrame(int x, int y, int width, int height);
  bool HasContent() const { return bytes.size() != 0; }
  // False without content.
  [[nodiscard]] bool Write(CCVStream& s) const;
  [[nodiscard]] bool Read(CCVStream& s);

  LifeNumber number;
  ImageBytes bytes;
  void* userData = nullptr;
  int32_t hitTestIndex = -1;
};

}  // namespace cursive
