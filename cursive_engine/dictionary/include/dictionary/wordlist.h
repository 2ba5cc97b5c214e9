// The autocorrector: words, and the texts that take their place.
//
//   WordList list;
//   list.Add("teh", "the");
//   list.Correct("Teh");                                    // "The"
//   ReplaceFile(path, list.Save());                         // docs/formats/corrections.md
//
// Texts are bytes of the engine's character set.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace dictionary {

class WordList {
 public:
  enum Flags : uint32_t {
    kAnyCase = 1,  // the word matches however it is written
    kSure = 2,     // right even if no other reading says so
    kOff = 4,      // no correction
  };
  static constexpr size_t kMaxText = 49;

  struct Entry {
    std::string word, replacement;
    uint32_t flags = kAnyCase | kSure;
    uint16_t weight = 0;
  };

  explicit WordList(uint16_t language = 0) : language_(language) {}
  // What a user starts with: common slips. Swedish, Norwegian and Finnish have no more than two of them.
  static WordList Default(uint16_t language);

  const std::vector<Entry>& entries() const { return entries_; }
  void Clear() { entries_.clear(); }

  // False for texts that are empty or too long for a file, and for a word that is there unless it may be replaced.
  bool Add(std::string_view word, std::string_view replacement, uint32_t flags = kAnyCase | kSure,
           bool replace = false);
  const Entry* Find(std::string_view word) const;
  // What to write instead, with the capitals of the word; empty for nothing.
  std::string Correct(std::string_view word) const;

  // The readers change nothing when they answer false. A file may end early, behind any entry; an image in memory holds
  // all that it announces.
  [[nodiscard]] bool LoadFile(std::span<const std::byte> file);
  // The image tells its own length: the caller vouches that it is all there.
  [[nodiscard]] bool LoadImage(const void* image);
  // Language 0 keeps the one that was loaded or saved before. An empty list is a header alone.
  std::vector<std::byte> Save(uint16_t language = 0);

  // Lines like "teh","the",1,1,0 with the flags from kAnyCase on.
  [[nodiscard]] bool Import(std::string_view text);
  std::string Export() const;

 private:
  [[nodiscard]] bool Load(std::span<const std::byte> image, bool may_end_early);

  std::vector<Entry> entries_;
  uint16_t language_;
  uint32_t header_pair_ = 0;  // kept for whoever wrote it
};

}  // namespace dictionary
