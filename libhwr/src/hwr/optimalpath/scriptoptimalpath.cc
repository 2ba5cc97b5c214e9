#include "hwr/optimalpath/scriptoptimalpath.h"

#include <algorithm>

#include "hwr/context/settingobject.h"
#include "lm/locale.h"
#include "lm/syntax/cyrillicsyntaxparser.h"
#include "lm/syntax/greeksyntaxparser.h"
#include "lm/syntax/hebrewsyntaxparser.h"
#include "lm/syntax/latinsyntaxparser.h"

namespace kavrin::hwr {

namespace {

// Only the end of a word is looked up, so that a vocabulary of endings knows inflected and compound words too.
constexpr size_t kEnding = 5;
constexpr size_t kLongestWord = 40;

// Share of the score that each oddity of a text costs.
constexpr double kOddityShare = 0.05;
// That of a text whose words the vocabulary doesn't have as a whole. Names and rare words must stay readable.
constexpr double kUnlistedShare = 0.02;

bool IsDigit(WideChar c) { return c >= u'0' && c <= u'9'; }

}  // namespace

Result ScriptOptimalPath::Initialize() {
  language_ = lm::PrimaryLanguage(context_->languages);
  lm::Resource::DataType block;
  const Result result =
      context_->resource->Get(language_, language_, lm::Resource::kKavrin, lm::Resource::kRecognitionVocab,
                              lm::Resource::kMinimumPerfectHash, block);
  if (result == kOutOfMemory) return KAVRIN_FAIL(result);
  if (result != kSuccess || !vocabulary_.Attach(block.data, block.size)) {
    if (expects_vocabulary()) {
      KAVRIN_LOG(kError, "Vocabulary Data load error.\n");
    } else {
      KAVRIN_LOG(kDebug, "Vocabulary Data load error.\n");
    }
  }
  has_whole_words_ = vocabulary_.Find(u" ") >= 0;
  parser_ = MakeParser(language_);
  return parser_ == nullptr ? KAVRIN_FAIL(kOutOfMemory) : kSuccess;
}

void ScriptOptimalPath::BeginLine() {
  verdicts_.Clear();
  only_times_ = context_->setting != nullptr && context_->setting->has_usual_signs();
}

int32_t ScriptOptimalPath::ComputeScore(bool complete, Segment* segment, int32_t candidate_score) {
  const Verdict verdict = Recall(*segment);
  if (only_times_ && (verdict.has_stray_colon || (complete && verdict.ends_with_colon))) return kInfinite;
  const bool goes_on = verdict.begins_number && (!complete || verdict.ends_number);
  const int oddities = verdict.oddities + (complete && verdict.ends_number ? 1 : 0);
  const double missing = goes_on ? 0.0 : verdict.missing;
  segment->sum += candidate_score - static_cast<int32_t>(missing * candidate_score);
  int64_t mean = segment->sum / segment->count;
  if (complete && !goes_on) mean -= static_cast<int64_t>(kUnlistedShare * verdict.unlisted * mean);
  return ClampToInt32((verdict.is_word_like || goes_on ? mean : mean / 2) -
                      static_cast<int64_t>(kOddityShare * oddities * candidate_score));
}

ScriptOptimalPath::Verdict ScriptOptimalPath::Check(std::u16string_view text) {
  // No word is longer. A row of ticks would take ever longer to check.
  if (text.size() > kLongestWord) text.remove_prefix(text.size() - kLongestWord);
  Verdict verdict{.known = true};
  verdict.ends_with_colon = text.ends_with(u':');
  for (size_t i = text.find(u':'); i != text.npos; i = text.find(u':', i + 1)) {
    if (i == 0 || !IsDigit(text[i - 1]) || (i + 1 < text.size() && !IsDigit(text[i + 1]))) {
      verdict.has_stray_colon = true;
    }
  }
  bool accepted = true;
  int32_t flags = 0;
  parsed_.Clear();
  if (parser_ != nullptr && text_.Assign(text)) (void)parser_->Parse(text_, &parsed_, &accepted, &flags);
  if ((flags & (lm::WordFlags::kNumber | lm::WordFlags::kPunctuation)) != 0) ++verdict.oddities;
  if ((flags & lm::WordFlags::kOpenQuotation) != 0) ++verdict.oddities;
  // "CDs" are rarer than words in capitals that end in S.
  const size_t size = text.size();
  if (size > 2 && text[size - 1] == u's' && lm::Locale::IsUpper(text[size - 2], language_) &&
      lm::Locale::IsUpper(text[size - 3], language_)) {
    ++verdict.oddities;
  }
  verdict.is_word_like = accepted;
  CheckWords(accepted ? parsed_.view() : text, &verdict);
  // Parsing gives nothing before a number is complete. A digit more tells whether this is the beginning of one.
  if (!accepted && parsed_.empty() && text_.PushBack(u'0')) {
    (void)parser_->Parse(text_, &parsed_, &verdict.begins_number, &flags);
    verdict.ends_number = verdict.begins_number && (text.ends_with(u'.') || text.ends_with(u','));
  }
  return verdict;
}

void ScriptOptimalPath::CheckWords(std::u16string_view text, Verdict* verdict) const {
  if (!vocabulary_.attached()) return;
  double missing = 0.0;
  double unlisted = 0.0;
  int count = 0;
  while (!text.empty()) {
    std::u16string_view word = text.substr(0, text.find(u' '));
    text.remove_prefix(std::min(text.size(), word.size() + 1));
    if (word.size() < 2) continue;
    ++count;
    const WideString small = lm::Locale::StrLwr(WideString(word), language_);
    const std::u16string_view ending = small.view().substr(small.size() - std::min<size_t>(small.size(), kEnding));
    if (!IsKnown(ending)) missing += 0.1;
    if (has_whole_words_ && vocabulary_.Find(small.view()) < 0 && vocabulary_.Find(ending) < 0) unlisted += 1;
  }
  if (count == 0) return;
  verdict->missing = missing / count;
  verdict->unlisted = unlisted / count;
}

bool ScriptOptimalPath::IsKnown(std::u16string_view ending) const {
  return vocabulary_.Find(ending) != lm::BasicVocabMph::kAbsent;
}

ScriptOptimalPath::Verdict ScriptOptimalPath::Recall(const Segment& segment) {
  const size_t id = segment.text_id;
  if (id < verdicts_.size() && verdicts_[id].known) return verdicts_[id];
  const Verdict verdict = Check(segment.text);
  // Without memory it is only not remembered.
  if (id < verdicts_.capacity() || verdicts_.Reserve(2 * id + 1024)) {
    if (id >= verdicts_.size()) verdicts_.Resize(id + 1);
    verdicts_[id] = verdict;
  }
  return verdict;
}

std::unique_ptr<lm::SyntaxParser> GreekOptimalPath::MakeParser(lm::LanguageRange::Language) const {
  return std::unique_ptr<lm::SyntaxParser>(new lm::GreekSyntaxParser);
}

std::unique_ptr<lm::SyntaxParser> CyrillicOptimalPath::MakeParser(lm::LanguageRange::Language language) const {
  return std::unique_ptr<lm::SyntaxParser>(new lm::CyrillicSyntaxParser(language));
}

bool HebrewOptimalPath::IsKnown(std::u16string_view ending) const {
  // The likes of "and", "the" and "in" are written as one with the next word, up to two of them as a rule.
  constexpr std::u16string_view kParticles = u"בהוכלמש";
  for (int i = 0; i < 2 && !ScriptOptimalPath::IsKnown(ending); ++i) {
    if (ending.size() <= 2 || kParticles.find(ending[0]) == kParticles.npos) return false;
    ending.remove_prefix(1);
  }
  return ScriptOptimalPath::IsKnown(ending);
}

std::unique_ptr<lm::SyntaxParser> HebrewOptimalPath::MakeParser(lm::LanguageRange::Language) const {
  return std::unique_ptr<lm::SyntaxParser>(new lm::HebrewSyntaxParser);
}

}  // namespace kavrin::hwr
