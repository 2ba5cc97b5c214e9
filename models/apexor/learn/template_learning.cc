/*
 * Teaches templates by letting samples compete and nudging coordinates after each batch.
 * LearnTemplates shuffles the samples each round and hands them to Batch in pieces; Batch first
 * lets its samples compete in parallel against a pool that stands still, then sorts what they tell
 * into pushes by template and lets Move apply them. The two phases must not mix, since competing
 * reads the packed points that moving rewrites. Halfway, a thinned plan drops weak templates
 * through LeaveOutUseless, which builds a new pool, so indices of templates don't outlive it.
 */
#include "apexor/learn/template_learning.h"

#include <algorithm>
#include <cmath>

#include "apexor/hand_variants.h"
#include "apexor/learn/odd_manner.h"
#include "common/parallel.h"

namespace models {

namespace {

// The sample as the same or another hand would write it.
bool WriteAgain(const Sample& sample, double odd_share, const LearningPlan& plan, Chance* chance, MatchedInk* ink,
                bool* odd) {
  constexpr double kOtherHands = 0.7;
  InkPreparer preparer(plan.bits);
  std::vector<InkStroke> strokes = sample.strokes;
  *odd = chance->Share() < odd_share && WriteOddly(sample.strokes, plan.any_order(), chance, &strokes);
  // This is drawn on top of the odd manner, so a sample can be written both oddly and by another
  // hand.
  const bool other_hand = chance->Share() < kOtherHands;
  if (other_hand) strokes = WriteByOtherHand(strokes, chance->Number());
  // Untouched strokes need no preparing: the sample already carries its ink.
  if (!*odd && !other_hand) {
    *ink = sample.ink;
    return true;
  }
  // False means that there is no usable ink, and both callers then drop this writing.
  return Prepare(strokes, &preparer, ink);
}

struct Push {
  uint32_t ink;  // in the batch
  float share;   // towards it; negative: away
};

// Moves a template by what its pushes tell, each coordinate by about `step` units. Those that are pushed to and fro
// move less.
void Move(const std::vector<Push>& pushes, const std::vector<MatchedInk>& inks, float step, uint32_t i,
          TemplatePool* pool) {
  constexpr float kKept = 0.9F;
  constexpr float kSquaresKept = 0.99F;
  constexpr float kLeast = 0.05F;
  constexpr float kSide = 120;
  // Indexed like Places: x at `own`, y at kMostPoints + `own`.
  Places sums = {};
  for (const Push& push : pushes) {
    const SCRB::Outline& outline = inks[push.ink].packed.outline;
    const Places& places = pool->templates()[i].places;
    pool->Follow(i, inks[push.ink].packed, [&](uint32_t own, uint32_t point, float weight) {
      for (const uint32_t axis : {0U, kMostPoints}) {
        // The packed points hold rounded places, so the direction is taken from what was really
        // compared. A coordinate that already agrees gives 0 and isn't pushed.
        const float way = static_cast<float>(outline.v[axis + point]) - std::round(places[axis + own]);
        // The distance sums weighted absolute differences, so its slope depends on the side and
        // the weight, not on how far apart the points are.
        sums[axis + own] += push.share * weight * static_cast<float>((way > 0) - (way < 0));
      }
    });
  }
  LearntTemplate& moved = pool->at(i);
  ++moved.steps;
  // Both means start at 0 and would be too small at first. After one step the mean is 0.1 of the
  // sum and this is 0.1 too, so the quotient is the sum itself. `steps` is raised before, which
  // keeps the divisor above 0.
  const float pushes_known = 1 - std::pow(kKept, static_cast<float>(moved.steps));
  const float squares_known = 1 - std::pow(kSquaresKept, static_cast<float>(moved.steps));
  for (size_t at = 0; at < sums.size(); ++at) {
    moved.pushes[at] += (1 - kKept) * (sums[at] - moved.pushes[at]);
    moved.squares[at] += (1 - kSquaresKept) * (sums[at] * sums[at] - moved.squares[at]);
    const float push = moved.pushes[at] / pushes_known;
    // Dividing by the usual size makes the step alike for all coordinates: a first sum of 2 gives
    // 2 / 2.05, nearly a whole step. kLeast keeps coordinates that were never pushed from dividing
    // 0 by 0.
    const float usual = std::sqrt(moved.squares[at] / squares_known) + kLeast;
    moved.places[at] = std::clamp(moved.places[at] + step * push / usual, 0.0F, kSide);
  }
  // Competitions see only the packed points, so without this the move would have no effect on
  // distances.
  pool->Update(i);
}

// One step of learning, with a few of the samples.
class Batch {
 public:
  Batch(const Competition& competition, const LearningPlan& plan) : competition_(competition), plan_(plan) {}

