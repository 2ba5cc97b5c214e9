// The letters tell how high small ones are. Strokes are followed as they were written: where the pen goes back and
// comes down lower by nearly a letter, a run of strokes ends. Runs that lie at one height are one line, as when a word
// is added later. Dots, bars and accents begin no line; they join the nearest.
#include "hwr/arrangestroke/findlines.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <utility>

namespace kavrin::hwr {

namespace {

using Numbers = MutableArray<int32_t>;

// Shares of the height of small letters.
constexpr double kMark = 0.8;       // lower strokes may be dots, bars and accents
constexpr double kNewLine = 0.9;    // between the heights of two lines
constexpr double kOnward = 2.2;     // the same where the pen goes on, as to the hook of a "?"
constexpr double kOtherLine = 1;    // a mark is that much nearer to the line that was written before or after it
constexpr double kOneStroke = 0.5;  // how much less a single stroke tells about its line's height

// More runs are no text but a scribble.
constexpr uint32_t kMaxRuns = 500;

struct Stroke {
  int32_t number;
  double x;  // its centre
  double y;  // half of its points are higher
  Rect box;
};

struct Line {
  MutableArray<Stroke> strokes;
  double left = 0;
  double right = 0;

  bool Add(const Stroke& s) {
    left = strokes.empty() ? s.x : std::min(left, s.x);
    right = strokes.empty() ? s.x : std::max(right, s.x);
    return strokes.PushBack(s);
  }

