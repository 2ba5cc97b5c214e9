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
constexpr double kSmallKana = 0.6;  // of the full ones' size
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

// Odd ways to write a letter are for models, not for texts.
bool IsOdd(const InkSample& sample) { return sample.writer.starts_with('-'); }

// A kana and those written with the same strokes: by the distance of the codes, with a sound mark or small.
struct KanaForms {
  char16_t marked;  // with ゛
  char16_t ringed;  // with ゜
  char16_t small;
};
KanaForms FormsOf(char16_t c) {
  const char16_t katakana = c > u'ゟ' ? u'ア' - u'あ' : 0;
  const auto hiragana = static_cast<char16_t>(c - katakana);
  const auto is_among = [hiragana](std::u16string_view codes) { return codes.find(hiragana) != codes.npos; };
  const bool can_ring = is_among(u"はひふへほ");
  return {static_cast<char16_t>(can_ring || is_among(u"かきくけこさしすせそたちつてと") ? c + 1 : 0),
          static_cast<char16_t>(can_ring ? c + 2 : 0),
          static_cast<char16_t>(is_among(u"あいうえおつやゆよわ") ? c - 1 : 0)};
}

// The letter with a mark at its upper right.
std::vector<InkStroke> PutMark(std::vector<InkStroke> letter, std::vector<InkStroke> mark) {
  constexpr double kSize = 0.32;  // of the letter's
  const Box box = BoxOf(letter);
  const double size = std::max(box.right - box.left, box.bottom - box.top);
  const Box own = BoxOf(mark);
  const double factor = kSize * size / std::max({own.right - own.left, own.bottom - own.top, 1});
  Place(&mark, factor, (box.left + box.right) / 2.0 + 0.56 * size - factor * (own.left + own.right) / 2.0,
        (box.top + box.bottom) / 2.0 - 0.5 * size - factor * (own.top + own.bottom) / 2.0);
  letter.insert(letter.end(), mark.begin(), mark.end());
  return letter;
}

}  // namespace

Composer::Composer(const std::vector<InkSample>& letters, const std::vector<InkSample>& pattern) {
  std::map<char16_t, Box> places;
  for (const InkSample& sample : pattern) {
    if (sample.text.size() == 1 && !IsOdd(sample)) places.emplace(sample.text[0], BoxOf(sample.strokes));
  }
  for (const InkSample& sample : letters) {
    if (sample.text.size() != 1 || IsOdd(sample)) continue;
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
  AddKana();
}

void Composer::AddKana() {
  const auto add = [this](char16_t c, std::vector<InkStroke> strokes) {
    const Box box = BoxOf(strokes);
    letters_[c].push_back({std::move(strokes), box.right - box.left});
  };
  const auto add_marked = [&](char16_t c, const std::vector<InkStroke>& strokes, size_t number, char16_t mark) {
    const auto marks = letters_.find(mark);
    if (c == 0 || marks == letters_.end()) return;
    add(c, PutMark(strokes, marks->second[number % marks->second.size()].strokes));
  };
  for (char16_t c = u'あ'; c <= u'ワ'; ++c) {
    const auto letter = letters_.find(c);
    if (letter == letters_.end()) continue;
    const KanaForms forms = FormsOf(c);
    for (size_t i = 0; i < letter->second.size(); ++i) {
      std::vector<InkStroke> strokes = letter->second[i].strokes;
      add_marked(forms.marked, strokes, i + c, u'゛');
      add_marked(forms.ringed, strokes, i + c, u'゜');
      if (forms.small == 0) continue;
      const int bottom = BoxOf(strokes).bottom;
      Place(&strokes, kSmallKana, 0, (1 - kSmallKana) * bottom);
      add(forms.small, std::move(strokes));
    }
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
