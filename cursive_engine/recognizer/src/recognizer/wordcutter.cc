// Each stroke is set upright and drawn into a profile of its line: how much ink each column has, and where strokes have
// their bodies, without the thin ends that reach over to the next word. What lies between bodies are gaps. The
// profile's peaks tell how many letters there are, and so how wide a letter is; a gap is rated against that.
#include "recognizer/wordcutter.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace recognizer {

namespace {

constexpr int kColumn = 4;       // units of x in a column of ink
constexpr int kWideColumn = 16;  // and of the line's heights
constexpr int kColumns = WordCutter::kMost / kColumn + 2;
// A column of the line is one byte: this bit tells that a body covers it, and the low six bits
// hold its density, at most 63.
constexpr uint8_t kBody = 0x80;
constexpr uint8_t kDensity = 0x3F;

// Of a stroke's own profile.
constexpr int kMostInk = 128;
// A single kTurn passes this, as 24 > 23, so a marked top makes its column solid at once.
constexpr int kSolid = 23;
constexpr int kThin = 11;
constexpr int kTurn = 24;       // what a letter's top adds
// In the line this becomes 12 / 4 = 3, just over the difference of 2 that CountPeaks asks for.
constexpr int kFaintMark = 12;  // what a flat stroke gets in its middle

constexpr size_t kMostStops = 100;  // full stops and commas of a line that gaps are compared with

constexpr int kLeastHeight = 20;
constexpr int kFewPeaks = 4;
constexpr int kReliablePeaks = 8;
constexpr size_t kRemembered = 4;
constexpr int kMostLetters = 18;  // that a doubtful gap may leave together; the search has to hold them all

// A former value of 0 means that nothing was measured yet.
int Mean(int before, int now) { return before > 0 ? (before + now) / 2 : now; }

}  // namespace

void WordCutter::Begin() {
  begun_ = true;
  words_.clear();
  strokes_ = lines_ = peaks_before_ = height_count_ = word_distance_ = 0;
  slant_x_ = slant_y_ = heights_ = 0;
  line_ = {};
  const int height = settings_.line_height;
  now_ = {height, height, height, 30, 0};
  before_ = {};
  mean_height_ = height;
  // Former measures are used only without a set sensitivity, and only when all four are there, so
  // that dividing by n gives their mean.
  if (settings_.sensitivity != 0 || history_.size() < kRemembered) return;
  Measures sum;
  for (const Measures& m : history_) {
    sum.line_height += m.line_height;
    sum.letter_width += m.letter_width;
    sum.pitch += m.pitch;
    sum.gap_ratio += m.gap_ratio;
    sum.slant += m.slant;
  }
  constexpr int n = kRemembered;
  now_ = before_ = {sum.line_height / n, sum.letter_width / n, sum.pitch / n, sum.gap_ratio / n, sum.slant / n};
  heights_ = mean_height_ = now_.line_height;
  height_count_ = 1;
  // The remembered slant counts as if ten line heights had been written with it. A height of 100
  // and a slant of 20 give sums of 1000 and 200, and so 20 again.
  slant_y_ = 10 * now_.line_height;
  slant_x_ = slant_y_ * now_.slant / 100;
}

// A line with strokes has to go through CutLine before this, since line_ is wiped here.
void WordCutter::NewLine() {
  if (lines_++ > 0) {
    peaks_before_ += line_.peaks;
    // Halving both sums leaves the slant as it is, but gives the new line's strokes more weight.
    slant_x_ /= 2;
    slant_y_ /= 2;
    before_.letter_width = now_.letter_width = Mean(before_.letter_width, now_.letter_width);
    before_.pitch = now_.pitch = Mean(before_.pitch, now_.pitch);
    before_.gap_ratio = now_.gap_ratio = Mean(before_.gap_ratio, now_.gap_ratio);
  }
  line_ = {};
  // Strokes are numbered through all lines, and words_ holds those of all lines. These two tell
  // CutLine where its own begin.
  line_.first_stroke = strokes_;
  line_.first_word = words_.size();
  line_.ink.resize(kColumns);
  line_.heights.resize(WordCutter::kMost / kWideColumn + 2);
  line_.left = line_.body_left = kMost;
}

