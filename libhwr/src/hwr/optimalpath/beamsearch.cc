#include "hwr/optimalpath/beamsearch.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace kavrin::hwr {

namespace {

constexpr int32_t kBestScore = 5000;  // of a candidate

// A letter weighs more with each further stroke: else few wide letters would win over many narrow ones. In percent of
// the first stroke.
constexpr int32_t kFurtherPart = 80;
// What each letter costs, whatever it is. Below 0, since even a well-written one costs some hundreds.
constexpr int32_t kLetter = -95;

// A small stroke may be no letter, but a slip of the pen. Its side is in units, of which StandardInk gives a character
// 60.
constexpr int32_t kSlipSide = 42;
constexpr int32_t kSlip = 1750;
constexpr int32_t kSlipUnit = 8;
constexpr int32_t kSlipStop = 1000;  // more, for what is surely a full stop: that in "a.m." is none
constexpr int32_t kSureStop = 4700;  // the matcher's score of one

constexpr int32_t kSpace = 80;
// What it costs to take a gap for a space that is half as wide as the usual border, or for none if it's twice as wide.
constexpr int32_t kOddGap = 660;

// What a letter costs in the case that the matcher doesn't offer, beside the other one.
constexpr int32_t kOtherCase = 340;
constexpr int32_t kOtherShape = 600;  // where that case has a shape of its own
constexpr std::u16string_view kSameShapes = u"cijklopsuvwxyz";
// Forms that cost so much more than the best one have letters that the request leaves out.
constexpr int32_t kFarForm = 2000;

// People's letters differ from the matcher's by all sorts of distances, so that twice as far is as much worse wherever
// it begins. Below kNear it hardly matters.
constexpr double kScale = 650;
constexpr int32_t kNear = 200;
double CostOf(int32_t score) {
  return kScale * std::log1p(static_cast<double>(std::max(kBestScore - score, 0)) / kNear);
}
// Letters that cost so much more than the best one of their cell are never read.
constexpr int32_t kFarLetter = 1700;

// The matcher offers ten characters for each cell. Any other letter costs so much more than the last and the first one.
constexpr int32_t kMissing = 40;
constexpr int32_t kMissingLeast = 950;
constexpr int32_t kWellWritten = 700;  // a cell whose first character costs no more is read as it stands

// What a known word may cost less than its letters. Few have more.
constexpr int32_t kMostRefund = 1200;

// Readings that cost so much more than the best one that has come equally far aren't followed.
constexpr int32_t kFarReading = 1300;

constexpr auto kCheaper = [](const auto& a, const auto& b) { return a.rank < b.rank; };

}  // namespace

Result BeamSearch::Run(MutableArray<Recognizer::Candidates>* words) {
  const uint32_t parts = matrix_.dimension();
  if (parts == 0) return kInvalidArgument;
  if (!kept_.Resize(parts + size_t{1}) || !least_.Resize(parts + size_t{1}) ||
      !steps_.Resize((parts + size_t{1}) * kWidth) || !ListOptions() || !Search({0, parts}, true)) {
    return KAVRIN_FAIL(kOutOfMemory);
  }
  if (kept_[parts] == 0) {
    // Nothing else was followed beside a cheap sign that can't stand there, such as "+" without a digit behind it.
    follows_all_ = true;
    if (!Search({0, parts}, true)) return KAVRIN_FAIL(kOutOfMemory);
  }
  if (kept_[parts] == 0) {
    if (!words->Resize(words->size() + 1)) return KAVRIN_FAIL(kOutOfMemory);
    return first_option_[1] == 0 ? kInvalidArgument : kSuccess;
  }
  // The words of the best reading, from the last one back.
  MutableArray<Word> cuts;
  for (const Step* step = &steps(parts)[0];; step = &steps_[step->parent]) {
    if (cuts.empty() || step->word != cuts.back().first) {
      if (!cuts.PushBack({step->word, step->end})) return KAVRIN_FAIL(kOutOfMemory);
    }
    if (step->parent == kNone) break;
  }
  is_one_word_ = cuts.size() == 1;
  std::reverse(cuts.begin(), cuts.end());
  for (const Word& word : cuts) {
    if (!words->Resize(words->size() + 1) || (!is_one_word_ && !Search(word, false)) ||
        !AppendWord(word, &words->back())) {
      return KAVRIN_FAIL(kOutOfMemory);
    }
  }
  return kSuccess;
}

