// The dictionaries of a recogniser, and what decides which of them count.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "dictionary/pzdict.h"

namespace recognizer {

enum DictType : int32_t { kMainDict = 0, kAlternativeDict = 1, kUserDict = 2 };

struct Dicts {
  uint32_t flags = 0x3F06;  // those of HWR_SetRecognitionFlags
  std::unique_ptr<dictionary::PzDict> main, alternative, user;
  std::unique_ptr<dictionary::PzDict> internet;  // parts of addresses and the user's words, in HWR_INTERNET
  const dictionary::PzDict* users() const { return internet ? internet.get() : user.get(); }
  // Null for one that isn't there.
  const dictionary::PzDict* Find(int32_t type) const {
    return (type == kMainDict ? main : type == kAlternativeDict ? alternative : user).get();
  }
  // Whether the user's dictionary or that one has the word, or the flags say that it needs none.
  bool Know(std::string_view word, const dictionary::PzDict* first) const;
  // The same with the one that the flags choose; false without any dictionary.
  bool Know(std::string_view word) const;
};

bool HasDigit(std::string_view word);
// Words are cut where dictionaries end.
std::string_view Cut(const char* word);

// Null without a path, without the file or when it is broken.
std::unique_ptr<dictionary::PzDict> LoadDictFile(const char* path);
// An image tells its own length. Null makes an empty dictionary.
std::unique_ptr<dictionary::PzDict> LoadDictImage(const void* image);
// With a few words.
std::unique_ptr<dictionary::PzDict> FirstUserDict();
// Without the file that one.
std::unique_ptr<dictionary::PzDict> LoadUserDictFile(const char* path);
std::unique_ptr<dictionary::PzDict> InternetDict(const dictionary::PzDict* user);

// The list of HWR_SpellCheckWord, which answers the same.
int32_t WriteSuggestions(std::string_view word, const dictionary::PzDict* main, const dictionary::PzDict* user,
                         int32_t flags, char* buffer, int32_t size);

}  // namespace recognizer
