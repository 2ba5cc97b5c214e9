// The sessions and dictionaries of scrb/reco.h.
#include <scrb/reco.h>

#include <cstring>
#include <iterator>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "dictionary/spellcheck.h"
#include "recognizer/dicts.h"
#include "recognizer/guard.h"
#include "recognizer/options.h"
#include "recognizer/session.h"
#include "recognizer/shapes.h"

namespace recognizer {

namespace {

using dictionary::PzDict;

// What a RecoContext handle points to. The settings of the session point into triads and shapes,
// so a Context must stay at its address, and session has to be declared before shapes, whose
// constructor asks it for the language.
struct Context {
  explicit Context(int32_t language)
      : language(language),
        session(language == HWR_BRAZILIAN ? HWR_PORTUGUESE : language),
        shapes(session.settings().language) {}

  // As the caller gave it. Brazilian is searched as Portuguese, but RecoGetRecLangID still answers
  // Brazilian.
  int32_t language;
  Session session;
  Shapes shapes;
  Triads triads;
  reco_session_type options = {};
  bool open = false;
  Strokes strokes;
  Session::Known known;
  std::vector<Word> words;

  // Just an answer of exactly 1 stops the work; other values let it go on.
  bool Stops() const { return options.stop != nullptr && options.stop(options.argument) == 1; }

  // At the end everything is read for good, before that just ahead; both share `known`. The words
  // are emptied first, so that old answers don't remain if the reading fails.
  void Read(bool at_end) {
    words.clear();
    const auto stop = [this] { return Stops(); };
    words = at_end ? session.Recognize(strokes, options.flags & RECO_ONE_WORD, stop, &known)
                   : session.ReadAhead(strokes, stop, &known);
    AddErrorText();
  }

  // Gives each word without a reading one of weight 0, so that callers find at least one
  // alternative for every word. In strict mode its text is empty.
  void AddErrorText() {
    for (Word& word : words) {
      if (!word.readings.empty()) continue;
      word.readings.push_back({options.flags & RECO_STRICT ? "" : ErrorText(), 0});
    }
  }
};

Context* Get(RecoContext reco) { return static_cast<Context*>(reco); }
PzDict* Dict(RecoDict dict) { return static_cast<PzDict*>(dict); }

// A negative y lifts the pen and is no point itself: heights of 5, 6, -1 and 7 make a stroke of
// two points and one of a single point. Two lifts in a row leave an empty stroke. The end of the
// array ends a stroke too, so one stroke can't be spread over two calls.
Strokes StrokesOf(std::span<const RECO_point_type> points) {
  Strokes strokes;
  bool lifted = true;
  for (const RECO_point_type& p : points) {
    if (lifted) strokes.emplace_back();
    lifted = p.y < 0;
    if (!lifted) strokes.back().push_back({p.x, p.y});
  }
  return strokes;
}

}  // namespace

}  // namespace recognizer

using namespace recognizer;

RecoContext RecoCreateContext(int32_t language) {
  if (!HWR_IsLanguageSupported(language)) return nullptr;
  return Guard(static_cast<RecoContext>(nullptr), [&] { return new Context(language); });
}

// Answers 1 for null, which delete itself passes over.
int32_t RecoCloseContext(RecoContext reco) {
  delete Get(reco);
  return reco == nullptr;
}

int32_t HWR_RecInit(RecoContext* reco, int32_t language) {
  if (reco == nullptr) return 1;
  *reco = RecoCreateContext(language);
  return *reco == nullptr;
}

// The caller's handle is null before the context goes, so closing it twice answers 1 and deletes
// nothing.
int32_t HWR_RecClose(RecoContext* reco) { return reco ? RecoCloseContext(std::exchange(*reco, nullptr)) : 1; }

// Forgets the ink and the answers but keeps the settings, and a session that is open stays open.
// Texts and stroke numbers handed out by RecoGetAnswers end here.
int32_t HWR_CleanUpContext(RecoContext reco) {
  if (reco == nullptr) return 1;
  Context& c = *Get(reco);
  c.strokes.clear();
  c.known.clear();
  c.words.clear();
  return 0;
}

int32_t RecoGetRecLangID(RecoContext reco) { return reco ? Get(reco)->language : 0; }

// Writes 25 bytes: four for the number, then 20 characters and their terminator. The buffer must
// have room for them, but needs no alignment because of memcpy.
uint32_t RecoGetRecID(void* out) {
  constexpr uint32_t kId = 0x1000002, kNumber = 5;
  constexpr char kText[] = "Recognizer 4.0ALL-US";
  if (out == nullptr) return 0;
  std::memcpy(out, &kNumber, sizeof kNumber);
  std::memcpy(static_cast<char*>(out) + sizeof kNumber, kText, sizeof kText);
  return kId;
}

