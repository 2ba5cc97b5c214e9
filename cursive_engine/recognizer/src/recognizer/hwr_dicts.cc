// The part of the C interface that loads, changes and asks dictionaries.
#include "recognizer/hwr_dicts.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <iterator>
#include <span>
#include <string_view>

#include "dictionary/spellcheck.h"
#include "lowlevel/base.h"
#include "porting/files.h"

namespace recognizer {

namespace {

using dictionary::PzDict;

constexpr size_t kPadding = 20;  // zeros behind a saved image, which count as its length
constexpr std::string_view kDelimiters = ".,;:\"?!()[] \t\r\n";
constexpr std::string_view kEndOfSuggestion = "\1";

// What a new user dictionary starts with: words that are younger than most word lists.
constexpr const char* kFirstWords[] = {"smartphone", "touchscreen", "stylus", "tablet",  "laptop",
                                       "website",    "email",       "online", "podcast", "emoji"};

// What addresses are made of. Endings are known with and without their dot.
constexpr const char* kAddressParts[] = {
    "www",    "www.",  "http", "http:",  "http://", "https", "https:", "https://", "ftp",  "ftp:",
    "ftp://", "//",    "/",    "@",      "&",       "%",     ".",      "mail",     "news", "blog",
    "shop",   "forum", "wiki", "search", "login",   "home",  "html",   "weather",  "maps", "photos",
};
constexpr const char* kEndings[] = {".com", ".org", ".net", ".edu", ".gov", ".info", ".biz", ".eu",
                                    ".uk",  ".de",  ".fr",  ".es",  ".it",  ".nl",   ".dk",  ".se",
                                    ".no",  ".fi",  ".pt",  ".br",  ".ca",  ".ch",   ".at",  ".us"};
static_assert(std::size(kAddressParts) + 2 * std::size(kEndings) == 78);

bool IsEmpty(const char* text) { return text == nullptr || *text == '\0'; }

bool ReadFile(const char* path, std::string* data) {
  kavrin::MutableArray<std::byte> bytes;
  if (!kavrin::ReadFile(path, &bytes)) return false;
  data->assign(reinterpret_cast<const char*>(bytes.data()), bytes.size());
  return true;
}

bool WriteFile(const char* path, std::string_view data) {
  return kavrin::ReplaceFile(path, std::as_bytes(std::span(data)));
}

std::unique_ptr<PzDict> Load(std::string_view image) {
  return PzDict::Load({reinterpret_cast<const std::byte*>(image.data()), image.size()});
}

std::unique_ptr<PzDict> NewDict() { return PzDict::Make({}); }

std::unique_ptr<PzDict> FirstUserDict() {
  auto dict = NewDict();
  for (const char* word : kFirstWords) dict->AddWord(word, 0);
  return dict;
}

std::string PaddedImage(const PzDict& dict) {
  const std::vector<std::byte> image = dict.Save();
  std::string padded(reinterpret_cast<const char*>(image.data()), image.size());
  return padded.append(kPadding, '\0');
}

const PzDict* DictOf(HWRRecognizer hwr, int32_t type) {
  if (hwr == nullptr) return nullptr;
  const Dicts& dicts = *DictsOf(hwr);
  return (type == kMainDict ? dicts.main : type == kAlternativeDict ? dicts.alternative : dicts.user).get();
}

std::string_view Cut(const char* word) { return {word, strnlen(word, dictionary::kMaxWord)}; }

bool HasDigit(std::string_view word) { return std::any_of(word.begin(), word.end(), lowlevel::IsDigit); }

bool IsKnown(const Dicts& dicts, std::string_view word, const PzDict* first) {
  if (dicts.flags & HWR_KNOW_NUMBERS && HasDigit(word)) return true;
  if (dicts.flags & HWR_KNOW_CAPITALS && dictionary::IsAllCapitals(word)) return true;
  return dictionary::IsKnown(word, first, dicts.flags & HWR_USE_USER_DICT ? dicts.users() : nullptr);
}

}  // namespace

std::unique_ptr<PzDict> LoadDictFile(const char* path) {
  std::string image;
  return ReadFile(path, &image) ? Load(image) : nullptr;
}

std::unique_ptr<PzDict> LoadUserDictFile(const char* path) {
  std::error_code error;
  const bool missing = !IsEmpty(path) && !std::filesystem::exists(path, error) && !error;
  return missing ? FirstUserDict() : LoadDictFile(path);
}

std::unique_ptr<PzDict> InternetDict(const PzDict* user) {
  std::vector<dictionary::DictWord> words;
  dictionary::EnumWords(user, [&](const char* word) {
    words.push_back({word, 0});
    return true;
  });
  auto dict = PzDict::Make(std::move(words));
  for (const char* part : kAddressParts) dict->AddWord(part, 0);
  for (const char* ending : kEndings) {
    dict->AddWord(ending, 0);
    dict->AddWord(ending + 1, 0);
  }
  return dict;
}

int32_t WriteSuggestions(std::string_view word, const PzDict* main, const PzDict* user, int32_t flags, char* buffer,
                         int32_t size) {
  if (word.empty() || word.size() >= dictionary::kMaxWord || size <= dictionary::kMaxWord ||
      word.size() + 3 > static_cast<size_t>(size))
    return 1;
  std::string list = std::string(word).append(kEndOfSuggestion);
  for (const std::string& suggestion : dictionary::Suggest(word, main, user, flags & HWR_SPELL_COMPLETE)) {
    // Its own end, the list's and the closing zero.
    if (list.size() + suggestion.size() + 3 > static_cast<size_t>(size)) break;
    list.append(suggestion).append(kEndOfSuggestion);
  }
  list.append(kEndOfSuggestion);
  std::memcpy(buffer, list.c_str(), list.size() + 1);
  return 0;
}

}  // namespace recognizer

