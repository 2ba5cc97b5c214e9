/*
 * Turns ink written as text into the points the engine takes, and builds the bytes of a character
 * model from a few such inks. LineModel holds the characters and the ways to store them; Image()
 * measures each ink, projects its features to 32 values with a fixed matrix and stores these as
 * the character's template. Sections are gathered by number first; then the header is filled, and
 * the sections are appended behind it, which is when their offsets become known.
 */
#pragma once

#include <algorithm>
#include <cstring>
#include <map>
#include <random>
#include <string>
#include <string_view>
#include <vector>

#include "line_engine/features.h"
#include "support/ink_text.h"

namespace support {

// Text that ParseInk refuses gives an ink with nothing but the end mark, so a typing error shows
// up as empty ink. Depths and stroke marks are dropped, and coordinates keep 16 bits: an x of -1
// becomes 65535.
inline std::vector<line_engine::InkPoint> EngineInk(std::string_view text) {
  std::vector<InkStroke> strokes;
  std::vector<line_engine::InkPoint> ink;
  if (!ParseInk(text, &strokes)) return {line_engine::kInkEnd};
  for (const InkStroke& stroke : strokes) {
    for (const auto& p : stroke.points) ink.push_back({static_cast<uint16_t>(p.x), static_cast<uint16_t>(p.y)});
    ink.push_back(line_engine::kStrokeEnd);
  }
  ink.push_back(line_engine::kInkEnd);
  return ink;
}

// A small character model for tests: each character has the one ink that it was made from. Whoever uses it links
// line_engine.
struct LineModel {
  struct Character {
    char16_t code;
    std::string_view ink;  // as in ink_text.h
    uint32_t range = 1;
  };
  struct Option {
    uint32_t code;
    uint32_t range = 0xFFFFFFFF;
    uint32_t language = 0xFFFFFFFF;
  };
  // Shares one header byte with Weights, so the bits of the two must stay apart. kIndexed is the
  // exception: it sets the byte behind that one and adds no bits here.
  enum Encoding { kBytes = 0, kNibbles = 4, kCodeWords = 8 };
  enum Weights { kSparse = 0, kSparseWide = 0x10, kDense = 0x40, kDenseWide = 0x50, kIndexed = 1 };

  static constexpr int kDimensions = 32;

  const line_engine::Script* script = &line_engine::kChinese;
  std::vector<Character> characters;
  std::vector<Option> options = {};
  Encoding encoding = kBytes;
  Weights weights = kSparse;
  // Further sections by number, and header fields by their offset in the longer header, as 16-bit values.
  std::map<int, std::vector<uint8_t>> sections = {};
  std::map<int, uint16_t> fields = {};

  template <typename T>
  static std::vector<uint8_t> Bytes(std::initializer_list<T> values) {
    std::vector<uint8_t> bytes(sizeof(T) * values.size());
    std::memcpy(bytes.data(), std::data(values), bytes.size());
    return bytes;
  }