// May be called again without closing; the new settings replace the old ones and the ink is
// dropped. The dictionaries aren't copied, so they have to outlive their use by the session, as
// does whatever the stop function and its argument refer to.
int32_t RecoOpenSession(const reco_session_type* session, RecoContext reco) {
  if (session == nullptr || reco == nullptr) return 1;
  return Guard(1, [&] {
    Context& c = *Get(reco);
    const auto copy = [](const char* s) { return s ? std::optional<std::string>(s) : std::nullopt; };
    const std::optional<std::string> digits = copy(session->digits), symbols = copy(session->symbols);
    const PzDict* main = Dict(session->main_dict);
    SearchSettings& s = c.session.settings();
    // Built apart from the session's own settings, which stay whole if this fails. Digits and
    // symbols are copied into them, so the caller's strings aren't needed for the search
    // afterwards.
    SearchSettings settings = SettingsOf(s.language, session->flags, session->speed, digits ? &*digits : nullptr,
                                         symbols ? &*symbols : nullptr);
    c.triads = main ? Triads(s.language, *main) : Triads();
    s = std::move(settings);
    c.session.set_sensitivity(session->flags & RECO_STEADY_GAPS ? kSteadyGaps : 0);
    // The pointers follow the move, since it overwrites all settings.
    s.main = main;
    s.user = Dict(session->user_dict);
    s.triads = &c.triads;
    s.prototypes = &c.shapes.prototypes();
    c.options = *session;
    c.open = true;
    return HWR_CleanUpContext(reco);
  });
}

// Adds ink, and reads it all when count is 0. With ink it reads ahead just if RECO_AHEAD is set
// and neither RECO_ONE_WORD nor RECO_AT_END is; otherwise the strokes wait for the final call.
int32_t RecoRecognize(int32_t count, const RECO_point_type* points, RecoContext reco) {
  if (reco == nullptr || !Get(reco)->open || count < 0 || (count > 0 && points == nullptr)) return 1;
  return Guard(1, [&] {
    Context& c = *Get(reco);
    Strokes more = StrokesOf({points, static_cast<size_t>(count)});
    // Room for all strokes first, so that running out of memory can't leave half of them added.
    c.strokes.reserve(c.strokes.size() + more.size());
    std::move(more.begin(), more.end(), std::back_inserter(c.strokes));
    const bool ahead = (c.options.flags & (RECO_ONE_WORD | RECO_AT_END | RECO_AHEAD)) == RECO_AHEAD;
    if (count == 0 || ahead) c.Read(count == 0);
    return 0;
  });
}

// Reads all the ink as one word. Answers 0 for a reading, 1 when there is none or the call isn't
// possible, and 2 when it was stopped or gave no word.
int32_t HWR_RecWord(RecoContext reco) {
  if (reco == nullptr || !Get(reco)->open || Get(reco)->strokes.empty()) return 1;
  Context& c = *Get(reco);
  if (c.Stops()) return 2;
  return Guard(1, [&] {
    c.words.clear();
    c.words = c.session.Recognize(c.strokes, true, [&] { return c.Stops(); });
    if (c.words.empty()) return 2;
    // Has to be asked before AddErrorText, after which every word has a reading.
    const bool found = !c.words[0].readings.empty();
    c.AddErrorText();
    return found ? 0 : 1;
  });
}

// The closing call does the final reading, whose answers can still be fetched afterwards. If it
// fails the session stays open.
int32_t RecoCloseSession(RecoContext reco) {
  const int32_t result = RecoRecognize(0, nullptr, reco);
  if (result == 0) Get(reco)->open = false;
  return result;
}

// Reads the points on their own: the ink collected by RecoRecognize is neither used nor changed,
// and no open session is asked for. The answers do replace those of the words.
int32_t RecoRecognizeSymbol(int32_t count, const RECO_point_type* points, const uint32_t* box, RecoContext reco) {
  if (reco == nullptr || count < 1 || points == nullptr) return 1;
  Context& c = *Get(reco);
  c.words.clear();
  return Guard(1, [&] {
    // The low 16 bits of each number count, with their sign: 0xFFFF is -1. Without a box both are
    // 0.
    const int height = box ? static_cast<int16_t>(box[0]) : 0, baseline = box ? static_cast<int16_t>(box[1]) : 0;
    c.words = c.session.RecognizeCharacter(StrokesOf({points, static_cast<size_t>(count)}), height, baseline);
    if (!c.words.empty() && !c.words[0].readings.empty()) return 0;
    c.words.clear();
    return 1;
  });
}

