#pragma once

#include <cmath>
#include <cstddef>
#include <cstdio>

// What the programs share that learn the small nets compiled into the library.
namespace models {

// Changes each number of a net by about `step`, less where the samples pull to and fro. `Net` has kCount of them, one
// after the other from begin().
template <typename Net>
class Walk {
 public:
  void Go(float step, Net* steps, Net* net) {
    constexpr float kPushKept = 0.9F;
    constexpr float kSquareKept = 0.999F;
    constexpr float kFade = 0.001F;
    pushes_known_ = 1 - (1 - pushes_known_) * kPushKept;
    squares_known_ = 1 - (1 - squares_known_) * kSquareKept;
    for (size_t i = 0; i < Net::kCount; ++i) {
      const float push = steps->begin()[i];
      float& mean = pushes_.begin()[i];
      float& square = squares_.begin()[i];
      mean += (1 - kPushKept) * (push - mean);
      square += (1 - kSquareKept) * (push * push - square);
      float& number = net->begin()[i];
      number -= step * (mean / pushes_known_ / (std::sqrt(square / squares_known_) + 1e-8F) + kFade * number);
    }
  }

 private:
  Net pushes_;
  Net squares_;
  float pushes_known_ = 0;
  float squares_known_ = 0;
};

// Writes one row of a finished net, as the library includes it.
template <typename Numbers>
void WriteRow(std::FILE* file, const Numbers& numbers) {
  const char* before = "{";
  for (const auto number : numbers) {
    std::fprintf(file, "%s%d", before, number);
    before = ",";
  }
  std::fputs("},\n", file);
}

}  // namespace models
