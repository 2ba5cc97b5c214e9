// The sessions and dictionaries of scrb/reco.h.
#include "recognizer/reco_api.h"

#include <scrb/reco.h>

#include <cstring>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "dictionary/spellcheck.h"
#include "recognizer/hwr_dicts.h"
#include "recognizer/options.h"
#include "recognizer/session.h"
#include "recognizer/shapes.h"

namespace recognizer {

namespace {

using dictionary::PzDict;

constexpr const char* kErrorText = "<--->";
constexpr size_t kMostErrorText = 49;

std::string& StoredErrorText() {
  static std::string text = kErrorText;
  return text;
}

struct Context {
  explicit Context(int32_t language)
      : language(language),
        session(language == HWR_BRAZILIAN ? HWR_PORTUGUESE : language),
        shapes(session.settings().language) {}

  int32_t language;
  Session session;
  Shapes shapes;
  Triads triads;
  reco_session_type options = {};
  bool open = false;
  Strokes strokes;
  Session::Known known;
  std::vector<Word> words;

  void Read(bool at_end) {
    const auto stop = [this] { return options.stop != nullptr && options.stop(options.argument) == 1; };
    words = at_end ? session.Recognize(strokes, options.flags & RECO_ONE_WORD, stop, &known)
                   : session.ReadAhead(strokes, stop, &known);
    AddErrorText();
  }

