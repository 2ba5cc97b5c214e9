// The image: a header of 16 bytes, a table with the offset and the first ordinal of each level, then the levels. The
// children of a level's vertices stand in the next level in the order of their parents, so a vertex needs only its
// letters. docs/formats/cursive-dictionary.md has the bytes.
#include "dictionary/pzdict.h"

#include <algorithm>
#include <cstring>

namespace dictionary {

namespace {

constexpr size_t kHeader = 16;
constexpr size_t kTable = kLevels * 8;
constexpr uint32_t kMaxLevel = 65536;  // what a position can tell apart
constexpr int kMaxChildren = 256 - kFirstLetter;

// Bits of a vertex's first byte.
constexpr uint8_t kOneByte = 0x80;
constexpr uint8_t kEndsWord = 0x40;
constexpr uint8_t kShortCount = 0x08;

uint32_t ReadU32(const uint8_t* p) { return p[0] | p[1] << 8 | p[2] << 16 | static_cast<uint32_t>(p[3]) << 24; }

void AddU32(std::vector<std::byte>* out, size_t v) {
  for (int shift = 0; shift < 32; shift += 8) out->push_back(static_cast<std::byte>(v >> shift));
}

}  // namespace

size_t ImageSize(const void* image) { return kHeader + ReadU32(static_cast<const uint8_t*>(image) + 12); }

std::unique_ptr<PzDict> PzDict::Load(std::span<const std::byte> image) {
  if (image.size() < kHeader + kTable) return nullptr;
  const auto* bytes = reinterpret_cast<const uint8_t*>(image.data());
  const size_t length = ReadU32(bytes + 12);
  if (std::memcmp(bytes, "RCDT\0\0\x0C\0", 8) != 0 || length < kTable || length > image.size() - kHeader) {
    return nullptr;
  }
  std::unique_ptr<PzDict> dict(new PzDict);
  dict->image_.assign(bytes + kHeader, bytes + kHeader + length);
  std::vector<uint8_t>& body = dict->image_;
  size_t at = kTable;
  uint32_t expected = 1;  // vertices of this level
  for (int level = 0; level < kLevels; ++level) {
    const auto first = static_cast<uint32_t>(dict->vertices_.size());
    dict->first_[level] = first;
    if (expected > kMaxLevel || ReadU32(&body[level * 8]) != at || ReadU32(&body[level * 8 + 4]) != first) {
      return nullptr;
    }
    uint32_t children = 0;
    for (uint32_t i = 0; i < expected; ++i) {
      if (at >= length) return nullptr;
      const uint8_t head = body[at++];
      Vertex v = {static_cast<uint32_t>(at), first + expected + children, 0, kInner, 0};
      if (head & kOneByte) {
        const uint8_t value = head & 0x7F;
        if (value >= kFirstLetter) {
          v.count = 1;
          v.letters = static_cast<uint32_t>(at - 1);
          body[at - 1] = value;  // from here on only the letters are read
        } else if (value == 0) {
          if (level != 0) return nullptr;
          v.status = kEmpty;
        } else {
          v.status = kLastWord;
          v.attribute = value - 1;
        }
      } else {
        int count = head & 7;
        if (!(head & kShortCount)) {
          if (at >= length) return nullptr;
          count = count << 8 | body[at++];
        }
        if (count == 0 || count > kMaxChildren || static_cast<size_t>(count) > length - at) return nullptr;
        v.letters = static_cast<uint32_t>(at);
        v.count = static_cast<uint8_t>(count);
        for (int k = 0; k < count; ++k) {
          if (body[at + k] < kFirstLetter || (k > 0 && body[at + k] <= body[at + k - 1])) return nullptr;
        }
        if (head & kEndsWord) {
          v.status = kWord;
          v.attribute = head >> 4 & 3;
        }
        at += count;
      }
      children += v.count;
      dict->vertices_.push_back(v);
    }
    expected = children;
  }
  if (expected != 0 || at != length) return nullptr;
  dict->first_[kLevels] = static_cast<uint32_t>(dict->vertices_.size());
  return dict;
}

int PzDict::GetNextSyms(const fw_buf_type* position, fw_buf_type* out) const {
  const int level = position ? position->position >> 24 : 0;
  const uint32_t index = position ? position->position >> 8 & 0xFFFF : 0;
  if (level >= kLevels || index >= first_[level + 1] - first_[level]) return 0;
  const Vertex& v = vertices_[first_[level] + index];
  for (int i = 0; i < v.count; ++i) {
    const Vertex& child = vertices_[v.first_child + i];
    const uint32_t child_index = v.first_child + i - first_[level + 1];
    out[i] = {image_[v.letters + i], child.status, child.attribute, 0,
              static_cast<uint32_t>(level + 1) << 24 | child_index << 8};
  }
  return v.count;
}

bool PzDict::CheckWord(std::string_view word, uint8_t* attribute) const {
  fw_buf_type symbols[kMaxSymbols];
  fw_buf_type at = {0, 0, 0, 0, 0};
  for (const char c : word) {
    const int count = GetNextSyms(&at, symbols);
    const auto* found = std::find_if(symbols, symbols + count,
                                     [&](const fw_buf_type& s) { return s.symbol == static_cast<uint8_t>(c); });
    if (found == symbols + count) return false;
    at = *found;
  }
  if (at.status < kWord) return false;
  if (attribute) *attribute = at.attribute;
  return true;
}

std::vector<std::byte> MakeDictImage(std::vector<DictWord> words) {
  std::erase_if(words, [](const DictWord& w) {
    return w.text.empty() || w.text.size() > kMaxWord ||
           std::any_of(w.text.begin(), w.text.end(), [](char c) { return static_cast<uint8_t>(c) < kFirstLetter; });
  });
  // Strings compare their characters as unsigned bytes.
  std::stable_sort(words.begin(), words.end(), [](const auto& a, const auto& b) { return a.text < b.text; });
  words.erase(std::unique(words.begin(), words.end(), [](const auto& a, const auto& b) { return a.text == b.text; }),
              words.end());

  // A vertex is the run of words that begin with the same letters.
  struct Run {
    size_t first, last;
  };
  std::vector<Run> level = {{0, words.size()}};
  std::vector<std::byte> table, levels;
  size_t ordinal = 0;
  for (size_t depth = 0; depth < kLevels; ++depth) {
    if (level.size() > kMaxLevel) return {};
    AddU32(&table, kTable + levels.size());
    AddU32(&table, ordinal);
    ordinal += level.size();
    std::vector<Run> next;
    for (auto [first, last] : level) {
      const bool ends = first < last && words[first].text.size() == depth;
      const int attribute = ends ? std::clamp(words[first].attribute, 0, 3) : 0;
      if (ends) ++first;
      std::vector<uint8_t> letters;
      for (size_t i = first; i < last; ++i) {
        const auto c = static_cast<uint8_t>(words[i].text[depth]);
        if (letters.empty() || letters.back() != c) {
          letters.push_back(c);
          next.push_back({i, i});
        }
        next.back().last = i + 1;
      }
      const auto add = [&](size_t byte) { levels.push_back(static_cast<std::byte>(byte)); };
      const size_t head = ends ? kEndsWord | attribute << 4 : 0;
      if (letters.empty()) {
        add(kOneByte | (ends ? attribute + 1 : 0));
        continue;
      }
      if (!ends && letters.size() == 1 && letters[0] < 0x80) {
        add(kOneByte | letters[0]);
        continue;
      }
      if (letters.size() < 8) {
        add(head | kShortCount | letters.size());
      } else {
        add(head | letters.size() >> 8);
        add(letters.size());
      }
      for (const uint8_t c : letters) add(c);
    }
    level = std::move(next);
  }

  std::vector<std::byte> image;
  for (const char c : std::string_view("RCDT\0\0\x0C\0", 8)) image.push_back(static_cast<std::byte>(c));
  for (int copy = 0; copy < 2; ++copy) AddU32(&image, table.size() + levels.size());
  image.insert(image.end(), table.begin(), table.end());
  image.insert(image.end(), levels.begin(), levels.end());
  return image;
}

}  // namespace dictionary
