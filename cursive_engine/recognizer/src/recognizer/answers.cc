/*
 * Turns the readings that the search found into the list that is answered, and corrects doubtful
 * capitals from the ink. FinishAnswers settles case first, then joins Danish and Norwegian letter
 * pairs, drops equal texts and at last widens a lone "I" or "1". LowerInitials is a step of its
 * own, as it also needs the string that the parts of an answer point into. Both rely on each
 * answer having one part for each character of its text, so a change to the length of one must
 * change the other.
 */
#include "recognizer/answers.h"

#include <algorithm>
#include <cstring>
#include <string_view>

#include "lowlevel/base.h"
#include "recognizer/boxes.h"

namespace recognizer {

namespace {

// Small letters that differ from their capitals in nothing but size, in the engine's own codes.
constexpr uint8_t kSameShape[] = {'c', 'k', 'o', 'p', 's', 'u', 'v', 'w', 'x',
                                  'y', 'z', 131, 133, 140, 152, 154, 156, 192};

enum Shape { kCapital, kSmall, kEither, kNoLetter };

// The variant counts besides the character: a small letter drawn in a capital's shape is kCapital
// too. Letters of one shape are sorted out before that, as neither case nor variant proves
// anything for them.
Shape ShapeOf(uint8_t c, int variant, int language) {
  if (!lowlevel::IsAlpha(c)) return kNoLetter;
  if (HasOneShape(c, language)) return kEither;
  const int code = lowlevel::OSToRec(lowlevel::ToLower(c), language);
  return lowlevel::IsUpper(c) || LooksLikeCapital(code, variant) ? kCapital : kSmall;
}

void Raise(char* c) { *c = static_cast<char>(lowlevel::ToUpper(static_cast<uint8_t>(*c))); }

// Changes the word of an answer that begins at `begin` and ends before `end`.
void ConfirmWord(int language, size_t begin, size_t end, Answer* answer) {
  std::string& text = answer->text;
  const auto shape = [&](size_t i) {
    return ShapeOf(static_cast<uint8_t>(text[i]), answer->parts[i].variant, language);
  };
  const Shape first = shape(begin);
  if (first == kCapital) Raise(&text[begin]);
  // A word that begins with a small letter or a sign stays as it is. One that begins with kEither
  // goes on, as the letters behind may decide for it.
  if (first != kCapital && first != kEither) return;
  bool capitals = false;
  for (size_t i = begin + 1; i < end; ++i) {
    const Shape s = shape(i);
    // One small letter is enough to keep the rest; signs and letters of one shape have no say. So
    // "cAT" becomes "CAT", while "so" stays, having no sure capital.
    if (s == kSmall) return;
    capitals = capitals || s == kCapital;
  }
  if (!capitals) return;
  for (size_t i = begin; i < end; ++i) Raise(&text[i]);
}

// Leaves the first of equal answers.
void RemoveRepeats(std::vector<Answer>* answers) {
  std::vector<Answer> left;
  for (Answer& answer : *answers) {
    if (std::none_of(left.begin(), left.end(), [&](const Answer& a) { return a.text == answer.text; })) {
      left.push_back(std::move(answer));
    }
  }
  *answers = std::move(left);
}

void ConfirmCapitals(int language, std::vector<Answer>* answers) {
  std::vector<Answer> all;
  for (const Answer& answer : *answers) {
    Answer raised = answer;
    for (size_t begin = 0; begin < raised.text.size();) {
      const size_t end = std::min(raised.text.find(' ', begin), raised.text.size());
      if (end > begin) ConfirmWord(language, begin, end, &raised);
      begin = end + 1;
    }
    if (raised.text != answer.text) all.push_back(std::move(raised));
  }
  if (all.empty()) return;
  all.insert(all.end(), answers->begin(), answers->end());
  // The raised answers were put in front and the sort is stable, so with equal scores a raised one
  // comes before the answer it was made from, which stays in the list.
  std::stable_sort(all.begin(), all.end(), [](const Answer& a, const Answer& b) { return a.score > b.score; });
  *answers = std::move(all);
}

bool IsIn(const dictionary::PzDict* dict, std::string word) {
  if (dict == nullptr) return false;
  if (dict->CheckWord(word)) return true;
  for (char& c : word) c = static_cast<char>(lowlevel::ToLower(static_cast<uint8_t>(c)));
  return dict->CheckWord(word);
}

// As it is spelt.
bool IsListed(const SearchSettings& settings, const std::string& word) {
  return (settings.main && settings.main->CheckWord(word)) || (settings.user && settings.user->CheckWord(word));
}

// The letter that two letters may have been meant for; 0 for none.
char LigatureOf(char first, char second, bool capitals) {
  // strchr also finds the zero that ends its text, hence the test for 0.
  const auto is = [](char c, const char* letters) { return c != 0 && std::strchr(letters, c) != nullptr; };
  const bool upper = lowlevel::IsUpper(static_cast<uint8_t>(first));
  if (is(first, "aAsSoO0") && is(second, "eEcC")) {
    // A capital needs both letters to be capitals here, but only the first one below, where the
    // second may be a stroke without case.
    return capitals || (upper && lowlevel::IsUpper(static_cast<uint8_t>(second))) ? '\xC6' : '\xE6';
  }
  if (is(first, "oO0") && is(second, "iIlL/()|")) return capitals || upper ? '\xD8' : '\xF8';
  return 0;
}

// Danish and Norwegian writers join a and e, and cross the o, in ways that look like two letters. The dictionary tells.
void RestoreLigatures(const SearchSettings& settings, std::vector<Answer>* answers) {
  constexpr size_t kTried = 3, kMostAnswers = 9, kMostPairs = 8;
  std::vector<Answer> all;
  for (size_t n = 0; n < answers->size(); ++n) {
    Answer answer = std::move((*answers)[n]);
    // 0 is missing from these digits because it may be an o.
    const bool has_digit = answer.text.find_first_of("123456789") != std::string::npos;
    std::vector<size_t> pairs;
    const auto join = [&](size_t i, Answer* out) {
      out->text.replace(i, 2, 1, LigatureOf(out->text[i], out->text[i + 1], settings.upper_case));
      out->parts[i].count += out->parts[i + 1].count;
      out->parts.erase(out->parts.begin() + static_cast<long>(i) + 1);
    };
    // Signs are joined at once and letters only noted, since "oe" or "sc" may well be right as
    // they are. A text of two characters such as "o/" is left alone.
    for (size_t i = 0; n < kTried && !has_digit && i + 1 < answer.text.size(); ++i) {
      if (!LigatureOf(answer.text[i], answer.text[i + 1], false)) continue;
      if (std::strchr("/()|", answer.text[i + 1]) == nullptr) {
        if (pairs.size() < kMostPairs) pairs.push_back(i);
      } else if (answer.text.size() > 2) {
        join(i, &answer);  // no word has such a sign
      }
    }
    const int standing = StandingOf(answer.text, settings);
    int found = 0;
    Answer joined;
    // Each bit stands for a noted pair. The count runs down from all pairs joined and ends at the
    // first text that a dictionary has: with two pairs both are tried, then the second, then the
    // first. kMostPairs keeps this to 255 lookups.
    for (unsigned mask = (1U << pairs.size()) - 1; mask > 0 && found == 0; --mask) {
      joined = answer;
      size_t end = answer.text.size();  // pairs may share a letter
      // From the right, so that a join doesn't move the pairs still to come.
      for (size_t k = pairs.size(); k-- > 0;) {
        if (!(mask >> k & 1) || pairs[k] + 2 > end) continue;
        join(pairs[k], &joined);
        end = pairs[k];
      }
      found = StandingOf(joined.text, settings);
    }
    // The better known text goes first, and the written one wins a tie. An unknown text is dropped
    // when its joined form is known; without a known joined form it stays.
    if (found > standing) all.push_back(joined);
    if (found == 0 || standing > 0) all.push_back(std::move(answer));
    if (found > 0 && found <= standing) all.push_back(std::move(joined));
  }
  all.resize(std::min(all.size(), kMostAnswers));
  *answers = std::move(all);
}

void AddLookAlikes(const SearchSettings& settings, std::vector<Answer>* answers) {
  if (!settings.look_alikes || answers->empty()) return;
  const std::string first = answers->front().text;
  if (first != "I" && first != "1") return;
  const auto found = [&](const char* text) {
    return std::any_of(answers->begin(), answers->end(), [&](const Answer& a) { return a.text == text; });
  };
  // A "1" needs letters to be allowed, an "I" digits; otherwise there is nothing to confuse it
  // with.
  if (!(settings.character_sets & (first == "1" ? kAlphabet : kDigits))) return;
  std::string texts = first;
  if (first == "1") {
    if (found("7")) texts += '7';
    texts += 'I';
  } else if (found("1")) {
    texts += '1';
  }
  if (!settings.upper_case) texts += found("i") ? "il" : "l";
  if (settings.character_sets & kMathSymbols) {
    if (settings.math_symbols.find('|') != std::string::npos) texts += '|';
    if (found("/")) texts += '/';
    if (found("\\")) texts += '\\';
  }
  // Those that the search didn't find follow its last one closely.
  std::vector<Answer> all;
  // Scores go by place, not by text, and the old list is replaced. With "1" at 60 and "7" at 50,
  // letters allowed and no signs, the answers are 1, 7, I, l with 60, 50, 49, 48.
  for (size_t i = 0; i < texts.size(); ++i) {
    const Answer& model = (*answers)[std::min(i, answers->size() - 1)];
    const int score = i < answers->size() ? model.score : std::max(0, all.back().score - 1);
    all.push_back({std::string(1, texts[i]), score, answers->front().parts});
  }
  *answers = std::move(all);
}

}  // namespace

bool HasOneShape(uint8_t letter, int language) {
  const int code = lowlevel::OSToRec(lowlevel::ToLower(letter), language);
  return std::find(std::begin(kSameShape), std::end(kSameShape), code) != std::end(kSameShape);
}

void LowerInitials(const lowlevel::xrdata_type& xrdata, const SearchSettings& settings, std::vector<Answer>* answers) {
  constexpr int kLeastRise = 20;                          // of a capital, in hundredths of its height
  constexpr std::string_view kLow = "acegmnopqrsuvwxyz";  // those that no letter is lower than
  constexpr int kCompared = 2;
  if (answers->empty()) return;
  Answer& answer = answers->front();
  const std::string before = answer.text;
  // Names and German nouns.
  const auto has_capital = [&](size_t begin) {
    const auto* end = std::find_if(&before[begin], before.data() + before.size(),
                                   [](char c) { return !lowlevel::IsAlpha(static_cast<uint8_t>(c)); });
    std::string word(&before[begin], end);
    // Only a word listed with its capital and not without it is protected; one listed both ways is
    // left to the ink.
    if (!IsListed(settings, word)) return false;
    word[0] = static_cast<char>(lowlevel::ToLower(static_cast<uint8_t>(word[0])));
    return !IsListed(settings, word);
  };
  const auto box_of = [&](size_t i) {
    lowlevel::_RECT box = {};
    const auto& [variant, first, count, weight] = answer.parts[i];
    (void)GetSymBox(static_cast<uint8_t>(before[i]), first, first + count, xrdata, &box, settings.language);
    return box;
  };
  for (size_t begin = 0; begin < before.size(); begin = std::min(before.find(' ', begin), before.size()) + 1) {
    const auto initial = static_cast<uint8_t>(before[begin]);
    if (!lowlevel::IsUpper(initial) || !HasOneShape(initial, settings.language)) continue;
    const lowlevel::_RECT own = box_of(begin);
    int rise = 0, count = 0;
    for (size_t i = begin + 1; i < before.size() && before[i] != ' ' && count < kCompared; ++i) {
      if (kLow.find(before[i]) == kLow.npos) continue;
      // y grows downwards, so this is positive where the initial stands higher than the letter.
      rise += box_of(i).top - own.top;
      ++count;
    }
    // The mean rise is compared without dividing. For an initial 100 high and two letters, a sum
    // of 32 is below the limit of 40 and lowers it; 50 keeps the capital. Without a letter to
    // compare, it stays.
    if (count == 0 || 100 * rise >= kLeastRise * count * (own.bottom - own.top) || has_capital(begin)) continue;
    answer.text[begin] = static_cast<char>(lowlevel::ToLower(initial));
  }
  // Who meant the other one still finds it.
  for (size_t i = 1; i < answers->size(); ++i) {
    // This also keeps the list free of repeats, as the lowered text may already stand further
    // down.
    if ((*answers)[i].text == answer.text) (*answers)[i].text = before;
  }
}

// The user's dictionary outranks the main one; RestoreLigatures compares these numbers.
int StandingOf(const std::string& word, const SearchSettings& settings) {
  return IsIn(settings.user, word) ? 2 : IsIn(settings.main, word) ? 1 : 0;
}

std::vector<Answer> FinishAnswers(std::vector<Answer> answers, const SearchSettings& settings) {
  if (settings.upper_case) {
    for (Answer& answer : answers) {
      for (char& c : answer.text) Raise(&c);
    }
  }
  ConfirmCapitals(settings.language, &answers);
  if (settings.language == lowlevel::kDanish || settings.language == lowlevel::kNorwegian) {
    RestoreLigatures(settings, &answers);
  }
  // Raising and joining can make different texts equal, so this comes after them. The look-alikes
  // follow because they depend on the final first answer.
  RemoveRepeats(&answers);
  AddLookAlikes(settings, &answers);
  return answers;
}

}  // namespace recognizer
