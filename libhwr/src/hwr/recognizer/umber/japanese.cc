#include "hwr/recognizer/umber/japanese.h"

#include <algorithm>
#include <utility>

#include "hwr/context/settingobject.h"
#include "hwr/preprocessor/latestrokes.h"
#include "lm/locale.h"

namespace kavrin::hwr {

namespace {

using lm::LanguageRange;

constexpr uint32_t kNoKana = 0x1;  // a variant of Japanese

// Whether the request asks for nothing but Latin letters, digits and signs.
bool IsLatinAlone(const lm::LanguageRangeMap& wanted) {
  return std::all_of(wanted.begin(), wanted.end(), [](const auto& item) {
    const auto& [language, range] = item;
    return language == LanguageRange::kJapanese
               ? range.variant == kNoKana
               : language == LanguageRange::kNumeric || language == LanguageRange::kSymbol ||
                     lm::Locale::IsLatin(language);
  });
}

// What remains of a text when blanks, cases and characters of one shape don't count.
WideString GetShapes(std::u16string_view text) {
  constexpr std::u16string_view kStems = u"1Il|", kRings = u"0Oo";
  WideString shapes;
  for (const char16_t c : text) {
    if (c == u' ') continue;
    const bool is_capital = c >= u'A' && c <= u'Z';
    shapes += kStems.find(c) != kStems.npos   ? u'1'
              : kRings.find(c) != kRings.npos ? u'0'
              : is_capital                    ? static_cast<char16_t>(c + 32)
                                              : c;
  }
  return shapes;
}

// The character engine knows better what a stem or a ring is that stands alone, sees narrow blanks beside numbers, and
// finds pairs of brackets. Of the words themselves it knows less.
bool IsSurer(std::u16string_view own, std::u16string_view text) {
  const auto is_lone = [own](size_t i) {
    return own[i] != u' ' && (i == 0 || own[i - 1] == u' ') && (i + 1 == own.size() || own[i + 1] == u' ');
  };
  bool has_lone = false;
  for (size_t i = 0; i < own.size(); ++i) has_lone |= is_lone(i);
  if (own.size() == 1 && text.size() == 1) return std::u16string_view(u"01IOlo|/'.,-").find(text[0]) != text.npos;
  constexpr std::u16string_view kDigits = u"0123456789";
  const bool is_sum =
      own.size() > 2 && own.front() == u'(' && own.back() == u')' && kDigits.find(own[1]) != kDigits.npos;
  if (is_sum) return true;
  const auto count_blanks = [](std::u16string_view t) { return std::count(t.begin(), t.end(), u' '); };
  return has_lone && count_blanks(own) >= count_blanks(text) && GetShapes(own) == GetShapes(text);
}

// Whether the text has what the character engine may know better: digits, brackets, a ring that stands alone, or a stem
// at either end of a word, which may be a number beside it. That engine hardly reads long lines without a mistake.
bool IsDoubtful(std::u16string_view text) {
  constexpr size_t kLong = 16;
  if (text.find_first_of(u"0123456789()") != text.npos) return true;
  for (size_t i = 0; i < text.size() && text.size() <= kLong; ++i) {
    const bool begins = i == 0 || text[i - 1] == u' ';
    const bool ends = i + 1 == text.size() || text[i + 1] == u' ';
    const std::u16string_view doubtful = begins && ends ? u"IOlo|" : u"Il|";
    if ((begins || ends) && doubtful.find(text[i]) != doubtful.npos) return true;
  }
  return text.size() == 1;
}

}  // namespace

Result JapaneseRecognizer::Run(const Ink& ink, Reading& reading) {
  if (context_->languages.single_character) return Umber::Run(ink, reading);
  lm::LanguageRangeMap languages;
  if (IsLatinAlone(context_->languages)) {
    if (const Result result = LatinWords::FindLanguages(context_->languages, &languages); result != kSuccess) {
      return result;
    }
  }
  if (languages.empty()) return RunInOrder(ink, reading);
  MutableArray<LatinWords::Texts> words;
  if (const Result result = latin_words_.Read(*context_, languages, ink.written, &words); result != kSuccess) {
    return result;
  }
  if (words.empty()) return RunInOrder(ink, reading);
  Candidates texts;
  const uint32_t count = context_->setting == nullptr ? 1 : context_->setting->recognition.candidate_count;
  if (!LatinWords::AddTexts(words, ink.written.CountStrokes(), count, &texts)) return KAVRIN_FAIL(kOutOfMemory);
  if (IsDoubtful(texts[0].text)) {
    if (RunInOrder(ink, reading) == kOutOfMemory) return kOutOfMemory;
    const bool is_read = !reading.positions.empty() && !reading.positions[0].empty();
    if (is_read && IsSurer(reading.positions[0][0].text, texts[0].text)) return kSuccess;
  }
  reading = {};
  reading.is_ranked = true;
  return reading.positions.PushBack(std::move(texts)) ? kSuccess : KAVRIN_FAIL(kOutOfMemory);
}

Result JapaneseRecognizer::RunInOrder(const Ink& ink, Reading& reading) {
  Trace trace;
  if (!trace.Assign(ink.written)) return KAVRIN_FAIL(kOutOfMemory);
  if (const Result result = LateStrokes().Run(trace); result != kSuccess) return result;
  return Umber::Run({trace, trace, ink.features, ink.cells}, reading);
}

}  // namespace kavrin::hwr
