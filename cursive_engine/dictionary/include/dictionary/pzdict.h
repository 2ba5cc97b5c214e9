// The cursive engine's word lists: a tree of letters, stored level by level in one image.
//
//   std::unique_ptr<PzDict> dict = PzDict::Load(image);     // null when the image is broken
//   int n = dict->GetNextSyms(nullptr, symbols);            // the letters that words begin with
//   n = dict->GetNextSyms(&symbols[3], symbols);            // those that follow the fourth of them
//   dict->AddWord("hello", 2);                              // not while a search is at work
//
// Words are bytes of the engine's character set, each with a band of frequency from 0 to 3.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace dictionary {

inline constexpr int kLevels = 50;  // the root, and a level for each letter of the longest word
inline constexpr int kMaxWord = kLevels - 1;
inline constexpr uint32_t kMaxLevel = 65536;  // vertices that a position can tell apart
inline constexpr int kMaxSymbols = 512;       // room that lists of next symbols have
inline constexpr uint8_t kFirstLetter = 5;    // lower bytes mark ends of words in the image

enum Status : uint8_t {
  kEmpty = 1,     // the root of an empty dictionary
  kInner = 2,     // letters follow, no word ends here
  kWord = 3,      // a word ends here, letters may follow
  kLastWord = 4,  // a word ends here, nothing follows
};

// A symbol that may come next, and where the word stands after it.
struct fw_buf_type {
  uint8_t symbol;
  uint8_t status;
  uint8_t attribute;
  int8_t cost;        // for each element of its shape
  uint32_t position;  // level << 24 | index << 8
};

struct DictWord {
  std::string text;
  int attribute;
};

// How long an image is, by what it says in its header.
size_t ImageSize(const void* image);

class PzDict {
 public:
  virtual ~PzDict() = default;
  // Takes a copy. Everything is checked here, so that the searches needn't. Compact images, in which endings that many
  // words share are stored once, can't take more words.
  static std::unique_ptr<PzDict> Load(std::span<const std::byte> image);
  // A new dictionary. Of a word given twice the first attribute counts; words that don't fit (empty, too long, with
  // bytes below kFirstLetter) stay out. The tree holds some 60,000 beginnings of each length: of larger lists the long
  // words stay out, too, the commonest last.
  static std::unique_ptr<PzDict> Make(std::vector<DictWord> words);
  // What Load takes.
  std::vector<std::byte> Save() const;

  // Whether the word is there afterwards. One that was there keeps its attribute.
  bool AddWord(std::string_view word, int attribute);
  // Whether words came in since it was loaded, or it was made of some.
  bool changed() const { return changed_; }
  virtual bool compact() const { return !compact_image_.empty(); }

  // Whether the word is there, and its attribute.
  virtual bool CheckWord(std::string_view word, uint8_t* attribute = nullptr) const;
  // The symbols behind a position, or behind the root for null; answers how many. `out` has room for kMaxSymbols and
  // may hold the position. A benchmark has a plain form of it.
  virtual int GetNextSyms(const fw_buf_type* position, fw_buf_type* out) const;

 protected:
  PzDict() = default;

 private:
  struct Vertex {
    uint32_t first_child;  // ordinal; in compact dictionaries an index of links_
    uint8_t count;
    uint8_t symbol;  // that leads here; compact dictionaries have it in the link
    uint8_t status;
    uint8_t attribute;
  };
  struct Link {
    uint32_t child;
    uint8_t symbol;
  };
  // Of words in order, each there once. Null when a level has too many letters.
  static std::unique_ptr<PzDict> Build(const std::vector<DictWord>& words);
  // What a vertex's first byte tells in either kind of image. One from 0x80 on is all of the vertex: it may hold the
  // letter that follows, else that is 0. False where nothing may stand below the root.
  static bool ReadHead(uint8_t head, int level, Vertex* v, uint8_t* letter);
  bool ReadPlain(std::span<const uint8_t> body);
  bool ReadCompact(std::span<const std::byte> body, std::span<const std::byte> letter_sets,
                   std::span<const std::byte> child_sets);
  bool HasEnds() const;
  uint32_t LevelSize(int level) const { return first_[level + 1] - first_[level]; }

  std::vector<Vertex> vertices_;  // by ordinal: the side index that spares walking through levels
  std::vector<Link> links_;
  uint32_t first_[kLevels + 1] = {};
  std::vector<std::byte> compact_image_;
  bool changed_ = false;
};

// The image of what PzDict::Make answers.
std::vector<std::byte> MakeDictImage(std::vector<DictWord> words);

}  // namespace dictionary