using namespace recognizer;

int32_t HWR_LoadAlternativeDict(HWRRecognizer hwr, const char* path) {
  if (hwr == nullptr) return 0;
  auto dict = LoadDictFile(path);
  if (dict == nullptr && !IsEmpty(path)) return 0;
  DictsOf(hwr)->alternative = std::move(dict);
  return DictsOf(hwr)->alternative != nullptr;
}

int32_t HWR_NewUserDict(HWRRecognizer hwr) {
  if (hwr == nullptr) return 0;
  DictsOf(hwr)->user = NewDict();
  return 1;
}

int32_t HWR_ReloadUserDict(HWRRecognizer hwr, const char* path) {
  auto dict = hwr ? LoadUserDictFile(path) : nullptr;
  if (dict == nullptr) return 0;
  DictsOf(hwr)->user = std::move(dict);
  return 1;
}

int32_t HWR_ResetUserDict(HWRRecognizer hwr, const char* path) {
  if (hwr == nullptr || IsEmpty(path)) return 0;
  auto dict = FirstUserDict();
  if (!WriteFile(path, PaddedImage(*dict))) return 0;
  DictsOf(hwr)->user = std::move(dict);
  return 1;
}

int32_t HWR_SaveUserDict(HWRRecognizer hwr, const char* path) {
  if (hwr == nullptr || IsEmpty(path)) return 0;
  const PzDict* dict = DictsOf(hwr)->user.get();
  return dict == nullptr || WriteFile(path, PaddedImage(*dict));
}

int32_t HWR_ImportUserDictionary(HWRRecognizer hwr, const char* path) {
  std::string text;
  if (hwr == nullptr || !ReadFile(path, &text)) return 0;
  std::vector<dictionary::DictWord> words;
  for (auto at = text.begin(); at != text.end();) {
    const auto end = std::find_if(at, text.end(), lowlevel::IsSpace);
    words.push_back({std::string(std::string_view(at, end).substr(0, dictionary::kMaxWord)), 0});
    at = std::find_if_not(end, text.end(), lowlevel::IsSpace);
  }
  DictsOf(hwr)->user = PzDict::Make(std::move(words));
  return 1;
}

int32_t HWR_ExportUserDictionary(HWRRecognizer hwr, const char* path) {
  if (hwr == nullptr || IsEmpty(path)) return 0;
  std::string text;
  dictionary::EnumWords(DictsOf(hwr)->user.get(), [&](const char* word) {
    text.append(word).push_back('\r');
    return true;
  });
  if (!text.empty()) return WriteFile(path, text);
  std::remove(path);
  return 0;
}

int32_t HWR_EnumUserWords(HWRRecognizer hwr, int32_t (*callback)(const char*, void*), void* argument) {
  return dictionary::EnumWords(DictOf(hwr, kUserDict),
                               [&](const char* word) { return callback == nullptr || callback(word, argument) != 0; });
}