// There has to be at least one point. The right and bottom edges lie one past the outermost
// points, so a single point has a width and height of 1.
WordCutter::Stroke WordCutter::Measure(std::span<const StrokePoint> points) {
  Stroke s = {kMost, 0, kMost, 0, 0, 0, 0, false};
  int64_t sum = 0;
  for (const StrokePoint& p : points) {
    s.left = std::min(s.left, p.x);
    s.right = std::max(s.right, p.x + 1);
    s.top = std::min(s.top, p.y);
    s.bottom = std::max(s.bottom, p.y + 1);
    sum += p.y;
  }
  s.middle = static_cast<int>(sum / static_cast<int64_t>(points.size()));
  // Dots and dashes would pull the mean height down.
  if (s.height() > now_.line_height / 4) {
    heights_ += s.height();
    mean_height_ = static_cast<int>(heights_ / ++height_count_);
  }
  return s;
}

// Downstrokes tell the slant best.
void WordCutter::MeasureSlant(std::span<const StrokePoint> points) {
  constexpr size_t kFewPoints = 9;
  constexpr int kLeastWay = 160, kLongWay = 500, kDownWeight = 8;
  const int step = std::max(3, now_.line_height / 16);
  int64_t sum_x = 0, sum_y = 0;
  StrokePoint from = points[0];
  for (const StrokePoint& p : points) {
    const int dx = p.x - from.x, dy = from.y - p.y;
    // Short moves are gathered until they make a step, so that a trembling hand does not count.
    if (std::abs(dx) + std::abs(dy) <= step) continue;
    from = p;
    if (std::abs(dx) > std::abs(dy)) continue;
    // Both directions add to sum_y. A move of 50 down and 10 to the left, times -8, adds 400 and
    // 80, which is a slant of 20 to the right.
    const int weight = dy > 0 ? 1 : -kDownWeight;
    sum_x += weight * dx;
    sum_y += weight * dy;
  }
  // A stroke with little upright way leaves the slant alone. What passes here also makes slant_y_
  // greater than 0 for the division.
  if (sum_y <= kLeastWay || points.size() <= kFewPoints) return;
  slant_x_ += sum_x;
  slant_y_ += sum_y;
  now_.slant = static_cast<int>(slant_x_ * 100 / slant_y_);
  if (slant_y_ < kLongWay) now_.slant /= 2;
}

// The x has to lie between 0 and kMost. A result of 0 means that no line is known there.
int WordCutter::LineAt(int x) const { return line_.heights[x / kWideColumn]; }

// Whether the stroke lies too far above or below the line where that passes. Going back to the left makes it likelier.
bool WordCutter::BeginsLine(std::span<const StrokePoint> points, const Stroke& s) const {
  constexpr size_t kManyPoints = 100;
  const int line = LineAt(s.left);
  // AddToLine carries the line six heights beyond a stroke, so one that starts farther right finds
  // nothing and begins a line.
  if (line == 0) return true;
  const int height = now_.line_height, width = now_.letter_width;
  // A hook under a letter, as that of c with cedilla, is often written late.
  const bool small = s.width() < height && s.height() < height;
  if (small && s.top > line && 2 * (s.top - line) < 3 * height && s.left > line_.left && s.right < line_.right)
    return false;
  // The room a stroke has above and below the line. A distance from the settings replaces all the
  // estimates that follow.
  int up = settings_.line_distance, down = up;
  if (up == 0) {
    const bool narrow = s.width() < now_.pitch, low = s.height() < height;
    // With a height of 30, a narrow and low stroke starts with 160 above and 106 below, a wide and
    // tall one with 90 and 60.
    up = narrow ? 4 * height : 3 * height;
    down = 2 * height;
    if (low) {
      up += up / 3;
      down += down / 3;
      if (narrow) down += down / 3;
    }
    int64_t way = 0;
    for (size_t i = 1; i < points.size(); ++i) {
      way += std::abs(points[i].x - points[i - 1].x) + std::abs(points[i].y - points[i - 1].y);
    }
    // A way much longer than the stroke's frame, or very many points, speaks for joined letters.
    // The wider these are, the sooner they count as a line above.
    if (points.size() >= kManyPoints || 3 * (s.width() + s.height()) < 2 * way) {
      if (s.width() > 3 * height) up -= up / 3;
      if (s.width() > 5 * height) up -= up / 3;
    } else if (s.width() < 2 * height && s.height() < 2 * height) {
      up += up / 3;
    }
    if (s.height() >= s.width()) down += std::clamp(3 * (line - s.top + height / 2), 0, height);
    // Positive when the stroke starts well to the left of the line's end, negative when it starts
    // beyond. A far return takes one height from the room above and two from that below, but 1.25
    // heights are left in any case.
    const int back = std::clamp((line_.body_right - s.left - 2 * width) / 2, -height, height);
    down -= back + std::clamp((line_.body_right - width - s.right) / 2, 0, height);
    up -= back;
    const int least = height + height / 4;
    up = std::max(up, least);
    down = std::max(down, least);
  }
  // Above the line, the point halfway between middle and bottom decides, so a tall stroke that
  // reaches down to the line stays in it.
  return (s.middle + s.bottom) / 2 < line - up || s.middle > line + down;
}

