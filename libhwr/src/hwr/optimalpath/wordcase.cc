#include "hwr/optimalpath/wordcase.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "hwr/common/accents.h"

namespace kavrin::hwr {

namespace {

using Letter = WordCase::Letter;

using Form = WordCase::Form;

// Where people put a letter, from the line upwards, in hundredths of the height of small ones, and how far they differ.
struct Place {
  int16_t top, top_spread;
  int16_t bottom, bottom_spread;
  int16_t width, width_spread;
};

constexpr Place kPlaces[] = {
#include "hwr/optimalpath/letterplaces.inc"
};
// Beyond ASCII.
constexpr Place kOther = {150, 40, 0, 25, 100, 35};
constexpr Place kOtherCapital = {220, 40, 0, 25, 150, 45};
constexpr Place kDotless = {95, 18, 3, 13, 43, 39};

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

// What an accent adds to its letter.
constexpr int16_t kAbove = 40;
constexpr int16_t kAboveCapital = 25;
constexpr int16_t kBelow = 35;
constexpr int16_t kBelowSpread = 20;

Place PlaceOf(WideChar c, bool is_capital) {
  if (c > u' ' && c <= u'~') return kPlaces[c - u'!'];
  if (c == u'ı') return kDotless;
  // Letters with a stroke through them.
  constexpr std::u16string_view kBarred = u"ĐđŁłØøƠơƯư";
  if (const size_t at = kBarred.find(c); at != kBarred.npos) return PlaceOf(u"DdLlOoOoUu"[at], is_capital);
  const auto [letter, accent] = TakeAccent(c);
  if (accent == kAccents) return is_capital ? kOtherCapital : kOther;
  Place place = letter == u'i' && accent < kDotBelow ? kDotless : PlaceOf(letter, is_capital);
  if (accent < kDotBelow) {
    // People make capitals smaller to have room above them.
    place.top += is_capital ? kAboveCapital : kAbove;
  } else {
    place.bottom -= kBelow;
    place.bottom_spread = kBelowSpread;
  }
  return place;
}

Place PlaceOf(const Letter& letter, bool is_capital) {
  return PlaceOf(is_capital ? letter.capital : letter.small, is_capital);
}

constexpr double kMostMisfit = 10;  // of one side of a letter

// A word's line and the height of its small letters, which fit the letters' tops and ends best.
class Line {
 public:
  // False for letters that tell neither.
  bool Fit(std::span<const Letter> letters, Form form) {
    double n = 0, e = 0, y = 0, ee = 0, ey = 0;
    const auto add = [&](int16_t extent, int16_t spread, int32_t row) {
      constexpr double kLeastSpread = 10;
      const double weight = 1 / (double(spread) * spread + kLeastSpread * kLeastSpread);
      n += weight;
      e += weight * extent;
      y -= weight * row;
      ee += weight * extent * extent;
      ey -= weight * extent * row;
    };
    for (size_t i = 0; i < letters.size(); ++i) {
      const Place place = PlaceOf(letters[i], IsCapital(letters[i], i, form));
      add(place.top, place.top_spread, letters[i].bound.top);
      add(place.bottom, place.bottom_spread, letters[i].bound.bottom);
    }
    const double spread = ee - e * e / n;
    if (spread <= 0) return false;
    unit_ = (ey - e * y / n) / spread;
    row_ = (y - unit_ * e) / n;
    return unit_ > 0;
  }

  // How improbable it is that a letter stands there and is so wide: 0 for the usual place, to kMostMisfit for each
  // side.
  double Misfit(const Place& place, const Rect& bound) const {
    constexpr double kWidth = 1;  // counts so much beside top and bottom
    return Miss(-bound.top - row_, place.top, place.top_spread) +
           Miss(-bound.bottom - row_, place.bottom, place.bottom_spread) +
           kWidth * Miss(static_cast<double>(bound.Width()), place.width, place.width_spread);
  }

 private:
  double Miss(double length, int16_t usual, int16_t spread) const {
    const double far = (length / unit_ - usual) / spread;
    return std::min(far * far / 2, kMostMisfit);
  }

  double unit_ = 0;  // a hundredth
  double row_ = 0;
};

double Misfit(std::span<const Letter> letters, Form form) {
  Line line;
  if (!line.Fit(letters, form)) return kMostMisfit * static_cast<double>(letters.size());
  double sum = 0;
  for (size_t i = 0; i < letters.size(); ++i) {
    sum += line.Misfit(PlaceOf(letters[i], IsCapital(letters[i], i, form)), letters[i].bound);
  }
  return sum;
}

}  // namespace

int32_t WordCase::CostOf(Form form, std::span<const Letter> letters, bool is_name) {
  // In units of a candidate's score.
  constexpr int32_t kSmallName = 210;
  constexpr int32_t kCapitalisedCost = 0;
  constexpr int32_t kCapitalsCost = 50;
  constexpr int32_t kMixedCost = 1020;
  const std::array<int32_t, kForms> kCosts = {0, kCapitalisedCost, kCapitalsCost, kMixedCost};
  constexpr double kMisfit = 36.77;
  int32_t cost = kCosts[form] + (form == kSmall && is_name ? kSmallName : 0);
  for (size_t i = 0; i < letters.size(); ++i) {
    const Letter& letter = letters[i];
    cost += (IsCapital(letter, i, form) ? letter.capital_cost : letter.small_cost) -
            std::min(letter.small_cost, letter.capital_cost);
  }
  return cost + static_cast<int32_t>(kMisfit * Misfit(letters, form));
}

bool WordCase::Write(Form form, std::span<const Letter> letters, WideString* word) {
  word->Clear();
  for (size_t i = 0; i < letters.size(); ++i) {
    if (!word->PushBack(IsCapital(letters[i], i, form) ? letters[i].capital : letters[i].small)) return false;
  }
  return true;
}

}  // namespace kavrin::hwr