  void Run(const std::vector<Sample>& samples, const uint32_t* chosen, size_t count, uint32_t number, float step,
           TemplatePool* pool) {
    // Inks of an earlier batch may linger here, but shares start at 0 and such entries are
    // skipped.
    inks_.resize(count);
    results_.assign(count, {});
    shares_.assign(count, 0);
    // Each sample gets its own seed, so the outcome doesn't depend on which thread runs it.
    Parallel(count, [&](size_t i) { Compete(samples[chosen[i]], i, number + static_cast<uint32_t>(i), *pool); });
    std::vector<std::vector<Push>> pushes(pool->templates().size());
    for (uint32_t i = 0; i < count; ++i) {
      constexpr float kLeastShare = 0.002F;
      // This also skips samples without a result, whose indices must not be used below.
      if (shares_[i] < kLeastShare) continue;
      // The nearer one of both moves more.
      const float right = static_cast<float>(results_[i].right_distance) + 1;
      const float wrong = static_cast<float>(results_[i].wrong_distance) + 1;
      // Distances of 300 to the right and 100 to the wrong one give pushes of 0.5 and -1.5.
      pushes[results_[i].right].push_back({i, shares_[i] * 2 * wrong / (right + wrong)});
      pushes[results_[i].wrong].push_back({i, -shares_[i] * 2 * right / (right + wrong)});
    }
    // Each call writes one template only, so they can run side by side.
    Parallel(pushes.size(), [&](size_t i) {
      if (!pushes[i].empty()) Move(pushes[i], inks_, step, static_cast<uint32_t>(i), pool);
    });
  }

 private:
  void Compete(const Sample& sample, size_t i, uint32_t number, const TemplatePool& pool) {
    constexpr double kOdd = 0.1;
    constexpr float kOddShare = 0.3F;
    constexpr double kAllTypes = 0.6;
    constexpr float kSteepness = 8;
    Chance chance(number);
    bool odd = false;
    const uint32_t type = chance.Share() < kAllTypes ? TemplatePool::kAllTypes : sample.type;
    if (!WriteAgain(sample, kOdd, plan_, &chance, &inks_[i], &odd)) return;
    const Outcome result = competition_.Run(pool, sample.letter, type, inks_[i]);
    // Without a rival on either side there is nothing to balance; the share stays 0.
    if (result.right == Outcome::kNone || result.wrong == Outcome::kNone) return;
    results_[i] = result;
    const float right = static_cast<float>(result.right_distance) + 1;
    const float wrong = static_cast<float>(result.wrong_distance) + 1;
    // The most is to be learnt where both are equally near.
    const float lost = 1 / (1 + std::exp(-kSteepness * (right - wrong) / (right + wrong)));
    // The product peaks at lost = 0.5, where the factor 4 makes it 1. With 150 against 100, lost
    // is about 0.83 and the share about 0.56.
    shares_[i] = 4 * lost * (1 - lost) * (odd ? kOddShare : 1);
  }