// The stroke's own profile, from its left end on. Upright ink counts for much, ink along the line for little, and tops
// of letters get something more. Sets the stroke's width and body as they are when it stands upright.
std::vector<uint8_t> WordCutter::Draw(std::span<const StrokePoint> points, Stroke* stroke) const {
  const int height = now_.line_height;
  // Where no line is known yet, the stroke's own middle stands in for it.
  const int line = Mean(LineAt(stroke->left), stroke->middle);
  std::vector<int> xs;
  for (const StrokePoint& p : points) {
    // As y grows downward, a slant to the right moves what is above the line to the left and what
    // is below to the right.
    xs.push_back(std::clamp(p.x + (p.y - line) * now_.slant / 100, 0, kMost - 1));
  }
  const auto [least, most] = std::minmax_element(xs.begin(), xs.end());
  // Whole columns are needed here, so that the stroke's columns fall exactly on those of the line
  // in AddToLine.
  stroke->left = *least / kColumn * kColumn;
  stroke->right = *most / kColumn * kColumn + kColumn;
  std::vector<uint8_t> ink(stroke->width() / kColumn);
  const auto column = [&](int x) -> uint8_t& { return ink[(x - stroke->left) / kColumn]; };

  const int step = std::clamp(height / (peaks() < kFewPeaks ? 16 : 8), 2, 100);
  const bool wide = stroke->width() > 2 * height;
  int top = -1;   // where the last letter's top was marked, until the ink near it shows by itself
  int solid = 0;  // where something was last found
  // When a column close to a marked top, but not the top's own, turns solid, the letter shows
  // without help. The extra ink is then taken back, or one letter could make two peaks.
  const auto add = [&](int x, int amount) {
    uint8_t& c = column(x);
    const int before = c;
    c = static_cast<uint8_t>(std::min(before + amount, kMostInk));
    if (before > kSolid || c <= kSolid) return;
    solid = x;
    if (top < 0 || std::abs(x - top) < kColumn || std::abs(x - top) > height / 4) return;
    column(top) = static_cast<uint8_t>(std::max(column(top) - kTurn, 1));
    top = -1;
  };
  bool down = true;
  int farthest = points[0].y;
  size_t from = 0;
  int way = 0, ratio = 1, amount = 0;
  for (size_t i = 0; i < points.size(); ++i) {
    const int y = points[i].y, x = xs[i];
    if (down ? y > farthest : y < farthest) {
      farthest = y;
    } else if (std::abs(y - farthest) > height / 8) {
      // A turn from up to down is a top. It is marked only if it lies clearly to the right of the
      // last top and of the last solid ink.
      if (!down && x > std::max(top, solid) + height / 4) {
        column(x) = static_cast<uint8_t>(std::min(column(x) + kTurn, kMostInk));
        top = solid = x;
      }
      down = !down;
      farthest = y;
    }
    if (i > 0) way += std::abs(x - xs[i - 1]) + std::abs(y - points[i - 1].y);
    const bool last = i + 1 == points.size();
    // The ends of a wide stroke reach over to its neighbours.
    const bool end = wide && (from == 0 || i + 4 >= points.size());
    // Points are gathered into pieces longer than a step. The last point closes its piece however
    // short that is, and such a rest takes over the ratio or amount of the piece before.
    if (!last && way <= (end ? 2 * step : step)) continue;
    const int dx = std::abs(x - xs[from]), dy = std::abs(y - points[from].y);
    // With a height of 36, a piece going 9 down near the line weighs 72 * 9 / 36 = 18. If upright,
    // it adds 4 * 18 = 72 to its column, well above kSolid. A flat piece adds 1 for each unit of
    // x, so 4 to a column, which stays below kThin.
    int weight = std::abs(y - line) <= height / 2 ? 72 * dy / height : 1;
    if (end) weight /= 4;
    weight = std::max(weight, 1);
    if (dx > 0) {
      if (!last) ratio = dy / dx + 1;
      amount = std::min(weight, ratio);
      const int direction = x > xs[from] ? 1 : -1;
      for (int k = xs[from]; k != x; k += direction) add(k, amount);
    } else {
      if (!last) amount = 4 * weight;
      add(x, amount);
    }
    from = i;
    way = 0;
  }

  const auto is_solid = [](uint8_t c) { return c > kThin; };
  const auto first = std::find_if(ink.begin(), ink.end(), is_solid);
  stroke->faint = first == ink.end();
  if (stroke->faint) {
    // A dot or a dash needs a body too, since FindGaps sees nothing else as the end of a gap. Its
    // middle column serves as one.
    const int middle = static_cast<int>(ink.size() / 2);
    ink[middle] = static_cast<uint8_t>(ink[middle] + kFaintMark);
    stroke->body_left = stroke->left + middle * kColumn;
    stroke->body_right = stroke->body_left + kColumn;
  } else {
    const auto end = std::find_if(ink.rbegin(), ink.rend(), is_solid).base();
    stroke->body_left = stroke->left + static_cast<int>(first - ink.begin()) * kColumn;
    stroke->body_right = stroke->left + static_cast<int>(end - ink.begin()) * kColumn;
  }
  return ink;
}

