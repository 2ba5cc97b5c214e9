// The part of the C interface that loads, changes and asks dictionaries.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <span>
#include <string_view>

#include "dictionary/spellcheck.h"
#include "lowlevel/base.h"
#include "porting/files.h"
#include "recognizer/instance.h"

using dictionary::PzDict;
using namespace recognizer;

namespace {

// PaddedImage appends these zeros and HWR_GetDictionaryLength adds their number to the bare image.
// Both must use the same constant, or the length told beforehand would differ from the data handed
// out.
constexpr size_t kPadding = 20;  // zeros behind a saved image, which count as its length
constexpr std::string_view kDelimiters = ".,;:\"?!()[] \t\r\n";

bool IsEmpty(const char* text) { return text == nullptr || *text == '\0'; }

bool WriteFile(const char* path, std::string_view data) {
  return kavrin::ReplaceFile(path, std::as_bytes(std::span(data)));
}

std::string PaddedImage(const PzDict& dict) {
  const std::vector<std::byte> image = dict.Save();
  std::string padded(reinterpret_cast<const char*>(image.data()), image.size());
  return padded.append(kPadding, '\0');
}

}  // namespace

// An answer of 0 has two meanings. With an empty path LoadDictFile gives null, which is stored, so
// the old dictionary is gone. With a path that can't be loaded the function leaves before the
// move, and the old dictionary stays.
int32_t HWR_LoadAlternativeDict(HWRRecognizer hwr, const char* path) {
  return With(hwr, 0, [&](Instance& instance) {
    auto dict = LoadDictFile(path);
    if (dict == nullptr && !IsEmpty(path)) return false;
    instance.dicts.alternative = std::move(dict);
    return instance.dicts.alternative != nullptr;
  });
}

int32_t HWR_NewUserDict(HWRRecognizer hwr) {
  return With(hwr, 0, [](Instance& instance) {
    instance.dicts.user = PzDict::Make({});
    return 1;
  });
}

// A missing file is no failure, since LoadUserDictFile then starts a new dictionary. Null comes
// from a damaged file, and then the dictionary in use stays.
int32_t HWR_ReloadUserDict(HWRRecognizer hwr, const char* path) {
  return With(hwr, 0, [&](Instance& instance) {
    auto dict = LoadUserDictFile(path);
    if (dict == nullptr) return 0;
    instance.dicts.user = std::move(dict);
    return 1;
  });
}

// The file is written before the dictionary is exchanged. When writing fails, the recogniser keeps
// its old words and the answer is 0.
int32_t HWR_ResetUserDict(HWRRecognizer hwr, const char* path) {
  if (IsEmpty(path)) return 0;
  return With(hwr, 0, [&](Instance& instance) {
    auto dict = FirstUserDict();
    if (!WriteFile(path, PaddedImage(*dict))) return 0;
    instance.dicts.user = std::move(dict);
    return 1;
  });
}

// Without a user dictionary there is nothing to save: that counts as success, and the file is not
// touched.
int32_t HWR_SaveUserDict(HWRRecognizer hwr, const char* path) {
  if (IsEmpty(path)) return 0;
  return With(hwr, 0, [&](const Instance& instance) {
    const PzDict* dict = instance.dicts.user.get();
    return dict == nullptr || WriteFile(path, PaddedImage(*dict));
  });
}

// Takes the words of a plain text, parted by white space, in place of the old user dictionary;
// nothing is merged. The old one stays when the file can't be read or holds a zero byte.
int32_t HWR_ImportUserDictionary(HWRRecognizer hwr, const char* path) {
  return With(hwr, 0, [&](Instance& instance) {
    kavrin::MutableArray<std::byte> bytes;
    if (!kavrin::ReadFile(path, &bytes)) return 0;
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    // A text of wide characters has no word that could be read.
    if (text.find('\0') != text.npos) return 0;
    std::vector<dictionary::DictWord> words;
    for (auto at = text.begin(); at != text.end();) {
      const auto end = std::find_if(at, text.end(), lowlevel::IsSpace);
      // A longer word is cut, not refused. The 0 is the same second value that
      // HWR_AddUserWordToDict passes for its words.
      words.push_back({std::string(std::string_view(at, end).substr(0, dictionary::kMaxWord)), 0});
      at = std::find_if_not(end, text.end(), lowlevel::IsSpace);
    }
    instance.dicts.user = PzDict::Make(std::move(words));
    return 1;
  });
}

// Puts a carriage return behind each word, which HWR_ImportUserDictionary reads as white space.
// With no words it removes the file and answers 0, so 0 doesn't always mean that writing failed.
int32_t HWR_ExportUserDictionary(HWRRecognizer hwr, const char* path) {
  if (IsEmpty(path)) return 0;
  return With(hwr, 0, [&](const Instance& instance) {
    std::string text;
    dictionary::EnumWords(instance.dicts.user.get(), [&](const char* word) {
      text.append(word).push_back('\r');
      return true;
    });
    if (!text.empty()) return WriteFile(path, text);
    std::remove(path);
    return false;
  });
}

int32_t HWR_EnumUserWords(HWRRecognizer hwr, int32_t (*callback)(const char*, void*), void* argument) {
  return With(hwr, 0, [&](const Instance& instance) {
    // Without a callback each word counts as accepted, so a caller can pass null just to get the
    // number of words.
    return dictionary::EnumWords(instance.dicts.user.get(), [&](const char* word) {
      return callback == nullptr || callback(word, argument) != 0;
    });
  });
}