bool BeamSearch::ListOptions() {
  const uint32_t parts = matrix_.dimension();
  if (!first_option_.Resize(parts + size_t{1}) || !ListAlphabet()) return false;
  for (uint32_t first = 0; first < parts; ++first) {
    for (uint32_t last = first; last < parts; ++last) {
      if (!ListOptionsOf({first, last + 1})) return false;
    }
    first_option_[first + 1] = options_.size();
  }
  return true;
}

// Callers may have left out letters: those that no cell has aren't looked for.
bool BeamSearch::ListAlphabet() {
  for (uint32_t i = 0; i < matrix_.size(); ++i) {
    for (const auto& candidate : matrix_.data()[i].candidates) {
      const WideChar c = candidate.text.empty() ? u'\0' : candidate.text[0];
      const WideChar small = language_.ToSmall(c);
      if (small == language_.ToCapital(c)) continue;
      (c == small ? has_small_ : has_capitals_) = true;
      const bool is_new = small < 0x80 && alphabet_.view().find(small) == alphabet_.view().npos;
      if (is_new && !alphabet_.PushBack(small)) return false;
    }
  }
  return true;
}

bool BeamSearch::ListOptionsOf(const Word& cell) {
  const int32_t weight = 100 + kFurtherPart * static_cast<int32_t>(cell.end - cell.first - 1);
  const uint32_t begin = options_.size();
  const auto has = [&](WideChar letter) {
    return std::any_of(options_.begin() + begin, options_.end(), [=](const Option& o) { return o.letter == letter; });
  };
  for (const auto& candidate : matrix_.At(cell.first, cell.end - 1).candidates) {
    // Ranked last, or strokes that nothing matched.
    if (candidate.score > kBestScore) continue;
    const WideChar small = candidate.text.empty() ? u'\0' : language_.ToSmall(candidate.text[0]);
    const auto cost = static_cast<int32_t>(weight * CostOf(candidate.score) / 100) + kLetter;
    if (options_.size() > begin && cost > options_[begin].cost + kFarLetter) break;
    if (has(small)) continue;  // the best one comes first
    if (!options_.PushBack({cell.end, small, cost})) return false;
  }
  if (options_.size() == begin || alphabet_.view().find(options_[begin].letter) == alphabet_.view().npos) return true;
  if (options_[begin].cost < kWellWritten) return true;
  const int32_t cost = std::max(options_[begin].cost + kMissingLeast, options_.back().cost + kMissing);
  for (const WideChar letter : alphabet_) {
    if (!has(letter) && !options_.PushBack({cell.end, letter, cost})) return false;
  }
  return true;
}

bool BeamSearch::Search(const Word& parts, bool may_split) {
  std::fill(kept_.begin() + parts.first, kept_.begin() + parts.end + 1, 0);
  std::fill(least_.begin() + parts.first, least_.begin() + parts.end + 1, INT64_MAX - kFarReading);
  if (!Follow(kNone, parts.first, parts, may_split)) return false;
  for (uint32_t end = parts.first + 1; end <= parts.end; ++end) {
    const std::span<Step> found = steps(end);
    std::sort(found.begin(), found.end(), kCheaper);
    for (uint32_t i = 0; i < found.size() && end < parts.end; ++i) {
      if (!Follow(end * kWidth + i, end, parts, may_split)) return false;
    }
  }
  return true;
}