void WordCutter::AddToLine(std::vector<uint8_t> ink, const Stroke& s) {
  const int height = now_.line_height, line = LineAt(s.left);
  // Dots and commas below the line are no letters.
  const bool is_comma = s.faint && s.width() < now_.letter_width / 2 && line > 0 && s.top > line;
  if (is_comma) {
    // FindGaps needs these to see how the white around them is divided.
    if (line_.points.size() < kMostStops) line_.points.push_back(s);
  } else {
    // The mark is meant for empty ground. Over ink it is taken away again, so that a dot above a
    // letter does not add to that letter's peak.
    if (s.faint && line_.ink[s.body_left / kColumn] & kDensity) {
      uint8_t& mark = ink[(s.body_left - s.left) / kColumn];
      mark = static_cast<uint8_t>(std::max(mark - kFaintMark, 1));
    }
    for (int x = s.left; x < s.right; x += kColumn) {
      uint8_t& to = line_.ink[x / kColumn];
      const int density = std::min((to & kDensity) + ink[(x - s.left) / kColumn] / 4, int{kDensity});
      const bool body = to & kBody || (x >= s.body_left && x < s.body_right);
      to = static_cast<uint8_t>(density | (body ? kBody : 0));
    }
  }
  line_.left = std::min(line_.left, s.left);
  line_.right = std::max(line_.right, s.right);
  line_.body_left = std::min(line_.body_left, s.body_left);
  line_.body_right = std::max(line_.body_right, s.body_right);

  // Low strokes tell little about the line's height and are weighed down twice. With the line at
  // 100, a dot at 60 gives (300 + 60) / 4 = 90 and then (300 + 90) / 4 = 97.
  const int middle = s.height() < height / 2 && line > 0 ? (3 * line + s.middle) / 4 : s.middle;
  int y = s.middle;
  if (line > 0) {
    // Marks added far behind the line's end leave its height alone.
    if (s.right < line_.right - now_.letter_width) return;
    const bool small = s.height() < height || s.width() < now_.pitch;
    y = small ? (3 * line + middle) / 4 : (line + middle) / 2;
  }
  int* const heights = line_.heights.data();
  // This also fills unknown columns to the left, back to the last known height or the edge.
  for (int i = s.right / kWideColumn; i >= 0 && (i >= s.left / kWideColumn || heights[i] == 0); --i) heights[i] = y;
  const int end = std::min(s.right + 6 * height, kMost) / kWideColumn;
  for (int i = s.right / kWideColumn; i <= end; ++i) heights[i] = y;
}

// The first and the last gap are the line's two ends and are there even when 0 wide. The functions
// that rate and measure gaps leave them out.
void WordCutter::FindGaps() {
  line_.gaps.clear();
  // Thin ink in a gap counts in part, and less the more white there is among letters. A gap_ratio
  // of 30 keeps 60 percent, so a gap of 40 with 20 empty weighs 20 * 60 / 100 + 20 = 32.
  const int kept = 100 - std::clamp(gap_ratio() + 10, 10, 90);
  int start = line_.left, empty = 0;
  for (int x = line_.left; x <= line_.right; x += kColumn) {
    const uint8_t ink = line_.ink[x / kColumn];
    if (x < line_.right && !(ink & kBody)) {
      if (ink == 0) empty += kColumn;
      continue;
    }
    if (x > start || line_.gaps.empty() || x == line_.right) {
      const int weighted = (x - start - empty) * kept / 100 + empty;
      line_.gaps.push_back({start, x, empty, weighted, weighted});
      // What stands behind a point is a word only when the white behind that is wide enough.
      Gap& gap = line_.gaps.back();
      for (const Stroke& p : line_.points) {
        if (p.left < start || p.right > x) continue;
        // The wider side counts: a point from 10 to 14 in an empty gap from 0 to 40 leaves 26.
        gap.empty = std::min(gap.empty, std::max(p.left - start, x - p.right));
        gap.effective = std::min(gap.effective, gap.empty);
      }
    }
    start = x + kColumn;
    empty = 0;
  }
}

