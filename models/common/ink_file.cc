/*
 * Turns lines of ink text into samples and back, and holds the box and text conversions that go
 * with them. ReadInk hands each file to ReadFile, which lets ReadSample take a line apart column
 * by column. Samples are appended as they are read, so those before a bad line stay in the vector
 * when reading fails.
 */
#include "common/ink_file.h"

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string_view>

#include "support/ink_text.h"

namespace models {

namespace {

// The piece before the TAB; the rest stays.
std::string_view Cut(std::string_view* text) {
  // Without a TAB the piece is all that's left and the rest becomes empty, so a missing column
  // reads as an empty one. Both minimums keep the cuts inside the text.
  const size_t at = std::min(text->find('\t'), text->size());
  const std::string_view piece = text->substr(0, at);
  text->remove_prefix(std::min(text->size(), at + 1));
  return piece;
}

bool ReadSample(std::string_view line, InkSample* sample) {
  sample->text = ToUtf16(std::string(Cut(&line)));
  sample->writer = Cut(&line);
  std::vector<support::InkStroke> strokes;
  if (!support::ParseInk(Cut(&line), &strokes)) return false;
  // After three cuts the remainder is the fourth column, or empty.
  sample->letters = line;
  for (const support::InkStroke& stroke : strokes) {
    InkStroke& points = sample->strokes.emplace_back();
    for (const auto& [x, y, z] : stroke.points) points.push_back({x, y});
  }
  return !sample->text.empty() && !sample->strokes.empty();
}

bool ReadFile(const std::string& path, std::vector<InkSample>* samples) {
  std::ifstream file(path);
  if (!file) {
    std::fprintf(stderr, "%s: can't be read\n", path.c_str());
    return false;
  }
  std::string line;
  for (int number = 1; std::getline(file, line); ++number) {
    if (line.empty() || (line[0] == '#' && line.compare(0, 2, "#\t") != 0)) continue;
    InkSample sample;
    if (!ReadSample(line, &sample)) {
      std::fprintf(stderr, "%s:%d: not a sample\n", path.c_str(), number);
      return false;
    }
    samples->push_back(std::move(sample));
  }
  return true;
}

}  // namespace

bool ReadInk(const std::string& path, std::vector<InkSample>* samples) {
  if (!std::filesystem::is_directory(path)) return ReadFile(path, samples);
  std::vector<std::string> files;
  for (const auto& entry : std::filesystem::directory_iterator(path)) {
    if (entry.path().extension() == ".ink") files.push_back(entry.path().string());
  }
  if (files.empty()) {
    std::fprintf(stderr, "%s: no .ink file\n", path.c_str());
    return false;
  }
  // A folder is listed in no particular order; sorting makes the order of the samples repeatable.
  std::sort(files.begin(), files.end());
  return std::all_of(files.begin(), files.end(), [&](const auto& file) { return ReadFile(file, samples); });
}

bool WriteInk(const std::string& path, const std::vector<InkSample>& samples) {
  std::string text;
  for (const InkSample& sample : samples) {
    text += ToUtf8(sample.text) + '\t' + sample.writer + '\t';
    for (const InkStroke& stroke : sample.strokes) {
      // Comparing addresses finds the first stroke, so the loop variable has to stay a reference.
      if (&stroke != &sample.strokes.front()) text += " | ";
      for (const InkPoint& point : stroke) {
        if (&point != &stroke.front()) text += ' ';
        text += std::to_string(point.x) + ',' + std::to_string(point.y);
      }
    }
    text += '\n';
  }
  std::ifstream old(path, std::ios::binary);
  if (old && std::string(std::istreambuf_iterator<char>(old), {}) == text) return true;
  std::ofstream file(path, std::ios::binary);
  file << text;
  // Closing flushes the buffer, so an error in the last bytes shows only afterwards.
  file.close();
  if (!file.fail()) return true;
  std::fprintf(stderr, "%s: can't be written\n", path.c_str());
  return false;
}

// The inside-out start lets the first point set all four sides: (3, 7) alone gives 3, 7, 3, 7.
Box BoxOf(const std::vector<InkStroke>& strokes) {
  Box box;
  for (const InkStroke& stroke : strokes) {
    for (const auto& [x, y] : stroke) {
      box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x), std::max(box.bottom, y)};
    }
  }
  return box;
}

std::u16string ToUtf16(const std::string& text) {
  std::u16string wide;
  for (size_t i = 0; i < text.size();) {
    const auto lead = static_cast<unsigned char>(text[i++]);
    // The lead byte tells how many bytes follow, and the mask keeps its own bits. C3 A9: one more,
    // C3 & 1F = 3, then 3 << 6 | 29 = E9.
    const int more = lead < 0xC0 ? 0 : lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : 3;
    uint32_t code = more == 0 ? lead : lead & (0x3F >> more);
    for (int k = 0; k < more && i < text.size(); ++k) code = code << 6 | (text[i++] & 0x3F);
    if (code > 0xFFFF) {
      // 0xD7C0 is 0xD800 less 0x10000 >> 10, so the offset needs no subtraction of its own:
      // 0x1F600 gives D83D and DE00.
      wide += static_cast<char16_t>(0xD7C0 + (code >> 10));
      code = 0xDC00 | (code & 0x3FF);
    }
    wide += static_cast<char16_t>(code);
  }
  return wide;
}

std::string ToUtf8(const std::u16string& text) {
  std::string narrow;
  for (size_t i = 0; i < text.size(); ++i) {
    uint32_t code = text[i];
    if ((code & 0xFC00) == 0xD800 && i + 1 < text.size()) code = 0x10000 + ((code & 0x3FF) << 10) + (text[++i] & 0x3FF);
    if (code < 0x80) {
      narrow += static_cast<char>(code);
      continue;
    }
    const int more = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
    // The shift leaves more + 1 ones at the top of the low byte, and the cast drops the rest: for
    // two more bytes 0x1FE0 becomes E0.
    narrow += static_cast<char>((0xFF00 >> (more + 1)) | (code >> (6 * more)));
    for (int k = more - 1; k >= 0; --k) narrow += static_cast<char>(0x80 | ((code >> (6 * k)) & 0x3F));
  }
  return narrow;
}

}  // namespace models
