/*
 * Reads strokes as Latin words with an umber engine of its own and hands them on as lists of
 * texts, one list per word, with a list of a single space between two words. FindLanguages picks
 * the languages to read with, Read has Update make the engine ready and then copies its lines out,
 * and AddTexts joins such lists into whole candidates. The engine is made once and kept, while its
 * languages are set again for each Read. Once has_models_ is false, Read returns at once and adds
 * nothing.
 */
#include "hwr/recognizer/latin_words.h"

#include <algorithm>
#include <utility>

#include "hwr/enginehandler/umberenginehandler.h"
#include "hwr/recognizer/number_text.h"
#include "lm/locale.h"
#include "lm/resource.h"
#include "umber/lonecharacter.h"

namespace kavrin::hwr {

using lm::LanguageRange;

namespace {

constexpr uint32_t kTexts = 10;  // of a word

// Puts stems right that the words beside them tell: "room 1", "I am". Words and spaces take turns.
bool MendStems(MutableArray<LatinWords::Texts>& words, uint32_t first) {
  const auto text = [&](uint32_t i) {
    return i < first || i >= words.size() ? std::u16string_view() : words[i].front().view();
  };
  // Steps over the spaces, which Read puts between each two words. The words before `first` belong
  // to earlier calls and are neither changed nor used as neighbours.
  for (uint32_t i = first; i < words.size(); i += 2) {
    WideString mended;
    if (!mended.Append(text(i))) return false;
    if (mended.size() == 1) {
      // Going from left to right, the word before is already mended and the one after is still as
      // read. The test for first + 2 also keeps i - 2 from reaching back past the first word.
      mended[0] = umber::ReadLoneCharacter(i < first + 2 ? std::u16string_view() : text(i - 2), mended[0], text(i + 2));
    } else {
      MendNumbers({mended.begin(), mended.size()}, false);
    }
    if (mended == words[i].front()) continue;
    WideString* const same = std::find(words[i].begin(), words[i].end(), mended);
    // A text that is already among the choices moves to the front and the others keep their order,
    // so none appears twice: "l", "I", "1" becomes "1", "l", "I". A new one takes the place of the
    // best.
    if (same != words[i].end()) {
      std::rotate(words[i].begin(), same, same + 1);
    } else {
      words[i].front() = std::move(mended);
    }
  }
  return true;
}

}  // namespace

LatinWords::LatinWords() = default;
LatinWords::~LatinWords() = default;

// Goes on from what `found` holds, so it should come in empty.
Result LatinWords::FindLanguages(const lm::LanguageRangeMap& wanted, lm::LanguageRangeMap* found) {
  constexpr uint32_t kKinds =
      LanguageRange::kUpperCase | LanguageRange::kLowerCase | LanguageRange::kNumericOption | LanguageRange::kSign;
  bool has_letters = false;
  const bool has_digits = wanted.Find(LanguageRange::kNumeric) != wanted.end();
  for (auto [language, range] : wanted) {
    if (lm::Locale::IsLatin(language)) {
      has_letters = true;
      range.options &= ~(LanguageRange::kCursive | LanguageRange::kUnistroke);
      // Without a kind named and without digits in the request, the letters have to be named here,
      // or digits could be read as well. Cursive or unistroke alone counts as no kind.
      if (!has_digits && (range.options & kKinds) == 0) {
        range.options |= LanguageRange::kUpperCase | LanguageRange::kLowerCase;
      }
    } else if (language != LanguageRange::kNumeric && language != LanguageRange::kSymbol) {
      continue;
    }
    if (found->Insert({language, range}).first == found->end()) return KAVRIN_FAIL(kOutOfMemory);
  }
  // Digits and signs by themselves are no reason to look for words.
  if (!has_letters) found->Clear();
  return kSuccess;
}

// The engine is stored only after Initialize has succeeded, so a failed start is tried anew at the
// next call.
Result LatinWords::Update(const Context& context, const lm::LanguageRangeMap& languages) {
  if (engine_ == nullptr) {
    std::unique_ptr<UmberEngineHandler> engine(new UmberEngineHandler);
    if (engine == nullptr || engine->Initialize() != kSuccess) return KAVRIN_FAIL(kOutOfMemory);
    engine->set_resource_path(context.resource->static_path().CStr());
    engine_ = std::move(engine);
  }
  if (engine_->set_range(languages) != kSuccess) return KAVRIN_FAIL(kOutOfMemory);
  if (engine_->Update() == kSuccess) return kSuccess;

  // For want of memory or of a usable file.
  lm::Resource::DataType block;
  const Result result = engine_->context().resource->Get(LanguageRange::kLatin, lm::Resource::kRecognitionModel, block);
  // A model that loads, or that fails for memory, means that the files are there: the caller gets
  // kOutOfMemory and may try again. Any other answer turns reading off for the life of this object
  // and counts as success without words.
  has_models_ = result == kSuccess || result == kOutOfMemory;
  return has_models_ ? KAVRIN_FAIL(kOutOfMemory) : kSuccess;
}

Result LatinWords::Read(const Context& context, const lm::LanguageRangeMap& languages, const Trace& strokes,
                        MutableArray<Texts>* words, MutableArray<int32_t>* ends) {
  if (!has_models_) return kSuccess;
  if (const Result result = Update(context, languages); result != kSuccess || !has_models_) return result;

  ResultObject lines;
  lines.max_candidates = kTexts;
  Context& own = engine_->context();
  own.setting = context.setting;
  own.result = &lines;
  const Result result = engine_->Run(strokes);
  // The engine outlives this call but `lines` doesn't, so both pointers are taken back before any
  // return. Failures other than of memory go on with whatever lines there are.
  own.setting = nullptr;
  own.result = nullptr;
  if (result == kOutOfMemory) return result;
  const uint32_t first = words->size();
  for (const ResultObject::Line& line : lines.lines()) {
    for (const ResultObject::Block& word : line) {
      // Measured against `first`, not 0: words of earlier calls get no space after them from here.
      if (words->size() != first) {
        Texts space;
        if (!space.Resize(1) || !space[0].PushBack(u' ') || !words->PushBack(std::move(space))) {
          return KAVRIN_FAIL(kOutOfMemory);
        }
      }
      // Copied one by one, which tells when memory runs out.
      Texts texts;
      if (!texts.Resize(word.candidates.size())) return KAVRIN_FAIL(kOutOfMemory);
      for (uint32_t i = 0; i < texts.size(); ++i) {
        if (!texts[i].Append(word.candidates[i])) return KAVRIN_FAIL(kOutOfMemory);
      }
      // Spaces have no entry in `ends`: three words make five entries in `words` and three here.
      if (ends != nullptr && !ends->PushBack(word.stroke_count)) return KAVRIN_FAIL(kOutOfMemory);
      if (!words->PushBack(std::move(texts))) return KAVRIN_FAIL(kOutOfMemory);
    }
  }
  // The request decides, not the languages of the words: unless it asks for digits, no stem may
  // become a 1.
  const bool has_digits = context.languages.Find(LanguageRange::kNumeric) != context.languages.end();
  return !has_digits || MendStems(*words, first) ? kSuccess : KAVRIN_FAIL(kOutOfMemory);
}

bool LatinWords::AddTexts(const MutableArray<Texts>& parts, int32_t stroke_count, uint32_t most,
                          Recognizer::Candidates* texts) {
  const auto add = [&](uint32_t changed, uint32_t rank) {
    Recognizer::Candidate candidate;
    candidate.stroke_count = stroke_count;
    for (uint32_t i = 0; i < parts.size(); ++i) {
      if (!candidate.text.Append(parts[i][i == changed ? rank : 0])) return false;
    }
    return texts->PushBack(std::move(candidate));
  };
  // Added whatever `most` says, so there is always a text with the best of each part. The limit
  // counts the texts that were there before, too.
  if (!add(0, 0)) return false;
  // All second choices come before the first third one. "it"/"lt", a space and "is"/"ls" give "it
  // is", "lt is", "it ls"; the space has one text and never varies.
  for (uint32_t rank = 1; rank < kTexts; ++rank) {
    for (uint32_t i = 0; i < parts.size() && texts->size() < most; ++i) {
      if (rank < parts[i].size() && !add(i, rank)) return false;
    }
  }
  return true;
}

}  // namespace kavrin::hwr