// Little ink between two gaps is a mark. It belongs to one of its neighbours, so the gap on that side counts for less.
void WordCutter::JoinMarks() {
  constexpr int kBeyondLine = 32'000;
  const int pitch = now_.pitch;
  std::vector<Gap>& gaps = line_.gaps;
  // The line's ends count as very wide, so a mark beside one is joined to its neighbour on the
  // other side.
  const auto white = [&](size_t i) { return i == 0 || i + 1 == gaps.size() ? kBeyondLine : gaps[i].empty; };
  size_t a = 0;
  for (size_t b = 1; b < gaps.size(); ++b) {
    // Narrow gaps are passed over, so that a mark in several pieces is judged as one.
    if (b + 1 < gaps.size() && gaps[b].weighted <= pitch / 2) continue;
    if (gaps[b].start - gaps[a].end < pitch / 2) {
      // The gap before is chosen unless it is more than about twice as wide as the one behind. At
      // a pitch of 20, whites of 30 and 20 give 15 <= 20, so the gap before counts as 15.
      const bool before = (white(a) < 2 * pitch || white(b) < 2 * pitch) && white(a) / 2 <= white(b);
      Gap& joined = gaps[before ? a : b];
      joined.effective = joined.empty / 2;
    }
    a = b;
  }
}

void WordCutter::CountPeaks() {
  // So many columns are passed over after each turn, lest rough edges count as peaks. A height of
  // 64 and a ratio of 50 give (4 + 4) / 4 = 2.
  const int unit = now_.line_height / 16, skipped = (unit + gap_ratio() * unit / 50) / kColumn;
  const int end = line_.body_right / kColumn;
  int count = 0, extreme = 0;
  bool rising = true, was_empty = false;
  for (int i = line_.body_left / kColumn; i < end; ++i) {
    const int density = line_.ink[i] & kDensity;
    // Of a run of empty columns only the first is looked at.
    if (density == 0 && was_empty) continue;
    was_empty = density == 0;
    if (rising ? density >= extreme : density <= extreme) {
      extreme = density;
    } else if (std::abs(density - extreme) > 2) {
      count += rising;
      rising = !rising;
      extreme = density;
      i += skipped;
    }
  }
  // A last peak that has not fallen again by the end counts too.
  line_.peaks = std::max(count + rising, 1);
}

void WordCutter::MeasureLine() {
  const int height = now_.line_height, width = line_.right - line_.left, peaks = line_.peaks;
  const bool few = peaks < kFewPeaks;
  // With few peaks the line says too little about its letters, so the former pitch is used, or
  // half the height if there is none.
  now_.pitch = few ? (before_.pitch > 0 ? before_.pitch : height / 2) : width / peaks;
  if (few) now_.letter_width = now_.pitch;
  const int pitch = std::max(1, Mean(before_.pitch, now_.pitch));
  int white = 0, small = 0, wide = 0, excess = 0;
  for (size_t i = 1; i + 1 < line_.gaps.size(); ++i) {
    const Gap& gap = line_.gaps[i];
    if (10 * gap.weighted <= 13 * (few ? height : pitch)) {
      white += gap.empty > pitch ? 0 : std::min(gap.empty, pitch / 2);
      small += gap.end - gap.start;
    } else {
      // Gaps beyond 1.3 pitches are taken as those between words. In a width of 600 with 10 peaks
      // and one gap of 230, the pitch starts as 60, so wide gets 180 and excess 50. Then
      // letter_width is 370 / 10 = 37 and the pitch 550 / 10 = 55.
      wide += std::min(gap.weighted, 3 * pitch);
      excess += std::max(0, gap.weighted - 3 * pitch);
    }
  }
  if (few) return;
  const int ink = std::max(1, width - wide - excess);
  now_.letter_width = std::max(1, ink / peaks);
  now_.pitch = std::max(1, (width - excess) / peaks);
  now_.gap_ratio = std::clamp((small / 4 + white) * 200 / ink, 2, 100);
}

