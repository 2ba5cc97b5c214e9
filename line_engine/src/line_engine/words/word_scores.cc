/*
 * Corrects the language cost of a path by looking up the characters since its last word began;
 * lower is better. AddWord and AddLatin compare a path before and after one more character, change
 * the cost and set where the next call starts looking. AddLatin can also offer a second path that
 * ends in a space. Each call relies on the run left by the one before, so characters have to be
 * added one by one and in order.
 */
#include "line_engine/words/word_scores.h"

#include <algorithm>

#include "line_engine/line/spacing.h"

namespace line_engine {

namespace {

void AddCost(int cost, Path* path) {
  path->language = static_cast<int16_t>(std::clamp<int>(path->language + cost, INT16_MIN, INT16_MAX));
}

std::u16string TextOf(const Path& path) {
  std::u16string text;
  // Without the spaces an index into the text is a count of characters, as the starts in WordRun
  // are.
  std::copy_if(path.text, path.text + path.length, std::back_inserter(text),
               [](uint16_t code) { return code != kTextSpace; });
  return text;
}

bool IsLatinText(std::u16string_view text) { return std::all_of(text.begin(), text.end(), IsLatin); }

bool IsIdeograph(char16_t c) {
  return (c >= 0x3400 && c <= 0x4DB5) || (c >= 0x4E00 && c <= 0x9FBB) || (c >= 0xF900 && c <= 0xFAD9);
}

constexpr char16_t kToSmall = 0x20;
bool IsCapital(char16_t c) { return c >= u'Ａ' && c <= u'Ｚ'; }

}  // namespace

WordStatus WordScores::Find(std::u16string_view text) const {
  // This also sends an empty text back, as it has no character that fails the test.
  if (std::all_of(text.begin(), text.end(), IsIdeograph)) return kNotListed;
  std::u16string narrow(text);
  for (char16_t& c : narrow) {
    if ((c >= 0xFF01 && c <= 0xFFE3 && c != 0xFF04) || c == 0xFFE5) c -= 0xFEE0;
  }
  const WordStatus in_trie = lists_.trie && IsLatinText(text) ? lists_.trie->Find(narrow) : kNotListed;
  const WordStatus other = lists_.others.Find(narrow);
  // The two sources can complete each other: a whole word in the trie may be the beginning of one
  // in the other list.
  return other == kWordPrefix && in_trie == kWholeWord ? kWholeWordAndPrefix : std::max(in_trie, other);
}

void WordScores::AddWord(const ScoredPath& before, ScoredPath* scored) const {
  Path& path = scored->path;
  const int start = before.run.word_start, last = path.characters - 1;
  scored->run.word_start = start;
  // The new character is the first of its word, so there is no pair to weigh yet.
  if (start >= before.path.characters) return;
  const std::u16string text = TextOf(path);
  int value = 0;
  const WordStatus status = lists_.values.Find(std::u16string_view(text).substr(start), &value);
  if (status >= kWholeWord) {
    const PathWeights& weights = model_.weights;
    // Calculated in 64 bits, and 0 if the divisor is 0. A value below the offset costs nothing.
    const int64_t term = weights.word_divisor ? (value - int64_t{weights.word_offset}) * 32 / weights.word_divisor : 0;
    const int cost = static_cast<int>(std::clamp<int64_t>(term, 0, INT16_MAX));
    // Each pair of the word is charged again when a longer word is found. At a cost of 64 and with
    // unknown pairs, 中国 adds 64 and 中国人 then 2 * 64 more.
    for (int i = start; i < last; i++) {
      bool known;
      (void)model_.pairs.CostOf(text[i], text[i + 1], &known);
      AddCost(known ? cost / 2 : cost, &path);
    }
    path.language = std::max<int16_t>(path.language, 0);
  }
  // The last character may begin the next word, so neighbouring words can share it. While longer
  // words are possible, the start stays.
  if (status == kNotListed || status == kWholeWord) scored->run.word_start = last;
}

// Capitals at the beginning, or all through, are as good as small letters.
WordStatus WordScores::FindLatin(std::u16string text) const {
  WordStatus status = lists_.latin.Find(text);
  if (status || !IsLatinText(text) || !IsCapital(text[0])) return status;
  text[0] += kToSmall;
  status = lists_.latin.Find(text);
  // ＡＢＣ is tried as ａＢＣ and then as ａｂｃ, but ＡｂＣ isn't made small throughout.
  if (status || !std::all_of(text.begin() + 1, text.end(), IsCapital)) return status;
  std::transform(text.begin() + 1, text.end(), text.begin() + 1, [](char16_t c) { return c + kToSmall; });
  return lists_.latin.Find(text);
}

bool WordScores::AppendSpaceTo(const ScoredPath& path, ScoredPath* spaced) const {
  if (!AppendSpace(path.path, &spaced->path)) return false;
  spaced->run = path.run;
  spaced->run.latin_start = path.path.characters;
  return true;
}

// A word whose letters stand wider apart than its space is dearer, and one with a clear space cheaper.
void WordScores::WeighGaps(const ScoredPath& before, ScoredPath* scored) const {
  constexpr int kInWord = 80, kBetweenWords = 160;
  const auto gap_after = [&](int block) {
    return block + 1 < blocks_.size() ? blocks_.RelativeGap(block, block + 1) : 0;
  };
  Path& path = scored->path;
  const int start = before.run.latin_start;
  int inner = start == path.characters ? kInWord : 0;
  for (int i = start; i + 1 < path.characters; i++) inner = std::max(inner, gap_after(path.ends[i]));
  const int space = start ? gap_after(before.path.ends[start - 1]) : kBetweenWords;
  // With 20 as the widest gap inside, 100 in front and three letters, this is (20 - 100) * 3 / 16
  // = -15.
  AddCost((inner - space) * (path.characters - start) / 16, &path);
}

bool WordScores::EndWord(WordStatus status, const ScoredPath& before, ScoredPath* path, ScoredPath* spaced) const {
  path->run.latin_start = before.run.latin_start;
  if (status < kWholeWord) return false;
  // Copied before the gaps are weighed, so that each of the two paths gets that cost once.
  const bool has_room = AppendSpaceTo(*path, spaced);
  if (has_room) {
    const int length = path->path.characters - 1 - before.run.latin_start;
    AddCost(-length * model_.weights.latin_bonus / 4, &spaced->path);
    WeighGaps(before, spaced);
    spaced->run.latin_state = WordRun::kComplete;
  }
  WeighGaps(before, path);
  path->run.latin_state = status == kWholeWord ? WordRun::kComplete : WordRun::kMayGoOn;
  return has_room;
}

bool WordScores::AddLatin(const ScoredPath& before, ScoredPath* scored, ScoredPath* spaced) const {
  Path& path = scored->path;
  const std::u16string text = TextOf(path);
  const PathWeights& weights = model_.weights;
  const int start = before.run.latin_start, old = before.path.characters, count = path.characters;
  scored->run.latin_start = start;
  scored->run.latin_state = WordRun::kOpen;
  if (start >= old) {
    // Either a run starting further on, which is left alone, or the first character of a new one.
    // A single letter may stand as a word.
    if (start > old) return false;
    if (!IsLatin(text[count - 1])) {
      if (count > 1 && IsLatin(text[count - 2])) WeighGaps(before, scored);
      return false;
    }
    const bool has_room = AppendSpaceTo(*scored, spaced);
    if (has_room) {
      WeighGaps(before, spaced);
      spaced->run.latin_state = WordRun::kComplete;
    }
    WeighGaps(before, scored);
    scored->run.latin_state = WordRun::kMayGoOn;
    return has_room;
  }

  const std::u16string word = text.substr(start);
  const bool all = IsLatinText(word);
  const WordStatus status = FindLatin(word);
  if (status || !all) {
    // Takes back what the newest pair costs above the limit.
    AddCost(std::min(weights.pair_limit - PairCost(text, count - 2), 0), &path);
    if (all) {
      AddCost(-weights.latin_bonus, &path);
      return EndWord(status, before, scored, spaced);
    }
    for (int i = start; status >= kWholeWord && word.size() > 2 && i + 1 < count; i++) {
      const int cost = PairCost(text, i), limit = weights.pair_limit;
      // A pair priced up to the limit ends at the lower of cost - pair_minimum and pair_limit -
      // pair_discount. With a limit of 300, a discount of 50 and a minimum of 20, a cost of 200
      // becomes 180 and one of 290 becomes 250.
      const bool is_dear = cost - weights.pair_minimum > limit - weights.pair_discount;
      AddCost(is_dear ? std::max(limit - cost, 0) - weights.pair_discount : -weights.pair_minimum, &path);
    }
    if (status == kWholeWord) scored->run.latin_start = count;
    // Both whole-word statuses become kComplete, the highest state.
    scored->run.latin_state = static_cast<WordRun::LatinState>(std::min<int>(status, WordRun::kComplete));
    return false;
  }

  // No word: what its beginning gained is taken back.
  const int bonus = before.run.latin_state == WordRun::kMayGoOn ? weights.latin_bonus : weights.latin_bonus / 2;
  // Stops before the pair with the new character, which has gained nothing yet.
  for (int i = start; i + 1 < old; i++) {
    AddCost(std::max(PairCost(text, i) - weights.pair_limit, 0) + bonus, &path);
  }
  const bool has_room = AppendSpaceTo(*scored, spaced);
  if (has_room) {
    WeighGaps(before, spaced);
    spaced->run.latin_state = WordRun::kOpen;
  }
  WeighGaps(before, scored);
  // The new character broke the word, so it is tried as the beginning of the next.
  scored->run.latin_start = count - 1;
  return has_room;
}

}  // namespace line_engine