bool BeamSearch::Follow(uint32_t from, uint32_t first, const Word& parts, bool may_split) {
  Step joined{0, 0, from, TextTree::kEmpty, parts.first, first, 0, 0, u'\0', false};
  text_.Clear();
  if (from != kNone) {
    const Step& step = steps_[from];
    if (!texts_.Write(step.text, &text_)) return false;
    joined = step;
    joined.parent = from;
    joined.first = first;
  }
  const Rect& stroke = matrix_.At(first, first).bound;
  if (const auto side = static_cast<int32_t>(std::max(stroke.Width(), stroke.Height())); side < kSlipSide) {
    const auto& signs = matrix_.At(first, first).candidates;
    const bool is_stop = !signs.empty() && signs[0].text.view() == u"." && signs[0].score >= kSureStop;
    const int32_t cost = kSlip + kSlipUnit * side + (is_stop ? kSlipStop : 0);
    if (!Add(joined, {first + 1, u'\0', cost}, first + 1 == parts.end)) return false;
  }
  bool may_end = may_split && space_width_ > 0 && from != kNone && !text_.empty() && text_.back() != u' ';
  Step spaced = joined;  // with a space behind it, once one is likely
  int64_t gap = 0;       // how odd that before the cells with this end is
  uint32_t gap_end = first;
  for (uint32_t i = first_option_[first]; i < first_option_[first + 1] && options_[i].end <= parts.end; ++i) {
    const Option& option = options_[i];
    const bool is_last = option.end == parts.end;
    if (!may_end && !is_last && IsTooDear(joined.total + option.cost, option.end)) continue;
    if (may_end && gap_end != option.end) {
      gap_end = option.end;
      gap = OddityOfGap(steps_[from], {first, option.end});
    }
    const int64_t odd = may_end ? gap : 0;
    Step step = joined;
    step.total += std::max<int64_t>(odd, 0);
    if (!Add(step, option, is_last)) return false;
    if (!may_end || 4 * odd < -3 * kOddGap) continue;
    if (spaced.text == joined.text) {
      const int32_t cost = WordCost(joined, false);
      if (cost == kUnknown) return false;
      may_end = cost != Language::kRefused;
      if (!may_end) continue;
      spaced.total += cost + kSpace;
      spaced.text = texts_.Extend(joined.text, u" ");
      spaced.word = first;
      if (spaced.text == TextTree::kNone) return false;
    }
    step = spaced;
    step.total += std::max<int64_t>(-odd, 0) + language_.SpaceCost(text_.back(), option.letter);
    const uint32_t size = text_.size();
    const bool added = text_.PushBack(u' ') && Add(step, option, is_last);
    text_.Resize(size);
    if (!added) return false;
  }
  return true;
}

int64_t BeamSearch::OddityOfGap(const Step& before, const Word& letter) const {
  const int64_t gap = std::max(int64_t{matrix_.At(letter.first, letter.end - 1).bound.left} -
                                   matrix_.At(before.first, before.end - 1).bound.right,
                               int64_t{0});
  return 3 * kOddGap * (gap - space_width_) / (gap + space_width_);
}

bool BeamSearch::Add(Step step, const Option& option, bool is_last) {
  step.total += option.cost;
  if (IsTooDear(step.total - (is_last ? kMostRefund : 0), option.end)) return true;
  step.end = option.end;
  step.is_skipped = option.letter == u'\0';
  step.weight += 100 + kFurtherPart * static_cast<int32_t>(step.end - step.first - 1);
  const uint32_t size = text_.size();
  if (!step.is_skipped) {
    step.last = option.letter;
    step.text = texts_.Extend(step.text, {&option.letter, 1});
    if (step.text == TextTree::kNone || !text_.PushBack(option.letter)) return false;
  }
  const int32_t letter = step.is_skipped ? 0 : LetterCost(step.text);
  const bool is_read = letter != kUnknown && letter != Language::kRefused;
  if (is_read) step.total += letter;
  const int32_t word = is_read && is_last ? WordCost(step, true) : 0;
  text_.Resize(size);
  if (letter == kUnknown || word == kUnknown) return false;
  if (!is_read || word == Language::kRefused) return true;
  step.rank = step.total + word;
  Keep(step);
  return true;
}

bool BeamSearch::IsTooDear(int64_t total, uint32_t end) {
  if (!follows_all_ && total > least_[end] + kFarReading) return true;
  return kept_[end] == kWidth && total >= steps(end).front().rank;
}

void BeamSearch::Keep(const Step& step) {
  least_[step.end] = std::min(least_[step.end], step.rank);
  std::span<Step> others = steps(step.end);
  const auto same = std::find_if(others.begin(), others.end(), [&](const Step& s) {
    return follows_all_ ? s.last == step.last : s.text == step.text;
  });
  if (same != others.end()) {
    if (same->rank <= step.rank) return;
    *same = step;
    std::make_heap(others.begin(), others.end(), kCheaper);
    return;
  }
  if (others.size() == kWidth) {
    if (others.front().rank <= step.rank) return;
    std::pop_heap(others.begin(), others.end(), kCheaper);
  } else {
    ++kept_[step.end];
    others = steps(step.end);
  }
  others.back() = step;
  std::push_heap(others.begin(), others.end(), kCheaper);
}

