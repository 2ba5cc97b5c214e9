/*
 * Reads ink with the character engine, then reads again the stretches that seem Latin, if the
 * request asks for such a language. Run walks over the engine's words with a running count of
 * strokes; AddLatinWords appends its own words for a stretch or leaves the list as it was. The new
 * words must cover as many strokes as those they replace, or later stretches would be cut from the
 * wrong ink.
 */
#include "hwr/recognizer/umber/korean.h"

#include <algorithm>
#include <utility>

namespace kavrin::hwr {

namespace {

// The stroke behind a word, counted from its first one.
uint32_t CountStrokes(const Recognizer::BlockMatrix& word) {
  uint32_t end = 0;
  for (const Recognizer::Block& block : word) {
    if (!block.indexes.empty()) end = std::max(end, block.indexes.back());
  }
  return end;
}

}  // namespace

Result KoreanRecognizer::Initialize() {
  if (context_->resource != nullptr) vocabulary_.Attach(*context_);
  return Umber::Initialize();
}

Result KoreanRecognizer::Run(const Ink& ink, Reading& reading) {
  if (const Result result = Umber::Run(ink, reading); result != kSuccess) return result;
  lm::LanguageRangeMap languages;
  const Result found = LatinWords::FindLanguages(context_->languages, &languages);
  if (found != kSuccess) return found;
  if (languages.empty() || reading.words.empty()) return kSuccess;
  const ConstSegment strokes(ink.written, Trace::kAnyMark);
  if (!strokes.complete()) return KAVRIN_FAIL(kOutOfMemory);
  MutableArray<BlockMatrix> words;
  uint32_t begin = 0;
  // Words that seem to be Latin are read together: this engine finds their gaps less well.
  for (BlockMatrix* word = reading.words.begin(); word != reading.words.end();) {
    BlockMatrix* next = word;
    uint32_t end = begin;
    // A score of 0 ends the run. If the first word has it, end equals begin and no ink is read
    // again.
    for (; next != reading.words.end() && next->latin_score != 0; ++next) end += CountStrokes(*next);
    const uint32_t known = words.size();
    if (end > begin && end <= strokes.size()) {
      const ConstRange latin{strokes[begin].begin(), strokes[end - 1].end()};
      const Result result = AddLatinWords(languages, latin, end - begin, word->latin_score, &words);
      if (result != kSuccess) return result;
    }
    // New words stand for the whole run. If none came, its words move over unchanged and begin
    // advances by their strokes.
    if (words.size() != known) {
      begin = end;
      word = next;
      continue;
    }
    // An empty run still takes one word along, else the loop would stand still.
    if (next == word) ++next;
    for (; word != next; ++word) {
      begin += CountStrokes(*word);
      if (!words.PushBack(std::move(*word))) return KAVRIN_FAIL(kOutOfMemory);
    }
  }
  reading.words.Swap(words);
  return kSuccess;
}

// Syllables look like short words: 나 like H, 아이 like "otol".
bool KoreanRecognizer::IsWord(std::u16string_view text) const {
  constexpr size_t kLeast = 3;
  constexpr size_t kLong = 5;
  constexpr std::u16string_view kSigns = u"()\".,!?";
  const size_t first = text.find_first_not_of(kSigns);
  if (first == text.npos) return false;
  text = text.substr(first, text.find_last_not_of(kSigns) + 1 - first);
  // Any character up to 9 in code order rules the text out, so an apostrophe does as well as a
  // digit. "(Hi)" shrinks to two letters and fails, four letters need the vocabulary, five pass
  // without it.
  if (text.size() < kLeast || std::any_of(text.begin(), text.end(), [](char16_t c) { return c <= u'9'; })) return false;
  return text.size() >= kLong || vocabulary_.Has(text);
}

Result KoreanRecognizer::AddLatinWords(const lm::LanguageRangeMap& languages, const ConstRange& ink, uint32_t strokes,
                                       int32_t score, MutableArray<BlockMatrix>* words) {
  constexpr int32_t kStep = 50;  // between the readings of a word
  Trace trace;
  MutableArray<LatinWords::Texts> texts;
  MutableArray<int32_t> ends;
  if (!trace.Append(ink.begin(), ink.end()) || !trace.PushBack(Trace::Mark(Trace::kEndStroke))) {
    return KAVRIN_FAIL(kOutOfMemory);
  }
  if (const Result result = latin_words_.Read(*context_, languages, trace, &texts, &ends); result != kSuccess) {
    return result;
  }
  // One likely word is enough to take over the whole run.
  if (std::none_of(texts.begin(), texts.end(), [this](const auto& word) { return IsWord(word[0]); })) return kSuccess;
  int32_t before = 0;
  for (uint32_t i = 0; i < ends.size(); ++i) {
    // Words and spaces take turns.
    const LatinWords::Texts& readings = texts[2 * i];
    // The last word takes all strokes that remain: with ends 4 and 7 of 9 strokes, the words get 4
    // and 5.
    const int32_t end = i + 1 == ends.size() ? static_cast<int32_t>(strokes) : ends[i];
    if (!words->Resize(words->size() + 1) || !words->back().Resize(1)) return KAVRIN_FAIL(kOutOfMemory);
    Block& block = words->back().At(0, 0);
    if (!block.indexes.PushBack(static_cast<uint32_t>(end - before))) return KAVRIN_FAIL(kOutOfMemory);
    before = end;
    for (uint32_t k = 0; k < readings.size(); ++k) {
      Candidate candidate;
      candidate.text = readings[k];
      // From a score of 120 the readings get 120, 70, 20 and then 1.
      candidate.score = std::max(score - static_cast<int32_t>(k) * kStep, 1);
      if (!block.candidates.PushBack(std::move(candidate))) return KAVRIN_FAIL(kOutOfMemory);
    }
  }
  return kSuccess;
}

}  // namespace kavrin::hwr
