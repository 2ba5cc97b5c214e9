#include "hwr/optimalpath/scriptoptimalpath.h"

#include <algorithm>

#include "lm/locale.h"
#include "lm/syntax/cyrillicsyntaxparser.h"
#include "lm/syntax/greeksyntaxparser.h"
#include "lm/syntax/latinsyntaxparser.h"

namespace kavrin::hwr {

namespace {

// Only the end of a word is looked up, so that a vocabulary of endings knows inflected and compound words too.
constexpr size_t kEnding = 5;

uint32_t Hash(std::u16string_view text) {
  uint32_t hash = 2166136261u;
  for (const char16_t c : text) hash = (hash ^ c) * 16777619u;
  return hash;
}

}  // namespace

Result ScriptOptimalPath::Initialize() {
  language_ = lm::PrimaryLanguage(context_->languages);
  lm::Resource::DataType block;
  if (context_->resource->Get(language_, language_, lm::Resource::kKavrin, lm::Resource::kRecognitionVocab,
                              lm::Resource::kMinimumPerfectHash, block) != kSuccess ||
      !vocabulary_.Attach(block.data, block.size)) {
    if (expects_vocabulary()) {
      KAVRIN_LOG(kError, "Vocabulary Data load error.\n");
    } else {
      KAVRIN_LOG(kDebug, "Vocabulary Data load error.\n");
    }
  }
  parser_ = MakeParser(language_);
  if (parser_ == nullptr) KAVRIN_FAIL(kOutOfMemory);
  return kSuccess;
}

void ScriptOptimalPath::BeginLine() {
  remembered_.Clear();
  texts_.Clear();
  std::fill(slots_.begin(), slots_.end(), kFree);
}

int32_t ScriptOptimalPath::ComputeScore(bool, Segment* segment, int32_t candidate_score) {
  const Verdict& verdict = Recall(segment->text);
  segment->sum += candidate_score - static_cast<int32_t>(verdict.missing * candidate_score);
  const double mean = static_cast<double>(segment->sum / segment->count);
  return ClampToInt32(static_cast<int64_t>(mean * verdict.factor) -
                      static_cast<int64_t>(verdict.style * candidate_score));
}

ScriptOptimalPath::Verdict ScriptOptimalPath::Check(std::u16string_view text) {
  Verdict verdict;
  bool accepted = true;
  int32_t flags = 0;
  parsed_.Clear();
  if (parser_ != nullptr && text_.Assign(text)) (void)parser_->Parse(text_, &parsed_, &accepted, &flags);
  if ((flags & (lm::WordFlags::kNumber | lm::WordFlags::kPunctuation)) != 0) verdict.style += 0.05;
  if ((flags & lm::WordFlags::kOpenQuotation) != 0) verdict.style += 0.05;
  if (!accepted) verdict.factor = 0.5;
  verdict.missing = MissingWords(accepted ? parsed_.view() : text);
  return verdict;
}

double ScriptOptimalPath::MissingWords(std::u16string_view text) const {
  if (!vocabulary_.attached()) return 0.0;
  double missing = 0.0;
  int count = 0;
  while (!text.empty()) {
    std::u16string_view word = text.substr(0, text.find(u' '));
    text.remove_prefix(std::min(text.size(), word.size() + 1));
    if (word.size() < 2) continue;
    ++count;
    if (word.size() > kEnding) word.remove_prefix(word.size() - kEnding);
    const WideString ending = lm::Locale::StrLwr(WideString(word), language_);
    if (vocabulary_.Find(ending.view()) == lm::BasicVocabMph::kAbsent) missing += 0.1;
  }
  return count == 0 ? 0.0 : missing / count;
}

const ScriptOptimalPath::Verdict& ScriptOptimalPath::Recall(std::u16string_view text) {
  // At most half of the slots are taken.
  constexpr uint32_t kFirstSlots = 1024;
  if (2 * remembered_.size() >= slots_.size() && !Rehash(std::max(kFirstSlots, 2 * slots_.size()))) {
    return last_ = Check(text);
  }
  const uint32_t hash = Hash(text);
  uint32_t slot = hash & (slots_.size() - 1);
  for (; slots_[slot] != kFree; slot = (slot + 1) & (slots_.size() - 1)) {
    const Remembered& entry = remembered_[slots_[slot]];
    if (entry.hash == hash && texts_.view().substr(entry.begin, entry.size) == text) return entry.verdict;
  }
  const Remembered entry{hash, texts_.size(), static_cast<uint32_t>(text.size()), Check(text)};
  const size_t needed = texts_.size() + text.size();
  if ((needed >= texts_.capacity() && !texts_.Reserve(2 * needed)) || !texts_.Append(text) ||
      !remembered_.PushBack(entry)) {
    return last_ = entry.verdict;
  }
  slots_[slot] = remembered_.size() - 1;
  return remembered_.back().verdict;
}

bool ScriptOptimalPath::Rehash(uint32_t slots) {
  if (!remembered_.Reserve(slots / 2) || !slots_.Reserve(slots) || !slots_.Resize(slots)) return false;
  std::fill(slots_.begin(), slots_.end(), kFree);
  for (uint32_t i = 0; i < remembered_.size(); ++i) {
    uint32_t slot = remembered_[i].hash & (slots - 1);
    while (slots_[slot] != kFree) slot = (slot + 1) & (slots - 1);
    slots_[slot] = i;
  }
  return true;
}

std::unique_ptr<lm::SyntaxParser> LatinOptimalPath::MakeParser(lm::LanguageRange::Language language) const {
  return std::unique_ptr<lm::SyntaxParser>(new lm::LatinSyntaxParser(language));
}

std::unique_ptr<lm::SyntaxParser> GreekOptimalPath::MakeParser(lm::LanguageRange::Language) const {
  return std::unique_ptr<lm::SyntaxParser>(new lm::GreekSyntaxParser);
}

std::unique_ptr<lm::SyntaxParser> CyrillicOptimalPath::MakeParser(lm::LanguageRange::Language language) const {
  return std::unique_ptr<lm::SyntaxParser>(new lm::CyrillicSyntaxParser(language));
}

}  // namespace kavrin::hwr
