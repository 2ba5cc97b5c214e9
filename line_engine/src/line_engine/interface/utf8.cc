/*
 * Writes 16-bit codes as UTF-8, string behind string, each closed by a zero byte, with one more
 * zero after the last. The three converters differ in how they find the strings and pass the codes
 * through Writer. With a null output they walk the same way but return the bytes needed.
 */
#include "line_engine/utf8.h"

namespace line_engine {

namespace {

// Writes strings one behind the other, or only counts their bytes.
class Writer {
 public:
  explicit Writer(char* out) : out_(out) {}

  void Write(uint32_t code) {
    if (!code) {
      if (out_) out_[size_] = 0;
      size_++;
    } else {
      size_ += EncodeUtf8(code, out_ ? out_ + size_ : nullptr);
    }
  }
  // The answer for so many strings.
  int32_t Finish(int32_t count) {
    // Rejected counts come here too, so the output then holds a single zero and the answer is 0,
    // or 1 when counting.
    Write(0);
    return out_ ? count : size_;
  }

 private:
  char* out_;
  int32_t size_ = 0;
};

bool IsCount(int32_t count) { return count >= 1 && count <= 10; }

}  // namespace

int32_t EncodeUtf8(uint32_t code, char* out) {
  if (code >> 31) return 0;
  if (code < 0x80) {
    if (out) *out = static_cast<char>(code);
    return 1;
  }
  // Each byte behind the first has six bits, and the first loses one for each.
  int32_t size = 2;
  while (size < 6 && code >> (5 * size + 1)) size++;
  if (out) {
    for (int32_t i = size - 1; i > 0; i--, code >>= 6) out[i] = static_cast<char>(0x80 | (code & 0x3F));
    // 0xE9 takes two bytes: the last is 0xA9, 3 is left of the code, and the shifted marker 0xC0
    // makes it 0xC3.
    out[0] = static_cast<char>(0xFF00 >> size | code);
  }
  return size;
}

int32_t DecodeUtf8(const char* in, uint32_t* code) {
  const auto lead = static_cast<uint8_t>(*in);
  if (lead < 0x80) {
    *code = lead;
    return 1;
  }
  if (lead < 0xC0 || lead > 0xFD) return 0;
  int32_t size = 2;
  while (lead & 0x80 >> size) size++;
  uint32_t value = lead & (0x7F >> size);
  for (int32_t i = 1; i < size; i++) {
    const auto next = static_cast<uint8_t>(in[i]);
    // A closing zero fails this as well, so text cut short is not read past its end.
    if ((next & 0xC0) != 0x80) return 0;
    value = value << 6 | (next & 0x3F);
  }
  *code = value;
  return size;
}

int32_t CandidatesToUtf8(const uint16_t* candidates, int32_t count, char* out) {
  Writer writer(out);
  if (!IsCount(count)) return writer.Finish(0);
  for (int32_t i = 0; i < count; i++) {
    // A candidate takes two entries, of which the first is written.
    writer.Write(candidates[2 * i]);
    writer.Write(0);
  }
  return writer.Finish(count);
}

int32_t TextsToUtf8(const uint16_t* texts, int32_t count, char* out) {
  Writer writer(out);
  if (!IsCount(count)) return writer.Finish(0);
  for (int32_t i = 0; i < count; texts++) {
    writer.Write(*texts);
    i += !*texts;
  }
  return writer.Finish(count);
}

int32_t BlockToUtf8(const uint16_t* block, int32_t count, char* out) {
  Writer writer(out);
  int32_t written = 0;
  for (; written < count && *block && *block != 0xFFFF; written++) {
    do writer.Write(*block);
    while (*block++);
  }
  return writer.Finish(written);
}

}  // namespace line_engine
