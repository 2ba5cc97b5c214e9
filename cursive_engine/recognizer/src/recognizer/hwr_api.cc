// The C interface of the recogniser. The worker reads the words; everything else happens on the caller's thread.
#include <algorithm>
#include <cstring>
#include <functional>
#include <iterator>
#include <memory>
#include <utility>

#include "cursive/inkdata.h"
#include "recognizer/calculator.h"
#include "recognizer/instance.h"
#include "recognizer/options.h"

namespace {

using recognizer::Instance;
using recognizer::Peek;
using recognizer::With;
using recognizer::Word;

// HWR_GetSupportedLanguages hands out this very array, and Create refuses a language that isn't in
// it.
constexpr int32_t kLanguages[] = {HWR_ENGLISH, HWR_FRENCH,     HWR_GERMAN,    HWR_NORWEGIAN, HWR_DANISH,  HWR_SPANISH,
                                  HWR_SWEDISH, HWR_PORTUGUESE, HWR_BRAZILIAN, HWR_ITALIAN,   HWR_FINNISH, HWR_DUTCH};
// The language id is the index, so the order has to follow the values of the ids. Entry 0 also
// answers for a null recogniser, whose id is given as 0.
constexpr const char* kNames[] = {"Unspecified", "English",    "French",      "German", "Spanish",
                                  "Italian",     "Swedish",    "Norwegian",   "Dutch",  "Danish",
                                  "Portuguese",  "Portuguese", "Unspecified", "Finnish"};
constexpr uint32_t kOneCharacter = 0x1000;  // a result of one character has no blank behind it

constexpr int kMostPoints = 4096;
// Both x and y have to lie in this range, with the lower end included and the upper one not: -1024
// is taken, 30720 isn't.
constexpr float kLeast = -1024, kMost = 30720;
constexpr float kFlipped = 4096;

// The triads are worked out from the main dictionary, so the two have to change together; that's
// why the dictionary is set only through here. The triads come first, while `dict` still holds it,
// and if memory runs out there the old pair stays. No dictionary gives empty triads.
void SetMainDict(Instance* instance, std::unique_ptr<dictionary::PzDict> dict) {
  recognizer::Triads triads =
      dict ? recognizer::Triads(instance->session.settings().language, *dict) : recognizer::Triads();
  instance->triads = std::move(triads);
  instance->dicts.main = std::move(dict);
}

// Drops the strokes under way and the last result, but keeps dictionaries, flags, mode and shapes.
void Reset(Instance* instance) {
  instance->worker.Clear();
  instance->words.clear();
  instance->text.clear();
}

// Null without memory.
HWRRecognizer Create(int32_t language, const std::function<void(Instance*)>& load_dicts, uint32_t* status) {
  if (!HWR_IsLanguageSupported(language)) return nullptr;
  return recognizer::Guard(static_cast<HWRRecognizer>(nullptr), [&] {
    auto instance = std::make_unique<Instance>(language);
    load_dicts(instance.get());
    const recognizer::Dicts& dicts = instance->dicts;
    // This sets the whole status, so the callers add the bits for the learner and the word list
    // afterwards. If creation fails it isn't written at all.
    if (status != nullptr) *status = (dicts.main ? HWR_USE_MAIN_DICT : 0) | (dicts.user ? HWR_USE_USER_DICT : 0);
    return instance.release();
  });
}

// Leaves out strokes that are too long or have a point outside.
template <typename Point>
void AddStroke(const Point* points, int count, bool flip, recognizer::Strokes* strokes) {
  if (count < 1 || count > kMostPoints) return;
  std::vector<recognizer::StrokePoint> stroke;
  for (const Point* p = points; p != points + count; ++p) {
    // Flipping turns y = 100 into 4096 - 100 = 3996. The range is checked on the flipped value, as
    // that is the one stored.
    const float y = flip ? kFlipped - p->y : p->y;
    // Written as a negation so that NaN is caught too: each comparison with it is false. One bad
    // point drops the whole stroke, since the points are gathered in a local first. The check also
    // keeps the casts below within range.
    if (!(p->x >= kLeast && p->x < kMost && y >= kLeast && y < kMost)) return;
    stroke.push_back({static_cast<int32_t>(p->x), static_cast<int32_t>(y)});
  }
  strokes->push_back(std::move(stroke));
}

void AddStroke(const cursive::CInkData& ink, int index, bool flip, recognizer::Strokes* strokes) {
  // A negative count becomes 0, and the other AddStroke then leaves the stroke out.
  std::vector<CGPoint> points(std::max(0, ink.GetStrokePointCnt(index)));
  ink.ReadOneStroke(index, points.data(), nullptr, nullptr);
  AddStroke(points.data(), static_cast<int>(points.size()), flip, strokes);
}

// Translates the flags and the mode of the interface into those of the search. Of the modes, only
// HWR_TEXT heeds HWR_ONLY_DICT. RECO_STRICT, set for digits and letters, matters to Recognize as
// well, which then drops words without a reading.
uint32_t SessionFlags(const Instance& instance) {
  uint32_t flags = instance.dicts.flags & HWR_CUSTOM_CHARSET ? RECO_CUSTOM : 0;
  if (instance.dicts.flags & HWR_APART) flags |= RECO_APART;
  switch (instance.mode) {
    case HWR_TEXT:
      if (instance.dicts.flags & HWR_ONLY_DICT) flags |= RECO_ONLY_DICT;
      break;
    case HWR_CAPITALS:
      flags |= RECO_CAPITALS;
      break;
    case HWR_NUMBERS:
      flags |= RECO_NUMBERS;
      break;
    case HWR_DIGITS:
      flags |= RECO_NUMBERS | RECO_STRICT;
      break;
    case HWR_CUSTOM:
      flags |= RECO_ONLY_CUSTOM;
      break;
    case HWR_LETTERS:
      flags |= RECO_LETTERS | RECO_STRICT;
      break;
    default:
      break;
  }
  return flags;
}

// What was set since the last session counts from here on.
void OpenSession(Instance* instance) {
  // While the worker is busy with a session its settings must not change under it. A flag set
  // between two strokes of one text thus waits for the next session.
  if (!instance->worker.resting()) return;
  const dictionary::PzDict* main = instance->dicts.flags & HWR_USE_MAIN_DICT ? instance->dicts.main.get() : nullptr;
  const dictionary::PzDict* user = instance->dicts.flags & HWR_USE_USER_DICT ? instance->dicts.users() : nullptr;
  uint32_t flags = SessionFlags(*instance);
  // Without a dictionary in use, a search bound to dictionary words would have nothing to find.
  // This has to come before SettingsOf, which takes the flags.
  if (!main && !user) flags &= ~RECO_ONLY_DICT;
  recognizer::SearchSettings& s = instance->session.settings();
  // The settings are replaced as a whole and only the language is carried over, so the pointers
  // below have to be set after this, each time.
  s = recognizer::SettingsOf(s.language, flags, recognizer::kBestSpeed, instance->digits ? &*instance->digits : nullptr,
                             instance->symbols ? &*instance->symbols : nullptr);
  // The settings only borrow the dictionaries, triads and prototypes; the instance owns them.
  s.main = main;
  s.user = user;
  s.triads = &instance->triads;
  s.prototypes = &instance->shapes.prototypes();
  instance->session.set_sensitivity(instance->dicts.flags & HWR_STEADY_GAPS ? recognizer::kSteadyGaps : 0);
}

// No strokes count as success and open no session, so a stroke that AddStroke left out isn't
// reported as a failure.
bool Write(Instance* instance, recognizer::Strokes strokes) {
  if (strokes.empty()) return true;
  OpenSession(instance);
  return instance->worker.Add(std::move(strokes), instance->dicts.flags & HWR_ONE_WORD);
}

// Waits for the worker's words, corrects them and joins the first reading of each into the text.
// The new result is built in locals and moved in at the end, so a failure on the way leaves an
// empty result, neither the old one nor half of a new one.
bool Recognize(Instance* instance) {
  instance->words.clear();
  instance->text.clear();
  OpenSession(instance);
  const uint32_t flags = instance->dicts.flags;
  std::vector<Word> words;
  if (!instance->worker.Finish(flags & HWR_ONE_WORD, &words)) return false;
  // A stopped run still returns true, but with no words, so ResultOf answers null.
  if (instance->worker.stopped()) words.clear();
  // This has to come before the loop, which gives each word without a reading the error text and
  // would hide it from this test.
  if (SessionFlags(*instance) & RECO_STRICT) std::erase_if(words, [](const Word& w) { return w.readings.empty(); });
  std::string text;
  for (Word& word : words) {
    recognizer::Correct(instance->corrections, instance->dicts, instance->language, instance->mode, &word);
    // From here on the word has at least one reading, which the next line and the functions for
    // alternatives rely on.
    if (word.readings.empty()) word.readings.push_back({recognizer::ErrorText(), 0});
    text += word.readings[0].text;
    // The blank goes behind each word, the last one included: "ab" and "cd" give "ab cd ".
    if (instance->mode != HWR_INTERNET && !(flags & HWR_NO_BLANKS)) text += ' ';
  }
  // With the flag set, "a " becomes "a". The size counts bytes.
  if (text.size() == 2 && text[1] == ' ' && flags & kOneCharacter) text.pop_back();
  // Comes last, as the value is worked out from the finished text.
  if (flags & HWR_CALCULATE) recognizer::AppendValue(text);
  instance->words = std::move(words);
  instance->text = std::move(text);
  return true;
}

// The pointer leads into the instance's own text, so it holds only until the next recognition or
// reset. The words decide, not the text: no words give null rather than an empty string.
const char* ResultOf(const Instance& instance) { return instance.words.empty() ? nullptr : instance.text.c_str(); }

// Null for an index out of range. The pointer leads into the instance's words and ends with them.
const Word* WordOf(HWRRecognizer hwr, int32_t word) {
  if (hwr == nullptr || word < 0 || word >= static_cast<int32_t>(Peek(hwr)->words.size())) return nullptr;
  return &Peek(hwr)->words[word];
}

// The range checks for words and alternatives meet here and in WordOf, so the functions below can
// pass on the caller's indices as they are.
const Word::Reading* ReadingOf(HWRRecognizer hwr, int32_t word, int32_t alternative) {
  const Word* found = WordOf(hwr, word);
  if (!found || alternative < 0 || alternative >= static_cast<int32_t>(found->readings.size())) return nullptr;
  return &found->readings[alternative];
}

}  // namespace

