// The C interface of the recogniser. A word takes a few milliseconds, so everything happens on the caller's thread.
#include <scrb/hwr.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstring>
#include <iterator>
#include <optional>

#include "cursive/inkdata.h"
#include "lowlevel/base.h"
#include "recognizer/calculator.h"
#include "recognizer/corrections.h"
#include "recognizer/hwr_dicts.h"
#include "recognizer/session.h"

namespace {

using recognizer::Word;

constexpr int32_t kLanguages[] = {HWR_ENGLISH, HWR_FRENCH,     HWR_GERMAN,    HWR_NORWEGIAN, HWR_DANISH,  HWR_SPANISH,
                                  HWR_SWEDISH, HWR_PORTUGUESE, HWR_BRAZILIAN, HWR_ITALIAN,   HWR_FINNISH, HWR_DUTCH};
constexpr const char* kNames[] = {"Unspecified", "English",    "French",      "German", "Spanish",
                                  "Italian",     "Swedish",    "Norwegian",   "Dutch",  "Danish",
                                  "Portuguese",  "Portuguese", "Unspecified", "Finnish"};
constexpr uint32_t kOneCharacter = 0x1000;  // a result of one character has no blank behind it

constexpr int kMostPoints = 4096;
constexpr float kLeast = -1024, kMost = 30720;
constexpr float kFlipped = 4096;

struct Instance : recognizer::Dicts {
  explicit Instance(int32_t language)
      : language(language), session(language == HWR_BRAZILIAN ? HWR_PORTUGUESE : language) {}