  // How high it lies there: the mean of the nearest strokes, since lines slope and bend.
  double LevelAt(double x) const {
    constexpr uint32_t kNearest = 5;
    std::pair<double, double> nearest[kNearest];  // distance and height
    uint32_t count = 0;
    for (const Stroke& s : strokes) {
      const std::pair next(std::abs(s.x - x), s.y);
      if (count == kNearest && nearest[kNearest - 1] <= next) continue;
      uint32_t i = count < kNearest ? count++ : kNearest - 1;
      for (; i > 0 && next < nearest[i - 1]; --i) nearest[i] = nearest[i - 1];
      nearest[i] = next;
    }
    double sum = 0;
    for (uint32_t i = 0; i < count; ++i) sum += nearest[i].second;
    return sum / count;
  }
};
using Lines = MutableArray<Line>;

bool Median(MutableArray<double>& values, double& median) {
  if (values.empty()) return false;
  double* const middle = values.begin() + values.size() / 2;
  std::nth_element(values.begin(), middle, values.end());
  median = *middle;
  return true;
}

bool Measure(const ConstSegment& ranges, MutableArray<Stroke>& strokes) {
  MutableArray<double> heights;
  if (!ranges.complete() || !strokes.Reserve(ranges.size())) return false;
  for (const ConstRange& range : ranges) {
    Stroke s = {static_cast<int32_t>(strokes.size()), 0, 0, Trace::GetPointBound(range)};
    heights.Clear();
    if (!heights.Reserve(range.size())) return false;
    for (const Point& p : range) heights.PushBack(p.y);
    if (!Median(heights, s.y)) return false;
    s.x = (static_cast<double>(s.box.left) + s.box.right) / 2;
    strokes.PushBack(s);
  }
  return !strokes.empty();
}

// Appends how far each way of the pen up or down goes. Turns within `least` don't count.
bool AddWays(const ConstRange& stroke, double least, MutableArray<double>& ways) {
  double turn = stroke.begin()->y;
  double far = turn;
  for (const Point& p : stroke) {
    const double way = far - turn;
    if (way == 0 ? p.y != turn : (p.y - far) * way > 0) {
      far = p.y;
    } else if (std::abs(p.y - far) > least) {
      if (std::abs(way) > least && !ways.PushBack(std::abs(way))) return false;
      turn = far;
      far = p.y;
    }
  }
  return std::abs(far - turn) <= least || ways.PushBack(std::abs(far - turn));
}

// The height of small letters: the middle of the pen's ways up and down, without the hooks of printed letters.
bool GetLetterHeight(const ConstSegment& ranges, const MutableArray<Stroke>& strokes, double& height) {
  constexpr double kHook = 0.2;  // of the highest stroke
  int64_t highest = 1;
  int64_t widest = 1;
  for (const Stroke& s : strokes) {
    highest = std::max(highest, s.box.Height());
    widest = std::max(widest, s.box.Width());
  }
  MutableArray<double> ways;
  for (const ConstRange& range : ranges) {
    if (!AddWays(range, kHook * static_cast<double>(highest), ways)) return false;
  }
  // Dashes alone, as of "=", have no height that tells anything.
  height = static_cast<double>(widest);
  if (2 * std::accumulate(ways.begin(), ways.end(), 0.0) < height) return true;
  return Median(ways, height);
}

// The same for characters of many strokes, by the size of the larger half. Ink that isn't higher than one character has
// no height and no lines.
bool GetStackedHeight(const MutableArray<Stroke>& strokes, LineForm form, double& height) {
  const double share = form == kAlone ? 0.7 : 0.85;  // a letter that is a line of its own has few strokes
  constexpr double kCharacter = 2.2;                 // of the largest stroke
  MutableArray<double> sizes;
  if (!sizes.Reserve(strokes.size())) return false;
  Rect all = strokes[0].box;
  for (const Stroke& s : strokes) {
    sizes.PushBack(static_cast<double>(std::max(s.box.Width(), s.box.Height())));
    all = all.Union(s.box);
  }
  std::sort(sizes.begin(), sizes.end());
  const double* const half = sizes.begin() + sizes.size() / 2;
  height = share * std::accumulate(half, static_cast<const double*>(sizes.end()), 0.0) / (sizes.end() - half);
  return 2 * all.Width() > 3 * all.Height() || static_cast<double>(all.Height()) >= kCharacter * sizes.back();
}

// Whether a stroke stands beside what ends or has its middle at x, not above or below.
bool IsBeside(const Stroke& s, double x, bool leftward) { return leftward ? s.box.right <= x : s.box.left >= x; }

// How far lines fall for each unit to the right, found without knowing them: the pen goes on along a line, and back to
// the next one. False without memory.
bool GetSlope(const MutableArray<Stroke>& strokes, double height, bool leftward, double& slope) {
  constexpr double kLeastWidth = 10;  // of a piece, in letters
  constexpr double kLeast = 0.15;     // what slopes less needs no help, and short texts seem to
  MutableArray<double> steps;
  for (uint32_t i = 1; i < strokes.size(); ++i) {
    const Stroke& a = strokes[i - 1];
    const Stroke& b = strokes[i];
    if (IsBeside(b, a.x, leftward) && b.x != a.x && !steps.PushBack((b.y - a.y) / (b.x - a.x))) return false;
  }
  slope = 0;
  double usual = 0;
  if (!Median(steps, usual)) return true;
  // The pen may also go on to another column, or up to a word that was left out.
  const auto goes_on = [&](const Stroke& a, const Stroke& b) {
    return IsBeside(b, a.x, leftward) && std::abs(b.y - a.y - usual * (b.x - a.x)) < kNewLine * height;
  };
  double down = 0;
  double across = 0;
  for (uint32_t first = 0, end = 0; first < strokes.size(); first = end) {
    for (end = first + 1; end < strokes.size() && goes_on(strokes[end - 1], strokes[end]); ++end) {
    }
    // Two may be the end of a line and the start of the next one, written the other way.
    if (end - first < 3 || std::abs(strokes[end - 1].x - strokes[first].x) < kLeastWidth * height) continue;
    double x = 0;
    double y = 0;
    for (uint32_t i = first; i < end; ++i) {
      x += strokes[i].x / (end - first);
      y += strokes[i].y / (end - first);
    }
    for (uint32_t i = first; i < end; ++i) {
      down += (strokes[i].x - x) * (strokes[i].y - y);
      across += (strokes[i].x - x) * (strokes[i].x - x);
    }
  }
  if (std::abs(down) > kLeast * across) slope = down / across;
  return true;
}

// Whether all strokes stand above each other, as in a list of letters or digits.
bool IsColumn(const MutableArray<Stroke>& strokes) {
  constexpr double kWidest = 1.6;  // of the highest stroke
  Rect all = strokes[0].box;
  int64_t highest = 0;
  for (const Stroke& s : strokes) {
    all = all.Union(s.box);
    highest = std::max(highest, s.box.Height());
  }
  return static_cast<double>(all.Width()) < kWidest * static_cast<double>(highest);
}

bool FindRuns(const MutableArray<Stroke>& strokes, double height, bool leftward, Lines& runs) {
  const bool is_column = IsColumn(strokes);
  for (const Stroke& s : strokes) {
    if (!runs.empty()) {
      Line& run = runs.back();
      const bool onward = !is_column && (leftward ? s.x < run.strokes.back().x || s.x <= run.left
                                                  : s.x > run.strokes.back().x || s.x >= run.right);
      if (std::abs(s.y - run.LevelAt(s.x)) < (onward ? kOnward : kNewLine) * height) {
        if (!run.Add(s)) return false;
        continue;
      }
    }
    if (runs.size() == kMaxRuns || !runs.Resize(runs.size() + 1) || !runs.back().Add(s)) return false;
  }
  return true;
}

// How far apart two lines lie where they come closest, as a share of what parts lines.
double Distance(const Line& a, const Line& b, double height) {
  const double x = (std::max(a.left, b.left) + std::min(a.right, b.right)) / 2;
  const double least = std::min(a.strokes.size(), b.strokes.size());
  return std::abs(a.LevelAt(x) - b.LevelAt(x)) / (kNewLine * height * (1 + kOneStroke / least));
}

// Joins runs until no two lie at one height.
bool JoinRuns(double height, Lines& runs) {
  for (uint32_t i = 1; i < runs.size();) {
    uint32_t nearest = 0;
    double distance = 1;
    for (uint32_t k = 0; k < i; ++k) {
      const double d = Distance(runs[k], runs[i], height);
      if (d < distance) {
        distance = d;
        nearest = k;
      }
    }
    if (distance >= 1) {
      ++i;
      continue;
    }
    for (const Stroke& s : runs[i].strokes) {
      if (!runs[nearest].Add(s)) return false;
    }
    runs.Erase(&runs[i]);
  }
  return true;
}

// From top to bottom, as seen along the slope that they have in common.
void Sort(Lines& lines) {
  double up = 0;
  double across = 1;
  const auto mean = [](const Line& line, double Stroke::*value) {
    double sum = 0;
    for (const Stroke& s : line.strokes) sum += s.*value;
    return sum / line.strokes.size();
  };
  for (const Line& line : lines) {
    const double x = mean(line, &Stroke::x);
    const double y = mean(line, &Stroke::y);
    for (const Stroke& s : line.strokes) {
      up += (s.x - x) * (s.y - y);
      across += (s.x - x) * (s.x - x);
    }
  }
  const auto level = [&](const Line& line) { return mean(line, &Stroke::y) - up / across * mean(line, &Stroke::x); };
  std::sort(lines.begin(), lines.end(), [&](const Line& a, const Line& b) { return level(a) < level(b); });
}

// The line of a mark. `before` and `after` are those of the letters that were written before and after it, or -1.
int32_t FindLineOf(const Stroke& mark, const Lines& lines, int32_t before, int32_t after, double height) {
  int32_t nearest = 0;
  double distance = std::numeric_limits<double>::infinity();
  for (int32_t i = 0; i < static_cast<int32_t>(lines.size()); ++i) {
    // Most marks stand above their letter.
    double d = std::abs(mark.y + height / 2 - lines[i].LevelAt(mark.x));
    if (i != before && i != after) d += kOtherLine * height;
    if (d >= distance) continue;
    distance = d;
    nearest = i;
  }
  return nearest;
}

}  // namespace

bool FindLines(const Trace& ink, LineForm form, MutableArray<Numbers>& lines) {
  const ConstSegment ranges(ink, Trace::kAnyMark);
  MutableArray<Stroke> strokes;
  double height = 0;
  const bool is_stacked = form == kStacked || form == kAlone;
  if (!Measure(ranges, strokes) ||
      !(is_stacked ? GetStackedHeight(strokes, form, height) : GetLetterHeight(ranges, strokes, height))) {
    return false;
  }
  const bool leftward = form == kRightToLeft;
  MutableArray<Stroke> letters;
  if (!letters.Reserve(strokes.size())) return false;
  const auto find_letters = [&] {
    letters.Clear();
    for (const Stroke& s : strokes) {
      if (static_cast<double>(s.box.Height()) >= kMark * height) letters.PushBack(s);
    }
  };
  find_letters();
  // From here on lines are level.
  double slope = 0;
  if (!letters.empty() && !GetSlope(letters, height, leftward, slope)) return false;
  for (Stroke& s : strokes) s.y -= slope * s.x;
  find_letters();
  Lines found;
  if (!FindRuns(letters.empty() ? strokes : letters, height, leftward, found) || !JoinRuns(height, found)) return false;
  Sort(found);

  constexpr int32_t kNone = -1;
  Numbers line_of;
  MutableArray<Numbers> result;
  if (!line_of.Resize(strokes.size(), kNone) || !result.Resize(found.size())) return false;
  for (uint32_t i = 0; i < found.size(); ++i) {
    for (const Stroke& s : found[i].strokes) line_of[s.number] = static_cast<int32_t>(i);
  }
  int32_t before = kNone;
  uint32_t next = 0;  // the letter behind
  for (const Stroke& s : strokes) {
    int32_t line = line_of[s.number];
    if (line != kNone) {
      before = line;
    } else {
      next = std::max<uint32_t>(next, s.number + 1);
      while (next < strokes.size() && line_of[next] == kNone) ++next;
      line = FindLineOf(s, found, before, next < strokes.size() ? line_of[next] : kNone, height);
    }
    if (!result[line].PushBack(s.number)) return false;
  }
  lines.Swap(result);
  return true;
}

}  // namespace kavrin::hwr