  std::vector<std::byte> Image() const;
};

inline std::vector<std::byte> LineModel::Image() const {
  constexpr int kType = 5;
  const int size = line_engine::FeatureSize(kType), count = static_cast<int>(characters.size());
  std::map<int, std::vector<uint8_t>> all;
  const auto append = [&](int section, auto value) {
    const auto* bytes = reinterpret_cast<const uint8_t*>(&value);
    all[section].insert(all[section].end(), bytes, bytes + sizeof(value));
  };

  // The fixed seed gives the same weights, each -1, 0 or 1, in every run and on every platform.
  std::mt19937 random(7);
  std::vector<int8_t> matrix(static_cast<size_t>(size) * kDimensions);
  for (int8_t& weight : matrix) weight = static_cast<int8_t>(random() % 3) - 1;
  const bool dense = weights == kDense || weights == kDenseWide, wide = weights == kSparseWide || weights == kDenseWide;
  for (int k = 0; k < size * kDimensions; k++) {
    // The matrix has a row for each feature. Dense storage is transposed, with all features of
    // value 0 first: its second weight is matrix[32], where the other layouts have matrix[1].
    const int8_t weight = dense ? matrix[k % size * kDimensions + k / size] : matrix[k];
    wide ? append(1, static_cast<int16_t>(weight)) : append(1, weight);
  }
  // A row of 256 products for each feature value from 1 to 255 and none for 0, so the row of v
  // begins at entry 256 * (v - 1). The weight is a signed byte: v = 3 and w = 255 give -3.
  for (int value = 1; weights == kIndexed && value < 256; value++) {
    for (int w = 0; w < 256; w++) append(0, static_cast<int16_t>(value * static_cast<int8_t>(w)));
  }

  std::vector<std::vector<uint8_t>> templates;
  for (const Character& c : characters) {
    std::vector<uint8_t> features(size), values(kDimensions);
    line_engine::MeasureFeatures(*script, kType, EngineInk(c.ink).data(), features.data());
    for (int j = 0; j < kDimensions; j++) {
      int sum = 0;
      for (int i = 0; i < size; i++) sum += static_cast<int8_t>(features[i]) * matrix[i * kDimensions + j];
      // Halved, centred on 128 and held within a byte: a sum of 10 gives 133, one of -300 gives 0.
      values[j] = static_cast<uint8_t>(std::clamp((sum >> 1) + 128, 0, 255));
      // The sums after this one read the new value in place of feature j, so the order of the
      // columns matters.
      if (dense && script->projects_in_place) features[j] = values[j];
    }
    templates.push_back(values);
  }
  int rows = kDimensions;
  if (encoding == kBytes) {
    for (int d = 0; d < rows; d++) {
      for (const auto& t : templates) append(30, t[d]);
    }
  } else if (encoding == kNibbles) {
    rows /= 2;
    for (int r = 0; r < rows; r++) {
      for (int v = 0; v < 256; v++) append(2, static_cast<uint8_t>((v & 0xF0) | v >> 4));
      for (int v = 0; v < 32; v++) append(3, static_cast<uint8_t>(v % 16 * 16 + 8));
      // Keeps the upper half of two neighbouring values: 0x9C and 0x35 become 0x93. Section 3 has
      // the middle of what each half may stand for, so 9 comes back as 0x98.
      for (const auto& t : templates) append(30, static_cast<uint8_t>((t[2 * r] & 0xF0) | t[2 * r + 1] >> 4));
    }
  } else {
    // Each template has words of its own.
    rows /= 4;
    append(2, rows);
    for (int r = 0; r < rows; r++) append(2, uint8_t{4});
    for (int r = 0; r < rows; r++) append(2, static_cast<int16_t>(count));
    for (int d = 0; d < kDimensions; d++) {
      for (const auto& t : templates) append(3, t[d]);
    }
    for (int r = 0; r < rows; r++) {
      // Template i takes word i in each group of four values. The number is one byte, so this
      // encoding has room for 256 characters.
      for (int i = 0; i < count; i++) append(30, static_cast<uint8_t>(i));
    }
  }
  for (int i = 0; i < count; i++) {
    append(7, characters[i].range);
    append(8, 0xFFFFFFFF);
    append(9, i);
    append(10, 1);
    append(32, characters[i].code);
  }
  for (const Option& option : options) {
    append(40, option.code);
    append(41, option.range);
    append(42, option.language);
  }
  // Replaces a built section whole, and has to come before the offsets are taken below.
  for (const auto& [number, bytes] : sections) all[number] = bytes;

  constexpr int kAfterTexts = 104, kHeader = 746;
  // Fields from 104 on follow three texts whose length depends on the script. With 32 bytes each
  // nothing moves; with 16 the header is 48 bytes shorter and field 104 lies at 56.
  const int less = kAfterTexts - 8 - 3 * script->version_text_size;
  std::vector<std::byte> image(kHeader - less);
  const auto put = [&](int field, auto value) {
    std::memcpy(&image[field < kAfterTexts ? field : field - less], &value, sizeof(value));
  };
  put(4, 3);
  put(104, uint8_t{kType});
  put(108, static_cast<uint8_t>(encoding | (weights == kIndexed ? 0 : weights)));
  put(109, static_cast<uint8_t>(weights == kIndexed));
  put(112, 8192);
  put(116, 0xFFFFFFFF);
  put(120, 0x1);
  put(124, count);
  const auto put_short = [&](int field, int value) { put(field, static_cast<uint16_t>(value)); };
  put_short(648, size);
  put_short(650, kDimensions);
  put_short(652, 1);
  put_short(654, 1);
  put_short(666, count);
  put_short(680, static_cast<int>(options.size()));
  for (int i = 0; i < 4; i++) {
    // Running totals of the rows by quarters: 32 rows give 8, 16, 24 and 32.
    put_short(682 + 2 * i, rows * (i + 1) / 4);
    put_short(738 + 2 * i, 10);
  }
  for (int i = 0; i < 20; i++) put_short(690 + 2 * i, 50);
  // Comes after the defaults to override them, but a field among the section offsets is
  // overwritten again below if that section exists.
  for (const auto& [field, value] : fields) put_short(field, value);
  image.resize(image.size() + 4);  // no section at offset 0
  for (const auto& [number, bytes] : all) {
    // Offsets count from the end of the header, so the first section is at 4 and an absent one
    // keeps 0.
    put(136 + 4 * number, static_cast<uint32_t>(image.size() - (kHeader - less)));
    const auto* data = reinterpret_cast<const std::byte*>(bytes.data());
    image.insert(image.end(), data, data + bytes.size());
  }
  return image;
}

}  // namespace support
