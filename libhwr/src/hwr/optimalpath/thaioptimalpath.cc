#include "hwr/optimalpath/thaioptimalpath.h"

#include <algorithm>

#include "lm/resource.h"
#include "lm/syntax/thaisyntaxparser.h"

namespace kavrin::hwr {

namespace {

// The worst text keeps this share of its score.
constexpr double kLeastShare = 0.1;

// What a reading loses by the part that the dictionary doesn't know, by a word that isn't finished, and by cuts between
// words: of texts that look alike, short words that happen to stand side by side are the unlikely one.
constexpr double kUnknown = 0.3;
constexpr double kUnfinished = 0.1;
constexpr double kCut = 0.1;

// More than two words cost a share for each number between them.
double ShareOfNumbers(uint32_t words, int32_t numbers) { return words > 2 ? numbers * 0.1 : 0.0; }

// Letters of two strokes that are letters themselves come with a multiple of their score. A little more than the best
// is enough to go before both; more would pay for letters that a text leaves out.
constexpr int32_t kMostOfLetter = 5100;

// Many letters look like digits, which were therefore made a fifth worse. Where they stand side by side or alone they
// get that back: what the last character of a text counts then.
int32_t RestoreDigit(std::u16string_view text, int32_t score) {
  const size_t others = text.find_last_not_of(u"๐๑๒๓๔๕๖๗๘๙0123456789") + 1, digits = text.size() - others;
  if (digits == 0 || (others > 0 && digits == 1)) return score;
  // In a longer text the first digit waits for the second.
  return score + score / 4 * (others > 0 && digits == 2 ? 2 : 1);
}

}  // namespace

Result ThaiOptimalPath::Initialize() {
  const auto language = lm::PrimaryLanguage(context_->languages);
  lm::Resource::DataType block;
  const Result result =
      context_->resource->Get(language, language, lm::Resource::kKavrin, lm::Resource::kRecognitionVocab,
                              lm::Resource::kTernarySearchTree, block);
  if (result == kOutOfMemory) return KAVRIN_FAIL(result);
  if (result != kSuccess || !dictionary_.Attach(block.data, block.size)) {
    KAVRIN_LOG(kError, "Vocabulary Data load error.\n");
  }
  return parser_.Register(lm::ThaiSyntaxParser());
}

int32_t ThaiOptimalPath::ComputeScore(bool, Segment* segment, int32_t candidate_score) {
  const Parsed parsed = Parse(WideString(segment->text));
  const double share = (parsed.accepted ? 1.0 : 0.5) - ShareOfNumbers(parsed.words.size(), parsed.numbers);
  segment->sum += RestoreDigit(segment->text, std::min(candidate_score, kMostOfLetter));
  return ClampToInt32(static_cast<int64_t>(segment->sum / segment->count * std::max(share, kLeastShare)));
}

std::optional<int32_t> ThaiOptimalPath::BoundScore(const Segment& segment, int32_t candidate_score) const {
  return MeanScore(segment, RestoreDigit(segment.text, std::min(candidate_score, kMostOfLetter)));
}

Result ThaiOptimalPath::CheckDictionary(const Recognizer::BlockMatrix&, MutableArray<Path>& results) {
  for (Path& path : results) {
    WideString text;
    for (const WideString& word : path.words) {
      if (!text.empty()) text.PushBack(u' ');
      text.Append(word.view());
    }
    const Parsed parsed = Parse(text);
    double share = 1.0;
    for (const WideString& word : parsed.words) {
      if (word.size() < 2) continue;
      const Known known = SearchDictionary(word);
      const double cuts = known.words > 0 ? kCut * (known.words - 1) : 0;
      share -= (kUnknown * (word.size() - known.length) + cuts) / word.size() + (known.words > 0 ? 0 : kUnfinished);
    }
    share -= ShareOfNumbers(parsed.words.size(), parsed.numbers);
    path.score = static_cast<int32_t>(path.score * std::max(share, kLeastShare));
  }
  return kSuccess;
}

void ThaiOptimalPath::MakeRemoveToneString(std::u16string_view text, MutableArray<WideString>* variants) {
  constexpr std::u16string_view kTones = u"\u0E48\u0E49\u0E4A\u0E4B";
  constexpr int kMostTones = 10;
  if (variants->empty() && !variants->PushBack(WideString())) return;
  for (int tones = 0; tones < kMostTones; ++tones) {
    const size_t tone = text.find_first_of(kTones);
    if (tone == std::u16string_view::npos) break;
    const uint32_t count = variants->size();
    if (!variants->Reserve(2 * count)) break;
    for (uint32_t i = 0; i < count; ++i) {
      WideString without = (*variants)[i];
      without.Append(text.substr(0, tone));
      variants->PushBack(without);
      (*variants)[i].Append(text.substr(0, tone + 1));
    }
    text.remove_prefix(tone + 1);
  }
  for (WideString& variant : *variants) variant.Append(text);
}

ThaiOptimalPath::Parsed ThaiOptimalPath::Parse(const WideString& text) const {
  Parsed parsed;
  WideString out;
  (void)parser_.get()->Parse(text, &out, &parsed.accepted, parsed.clusters, parsed.numbers);
  parsed.accepted = parsed.accepted && !out.empty();
  Tokenize(parsed.accepted ? out : text, u' ', &parsed.words);
  return parsed;
}

ThaiOptimalPath::Known ThaiOptimalPath::SearchDictionary(std::u16string_view text) const {
  // In how few words one gets to a place. Every beginning is tried once, however many ways lead there.
  constexpr uint32_t kNever = UINT32_MAX;
  MutableArray<uint32_t> words;
  if (!words.Resize(text.size() + 1, kNever)) return {};
  words[0] = 0;
  size_t furthest = 0;
  for (size_t begin = 0; begin < text.size(); ++begin) {
    if (words[begin] == kNever) continue;
    for (size_t end = begin + 1; end <= text.size(); ++end) {
      const lm::BasicVocabTst::Match match = dictionary_.Find(text.substr(begin, end - begin));
      if (match == lm::BasicVocabTst::kAbsent) break;
      furthest = std::max(furthest, end);
      if (match == lm::BasicVocabTst::kWord) words[end] = std::min(words[end], words[begin] + 1);
    }
  }
  return {static_cast<uint32_t>(furthest), words.back() == kNever ? 0 : words.back()};
}

}  // namespace kavrin::hwr