  int32_t language;
  int32_t mode = HWR_TEXT;
  std::optional<std::string> digits, symbols;
  recognizer::Corrections corrections;
  recognizer::Triads triads;  // of the main dictionary
  recognizer::Session session;
  recognizer::Strokes strokes;
  std::vector<Word> words;
  std::string text;
  std::atomic<bool> stopped = false;
};

void SetMainDict(Instance* instance, std::unique_ptr<dictionary::PzDict> dict) {
  instance->triads = dict ? recognizer::Triads(instance->session.settings().language, *dict) : recognizer::Triads();
  instance->main = std::move(dict);
}

Instance* Get(HWRRecognizer hwr) { return static_cast<Instance*>(hwr); }

void Reset(Instance* instance) {
  instance->strokes.clear();
  instance->words.clear();
  instance->text.clear();
}

// An image tells its own length.
std::unique_ptr<dictionary::PzDict> LoadDict(const void* image) {
  if (image == nullptr) return dictionary::PzDict::Load(dictionary::MakeDictImage({}));
  return dictionary::PzDict::Load({static_cast<const std::byte*>(image), dictionary::ImageSize(image)});
}

HWRRecognizer Create(int32_t language, std::unique_ptr<dictionary::PzDict> main,
                     std::unique_ptr<dictionary::PzDict> user, uint32_t* status) {
  auto* instance = new Instance(language);
  if (status != nullptr) *status = (main ? HWR_USE_MAIN_DICT : 0) | (user ? HWR_USE_USER_DICT : 0);
  SetMainDict(instance, std::move(main));
  instance->user = std::move(user);
  return instance;
}

// False when the stroke was left out.
template <typename Point>
bool AddStroke(Instance* instance, const Point* points, int count, bool flip) {
  if (count < 1 || count > kMostPoints) return false;
  std::vector<recognizer::StrokePoint> stroke;
  for (const Point* p = points; p != points + count; ++p) {
    const float y = flip ? kFlipped - p->y : p->y;
    if (!(p->x >= kLeast && p->x < kMost && y >= kLeast && y < kMost)) return false;
    stroke.push_back({static_cast<int32_t>(p->x), static_cast<int32_t>(y)});
  }
  instance->strokes.push_back(std::move(stroke));
  return true;
}

void AddStroke(Instance* instance, const cursive::CInkData& ink, int index, bool flip) {
  std::vector<CGPoint> points(std::max(0, ink.GetStrokePointCnt(index)));
  ink.ReadOneStroke(index, points.data(), nullptr, nullptr);
  AddStroke(instance, points.data(), static_cast<int>(points.size()), flip);
}

recognizer::SearchSettings SettingsOf(const Instance& instance) {
  using recognizer::SearchSettings;
  SearchSettings s = SearchSettings::ForLanguage(instance.session.settings().language);
  if (instance.flags & HWR_USE_MAIN_DICT) s.main = instance.main.get();
  if (instance.flags & HWR_USE_USER_DICT) s.user = instance.users();
  s.triads = &instance.triads;
  const std::string* digits = instance.digits ? &*instance.digits : nullptr;
  const std::string* symbols = instance.symbols ? &*instance.symbols : nullptr;
  s.upper_case = instance.mode == HWR_CAPITALS;
  s.look_alikes = instance.mode != HWR_DIGITS && instance.mode != HWR_LETTERS;
  switch (instance.mode) {
    case HWR_CUSTOM:
      s.sources = recognizer::kCharacterSet;
      s.character_sets = recognizer::kDigits | recognizer::kMathSymbols;
      s.digits = digits ? *digits : "";
      s.math_symbols = symbols ? *symbols : "";
      return s;
    case HWR_NUMBERS:
      s.sources = recognizer::kCharacterSet;
      s.character_sets = recognizer::kDigits | recognizer::kMathSymbols | recognizer::kOtherSymbols;
      break;
    case HWR_DIGITS:
      s.sources = recognizer::kCharacterSet;
      s.character_sets = recognizer::kDigits;
      break;
    case HWR_LETTERS:
      s.character_sets = recognizer::kAlphabet;
      break;
    default:
      if (instance.flags & HWR_ONLY_DICT && (s.main || s.user)) s.sources = recognizer::kVocabularies;
  }
  if (instance.flags & HWR_CUSTOM_CHARSET) s.Restrict(digits, symbols);
  return s;
}

void Recognize(Instance* instance) {
  instance->session.settings() = SettingsOf(*instance);
  instance->session.set_sensitivity(instance->flags & HWR_STEADY_GAPS ? recognizer::kSteadyGaps : 0);
  instance->words = instance->session.Recognize(instance->strokes, instance->flags & HWR_ONE_WORD, &instance->stopped);
  instance->strokes.clear();
  std::string& text = instance->text;
  text.clear();
  for (Word& word : instance->words) {
    recognizer::Correct(instance, &word);
    if (word.readings.empty()) word.readings.push_back({"<--->", 0});
    for (Word::Reading& reading : word.readings) {
      for (char& c : reading.text) {
        if (instance->mode == HWR_INTERNET) c = static_cast<char>(lowlevel::ToLower(c));
      }
    }
    text += word.readings[0].text;
    if (instance->mode != HWR_INTERNET && !(instance->flags & HWR_NO_BLANKS)) text += ' ';
  }
  if (text.size() == 2 && text[1] == ' ' && instance->flags & kOneCharacter) text.pop_back();
  if (instance->flags & HWR_CALCULATE) recognizer::AppendValue(text);
}

const char* ResultOf(const Instance* instance) { return instance->words.empty() ? nullptr : instance->text.c_str(); }

const Word* WordOf(HWRRecognizer hwr, int32_t word) {
  if (hwr == nullptr || word < 0 || word >= static_cast<int32_t>(Get(hwr)->words.size())) return nullptr;
  return &Get(hwr)->words[word];
}

const Word::Reading* ReadingOf(HWRRecognizer hwr, int32_t word, int32_t alternative) {
  const Word* found = WordOf(hwr, word);
  if (!found || alternative < 0 || alternative >= static_cast<int32_t>(found->readings.size())) return nullptr;
  return &found->readings[alternative];
}

}  // namespace

namespace recognizer {

Dicts* DictsOf(HWRRecognizer hwr) { return Get(hwr); }
Corrections* CorrectionsOf(HWRRecognizer hwr) { return hwr ? &Get(hwr)->corrections : nullptr; }

}  // namespace recognizer