void WordCutter::RateGaps() {
  const int pitch = now_.pitch, ratio = gap_ratio(), sensitivity = settings_.sensitivity;
  int small = 0, small_count = 0;
  for (size_t i = 1; i + 1 < line_.gaps.size(); ++i) {
    const int width = line_.gaps[i].weighted;
    if (width >= pitch) continue;
    small += std::max(width, pitch / 8);
    ++small_count;
  }
  small = small_count ? small / small_count * 100 / pitch : 0;

  // How wide a gap between words has to be by these measures alone.
  constexpr int kLeast[] = {0, 40, 60, 80, 100, 120, 0, 150, 180, 200, 240};
  // Both tables are indexed by a sensitivity from 0 to 10, and a 0 in them sets no limit. At 3 the
  // distance is held between 80 and 90 percent of the pitch.
  constexpr int kMostWide[] = {0, 50, 70, 90, 110, 130, 0, 160, 190, 210, 255};
  const int usual = small_count * ratio + line_.peaks <= 100 ? ratio + line_.peaks - small_count : small;
  // With 8 peaks, one narrow gap, a ratio of 50 and a pitch of 40, usual is 50 + 8 - 1 = 57, and
  // the distance (57 + 110) * 40 / 100 = 66, within its bounds of 60 and 120.
  int distance = std::clamp((usual + (line_.peaks < 10 ? 110 : 79)) * pitch / 100, 3 * pitch / 2, 3 * pitch);
  if (peaks() < 6) distance = std::max(distance, 5 * settings_.line_height / 4);
  distance = std::max(distance, kLeast[sensitivity] * pitch / 100);
  if (kMostWide[sensitivity]) distance = std::min(distance, kMostWide[sensitivity] * pitch / 100);
  // This does not shrink until Begin, so CutLine measures a sure end by the widest distance so
  // far.
  word_distance_ = std::max(word_distance_, distance);

  const std::vector<GapFeatures> gaps = DescribeGaps();
  for (size_t i = 0; i < gaps.size(); ++i) line_.gaps[i + 1].answer = RateGap(gaps[i]);
}

// Of the gaps between the line's ends.
std::vector<GapFeatures> WordCutter::DescribeGaps() const {
  if (line_.gaps.size() < 3) return {};
  constexpr float kWidest = 3, kFarthest = 12, kManyLetters = 60;
  const std::span<const Gap> gaps(line_.gaps.begin() + 1, line_.gaps.end() - 1);
  const int count = static_cast<int>(gaps.size()), sensitivity = settings_.sensitivity;
  const auto pitch = static_cast<float>(now_.pitch), peaks = static_cast<float>(std::max(line_.peaks, 1));
  // Below 6 the gaps look wider than they are, above 6 narrower: 4 gives 1.5 and 8 gives 0.5.
  const float more = sensitivity ? 1 + static_cast<float>(6 - sensitivity) / 4 : 1;
  // Widths are given in pitches, so that the size of the writing does not matter.
  const auto share = [&](int width) { return std::min(static_cast<float>(width) / pitch, kWidest); };
  std::vector<int> whites;
  float sum = 0;
  for (const Gap& gap : gaps) {
    whites.push_back(std::min(gap.empty, gap.effective));
    sum += share(whites.back());
  }
  std::vector<int> order = whites;
  std::sort(order.begin(), order.end());

  std::vector<GapFeatures> result(gaps.size());
  for (int i = 0; i < count; ++i) {
    // These go to the nearest gap on each side that has at least as much white.
    int left = i - 1, right = i + 1;
    while (left >= 0 && whites[left] < whites[i]) --left;
    while (right < count && whites[right] < whites[i]) ++right;
    const int from = left >= 0 ? gaps[left].end : gaps[0].end,
              to = right < count ? gaps[right].start : gaps[count - 1].end;
    const auto way = [&](int width) { return std::min(static_cast<float>(width) / pitch, kFarthest) / 10; };
    const bool widest = order.back() == whites[i];
    GapFeatures& f = result[i];
    f[kGapWidth] = more * share(gaps[i].effective);
    f[kGapWhite] = more * share(whites[i]);
    f[kGapWhole] = more * share(gaps[i].end - gaps[i].start);
    f[kWhiteAmongLetters] = static_cast<float>(gap_ratio()) / 100;
    f[kLetterWidth] = static_cast<float>(now_.letter_width) / pitch;
    f[kLetterCount] = std::min(peaks, kManyLetters) / 100;
    f[kLetterDistance] = pitch / static_cast<float>(now_.line_height);
    f[kMedianGap] = share(order[count / 2]);
    f[kWideGap] = share(order[count * 4 / 5]);
    f[kMeanOfOthers] = (sum - share(whites[i])) / static_cast<float>(std::max(count - 1, 1));
    // The widest gap is compared with the second widest, the others with the widest.
    f[kWidestOther] = count < 2 ? 0 : share(order[count - (widest ? 2 : 1)]);
    f[kGapsToALetter] = static_cast<float>(count) / peaks;
    f[kWayToWiderLeft] = way(gaps[i].start - from);
    f[kWayToWiderRight] = way(to - gaps[i].end);
    f[kWhiteToHeight] = std::min(static_cast<float>(whites[i]) / static_cast<float>(now_.line_height), kWidest);
    // line_.gaps has the line's left end in front, so gap i is number i + 1 there, with neighbours
    // i and i + 2.
    f[kInkLeft] = way(gaps[i].start - line_.gaps[i].end);
    f[kInkRight] = way(line_.gaps[i + 2].start - gaps[i].end);
  }
  return result;
}

