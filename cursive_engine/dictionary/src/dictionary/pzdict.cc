// The image: a header of 16 bytes, a table with the offset and the first ordinal of each level, then the levels. The
// children of a level's vertices stand in the next level in the order of their parents, so a vertex needs only its
// letters. docs/formats/cursive-dictionary.md has the bytes.
#include "dictionary/pzdict.h"

#include <algorithm>
#include <cstring>

#include "porting/bytes.h"

namespace dictionary {

namespace {

constexpr size_t kHeader = 16, kCompactHeader = 24;
constexpr size_t kTable = kLevels * 8;
constexpr int kMostFrequent = 3;  // of a word's attributes
constexpr int kMaxChildren = 256 - kFirstLetter;

// Bits of a vertex's first byte.
constexpr uint8_t kOneByte = 0x80;
// Goes with two bits for the attribute and three for a small count: 0x6B is a word of attribute 2
// with 3 children, whose letters follow.
constexpr uint8_t kEndsWord = 0x40;
constexpr uint8_t kShortCount = 0x08;

void AddU32(std::vector<std::byte>* out, size_t v) {
  for (int shift = 0; shift < 32; shift += 8) out->push_back(static_cast<std::byte>(v >> shift));
}

}  // namespace

// Reads up to 24 bytes, so Load checks first that many are there. Only the compact form has the
// two further lengths.
size_t ImageSize(const void* image) {
  const auto* bytes = static_cast<const uint8_t*>(image);
  const size_t body = kavrin::LoadLittleEndian<uint32_t>(bytes + 12);
  return bytes[5] ? kCompactHeader + body + kavrin::LoadLittleEndian<uint32_t>(bytes + 16) +
                        kavrin::LoadLittleEndian<uint32_t>(bytes + 20)
                  : kHeader + body;
}

std::unique_ptr<PzDict> PzDict::Load(std::span<const std::byte> image) {
  const std::span bytes(reinterpret_cast<const uint8_t*>(image.data()), image.size());
  if (bytes.size() < kCompactHeader || std::memcmp(bytes.data(), "RCDT\0", 5) != 0 || bytes[5] > 1 || bytes[6] != 12 ||
      bytes[7] != 0) {
    return nullptr;
  }
  const size_t size = ImageSize(bytes.data());
  if (size > bytes.size()) return nullptr;
  std::unique_ptr<PzDict> dict(new PzDict);
  if (bytes[5] == 0) return dict->ReadPlain(bytes.subspan(kHeader, size - kHeader)) ? std::move(dict) : nullptr;

  const size_t body = kavrin::LoadLittleEndian<uint32_t>(&bytes[12]),
               letter_sets = kavrin::LoadLittleEndian<uint32_t>(&bytes[16]),
               child_sets = kavrin::LoadLittleEndian<uint32_t>(&bytes[20]);
  const auto sets = image.subspan(kCompactHeader + body, letter_sets + child_sets);
  if (!dict->ReadCompact(image.subspan(kCompactHeader, body), sets.first(letter_sets), sets.last(child_sets))) {
    return nullptr;
  }
  // Save returns these bytes as they came, since it writes only the plain form itself.
  dict->compact_image_.assign(image.begin(), image.begin() + static_cast<long>(size));
  return dict;
}

// Sorts out the one-byte forms: a value from kFirstLetter up is the only child's letter, a smaller
// one a word without children and its attribute plus one, so 0x83 is attribute 2. Without the top
// bit the caller has to read the children.
bool PzDict::ReadHead(uint8_t head, int level, Vertex* v, uint8_t* letter) {
  *letter = 0;
  v->status = kInner;
  if (!(head & kOneByte)) {
    if (head & kEndsWord) {
      v->status = kWord;
      v->attribute = head >> 4 & 3;
    }
    return true;
  }
  const uint8_t value = head & 0x7F;
  if (value >= kFirstLetter) {
    *letter = value;
  } else if (value == 0) {
    v->status = kEmpty;
    // Only the root may have neither word nor children, which is how an empty dictionary looks.
    return level == 0;
  } else {
    v->status = kLastWord;
    v->attribute = value - 1;
  }
  return true;
}

// Reads the levels in one pass, with symbols holding the letter of each vertex found so far, one
// level ahead of vertices_. Its size is thus the ordinal of the next child. The table must agree
// with what the pass finds.
bool PzDict::ReadPlain(std::span<const uint8_t> body) {
  const size_t length = body.size();
  if (length < kTable) return false;
  size_t at = kTable;
  uint32_t expected = 1;            // vertices of this level
  std::vector<uint8_t> symbols(1);  // that lead to the vertices, the root's without meaning
  for (int level = 0; level < kLevels; ++level) {
    const auto first = static_cast<uint32_t>(vertices_.size());
    first_[level] = first;
    if (expected > kMaxLevel || kavrin::LoadLittleEndian<uint32_t>(&body[level * 8]) != at ||
        kavrin::LoadLittleEndian<uint32_t>(&body[level * 8 + 4]) != first)
      return false;
    for (uint32_t i = 0; i < expected; ++i) {
      if (at >= length) return false;
      const uint8_t head = body[at++];
      Vertex v = {static_cast<uint32_t>(symbols.size()), 0, symbols[first + i], 0, 0};
      uint8_t letter;
      if (!ReadHead(head, level, &v, &letter)) return false;
      if (letter != 0) {
        v.count = 1;
        symbols.push_back(letter);
      } else if (!(head & kOneByte)) {
        int count = head & 7;
        if (!(head & kShortCount)) {
          if (at >= length) return false;
          count = count << 8 | body[at++];
        }
        if (count == 0 || count > kMaxChildren || static_cast<size_t>(count) > length - at) return false;
        v.count = static_cast<uint8_t>(count);
        for (int k = 0; k < count; ++k) {
          // Strictly rising letters keep siblings distinct and in the order that AddWord's search
          // needs.
          if (body[at + k] < kFirstLetter || (k > 0 && body[at + k] <= body[at + k - 1])) return false;
          symbols.push_back(body[at + k]);
        }
        at += count;
      }
      vertices_.push_back(v);
    }
    expected = static_cast<uint32_t>(symbols.size() - vertices_.size());
  }
  first_[kLevels] = static_cast<uint32_t>(vertices_.size());
  // The last level can't have children, and no byte may be left over.
  return expected == 0 && at == length;
}

// A position packs the level into its top byte and the place within the level into the next 16
// bits, so place 5 of level 2 is 0x02000500. Null or 0 is the root. The low byte stays 0 for
// DictSet to mark.
int PzDict::GetNextSyms(const fw_buf_type* position, fw_buf_type* out) const {
  const int level = position ? position->position >> 24 : 0;
  const uint32_t index = position ? position->position >> 8 & 0xFFFF : 0;
  if (level >= kLevels || index >= LevelSize(level)) return 0;
  const Vertex& v = vertices_[first_[level] + index];
  const bool linked = !links_.empty();
  for (int i = 0; i < v.count; ++i) {
    uint32_t ordinal = v.first_child + i;
    int below = level + 1;
    uint8_t symbol;
    if (linked) {
      symbol = links_[ordinal].symbol;
      ordinal = links_[ordinal].child;
      // A link gives only an ordinal, so its level is found as the last one that starts at or
      // before it: with starts 0, 1, 3 and 3, ordinal 2 is on level 1.
      below = static_cast<int>(std::upper_bound(first_, first_ + kLevels, ordinal) - first_) - 1;
    } else {
      symbol = vertices_[ordinal].symbol;
    }
    const Vertex& child = vertices_[ordinal];
    out[i] = {symbol, child.status, child.attribute, 0,
              static_cast<uint32_t>(below) << 24 | (ordinal - first_[below]) << 8};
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

// Finds how much of the word is there, then puts one vertex into each further level it needs.
// False means the word doesn't fit or the dictionary is compact; nothing has changed then.
bool PzDict::AddWord(std::string_view word, int attribute) {
  if (compact() || word.empty() || word.size() > kMaxWord ||
      std::any_of(word.begin(), word.end(), [](char c) { return static_cast<uint8_t>(c) < kFirstLetter; })) {
    return false;
  }
  const auto band = static_cast<uint8_t>(std::clamp(attribute, 0, kMostFrequent));
  uint32_t at = 0;  // the vertex reached
  size_t level = 0;
  uint32_t child = 0;  // where the next letter is, or belongs
  for (; level < word.size(); ++level, at = child) {
    const auto c = static_cast<uint8_t>(word[level]);
    const uint32_t end = vertices_[at].first_child + vertices_[at].count;
    for (child = vertices_[at].first_child; child < end && vertices_[child].symbol < c;) ++child;
    if (child == end || vertices_[child].symbol != c) break;
  }
  if (level == word.size()) {
    Vertex& last = vertices_[at];
    if (last.status >= kWord) return true;
    // Not kLastWord: a vertex that ended no word has children.
    last.status = kWord;
    last.attribute = band;
    changed_ = true;
    return true;
  }
  // Checked before the first change, as a full level further down would otherwise leave half a
  // word.
  for (size_t below = level + 1; below <= word.size(); ++below) {
    if (LevelSize(static_cast<int>(below)) == kMaxLevel) return false;
  }

  // The reference is good only until the insertions below. With a child the vertex is no longer a
  // last word, nor the root empty.
  Vertex& parent = vertices_[at];
  ++parent.count;
  parent.status = parent.status >= kWord ? kWord : kInner;
  uint32_t added = 0;
  for (; level < word.size(); ++level) {
    // The new vertex's own child belongs before those of the vertices behind it, whose places are still the old ones.
    const auto size = static_cast<uint32_t>(vertices_.size());
    // For bit beside at and cat, b goes in at 2, before c, whose children start at 4. So i goes to
    // 4 + 1 = 5, and t to 5 + 1 + 1 = 7.
    const uint32_t next = child < size ? vertices_[child].first_child + added : size;
    const bool ends = level + 1 == word.size();
    vertices_.insert(vertices_.begin() + child,
                     {0, static_cast<uint8_t>(ends ? 0 : 1), static_cast<uint8_t>(word[level]),
                      static_cast<uint8_t>(ends ? kLastWord : kInner), static_cast<uint8_t>(ends ? band : 0)});
    for (size_t below = level + 2; below <= kLevels; ++below) ++first_[below];
    ++added;
    child = next + 1;
  }
  // Children stand in the order of their parents.
  uint32_t first_child = 1;
  for (Vertex& v : vertices_) {
    v.first_child = first_child;
    first_child += v.count;
  }
  changed_ = true;
  return true;
}

// Never returns null: when a level is too full, words are dropped from the longest down, first
// those below the highest attribute, then any, until Build succeeds, at the latest with no words
// left.
std::unique_ptr<PzDict> PzDict::Make(std::vector<DictWord> words) {
  std::erase_if(words, [](const DictWord& w) {
    return w.text.empty() || w.text.size() > kMaxWord ||
           std::any_of(w.text.begin(), w.text.end(), [](char c) { return static_cast<uint8_t>(c) < kFirstLetter; });
  });
  // Strings compare their characters as unsigned bytes.
  std::stable_sort(words.begin(), words.end(), [](const auto& a, const auto& b) { return a.text < b.text; });
  // The sort is stable, so the first of equal words given is the one that stays.
  words.erase(std::unique(words.begin(), words.end(), [](const auto& a, const auto& b) { return a.text == b.text; }),
              words.end());
  auto dict = Build(words);
  for (const int kept : {kMostFrequent, kMostFrequent + 1}) {
    for (size_t longest = kMaxWord; dict == nullptr && longest > 0; --longest) {
      std::erase_if(words, [&](const DictWord& w) {
        return w.text.size() >= longest && std::min(w.attribute, kMostFrequent) < kept;
      });
      dict = Build(words);
    }
  }
  return dict;
}

// Needs sorted words without repeats: then words with the same beginning are neighbours, and one
// that ends at a vertex is the first of its run.
std::unique_ptr<PzDict> PzDict::Build(const std::vector<DictWord>& words) {
  // A vertex is the run of words that begin with the same letters.
  struct Run {
    size_t first, last;
    uint8_t symbol;
  };
  std::unique_ptr<PzDict> dict(new PzDict);
  dict->changed_ = !words.empty();
  uint32_t child = 1;
  std::vector<Run> level = {{0, words.size(), 0}};
  for (size_t depth = 0; depth < kLevels; ++depth) {
    if (level.size() > kMaxLevel) return nullptr;
    dict->first_[depth] = static_cast<uint32_t>(dict->vertices_.size());
    std::vector<Run> next;
    for (auto [first, last, symbol] : level) {
      Vertex v = {child, 0, symbol, kInner, 0};
      const bool ends = first < last && words[first].text.size() == depth;
      if (ends) v.attribute = static_cast<uint8_t>(std::clamp(words[first++].attribute, 0, kMostFrequent));
      if (ends || first == last) v.status = !ends ? kEmpty : first < last ? kWord : kLastWord;
      for (size_t i = first; i < last; ++i) {
        const auto c = static_cast<uint8_t>(words[i].text[depth]);
        // A new parent starts a new run even for the same letter: the t of at and that of it are
        // separate vertices.
        if (i == first || next.back().symbol != c) {
          ++v.count;
          next.push_back({i, i, c});
        }
        next.back().last = i + 1;
      }
      child += v.count;
      dict->vertices_.push_back(v);
    }
    level = std::move(next);
  }
  // One past the last level, so that Save finds the end of that level as it does for the others.
  dict->first_[kLevels] = static_cast<uint32_t>(dict->vertices_.size());
  return dict;
}

std::vector<std::byte> MakeDictImage(std::vector<DictWord> words) { return PzDict::Make(std::move(words))->Save(); }

std::vector<std::byte> PzDict::Save() const {
  if (compact()) return compact_image_;
  std::vector<std::byte> table, levels;
  // A running counter is enough, as children stand in the order of their parents. The word at with
  // attribute 2 alone gives the bytes 0xE1, 0xF4 and 0x83.
  size_t child = 1;
  for (int level = 0; level < kLevels; ++level) {
    AddU32(&table, kTable + levels.size());
    AddU32(&table, first_[level]);
    for (uint32_t i = first_[level]; i < first_[level + 1]; ++i) {
      const Vertex& v = vertices_[i];
      const auto add = [&](size_t byte) { levels.push_back(static_cast<std::byte>(byte)); };
      const size_t head = v.status == kWord ? kEndsWord | v.attribute << 4 : 0;
      if (v.count == 0) {
        add(kOneByte | (v.status == kLastWord ? v.attribute + 1 : 0));
      } else if (v.status == kInner && v.count == 1 && vertices_[child].symbol < 0x80) {
        // The top bit is taken by kOneByte, so only a letter below 0x80 fits here; 0xE4 as the
        // only child is written as 0x09 0xE4.
        add(kOneByte | vertices_[child++].symbol);
      } else {
        if (v.count < 8) {
          add(head | kShortCount | v.count);
        } else {
          // With kShortCount unset the reader takes the count from the next byte; the low bits
          // stay 0 because they would count in 256s.
          add(head);
          add(v.count);
        }
        for (const size_t end = child + v.count; child < end; ++child) add(vertices_[child].symbol);
      }
    }
  }

  std::vector<std::byte> image;
  for (const char c : std::string_view("RCDT\0\0\x0C\0", 8)) image.push_back(static_cast<std::byte>(c));
  // ImageSize reads the second copy, at byte 12.
  for (int copy = 0; copy < 2; ++copy) AddU32(&image, table.size() + levels.size());
  image.insert(image.end(), table.begin(), table.end());
  image.insert(image.end(), levels.begin(), levels.end());
  return image;
}

}  // namespace dictionary
