/*
 * Reworks the candidates of one word by the user's symbols, the ink, a template recognizer, the
 * writing area and the vocabularies, and returns them with strictly falling scores. Run fixes the
 * order of the steps, which pass one list along and change its texts and scores in place. The
 * template recognizer is made when a letter first needs it, and isn't tried again once its start
 * has failed. The first language decides on case and spacing, while a word may come from the
 * vocabulary of any language given.
 */
#include "hwr/recognizer/corvista/postprocess.h"

#include <algorithm>
#include <numeric>
#include <vector>

#include "hwr/context/settingobject.h"
#include "hwr/recognizer/apexor/cellrules.h"
#include "hwr/recognizer/apexor/latinapexor.h"
#include "lm/locale.h"
#include "lm/resource.h"

namespace kavrin::hwr {

namespace {

using Candidate = Recognizer::Candidate;
using List = std::vector<Candidate>;

// What is easily read for a character, in the order in which it is tried.
std::u16string_view LookAlikes(char16_t c) {
  // The table goes one way, from the character that was read to those that may have been written:
  // 'g' is tried as 'y', but 'y' has no row and gives an empty view. The views point to static
  // text, so they outlive the call.
  static constexpr struct {
    char16_t read;
    std::u16string_view written;
  } kLookAlikes[] = {
      {u'!', u"il"}, {u'+', u"ft"}, {u'/', u"il"},  {u'0', u"o"},   {u'1', u"il"},  {u'5', u"s"},
      {u'a', u"uo"}, {u'b', u"h"},  {u'c', u"eoG"}, {u'e', u"co"},  {u'f', u"t"},   {u'g', u"y"},
      {u'h', u"nb"}, {u'i', u"l"},  {u'l', u"i"},   {u'm', u"n"},   {u'n', u"mh"},  {u'o', u"cea"},
      {u'q', u"g"},  {u'r', u"v"},  {u't', u"I"},   {u'u', u"awv"}, {u'v', u"rwu"},
  };
  for (const auto& [read, written] : kLookAlikes) {
    if (read == c) return written;
  }
  return {};
}

// The whole words of a text, one after the other.
std::u16string_view TakeWord(std::u16string_view& text) {
  text.remove_prefix(std::min(text.size(), text.find_first_not_of(u' ')));
  const std::u16string_view word = text.substr(0, text.find(u' '));
  text.remove_prefix(word.size());
  return word;
}

// Cuts off the fraction, so a tenth of 95 is 9 and a tenth of anything below 10 is nothing.
int32_t Share(int32_t score, double share) { return static_cast<int32_t>(score * share); }

// The edit distance, counting replaced, added and dropped characters, with one row of the table
// kept. Case counts as well: "House" and "hOUSE" are 5 apart.
int Distance(std::u16string_view a, std::u16string_view b) {
  std::vector<int> row(b.size() + 1);
  std::iota(row.begin(), row.end(), 0);
  for (size_t i = 0; i < a.size(); ++i) {
    int diagonal = row[0]++;
    for (size_t j = 0; j < b.size(); ++j) {
      const int replaced = diagonal + (a[i] != b[j]);
      diagonal = row[j + 1];
      row[j + 1] = std::min({replaced, diagonal + 1, row[j] + 1});
    }
  }
  return row.back();
}

bool IsLetter(char16_t c) { return (c >= u'A' && c <= u'Z') || (c >= u'a' && c <= u'z'); }
// Flips the case of an ASCII letter, 'm' (0x6D) to 'M' (0x4D) and back. For other characters the
// result means nothing, so IsLetter has to be asked first.
constexpr char16_t kCaseBit = 0x20;

bool Has(const List& list, std::u16string_view text) {
  return std::any_of(list.begin(), list.end(), [&](const Candidate& c) { return c.text.view() == text; });
}

// Stable, so that among equal scores the earlier choice stays ahead.
void Sort(List& list) {
  std::stable_sort(list.begin(), list.end(), [](const Candidate& a, const Candidate& b) { return a.score > b.score; });
}

// Ink of four points or more is too long for a dot. The marks between strokes aren't counted.
void RemoveDot(const Trace& word, List& list) {
  constexpr int kMostPoints = 3;
  if (std::count_if(word.begin(), word.end(), [](const Point& p) { return !Trace::IsMark(p); }) <= kMostPoints) return;
  std::erase_if(list, [](const Candidate& c) { return c.text.view() == u"."; });
}

// Of equal texts the first one stays, with the best score.
void RemoveDuplicates(List& list) {
  List kept;
  for (Candidate& c : list) {
    const auto same = std::find_if(kept.begin(), kept.end(), [&](const Candidate& k) { return k.text == c.text; });
    if (same == kept.end()) {
      kept.push_back(std::move(c));
    } else {
      same->score = std::max(same->score, c.score);
    }
  }
  list = std::move(kept);
}

// English hardly ever means "lam".
void InsertSpace(lm::LanguageRange::Language language, List& list) {
  for (size_t i = 0; i < list.size(); ++i) {
    const std::u16string_view text = list[i].text.view();
    if (text != u"Iam" && text != u"iam" && (text != u"lam" || language != lm::LanguageRange::kEnglish)) continue;
    Candidate parted = list[i];
    parted.text = WideString(u"I am");
    parted.score += Share(parted.score, 0.1);
    // The new text goes behind its source, and i steps onto it so that the loop doesn't look at it
    // again. With 110 against 100 it still gets ahead in the final sort.
    list.insert(list.begin() + static_cast<ptrdiff_t>(++i), std::move(parted));
  }
}

}  // namespace

// Needs at least one language. Where a vocabulary can't be loaded its entry stays, so the parser
// of that language still judges texts.
CorvistaPostProcess::CorvistaPostProcess(const std::vector<lm::LanguageRange::Language>& languages, Context* context)
    : language_(languages[0]), context_(context) {
  for (const lm::LanguageRange::Language language : languages) {
    Words& words = words_.emplace_back(Words{lm::LatinSyntaxParser(language), {}});
    lm::Resource::DataType block;
    if (context->resource == nullptr ||
        context->resource->Get(language, language, lm::Resource::kKavrin, lm::Resource::kRecognitionVocab,
                               lm::Resource::kMinimumPerfectHash, block) != kSuccess ||
        !words.vocabulary.Attach(block.data, block.size)) {
      KAVRIN_LOG(kError, "Vocabulary Data Load Error.\n");
    }
  }
}

Result CorvistaPostProcess::Run(const Trace& word, Recognizer::Candidates& candidates) {
  List list(candidates.begin(), candidates.end());
  CheckUserSymbols(list);
  RemoveDot(word, list);
  // Looks at the first choice to decide whether to ask at all, so unwanted symbols and false dots
  // must be gone by now.
  AskTemplates(word, list);
  CheckHeight(word, list);
  CorrectWords(list);
  InsertSpace(language_, list);
  KeepCase(list);
  // Has to follow KeepCase, which can make "The" and "the" the same text.
  RemoveDuplicates(list);
  Sort(list);
  candidates.Clear();
  for (Candidate& c : list) {
    // Ties are pulled apart downwards, which relies on the sort before: 80, 80, 79 becomes 80, 79,
    // 78.
    if (!candidates.empty()) c.score = std::min(c.score, candidates[candidates.size() - 1].score - 1);
    if (!candidates.PushBack(std::move(c))) return KAVRIN_FAIL(kOutOfMemory);
  }
  return kSuccess;
}

// Takes out the symbols that the user didn't ask for. Words need their apostrophes, and beside the usual signs numbers
// keep those of "12:30", "12/25", "50%", "$5" and "2+2=4".
void CorvistaPostProcess::CheckUserSymbols(List& list) const {
  const auto is_digit = [](std::u16string_view text, size_t at) {
    return at < text.size() && text[at] >= u'0' && text[at] <= u'9';
  };
  const bool has_usual_signs = context_->setting != nullptr && context_->setting->has_usual_signs();
  const auto is_allowed = [&](std::u16string_view text, size_t at) {
    const char16_t c = text[at];
    if (!lm::Locale::IsSymbol(c) || c == u'\'') return true;
    if (context_->setting == nullptr) return false;
    if (has_usual_signs) {
      constexpr std::u16string_view kBetween = u":/+=";
      const bool behind_digit = at > 0 && is_digit(text, at - 1);
      // '$' needs a digit after it and '%' one before it. The signs below need digits on both
      // sides, so the colon of "12:" has to be among the user's own characters to stay.
      if (c == u'$' ? is_digit(text, at + 1) : c == u'%' && behind_digit) return true;
      if (behind_digit && is_digit(text, at + 1) && kBetween.find(c) != kBetween.npos) return true;
    }
    const auto& characters = context_->setting->recognition_characters;
    return characters.Find(c) != characters.end();
  };
  for (Candidate& candidate : list) {
    std::u16string kept;
    for (size_t i = 0; i < candidate.text.size(); ++i) {
      if (is_allowed(candidate.text.view(), i)) kept += candidate.text[i];
    }
    if (kept.size() < candidate.text.size()) candidate.text = WideString(kept);
  }
  // A text made up of unwanted symbols is empty by now. Dropping it matters to CorrectWords, which
  // takes the first letter of each text.
  std::erase_if(list, [](const Candidate& c) { return c.text.empty(); });
}

// Single letters get their other case beside them and a score from the template recognizer, which would put them before
// any word: it is only asked when a letter is the first choice.
void CorvistaPostProcess::AskTemplates(const Trace& word, List& list) {
  constexpr std::u16string_view kStrokesAndRings = u"1lIiOo0";  // templates can't tell these apart
  constexpr uint32_t kMostAnswers = 5;
  constexpr int32_t kBest = 5000;
  const auto is_single = [](const Candidate& c) { return c.text.size() == 1; };
  if (!has_templates_ || list.empty() || !is_single(list[0])) return;
  if (kStrokesAndRings.find(list[0].text[0]) != kStrokesAndRings.npos) return;
  if (templates_ == nullptr) {
    templates_ = std::make_unique<LatinApexor>(context_);
    has_templates_ = templates_->Initialize() == kSuccess;
    if (!has_templates_) return;
  }
  Recognizer::Candidates answers;
  // Without an answer the list stays as it was, and the other cases aren't added either.
  if (templates_->Run(word, answers) != kSuccess || answers.empty()) return;
  // The size is read anew each time, so letters added in the loop get their turn and their own
  // score. They add nothing further, as their other case is already in the list.
  for (size_t i = 0; i < list.size(); ++i) {
    if (!is_single(list[i])) continue;
    const char16_t c = list[i].text[0], other = c ^ kCaseBit;
    if (IsLetter(c) && !Has(list, {&other, 1})) {
      Candidate sibling = list[i];
      sibling.text = WideString(std::u16string_view(&other, 1));
      list.push_back(std::move(sibling));
    }
    for (uint32_t k = 0; k < std::min(kMostAnswers, answers.size()); ++k) {
      // With 80 from the engine and 4500 from the templates a letter gets 458. The limit makes 500
      // the most, and the tenth that CheckWords may add brings it to 550.
      if (answers[k].text == list[i].text) list[i].score = std::clamp(list[i].score + answers[k].score, 0, kBest) / 10;
    }
  }
}

void CorvistaPostProcess::CheckHeight(const Trace& word, List& list) const {
  // Without a setting there is no writing area to compare with, and the list isn't sorted here.
  if (context_->setting == nullptr) return;
  TellCaseByArea(Trace::GetPointBound(word.All()), context_->setting->recognition.writing_area, list);
  Sort(list);
}

// Corrections must not bring a case that the request leaves out.
void CorvistaPostProcess::KeepCase(List& list) const {
  const auto* range = context_->languages.Find(language_);
  // A language missing from the request counts as having neither case, which ends in small
  // letters, like a request without capitals.
  const uint32_t options = range == context_->languages.end() ? 0 : range->second.options;
  const bool upper = options & lm::LanguageRange::kUpperCase, lower = options & lm::LanguageRange::kLowerCase;
  if (upper && lower) return;
  for (Candidate& c : list) {
    c.text = upper ? lm::Locale::StrUpr(c.text, language_) : lm::Locale::StrLwr(c.text, language_);
  }
}

// Whether a vocabulary has all words of a candidate, which then gains; what can't be a word of any language loses.
bool CorvistaPostProcess::CheckWords(Candidate& candidate) {
  // Out of 100 a candidate gets 110 if one language knows all its words, keeps 100 if a parser
  // accepts it but a word is unknown, and falls to 50 if no parser accepts it.
  bool any_valid = false;
  for (Words& words : words_) {
    WideString parsed = candidate.text;
    bool valid = true;
    (void)words.parser.Parse(candidate.text, &parsed, &valid, nullptr);
    any_valid = any_valid || valid;
    std::u16string_view rest = parsed.view();
    std::u16string_view word = TakeWord(rest);
    while (valid && !word.empty() && (word.size() == 1 || words.vocabulary.Find(word) >= 0)) word = TakeWord(rest);
    if (!valid || !word.empty()) continue;
    candidate.score += Share(candidate.score, 0.1);
    return true;
  }
  if (!any_valid) candidate.score -= Share(candidate.score, 0.5);
  return false;
}

// Unlike CheckWords, this looks up a text as it stands when the parser refuses it, and makes no
// exception for single characters.
bool CorvistaPostProcess::IsWord(const WideString& text) {
  return std::any_of(words_.begin(), words_.end(), [&](Words& words) {
    WideString parsed = text;
    bool valid = true;
    (void)words.parser.Parse(text, &parsed, &valid, nullptr);
    std::u16string_view rest = valid && !parsed.empty() ? parsed.view() : text.view();
    return words.vocabulary.Find(TakeWord(rest)) >= 0;
  });
}

// Beside a text that is no word come the words that it is easily taken for.
void CorvistaPostProcess::CorrectWords(List& list) {
  List result;
  for (const Candidate& c : list) {
    // CheckWords changes the copy, while the corrections below start from c and its old score. A
    // text that no parser accepts thus falls from 100 to 50, and its corrections still start at
    // 100.
    result.push_back(c);
    if (CheckWords(result.back())) continue;
    const auto add = [&](std::u16string_view text) {
      result.push_back(c);
      result.back().text = WideString(text);
    };
    const auto add_by_distance = [&](std::u16string_view text) {
      add(text);
      // The first difference is free and each further one costs a tenth: "hOUSE" with 100 gives
      // "HOUSE" 100, at distance 1, and "house" 70, at distance 4.
      result.back().score -= static_cast<int32_t>(c.score * 0.1 * (Distance(text, c.text.view()) - 1));
    };
    std::u16string text(c.text.view());
    const WideString lower = lm::Locale::StrLwr(c.text, language_), upper = lm::Locale::StrUpr(c.text, language_);
    // The first letter keeps its case, so "HOuse" becomes "House" when "house" is a word.
    if (IsWord(lower)) add_by_distance(text[0] + std::u16string(lower.view().substr(1)));
    if (IsWord(upper)) add_by_distance(upper.view());
    // One letter is changed at a time and put back before the next, so a text with two misread
    // letters isn't mended. "hcllo" becomes "hello" through the row of 'c', at the full score.
    for (char16_t& letter : text) {
      const char16_t read = letter;
      for (const char16_t written : LookAlikes(read)) {
        letter = written;
        if (IsWord(WideString(text))) add(text);
      }
      letter = read;
    }
  }
  list = std::move(result);
}

}  // namespace kavrin::hwr