HWRRecognizer HWR_InitRecognizer(const char* main_dict, const char* user_dict, const char* learner,
                                 const char* word_list, int32_t language, uint32_t* status) {
  const auto load = [&](Instance* instance) {
    SetMainDict(instance, recognizer::LoadDictFile(main_dict));
    instance->dicts.user = recognizer::LoadUserDictFile(user_dict);
  };
  HWRRecognizer hwr = Create(language, load, status);
  const bool learns = HWR_ReloadLearner(hwr, learner), corrects = HWR_ReloadAutoCorrector(hwr, word_list);
  // Added with |=, since Create has already set the dictionary bits. Without a recogniser the
  // status was never set, so it's left alone.
  if (hwr && status) *status |= (learns ? HWR_USE_LEARNER : 0) | (corrects ? HWR_USE_WORD_LIST : 0);
  return hwr;
}

HWRRecognizer HWR_InitRecognizerFromMemory(const void* main_dict, const void* user_dict, const void* learner,
                                           const void* word_list, int32_t language, uint32_t* status) {
  const auto load = [&](Instance* instance) {
    if (main_dict) SetMainDict(instance, recognizer::LoadDictImage(main_dict));
    if (user_dict) instance->dicts.user = recognizer::LoadDictImage(user_dict);
  };
  HWRRecognizer hwr = Create(language, load, status);
  // The test for null matters: HWR_SetLearnerData takes a null image as a wish for an empty
  // learner and would report success. The same goes for the word list below.
  const bool learns = learner && HWR_SetLearnerData(hwr, learner);
  // An image that can't be loaded still gives a word list here, the default one, so
  // HWR_USE_WORD_LIST is set then too.
  const bool corrects = word_list && HWR_SetAutocorrectorData(hwr, word_list);
  if (hwr && status) *status |= (learns ? HWR_USE_LEARNER : 0) | (corrects ? HWR_USE_WORD_LIST : 0);
  return hwr;
}