HWRRecognizer HWR_InitRecognizer(const char* main_dict, const char* user_dict, const char* learner,
                                 const char* word_list, int32_t language, uint32_t* status) {
  if (!HWR_IsLanguageSupported(language)) return nullptr;
  HWRRecognizer hwr =
      Create(language, recognizer::LoadDictFile(main_dict), recognizer::LoadUserDictFile(user_dict), status);
  const bool learns = HWR_ReloadLearner(hwr, learner), corrects = HWR_ReloadAutoCorrector(hwr, word_list);
  if (status != nullptr) *status |= (learns ? HWR_USE_LEARNER : 0) | (corrects ? HWR_USE_WORD_LIST : 0);
  return hwr;
}

HWRRecognizer HWR_InitRecognizerFromMemory(const void* main_dict, const void* user_dict, const void* learner,
                                           const void* word_list, int32_t language, uint32_t* status) {
  if (!HWR_IsLanguageSupported(language)) return nullptr;
  HWRRecognizer hwr =
      Create(language, main_dict ? LoadDict(main_dict) : nullptr, user_dict ? LoadDict(user_dict) : nullptr, status);
  const bool learns = learner && HWR_SetLearnerData(hwr, learner);
  const bool corrects = word_list && HWR_SetAutocorrectorData(hwr, word_list);
  if (status != nullptr) *status |= (learns ? HWR_USE_LEARNER : 0) | (corrects ? HWR_USE_WORD_LIST : 0);
  return hwr;
}

void HWR_FreeRecognizer(HWRRecognizer hwr, const char* user_dict, const char* learner, const char* word_list) {
  HWR_SaveUserDict(hwr, user_dict);
  HWR_SaveLearner(hwr, learner);
  HWR_SaveWordList(hwr, word_list);
  delete Get(hwr);
}

int32_t HWR_Reset(HWRRecognizer hwr) {
  if (hwr == nullptr) return 0;
  Reset(Get(hwr));
  return 1;
}

uint32_t HWR_GetRecognitionFlags(HWRRecognizer hwr) { return hwr ? Get(hwr)->flags : UINT32_MAX; }
uint32_t HWR_SetRecognitionFlags(HWRRecognizer hwr, uint32_t flags) {
  return hwr ? std::exchange(Get(hwr)->flags, flags) : UINT32_MAX;
}
int32_t HWR_GetRecognitionMode(HWRRecognizer hwr) { return hwr ? Get(hwr)->mode : -1; }
int32_t HWR_SetRecognitionMode(HWRRecognizer hwr, int32_t mode) {
  if (hwr == nullptr) return -1;
  Instance* instance = Get(hwr);
  if (mode != instance->mode) {
    instance->internet = mode == HWR_INTERNET ? recognizer::InternetDict(instance->user.get()) : nullptr;
  }
  return std::exchange(instance->mode, mode);
}

void HWR_SetCustomCharset(HWRRecognizer hwr, const char* digits, const char* symbols) {
  if (hwr == nullptr) return;
  const auto copy = [](const char* s) { return s ? std::optional<std::string>(s) : std::nullopt; };
  Get(hwr)->digits = copy(digits);
  Get(hwr)->symbols = copy(symbols);
}

int32_t HWR_SetDictionaryData(HWRRecognizer hwr, const void* image, int32_t type) {
  if (hwr == nullptr) return 0;
  std::unique_ptr<dictionary::PzDict> dict = LoadDict(image);
  if (dict == nullptr) return 0;
  switch (type) {
    case recognizer::kAlternativeDict:
      Get(hwr)->alternative = std::move(dict);
      break;
    case recognizer::kUserDict:
      Get(hwr)->user = std::move(dict);
      break;
    default:
      SetMainDict(Get(hwr), std::move(dict));
  }
  return 1;
}

