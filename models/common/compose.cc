#include "common/compose.h"

#include <algorithm>
#include <cmath>
#include <random>

namespace models {

namespace {

// On the grid of the pattern, where small letters are 200 units high.
constexpr int kLeastGap = 40;
constexpr int kMostGap = 80;
constexpr int kBlank = 200;
constexpr int kLineDistance = 900;
constexpr int kMargin = 100;
constexpr int kLineWidth = 4000;
// From the grid to the pixels of a screen.
constexpr double kScale = 0.25;

// Above or below the letter before it.
bool IsThaiMark(char16_t c) { return c == 0xE31 || (c >= 0xE34 && c <= 0xE3A) || (c >= 0xE47 && c <= 0xE4E); }
bool IsThaiTone(char16_t c) { return c >= 0xE48 && c <= 0xE4C; }
// How far a mark's right edge stays behind that of its letter, and how much higher a tone stands above a vowel.
constexpr int kMarkInset = 25;
constexpr int kToneRise = 120;

// Stretches by a factor, then moves.
void Place(std::vector<InkStroke>* strokes, double factor, double dx, double dy) {
  for (InkStroke& stroke : *strokes) {
    for (auto& [x, y] : stroke) {
      x = static_cast<int>(std::lround(x * factor + dx));
      y = static_cast<int>(std::lround(y * factor + dy));
    }
  }
}

}  // namespace

Composer::Composer(const std::vector<InkSample>& letters, const std::vector<InkSample>& pattern) {
  std::map<char16_t, Box> places;
  for (const InkSample& sample : pattern) {
    if (sample.text.size() == 1) places.emplace(sample.text[0], BoxOf(sample.strokes));
  }
  for (const InkSample& sample : letters) {
    if (sample.text.size() != 1) continue;
    std::vector<InkStroke> strokes = sample.strokes;
    Box box = BoxOf(strokes);
    if (const auto place = places.find(sample.text[0]); place != places.end()) {
      const auto& [left, top, right, bottom] = place->second;
      const double factor = static_cast<double>(bottom - top) / std::max(1, box.bottom - box.top);
      Place(&strokes, factor, 0, top - box.top * factor);
      box = BoxOf(strokes);
    }
    Place(&strokes, 1, -box.left, 0);
    letters_[sample.text[0]].push_back({std::move(strokes), box.right - box.left});
  }
}

bool Composer::CanWrite(const std::u16string& text) const {
  return std::all_of(text.begin(), text.end(),
                     [&](char16_t c) { return c == u' ' || c == u'\n' || letters_.count(c) != 0; });
}

std::vector<InkStroke> Composer::Write(const std::u16string& text, unsigned number) const {
  std::minstd_rand random(number + 1);  // gives the same numbers everywhere
  const auto choose = [&](size_t count) { return (random() >> 8) % count; };
  // Hebrew goes to the left.
  const bool leftward = std::any_of(text.begin(), text.end(), [](char16_t c) { return c >= 0x5D0 && c <= 0x5EA; });
  const int start = leftward ? kLineWidth : kMargin;
  std::vector<InkStroke> strokes;
  int x = start;
  int y = kMargin;
  const auto advance = [&](int width) { x += leftward ? -width : width; };
  int right = x;  // edge of the last letter
  for (size_t i = 0; i < text.size(); ++i) {
    const char16_t c = text[i];
    if (c == u'\n') {
      x = start;
      y += kLineDistance;
    } else if (c == u' ') {
      advance(kBlank);
    } else if (const auto letter = letters_.find(c); letter != letters_.end()) {
      const Letter& sample = letter->second[choose(letter->second.size())];
      std::vector<InkStroke> placed = sample.strokes;
      if (IsThaiMark(c)) {
        const bool is_high =
            IsThaiTone(c) && i > 0 && IsThaiMark(text[i - 1]) && text[i - 1] != 0xE38 && text[i - 1] != 0xE39;
        Place(&placed, 1, right - kMarkInset - sample.width, is_high ? y - kToneRise : y);
        strokes.insert(strokes.end(), placed.begin(), placed.end());
        continue;
      }
      right = x + sample.width;
      Place(&placed, 1, leftward ? x - sample.width : x, y);
      strokes.insert(strokes.end(), placed.begin(), placed.end());
      advance(sample.width + kLeastGap + static_cast<int>(choose(kMostGap - kLeastGap + 1)));
    }
  }
  Place(&strokes, kScale, 0, 0);
  return strokes;
}

}  // namespace models
