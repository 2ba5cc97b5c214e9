#include "hwr/optimalpath/latinoptimalpath.h"

#include <algorithm>
#include <array>

#include "hwr/context/settingobject.h"
#include "lm/locale.h"
#include "lm/resource.h"

namespace kavrin::hwr {

namespace {

// Costs in units of a candidate's score, of which a well-written letter lacks some 500. They were tuned on words and
// texts that many people printed.
constexpr int32_t kBit = 46;  // for each bit by which a letter or a word is rare

constexpr int32_t kRareBits = 3;   // beyond a word's rarity
constexpr int32_t kUnheard = 580;  // of a word that no vocabulary has, or of a letter behind those before it
constexpr int32_t kBackOff = 85;   // where only the last two letters before it have been seen with a letter
constexpr int32_t kShortWord = 410;
constexpr int32_t kOneLetter = 850;  // that is no word
constexpr int32_t kInitial = 460;    // "J.", "e.g.", "l'eau"
// In a language without a vocabulary, or with a short one.
constexpr int32_t kAnyWord = 50;
constexpr int32_t kAnyLetter = 150;

constexpr int32_t kNumber = 360;
constexpr int32_t kNextNumber = 240;  // less, behind another one: telephone numbers are written in groups
constexpr int32_t kShortUnit = 400;   // less, for a word behind one that begins as "8 h", "3 m" and "200 g" do
constexpr int32_t kDigit = 90;
constexpr int32_t kChange = 1060;  // from letters to digits or back
constexpr int32_t kCode = 500;     // instead, behind a single letter: "B12"
constexpr int32_t kUnit = 1000;    // less, for what often stands right behind a number

constexpr std::u16string_view kUnits[] = {u"st", u"nd", u"rd", u"th", u"am", u"pm", u"h", u"min",
                                          u"m",  u"km", u"cm", u"mm", u"kg", u"g",  u"ml"};

// Of the values in a vocabulary, which models/words/vocabulary.h tells.
constexpr int32_t kName = 64;
constexpr int32_t kRarity = 128;
constexpr int32_t kWholeLanguage = 12;  // of the blank: so many times the number of words has doubled
constexpr int32_t kPiece = -2;

constexpr uint32_t kSpellingBits = 12;  // of the number of those that are kept

constexpr auto IsLetter = LatinSigns::IsLetter;
constexpr auto IsDigit = LatinSigns::IsDigit;
constexpr auto IsSign = LatinSigns::IsSign;

// Callers who ask for the usual signs alone get more where there is no doubt: in "don't", "12:30", "12/25", "50%",
// "$5" and "2+2=4". Tells whether two characters may stand together; 0 is the word's edge.
bool MayFollow(WideChar before, WideChar next) {
  const auto is_in = [](std::u16string_view signs, WideChar c) { return c != 0 && signs.find(c) != signs.npos; };
  if (next == u'\'' && !IsLetter(before) && !IsDigit(before)) return false;
  if (next == u'$' && before != 0) return false;
  if (next == u'+' && before == 0) return true;  // "+44"
  if (is_in(u":/%+=", next) && !IsDigit(before)) return false;
  if (before == u'\'') return IsLetter(next);
  if (before == u'%') return next == 0 || IsSign(next);
  if (before == u'=') return next == 0 || IsDigit(next);
  return !is_in(u":/+$", before) || IsDigit(next);
}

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

Result LatinOptimalPath::Initialize() {
  language_ = lm::PrimaryLanguage(context_->languages);
  vocabularies_.Clear();
  has_unlisted_ = false;
  apostrophes_ = {};
  for (const auto& [language, range] : context_->languages) {
    if (!lm::Locale::IsLatin(language)) continue;
    apostrophes_.elides = apostrophes_.elides || language == lm::LanguageRange::kFrench ||
                          language == lm::LanguageRange::kItalian || language == lm::LanguageRange::kCatalan;
    apostrophes_.before_endings = apostrophes_.before_endings || language == lm::LanguageRange::kTurkish;
    lm::Resource::DataType block;
    const Result result =
        context_->resource->Get(language, language, lm::Resource::kKavrin, lm::Resource::kRecognitionVocab,
                                lm::Resource::kMinimumPerfectHash, block);
    if (result == kOutOfMemory) return KAVRIN_FAIL(result);
    lm::BasicVocabMph vocabulary;
    if (result != kSuccess || !vocabulary.Attach(block.data, block.size)) {
      has_unlisted_ = true;
      continue;
    }
    has_unlisted_ = has_unlisted_ || vocabulary.Find(u" ") < kWholeLanguage;
    if (!vocabularies_.PushBack(vocabulary)) return KAVRIN_FAIL(kOutOfMemory);
  }
  spellings_.Clear();
  return spellings_.Resize(1U << kSpellingBits) ? kSuccess : KAVRIN_FAIL(kOutOfMemory);
}

Result LatinOptimalPath::ReadWords(const Recognizer::BlockMatrix& matrix, MutableArray<Recognizer::Candidates>& words) {
  has_usual_signs_ = context_->setting != nullptr && context_->setting->has_usual_signs();
  return BeamSearch(matrix, context_->space_width, this).Run(&words);
}

int32_t LatinOptimalPath::LetterCost(std::u16string_view word) {
  const WideChar last = word.back();
  const WideChar before = word.size() > 1 ? word[word.size() - 2] : u'\0';
  if (has_usual_signs_ && (!IsLetter(last) || !IsLetter(before)) && !MayFollow(before, last)) return kRefused;
  const int32_t cost = std::any_of(word.begin(), word.end(), IsSign) ? LatinSigns::CostOfLast(word, apostrophes_) : 0;
  if (IsSign(last) || IsSign(before) || before == u'\0') return cost;
  if (IsDigit(last) != IsDigit(before)) return cost + (IsDigit(last) && word.size() == 2 ? kCode : kChange);
  return cost + (IsDigit(last) ? 0 : CostOfSpelling(word));
}

int32_t LatinOptimalPath::CostOfSpelling(std::u16string_view word) const {
  size_t size = 1;
  while (size < word.size() && size < kLongestPiece && IsLetter(word[word.size() - size - 1])) ++size;
  return size < 2 ? 0 : SpellingCost(word.substr(word.size() - size));
}

int32_t LatinOptimalPath::SpellingCost(std::u16string_view piece) const {
  std::array<WideChar, kLongestPiece> letters = {};
  std::copy(piece.begin(), piece.end(), letters.begin());
  uint32_t hash = 0;
  for (const WideChar c : letters) hash = (hash + c) * 2654435769u;
  Spelling& known = spellings_[hash >> (32 - kSpellingBits)];
  if (known.piece != letters) known = {letters, FindSpellingCost(piece)};
  return known.cost;
}

int32_t LatinOptimalPath::FindSpellingCost(std::u16string_view piece) const {
  int32_t cost = has_unlisted_ ? kAnyLetter : kUnheard;
  for (const lm::BasicVocabMph& vocabulary : vocabularies_) {
    int32_t value = vocabulary.Find(piece);
    int32_t more = 0;
    if (value == lm::BasicVocabMph::kAbsent) {
      std::array<WideChar, 4> end = {u' '};
      const std::u16string_view last = piece.substr(piece.size() - std::min<size_t>(piece.size(), 3));
      std::copy(last.begin(), last.end(), end.begin() + 1);
      value = vocabulary.Find({end.data(), last.size() + 1});
      more = has_unlisted_ ? kAnyLetter : kBackOff;
    }
    if (value == lm::BasicVocabMph::kAbsent) continue;
    cost = std::min(cost, more + kBit * (value >= 0 ? value % kName : kPiece - value) / 4);
  }
  return cost;
}

int32_t LatinOptimalPath::WordCost(std::u16string_view word, bool is_alone) {
  if (has_usual_signs_ && !MayFollow(word.back(), u'\0')) return kRefused;
  if (is_alone && word.size() == 1) return -LetterCost(word);  // anything may be
  int32_t cost = LatinSigns::CostOfEnd(word);
  const bool is_short = word.back() == u'.';
  while (!word.empty() && IsSign(word.front())) word.remove_prefix(1);
  while (!word.empty() && IsSign(word.back())) word.remove_suffix(1);
  const int32_t rarity = word.size() > 1 ? FindRarity(word) : -1;
  if (rarity >= 0) {
    // What is in a vocabulary needn't be spelt.
    cost += kBit * (kRareBits + rarity);
    for (size_t i = 2; i <= word.size(); ++i) cost -= LetterCost(word.substr(0, i));
    return cost;
  }
  bool has_digits = false;
  for (size_t at = 0, end = 0; at < word.size(); at = end) {
    const WideChar first = word[at];
    const auto is_other = [=](WideChar c) { return IsLetter(c) != IsLetter(first) || IsDigit(c) != IsDigit(first); };
    end = static_cast<size_t>(std::find_if(word.begin() + at, word.end(), is_other) - word.begin());
    if (IsLetter(first)) {
      const bool is_part = end - at < word.size() || is_short;
      cost += end - at == 1 && is_part  ? kInitial
              : end - at == word.size() ? CostOfUnlisted(word)
                                        : CostOfLetters(word.substr(at, end - at));
    }
    const bool is_unit = at > 0 && IsDigit(word[at - 1]) &&
                         std::find(std::begin(kUnits), std::end(kUnits), word.substr(at)) != std::end(kUnits);
    if (is_unit) cost -= kUnit;
    if (!IsDigit(first)) continue;
    cost += kDigit * static_cast<int32_t>(end - at) + (has_digits ? 0 : has_unlisted_ ? kAnyWord : kNumber);
    has_digits = true;
  }
  return cost;
}

int32_t LatinOptimalPath::SpaceCost(WideChar before, WideChar next) const {
  if (!IsDigit(before)) return 0;
  if (next == u'g' || next == u'h' || next == u'm') return -kShortUnit;
  return IsDigit(next) ? -(has_unlisted_ ? kAnyWord : kNextNumber) : 0;
}

int32_t LatinOptimalPath::CostOfLetters(std::u16string_view word) const {
  const int32_t rarity = word.size() > 1 ? FindRarity(word) : -1;
  if (rarity < 0) return CostOfUnlisted(word);
  int32_t cost = kBit * (kRareBits + rarity);
  for (size_t i = 2; i <= word.size(); ++i) cost -= CostOfSpelling(word.substr(0, i));
  return cost;
}

int32_t LatinOptimalPath::CostOfUnlisted(std::u16string_view word) const {
  if (word.size() == 1) return !IsShortWord(word[0]) ? kOneLetter : has_unlisted_ ? kAnyWord : kShortWord;
  if (has_unlisted_) return kAnyWord;
  const std::array<WideChar, 4> end = {u' ', word[word.size() - 2], word.back(), u' '};
  return kUnheard + SpellingCost({end.data() + 1, 3});
}

int32_t LatinOptimalPath::FindRarity(std::u16string_view word) const {
  int32_t rarity = -1;
  for (const lm::BasicVocabMph& vocabulary : vocabularies_) {
    const int32_t value = vocabulary.Find(word);
    if (value >= 0 && (rarity < 0 || value / kRarity < rarity)) rarity = value / kRarity;
  }
  return rarity;
}

bool LatinOptimalPath::IsShortWord(WideChar letter) const {
  if (letter == u'a' || letter == u'i') return true;
  return std::any_of(std::begin(kShortWords), std::end(kShortWords), [&](const auto& row) {
    return row.words.find(letter) != row.words.npos &&
           context_->languages.Find(row.language) != context_->languages.end();
  });
}

bool LatinOptimalPath::IsName(std::u16string_view word) const {
  bool is_name = false;
  for (const lm::BasicVocabMph& vocabulary : vocabularies_) {
    const int32_t value = vocabulary.Find(word);
    if (value < 0) continue;
    if ((value & kName) == 0) return false;
    is_name = true;
  }
  return is_name;
}

int32_t LatinOptimalPath::CapitalOddity(std::u16string_view word) const {
  constexpr int32_t kGerman = 25;  // many a noun is some other word, too
  if (IsName(word)) return 0;
  return language_ == lm::LanguageRange::kGerman ? kGerman : 100;
}

// Turkish has a capital of its own for "i", and a small letter for "I". For the rest of ASCII this is faster.
WideChar LatinOptimalPath::ToSmall(WideChar c) const {
  if (c < 0x80 && c != u'I') return c >= u'A' && c <= u'Z' ? static_cast<WideChar>(c + (u'a' - u'A')) : c;
  return lm::Locale::ToLower(c, language_);
}

WideChar LatinOptimalPath::ToCapital(WideChar c) const {
  if (c < 0x80 && c != u'i') return c >= u'a' && c <= u'z' ? static_cast<WideChar>(c - (u'a' - u'A')) : c;
  return lm::Locale::ToUpper(c, language_);
}

}  // namespace kavrin::hwr
