/*
 * Decides whether an ink would be read as its letter, by comparing the nearest template of that
 * letter with the nearest one of a competing letter. The constructor learns how many dots each
 * letter usually has; Run uses that and the plan's groups of alike letters to leave out rivals,
 * and Rate averages Run over many samples. The plan is kept by reference and must outlive the
 * object.
 */
#include "apexor/learn/competition.h"

#include <algorithm>
#include <numeric>

#include "common/parallel.h"

namespace models {

namespace {

// Of those scripts with capitals that are learnt.
char16_t ToSmall(char16_t c) {
  // In these three ranges a small letter stands 32 after its capital. Capitals outside them, such
  // as U+0401, stay as they are.
  const bool is_capital = (c >= u'A' && c <= u'Z') || (c >= u'Α' && c <= u'Ω') || (c >= u'А' && c <= u'Я');
  return is_capital ? static_cast<char16_t>(c + 32) : c;
}

}  // namespace

Competition::Competition(const std::vector<Sample>& samples, const LearningPlan& plan) : plan_(plan) {
  std::map<char16_t, std::vector<size_t>> dots;
  for (const Sample& sample : samples) dots[sample.letter].push_back(sample.ink.dots.size());
  for (auto& [letter, counts] : dots) {
    // The median, so a few samples with stray or forgotten dots don't count; of an even number it
    // is the upper one, 1 for 0, 0, 1, 1.
    const auto middle = counts.begin() + static_cast<std::ptrdiff_t>(counts.size() / 2);
    std::nth_element(counts.begin(), middle, counts.end());
    dots_[letter] = *middle;
  }
}

Outcome Competition::Run(const TemplatePool& pool, char16_t letter, uint32_t type, const MatchedInk& ink) const {
  Outcome outcome;
  const std::vector<uint32_t>& list = pool.Find(type, ink.packed.strokes);
  std::vector<uint32_t> distances;
  pool.Measure(ink.packed, list, &distances);
  for (size_t i = 0; i < list.size(); ++i) {
    const uint32_t distance = distances[i];
    const char16_t other = pool.templates()[list[i]].letter;
    if (other == letter) {
      // Must come before right_distance changes, as the old nearest may become the second: 50, 30,
      // 40 gives a second of none, then 50, then 40.
      outcome.second_distance = std::min(outcome.second_distance, std::max(distance, outcome.right_distance));
      if (distance >= outcome.right_distance) continue;
      outcome.right_distance = distance;
      outcome.right = list[i];
    } else if (distance < outcome.wrong_distance && !(type == TemplatePool::kAllTypes && AreAlike(letter, other)) &&
               !DoDotsTell(letter, other, ink)) {
      outcome.wrong_distance = distance;
      outcome.wrong = list[i];
    }
  }
  return outcome;
}

double Competition::Rate(const std::vector<Sample>& samples, const TemplatePool& pool, bool all_types) const {
  // Bytes rather than bool, since std::vector<bool> packs its elements and parallel writes to
  // neighbours would clash.
  std::vector<uint8_t> read(samples.size());
  Parallel(samples.size(), [&](size_t i) {
    const Sample& sample = samples[i];
    read[i] = Run(pool, sample.letter, all_types ? TemplatePool::kAllTypes : sample.type, sample.ink).is_read();
  });
  return std::accumulate(read.begin(), read.end(), 0.0) / static_cast<double>(std::max<size_t>(samples.size(), 1));
}

bool Competition::AreAlike(char16_t a, char16_t b) const {
  if (ToSmall(a) == ToSmall(b)) return true;
  for (size_t begin = 0; begin < plan_.alike.size();) {
    // The last group has no space after it, so its end is cut to the length of the text.
    const size_t end = std::min(plan_.alike.find(u' ', begin), plan_.alike.size());
    const std::u16string_view group = plan_.alike.substr(begin, end - begin);
    if (group.find(a) != group.npos && group.find(b) != group.npos) return true;
    begin = end + 1;
  }
  return false;
}

bool Competition::DoDotsTell(char16_t letter, char16_t other, const MatchedInk& ink) const {
  // Both letters must have been among the constructor's samples, or at() throws.
  const size_t usual = dots_.at(letter);
  return dots_.at(other) != usual && ink.dots.size() == usual;
}

}  // namespace models
