/*
 * Loads, builds and questions the dictionaries of a recogniser. Dicts::Know decides whether a word
 * needs no correction, first by the flags and then by the dictionaries that these select. The
 * loaders return null for what can't be read, apart from a user dictionary whose file doesn't
 * exist yet, which starts with a few words.
 */
#include "recognizer/dicts.h"

#include <scrb/hwr.h>

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <iterator>

#include "dictionary/spellcheck.h"
#include "lowlevel/base.h"
#include "porting/files.h"

namespace recognizer {

using dictionary::PzDict;

namespace {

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
// 30 parts and 24 endings, each counted twice because InternetDict adds it with and without its
// dot.
static_assert(std::size(kAddressParts) + 2 * std::size(kEndings) == 78);

}  // namespace

bool HasDigit(std::string_view word) { return std::any_of(word.begin(), word.end(), lowlevel::IsDigit); }

// The view points into the caller's string and holds at most kMaxWord characters; strnlen stops
// there even if no zero has come.
std::string_view Cut(const char* word) { return {word, strnlen(word, dictionary::kMaxWord)}; }

// The flags come first, so with HWR_KNOW_NUMBERS a word such as "a4" is known whatever the
// dictionaries hold.
bool Dicts::Know(std::string_view word, const PzDict* first) const {
  if (flags & HWR_KNOW_NUMBERS && HasDigit(word)) return true;
  if (flags & HWR_KNOW_CAPITALS && dictionary::IsAllCapitals(word)) return true;
  return dictionary::IsKnown(word, first, flags & HWR_USE_USER_DICT ? users() : nullptr);
}

// An alternative dictionary alone isn't enough: without main and user dictionary the answer is
// false. So it is for an empty word.
bool Dicts::Know(std::string_view word) const {
  return (main || user) && !word.empty() &&
         Know(word, Find(flags & HWR_USE_ALTERNATIVE_DICT ? kAlternativeDict : kMainDict));
}

std::unique_ptr<PzDict> LoadDictFile(const char* path) {
  kavrin::MutableArray<std::byte> image;
  return kavrin::ReadFile(path, &image) ? PzDict::Load({image.begin(), image.size()}) : nullptr;
}

std::unique_ptr<PzDict> LoadDictImage(const void* image) {
  if (image == nullptr) return PzDict::Make({});
  return PzDict::Load({static_cast<const std::byte*>(image), dictionary::ImageSize(image)});
}

std::unique_ptr<PzDict> FirstUserDict() {
  auto dict = PzDict::Make({});
  for (const char* word : kFirstWords) dict->AddWord(word, 0);
  return dict;
}

std::unique_ptr<PzDict> LoadUserDictFile(const char* path) {
  std::error_code error;
  // A path that can't be examined sets error and doesn't count as missing. Such a file, or a
  // broken one, goes to LoadDictFile instead of being taken for a fresh start.
  const bool missing = path != nullptr && *path != '\0' && !std::filesystem::exists(path, error) && !error;
  return missing ? FirstUserDict() : LoadDictFile(path);
}

std::unique_ptr<PzDict> InternetDict(const PzDict* user) {
  std::vector<dictionary::DictWord> words;
  // The words are copied, so what the user's dictionary gains later doesn't appear here until this
  // is called again.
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
  // The test against kMaxWord also catches a negative size before the cast below would make it
  // huge. The 3 are the mark behind the word, the one that ends the list, and the zero.
  if (word.empty() || word.size() >= dictionary::kMaxWord || size <= dictionary::kMaxWord ||
      word.size() + 3 > static_cast<size_t>(size))
    return 1;
  std::string list = std::string(word).append(kEndOfSuggestion);
  // With "the" suggested for "tne" the list is "tne", \1, "the", \1, \1 and a zero, 10 bytes in
  // all. The first suggestion that doesn't fit ends the list, even if a shorter one would follow.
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
