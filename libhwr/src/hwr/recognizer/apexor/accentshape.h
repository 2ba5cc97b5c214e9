#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "hwr/common/accents.h"
#include "hwr/trace.h"

namespace kavrin::hwr {

// How unlike each accent some strokes are, in units of a candidate's score: 0 for its very shape.
using AccentCosts = std::array<int32_t, kAccents>;

// Of the strokes above a letter, taken together. The height is that of the letter with its marks.
AccentCosts JudgeAccent(std::span<const Range> strokes, int64_t height);
// Of a stroke below it.
AccentCosts JudgeTail(const Range& stroke, int64_t height);

}  // namespace kavrin::hwr
