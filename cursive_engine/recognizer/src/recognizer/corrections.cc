#include "recognizer/corrections.h"

#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <utility>

#include "lowlevel/base.h"
#include "porting/files.h"

using dictionary::Learner;
using dictionary::WordList;
using kavrin::ReplaceFile;
using recognizer::Corrections;
using recognizer::CorrectionsOf;

namespace recognizer {
namespace {

bool EqualInAnyCase(const std::string& a, const std::string& b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                    [](char x, char y) { return lowlevel::ToLower(x & 0xFF) == lowlevel::ToLower(y & 0xFF); });
}

// Always written with a capital; the last one for its frequency.
constexpr const char* kNames[] = {"Monday",    "Tuesday",  "Wednesday", "Thursday", "Friday",   "Saturday", "Sunday",
                                  "January",   "February", "March",     "April",    "June",     "July",     "August",
                                  "September", "October",  "November",  "December", "Christmas"};

// A word that no dictionary has gets capitals everywhere, at its beginning or nowhere.
std::string RepairCase(std::string word, bool english) {
  const auto upper = [&](size_t i) { return lowlevel::IsUpper(word[i] & 0xFF); };
  if (lowlevel::IsLower(word[0] & 0xFF)) {
    lowlevel::StrLwr(word.data());
  } else if (word.size() > 2 && upper(0) && upper(1) &&
             std::any_of(word.begin(), word.end(), [](char c) { return lowlevel::IsLower(c & 0xFF); })) {
    lowlevel::StrLwr(word.data() + 1);
  }
  for (const char* name : kNames) {
    if (english && EqualInAnyCase(word, name)) return name;
  }
  return word;
}

void RepairCases(HWRRecognizer hwr, std::vector<Word::Reading>* readings) {
  const bool english = HWR_GetLanguageID(hwr) == HWR_ENGLISH;
  std::vector<Word::Reading> repaired;
  for (Word::Reading& r : *readings) {
    if (!r.text.empty() && !HWR_IsWordInDict(hwr, r.text.c_str())) r.text = RepairCase(std::move(r.text), english);
    const bool known =
        std::any_of(repaired.begin(), repaired.end(), [&](const Word::Reading& other) { return other.text == r.text; });
    if (!known) repaired.push_back(std::move(r));
  }
  *readings = std::move(repaired);
}

// Of readings whose first is in no dictionary, the best that is; -1 for none.
int FirstKnown(HWRRecognizer hwr, const std::vector<Word::Reading>& readings) {
  const auto known = std::find_if(readings.begin(), readings.end(),
                                  [&](const Word::Reading& r) { return HWR_IsWordInDict(hwr, r.text.c_str()) != 0; });
  return known == readings.begin() || known == readings.end() ? -1 : static_cast<int>(known - readings.begin());
}

// A capital at the beginning stays when the word behind it changes.
std::string WithCapitalOf(const std::string& first, std::string text) {
  if (lowlevel::IsUpper(first[0] & 0xFF)) text[0] = static_cast<char>(lowlevel::ToUpper(text[0] & 0xFF));
  return text;
}

}  // namespace

void Correct(HWRRecognizer hwr, Word* word) {
  const Corrections& corrections = *CorrectionsOf(hwr);
  const uint32_t flags = HWR_GetRecognitionFlags(hwr);
  const int32_t mode = HWR_GetRecognitionMode(hwr);
  auto& readings = word->readings;
  if (readings.empty() || readings[0].text.empty()) return;
  if (mode == HWR_INTERNET) {
    for (Word::Reading& r : readings) lowlevel::StrLwr(r.text.data());
  } else if (mode != HWR_CAPITALS && flags & HWR_USE_WORD_LIST) {
    RepairCases(hwr, &readings);
  }
  const Word::Reading first = readings[0];

  std::string better;
  bool sure = false;
  if (flags & HWR_USE_WORD_LIST && corrections.list) {
    better = corrections.list->Correct(first.text);
    sure = !better.empty() && (corrections.list->Find(first.text)->flags & WordList::kSure ||
                               std::any_of(readings.begin() + 1, readings.end(),
                                           [&](const Word::Reading& r) { return EqualInAnyCase(r.text, better); }));
  }
  if (!sure) {
    int index = -1;
    if (flags & HWR_USE_LEARNER && corrections.learner && first.text.size() > 1) {
      std::vector<Learner::Reading> all;
      for (const Word::Reading& r : readings) all.push_back({r.text, static_cast<uint16_t>(r.weight)});
      if (HWR_IsWordInDict(hwr, first.text.c_str())) all[0].weight |= Learner::kKnown;
      index = corrections.learner->Better(all);
      if (index >= 0) better = WithCapitalOf(first.text, readings[index].text);
    }
    if (index < 0 && flags & HWR_ONLY_DICT && mode == HWR_TEXT) {
      index = FirstKnown(hwr, readings);
      if (index >= 0) better = readings[index].text;
    }
    if (index < 0) return;
    readings.erase(readings.begin() + index);
  }
  if (mode == HWR_INTERNET) lowlevel::StrLwr(better.data());
  std::erase_if(readings, [&](const Word::Reading& r) { return r.text == better; });
  readings.insert(readings.begin(), {better, first.weight});
}

}  // namespace recognizer

