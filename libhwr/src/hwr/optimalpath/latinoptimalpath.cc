#include "hwr/optimalpath/latinoptimalpath.h"

#include <algorithm>
#include <array>

#include "hwr/context/settingobject.h"
#include "lm/locale.h"
#include "lm/resource.h"

namespace kavrin::hwr {

namespace {

// Costs in units of a candidate's score, of which a well-written letter lacks some 500. They were tuned on words and
// texts that many people printed; those of brackets and other signs that callers must name, on drawings.
constexpr int32_t kBit = 50;  // for each bit by which a letter or a word is rare

constexpr int32_t kRareBits = 3;   // beyond a word's rarity
constexpr int32_t kUnheard = 520;  // of a word that no vocabulary has, or of a letter behind those before it
constexpr int32_t kBackOff = 165;  // where only the last two letters before it have been seen with a letter
constexpr int32_t kShortWord = 350;
constexpr int32_t kOneLetter = 660;  // that is no word
// In a language without a vocabulary, or with a short one.
constexpr int32_t kAnyWord = 50;
constexpr int32_t kAnyLetter = 150;

constexpr int32_t kNumber = 740;
constexpr int32_t kDigit = 55;
constexpr int32_t kChange = 1060;  // from letters to digits or back

constexpr int32_t kMark = 780;         // behind a word
constexpr int32_t kInNumber = 470;     // "3.14", "12:30", "-5"
constexpr int32_t kOddMark = 1090;     // elsewhere
constexpr int32_t kNamedSign = 400;    // only callers who name them get any
constexpr int32_t kBrackets = 700;     // less: a pair around a word seldom comes by chance
constexpr int32_t kOddBracket = 900;   // a misread letter
constexpr int32_t kListBracket = 200;  // "1)"
constexpr int32_t kListLetter = 100;   // "(1)" is more common than "(l)"

// Of the values in a vocabulary, which models/words/vocabulary.h tells.
constexpr int32_t kName = 64;
constexpr int32_t kRarity = 128;
constexpr int32_t kMostRarity = 15;
constexpr int32_t kWholeLanguage = 12;  // of the blank: so many times the number of words has doubled
constexpr int32_t kPiece = -2;

enum class Kind { kStart, kLetter, kDigit, kStop, kJoint, kSign };

Kind KindOf(WideChar c) {
  if (c >= 0xC0 || (c >= u'a' && c <= u'z')) return Kind::kLetter;
  if (c >= u'0' && c <= u'9') return Kind::kDigit;
  if (c == u'\'' || c == u'-') return Kind::kJoint;
  return std::u16string_view(u".,!?;:").find(c) != std::u16string_view::npos ? Kind::kStop : Kind::kSign;
}

bool IsLetter(WideChar c) { return KindOf(c) == Kind::kLetter; }
bool IsDigit(WideChar c) { return KindOf(c) == Kind::kDigit; }

constexpr std::u16string_view kOpening = u"([{<";
constexpr std::u16string_view kClosing = u")]}>";
bool IsIn(std::u16string_view signs, WideChar c) { return signs.find(c) != signs.npos; }

// What a mark or sign costs behind a character.
int32_t CostOfSign(WideChar sign, Kind before) {
  if (KindOf(sign) == Kind::kSign) {
    if (sign == u'@') return kOddMark;
    return IsIn(kOpening, sign) || IsIn(kClosing, sign) ? 0 : kNamedSign;
  }
  if (sign == u'\'' && before == Kind::kLetter) return kNamedSign;
  if (before == Kind::kDigit || (sign == u'-' && before == Kind::kStart)) return kInNumber;
  return before == Kind::kLetter || before == Kind::kSign ? kMark : kOddMark;
}

int32_t CostOfBrackets(std::u16string_view word) {
  const size_t opening = word.find_first_of(kOpening);
  const size_t closing = word.find_last_of(kClosing);
  if (opening == word.npos && closing == word.npos) return 0;
  const bool is_pair = opening < closing && closing != word.npos && closing - opening > 1 &&
                       kOpening.find(word[opening]) == kClosing.find(word[closing]);
  if (is_pair) return opening == 0 ? -kBrackets : 0;
  const bool is_edge = closing == word.npos ? opening == 0 : opening == word.npos && closing + 1 == word.size();
  if (!is_edge) return kOddBracket;
  return word.size() == 2 ? kListBracket : 0;  // others stand around several words
}

// Without the marks around it.
std::u16string_view Strip(std::u16string_view word) {
  const auto is_mark = [](WideChar c) { return KindOf(c) >= Kind::kStop; };
  while (!word.empty() && is_mark(word.front())) word.remove_prefix(1);
  while (!word.empty() && is_mark(word.back())) word.remove_suffix(1);
  return word;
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
  for (const auto& [language, range] : context_->languages) {
    if (!lm::Locale::IsLatin(language)) continue;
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
  return kSuccess;
}

Result LatinOptimalPath::ReadWords(const Recognizer::BlockMatrix& matrix, MutableArray<Recognizer::Candidates>& words) {
  only_times_ = context_->setting != nullptr && context_->setting->has_usual_signs();
  return BeamSearch(matrix, context_->space_width, this).Run(&words);
}

int32_t LatinOptimalPath::LetterCost(std::u16string_view word) {
  const WideChar last = word.back();
  const Kind kind = KindOf(last);
  const WideChar last_before = word.size() > 1 ? word[word.size() - 2] : u'\0';
  const Kind before = word.size() > 1 ? KindOf(last_before) : Kind::kStart;
  if (only_times_) {
    if (last == u':' && before != Kind::kDigit) return kRefused;
    if (last_before == u':' && kind != Kind::kDigit) return kRefused;
  }
  if (kind >= Kind::kStop) return CostOfSign(last, before);
  if (kind == Kind::kDigit) return before == Kind::kLetter ? kChange : 0;
  if (before == Kind::kDigit) return kChange;
  if (before == Kind::kStop) return kOddMark;
  constexpr size_t kLongestPiece = 5;
  size_t size = 1;
  while (size < word.size() && size < kLongestPiece && IsLetter(word[word.size() - size - 1])) ++size;
  if (size < 2) return 0;
  return SpellingCost(word.substr(word.size() - size));
}

int32_t LatinOptimalPath::SpellingCost(std::u16string_view piece) const {
  int32_t cost = has_unlisted_ ? kAnyLetter : kUnheard;
  for (const lm::BasicVocabMph& vocabulary : vocabularies_) {
    int32_t value = vocabulary.Find(piece);
    int32_t more = 0;
    if (value == lm::BasicVocabMph::kAbsent) {
      std::array<WideChar, 4> end = {u' '};
      const std::u16string_view last = piece.substr(piece.size() - std::min<size_t>(piece.size(), 3));
      std::copy(last.begin(), last.end(), end.begin() + 1);
      value = vocabulary.Find({end.data(), last.size() + 1});
      more = kBackOff;
    }
    if (value == lm::BasicVocabMph::kAbsent) continue;
    cost = std::min(cost, more + kBit * (value >= 0 ? value % kName : kPiece - value) / 4);
  }
  return cost;
}

int32_t LatinOptimalPath::WordCost(std::u16string_view word, int32_t letters, bool is_alone) {
  if (only_times_ && word.back() == u':') return kRefused;
  if (is_alone && word.size() == 1) return -LetterCost(word);  // anything may be
  const std::u16string_view core = Strip(word);
  if (core.empty()) return kOddMark;
  int32_t cost = CostOfBrackets(word);
  if (core.size() == 1 && cost != 0) return cost + (IsDigit(core[0]) ? 0 : kListLetter);  // "(a)" and "1)"
  if (std::none_of(core.begin(), core.end(), IsDigit)) return cost + CostOfLetters(core, letters);
  if (KindOf(word.back()) == Kind::kStop) cost += kMark - kInNumber;
  return cost + (has_unlisted_ ? kAnyWord : kNumber) + kDigit * static_cast<int32_t>(core.size());
}

int32_t LatinOptimalPath::CostOfLetters(std::u16string_view word, int32_t letters) const {
  if (word.empty()) return 0;
  if (word.size() == 1) return !IsShortWord(word[0]) ? kOneLetter : has_unlisted_ ? kAnyWord : kShortWord;
  const int32_t rarity = FindRarity(word);
  if (rarity >= 0) return kBit * (kRareBits + rarity) - letters;
  const auto* const joint =
      std::find_if(word.begin(), word.end(), [](WideChar c) { return KindOf(c) == Kind::kJoint; });
  if (joint != word.end()) {
    const auto at = static_cast<size_t>(joint - word.begin());
    return CostOfLetters(word.substr(0, at), 0) + CostOfLetters(word.substr(at + 1), 0);
  }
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

// Turkish has a capital of its own for "i", and a small letter for "I". For the rest of ASCII this is faster.
WideChar LatinOptimalPath::ToSmall(WideChar c) const {
  if (c < 0x80 && c != u'I') return c >= u'A' && c <= u'Z' ? static_cast<WideChar>(c + (u'a' - u'A')) : c;
  return lm::Locale::StrLwr(WideString(std::u16string_view(&c, 1)), language_)[0];
}

WideChar LatinOptimalPath::ToCapital(WideChar c) const {
  if (c < 0x80 && c != u'i') return c >= u'a' && c <= u'z' ? static_cast<WideChar>(c - (u'a' - u'A')) : c;
  return lm::Locale::StrUpr(WideString(std::u16string_view(&c, 1)), language_)[0];
}

}  // namespace kavrin::hwr