// One number carries counts, weights and pointers alike, depending on `what`; 0 also stands for a
// word or alternative that doesn't exist. The pointers lead into the context's words and hold
// until the next call that reads, cleans up or closes it.
intptr_t RecoGetAnswers(int32_t what, int32_t word, int32_t alternative, RecoContext reco) {
  if (reco == nullptr) return 0;
  const std::vector<Word>& words = Get(reco)->words;
  if (what == RECO_WORDS) return static_cast<intptr_t>(words.size());
  if (word < 0 || word >= static_cast<int32_t>(words.size())) return 0;
  const auto& [readings, strokes] = words[word];
  const bool exists = alternative >= 0 && alternative < static_cast<int32_t>(readings.size());
  switch (what) {
    case RECO_ALTERNATIVES:
      return static_cast<intptr_t>(readings.size());
    case RECO_TEXT:
      return exists ? reinterpret_cast<intptr_t>(readings[alternative].text.c_str()) : 0;
    case RECO_WEIGHT:
      return exists ? readings[alternative].weight : 0;
    case RECO_STROKES:
      return static_cast<intptr_t>(strokes.size());
    case RECO_STROKE_NUMBERS:
      return reinterpret_cast<intptr_t>(strokes.data());
    default:
      return 0;
  }
}

// Holds for all contexts. Words that already got the old text keep it, since they have a copy.
void RecoSetErrorText(const char* text) {
  (void)Guard(0, [&] {
    SetErrorText(text);
    return 0;
  });
}

int32_t RecoGetSetPicturesWeights(int32_t what, uint8_t* shapes, RecoContext reco) {
  if (reco == nullptr || shapes == nullptr) return -1;
  return Guard(-1, [&] {
    Context& c = *Get(reco);
    const int result = c.shapes.Exchange(what, shapes);
    // Set again after each exchange, so that the search uses the prototypes that shapes has now.
    c.session.settings().prototypes = &c.shapes.prototypes();
    // What was read ahead with other shapes no longer counts; merely reading them out changes
    // nothing.
    if (what != RECO_READ_SHAPES) c.known.clear();
    return result;
  });
}

// On success the caller owns the dictionary and gives it back with RecoFreeDict. The handle is
// null after any failure, whatever it held before.
int32_t RecoLoadDict(const void* image, RecoDict* dict) {
  if (dict == nullptr) return 1;
  *dict = nullptr;
  return Guard(1, [&] {
    *dict = LoadDictImage(image).release();
    return *dict == nullptr;
  });
}

// A session opened with this dictionary still holds its pointer, so it has to be opened anew or be
// done with searching before this call.
int32_t RecoFreeDict(RecoDict* dict) {
  if (dict == nullptr || *dict == nullptr) return 1;
  delete Dict(std::exchange(*dict, nullptr));
  return 0;
}

// The buffer must have room for the whole image; RecoGetDictStatus tells the length. A word added
// in between can change it, so ask right before saving.
int32_t RecoSaveDict(void* buffer, RecoDict dict) {
  if (buffer == nullptr || dict == nullptr) return 1;
  return Guard(1, [&] {
    const std::vector<std::byte> image = Dict(dict)->Save();
    std::memcpy(buffer, image.data(), image.size());
    return 0;
  });
}

int32_t RecoGetDictStatus(int32_t* length, RecoDict dict) {
  if (dict == nullptr) return 0;
  // Found by saving the whole dictionary, so asking for the length costs as much as a save; null
  // skips it.
  if (length != nullptr) *length = Guard(0, [&] { return Dict(dict)->Save().size(); });
  return Dict(dict)->changed();
}

int32_t RecoAddWordToDict(const char* word, RecoDict dict) {
  // 0 means success, as elsewhere here, so the answer of AddWord is turned round. A null argument
  // gives 1 before anything is called.
  return word == nullptr || dict == nullptr || Guard(1, [&] { return !Dict(dict)->AddWord(word, 0); });
}

int32_t RecoCheckWordInDicts(const char* word, RecoDict first, RecoDict second) {
  // 0 for a word that is known, 1 for an unknown one or null.
  return word == nullptr || Guard(1, [&] { return !dictionary::IsKnown(word, Dict(first), Dict(second)); });
}

int32_t RecoSpellCheckWord(const char* word, char* buffer, int32_t size, RecoDict main_dict, RecoDict user_dict,
                           int32_t flags) {
  if (word == nullptr || buffer == nullptr) return 1;
  return Guard(1, [&] { return WriteSuggestions(word, Dict(main_dict), Dict(user_dict), flags, buffer, size); });
}
