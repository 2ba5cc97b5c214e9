#include "common/joined.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <fstream>
#include <string_view>

namespace models {

namespace {

// The font's grid.
constexpr double kFontHeight = 9;
constexpr int kFontBaseline = 9;
// Real letters, in heights of a small one.
constexpr double kTall = 2;
constexpr double kGap = 0.35;
constexpr int kRoundings = 2;

// Which of a font letter's lines is written after the word; -1 for none.
int LateLine(char c) {
  switch (c) {
    case 'i':
    case 'j':
      return 0;
    case 't':
      return 2;
    case 'x':
      return 1;
    default:
      return -1;
  }
}

}  // namespace

bool JoinedPen::ReadFont(const std::string& path) {
  std::ifstream file(path);
  std::string line;
  rounds_corners_ = true;
  for (char c = ' '; std::getline(file, line); ++c) {
    if (c < 'a' || c > 'z' || line.size() < 12) continue;
    const auto x = [&](size_t i) { return line[i] - 'R'; };
    const double left = x(8);
    Letter letter = {{}, {}, (x(9) - left) / kFontHeight};
    std::vector<Line> lines(1);
    for (size_t i = 10; i + 1 < line.size(); i += 2) {
      if (line[i] == ' ') {
        lines.emplace_back();
      } else {
        lines.back().push_back({(x(i) - left) / kFontHeight, (kFontBaseline - x(i + 1)) / kFontHeight});
      }
    }
    for (int i = 0; i < static_cast<int>(lines.size()); ++i) {
      if (i == LateLine(c)) {
        letter.late.push_back(lines[i]);
      } else {
        letter.body.insert(letter.body.end(), lines[i].begin(), lines[i].end());
      }
    }
    letters_[c].push_back(std::move(letter));
  }
  return letters_.count('z') != 0;
}

void JoinedPen::AddLetters(const std::vector<InkSample>& samples) {
  constexpr std::u16string_view kTallLetters = u"bdfhklt", kHanging = u"gjpqy";
  for (const InkSample& sample : samples) {
    if (sample.text.size() != 1 || sample.text[0] < u'a' || sample.text[0] > u'z') continue;
    const char16_t c = sample.text[0];
    const auto height = [](const InkStroke& stroke) {
      const Box box = BoxOf({stroke});
      return box.bottom - box.top;
    };
    // The tallest stroke is the body.
    const auto body = std::max_element(sample.strokes.begin(), sample.strokes.end(),
                                       [&](const auto& a, const auto& b) { return height(a) < height(b); });
    if (body == sample.strokes.end() || height(*body) < 20) continue;
    const Box box = BoxOf({*body});
    const bool hanging = kHanging.find(c) != kHanging.npos, tall = kTallLetters.find(c) != kTallLetters.npos;
    const double scale = (hanging || tall ? kTall : 1) / (box.bottom - box.top);
    const double bottom = hanging ? 1 - kTall : 0;
    Letter letter = {{}, {}, (box.right - box.left) * scale + kGap};
    for (auto stroke = sample.strokes.begin(); stroke != sample.strokes.end(); ++stroke) {
      Line line;
      for (const auto& [x, y] : *stroke) line.push_back({(x - box.left) * scale, bottom + (box.bottom - y) * scale});
      if (stroke == body) {
        letter.body = std::move(line);
      } else {
        letter.late.push_back(std::move(line));
      }
    }
    letters_[static_cast<char>(c)].push_back(std::move(letter));
  }
}

bool JoinedPen::CanWrite(const std::string& text) const {
  return std::all_of(text.begin(), text.end(), [&](char c) { return letters_.count(c) != 0; });
}

JoinedWord JoinedPen::Write(const std::string& text, const Style& style) const {
  struct Vertex {
    double x;
    double y;
    int letter;
  };
  std::vector<std::vector<Vertex>> lines(1);
  double at = 0;
  unsigned random = style.number;
  for (int i = 0; i < static_cast<int>(text.size()); ++i) {
    const std::vector<Letter>& choice = letters_.at(text[i]);
    random = random * 1103515245 + 12345;
    const Letter& letter = choice[(random >> 16) % choice.size()];
    for (const Point& p : letter.body) lines[0].push_back({at + p.x, p.y, i});
    for (const Line& late : letter.late) {
      lines.emplace_back();
      for (const Point& p : late) lines.back().push_back({at + p.x, p.y, -1});
    }
    at += letter.width;
  }

  JoinedWord word;
  word.baseline = style.baseline;
  word.x_height = static_cast<int>(std::lround(style.x_height));
  word.letters.assign(text.size(), {0, 0});
  const auto add = [&](const Vertex& v) {
    const int index = static_cast<int>(word.points.size());
    word.points.push_back({static_cast<int>(std::lround(style.left + (v.x + v.y * style.lean) * style.x_height)),
                           static_cast<int>(std::lround(style.baseline - v.y * style.x_height))});
    if (v.letter < 0) return;
    JoinedWord::Range& range = word.letters[v.letter];
    if (!range.first) range.first = index;
    range.last = index;
  };
  word.points.push_back({0, -1});
  for (std::vector<Vertex>& line : lines) {
    for (int round = 0; rounds_corners_ && round < kRoundings && line.size() > 2; ++round) {
      std::vector<Vertex> cut = {line.front()};
      for (size_t i = 0; i + 1 < line.size(); ++i) {
        const Vertex &a = line[i], &b = line[i + 1];
        cut.push_back({a.x * 0.75 + b.x * 0.25, a.y * 0.75 + b.y * 0.25, a.letter});
        cut.push_back({a.x * 0.25 + b.x * 0.75, a.y * 0.25 + b.y * 0.75, b.letter});
      }
      cut.push_back(line.back());
      line = std::move(cut);
    }
    const double step = style.step / style.x_height;
    add(line.front());
    double left = step;  // until the next point
    for (size_t i = 0; i + 1 < line.size(); ++i) {
      const Vertex &a = line[i], &b = line[i + 1];
      const double length = std::hypot(b.x - a.x, b.y - a.y);
      double way = left;
      for (; way <= length; way += step) {
        const double part = way / length;
        add({a.x + (b.x - a.x) * part, a.y + (b.y - a.y) * part, part < 0.5 ? a.letter : b.letter});
      }
      left = way - length;
    }
    add(line.back());
    word.points.push_back({0, -1});
  }
  return word;
}

}  // namespace models
