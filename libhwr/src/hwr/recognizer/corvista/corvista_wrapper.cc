/*
 * Reads joined writing: it turns a trace into plain strokes, has a session cut and read them as
 * words, and makes a scored candidate list of each word. The session, its dictionaries and the
 * post-processing are built by the first run and kept, while the allowed characters are set anew
 * before each recognition. A word without a reading goes to the reader of printed letters, and
 * either way its list passes through the post-processing. The session names a word's strokes by
 * their index in the stroke list, so that list must keep its numbering until the run ends.
 */
#include "hwr/recognizer/corvista/corvista_wrapper.h"

#include <cstddef>
#include <span>

#include "dictionary/dictset.h"
#include "hwr/context/settingobject.h"
#include "lm/resource.h"
#include "lowlevel/base.h"

namespace kavrin::hwr {

namespace {

using lm::LanguageRange;

// 0 for languages that the engine doesn't have.
int EngineLanguage(LanguageRange::Language language) {
  switch (language) {
    case LanguageRange::kDanish:
      return lowlevel::kDanish;
    case LanguageRange::kDutch:
      return lowlevel::kDutch;
    case LanguageRange::kEnglish:
      return lowlevel::kEnglish;
    case LanguageRange::kFinnish:
      return lowlevel::kFinnish;
    case LanguageRange::kFrench:
      return lowlevel::kFrench;
    case LanguageRange::kGerman:
      return lowlevel::kGerman;
    case LanguageRange::kItalian:
      return lowlevel::kItalian;
    case LanguageRange::kNorwegian:
      return lowlevel::kNorwegian;
    case LanguageRange::kPortuguese:
      return lowlevel::kPortuguese;
    case LanguageRange::kSpanish:
      return lowlevel::kSpanish;
    case LanguageRange::kSwedish:
      return lowlevel::kSwedish;
    default:
      return 0;
  }
}

// With the numbers that a ConstSegment gives the strokes, so some may be empty.
recognizer::Strokes StrokesOf(const Trace& trace) {
  recognizer::Strokes strokes;
  for (const ConstRange& range : ConstSegment(trace, Trace::kAnyMark)) {
    auto& stroke = strokes.emplace_back();
    for (const Point& p : range) {
      if (!Trace::IsMark(p)) stroke.push_back({p.x, p.y});
    }
  }
  return strokes;
}

// The ink of one word. Its dots and bars may lie anywhere among the strokes.
Trace TraceOf(const recognizer::Word& word, const recognizer::Strokes& strokes) {
  Trace trace;
  for (const int i : word.strokes) {
    for (const auto& p : strokes[i]) (void)trace.PushBack({p.x, p.y, 0});
    (void)trace.PushBack(Trace::Mark(Trace::kEndStroke));
  }
  return trace;
}

}  // namespace

// The same test as in InitEngine, so a primary language that passes here isn't refused there.
bool CorvistaChains::Reads(LanguageRange::Language language) { return EngineLanguage(language) != 0; }

bool CorvistaWrapper::InitEngine() {
  // The primary language has to stay in front, because CorvistaPostProcess takes the first one for
  // its rules of case and spacing. It alone must be known to the engine; others that aren't are
  // passed over.
  std::vector<LanguageRange::Language> languages = {lm::PrimaryLanguage(context_->languages)};
  if (EngineLanguage(languages[0]) == 0) {
    KAVRIN_LOG(kError, "Not supported language %d", static_cast<int>(languages[0]));
    return false;
  }
  for (const auto& [language, range] : context_->languages) {
    if (language != languages[0] && EngineLanguage(language) != 0) languages.push_back(language);
  }
  // The analysis looks for the marks of one language. English has none.
  const auto marked = std::find_if(languages.begin(), languages.end(),
                                   [](LanguageRange::Language l) { return l != LanguageRange::kEnglish; });
  // For English with German the session is made for German, even if English is the primary
  // language; for English alone it is made for English.
  engine_ = std::make_unique<recognizer::Session>(EngineLanguage(marked == languages.end() ? languages[0] : *marked));
  // Its genitives ("John's") are in no word list, and no other language has such endings.
  if (std::find(languages.begin(), languages.end(), LanguageRange::kEnglish) != languages.end()) {
    // Set by hand because the session may have been made for another language, as with English and
    // French.
    engine_->settings().suffixes = recognizer::SearchSettings::ForLanguage(lowlevel::kEnglish).suffixes;
  }
  post_process_ = std::make_unique<CorvistaPostProcess>(languages, context_);
  std::vector<std::unique_ptr<dictionary::PzDict>> dicts;
  for (const LanguageRange::Language language : languages) {
    lm::Resource::DataType block;
    // A vocabulary that is missing or can't be loaded is logged and left out. The engine still
    // starts, if need be without a main dictionary.
    if (context_->resource == nullptr ||
        context_->resource->Get(language, language, lm::Resource::kCorvista, lm::Resource::kRecognitionVocab,
                                lm::Resource::kAnyDB, block) != kSuccess) {
      KAVRIN_LOG(kError, "Cursive Vocabulary data load error.\n");
      continue;
    }
    auto dict = dictionary::PzDict::Load({reinterpret_cast<const std::byte*>(block.data), block.size});
    if (dict == nullptr) {
      KAVRIN_LOG(kError, "Cursive Dictionary Load Fail\n");
    } else {
      KAVRIN_LOG(kInfo, "Cursive Dictionary Load Success\n");
      dicts.push_back(std::move(dict));
    }
  }
  if (dicts.size() == 1) {
    engine_->SetMainDict(std::move(dicts[0]));
  } else if (!dicts.empty()) {
    engine_->SetMainDict(std::make_unique<dictionary::DictSet>(std::move(dicts)));
  }
  return true;
}

// The settings live on in the session from run to run, so the full sets of its language are put
// back first. Otherwise a request for few characters would still narrow the next one.
void CorvistaWrapper::RestrictCharacters() {
  recognizer::SearchSettings& settings = engine_->settings();
  const recognizer::SearchSettings all = recognizer::SearchSettings::ForLanguage(settings.language);
  settings.character_sets = all.character_sets;
  settings.math_symbols = all.math_symbols;
  settings.leading_punctuation = all.leading_punctuation;
  settings.trailing_punctuation = all.trailing_punctuation;
  settings.other_symbols = all.other_symbols;
  const auto is_asked = [&](LanguageRange::Language language) {
    return context_->languages.Find(language) != context_->languages.end();
  };
  const std::string digits = is_asked(LanguageRange::kNumeric) ? all.digits : "";
  std::string symbols;
  if (context_->setting != nullptr && is_asked(LanguageRange::kSymbol)) {
    for (const WideChar c : context_->setting->recognition.character_set) {
      // The engine's texts are made of single bytes, so a character above 0xFF can't be handed to
      // it.
      if (c != 0 && c <= 0xFF) symbols += static_cast<char>(c);
    }
    // Numbers need them; CorvistaPostProcess takes them out elsewhere.
    if (context_->setting->has_usual_signs()) symbols += ":/%$+=";
  }
  settings.Restrict(&digits, &symbols);
}

Result CorvistaWrapper::Run(const Trace& trace, MutableArray<Candidates>& lines) {
  constexpr Result kNoSuchLanguage{7};
  constexpr size_t kMostStrokes = 100;  // of a word. Printed, a scribble of more would take seconds
  // InitEngine refuses a language before it makes the session, so after a failure engine_ is still
  // null and the next run tries again.
  if (engine_ == nullptr && !InitEngine()) return kNoSuchLanguage;
  lines.Clear();
  const auto* range = context_->languages.Find(lm::PrimaryLanguage(context_->languages));
  const uint32_t options = range == context_->languages.end() ? 0 : range->second.options;
  const bool upper = options & LanguageRange::kUpperCase, lower = options & LanguageRange::kLowerCase;
  RestrictCharacters();
  // Capitals alone are asked of the engine itself. Where the request has no capitals, the readings
  // are lowered further down instead, and with both cases they stay as they come.
  engine_->settings().upper_case = upper && !lower;
  int32_t stroke_count = 0;  // of this word, and of those before it that nobody can read
  const recognizer::Strokes strokes = StrokesOf(trace);
  for (const recognizer::Word& word : engine_->Recognize(strokes)) {
    stroke_count += static_cast<int32_t>(word.strokes.size());
    Candidates candidates;
    for (const auto& reading : word.readings) {
      Candidate candidate;
      for (const char c : reading.text) {
        const auto letter = static_cast<uint8_t>(c);
        const int shown = upper ? letter : lowlevel::ToLower(letter);
        candidate.text += static_cast<WideChar>(shown & 0xFF);
      }
      // Lowering can make two readings equal, such as "The" and "the". The earlier one stays, with
      // its own weight.
      const bool known = std::any_of(candidates.begin(), candidates.end(),
                                     [&](const Candidate& other) { return other.text == candidate.text; });
      if (known) continue;
      candidate.score = reading.weight;
      candidate.stroke_count = stroke_count;
      if (!candidates.PushBack(std::move(candidate))) return KAVRIN_FAIL(kOutOfMemory);
    }
    const Trace ink = TraceOf(word, strokes);
    // Printed reading is the second choice, for words that the engine left without a text. A word
    // of 100 strokes is still tried, one of 101 is not.
    const bool may_be_printed = candidates.empty() && word.strokes.size() <= kMostStrokes;
    Result result = may_be_printed ? ReadPrinted(ink, stroke_count, &candidates) : kSuccess;
    if (result == kSuccess) result = post_process_->Run(ink, candidates);
    if (result != kSuccess) return result;
    // The count isn't reset here, so the strokes go to the next word that is read: after 2 unread
    // strokes a word of 3 gets a count of 5.
    if (candidates.empty()) continue;
    if (!lines.PushBack(std::move(candidates))) return KAVRIN_FAIL(kOutOfMemory);
    stroke_count = 0;
  }
  return kSuccess;
}

Result CorvistaWrapper::ReadPrinted(const Trace& word, int32_t stroke_count, Candidates* texts) {
  constexpr uint32_t kMost = 5;
  lm::LanguageRangeMap languages;
  MutableArray<LatinWords::Texts> words;
  Result result = LatinWords::FindLanguages(context_->languages, &languages);
  if (result == kSuccess) result = latin_words_.Read(*context_, languages, word, &words);
  // Finding no words is no error: the list stays empty and Run passes over the ink.
  if (result != kSuccess || words.empty()) return result;
  if (!LatinWords::AddTexts(words, stroke_count, kMost, texts)) return KAVRIN_FAIL(kOutOfMemory);
  // The scores only tell the rank. Three texts get 5, 4 and 3, so the post-processing's sort
  // starts from the order in which they were added.
  int32_t score = kMost;
  for (Candidate& text : *texts) text.score = score--;
  return kSuccess;
}

// The wrapper keeps a pointer to the context and no copy, so the context must live as long as the
// recognizer is in use.
void CorvistaChains::Joined(Stages& stages) { (void)stages.recognizer.Register(CorvistaWrapper(&stages.context)); }

}  // namespace kavrin::hwr
