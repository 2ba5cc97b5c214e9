/*
 * Redraws a character with small distortions that depend only on a number. Slant, width and bows
 * are drawn once for the whole character, shifts and growth for each stroke. Points become shares
 * of the character's size, are distorted there and scaled back.
 */
#include "common/bend.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

namespace models {

namespace {

// The most that happens, as shares of the character's size.
constexpr double kSlant = 0.25;
constexpr double kWiden = 0.2;
constexpr double kBow = 0.08;
constexpr double kMove = 0.05;
constexpr double kGrow = 0.1;

constexpr int kMargin = 200;  // keeps coordinates positive

}  // namespace

std::vector<InkStroke> Bend(const std::vector<InkStroke>& strokes, unsigned number) {
  // Seeds 0 and 1 start this generator alike, so without the + 1 the numbers 0 and 1 would give
  // the same character.
  std::minstd_rand random(number + 1);  // gives the same numbers everywhere
  random.discard(2);                    // the first ones hardly differ
  const auto some = [&random](double most) { return most * (2.0 * (random() - random.min()) / random.max() - 1); };

  const Box box = BoxOf(strokes);
  // At least 1, because the points are divided by it and a lone dot's box has no extent.
  const double size = std::max({box.right - box.left, box.bottom - box.top, 1});
  const double slant = some(kSlant);
  const double width = 1 + some(kWiden);
  const double bow_x = some(kBow);
  const double bow_y = some(kBow);
  std::vector<InkStroke> bent;
  for (const InkStroke& stroke : strokes) {
    const Box own = BoxOf({stroke});
    const double middle_x = (own.left + own.right) / 2.0;
    const double middle_y = (own.top + own.bottom) / 2.0;
    const double move_x = some(kMove);
    const double move_y = some(kMove);
    const double growth = 1 + some(kGrow);
    InkStroke& out = bent.emplace_back();
    for (const auto& [x, y] : stroke) {
      const double u = (middle_x + (x - middle_x) * growth - box.left) / size + move_x;
      const double v = (middle_y + (y - middle_y) * growth - box.top) / size + move_y;
      // The slant fades downwards: at 0.2 and size 100, v = 0 moves 20 units right and v = 1
      // stays.
      const double bent_x = width * u + slant * (1 - v) + bow_x * std::sin(std::numbers::pi * v);
      const double bent_y = v + bow_y * std::sin(std::numbers::pi * u);
      out.push_back({kMargin + static_cast<int>(std::lround(bent_x * size)),
                     kMargin + static_cast<int>(std::lround(bent_y * size))});
    }
  }
  return bent;
}

}  // namespace models