int32_t HWR_GetSupportedLanguages(const int32_t** languages) {
  if (languages != nullptr) *languages = kLanguages;
  return static_cast<int32_t>(std::size(kLanguages));
}
int32_t HWR_IsLanguageSupported(int32_t language) {
  return std::find(std::begin(kLanguages), std::end(kLanguages), language) != std::end(kLanguages);
}
const char* HWR_GetLanguageName(HWRRecognizer hwr) { return kNames[HWR_GetLanguageID(hwr)]; }
int32_t HWR_GetLanguageID(HWRRecognizer hwr) { return hwr ? Get(hwr)->language : 0; }

const char* HWR_RecognizeInkData(HWRRecognizer hwr, INKDocument ink, int32_t max_strokes, int8_t, int8_t flip_y,
                                 int8_t sort, int8_t selected_only) {
  if (hwr == nullptr || ink == nullptr) return nullptr;
  Instance* instance = Get(hwr);
  // A stop that came before has nothing to do with this call.
  instance->stopped = false;
  Reset(instance);
  const auto& data = *static_cast<const cursive::CInkData*>(ink);
  for (const auto& stroke : data.GetRecoStrokes(sort != 0, selected_only != 0, max_strokes)) {
    AddStroke(instance, data, stroke.stroke, flip_y != 0);
  }
  Recognize(instance);
  if (!instance->stopped) return ResultOf(instance);
  Reset(instance);
  return nullptr;
}

int32_t HWR_PreRecognizeInkData(HWRRecognizer hwr, INKDocument ink, int32_t max_strokes, int8_t flip_y) {
  if (hwr == nullptr || ink == nullptr) return 0;
  Reset(Get(hwr));
  const auto& data = *static_cast<const cursive::CInkData*>(ink);
  const int total = data.StrokesTotal(), count = max_strokes > 0 ? std::min(max_strokes, total) : total;
  for (int i = 0; i < count; ++i) AddStroke(Get(hwr), data, i, flip_y != 0);
  return 1;
}

int8_t HWR_RecognizerAddStroke(HWRRecognizer hwr, const CGPoint* points, int32_t count) {
  if (hwr == nullptr) return 0;
  if (points == nullptr || count < 1) return static_cast<int8_t>(HWR_Recognize(hwr));
  AddStroke(Get(hwr), points, count, false);
  return 1;
}

int32_t HWR_Recognize(HWRRecognizer hwr) {
  if (hwr == nullptr) return 0;
  Get(hwr)->stopped = false;
  Recognize(Get(hwr));
  return 1;
}

void HWR_StopAsyncReco(HWRRecognizer hwr) {
  if (hwr != nullptr) Get(hwr)->stopped = true;
}

const char* HWR_GetResult(HWRRecognizer hwr) { return hwr ? ResultOf(Get(hwr)) : nullptr; }
int32_t HWR_GetResultWordCount(HWRRecognizer hwr) { return hwr ? static_cast<int32_t>(Get(hwr)->words.size()) : 0; }
int32_t HWR_GetResultAlternativeCount(HWRRecognizer hwr, int32_t word) {
  const Word* found = WordOf(hwr, word);
  return found ? static_cast<int32_t>(found->readings.size()) : 0;
}
char* HWR_GetResultWord(HWRRecognizer hwr, int32_t word, int32_t alternative) {
  const Word::Reading* reading = ReadingOf(hwr, word, alternative);
  return reading ? strdup(reading->text.c_str()) : nullptr;
}
uint16_t HWR_GetResultWeight(HWRRecognizer hwr, int32_t word, int32_t alternative) {
  const Word::Reading* reading = ReadingOf(hwr, word, alternative);
  return reading ? static_cast<uint16_t>(reading->weight) : 0;
}
int32_t HWR_GetResultStrokesNumber(HWRRecognizer hwr, int32_t word, int32_t alternative) {
  return ReadingOf(hwr, word, alternative) ? static_cast<int32_t>(WordOf(hwr, word)->strokes.size()) : 0;
}
