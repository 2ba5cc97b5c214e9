// Chooses the first templates: greedily, each next one being the letter that brings most of the others nearer. First
// what people do, then what others might do: lift the pen elsewhere, join strokes.

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "common/parallel.h"
#include "common/stroke_variants.h"
#include "umber/learn/template_learning.h"

namespace models {

namespace {

constexpr int kOddest = 6;
constexpr float kLeastGain = 0.1F;  // of a template, in letters
constexpr float kLeastOddGain = 0.02F;
constexpr float kFar = 700;        // a stroke: a template farther away is of no use
constexpr float kOwnShare = 0.3F;  // what it counts to be like others of the same writer
constexpr size_t kPeople = 3;      // whose mean a template is, if so many write like that

struct Manner {
  int writer;
  float weight;
  bool is_odd;
  StrokeShape shape;
};

std::vector<Manner> MannersOf(const FirstPlan& plan, const std::vector<const WrittenLetter*>& letters) {
  std::vector<Manner> manners;
  for (const WrittenLetter* letter : letters) {
    manners.push_back({letter->writer, 1, false, letter->shape});
    if (plan.most_odd == 0) continue;
    // Those that differ only in order and direction come out the same.
    std::set<std::vector<float>> known;
    for (const StrokeVariant& variant : MakeVariants(letter->strokes)) {
      Manner manner{letter->writer, 1, variant.oddity > 0, {}};
      if (variant.oddity > kOddest || !plan.prepare(letter->letter, variant.strokes, &manner.shape)) continue;
      const auto begin = manner.shape.points.begin();
      if (!known.insert({begin, begin + manner.shape.size()}).second || variant.oddity == 0) continue;
      manner.weight = 0.3F * std::pow(0.7F, static_cast<float>(variant.oddity));
      manners.push_back(std::move(manner));
    }
  }
  return manners;
}

struct Gain {
  size_t manner;
  float gain;
};

// What each manner would bring the others as a template.
std::vector<std::vector<Gain>> GainsOf(const std::vector<Manner>& manners) {
  std::vector<std::vector<Gain>> gains(manners.size());
  for (size_t i = 0; i < manners.size(); ++i) {
    for (size_t k = 0; k < manners.size(); ++k) {
      const auto& [writer, weight, is_odd, shape] = manners[k];
      if (shape.strokes != manners[i].shape.strokes) continue;
      const float near = 1 - Distance(manners[i].shape, shape) / (kFar * static_cast<float>(shape.strokes));
      if (near > 0) gains[i].push_back({k, weight * near * (writer == manners[i].writer ? kOwnShare : 1)});
    }
  }
  return gains;
}

std::vector<size_t> Choose(const FirstPlan& plan, const std::vector<Manner>& manners) {
  const std::vector<std::vector<Gain>> gains = GainsOf(manners);
  std::vector<float> served(manners.size());
  std::vector<size_t> chosen;
  for (const bool with_odd : {false, true}) {
    const size_t most = chosen.size() + (with_odd ? plan.most_odd : plan.most);
    std::vector<float> bounds(manners.size(), HUGE_VALF);  // gains never grow
    while (chosen.size() < most) {
      float best = with_odd ? kLeastOddGain : kLeastGain;
      size_t next = manners.size();
      for (size_t i = 0; i < manners.size(); ++i) {
        if (bounds[i] <= best) continue;
        bounds[i] = 0;
        for (const auto& [k, gain] : gains[i]) {
          if (with_odd || !manners[k].is_odd) bounds[i] += std::max(0.0F, gain - served[k]);
        }
        if (bounds[i] <= best) continue;
        best = bounds[i];
        next = i;
      }
      if (next == manners.size()) break;
      chosen.push_back(next);
      for (const auto& [k, gain] : gains[next]) served[k] = std::max(served[k], gain);
    }
  }
  return chosen;
}

// The mean of a manner and the nearest one of each of the people who write most like that. False for one that would be
// a single person's ink.
bool TakeMean(const FirstPlan& plan, const std::vector<Manner>& manners, size_t chosen, StrokeShape* mean) {
  *mean = manners[chosen].shape;
  std::map<int, std::pair<float, const StrokeShape*>> nearest;  // by writer
  for (const Manner& manner : manners) {
    if (manner.writer == manners[chosen].writer || manner.shape.strokes != mean->strokes) continue;
    const float distance = Distance(*mean, manner.shape);
    if (!plan.is_mended && distance > kFar * static_cast<float>(mean->strokes)) continue;
    auto& best = nearest.try_emplace(manner.writer, HUGE_VALF, nullptr).first->second;
    if (distance < best.first) best = {distance, &manner.shape};
  }
  std::vector<std::pair<float, const StrokeShape*>> others;
  for (const auto& [writer, other] : nearest) others.push_back(other);
  std::sort(others.begin(), others.end());
  others.resize(std::min(others.size(), kPeople - 1));
  for (const auto& [distance, shape] : others) {
    for (int i = 0; i < mean->size(); ++i) mean->points[i] += shape->points[i];
  }
  for (int i = 0; i < mean->size(); ++i) mean->points[i] /= static_cast<float>(others.size() + 1);
  return !others.empty() || manners[chosen].writer >= kFirstDrawing;
}

}  // namespace

LearntTemplates ChooseFirst(const FirstPlan& plan, const std::vector<WrittenLetter>& letters) {
  std::map<char16_t, std::vector<const WrittenLetter*>> by_letter;
  for (const WrittenLetter& letter : letters) by_letter[letter.letter].push_back(&letter);
  const std::vector<std::pair<char16_t, std::vector<const WrittenLetter*>>> jobs(by_letter.begin(), by_letter.end());
  std::vector<std::vector<LearntTemplate>> chosen(jobs.size());
  Parallel(jobs.size(), [&](size_t job) {
    const std::vector<Manner> manners = MannersOf(plan, jobs[job].second);
    for (const size_t i : Choose(plan, manners)) {
      LearntTemplate learnt{jobs[job].first, {}};
      if (TakeMean(plan, manners, i, &learnt.shape)) chosen[job].push_back(learnt);
    }
  });
  LearntTemplates templates;
  for (const auto& list : chosen) {
    for (const LearntTemplate& learnt : list) templates[learnt.shape.strokes - 1].push_back(learnt);
  }
  return templates;
}

}  // namespace models
