/*
 * Turns a Korean word list into five packed sets, two of them hashes and three of them trees. Each
 * line goes to the learner beginning by beginning, and the syntax parser gives each beginning a
 * type. That type decides which of the learner's string sets take its last characters, its number
 * windows or its whole text. The string sets only grow while lines are read and are packed at the
 * end, so the learner must be initialised before the first line and asked for its sets after the
 * last.
 */
#include "words/korean_sets.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <set>

#include "common/ink_file.h"
#include "common/word_sets.h"
#include "lm/locale.h"
#include "lm/syntax/koreansyntaxparser.h"

namespace models {

namespace {

using kavrin::WideString;
using kavrin::lm::Resource;
using View = std::u16string_view;

constexpr size_t kWindow = 3;  // characters that are looked up together

bool IsDigit(char16_t c) { return c >= u'0' && c <= u'9'; }

std::u16string Lower(View text) {
  return std::u16string(kavrin::lm::Locale::StrLwr(WideString(text), kavrin::lm::LanguageRange::kKorean).view());
}

// With a "2" for every number.
std::u16string WithoutNumbers(View text) {
  std::u16string out;
  for (size_t i = 0; i < text.size(); ++i) {
    if (!IsDigit(text[i])) {
      out += text[i];
    } else if (i == 0 || !IsDigit(text[i - 1])) {
      // Only the first digit of a run writes something: "150km" becomes "2km" and "3.5kg" becomes
      // "2.2kg".
      out += u'2';
    }
  }
  return out;
}

class Learner {
 public:
  bool Initialize() { return analyzer_.Initialize() == kavrin::kSuccess && parser_.Initialize() == kavrin::kSuccess; }

  void Learn(View word) {
    // A word that isn't written to its end has no name and no measure in it yet.
    for (size_t end = 1; end <= word.size(); ++end) Learn(word.substr(0, end), end == word.size());
  }

  std::vector<KoreanSet> Sets() const {
    return {{Resource::kRecognitionVocab, Resource::kMinimumPerfectHash, Hash(vocabulary_)},
            {Resource::kRecognitionSubVocab4, Resource::kMinimumPerfectHash, Hash(number_korean_)},
            {Resource::kRecognitionSubVocab1, Resource::kTernarySearchTree, Tree(proper_nouns_)},
            {Resource::kRecognitionSubVocab2, Resource::kTernarySearchTree, Tree(measures_)},
            {Resource::kRecognitionSubVocab3, Resource::kTernarySearchTree, Tree(korean_measures_)}};
  }

 private:
  using Words = std::set<std::u16string>;

  static std::vector<std::byte> Hash(const Words& texts) {
    std::vector<support::Word> words;
    for (const auto& text : texts) words.push_back({text});
    return support::MakeWordHash(words);
  }
  static std::vector<std::byte> Tree(const Words& words) { return support::MakeWordTree({words.begin(), words.end()}); }

  void Learn(View text, bool whole) {
    WideString pattern;
    WideString key;
    bool valid = false;
    int32_t type = 0;
    (void)parser_.Parse(WideString(text), &pattern, &key, &valid, &type);
    // This and the tests below compare types by size, so they depend on the order of the parser's
    // type constants.
    if (!valid || pattern.empty() || type > kavrin::lm::kHangul || type < kavrin::lm::kLatin) return;
    if (text.size() == 1 && type != kavrin::lm::kHangul) return;
    const View ending = pattern;
    // The last three characters are enough, because the shorter beginnings have already brought
    // the windows before them. A shorter pattern goes in whole.
    vocabulary_.emplace(ending.substr(ending.size() - std::min(ending.size(), kWindow)));
    if (type == kavrin::lm::kHangul) return;
    // The branches go from the highest types down; each relies on those above it having taken
    // theirs.
    if (type >= kavrin::lm::kNumberHangul) {
      WideString analysis;
      // When the analysis fails, the word adds no number windows, but its ending above stays in
      // the vocabulary.
      if (analyzer_.Analysis(WideString(text), &analysis) == kavrin::kSuccess) {
        AddNumberWindows(kavrin::ma::FirstMorpheme(analysis));
      }
    } else if (type >= kavrin::lm::kMeasure) {
      AddNumberWindows(key);
      if (whole) measures_.insert(WithoutNumbers(key));
      if (whole && type == kavrin::lm::kMeasureHangul) korean_measures_.insert(Lower(WithoutNumbers(text)));
    } else {
      // The types below the measures put their whole pattern into the vocabulary, besides its last
      // three characters.
      vocabulary_.emplace(ending);
      if (whole) proper_nouns_.insert(Lower(key));
    }
  }

  void AddNumberWindows(View text) {
    // "12kg" gives the windows "12k" and "2kg". The test for i == 0 lets a text shorter than a
    // window go in once, as it is.
    for (size_t i = 0; i == 0 || i + kWindow <= text.size(); ++i) AddDigits(std::u16string(text.substr(i, kWindow)), 0);
  }
  // The text with all digits from a place on replaced by any others.
  void AddDigits(std::u16string text, size_t from) {
    while (from < text.size() && !IsDigit(text[from])) ++from;
    if (from == text.size()) {
      number_korean_.insert(std::move(text));
      return;
    }
    // Each digit multiplies the entries by ten: "2kg" brings "0kg" to "9kg", and a window of three
    // digits brings 1000. The recursion gets a copy, so changes further on don't reach this text.
    for (char16_t digit = u'0'; digit <= u'9'; ++digit) {
      text[from] = digit;
      AddDigits(text, from + 1);
    }
  }

  // Must stand before the parser, which gets its address when it is made and is destroyed before
  // it.
  kavrin::ma::KoreanMorphologyAnalyzer analyzer_;
  kavrin::lm::KoreanSyntaxParser parser_{kavrin::lm::LanguageRange::kKorean, false, &analyzer_};
  Words vocabulary_;
  Words number_korean_;
  Words proper_nouns_;
  Words measures_;
  Words korean_measures_;
};

}  // namespace

std::vector<KoreanSet> MakeKoreanSets(const std::string& path) {
  Learner learner;
  std::ifstream file(path);
  bool learned = false;
  if (learner.Initialize()) {
    // A line counts as learned even if the parser turns down all its beginnings. A failed
    // Initialize leaves the flag unset and so ends in the same message as an empty file.
    for (std::string line; std::getline(file, line); learned = true) learner.Learn(ToUtf16(line));
  }
  if (!learned) {
    std::fprintf(stderr, "%s: no words\n", path.c_str());
    return {};
  }
  return learner.Sets();
}

}  // namespace models