namespace {

bool IsText(const char* text) { return text != nullptr && *text != '\0'; }

template <typename T>
T* Get(std::optional<T> Corrections::*member, HWRRecognizer hwr) {
  Corrections* corrections = CorrectionsOf(hwr);
  return corrections && corrections->*member ? &*(corrections->*member) : nullptr;
}
WordList* ListOf(HWRRecognizer hwr) { return Get(&Corrections::list, hwr); }
Learner* LearnerOf(HWRRecognizer hwr) { return Get(&Corrections::learner, hwr); }

bool IsMissing(const char* path) { return access(path, F_OK) != 0 && errno == ENOENT; }

// A file that isn't there is created with what `fresh` has; one that can't be read stays as it is.
template <typename T>
int32_t Reload(std::optional<T>* slot, T fresh, const char* path) {
  if (IsMissing(path)) {
    if (!ReplaceFile(path, fresh.Save())) return 0;
  } else {
    kavrin::MutableArray<std::byte> bytes;
    if (!kavrin::ReadFile(path, &bytes) || !fresh.LoadFile(bytes)) return 0;
  }
  *slot = std::move(fresh);
  return 1;
}

template <typename T>
int32_t SetImage(std::optional<T>* slot, T fresh, const void* image) {
  if (image != nullptr && !fresh.LoadImage(image)) return 0;
  *slot = std::move(fresh);
  return 1;
}

int32_t HandOut(const std::vector<std::byte>& bytes, void** image) {
  *image = bytes.empty() ? nullptr : std::malloc(bytes.size());
  if (*image == nullptr) return 0;
  std::memcpy(*image, bytes.data(), bytes.size());
  return static_cast<int32_t>(bytes.size());
}

uint16_t Language(HWRRecognizer hwr) { return static_cast<uint16_t>(HWR_GetLanguageID(hwr)); }

uint16_t Marked(HWRRecognizer hwr, const char* word, uint16_t weight) {
  return std::strlen(word) < 2 || HWR_IsWordInDict(hwr, word) ? weight | HWR_KNOWN_WORD : weight;
}

}  // namespace

int32_t HWR_AddWordToWordList(HWRRecognizer hwr, const char* word, const char* replacement, uint32_t flags,
                              int32_t replace) {
  WordList* list = ListOf(hwr);
  return list && word && replacement && list->Add(word, replacement, flags, replace != 0);
}

int32_t HWR_EmptyWordList(HWRRecognizer hwr) {
  WordList* list = ListOf(hwr);
  if (list) list->Clear();
  return list != nullptr;
}

int32_t HWR_EnumWordList(HWRRecognizer hwr, HWRWordListCallback callback, void* argument) {
  const WordList* list = ListOf(hwr);
  if (!list) return 0;
  const std::vector<WordList::Entry> entries = list->entries();  // the callback may change the list
  for (const WordList::Entry& e : entries) {
    if (callback) callback(e.word.c_str(), e.replacement.c_str(), e.flags, argument);
  }
  return static_cast<int32_t>(entries.size());
}

int32_t HWR_SaveWordList(HWRRecognizer hwr, const char* path) {
  WordList* list = ListOf(hwr);
  return list && ReplaceFile(path, list->Save()) && !list->entries().empty();
}

