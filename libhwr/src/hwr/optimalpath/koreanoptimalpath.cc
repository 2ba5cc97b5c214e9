/*
 * Scores texts in the path search for Korean and decides on blanks. ComputeScore asks Recall for
 * the verdict on a segment's text; if none is remembered, Check lets the analyser divide the text,
 * and CheckWord has a word parsed and estimated. Verdicts are kept by text and word ids in tables
 * that BeginLine empties. Initialize must succeed before a line is read, as CheckWord uses the
 * estimators made there. After the base class has read the words, ReadWords corrects lone
 * characters among Latin ones.
 */
#include "hwr/optimalpath/koreanoptimalpath.h"

#include <algorithm>
#include <cmath>

#include "umber/lonecharacter.h"

namespace kavrin::hwr {

namespace {

constexpr BasicOptimalPath::SpaceType kWideGap = 2;

// In words such as "hello", l and o look like digits.
constexpr double kOddDigit = 0.05;
bool EndsInOddDigit(std::u16string_view word) {
  if (word.size() < 2 || (word.back() != u'0' && word.back() != u'1')) return false;
  // hell0 counts, since a small letter stands before its last run of 0 and 1. In 10 nothing stands
  // before it, and in x21 it is a 2, so both are left alone.
  const size_t before = word.find_last_not_of(u"01");
  return before != word.npos && word[before] >= u'a' && word[before] <= u'z';
}

// Whether a sign ends the text with which a number may go on: 12: or 1,
bool EndsWithinNumber(std::u16string_view text) {
  constexpr std::u16string_view kSigns = u",.:-/";
  return text.size() > 1 && kSigns.find(text.back()) != kSigns.npos && text[text.size() - 2] >= u'0' &&
         text[text.size() - 2] <= u'9';
}

// Puts the character first if it looks much like the best one. False if it doesn't.
bool Prefer(char16_t code, Recognizer::Candidates& word) {
  constexpr int kLeastShare = 95;  // percent of the best score
  for (Recognizer::Candidate& candidate : word) {
    // Candidates must come with falling scores, as the search ends at the first weak one. With a
    // best score of 4000, 3800 is still enough. The product needs 64 bits, as a large score times
    // 100 would overflow 32.
    if (int64_t{100} * candidate.score < int64_t{kLeastShare} * word[0].score) return false;
    if (candidate.text.size() != 1 || candidate.text[0] != code) continue;
    // Just the texts change places; the scores stay, and with them their order.
    std::swap(candidate.text, word[0].text);
    return true;
  }
  return false;
}

// A character on its own among English words and numbers. Neighbours may be empty.
void ReadLoneWord(std::u16string_view before, Recognizer::Candidates& word, std::u16string_view after) {
  if (word.empty() || word[0].text.size() != 1 || word[0].stroke_count != 1) return;
  const auto is_latin = [](std::u16string_view text) { return text.empty() || text[0] < 0x80; };
  if (!is_latin(before) || !is_latin(after)) return;
  const char16_t code = umber::ReadLoneCharacter(before, word[0].text[0], after);
  // Without digits it's always I.
  if (!Prefer(code, word) && code == u'1') (void)Prefer(u'I', word);
}

}  // namespace

Result KoreanOptimalPath::Initialize() {
  analyzer_ = analyzers_ == nullptr ? nullptr : analyzers_->get();
  if (!sets_.Load(*context_)) return KAVRIN_FAIL(kOutOfMemory);
  estimators_.emplace(&sets_, analyzer_);
  // Without a parser only the characters count.
  const Result parser = parser_.Register(lm::KoreanSyntaxParser(lm::LanguageRange::kKorean, false, analyzer_));
  return parser == kOutOfMemory ? parser : kSuccess;
}

Result KoreanOptimalPath::ReadWords(const Recognizer::BlockMatrix& matrix,
                                    MutableArray<Recognizer::Candidates>& words) {
  // Set before the base class runs, so that max_followed already gives the limit for this matrix.
  max_followed_ = matrix.continues_word ? kMaxFollowedInRun : kMaxFollowed;
  const Result result = BasicOptimalPath::ReadWords(matrix, words);
  const uint32_t n = words.size();
  const bool has_english = context_->languages.Find(lm::LanguageRange::kEnglish) != context_->languages.end();
  if (result != kSuccess || matrix.continues_word || n < 2 || !has_english) return result;
  const auto text = [&words](uint32_t i) { return words[i].empty() ? u"" : words[i][0].text.view(); };
  // The last word but one goes first, so that the last one sees its corrected text on the left.
  ReadLoneWord(n < 3 ? u"" : text(n - 3), words[n - 2], text(n - 1));
  ReadLoneWord(text(n - 2), words[n - 1], u"");
  return result;
}

BasicOptimalPath::SpaceType KoreanOptimalPath::SpaceSplit(const Recognizer::Block& previous,
                                                          const Recognizer::Block& next) {
  const Rect& bound = previous.bound;
  const int64_t width = bound.Width();
  const int64_t height = bound.Height();
  // Narrow characters such as 이 say little of how wide the others are.
  const auto widest_gap = static_cast<int64_t>(height / 2 > width ? height * 0.5 : width * 0.7);
  // A block 100 wide and 100 high allows 70, one 30 wide and 100 high allows 50. Without width and
  // height the limit is 0 and no gap is seen. The difference is taken in 64 bits so that it can't
  // overflow.
  return widest_gap > 0 && int64_t{next.bound.left} - bound.right > widest_gap ? kWideGap : 0;
}

bool KoreanOptimalPath::IsSpaceSplit(SpaceType type, std::u16string_view word) {
  return type != 0 && !word.empty() && word.back() >= 0xAC00 && word.back() <= 0xD7A3;
}

int32_t KoreanOptimalPath::ComputeScore(bool complete, Segment* segment, int32_t candidate_score) {
  const Verdict verdict = Recall(complete, *segment);
  if (verdict.failed) return kInfinite;
  // The penalty stays in the sum when the text grows, while refused words are counted anew for the
  // whole text. With 학 at 4000, 고 at 4100 and a penalty of 0.4, the sum is 4000 + 2460 and the
  // mean 3230.
  segment->sum += candidate_score - static_cast<int64_t>(verdict.penalty * candidate_score);
  return ClampToInt32(static_cast<int64_t>(std::ldexp(segment->sum / segment->count, -verdict.refused)));
}

KoreanOptimalPath::Verdict KoreanOptimalPath::Check(bool complete, std::u16string_view text) {
  Verdict verdict{.known = true};
  std::u16string_view rest = text;
  if (analyzer_ != nullptr) {
    if (!text_.Assign(text) || analyzer_->AdjustAutoSpacing(text_, &spaced_) != kSuccess) {
      verdict.failed = true;
      return verdict;
    }
    // The words below are views into spaced_, so CheckWord must not write to it; it has word_,
    // pattern_ and key_ for its work.
    rest = spaced_;
  }
  if (parser_.get() == nullptr) return verdict;
  while (!rest.empty()) {
    std::u16string_view word = rest.substr(0, rest.find(u' '));
    rest.remove_prefix(std::min(rest.size(), word.size() + 1));
    // A growing "12:" is judged as 12, since the next digit may complete it.
    if (!complete && rest.empty() && EndsWithinNumber(word)) word.remove_suffix(1);
    // A single character at the end of the line may be anything.
    if (word.empty() || (complete && word.size() == 1)) continue;
    const Verdict word_verdict = CheckWord(complete, word);
    verdict.penalty += word_verdict.penalty;
    // The cap keeps the count within 8 bits; 64 halvings leave nothing of a 32-bit score anyway.
    verdict.refused = static_cast<uint8_t>(std::min(verdict.refused + word_verdict.refused, 64));
  }
  return verdict;
}

KoreanOptimalPath::Verdict KoreanOptimalPath::CheckWord(bool complete, std::u16string_view word) {
  const uint32_t id = words_.Extend(TextTree::kEmpty, word);
  const size_t place = 2 * size_t{id} + (complete ? 1 : 0);
  if (id != TextTree::kNone && place < word_verdicts_.size() && word_verdicts_[place].known) {
    return word_verdicts_[place];
  }
  Verdict verdict{.known = true};
  bool accepted = false;
  int32_t type = 0;
  if (EndsInOddDigit(word)) verdict.penalty += kOddDigit;
  if (word_.Assign(word)) (void)parser_.get()->Parse(word_, &pattern_, &key_, &accepted, &type);
  if (!accepted) {
    // A word that couldn't be copied is refused too, as accepted then keeps its initial false.
    verdict.refused = 1;
  } else if (word.size() > 1 && !pattern_.empty()) {
    verdict.penalty += estimators_->ComputeEstimatedScore({type, complete, word, pattern_, key_});
  }
  Remember(place, verdict, &word_verdicts_);
  return verdict;
}

KoreanOptimalPath::Verdict KoreanOptimalPath::Recall(bool complete, const Segment& segment) {
  const size_t place = 2 * size_t{segment.text_id} + (complete ? 1 : 0);
  // Resizing for a higher id leaves places in between that hold no verdict yet, so the size alone
  // isn't enough and known must be asked.
  if (place < verdicts_.size() && verdicts_[place].known) return verdicts_[place];
  const Verdict verdict = Check(complete, segment.text);
  Remember(place, verdict, &verdicts_);
  return verdict;
}

void KoreanOptimalPath::Remember(size_t place, const Verdict& verdict, MutableArray<Verdict>* verdicts) {
  // Without memory it is only not remembered.
  if (place < 2 * kMaxRemembered && (place < verdicts->size() || verdicts->Resize(place + 1))) {
    (*verdicts)[place] = verdict;
  }
}

}  // namespace kavrin::hwr