// A flat stroke behind the last word, with nothing above or below it.
bool WordCutter::EndsInHyphen() const {
  const Stroke& last = line_.strokes.back();
  if (!last.faint || last.width() <= 2 * last.height()) return false;
  if (2 * last.width() < now_.line_height || last.width() > 2 * now_.line_height) return false;
  return std::all_of(line_.strokes.begin(), line_.strokes.end() - 1,
                     [&](const Stroke& s) { return s.right <= last.left; });
}

// Marks the gaps between these two at which words end: first the surest.
void WordCutter::Divide(size_t from, size_t to) {
  // The gaps at from and to are bounds and are not judged themselves.
  std::vector<Gap>& gaps = line_.gaps;
  if (to < from + 2) return;
  const auto surest = std::max_element(gaps.begin() + from + 1, gaps.begin() + to, [](const Gap& a, const Gap& b) {
    return std::pair(a.answer, a.weighted) < std::pair(b.answer, b.weighted);
  });
  if (surest->answer < 1) return;
  // A doubtful gap, above 0 but not above the threshold, divides only a piece that is too long: at
  // a letter_width of 20, one of 360 or more. As the surest gap goes first, pieces may be short
  // enough before a doubtful one is needed.
  const bool is_long = gaps[to].start - gaps[from].end >= kMostLetters * now_.letter_width;
  if (surest->answer <= settings_.threshold && !is_long) return;
  surest->ends_word = true;
  const size_t middle = surest - gaps.begin();
  Divide(from, middle);
  Divide(middle, to);
}

