// The part of the C interface for the autocorrector's word list and the learner.
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <span>
#include <utility>

#include "porting/files.h"
#include "recognizer/instance.h"

using dictionary::Learner;
using dictionary::WordList;
using kavrin::ReplaceFile;
using recognizer::Corrections;
using recognizer::Instance;
using recognizer::With;

namespace {

bool IsText(const char* text) { return text != nullptr && *text != '\0'; }

// As With, for those who need a list or a learner; without one the answer is 0.
template <typename T, typename Function>
int32_t WithOwn(std::optional<T> Corrections::*member, HWRRecognizer hwr, Function function) {
  return With(hwr, 0, [&](Instance& instance) {
    std::optional<T>& own = instance.corrections.*member;
    return own ? static_cast<int32_t>(function(*own, instance)) : 0;
  });
}
template <typename Function>
int32_t WithList(HWRRecognizer hwr, Function function) {
  return WithOwn(&Corrections::list, hwr, function);
}
template <typename Function>
int32_t WithLearner(HWRRecognizer hwr, Function function) {
  return WithOwn(&Corrections::learner, hwr, function);
}

// Only ENOENT counts. A path that can't be reached for another reason must not look missing, or
// Reload would try to write a new file over one that exists.
bool IsMissing(const char* path) { return access(path, F_OK) != 0 && errno == ENOENT; }

// A file that isn't there is created with what `fresh` has; one that can't be read stays as it is.
template <typename T>
bool Reload(std::optional<T>* slot, T fresh, const char* path) {
  if (IsMissing(path)) {
    if (!ReplaceFile(path, fresh.Save())) return false;
  } else {
    kavrin::MutableArray<std::byte> bytes;
    if (!kavrin::ReadFile(path, &bytes) || !fresh.LoadFile(bytes)) return false;
  }
  *slot = std::move(fresh);
  return true;
}

// A null image puts `fresh` in place as it is, which empties the slot's content. An image that
// fails to load leaves the slot alone.
template <typename T>
bool SetImage(std::optional<T>* slot, T fresh, const void* image) {
  if (image != nullptr && !fresh.LoadImage(image)) return false;
  *slot = std::move(fresh);
  return true;
}

// The copy comes from malloc, so the caller releases it with free. The answer is its size in
// bytes, and 0 comes together with a null image.
int32_t HandOut(const std::vector<std::byte>& bytes, void** image) {
  *image = bytes.empty() ? nullptr : std::malloc(bytes.size());
  if (*image == nullptr) return 0;
  std::memcpy(*image, bytes.data(), bytes.size());
  return static_cast<int32_t>(bytes.size());
}

uint16_t Language(const Instance& instance) { return static_cast<uint16_t>(instance.language); }

// Adds the HWR_KNOWN_WORD bit to the weight if a dictionary knows the word, so the learner gets
// both in one number.
uint16_t Marked(const Instance& instance, const char* word, uint16_t weight) {
  return instance.dicts.Know(recognizer::Cut(word)) ? weight | HWR_KNOWN_WORD : weight;
}

bool ResetList(Instance* instance, const char* path) {
  WordList list = WordList::Default(Language(*instance));
  // The file is written first; if that fails, the list in memory stays as it was and the two don't
  // drift apart.
  if (!ReplaceFile(path, list.Save())) return false;
  instance->corrections.list = std::move(list);
  return true;
}

}  // namespace

int32_t HWR_AddWordToWordList(HWRRecognizer hwr, const char* word, const char* replacement, uint32_t flags,
                              int32_t replace) {
  if (!word || !replacement) return 0;
  return WithList(hwr, [&](WordList& list, Instance&) { return list.Add(word, replacement, flags, replace != 0); });
}

int32_t HWR_EmptyWordList(HWRRecognizer hwr) {
  return WithList(hwr, [](WordList& list, Instance&) {
    // The list stays in place, only empty, so words can still be added. With no list at all,
    // WithList would answer 0 to each call.
    list.Clear();
    return 1;
  });
}