int32_t HWR_ImportWordList(HWRRecognizer hwr, const char* path) {
  WordList* list = ListOf(hwr);
  if (!list || !IsText(path)) return 0;
  kavrin::MutableArray<std::byte> bytes;
  return !kavrin::ReadFile(path, &bytes) || list->Import({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

int32_t HWR_ExportWordList(HWRRecognizer hwr, const char* path) {
  const WordList* list = ListOf(hwr);
  if (!list || list->entries().empty()) return 0;
  const std::string text = list->Export();
  return ReplaceFile(path, std::as_bytes(std::span(text)));
}

int32_t HWR_ReloadAutoCorrector(HWRRecognizer hwr, const char* path) {
  if (!hwr || !IsText(path)) return 0;
  return IsMissing(path) ? HWR_ResetAutoCorrector(hwr, path)
                         : Reload(&CorrectionsOf(hwr)->list, WordList(Language(hwr)), path);
}

int32_t HWR_ResetAutoCorrector(HWRRecognizer hwr, const char* path) {
  if (!hwr) return 0;
  WordList list = WordList::Default(Language(hwr));
  if (!ReplaceFile(path, list.Save())) return 0;
  CorrectionsOf(hwr)->list = std::move(list);
  return 1;
}

int32_t HWR_SetAutocorrectorData(HWRRecognizer hwr, const void* image) {
  if (!hwr) return 0;
  std::optional<WordList>& list = CorrectionsOf(hwr)->list;
  if (SetImage(&list, WordList(Language(hwr)), image)) return 1;
  if (list) return 0;
  list = WordList::Default(Language(hwr));
  return 1;
}

int32_t HWR_GetAutocorrectorData(HWRRecognizer hwr, void** image) {
  if (!image) return 0;
  *image = nullptr;
  WordList* list = ListOf(hwr);
  return list && !list->entries().empty() ? HandOut(list->Save(), image) : 0;
}

char* HWR_AutocorrectWord(HWRRecognizer hwr, const char* word) {
  const WordList* list = ListOf(hwr);
  const std::string text = list && word ? list->Correct(word) : "";
  return text.empty() ? nullptr : strdup(text.c_str());
}

int32_t HWR_LearnNewWord(HWRRecognizer hwr, const char* word, uint16_t weight) {
  Learner* learner = LearnerOf(hwr);
  if (!learner || !IsText(word) || !(HWR_GetRecognitionFlags(hwr) & HWR_USE_LEARNER)) return 0;
  return learner->Learn(word, HWR_IsWordInDict(hwr, word) ? weight | HWR_KNOWN_WORD : weight);
}

int32_t HWR_ReplaceWord(HWRRecognizer hwr, const char* old_word, uint16_t old_weight, const char* new_word,
                        uint16_t new_weight) {
  Learner* learner = LearnerOf(hwr);
  if (!learner || !IsText(old_word) || !IsText(new_word) || !(HWR_GetRecognitionFlags(hwr) & HWR_USE_LEARNER)) return 0;
  return learner->Replace(old_word, Marked(hwr, old_word, old_weight), new_word, Marked(hwr, new_word, new_weight));
}

int32_t HWR_AnalyzeWordList(HWRRecognizer hwr, const char* readings, char* out) {
  const Learner* learner = LearnerOf(hwr);
  if (!learner || !readings || !out) return 0;
  std::vector<Learner::Reading> all;
  for (const char* end; *(end = readings + std::strcspn(readings, "\1\2")) != '\0'; readings = end + 1) {
    if (end != readings) all.push_back({std::string(readings, end), 0});
    if (*end == 2) break;
  }
  if (all.size() < 2) return 0;
  for (const Learner::Reading& r : learner->Sort(std::move(all))) {
    std::memcpy(out, r.text.c_str(), r.text.size() + 1);
    out += r.text.size() + 1;
  }
  *out = '\0';
  return 1;
}

int32_t HWR_SaveLearner(HWRRecognizer hwr, const char* path) {
  Learner* learner = LearnerOf(hwr);
  return learner && !learner->words().empty() && ReplaceFile(path, learner->Save());
}

int32_t HWR_ReloadLearner(HWRRecognizer hwr, const char* path) {
  return hwr && IsText(path) && Reload(&CorrectionsOf(hwr)->learner, Learner(Language(hwr)), path);
}

int32_t HWR_ResetLearner(HWRRecognizer hwr, const char* path) {
  if (!hwr) return 0;
  if (IsText(path)) std::remove(path);
  CorrectionsOf(hwr)->learner.emplace(Language(hwr));
  return 1;
}

int32_t HWR_SetLearnerData(HWRRecognizer hwr, const void* image) {
  return hwr && SetImage(&CorrectionsOf(hwr)->learner, Learner(Language(hwr)), image);
}

int32_t HWR_GetLearnerData(HWRRecognizer hwr, void** image) {
  if (!image) return 0;
  *image = nullptr;
  Learner* learner = LearnerOf(hwr);
  return learner ? HandOut(learner->Save(), image) : 0;
}
