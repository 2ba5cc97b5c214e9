#pragma once

#include <array>

#include "line_engine/auxiliary/frames.h"

namespace line_engine {

// The states of a character from its first stroke to its last.
struct Chain {
  static constexpr int kMax = 228;

  // False when a radical is missing or there are too many states.
  bool Add(const StrokeModels& models, const StrokeModels::Radical& radical);
  bool Add(const StrokeModels& models, const StrokeModels::Variant& variant);

  int size = 0;
  std::array<StrokeModels::State, kMax> states;
};

// What it costs to pass through the chain with the frames: each frame is observed in one state, no state is left out.
// kUnscored when there are too few frames. `path` takes the state of each frame, for at most kMaxPath states.
inline constexpr int kMaxPath = 128;
int64_t Match(const Frames& frames, const Chain& chain, uint8_t* path = nullptr);

// How many states a character of these frames has by its directions.
int EstimateStates(const Frames& frames);

// The score of a class is that of its best variant.
uint32_t ScoreClass(const StrokeModels& models, const Frames& frames, uint32_t code);

}  // namespace line_engine
