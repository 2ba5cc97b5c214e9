/*
 * Builds words from letters measured in heights of a small one, with y upward from the base line.
 * The reading methods bring a font, samples, signs or accented letters to that measure and sort
 * the strokes into a joined body, strokes that stand apart and late marks. Write lays the chosen
 * letters side by side, then turns the lines into points at even steps on the page, with a lift
 * around each line. Accented letters borrow from the others, so they have to be added last; Write
 * throws for a character that CanWrite denies.
 */
#include "common/joined.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstdlib>
#include <fstream>
#include <string_view>

namespace models {

namespace {

// The grid of ink/.
constexpr double kGridHeight = 200;
constexpr double kGridBaseline = 500;

// The font's grid.
constexpr double kFontHeight = 9;
// In the font y grows downward, so 0 is the top of a small letter: (9 - 0) / 9 = 1.
constexpr int kFontBaseline = 9;
// Real letters, in heights of a small one.
constexpr double kTall = 2;
// Added to the width of samples, which end at their ink; the font's letters bring margins of their
// own.
constexpr double kGap = 0.35;
// Each round doubles the points of a line: 5 become 10, then 20.
constexpr int kRoundings = 2;
constexpr double kSwing = 0.05;  // how low a join hangs, above the base line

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
  // A line's place in the file tells its character, so skipped lines must still advance `c`.
  for (char c = ' '; std::getline(file, line); ++c) {
    if (c < 'a' || c > 'z' || line.size() < 12) continue;
    // Hershey's form writes a number as a character's distance from 'R': 'P' is -2, 'T' is 2.
    // Columns 8 and 9 are the margins, and pairs of x and y follow from 10 on.
    const auto x = [&](size_t i) { return line[i] - 'R'; };
    const double left = x(8);
    Letter letter = {{}, {}, {}, (x(9) - left) / kFontHeight};
    std::vector<Line> lines(1);
    for (size_t i = 10; i + 1 < line.size(); i += 2) {
      // A blank in the place of x lifts the pen.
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
        // Lines that aren't late run together into one, since the pen stays down through the body.
        letter.body.insert(letter.body.end(), lines[i].begin(), lines[i].end());
      }
    }
    letters_[c].push_back(std::move(letter));
  }
  // The last small letter: a font that can't be opened or ends too early adds none.
  return letters_.count('z') != 0;
}

void JoinedPen::AddLetters(const std::vector<InkSample>& samples) {
  constexpr std::u16string_view kTallLetters = u"bdfhklt", kHanging = u"gjpqy", kMarked = u"fijtx";
  for (const InkSample& sample : samples) {
    if (sample.text.size() != 1) continue;
    const char16_t c = sample.text[0];
    const bool capital = c >= u'A' && c <= u'Z';
    if (!capital && (c < u'a' || c > u'z')) continue;
    const auto height = [](const InkStroke& stroke) {
      const Box box = BoxOf({stroke});
      return box.bottom - box.top;
    };
    // The tallest stroke is the body. Dots, bars and the second stroke of x come later, others are drawn on with it.
    const bool has_marks = kMarked.find(c) != kMarked.npos;
    const auto body = std::max_element(sample.strokes.begin(), sample.strokes.end(),
                                       [&](const auto& a, const auto& b) { return height(a) < height(b); });
    // A body this flat gives no usable height to scale by. The test for the end must come first,
    // as a sample may have no strokes.
    if (body == sample.strokes.end() || height(*body) < 20) continue;
    // A dot would count as height and make the letter too small, so marked small letters are
    // measured by their body alone.
    const Box box = has_marks && !capital ? BoxOf({*body}) : BoxOf(sample.strokes);
    const bool hanging = kHanging.find(c) != kHanging.npos, tall = capital || kTallLetters.find(c) != kTallLetters.npos;
    const double scale = (hanging || tall ? kTall : 1) / (box.bottom - box.top);
    // A hanging letter reaches from -1 to 1, a tall one from 0 to 2. A g that is 300 high gets the
    // scale 2 / 300, and its top lands at -1 + 2 = 1.
    const double bottom = hanging ? 1 - kTall : 0;
    Letter letter = {{}, {}, {}, (box.right - box.left) * scale + kGap};
    for (auto stroke = sample.strokes.begin(); stroke != sample.strokes.end(); ++stroke) {
      Line line;
      for (const auto& [x, y] : *stroke) line.push_back({(x - box.left) * scale, bottom + (box.bottom - y) * scale});
      if (capital) {
        letter.apart.push_back(std::move(line));
      } else if (!has_marks || stroke == body) {
        letter.body.insert(letter.body.end(), line.begin(), line.end());
      } else {
        letter.late.push_back(std::move(line));
      }
    }
    letters_[static_cast<char>(c)].push_back(std::move(letter));
  }
}

