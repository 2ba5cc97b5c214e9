#pragma once

#include <random>
#include <vector>

#include "hwr/apexor/normalize_space.h"
#include "hwr/apexor/quantized_slope.h"

namespace SCRB {

// Resamples an ink and brings it to the common size, as every ink is before it's matched.
inline void Normalize(Context* context, Ink* ink) {
  (void)NormallizeSpace(context).Run(ink);
  (void)NormallizeTimeSpace(context).Run(ink);
  (void)QuantizedSlope(context).Run(ink);
}

// An alphabet of random shapes with 1 to `strokes` strokes, and a hand that writes them a little differently each time.
class TestLetters {
 public:
  TestLetters(Context* context, uint32_t letters, int strokes, uint32_t seed) : m_context(context), m_random(seed) {
    for (uint32_t i = 0; i < letters; ++i) {
      m_letters.emplace_back(Number(1, strokes));
      for (std::vector<tagPoint>& stroke : m_letters.back()) {
        stroke.resize(Number(2, 6));
        for (tagPoint& point : stroke) point = {Coordinate(100, 900), Coordinate(100, 900)};
      }
    }
  }

  Ink Write(uint32_t letter) {
    Ink ink;
    for (const std::vector<tagPoint>& points : m_letters[letter % m_letters.size()]) {
      Ink::Stroke stroke;
      for (tagPoint p : points)
        stroke.m_points.push_back({Coordinate(p.x - 50, p.x + 50), Coordinate(p.y - 50, p.y + 50)});
      ink.m_strokes.push_back(std::move(stroke));
    }
    Normalize(m_context, &ink);
    return ink;
  }

  int Number(int from, int to) { return std::uniform_int_distribution<int>(from, to)(m_random); }

 private:
  uint16_t Coordinate(int from, int to) { return static_cast<uint16_t>(Number(from, to)); }

  Context* m_context;
  std::mt19937 m_random;
  std::vector<std::vector<std::vector<tagPoint>>> m_letters;
};

}  // namespace SCRB