int32_t HWR_AddUserWordToDict(HWRRecognizer hwr, const char* word, int8_t filter) {
  if (hwr == nullptr || word == nullptr || DictsOf(hwr)->user == nullptr) return 0;
  std::string_view text(word);
  if (filter) {
    text.remove_prefix(std::min(text.find_first_not_of(kDelimiters), text.size()));
    text = text.substr(0, text.find_first_of(kDelimiters));
  }
  text = text.substr(0, dictionary::kMaxWord);
  if (!DictsOf(hwr)->user->AddWord(text, 0)) return 0;
  if (PzDict* internet = DictsOf(hwr)->internet.get()) internet->AddWord(text, 0);
  return 1;
}

int32_t HWR_HasDictionaryChanged(HWRRecognizer hwr, int32_t type) {
  const PzDict* dict = DictOf(hwr, type);
  return dict != nullptr && dict->changed();
}

int32_t HWR_GetDictionaryLength(HWRRecognizer hwr, int32_t type) {
  const PzDict* dict = DictOf(hwr, type);
  return dict ? static_cast<int32_t>(dict->Save().size() + kPadding) : 0;
}

int32_t HWR_GetDictionaryData(HWRRecognizer hwr, void** data, int32_t type) {
  if (data == nullptr) return 0;
  *data = nullptr;
  const PzDict* dict = DictOf(hwr, type);
  if (dict == nullptr) return 0;
  const std::string image = PaddedImage(*dict);
  *data = std::malloc(image.size());
  if (*data == nullptr) return 0;
  std::memcpy(*data, image.data(), image.size());
  return static_cast<int32_t>(image.size());
}

int32_t HWR_IsWordInDict(HWRRecognizer hwr, const char* word) {
  if (hwr == nullptr || IsEmpty(word)) return 0;
  const Dicts& dicts = *DictsOf(hwr);
  if (!dicts.main && !dicts.user) return 0;
  return IsKnown(dicts, Cut(word), DictOf(hwr, dicts.flags & HWR_USE_ALTERNATIVE_DICT ? kAlternativeDict : kMainDict));
}

const char* HWR_WordFlipCase(HWRRecognizer hwr, const char* word) {
  if (hwr == nullptr || IsEmpty(word)) return nullptr;
  Dicts& dicts = *DictsOf(hwr);
  if (!dicts.main && !dicts.user) return nullptr;
  std::string flipped(Cut(word));
  if (flipped.size() > 1 && dictionary::IsAllCapitals(std::string_view(flipped).substr(0, 2))) {
    lowlevel::StrLwr(flipped.data());
  }
  char& first = flipped[0];
  first = static_cast<char>(lowlevel::IsUpper(first) ? lowlevel::ToLower(first) : lowlevel::ToUpper(first));
  dicts.flipped = std::move(flipped);
  return IsKnown(dicts, dicts.flipped, dicts.main.get()) ? dicts.flipped.c_str() : nullptr;
}

int32_t HWR_SpellCheckWord(HWRRecognizer hwr, const char* word, char* buffer, int32_t size, int32_t flags) {
  if (hwr == nullptr || word == nullptr || buffer == nullptr || size < 1) return -1;
  const Dicts& dicts = *DictsOf(hwr);
  const auto is_set = [&](uint32_t own, int32_t asked) { return (dicts.flags & own) || (flags & asked); };
  const std::string_view text = Cut(word);
  buffer[0] = '\0';
  if (is_set(HWR_KNOW_NUMBERS, HWR_SPELL_KNOW_NUMBERS) && HasDigit(text)) return 1;
  if (is_set(HWR_KNOW_CAPITALS, HWR_SPELL_KNOW_CAPITALS) && dictionary::IsAllCapitals(text)) return 1;
  const bool alternative = is_set(HWR_USE_ALTERNATIVE_DICT, HWR_SPELL_ALTERNATIVE_DICT);
  const PzDict* main = DictOf(hwr, alternative ? kAlternativeDict : kMainDict);
  if (main == nullptr) return 0;
  return WriteSuggestions(text, main, is_set(HWR_USE_USER_DICT, HWR_SPELL_USER_DICT) ? dicts.users() : nullptr, flags,
                          buffer, size);
}