  void AddErrorText() {
    for (Word& word : words) {
      if (!word.readings.empty()) continue;
      word.readings.push_back({options.flags & RECO_STRICT ? "" : ErrorText(), 0});
    }
  }
};

Context* Get(RecoContext reco) { return static_cast<Context*>(reco); }
PzDict* Dict(RecoDict dict) { return static_cast<PzDict*>(dict); }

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

const std::string& ErrorText() { return StoredErrorText(); }

std::unique_ptr<PzDict> LoadDictImage(const void* image) {
  if (image == nullptr) return PzDict::Make({});
  return PzDict::Load({static_cast<const std::byte*>(image), dictionary::ImageSize(image)});
}

}  // namespace recognizer

using namespace recognizer;

RecoContext RecoCreateContext(int32_t language) {
  return HWR_IsLanguageSupported(language) ? new Context(language) : nullptr;
}

int32_t RecoCloseContext(RecoContext reco) {
  delete Get(reco);
  return reco == nullptr;
}

int32_t HWR_RecInit(RecoContext* reco, int32_t language) {
  if (reco == nullptr) return 1;
  *reco = RecoCreateContext(language);
  return *reco == nullptr;
}

int32_t HWR_RecClose(RecoContext* reco) { return reco ? RecoCloseContext(std::exchange(*reco, nullptr)) : 1; }

int32_t HWR_CleanUpContext(RecoContext reco) {
  if (reco == nullptr) return 1;
  Context& c = *Get(reco);
  c.strokes.clear();
  c.known.clear();
  c.words.clear();
  return 0;
}

int32_t RecoGetRecLangID(RecoContext reco) { return reco ? Get(reco)->language : 0; }

uint32_t RecoGetRecID(void* out) {
  constexpr uint32_t kId = 0x1000002, kNumber = 5;
  constexpr char kText[] = "Recognizer 4.0ALL-US";
  if (out == nullptr) return 0;
  std::memcpy(out, &kNumber, sizeof kNumber);
  std::memcpy(static_cast<char*>(out) + sizeof kNumber, kText, sizeof kText);
  return kId;
}

int32_t RecoOpenSession(const reco_session_type* session, RecoContext reco) {
  if (session == nullptr || reco == nullptr) return 1;
  Context& c = *Get(reco);
  const auto copy = [](const char* s) { return s ? std::optional<std::string>(s) : std::nullopt; };
  const std::optional<std::string> digits = copy(session->digits), symbols = copy(session->symbols);
  SearchSettings& s = c.session.settings();
  s = SettingsOf(s.language, session->flags, session->speed, digits ? &*digits : nullptr,
                 symbols ? &*symbols : nullptr);
  c.session.set_sensitivity(session->flags & RECO_STEADY_GAPS ? kSteadyGaps : 0);
  s.main = Dict(session->main_dict);
  s.user = Dict(session->user_dict);
  c.triads = s.main ? Triads(s.language, *s.main) : Triads();
  s.triads = &c.triads;
  s.prototypes = &c.shapes.prototypes();
  c.options = *session;
  c.open = true;
  return HWR_CleanUpContext(reco);
}

int32_t RecoRecognize(int32_t count, const RECO_point_type* points, RecoContext reco) {
  if (reco == nullptr || !Get(reco)->open || count < 0 || (count > 0 && points == nullptr)) return 1;
  Context& c = *Get(reco);
  for (auto& stroke : StrokesOf({points, static_cast<size_t>(count)})) c.strokes.push_back(std::move(stroke));
  const bool ahead = (c.options.flags & (RECO_ONE_WORD | RECO_AT_END | RECO_AHEAD)) == RECO_AHEAD;
  if (count == 0 || ahead) c.Read(count == 0);
  return 0;
}

int32_t HWR_RecWord(RecoContext reco) {
  if (reco == nullptr || !Get(reco)->open || Get(reco)->strokes.empty()) return 1;
  Context& c = *Get(reco);
  if (c.options.stop != nullptr && c.options.stop(c.options.argument) == 1) return 2;
  c.words = c.session.Recognize(c.strokes, true);
  const bool found = !c.words.empty() && !c.words[0].readings.empty();
  c.AddErrorText();
  return !found;
}

int32_t RecoCloseSession(RecoContext reco) {
  const int32_t result = RecoRecognize(0, nullptr, reco);
  if (result == 0) Get(reco)->open = false;
  return result;
}

int32_t RecoRecognizeSymbol(int32_t count, const RECO_point_type* points, const uint32_t* box, RecoContext reco) {
  if (reco == nullptr || count < 1 || points == nullptr) return 1;
  Context& c = *Get(reco);
  const int height = box ? static_cast<int16_t>(box[0]) : 0, baseline = box ? static_cast<int16_t>(box[1]) : 0;
  c.words = c.session.RecognizeCharacter(StrokesOf({points, static_cast<size_t>(count)}), height, baseline);
  if (!c.words.empty() && !c.words[0].readings.empty()) return 0;
  c.words.clear();
  return 1;
}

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

void RecoSetErrorText(const char* text) {
  StoredErrorText() = text ? std::string(text, strnlen(text, kMostErrorText)) : kErrorText;
}

int32_t RecoGetSetPicturesWeights(int32_t what, uint8_t* shapes, RecoContext reco) {
  if (reco == nullptr || shapes == nullptr) return -1;
  Context& c = *Get(reco);
  const int result = c.shapes.Exchange(what, shapes);
  c.session.settings().prototypes = &c.shapes.prototypes();
  if (what != RECO_READ_SHAPES) c.known.clear();
  return result;
}

int32_t RecoLoadDict(const void* image, RecoDict* dict) {
  if (dict == nullptr) return 1;
  *dict = LoadDictImage(image).release();
  return *dict == nullptr;
}

int32_t RecoFreeDict(RecoDict* dict) {
  if (dict == nullptr || *dict == nullptr) return 1;
  delete Dict(std::exchange(*dict, nullptr));
  return 0;
}

int32_t RecoSaveDict(void* buffer, RecoDict dict) {
  if (buffer == nullptr || dict == nullptr) return 1;
  const std::vector<std::byte> image = Dict(dict)->Save();
  std::memcpy(buffer, image.data(), image.size());
  return 0;
}

int32_t RecoGetDictStatus(int32_t* length, RecoDict dict) {
  if (dict == nullptr) return 0;
  if (length != nullptr) *length = static_cast<int32_t>(Dict(dict)->Save().size());
  return Dict(dict)->changed();
}

int32_t RecoAddWordToDict(const char* word, RecoDict dict) {
  return word == nullptr || dict == nullptr || !Dict(dict)->AddWord(word, 0);
}

int32_t RecoCheckWordInDicts(const char* word, RecoDict first, RecoDict second) {
  return word == nullptr || !dictionary::IsKnown(word, Dict(first), Dict(second));
}

int32_t RecoSpellCheckWord(const char* word, char* buffer, int32_t size, RecoDict main_dict, RecoDict user_dict,
                           int32_t flags) {
  if (word == nullptr || buffer == nullptr) return 1;
  return WriteSuggestions(word, Dict(main_dict), Dict(user_dict), flags, buffer, size);
}