int32_t HWR_EnumWordList(HWRRecognizer hwr, HWRWordListCallback callback, void* argument) {
  return WithList(hwr, [&](const WordList& list, Instance&) {
    const std::vector<WordList::Entry> entries = list.entries();  // the callback may change the list
    for (const WordList::Entry& e : entries) {
      if (callback) callback(e.word.c_str(), e.replacement.c_str(), e.flags, argument);
    }
    // The count comes back even without a callback, so a null one can be used just to count.
    return entries.size();
  });
}

int32_t HWR_SaveWordList(HWRRecognizer hwr, const char* path) {
  // An empty list is written as well, so that the file loses entries deleted in memory, but the
  // answer is then 0. HWR_SaveLearner differs: it doesn't touch the file when there's nothing to
  // save.
  return WithList(hwr,
                  [&](WordList& list, Instance&) { return ReplaceFile(path, list.Save()) && !list.entries().empty(); });
}

int32_t HWR_ImportWordList(HWRRecognizer hwr, const char* path) {
  if (!IsText(path)) return 0;
  return WithList(hwr, [&](WordList& list, Instance&) {
    kavrin::MutableArray<std::byte> bytes;
    return !kavrin::ReadFile(path, &bytes) || list.Import({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
  });
}

int32_t HWR_ExportWordList(HWRRecognizer hwr, const char* path) {
  return WithList(hwr, [&](const WordList& list, Instance&) {
    const std::string text = list.Export();
    // With nothing to export, the file is left untouched and the answer is 0.
    return !text.empty() && ReplaceFile(path, std::as_bytes(std::span(text)));
  });
}

int32_t HWR_ReloadAutoCorrector(HWRRecognizer hwr, const char* path) {
  if (!IsText(path)) return 0;
  return With(hwr, 0, [&](Instance& instance) {
    // A missing file is handled here and not left to Reload, which would create it from the empty
    // list it's given. ResetList starts it with the default entries.
    return IsMissing(path) ? ResetList(&instance, path)
                           : Reload(&instance.corrections.list, WordList(Language(instance)), path);
  });
}

int32_t HWR_ResetAutoCorrector(HWRRecognizer hwr, const char* path) {
  return With(hwr, 0, [&](Instance& instance) { return ResetList(&instance, path); });
}

int32_t HWR_SetAutocorrectorData(HWRRecognizer hwr, const void* image) {
  return With(hwr, 0, [&](Instance& instance) {
    std::optional<WordList>& list = instance.corrections.list;
    // An image that can't be loaded has two outcomes: a list already in use is kept and the answer
    // is 0, but without one the default list is made and the answer is 1.
    if (SetImage(&list, WordList(Language(instance)), image)) return 1;
    if (list) return 0;
    list = WordList::Default(Language(instance));
    return 1;
  });
}

int32_t HWR_GetAutocorrectorData(HWRRecognizer hwr, void** image) {
  if (!image) return 0;
  *image = nullptr;
  // The image was set to null beforehand, so the caller finds null there whenever the answer is 0,
  // be it for want of a list, of entries or of memory.
  return WithList(hwr,
                  [&](WordList& list, Instance&) { return list.entries().empty() ? 0 : HandOut(list.Save(), image); });
}

char* HWR_AutocorrectWord(HWRRecognizer hwr, const char* word) {
  // WithList can only answer a number, so the word comes out through this variable. It stays null
  // without a list or a correction; otherwise the caller frees it.
  char* corrected = nullptr;
  (void)WithList(hwr, [&](const WordList& list, Instance&) {
    const std::string text = word ? list.Correct(word) : "";
    corrected = text.empty() ? nullptr : strdup(text.c_str());
    return 1;
  });
  return corrected;
}

int32_t HWR_LearnNewWord(HWRRecognizer hwr, const char* word, uint16_t weight) {
  if (!IsText(word)) return 0;
  return WithLearner(hwr, [&](Learner& learner, const Instance& instance) {
    // A learner can be loaded while the flag is off. It then stays as it is and learns nothing,
    // though it can still be saved and asked to sort.
    if (!(instance.dicts.flags & HWR_USE_LEARNER)) return false;
    return learner.Learn(word, Marked(instance, word, weight));
  });
}

int32_t HWR_ReplaceWord(HWRRecognizer hwr, const char* old_word, uint16_t old_weight, const char* new_word,
                        uint16_t new_weight) {
  if (!IsText(old_word) || !IsText(new_word)) return 0;
  return WithLearner(hwr, [&](Learner& learner, const Instance& instance) {
    if (!(instance.dicts.flags & HWR_USE_LEARNER)) return false;
    // Single characters count as known.
    const auto weight = [&](const char* word, uint16_t own) {
      return std::strlen(word) < 2 ? static_cast<uint16_t>(own | HWR_KNOWN_WORD) : Marked(instance, word, own);
    };
    return learner.Replace(old_word, weight(old_word, old_weight), new_word, weight(new_word, new_weight));
  });
}

int32_t HWR_AnalyzeWordList(HWRRecognizer hwr, const char* readings, char* out) {
  if (!readings || !out) return 0;
  return WithLearner(hwr, [&](const Learner& learner, Instance&) {
    std::vector<Learner::Reading> all;
    const char* at = readings;
    // Byte 1 ends a reading and byte 2 ends the last one. A reading counts only once one of them
    // closes it: "cat", 1, "car", 2 gives two readings, and whatever follows the 2 is ignored.
    // Empty readings are skipped.
    for (const char* end; *(end = at + std::strcspn(at, "\1\2")) != '\0'; at = end + 1) {
      if (end != at) all.push_back({std::string(at, end), 0});
      if (*end == 2) break;
    }
    // Fewer than two readings leave nothing to sort; `out` isn't written then.
    if (all.size() < 2) return 0;
    char* to = out;
    for (const Learner::Reading& r : learner.Sort(std::move(all))) {
      // The readings go out one behind the other, each with its own zero, and one more zero ends
      // the list. "cat" and "car" take 4 + 4 + 1 = 9 bytes, and the caller has to provide the
      // room.
      std::memcpy(to, r.text.c_str(), r.text.size() + 1);
      to += r.text.size() + 1;
    }
    *to = '\0';
    return 1;
  });
}

int32_t HWR_SaveLearner(HWRRecognizer hwr, const char* path) {
  return WithLearner(
      hwr, [&](Learner& learner, Instance&) { return !learner.words().empty() && ReplaceFile(path, learner.Save()); });
}

int32_t HWR_ReloadLearner(HWRRecognizer hwr, const char* path) {
  if (!IsText(path)) return 0;
  return With(hwr, 0, [&](Instance& instance) {
    // If the file is missing, Reload creates it from this empty learner and puts the learner in
    // use.
    return Reload(&instance.corrections.learner, Learner(Language(instance)), path);
  });
}

int32_t HWR_ResetLearner(HWRRecognizer hwr, const char* path) {
  return With(hwr, 0, [&](Instance& instance) {
    // Whether the file could be removed makes no difference: the learner starts afresh and the
    // answer is 1.
    if (IsText(path)) std::remove(path);
    // Also makes a learner where there was none, so the calls that go through WithLearner work
    // from here on.
    instance.corrections.learner.emplace(Language(instance));
    return 1;
  });
}

int32_t HWR_SetLearnerData(HWRRecognizer hwr, const void* image) {
  return With(hwr, 0, [&](Instance& instance) {
    // A null image gives an empty learner. Unlike with the word list, an image that can't be
    // loaded brings no default in its place.
    return SetImage(&instance.corrections.learner, Learner(Language(instance)), image);
  });
}

int32_t HWR_GetLearnerData(HWRRecognizer hwr, void** image) {
  if (!image) return 0;
  *image = nullptr;
  return WithLearner(hwr, [&](Learner& learner, Instance&) { return HandOut(learner.Save(), image); });
}
