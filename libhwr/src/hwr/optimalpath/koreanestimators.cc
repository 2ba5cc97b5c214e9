/*
 * Turns what the syntax parser said of a word into a doubt from 0.0 to 0.5. ComputeEstimatedScore
 * settles Latin words first and then picks a check by the word's type; a failed check costs
 * kRefused, and some kinds and growing words cost 0.1 more. The checks look up the pattern's
 * ending, the key or the noun that the analyser finds in the sets of KoreanDictManager. Texts must
 * hold at least one character, since some steps read the first or cut off the last without asking.
 */
#include "hwr/optimalpath/koreanestimators.h"

#include <algorithm>

#include "lm/locale.h"

namespace kavrin::hwr {

namespace {

using lm::BasicVocabMph;
using lm::BasicVocabTst;
using View = std::u16string_view;

constexpr size_t kEnding = 3;

// With the 0.1 that some kinds add, this makes the 0.5 that the header gives as the upper bound.
constexpr double kRefused = 0.4;

bool IsDigit(WideChar c) { return c >= u'0' && c <= u'9'; }

WideString Lower(View text) { return lm::Locale::StrLwr(WideString(text), lm::LanguageRange::kKorean); }

// Puts a "2" in the place of every number.
WideString GeneralizeNumber(View text) {
  WideString out;
  for (size_t i = 0; i < text.size(); ++i) {
    // The first digit of a run stands for the whole run and the others are dropped, so 15kg and
    // 3kg both become 2kg.
    if (!IsDigit(text[i])) {
      out.PushBack(text[i]);
    } else if (i == 0 || !IsDigit(text[i - 1])) {
      out.PushBack(u'2');
    }
  }
  return out;
}

// A word that may still grow may also be the beginning of a known one.
bool Knows(const BasicVocabTst& set, View text, bool complete) {
  const BasicVocabTst::Match match = set.Find(text);
  return match == BasicVocabTst::kWord || (match == BasicVocabTst::kPrefix && !complete);
}

// The pattern that words have behind a known noun.
WideString NounPattern(View rest) {
  WideString pattern(u"N");
  pattern.Append(rest);
  return pattern;
}

}  // namespace

double EstimatorManager::ComputeEstimatedScore(const Word& word) const {
  const double if_growing = word.complete ? 0.0 : 0.1;
  // Of the words of the language beside Korean nothing tells how they begin. Short ones may still be a syllable.
  constexpr double kShortWord = 0.1;
  if (word.type == lm::kLatin && (!word.complete || sets_.latin.Has(word.text))) {
    return word.text.size() > 2 ? 0.0 : kShortWord;
  }
  // "roon7"
  if (word.type == lm::kLatinNumber && sets_.latin.attached())
    return kShortWord + (IsProperNoun(word) ? 0.0 : kRefused);
  // With a mark behind it, a Latin word has the type of Hangul. "o," is rather 이.
  if (word.type == lm::kHangul && word.text[0] < 0x80) {
    // The last character is taken for the mark and cut off. A single letter before it is refused
    // even if the set has it.
    const View letters = word.text.substr(0, word.text.size() - 1);
    return letters.size() > 1 && sets_.latin.Has(letters) ? 0.0 : kRefused;
  }
  const auto estimate = [](bool accepted, double extra) { return (accepted ? 0.0 : kRefused) + extra; };
  switch (word.type) {
    case lm::kPlainNumber:
    case lm::kPercentage:
    case lm::kGroupedNumber:
      return estimate(IsNumber(word), if_growing);
    case lm::kFraction:
    case lm::kDecimal:
      return if_growing;
    case lm::kLatin:
    case lm::kLatinNumber:
    case lm::kLatinHangul:
    case lm::kLatinNumberHangul:
    case lm::kHangulLatin:
    case lm::kHangulLatinHangul:
    case lm::kHangulNumber:
    case lm::kHangulNumberHangul:
      return estimate(IsProperNoun(word), 0.0);
    case lm::kMeasure:
    case lm::kMeasureHangul:
      return estimate(IsMeasure(word), 0.1);
    case lm::kNumberHangul + lm::kPlainNumber:
    case lm::kNumberHangul + lm::kOddNumber:
      return estimate(IsNumberKorean(word), 0.0);
    case lm::kNumberHangul + lm::kFraction:
    case lm::kNumberHangul + lm::kPercentage:
    case lm::kNumberHangul + lm::kGroupedNumber:
    case lm::kNumberHangul + lm::kDecimal:
      return estimate(IsNumberKorean(word), 0.1);
    case lm::kHangul:
      return estimate(KnowsEnding(word.pattern), 0.0);
    default:
      return 0.0;
  }
}

// Long numbers are rare in writing; a misread letter is likelier.
bool EstimatorManager::IsNumber(const Word& word) const {
  switch (word.type) {
    case lm::kPlainNumber:
      // The latter is 이.
      return word.text.size() <= 4 && (!word.complete || word.text != u"01");
    case lm::kPercentage: {
      const View digits = word.text.substr(0, word.text.size() - 1);
      return digits.size() < 3 || digits == u"100";
    }
    default:
      // The separators count too: 12,345 has six characters and passes, 1,234,567 has nine and
      // fails.
      return word.text.size() <= 6;
  }
}

bool EstimatorManager::IsProperNoun(const Word& word) const {
  const WideString key = Lower(word.key);
  // When the key is the whole word, the names alone decide. Otherwise something stands behind the
  // name, and the pattern's ending must be known as well.
  if (Lower(word.text) == key) return Knows(sets_.proper_nouns, key, word.complete);
  return KnowsEnding(word.pattern) &&
         sets_.proper_nouns.Find(key) == (word.complete ? BasicVocabTst::kWord : BasicVocabTst::kPrefix);
}

bool EstimatorManager::IsMeasure(const Word& word) const {
  const bool with_hangul = word.type == lm::kMeasureHangul;
  // Names such as 3D.
  if (Knows(sets_.proper_nouns, Lower(word.key), word.complete)) {
    if (!with_hangul) return true;
    // The pattern's first character stands for the measure. N takes its place, so that 3D용 is
    // looked up as N용. An empty pattern is kept away from substr(1), which would throw.
    const WideString pattern = word.pattern.empty() ? WideString() : NounPattern(word.pattern.substr(1));
    if (sets_.vocabulary.Find(pattern) != BasicVocabMph::kAbsent) return true;
  }
  const WideString measure = GeneralizeNumber(word.key);
  if (with_hangul) {
    if (!Knows(sets_.korean_measures, Lower(GeneralizeNumber(word.text)), word.complete) ||
        !KnowsEnding(word.pattern) || sets_.measures.Find(measure) != BasicVocabTst::kWord) {
      return false;
    }
  } else if (!Knows(sets_.measures, measure, word.complete)) {
    return false;
  }
  // Refuses a zero before further digits: 02cm has become 2cm above and passes the set of
  // measures, but its key has two digits.
  if (word.text[0] == u'0' && std::ranges::count_if(word.key, IsDigit) > 1) return false;
  return IsSupportMixPattern(word.key);
}

bool EstimatorManager::IsNumberKorean(const Word& word) const {
  WideString analysis;
  if (analyzer_ != nullptr && analyzer_->Analysis(WideString(word.text), &analysis) != kSuccess) analysis.Clear();
  const View noun = ma::FirstMorpheme(analysis);
  if (!noun.empty() && Knows(sets_.proper_nouns, noun, word.complete)) {
    if (word.text == noun) return true;
    const View rest = word.text.substr(std::min(noun.size(), word.text.size()));
    if (sets_.vocabulary.Find(NounPattern(rest)) != BasicVocabMph::kAbsent) return true;
  }
  // Misplaced separators may still come right with more digits, so 1,23개 passes while it grows,
  // before its ending is looked at.
  if (!word.complete && word.type == lm::kNumberHangul + lm::kOddNumber) return true;
  if (!KnowsEnding(word.pattern)) return false;
  // A growing 1,235원 passes here by its ending. Once it is complete, its noun is tested in
  // windows, and 235 must be known too.
  return (!word.complete && word.type != lm::kNumberHangul) || IsSupportMixPattern(noun);
}

bool EstimatorManager::KnowsEnding(View pattern) const {
  return sets_.vocabulary.Find(pattern.substr(pattern.size() - std::min(pattern.size(), kEnding))) !=
         BasicVocabMph::kAbsent;
}

bool EstimatorManager::IsSupportMixPattern(View text) const {
  if (text.empty()) return false;
  // The first window is tested even if the text is shorter, so 3 is looked up as it stands. For
  // 1,234 the windows are "1,2", ",23" and "234".
  for (size_t i = 0; i == 0 || i + kEnding <= text.size(); ++i) {
    if (sets_.number_korean.Find(text.substr(i, kEnding)) == BasicVocabMph::kAbsent) return false;
  }
  return true;
}

}  // namespace kavrin::hwr
