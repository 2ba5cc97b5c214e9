// Chooses the first templates: greedily, each next one being the sample that brings most of the others nearer.

#include <algorithm>
#include <map>
#include <numeric>

#include "apexor/learn/odd_manner.h"
#include "apexor/learn/template_learning.h"
#include "common/parallel.h"

namespace models {

namespace {

// A template serves ink within this distance; the nearer, the better.
constexpr float kFar = 1000;
// The least that a template must bring, in samples.
constexpr float kLeastGain = 0.3F;
// What it counts to serve somebody's letter as others might write it.
constexpr float kOddWeight = 0.1F;
// A template is the mean of itself and of so many other people's samples.
constexpr size_t kLike = 3;

// How well each sample of a letter would serve the others as a template, from 0 to 1. Samples don't serve their own
// writer.
class Service {
 public:
  Service(const TemplatePool& pool, const std::vector<const Sample*>& samples)
      : count_(samples.size()), shares_(count_ * count_) {
    std::vector<uint32_t> distances;
    for (size_t served = 0; served < count_; ++served) {
      const SCRB::PackedInk& ink = samples[served]->ink.packed;
      const std::vector<uint32_t>& list = pool.Find(TemplatePool::kAllTypes, ink.strokes);
      pool.Measure(ink, list, &distances);
      for (size_t i = 0; i < list.size(); ++i) {
        if (samples[list[i]]->writer == samples[served]->writer) continue;
        shares_[list[i] * count_ + served] = std::max(0.0F, 1 - static_cast<float>(distances[i]) / kFar);
      }
    }
  }

  const float* of(size_t i) const { return &shares_[i * count_]; }

 private:
  size_t count_;
  std::vector<float> shares_;
};

// Takes templates until so many are taken or the next one would bring less.
void Take(const Service& service, const std::vector<float>& weights, uint32_t most, float least,
          std::vector<float>* served, std::vector<size_t>* taken) {
  const size_t count = weights.size();
  while (taken->size() < most) {
    float best = least;
    size_t next = count;
    for (size_t i = 0; i < count; ++i) {
      float gain = 0;
      for (size_t k = 0; k < count; ++k) gain += weights[k] * std::max(0.0F, service.of(i)[k] - (*served)[k]);
      if (gain > best) {
        best = gain;
        next = i;
      }
    }
    if (next == count) return;
    taken->push_back(next);
    for (size_t k = 0; k < count; ++k) (*served)[k] = std::max((*served)[k], service.of(next)[k]);
  }
}

LearntTemplate MeanOfLike(const TemplatePool& pool, const std::vector<const Sample*>& samples, const Service& service,
                          size_t i) {
  std::vector<size_t> like(samples.size());
  std::iota(like.begin(), like.end(), 0);
  std::partial_sort(like.begin(), like.begin() + static_cast<std::ptrdiff_t>(std::min(kLike, like.size())), like.end(),
                    [&](size_t a, size_t b) { return service.of(i)[a] > service.of(i)[b]; });
  LearntTemplate mean = pool.templates()[i];
  float count = 1;
  for (size_t k = 0; k < std::min(kLike, like.size()) && service.of(i)[like[k]] > 0; ++k, ++count) {
    const SCRB::PackedInk& other = samples[like[k]]->ink.packed;
    Places sums = {};
    std::array<float, kMostPoints> points = {};
    pool.Follow(static_cast<uint32_t>(i), other, [&](uint32_t own, uint32_t point, float) {
      sums[own] += other.outline.v[point];
      sums[kMostPoints + own] += other.outline.v[kMostPoints + point];
      ++points[own];
    });
    for (size_t at = 0; at < mean.places.size(); ++at) {
      if (points[at % kMostPoints] > 0) mean.places[at] += sums[at] / points[at % kMostPoints];
    }
  }
  for (float& place : mean.places) place /= count;
  return mean;
}

// The letter's first `written` samples are people's own, the others the same in odd manners.
std::vector<LearntTemplate> ChooseOfLetter(const std::vector<const Sample*>& samples, size_t written,
                                           const LearningPlan& plan) {
  TemplatePool pool(plan.any_order());
  for (const Sample* sample : samples) pool.Add(*sample);
  pool.Index();
  const Service service(pool, samples);
  std::vector<float> weights(samples.size(), kOddWeight);
  std::fill_n(weights.begin(), written, 1.0F);
  std::vector<float> served(samples.size());
  std::vector<size_t> taken;
  Take(service, weights, plan.most, kLeastGain, &served, &taken);
  // Then those for rare manners, whoever wrote like that.
  std::fill(weights.begin(), weights.end(), kOddWeight);
  Take(service, weights, static_cast<uint32_t>(taken.size()) + plan.most_odd, kOddWeight * kLeastGain, &served, &taken);
  std::vector<LearntTemplate> templates;
  for (const size_t i : taken) templates.push_back(MeanOfLike(pool, samples, service, i));
  return templates;
}

}  // namespace

TemplatePool ChooseTemplates(const std::vector<Sample>& samples, const LearningPlan& plan) {
  std::vector<Sample> odd(samples.size() * plan.variants);
  Parallel(samples.size(), [&](size_t i) {
    InkPreparer preparer(plan.bits);
    Chance chance(static_cast<uint32_t>(i));
    for (size_t k = i * plan.variants; k < (i + 1) * plan.variants; ++k) {
      std::vector<InkStroke> strokes;
      if (!WriteOddly(samples[i].strokes, plan.any_order(), &chance, &strokes)) continue;
      Sample variant;
      variant.letter = samples[i].letter;
      variant.type = samples[i].type;
      variant.writer = samples[i].writer;
      if (Prepare(strokes, &preparer, &variant.ink)) odd[k] = std::move(variant);
    }
  });
  std::map<char16_t, std::vector<const Sample*>> letters;
  for (const Sample& sample : samples) letters[sample.letter].push_back(&sample);
  std::map<char16_t, size_t> written;
  for (const auto& [letter, list] : letters) written[letter] = list.size();
  for (const Sample& sample : odd) {
    if (sample.letter != 0) letters[sample.letter].push_back(&sample);
  }
  const std::vector<std::pair<char16_t, std::vector<const Sample*>>> list(letters.begin(), letters.end());
  std::vector<std::vector<LearntTemplate>> chosen(list.size());
  Parallel(list.size(), [&](size_t i) { chosen[i] = ChooseOfLetter(list[i].second, written.at(list[i].first), plan); });
  TemplatePool pool(plan.any_order());
  for (auto& templates : chosen) {
    for (LearntTemplate& learnt : templates) pool.Add(std::move(learnt));
  }
  pool.Index();
  return pool;
}

}  // namespace models
