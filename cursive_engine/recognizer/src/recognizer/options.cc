/*
 * Turns the flags and speed of a session into search settings, and holds the text that stands for
 * unreadable words. SettingsOf starts from the defaults of the language and narrows or replaces
 * them, so a flag that isn't set leaves the default. The error text is one string for the whole
 * process.
 */
#include "recognizer/options.h"

#include <scrb/reco.h>

#include <algorithm>
#include <cstring>
#include <iterator>

namespace recognizer {

namespace {

// By speed. Twice as wide a beam takes about twice the time.
constexpr int kBeamWidths[] = {64, 32, 48, 56, 64, 72, 80, 88, 96, 99, 100, 101, 102, 103, 104};
// Scaled by 2/5 when used: speed 0 gives 32 and speed 14 gives 100. Speed 0 is no minimum but a
// middle setting; the narrowest beam is that of speed 1.
constexpr int kBeamDeltas[] = {80, 30, 50, 60, 70, 80, 110, 140, 170, 200, 210, 220, 230, 240, 250};
static_assert(std::size(kBeamWidths) == kBestSpeed + 1 && std::size(kBeamDeltas) == kBestSpeed + 1);

constexpr const char* kErrorText = "<--->";
constexpr size_t kMostErrorText = 49;

std::string& StoredErrorText() {
  static std::string text = kErrorText;
  return text;
}

}  // namespace

const std::string& ErrorText() { return StoredErrorText(); }

void SetErrorText(const char* text) {
  // strnlen reads no more than 49 characters, so a longer text is cut and needs no terminator
  // within them.
  StoredErrorText() = text ? std::string(text, strnlen(text, kMostErrorText)) : kErrorText;
}

SearchSettings SettingsOf(int language, uint32_t flags, int speed, const std::string* digits,
                          const std::string* symbols) {
  SearchSettings s = SearchSettings::ForLanguage(language);
  speed = std::clamp(speed, 0, kBestSpeed);
  s.beam_width = kBeamWidths[speed];
  s.beam_delta = kBeamDeltas[speed] * 2 / 5;
  const bool strict = flags & RECO_STRICT;
  s.upper_case = flags & RECO_CAPITALS;
  s.look_alikes = !strict;
  s.apart = flags & RECO_APART;
  // Replaces the sources altogether and returns early, so the flags below have no effect with it.
  // A null set becomes an empty one here.
  if (flags & RECO_ONLY_CUSTOM) {
    s.sources = kCharacterSet;
    s.character_sets = kDigits | kMathSymbols;
    s.digits = digits ? *digits : "";
    s.math_symbols = symbols ? *symbols : "";
    return s;
  }
  if (flags & RECO_NUMBERS) {
    s.sources = strict ? kCharacterSet : kCharacterSet | kLexicalDatabase;
    s.character_sets = strict ? kDigits : kDigits | kMathSymbols | kOtherSymbols;
    s.math_symbols += ':';  // divides, and stands in times
  } else if (s.upper_case && strict) {
    s.sources = kCharacterSet;
    s.character_sets = kAlphabet;
  } else if (flags & RECO_LETTERS) {
    s.sources = kVocabularies | kCharacterSet | kTriads;
    s.character_sets = strict ? kAlphabet : kAlphabet | kDigits | kOtherSymbols;
  }
  // These two come last because they cut down what the branches above have chosen.
  if (flags & RECO_ONLY_DICT) s.sources &= kVocabularies;
  if (flags & RECO_CUSTOM) s.Restrict(digits, symbols);
  return s;
}

}  // namespace recognizer
