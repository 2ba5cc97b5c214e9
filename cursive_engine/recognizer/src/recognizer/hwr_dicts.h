// The dictionaries of a recogniser behind the C interface, and what decides which of them count.
#pragma once

#include <scrb/hwr.h>

#include <memory>
#include <string>
#include <string_view>

#include "dictionary/pzdict.h"

namespace recognizer {

enum DictType : int32_t { kMainDict = 0, kAlternativeDict = 1, kUserDict = 2 };

struct Dicts {
  uint32_t flags = 0x3F06;
  std::unique_ptr<dictionary::PzDict> main, alternative, user;
  std::unique_ptr<dictionary::PzDict> internet;  // parts of addresses and the user's words, in HWR_INTERNET
  const dictionary::PzDict* users() const { return internet ? internet.get() : user.get(); }
  std::string flipped;  // the answer of HWR_WordFlipCase
};

// Null for null. Nothing reads the dictionaries until the next stroke.
Dicts* DictsOf(HWRRecognizer hwr);

// Null without a path, without the file or when it is broken.
std::unique_ptr<dictionary::PzDict> LoadDictFile(const char* path);
// Without the file a new one with a few words.
std::unique_ptr<dictionary::PzDict> LoadUserDictFile(const char* path);
std::unique_ptr<dictionary::PzDict> InternetDict(const dictionary::PzDict* user);

// The list of HWR_SpellCheckWord, which answers the same.
int32_t WriteSuggestions(std::string_view word, const dictionary::PzDict* main, const dictionary::PzDict* user,
                         int32_t flags, char* buffer, int32_t size);

}  // namespace recognizer
