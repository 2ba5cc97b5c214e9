#include "hwr/optimalpath/latinoptimalpath.h"

#include <algorithm>

#include "lm/locale.h"
#include "lm/syntax/latinsyntaxparser.h"

namespace kavrin::hwr {

namespace {

// Costs in units of a candidate's score, of which a well-written letter lacks some 500. They were tuned on words and
// texts that many people printed.
constexpr int32_t kOddity = 1400;      // for each kind of marks and numbers in a word
constexpr int32_t kClosingMark = 200;  // every sentence has marks behind some words
constexpr int32_t kOddForm = 2500;     // of what isn't written like a word
constexpr int32_t kUnlisted = 130;     // for each letter of a word that the vocabulary lacks, up to so many
constexpr size_t kMostUnlisted = 10;
constexpr int32_t kOneLetter = 500;
constexpr int32_t kUnheard = 450;  // for a letter that no word has behind those before it
constexpr int32_t kSurprise = 4;   // for each quarter of a bit by which a letter is rare there
constexpr int32_t kChange = 700;   // from letters to digits or back

// Of a word's values in the vocabulary.
constexpr int32_t kName = 64;
constexpr int32_t kPiece = -2;

bool IsLetter(WideChar c) { return c >= 0xC0 || (c >= u'a' && c <= u'z'); }

// Words of one letter, beside "a" and "i".
constexpr struct {
  lm::LanguageRange::Language language;
  std::u16string_view words;
} kShortWords[] = {
    {lm::LanguageRange::kCroatian, u"kosu"},    {lm::LanguageRange::kCzech, u"kosuvz"},
    {lm::LanguageRange::kDanish, u"å"},         {lm::LanguageRange::kFrench, u"yàô"},
    {lm::LanguageRange::kItalian, u"eoè"},      {lm::LanguageRange::kNorwegian, u"å"},
    {lm::LanguageRange::kPolish, u"ouwz"},      {lm::LanguageRange::kPortuguese, u"eoàé"},
    {lm::LanguageRange::kRomanian, u"eo"},      {lm::LanguageRange::kSlovak, u"kosuvz"},
    {lm::LanguageRange::kSlovenian, u"hkosvz"}, {lm::LanguageRange::kSpanish, u"eouy"},
    {lm::LanguageRange::kSwedish, u"åö"},       {lm::LanguageRange::kTurkish, u"o"},
};

}  // namespace

Result LatinOptimalPath::ReadWords(const Recognizer::BlockMatrix& matrix, MutableArray<Recognizer::Candidates>& words) {
  BeginLine();
  return BeamSearch(matrix, context_->space_width, this).Run(&words);
}

BeamSearch::Language::Cost LatinOptimalPath::Judge(std::u16string_view word) {
  const Verdict verdict = Check(word);
  Cost cost{LetterCost(word)};
  constexpr std::u16string_view kClosing = u".,!?;:";
  const bool is_closed = word.size() > 1 && kClosing.find(word.back()) != kClosing.npos &&
                         kClosing.find(word[word.size() - 2]) == kClosing.npos && verdict.oddities > 0;
  cost.open = kOddity * verdict.oddities;
  cost.complete = is_closed ? cost.open - kOddity + kClosingMark : cost.open;
  if (!verdict.is_word_like) {
    if (!verdict.begins_number) cost.open += kOddForm;
    if (!verdict.ends_number) cost.complete += kOddForm;
  }
  if (verdict.ends_number) cost.complete += kClosingMark;
  if (!verdict.begins_number || !verdict.ends_number)
    cost.complete +=
        static_cast<int32_t>(kUnlisted * verdict.unlisted * static_cast<double>(std::min(word.size(), kMostUnlisted)));
  if (word.size() == 1 && IsLetter(word[0]) && !IsShortWord(word[0])) cost.beside = kOneLetter;
  if (only_times() && verdict.has_stray_colon) cost.open = cost.complete = kRefused;
  if (only_times() && verdict.ends_with_colon) cost.complete = kRefused;
  return cost;
}

bool LatinOptimalPath::IsShortWord(WideChar letter) const {
  if (letter == u'a' || letter == u'i') return true;
  return std::any_of(std::begin(kShortWords), std::end(kShortWords), [&](const auto& row) {
    return row.words.find(letter) != row.words.npos &&
           context_->languages.Find(row.language) != context_->languages.end();
  });
}

int32_t LatinOptimalPath::LetterCost(std::u16string_view word) const {
  constexpr size_t kLongestPiece = 5;
  // Digits and letters are seldom mixed, nor do signs stand within words.
  if (word.size() > 1) {
    const auto kind = [](WideChar c) { return IsLetter(c) ? 1 : c >= u'0' && c <= u'9' ? 2 : c == u'@' ? 3 : 0; };
    const int before = kind(word[word.size() - 2]);
    const int last = kind(word.back());
    if (before != 0 && last != 0 && before != last) return kChange;
  }
  size_t size = 0;
  while (size < word.size() && size < kLongestPiece && IsLetter(word[word.size() - size - 1])) ++size;
  if (size < 2 || !vocabulary().attached()) return 0;
  const int32_t value = vocabulary().Find(word.substr(word.size() - size));
  if (value == lm::BasicVocabMph::kAbsent) return kUnheard;
  return kSurprise * (value >= 0 ? value % kName : kPiece - value);
}

bool LatinOptimalPath::IsName(std::u16string_view word) const { return vocabulary().Find(word) >= kName; }

WideChar LatinOptimalPath::ToSmall(WideChar c) const {
  if (c < 0x80) return c >= u'A' && c <= u'Z' ? static_cast<WideChar>(c + (u'a' - u'A')) : c;
  return lm::Locale::StrLwr(WideString(std::u16string_view(&c, 1)), language())[0];
}

WideChar LatinOptimalPath::ToCapital(WideChar c) const {
  if (c < 0x80) return c >= u'a' && c <= u'z' ? static_cast<WideChar>(c - (u'a' - u'A')) : c;
  return lm::Locale::StrUpr(WideString(std::u16string_view(&c, 1)), language())[0];
}

std::unique_ptr<lm::SyntaxParser> LatinOptimalPath::MakeParser(lm::LanguageRange::Language language) const {
  return std::unique_ptr<lm::SyntaxParser>(new lm::LatinSyntaxParser(language));
}

}  // namespace kavrin::hwr
