/*
 * Scores how well the frames of a character fit the models of a class. ScoreClass strings the
 * radicals of each variant, with the link states between them, into a chain; Match finds the
 * cheapest way to spread the frames over its states in order; EstimateStates counts states from
 * the ink alone, to compare the chain's length with. Lower costs are better, and kUnscored marks
 * what can't be matched.
 */
#include "line_engine/auxiliary/chain.h"

#include <algorithm>
#include <bitset>

#include "line_engine/base.h"

namespace line_engine {

bool Chain::Add(const StrokeModels& models, const StrokeModels::Radical& radical) {
  if (radical.states > kMax - size) return false;
  for (int i = 0; i < radical.states; i++) states[size++] = models.GetState(radical, i);
  return true;
}

// On failure the radicals added so far stay in the chain, so it must not be matched then.
bool Chain::Add(const StrokeModels& models, const StrokeModels::Variant& variant) {
  for (int i = 0; i < variant.radicals.size; i++) {
    if (i && models.HasLinkStates()) {
      if (size == kMax || !variant.links || !models.GetLinkState(variant.links[i - 1], &states[size])) return false;
      size++;
    }
    StrokeModels::Radical radical;
    if (!models.GetRadical(variant.radicals[i], &radical) || !Add(models, radical)) return false;
  }
  return size > 0;
}

int64_t Match(const Frames& frames, const Chain& chain, uint8_t* path) {
  const int count = frames.count, states = chain.size;
  if (!states || count <= states + 1 || (path && states > kMaxPath)) return kUnscored;
  // Costs of having come to the state before a frame.
  std::array<int64_t, Frames::kMax + 1> before{}, current{};
  // Where the state was entered rather than kept.
  std::array<std::bitset<Frames::kMax + 1>, kMaxPath> entered;
  // Row s is built from row s - 1 alone, so two rows are enough. With 10 frames and 3 states,
  // state 0 is worked out for frames 0 to 7 and state 2 for frames 2 to 9; cells outside these
  // ranges may hold old values and are not read.
  for (int s = 0; s < states; s++) {
    const StrokeModels::State& state = chain.states[s];
    const StrokeModels::State& previous = chain.states[std::max(s - 1, 0)];
    // Each later state needs a frame, too.
    for (int t = s; t <= count - states + s; t++) {
      constexpr int64_t kNever = INT64_MAX / 2;
      int64_t enter = s || t ? kNever : 0, stay = kNever;
      if (s) {
        const uint8_t observation = frames.Observation(t - 1);
        enter = before[t - 1] + previous.CostOf(observation) + previous.leave;
      }
      if (t > s) stay = current[t - 1] + state.CostOf(frames.Observation(t - 1)) + state.stay;
      current[t] = std::min(enter, stay);
      if (path) entered[s][t] = enter <= stay;
    }
    std::swap(before, current);
  }
  const StrokeModels::State& last = chain.states[states - 1];
  if (path) {
    // Walks back from the last frame: where state s was entered at t, frame t - 1 belongs to the
    // state before it.
    for (int t = count - 1, s = states - 1; t >= 0; t--) {
      path[t] = static_cast<uint8_t>(s);
      if (s && entered[s][t]) s--;
    }
  }
  return before[count - 1] + last.CostOf(frames.Observation(count - 1)) + last.leave;
}

int EstimateStates(const Frames& frames) {
  constexpr int kTurn = 28, kRaised = 56, kNear = 4;
  const auto is_near = [](int a, int b) { return std::abs(Angle(a, b, kTurn)) <= kNear; };
  // Starts at 1, even without frames, so that ScoreClass can divide by the result.
  int count = 1, low = 0, high = 0;
  for (int t = 0; t < frames.count; t++) {
    int direction = frames.Observation(t);
    // The pen's ways stand apart from the strokes.
    if (t && direction >= kTurn) direction += kRaised;
    if (t && is_near(direction, low) && is_near(direction, high)) {
      low = std::min(low, direction);
      high = std::max(high, direction);
    } else {
      count += t > 0;
      low = high = direction;
    }
  }
  return count;
}

uint32_t ScoreClass(const StrokeModels& models, const Frames& frames, uint32_t code) {
  std::array<StrokeModels::Variant, StrokeModels::kMaxVariants> variants;
  const int count = models.FindVariants(code, variants);
  const bool has_directions = (models.Header<uint32_t>(48) & StrokeModels::kDirection) != 0;
  // Half of this is added for a chain of 12 states against an estimate of 8; a chain shorter than
  // the estimate lowers the cost.
  const int64_t weight = int64_t{512} * models.Header<uint32_t>(64);
  const int estimate = EstimateStates(frames);
  int64_t best = kUnscored;
  for (int i = 0; i < count; i++) {
    Chain chain;
    if (!chain.Add(models, variants[i])) continue;
    int64_t cost = Match(frames, chain);
    // More or fewer states than the ink seems to have.
    if (has_directions) cost += weight * (chain.size - estimate) / estimate;
    best = std::min(best, cost);
  }
  if (best >= kUnscored || !frames.count) return kUnscored;
  // The cost per frame in 512ths: 2000 over 100 frames gives 10,240. The upper limit keeps a poor
  // match apart from kUnscored.
  return static_cast<uint32_t>(std::clamp<int64_t>(best * 512 / frames.count, 0, kUnscored - 1));
}

}  // namespace line_engine