// With a filter only the first run of characters outside kDelimiters is added: ", (hello) you"
// gives "hello". Without one the text is taken as it is, so "(a" keeps its bracket.
int32_t HWR_AddUserWordToDict(HWRRecognizer hwr, const char* word, int8_t filter) {
  if (word == nullptr) return 0;
  return With(hwr, 0, [&](Instance& instance) {
    if (instance.dicts.user == nullptr) return false;
    std::string_view text(word);
    if (filter) {
      // A text of nothing but delimiters gives npos, which std::min turns into the text's size. So
      // the text becomes empty; remove_prefix must not go beyond the end.
      text.remove_prefix(std::min(text.find_first_not_of(kDelimiters), text.size()));
      text = text.substr(0, text.find_first_of(kDelimiters));
    }
    // Cut after filtering, so that leading delimiters don't use up the length allowed.
    text = text.substr(0, dictionary::kMaxWord);
    if (!instance.dicts.user->AddWord(text, 0)) return false;
    // Dicts::users() prefers the internet dictionary to the user's, so a new word must go into
    // both to be found at once. The answer depends on the user dictionary alone.
    if (PzDict* internet = instance.dicts.internet.get()) internet->AddWord(text, 0);
    return true;
  });
}

int32_t HWR_HasDictionaryChanged(HWRRecognizer hwr, int32_t type) {
  return With(hwr, 0, [&](const Instance& instance) {
    const PzDict* dict = instance.dicts.Find(type);
    return dict != nullptr && dict->changed();
  });
}

// Builds the whole image just to measure it, so it costs as much as saving. Without the dictionary
// it is 0, with no padding.
int32_t HWR_GetDictionaryLength(HWRRecognizer hwr, int32_t type) {
  return With(hwr, 0, [&](const Instance& instance) {
    const PzDict* dict = instance.dicts.Find(type);
    return dict ? dict->Save().size() + kPadding : 0;
  });
}

// The caller owns the block and gives it back with free, which is why it comes from malloc. The
// pointer is cleared before anything can fail, so it is null whenever the answer is 0.
int32_t HWR_GetDictionaryData(HWRRecognizer hwr, void** data, int32_t type) {
  if (data == nullptr) return 0;
  *data = nullptr;
  return With(hwr, 0, [&](const Instance& instance) -> size_t {
    const PzDict* dict = instance.dicts.Find(type);
    if (dict == nullptr) return 0;
    const std::string image = PaddedImage(*dict);
    *data = std::malloc(image.size());
    if (*data == nullptr) return 0;
    std::memcpy(*data, image.data(), image.size());
    return image.size();
  });
}

int32_t HWR_IsWordInDict(HWRRecognizer hwr, const char* word) {
  if (word == nullptr) return 0;
  return With(hwr, 0, [&](const Instance& instance) { return instance.dicts.Know(Cut(word)); });
}

// The answer points into the recogniser and lasts until the next call that gets as far as storing
// its word, or until the recogniser is freed.
const char* HWR_WordFlipCase(HWRRecognizer hwr, const char* word) {
  if (IsEmpty(word)) return nullptr;
  return With(hwr, static_cast<const char*>(nullptr), [&](Instance& instance) -> const char* {
    const Dicts& dicts = instance.dicts;
    if (!dicts.main && !dicts.user) return nullptr;
    std::string flipped(Cut(word));
    // Two capitals at the start mean a word in capitals. It is lowered first, so that "HELLO"
    // becomes "hello" and then "Hello", while "Paris" just becomes "paris".
    if (flipped.size() > 1 && dictionary::IsAllCapitals(std::string_view(flipped).substr(0, 2))) {
      lowlevel::StrLwr(flipped.data());
    }
    char& first = flipped[0];
    first = static_cast<char>(lowlevel::IsUpper(first) ? lowlevel::ToLower(first) : lowlevel::ToUpper(first));
    // Stored before the look-up, so even a call that answers null ends the life of an earlier
    // answer.
    instance.flipped = std::move(flipped);
    return dicts.Know(instance.flipped, dicts.main.get()) ? instance.flipped.c_str() : nullptr;
  });
}

// Answers -1 for unusable arguments, 1 with an empty buffer for words that pass by their digits or
// capitals, and otherwise what WriteSuggestions says.
int32_t HWR_SpellCheckWord(HWRRecognizer hwr, const char* word, char* buffer, int32_t size, int32_t flags) {
  if (word == nullptr || buffer == nullptr || size < 1) return -1;
  return With(hwr, -1, [&](const Instance& instance) {
    const Dicts& dicts = instance.dicts;
    // A rule holds when either the recogniser's own flags or those of this call ask for it. The
    // two sets have different constants, so each test needs both.
    const auto is_set = [&](uint32_t own, int32_t asked) { return (dicts.flags & own) || (flags & asked); };
    const std::string_view text = Cut(word);
    buffer[0] = '\0';
    if (is_set(HWR_KNOW_NUMBERS, HWR_SPELL_KNOW_NUMBERS) && HasDigit(text)) return 1;
    if (is_set(HWR_KNOW_CAPITALS, HWR_SPELL_KNOW_CAPITALS) && dictionary::IsAllCapitals(text)) return 1;
    const bool alternative = is_set(HWR_USE_ALTERNATIVE_DICT, HWR_SPELL_ALTERNATIVE_DICT);
    // The alternative dictionary takes the place of the main one and is not asked besides it. If
    // the chosen one is missing, the answer is 0 and the buffer stays empty, even when there is a
    // user dictionary.
    const PzDict* main = dicts.Find(alternative ? kAlternativeDict : kMainDict);
    if (main == nullptr) return 0;
    return WriteSuggestions(text, main, is_set(HWR_USE_USER_DICT, HWR_SPELL_USER_DICT) ? dicts.users() : nullptr, flags,
                            buffer, size);
  });
}