void JoinedPen::AddSigns(const std::vector<InkSample>& samples) {
  for (const InkSample& sample : samples) {
    // The range test comes before isalpha, which takes no values beyond a byte.
    if (sample.text.size() != 1 || sample.text[0] > 0x7E || std::isalpha(sample.text[0])) continue;
    const Box box = BoxOf(sample.strokes);
    // Signs keep the size they were drawn in, unlike letters, so that a comma stays small.
    Letter letter = {{}, {}, {}, (box.right - box.left) / kGridHeight + kGap};
    for (const InkStroke& stroke : sample.strokes) {
      letter.apart.emplace_back();
      for (const auto& [x, y] : stroke) {
        letter.apart.back().push_back({(x - box.left) / kGridHeight, (kGridBaseline - y) / kGridHeight});
      }
    }
    letters_[static_cast<char>(sample.text[0])].push_back(std::move(letter));
  }
}

void JoinedPen::AddAccented(const std::vector<InkSample>& samples) {
  // The letters under the marks from 0xC0 on.
  constexpr std::string_view kBases = "AAAAAA.CEEEEIIII.NOOOOO.OUUUUY..aaaaaa.ceeeeiiii.nooooo.ouuuuy.y";
  constexpr int kFirst = 0xC0, kSlashedO = 0xD8;
  // Counts on through all accented letters of a base, so that they get different letters: the
  // first takes 0 to 2, the next 3 to 5, and round again.
  std::map<char, size_t> used;
  for (const InkSample& sample : samples) {
    if (sample.text.size() != 1 || sample.text[0] < kFirst || sample.text[0] > 0xFF || sample.strokes.empty()) continue;
    const int code = sample.text[0];
    const char base = kBases[code - kFirst];
    const bool capital = code < 0xDF;
    // The first stroke must belong to the letter itself. What ends above its top is a mark, as is
    // what begins on or below the base line, such as a cedilla.
    const int top = BoxOf({sample.strokes[0]}).top;
    std::vector<InkStroke> body, marks;
    for (const InkStroke& stroke : sample.strokes) {
      const Box box = BoxOf({stroke});
      // The mask makes both cases of the slashed O equal. Its slash crosses the letter, so it's
      // known by being the last stroke and not by its place.
      const bool slash =
          (code & 0xDF) == kSlashedO && &stroke != &sample.strokes[0] && &stroke == &sample.strokes.back();
      (base != '.' && (slash || box.bottom < top || box.top >= kGridBaseline) ? marks : body).push_back(stroke);
    }
    const Box box = BoxOf(body);
    // Capitals are drawn lower to leave room for a mark.
    const double lower = capital && base != '.' ? top - (kGridBaseline - kTall * kGridHeight) : 0;
    const auto line = [&](const InkStroke& stroke, double from, double to) {
      // Only marks above the letter are raised. For a capital whose top is at 160 instead of 100,
      // `lower` is 60, and a mark at 120 lands at (500 - 120 + 60) / 200 = 2.2, just over the
      // height of 2.
      const double up = BoxOf({stroke}).bottom < top ? lower : 0;
      Line result;
      for (const auto& [x, y] : stroke) {
        result.push_back({to + (x - from) / kGridHeight, (kGridBaseline - y + up) / kGridHeight});
      }
      return result;
    };
    std::vector<Letter>& letters = letters_[static_cast<char>(code)];
    if (base == '.') {
      Letter letter = {{}, {}, {}, (box.right - box.left) / kGridHeight + kGap};
      for (const InkStroke& stroke : body) {
        const Line own = line(stroke, box.left, 0);
        if (capital) {
          letter.apart.push_back(own);
        } else {
          letter.body.insert(letter.body.end(), own.begin(), own.end());
        }
      }
      letters.push_back(std::move(letter));
      continue;
    }
    const auto found = letters_.find(base);
    if (found == letters_.end() || marks.empty()) continue;
    // Each mark stands on a few of the pen's letters.
    constexpr int kLetters = 3;
    for (int i = 0; i < kLetters; ++i) {
      Letter letter = found->second[used[base]++ % found->second.size()];
      // The accent takes the place of the dot.
      if (base == 'i') letter.late.clear();
      // The width includes the gap on the right, which would push the mark off the middle.
      const double middle = (letter.width - kGap) / 2;
      for (const InkStroke& mark : marks) {
        (capital ? letter.apart : letter.late).push_back(line(mark, (box.left + box.right) / 2.0, middle));
      }
      letters.push_back(std::move(letter));
    }
  }
  // Looking up `letters_` made an entry even where no letter was added. Left in, CanWrite would
  // accept it and Write would divide by its size of zero.
  std::erase_if(letters_, [](const auto& entry) { return entry.second.empty(); });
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
  std::vector<std::vector<Vertex>> lines, late_lines, signs;
  std::vector<Vertex> body;
  double at = 0;
  unsigned random = style.number;
  for (int i = 0; i < static_cast<int>(text.size()); ++i) {
    const std::vector<Letter>& choice = letters_.at(text[i]);
    // The high bits are used because the low ones of such a generator repeat soon. The same number
    // gives the same word again.
    random = random * 1103515245 + 12345;
    const Letter& letter = choice[(random >> 16) % choice.size()];
    const bool over = style.over && text[i] == '\'';
    const double left = over ? at - letter.width / 2 : at;
    for (const Line& apart : letter.apart) {
      // Strokes before any body, as of a capital, come first; those after it wait until the dots
      // and bars are done.
      auto& own = (body.empty() ? lines : signs).emplace_back();
      for (const Point& p : apart) own.push_back({left + p.x, p.y, i});
    }
    if (over) continue;
    if (style.hangs && !body.empty() && !letter.body.empty()) {
      // A copy, because push_back may move the points of `body`.
      const Vertex a = body.back();
      const Point b = {at + letter.body[0].x, letter.body[0].y};
      // The join is a quadratic curve drawn toward `low` without reaching it: between two ends at
      // 0.5 its middle is at 0.25 + 0.5 * 0.05 = 0.275. Both ends stay out of the loop, as the
      // bodies have them.
      const Point low = {(a.x + b.x) / 2, std::min({a.y, b.y, kSwing})};
      for (double t = 0.125; t < 1; t += 0.125) {
        const double first = (1 - t) * (1 - t), middle = 2 * t * (1 - t), last = t * t;
        body.push_back({a.x * first + low.x * middle + b.x * last, a.y * first + low.y * middle + b.y * last,
                        t < 0.5 ? a.letter : i});
      }
    }
    for (const Point& p : letter.body) body.push_back({at + p.x, p.y, i});
    for (const Line& late : letter.late) {
      // The letter -1 keeps marks from stretching the range of their letter's body.
      late_lines.emplace_back();
      for (const Point& p : late) late_lines.back().push_back({at + p.x, p.y, -1});
    }
    at += letter.width + style.gap;
  }
  // An empty line must stay out, because the first point of each line is read below.
  if (!body.empty()) lines.push_back(std::move(body));
  lines.insert(lines.end(), late_lines.begin(), late_lines.end());
  lines.insert(lines.end(), signs.begin(), signs.end());

  JoinedWord word;
  word.baseline = style.baseline;
  word.x_height = static_cast<int>(std::lround(style.x_height));
  word.letters.assign(text.size(), {0, 0});
  const auto add = [&](const Vertex& v) {
    const int index = static_cast<int>(word.points.size());
    // The page's y grows downward. With the usual style the point (1, 2) lands at 190, 420; a lean
    // of 0.2 moves its x to 226.
    word.points.push_back({static_cast<int>(std::lround(style.left + (v.x + v.y * style.lean) * style.x_height)),
                           static_cast<int>(std::lround(style.baseline - v.y * style.x_height))});
    if (v.letter < 0) return;
    JoinedWord::Range& range = word.letters[v.letter];
    // Index 0 is the first lift, so 0 can mean that the letter has no point yet.
    if (!range.first) range.first = index;
    range.last = index;
  };
  word.points.push_back({0, -1});
  for (std::vector<Vertex>& line : lines) {
    for (int round = 0; rounds_corners_ && round < kRoundings && line.size() > 2; ++round) {
      // Cuts each corner at a quarter and three quarters of its sides and keeps the ends: (0,0)
      // (4,0) (4,4) becomes (0,0) (1,0) (3,0) (4,1) (4,3) (4,4).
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
      // What is left of a step carries over the corner. With steps of 5, a piece of 12 gets points
      // at 5 and 10, and the next piece its first at 3. It stays above 0, so a piece without
      // length is never divided by.
      left = way - length;
    }
    // The end is added whatever the step, so the last distance may be shorter.
    add(line.back());
    word.points.push_back({0, -1});
  }
  return word;
}

std::vector<InkStroke> StrokesOf(const JoinedWord& word) {
  std::vector<InkStroke> strokes;
  for (const InkPoint& point : word.points) {
    if (point.y == -1) {
      strokes.emplace_back();
    } else {
      strokes.back().push_back(point);
    }
  }
  // The last lift opened a stroke that gets no points.
  strokes.pop_back();
  return strokes;
}

}  // namespace models
