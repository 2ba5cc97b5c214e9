#include "hwr/optimalpath/wordcase.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace kavrin::hwr {

namespace {

using Letter = WordCase::Letter;

using Form = WordCase::Form;

// Where a letter begins and ends, from the line upwards, in hundredths of a small x.
struct Extent {
  int top;
  int bottom;
};

Extent ExtentOf(WideChar c, bool is_capital) {
  constexpr std::u16string_view kTall = u"bdfhkl";
  constexpr std::u16string_view kHanging = u"gpqyj";
  if (is_capital) return {170, 0};
  if (kTall.find(c) != kTall.npos) return {180, 0};
  if (kHanging.find(c) != kHanging.npos) return {c == u'j' ? 140 : 100, -70};
  if (c == u't' || c == u'i') return {150, 0};
  return {c < 0x80 ? 100 : 150, 0};
}

bool IsCapital(const Letter& letter, size_t at, Form form) {
  if (letter.small == letter.capital) return false;
  switch (form) {
    case WordCase::kSmall:
      return false;
    case WordCase::kCapitalised:
      return at == 0;
    case WordCase::kCapitals:
      return true;
    default:
      return letter.capital_cost < letter.small_cost;
  }
}

// How far the letters' tops and ends miss a common line and height, best fitted: the mean square of the distances in
// small x.
double Misfit(std::span<const Letter> letters, Form form) {
  double n = 0, e = 0, y = 0, ee = 0, ey = 0, yy = 0;
  const auto add = [&](double extent, double row) {
    ++n;
    e += extent;
    y += row;
    ee += extent * extent;
    ey += extent * row;
    yy += row * row;
  };
  for (size_t i = 0; i < letters.size(); ++i) {
    const Letter& letter = letters[i];
    if (letter.small == letter.capital) continue;
    const Extent extent = ExtentOf(letter.small, IsCapital(letter, i, form));
    add(extent.top / 100.0, -double(letter.bound.top));
    add(extent.bottom / 100.0, -double(letter.bound.bottom));
  }
  const double spread = ee - e * e / n;
  if (n < 4 || spread <= 0) return 0;
  const double size = (ey - e * y / n) / spread;
  if (size <= 0) return 9;
  const double rest = (yy - y * y / n) - size * size * spread;
  return std::max(rest, 0.0) / n / (size * size);
}

}  // namespace

int32_t WordCase::CostOf(Form form, std::span<const Letter> letters, bool is_name) {
  // In units of a candidate's score.
  constexpr int32_t kSmallName = 500;
  constexpr std::array<int32_t, kForms> kCosts = {0, 0, 50, 800};
  // For each letter of some, when their places miss by a small x. Slanting lines miss by more.
  constexpr double kMisfit = 1000;
  constexpr double kMostMisfit = 0.5;
  constexpr size_t kMostLetters = 6;
  int32_t cost = kCosts[form] + (form == kSmall && is_name ? kSmallName : 0);
  for (size_t i = 0; i < letters.size(); ++i) {
    const Letter& letter = letters[i];
    cost += (IsCapital(letter, i, form) ? letter.capital_cost : letter.small_cost) -
            std::min(letter.small_cost, letter.capital_cost);
  }
  return cost + static_cast<int32_t>(kMisfit * std::min(Misfit(letters, form), kMostMisfit) *
                                     static_cast<double>(std::min(letters.size(), kMostLetters)));
}

bool WordCase::Write(Form form, std::span<const Letter> letters, WideString* word) {
  word->Clear();
  for (size_t i = 0; i < letters.size(); ++i) {
    if (!word->PushBack(IsCapital(letters[i], i, form) ? letters[i].capital : letters[i].small)) return false;
  }
  return true;
}

}  // namespace kavrin::hwr
