#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace line_engine {

// Lists of words that a host keeps: a system list, which is only read, and one that grows with what the user writes.
// docs/formats/word-list.md has the layout. Unlike the rest of the engine, changes and completion allocate.

enum WordStatus {
  kNotListed = 0,
  kWordPrefix = 1,
  kWholeWord = 2,
  kWholeWordAndPrefix = 3,
};

class WordList {
 public:
  // Word ends of a user's list have a stamp: the later they were used, the higher, modulo 256.
  enum Kind { kSystem, kUser };

  // `data` may be null. A damaged list has fewer words, or others.
  WordList(const void* data, size_t size, Kind kind)
      : data_(static_cast<const uint8_t*>(data)), size_(size), kind_(kind) {}

  // `stamp` becomes that of the word, 0 when it isn't one.
  WordStatus Find(std::u16string_view text, int* stamp = nullptr) const;

  // Calls `visit` for the words with this first character, or all for 0, in the list's order. First characters that are
  // no words come too, with the stamp -1. It ends when `visit` answers false.
  using Visit = std::function<bool(std::u16string_view word, int stamp)>;
  void ForEach(char16_t first, const Visit& visit) const;

 private:
  class Walk;

  const uint8_t* data_;
  size_t size_;
  Kind kind_;
};

// The user's list, in the host's buffer. When it is full, the words that weren't used for the longest time are
// forgotten.
class UserWordList {
 public:
  static constexpr size_t kSmallest = 20480;

  enum Result {
    kDone = 0,
    kBadArgument = -1,
    kNoRoom = -2,
    kFailed = -3,
    kPresent = -4,
  };

  // Makes an empty list.
  [[nodiscard]] static Result Create(void* buffer, size_t size);

  // A buffer that holds no list becomes an empty one, and so does one whose list was made for a larger buffer.
  UserWordList(void* buffer, size_t size);

  // kPresent: it is now the last used one. A single character is no word, only the beginning of some.
  Result Add(std::u16string_view word);
  // With a stamp of the caller's, 255 at most; the list then counts uses from 0 again.
  Result Add(std::u16string_view word, int stamp);
  // kFailed when it isn't listed.
  Result Remove(std::u16string_view word);

  WordList words() const;
  // The stamp that a word gets now.
  int stamp() const;

 private:
  Result Insert(std::u16string_view word, int stamp);

  uint8_t* buffer_;
};

// Writes words that begin with a text into `out`, each with a line feed behind it and two zeros at the end: those of
// the user, the last used one first, then the system's, short ones first. Returns how many; -1 for less than 40 bytes.
int CompleteWord(std::u16string_view prefix, const WordList* system, const UserWordList* user, size_t least_prefix,
                 char16_t* out, size_t size);

}  // namespace line_engine