// Saving has to come before the delete, as it reads the lists from the instance. The answers are
// ignored: the recogniser goes even if a file can't be written.
void HWR_FreeRecognizer(HWRRecognizer hwr, const char* user_dict, const char* learner, const char* word_list) {
  HWR_SaveUserDict(hwr, user_dict);
  HWR_SaveLearner(hwr, learner);
  HWR_SaveWordList(hwr, word_list);
  delete Peek(hwr);
}

int32_t HWR_Reset(HWRRecognizer hwr) {
  return With(hwr, 0, [](Instance& instance) {
    Reset(&instance);
    return 1;
  });
}

uint32_t HWR_GetRecognitionFlags(HWRRecognizer hwr) { return hwr ? Peek(hwr)->dicts.flags : UINT32_MAX; }
// Answers the flags from before. Those that shape the search wait for the next session, while
// Recognize reads the ones for blanks and calculation afresh each time.
uint32_t HWR_SetRecognitionFlags(HWRRecognizer hwr, uint32_t flags) {
  return With(hwr, UINT32_MAX, [&](Instance& instance) { return std::exchange(instance.dicts.flags, flags); });
}
int32_t HWR_GetRecognitionMode(HWRRecognizer hwr) { return hwr ? Peek(hwr)->mode : -1; }
int32_t HWR_SetRecognitionMode(HWRRecognizer hwr, int32_t mode) {
  return With(hwr, -1, [&](Instance& instance) {
    recognizer::Dicts& dicts = instance.dicts;
    // The internet dictionary is made from the user's one only when the mode changes, and dropped
    // when the mode is left. Setting the same mode again doesn't renew it.
    if (mode != instance.mode) {
      dicts.internet = mode == HWR_INTERNET ? recognizer::InternetDict(dicts.user.get()) : nullptr;
    }
    return std::exchange(instance.mode, mode);
  });
}

