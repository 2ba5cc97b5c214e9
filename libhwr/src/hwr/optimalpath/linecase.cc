/*
 * Settles capitals and small letters for a line of words as a whole. SettleCase adds up what the
 * line costs as a sentence, as a title and in capitals, takes the cheapest style, and then moves
 * the reading that suits it best to the front of each word. Only readings that differ from a
 * word's first one in case alone compete, so its letters stay.
 */
#include "hwr/optimalpath/linecase.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "hwr/optimalpath/latinsigns.h"

namespace kavrin::hwr {

namespace {

using Language = BeamSearch::Language;
using Candidates = Recognizer::Candidates;
using Candidate = Recognizer::Candidate;

// CostsOf lists its costs in this order, as they are looked up by form. A lone capital is free in
// each style, as "I" or "B12" doesn't tell them apart.
enum Form { kSmall, kCapitalised, kCapitals, kMixed, kLoneCapital, kForms };
enum Style { kSentence, kTitle, kAllCapitals, kStyles };

// Costs in units of a candidate's score, tuned on texts that many people printed.
constexpr int32_t kMidCapital = 270;
constexpr int32_t kMoreCapitals = 30;
constexpr int32_t kSmallInTitle = 300;
constexpr int32_t kCapitalsInTitle = 130;
constexpr int32_t kNoCapitals = 600;
// Charged once for the line, so that few capitals don't make a title: two words that are clearly
// capitalised cost 270 as a sentence and stay one, three cost 540 and become a title at 300.
constexpr int32_t kRareTitle = 300;
constexpr int32_t kRareCapitals = 200;

using Costs = std::array<int32_t, kForms>;

// What each form costs in a style. In a sentence, its first word may well have a capital, and another one at a price.
Costs CostsOf(Style style, bool is_first, int32_t capital) {
  switch (style) {
    case kAllCapitals:
      return {kNoCapitals, kNoCapitals, 0, kNoCapitals, 0};
    case kTitle:
      return {kSmallInTitle, 0, kCapitalsInTitle, kCapitalsInTitle, 0};
    default:
      if (is_first) return {0, 0, kMidCapital + kMoreCapitals, kMidCapital + kMoreCapitals, 0};
      return {0, capital, capital + kMoreCapitals, capital + kMoreCapitals, 0};
  }
}

Form FormOf(const Language& language, std::u16string_view text) {
  int letters = 0;
  int capitals = 0;
  bool begins = false;
  for (const WideChar c : text) {
    const WideChar capital = language.ToCapital(c);
    // Digits and signs have no case and don't count: "(Car" is capitalised, and a word without
    // letters is small.
    if (language.ToSmall(c) == capital) continue;
    begins = begins || (letters == 0 && c == capital);
    ++letters;
    capitals += c == capital ? 1 : 0;
  }
  if (capitals == 0) return kSmall;
  if (letters == 1) return kLoneCapital;
  if (capitals == letters) return kCapitals;
  return capitals == 1 && begins ? kCapitalised : kMixed;
}

bool DifferInCaseAlone(const Language& language, std::u16string_view a, std::u16string_view b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                    [&](WideChar x, WideChar y) { return x == y || language.ToSmall(x) == language.ToSmall(y); });
}

// What a capital amid a sentence costs the word.
int32_t CapitalCost(const Language& language, std::u16string_view text) {
  std::array<WideChar, 32> small;  // no name is longer
  while (!text.empty() && LatinSigns::IsSign(language.ToSmall(text.front()))) text.remove_prefix(1);
  while (!text.empty() && LatinSigns::IsSign(language.ToSmall(text.back()))) text.remove_suffix(1);
  if (text.empty() || text.size() > small.size()) return kMidCapital;
  std::transform(text.begin(), text.end(), small.begin(), [&](WideChar c) { return language.ToSmall(c); });
  // A name costs 0, another word 270, or 67 where German is the main language.
  return kMidCapital * language.CapitalOddity({small.data(), text.size()}) / 100;
}

// The cheapest reading of those that differ from the first one in case alone.
const Candidate* Choose(const Language& language, const Candidates& word, const Costs& costs, int32_t* cost) {
  const std::u16string_view text = word[0].text.view();
  const Candidate* best = nullptr;
  for (const Candidate& candidate : word) {
    if (!DifferInCaseAlone(language, candidate.text.view(), text)) continue;
    // A difference in score counts once for each character. The first reading competes too, at a
    // difference of 0, so a word with readings has a choice.
    const int32_t own = (word[0].score - candidate.score) * static_cast<int32_t>(text.size()) +
                        costs[FormOf(language, candidate.text.view())];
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

void SettleCase(const BeamSearch::Language& language, std::span<Candidates> words) {
  const auto has_text = [](const Candidates& word) { return !word.empty() && !word[0].text.empty(); };
  // A single word stays as it is. EndsSentence and Choose rely on each word having a first reading
  // with text.
  if (words.size() < 2 || !std::all_of(words.begin(), words.end(), has_text)) return;
  const auto is_first = [&](size_t i) { return i == 0 || EndsSentence(words[i - 1]); };
  std::array<int64_t, kStyles> sums;
  for (int s = 0; s < kStyles; ++s) {
    sums[s] = s == kSentence ? 0 : s == kTitle ? kRareTitle : kRareCapitals;
    // Here a capital has a flat price; whether a word is a name counts only in the last loop, once
    // the style is known.
    for (size_t i = 0; i < words.size(); ++i) {
      int32_t cost = 0;
      (void)Choose(language, words[i], CostsOf(static_cast<Style>(s), is_first(i), kMidCapital), &cost);
      sums[s] += cost;
    }
  }
  const auto style = static_cast<Style>(std::min_element(sums.begin(), sums.end()) - sums.begin());
  for (size_t i = 0; i < words.size(); ++i) {
    int32_t cost = 0;
    Candidates& word = words[i];
    // The word before has been reordered by now, but its new first reading differs in case alone
    // and so ends with the same sign.
    const Costs costs = CostsOf(style, is_first(i), CapitalCost(language, word[0].text.view()));
    const auto chosen = word.begin() + (Choose(language, word, costs, &cost) - word.begin());
    // This must come before the rotation, which changes what word[0] is. The readings that were
    // ahead of the chosen one move back by one place and keep their order.
    chosen->score = word[0].score;
    std::rotate(word.begin(), chosen, chosen + 1);
  }
}

}  // namespace kavrin::hwr