int32_t BeamSearch::LetterCost(uint32_t text) {
  if (text >= costs_.size() && !costs_.Resize(text + size_t{1})) return kUnknown;
  int32_t& cost = costs_[text].letter;
  if (cost == kUnknown) cost = language_.LetterCost(text_.view().substr(text_.view().rfind(u' ') + 1));
  return cost;
}

int32_t BeamSearch::WordCost(const Step& step, bool is_last) {
  const size_t space = text_.view().rfind(u' ');
  const std::u16string_view word = text_.view().substr(space + 1);
  if (word.empty()) return 0;
  if (is_last && is_one_word_ && space == text_.view().npos) return language_.WordCost(word, true);
  if (step.text >= costs_.size() && !costs_.Resize(step.text + size_t{1})) return kUnknown;
  int32_t& cost = costs_[step.text].word;
  if (cost == kUnknown) cost = language_.WordCost(word, false);
  return cost;
}

bool BeamSearch::AppendWord(const Word& word, Recognizer::Candidates* out) {
  const std::span<const Step> readings = steps(word.end);
  if (!out->Reserve(readings.size() + WordCase::kForms)) return false;
  WideString small;
  for (const Step& last : readings) {
    if (last.word != word.first || last.text == TextTree::kEmpty) continue;
    if (!ListLetters(last, word, &small)) return false;
    const std::span<const WordCase::Letter> letters = {letters_.begin(), letters_.size()};
    const bool is_name = language_.IsName(small.view());
    std::array<std::pair<int32_t, WordCase::Form>, WordCase::kForms> forms;
    for (int i = 0; i < WordCase::kForms; ++i) {
      const auto form = static_cast<WordCase::Form>(i);
      forms[i] = {WordCase::CostOf(form, letters, is_name), form};
    }
    std::sort(forms.begin(), forms.end());
    // Of the best reading the other forms are worth offering too.
    const size_t count = out->empty() ? forms.size() : 1;
    for (size_t i = 0; i < count && forms[i].first < forms[0].first + kFarForm; ++i) {
      Recognizer::Candidate candidate;
      if (!WordCase::Write(forms[i].second, letters, &candidate.text)) return false;
      const auto is_same = [&](const Recognizer::Candidate& other) { return other.text == candidate.text; };
      if (std::any_of(out->begin(), out->end(), is_same)) continue;
      candidate.score = ClampToInt32(kBestScore - (last.rank + forms[i].first) * 100 / readings[0].weight);
      candidate.stroke_count = static_cast<int32_t>(word.end - word.first);
      out->PushBack(std::move(candidate));
    }
  }
  std::stable_sort(out->begin(), out->end(), [](const auto& a, const auto& b) { return a.score > b.score; });
  return true;
}

// Fills letters_ with those of a word.
bool BeamSearch::ListLetters(const Step& last, const Word& word, WideString* small) {
  letters_.Clear();
  if (!texts_.Write(last.text, small)) return false;
  uint32_t at = small->size();
  for (const Step* step = &last;; step = &steps_[step->parent]) {
    if (!step->is_skipped) {
      const auto& block = matrix_.At(step->first, step->end - 1);
      const WideChar c = (*small)[--at];
      WordCase::Letter letter{c, language_.ToCapital(c), kBestScore, kBestScore, block.bound};
      for (const auto& candidate : block.candidates) {
        if (candidate.text.empty()) continue;
        if (candidate.text[0] == letter.small)
          letter.small_cost = std::min(letter.small_cost, static_cast<int32_t>(CostOf(candidate.score)));
        if (candidate.text[0] == letter.capital)
          letter.capital_cost = std::min(letter.capital_cost, static_cast<int32_t>(CostOf(candidate.score)));
      }
      const int32_t other = std::min(letter.small_cost, letter.capital_cost) +
                            (kSameShapes.find(letter.small) != kSameShapes.npos ? kOtherCase : kOtherShape);
      if (has_small_) letter.small_cost = std::min(letter.small_cost, other);
      if (has_capitals_) letter.capital_cost = std::min(letter.capital_cost, other);
      if (!letters_.PushBack(letter)) return false;
    }
    if (step->parent == kNone || step->first == word.first) break;
  }
  std::reverse(letters_.begin(), letters_.end());
  return true;
}

}  // namespace kavrin::hwr