  const Competition& competition_;
  const LearningPlan& plan_;
  std::vector<MatchedInk> inks_;
  std::vector<Outcome> results_;
  std::vector<float> shares_;  // what there is to learn from each
};

// Leaves out every second one of the templates that save too few samples from being misread.
void LeaveOutUseless(const std::vector<Sample>& samples, const Competition& competition, const LearningPlan& plan,
                     TemplatePool* pool) {
  constexpr size_t kHands = 3;  // the sample, another hand, another manner
  constexpr float kOddWeight = 0.1F;
  constexpr float kLeast = 0.15F;
  constexpr float kHarm = 0.5F;
  constexpr double kRoom = 0.75;  // people who aren't here lie further away
  std::vector<Outcome> results(samples.size() * kHands);
  std::vector<uint8_t> is_odd(results.size());
  Parallel(results.size(), [&](size_t i) {
    const Sample& sample = samples[i / kHands];
    MatchedInk ink = sample.ink;
    Chance chance(static_cast<uint32_t>(i));
    bool odd = false;
    // The first of the three is the sample's own ink, the second never asks for an odd manner, the
    // third does.
    if (i % kHands > 0 && !WriteAgain(sample, i % kHands == 2 ? 1 : 0, plan, &chance, &ink, &odd)) return;
    is_odd[i] = odd;
    results[i] = competition.Run(*pool, sample.letter, sample.type, ink);
  });
  std::vector<float> worth(pool->templates().size());
  for (size_t i = 0; i < results.size(); ++i) {
    const Outcome& result = results[i];
    const float weight = is_odd[i] != 0 ? kOddWeight : 1;
    if (!result.is_read()) {
      if (result.wrong != Outcome::kNone) worth[result.wrong] -= kHarm * weight;
    } else if (result.second_distance >= kRoom * result.wrong_distance) {
      // Credit needs a second distance of at least three quarters of the wrong one: 300 or more
      // against 400.
      worth[result.right] += weight;
    }
  }
  TemplatePool kept(plan.any_order());
  for (uint32_t i = 0; i < worth.size(); ++i) {
    // Only templates at even places can go, however little they are worth. Those kept take their
    // means of pushes along.
    if (worth[i] >= kLeast || i % 2 != 0) kept.Add(std::move(pool->at(i)));
  }
  kept.Index();
  *pool = std::move(kept);
}

}  // namespace

void LearnTemplates(const std::vector<Sample>& samples, const LearningPlan& plan, const Competition& competition,
                    TemplatePool* pool) {
  constexpr size_t kBatch = 1000;
  constexpr float kFirstStep = 0.6F;  // units
  Batch batch(competition, plan);
  std::vector<uint32_t> order;
  // A sample stands here `times` times; 0 leaves it out of learning.
  for (uint32_t i = 0; i < samples.size(); ++i) order.insert(order.end(), samples[i].times, i);
  Chance chance(0);
  // Rounded up: 2500 entries make three batches, the last of 500.
  const size_t batches = (order.size() + kBatch - 1) / kBatch;
  for (uint32_t round = 0; round < plan.rounds; ++round) {
    if (plan.is_thinned && round == plan.rounds / 2) LeaveOutUseless(samples, competition, plan, pool);
    // Shuffles from the end, swapping each entry with one at or before it.
    for (size_t i = order.size(); i > 1; --i) std::swap(order[i - 1], order[chance.Number() % i]);
    for (size_t i = 0; i < batches; ++i) {
      // Falls evenly from 1 and stays above 0: with 10 rounds of 4 batches the last is 1 - 39/40,
      // a step of 0.015 units.
      const float left = 1 - static_cast<float>(round * batches + i) / static_cast<float>(plan.rounds * batches);
      batch.Run(samples, &order[i * kBatch], std::min(kBatch, order.size() - i * kBatch), chance.Number(),
                kFirstStep * left, pool);
    }
  }
}

}  // namespace models
