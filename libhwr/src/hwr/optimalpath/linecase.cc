#include "hwr/optimalpath/linecase.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "lm/locale.h"

namespace kavrin::hwr {

namespace {

using Candidates = Recognizer::Candidates;
using Candidate = Recognizer::Candidate;

enum Form { kSmall, kCapitalised, kCapitals, kMixed, kLoneCapital, kForms };
enum Style { kSentence, kTitle, kAllCapitals, kStyles };

// Costs in units of a candidate's score, tuned on texts that many people printed.
constexpr int32_t kMidCapital = 270;
constexpr int32_t kMidCapitals = 300;
constexpr int32_t kSmallInTitle = 300;
constexpr int32_t kCapitalsInTitle = 130;
constexpr int32_t kNoCapitals = 600;
constexpr int32_t kRareTitle = 300;
constexpr int32_t kRareCapitals = 200;

int32_t CostOf(Style style, Form form) {
  if (form == kLoneCapital) return 0;
  if (style == kAllCapitals) return form == kCapitals ? 0 : kNoCapitals;
  if (style == kTitle) return form == kSmall ? kSmallInTitle : form == kCapitalised ? 0 : kCapitalsInTitle;
  return form == kSmall ? 0 : form == kCapitalised ? kMidCapital : kMidCapitals;
}

WideString ToSmall(const WideString& text) { return lm::Locale::StrLwr(text, lm::LanguageRange::kEnglish); }

Form FormOf(const Candidate& candidate, const WideString& small) {
  const std::u16string_view text = candidate.text.view();
  const WideString high = lm::Locale::StrUpr(candidate.text, lm::LanguageRange::kEnglish);
  if (high.size() != text.size()) return kMixed;  // no memory, or no letter for it
  int letters = 0;
  int capitals = 0;
  bool begins = false;
  for (size_t i = 0; i < text.size(); ++i) {
    if (small[i] == high[i]) continue;
    const bool is_capital = text[i] == high[i];
    begins = begins || (letters == 0 && is_capital);
    ++letters;
    capitals += is_capital ? 1 : 0;
  }
  if (capitals == 0) return kSmall;
  if (letters == 1) return kLoneCapital;
  if (capitals == letters) return kCapitals;
  return capitals == 1 && begins ? kCapitalised : kMixed;
}

// The reading that suits the style best, of those that differ from the first one in case alone.
const Candidate* Choose(const Candidates& word, Style style, bool is_first, int32_t* cost) {
  const WideString small = ToSmall(word[0].text);
  *cost = 0;
  if (small.size() != word[0].text.size()) return word.begin();  // as above
  const Candidate* best = nullptr;
  for (const Candidate& candidate : word) {
    if (candidate.text.size() != small.size() || (&candidate != word.begin() && ToSmall(candidate.text) != small))
      continue;
    const Form form = FormOf(candidate, small);
    const bool is_free = is_first && style == kSentence && (form == kSmall || form == kCapitalised);
    const int32_t own =
        (word[0].score - candidate.score) * static_cast<int32_t>(small.size()) + (is_free ? 0 : CostOf(style, form));
    if (best != nullptr && own >= *cost) continue;
    best = &candidate;
    *cost = own;
  }
  return best;
}

bool EndsSentence(const Candidates& word) {
  return std::u16string_view(u".!?").find(word[0].text.view().back()) != std::u16string_view::npos;
}

}  // namespace

void SettleCase(std::span<Candidates> words) {
  const auto has_text = [](const Candidates& word) { return !word.empty() && !word[0].text.empty(); };
  if (words.size() < 2 || !std::all_of(words.begin(), words.end(), has_text)) return;
  const auto is_first = [&](size_t i) { return i == 0 || EndsSentence(words[i - 1]); };
  std::array<int64_t, kStyles> sums;
  for (int s = 0; s < kStyles; ++s) {
    sums[s] = s == kSentence ? 0 : s == kTitle ? kRareTitle : kRareCapitals;
    for (size_t i = 0; i < words.size(); ++i) {
      int32_t cost = 0;
      (void)Choose(words[i], static_cast<Style>(s), is_first(i), &cost);
      sums[s] += cost;
    }
  }
  const auto style = static_cast<Style>(std::min_element(sums.begin(), sums.end()) - sums.begin());
  for (size_t i = 0; i < words.size(); ++i) {
    int32_t cost = 0;
    Candidates& word = words[i];
    const auto chosen = word.begin() + (Choose(word, style, is_first(i), &cost) - word.begin());
    chosen->score = word[0].score;
    std::rotate(word.begin(), chosen, chosen + 1);
  }
}

}  // namespace kavrin::hwr