// This may run after each stroke of a line. Words at its start that are marked as taken stay as
// they are, the rest are dropped and cut anew.
void WordCutter::CutLine(bool ended, int margin) {
  RateGaps();
  size_t first = line_.first_word;
  while (first < words_.size() && words_[first].taken) ++first;
  words_.resize(first);
  std::vector<bool> is_taken(line_.strokes.size());
  for (size_t i = line_.first_word; i < first; ++i) {
    for (const int stroke : words_[i].strokes) is_taken[stroke - line_.first_stroke] = true;
  }
  const std::vector<Gap>& gaps = line_.gaps;
  // Cutting goes on from the gap behind the last word that was taken.
  size_t open = 0;
  if (first > line_.first_word) {
    while (open + 1 < gaps.size() && gaps[open + 1].start <= words_.back().right) ++open;
  }

  struct Range {
    int left, right;
    size_t open, close;  // its gaps
    CutWord word;
  };
  Divide(open, gaps.size() - 1);
  std::vector<Range> ranges;
  for (size_t close = open + 1; close < gaps.size(); ++close) {
    const bool ends_line = close + 1 == gaps.size();
    const Gap &a = gaps[open], &b = gaps[close];
    if (!ends_line && !b.ends_word) continue;
    CutWord word;
    word.line = lines_ - 1;
    // A gap from 100 to 140 that weighs 32 ends one word at 104 and starts the next at 136.
    // Strokes are shared out at 128, where the ranges of both words meet.
    word.left = a.centre() + a.weighted / 2;
    word.right = b.centre() - b.weighted / 2;
    word.line_y = LineAt((word.left + word.right) / 2);
    word.line_height = now_.line_height;
    word.letter_width = now_.letter_width;
    word.slant = now_.slant;
    word.gap_ratio = gap_ratio();
    word.sure_end = ends_line || b.weighted >= 2 * word_distance_;
    // A word this near to the end of an unfinished line may still get more strokes.
    word.open = !ended && word.right > line_.right - margin;
    word.measured = peaks() > kReliablePeaks;
    ranges.push_back({open == 0 ? line_.left : a.centre() + a.weighted / 4,
                      ends_line ? line_.right : b.centre() + b.weighted / 4, open, close, std::move(word)});
    open = close;
  }
  if (ranges.empty()) return;
  for (size_t i = 0; i < line_.strokes.size(); ++i) {
    if (is_taken[i]) continue;
    const Stroke& s = line_.strokes[i];
    // A late mark of a word that was taken.
    if (first > line_.first_word && s.right <= ranges[0].left) continue;
    // Without any overlap this is negative, and the nearest range has the greatest value, so each
    // stroke finds a word.
    const auto shared = [&](const Range& r) { return std::min(r.right, s.right) - std::max(r.left, s.left); };
    Range& own = *std::max_element(ranges.begin(), ranges.end(),
                                   [&](const Range& a, const Range& b) { return shared(a) < shared(b); });
    const int end = (s.body_right + s.right) / 2;
    const auto gap =
        std::find_if(gaps.begin() + 1, gaps.end() - 1, [&](const Gap& g) { return g.start <= end && end < g.end; });
    // An undecided gap is still one.
    const int answer = gap == gaps.end() - 1 ? 0 : gap->answer == 0 ? -1 : gap->answer;
    own.word.strokes.push_back(line_.first_stroke + static_cast<int>(i));
    own.word.gaps.push_back(answer);
    const int middle = (s.left + s.right) / 2;
    // The number of the part in which the stroke stands: how many gaps of its word lie before its
    // middle, not counting those that are surely none.
    own.word.parts.push_back(
        static_cast<int>(std::count_if(gaps.begin() + own.open + 1, gaps.begin() + own.close, [&](const Gap& g) {
          return g.answer > -kSureGap && g.centre() + g.weighted / 4 < middle;
        })));
  }
  for (Range& range : ranges) {
    if (!range.word.strokes.empty()) words_.push_back(std::move(range.word));
  }
  if (ended && words_.size() > first && words_.back().strokes.size() > 1) words_.back().hyphen = EndsInHyphen();
}

bool WordCutter::Add(std::span<const StrokePoint> points) {
  if (points.empty()) return false;
  if (!begun_) {
    Begin();
    NewLine();
  }
  Stroke stroke = Measure(points);
  MeasureSlant(points);
  const int ratio = gap_ratio(), height = now_.line_height;
  const int other =
      peaks() < kFewPeaks ? mean_height_ + settings_.line_height : now_.pitch + (ratio / 2 + 40) * mean_height_ / 100;
  // At first this is the mean of the former height, the mean stroke height and the setting: 60, 50
  // and 70 give 60. Later the pitch and the white among letters come in.
  now_.line_height = std::max((height + other) / 3, kLeastHeight);

  // A line without strokes has no heights, so BeginsLine would answer true for its first stroke,
  // and CutLine would have no gaps to work on.
  if (!line_.strokes.empty() && BeginsLine(points, stroke)) {
    CutLine(true, 0);
    NewLine();
  }
  std::vector<uint8_t> ink = Draw(points, &stroke);
  AddToLine(std::move(ink), stroke);
  line_.strokes.push_back(stroke);
  ++strokes_;
  // The order matters: gaps are found in the ink just added, JoinMarks changes them, and
  // MeasureLine needs both them and the peaks. CutLine comes last, as it uses all of these and the
  // stroke's entry in the line.
  FindGaps();
  JoinMarks();
  CountPeaks();
  MeasureLine();
  // Without a margin, words are cut only when a line ends. A margin of 2 and letters 15 wide leave
  // words open that end within 60 of the line's end.
  if (settings_.margin > 0) CutLine(false, settings_.margin * now_.letter_width * 2);
  return true;
}

void WordCutter::Finish() {
  // Without a stroke since the last call there is no line to cut, and the old words must not be
  // left over.
  if (!begun_) {
    words_.clear();
    return;
  }
  CutLine(true, 0);
  begun_ = false;
  history_.push_back({now_.line_height, Mean(before_.letter_width, now_.letter_width), Mean(before_.pitch, now_.pitch),
                      gap_ratio(), now_.slant});
  if (history_.size() > kRemembered) history_.erase(history_.begin());
}

}  // namespace recognizer