int32_t HWR_EnableCorvistaCalc(HWRRecognizer hwr, int32_t enable) {
  if (hwr == nullptr) return 0;
  uint32_t& flags = Peek(hwr)->dicts.flags;
  flags = enable ? flags | HWR_CALCULATE : flags & ~HWR_CALCULATE;
  return 1;
}

uint8_t* HWR_GetLetterShapes(HWRRecognizer hwr) {
  if (hwr == nullptr) return nullptr;
  // The shapes are read into a buffer of the instance, so the caller must not free it, and the
  // next call for shapes may overwrite it.
  Peek(hwr)->shapes.Exchange(RECO_READ_SHAPES, Peek(hwr)->letter_shapes);
  return Peek(hwr)->letter_shapes;
}
int32_t HWR_SetDefaultShapes(HWRRecognizer hwr) {
  return With(hwr, 0, [](Instance& instance) {
    // Exchange answers 0 for success, which is turned round here into 1.
    return instance.shapes.Exchange(RECO_DEFAULT_SHAPES, instance.letter_shapes) == 0;
  });
}
int32_t HWR_SetLetterShapes(HWRRecognizer hwr, const uint8_t* shapes) {
  if (shapes == nullptr) return 0;
  return With(hwr, 0, [&](Instance& instance) {
    // Reads exactly RECO_SHAPES_SIZE bytes, so the caller's array must hold that many.
    std::copy(shapes, shapes + RECO_SHAPES_SIZE, instance.letter_shapes);
    return instance.shapes.Exchange(RECO_WRITE_SHAPES, instance.letter_shapes) == 0;
  });
}
int32_t HWR_SetExternalResource(int32_t, const char*) { return 0; }

void HWR_SetCustomCharset(HWRRecognizer hwr, const char* digits, const char* symbols) {
  (void)With(hwr, 0, [&](Instance& instance) {
    // Null means that no set was given, which is not the same as an empty one: OpenSession passes
    // a null pointer only for the former.
    const auto copy = [](const char* s) { return s ? std::optional<std::string>(s) : std::nullopt; };
    // Both are copied before either is moved in, so if memory runs out at the second the first
    // isn't changed alone.
    std::optional<std::string> all[] = {copy(digits), copy(symbols)};
    instance.digits = std::move(all[0]);
    instance.symbols = std::move(all[1]);
    return 1;
  });
}

int32_t HWR_SetDictionaryData(HWRRecognizer hwr, const void* image, int32_t type) {
  return With(hwr, 0, [&](Instance& instance) {
    std::unique_ptr<dictionary::PzDict> dict = recognizer::LoadDictImage(image);
    // An image that can't be loaded leaves the present dictionary in use.
    if (dict == nullptr) return 0;
    switch (type) {
      case recognizer::kAlternativeDict:
        instance.dicts.alternative = std::move(dict);
        break;
      case recognizer::kUserDict:
        instance.dicts.user = std::move(dict);
        break;
      // Each other type counts as the main dictionary, which needs its triads renewed.
      default:
        SetMainDict(&instance, std::move(dict));
    }
    return 1;
  });
}

int32_t HWR_GetSupportedLanguages(const int32_t** languages) {
  if (languages != nullptr) *languages = kLanguages;
  return static_cast<int32_t>(std::size(kLanguages));
}
int32_t HWR_IsLanguageSupported(int32_t language) {
  return std::find(std::begin(kLanguages), std::end(kLanguages), language) != std::end(kLanguages);
}
const char* HWR_GetLanguageName(HWRRecognizer hwr) { return kNames[HWR_GetLanguageID(hwr)]; }
int32_t HWR_GetLanguageID(HWRRecognizer hwr) { return hwr ? Peek(hwr)->language : 0; }

const char* HWR_RecognizeInkData(HWRRecognizer hwr, INKDocument ink, int32_t max_strokes, int8_t, int8_t flip_y,
                                 int8_t sort, int8_t selected_only) {
  if (hwr == nullptr || ink == nullptr) return nullptr;
  // A stop that came before has nothing to do with this call.
  Peek(hwr)->worker.Arm();
  return With(hwr, static_cast<const char*>(nullptr), [&](Instance& instance) {
    Reset(&instance);
    const auto& data = *static_cast<const cursive::CInkData*>(ink);
    recognizer::Strokes strokes;
    // GetRecoStrokes chooses and orders the strokes; each entry carries the index under which the
    // ink knows its stroke.
    for (const auto& stroke : data.GetRecoStrokes(sort != 0, selected_only != 0, max_strokes)) {
      AddStroke(data, stroke.stroke, flip_y != 0, &strokes);
    }
    // The worker takes them together: words of half the ink would be read in vain.
    const bool read = !strokes.empty() && Write(&instance, std::move(strokes)) && Recognize(&instance);
    return read ? ResultOf(instance) : nullptr;
  });
}

int32_t HWR_PreRecognizeInkData(HWRRecognizer hwr, INKDocument ink, int32_t max_strokes, int8_t flip_y) {
  if (ink == nullptr) return 0;
  return With(hwr, 0, [&](Instance& instance) {
    Reset(&instance);
    const auto& data = *static_cast<const cursive::CInkData*>(ink);
    // A limit of 0 or less means all strokes: of 20, a limit of 5 takes 5 and a limit of 0 takes
    // 20.
    const int total = data.StrokesTotal(), count = max_strokes > 0 ? std::min(max_strokes, total) : total;
    recognizer::Strokes strokes;
    for (int i = 0; i < count; ++i) AddStroke(data, i, flip_y != 0, &strokes);
    // Only hands the strokes to the worker. The words are fetched by a later HWR_Recognize.
    return Write(&instance, std::move(strokes));
  });
}

int8_t HWR_RecognizerAddStroke(HWRRecognizer hwr, const CGPoint* points, int32_t count) {
  if (hwr == nullptr) return 0;
  // The count doubles as a command: below 0 drops the strokes under way but keeps the last result,
  // and 0 or null points ends the input and recognises it.
  if (count < 0) Peek(hwr)->worker.Clear();
  if (count < 0) return 1;
  if (points == nullptr || count == 0) return static_cast<int8_t>(HWR_Recognize(hwr));
  return recognizer::Guard(int8_t{0}, [&] {
    recognizer::Strokes strokes;
    AddStroke(points, count, false, &strokes);
    return Write(Peek(hwr), std::move(strokes));
  });
}

int32_t HWR_Recognize(HWRRecognizer hwr) {
  if (hwr == nullptr) return 0;
  // Done here and not in Recognize, because HWR_RecognizeInkData arms before it gathers the
  // strokes. Arming again inside would lose a stop that came in between.
  Peek(hwr)->worker.Arm();
  return recognizer::Guard(0, [&] { return Recognize(Peek(hwr)); });
}

void HWR_StopAsyncReco(HWRRecognizer hwr) {
  // Touches the worker alone, not the words or the text. Recognize finds out afterwards and throws
  // the words away.
  if (hwr != nullptr) Peek(hwr)->worker.Stop();
}

const char* HWR_GetResult(HWRRecognizer hwr) { return hwr ? ResultOf(*Peek(hwr)) : nullptr; }
int32_t HWR_GetResultWordCount(HWRRecognizer hwr) { return hwr ? static_cast<int32_t>(Peek(hwr)->words.size()) : 0; }
int32_t HWR_GetResultAlternativeCount(HWRRecognizer hwr, int32_t word) {
  const Word* found = WordOf(hwr, word);
  return found ? static_cast<int32_t>(found->readings.size()) : 0;
}
char* HWR_GetResultWord(HWRRecognizer hwr, int32_t word, int32_t alternative) {
  const Word::Reading* reading = ReadingOf(hwr, word, alternative);
  // A copy that the caller has to free, unlike the text of HWR_GetResult.
  return reading ? strdup(reading->text.c_str()) : nullptr;
}
uint16_t HWR_GetResultWeight(HWRRecognizer hwr, int32_t word, int32_t alternative) {
  const Word::Reading* reading = ReadingOf(hwr, word, alternative);
  return reading ? static_cast<uint16_t>(reading->weight) : 0;
}
int32_t HWR_GetResultStrokesNumber(HWRRecognizer hwr, int32_t word, int32_t alternative) {
  // Strokes belong to the word, so each valid alternative gives the same number; the alternative
  // is only checked for its range.
  return ReadingOf(hwr, word, alternative) ? static_cast<int32_t>(WordOf(hwr, word)->strokes.size()) : 0;
}
