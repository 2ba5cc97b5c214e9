#include "apexor/hand_variants.h"

#include <algorithm>
#include <cmath>
#include <random>

namespace models {

namespace {

// How far hands go at most, in shares of the character's size or of the stroke's own.
constexpr double kSlant = 0.25;
constexpr double kProportions = 0.1;  // the middle moves towards a side
constexpr double kBend = 0.05;
constexpr double kShift = 0.08;  // of a stroke against the others
constexpr double kStretch = 0.15;
constexpr double kTurn = 0.06;
constexpr double kEnds = 0.1;  // longer or shorter
constexpr double kBoxy = 0.5;

// Thinner strokes have no corners to go to, and smaller ones stay as they are.
constexpr double kThin = 0.15;

struct Pen {
  double x;
  double y;
};
using Line = std::vector<Pen>;

double Distance(const Pen& a, const Pen& b) { return std::hypot(a.x - b.x, a.y - b.y); }

class Chance {
 public:
  // All that is drawn between bounds is `far` times as large.
  Chance(unsigned number, double far) : random_(number + 1), far_(far) { random_.discard(3); }

  // From 0 to 1.
  double Share() { return static_cast<double>(random_()) / std::minstd_rand::max(); }  // the same numbers everywhere
  // From -most to most, rarely near these.
  double UpTo(double most) {
    const double share = Share();
    return far_ * most * (share - Share());
  }

 private:
  std::minstd_rand random_;
  double far_;
};

// Lengthens the end of a line, or cuts off as much when that is negative.
void MoveEnd(double length, Line* line) {
  constexpr size_t kFewest = 3;  // points
  if (line->size() <= kFewest) return;
  if (length > 0) {
    const Pen end = line->back();
    const Pen before = (*line)[line->size() - kFewest];
    const double way = std::max(1.0, Distance(end, before));
    line->push_back({end.x + (end.x - before.x) * length / way, end.y + (end.y - before.y) * length / way});
    return;
  }
  for (double left = -length; line->size() > kFewest; line->pop_back()) {
    Pen& end = line->back();
    const Pen& before = (*line)[line->size() - 2];
    const double way = Distance(end, before);
    if (way > left) {
      end = {end.x + (before.x - end.x) * left / way, end.y + (before.y - end.y) * left / way};
      return;
    }
    left -= way;
  }
}

// Moves points away from the round, towards the corners of the stroke's own box.
void MakeBoxy(double share, const Pen& centre, double width, double height, Line* line) {
  constexpr double kMost = 0.2;  // of the way from the centre
  for (Pen& p : *line) {
    const double u = std::abs(p.x - centre.x) * 2 / width;
    const double v = std::abs(p.y - centre.y) * 2 / height;
    const double far = std::max(u, v);
    if (far == 0) continue;
    const double factor = 1 + share * far * std::min(kMost, std::hypot(u, v) / far - 1);
    p = {centre.x + (p.x - centre.x) * factor, centre.y + (p.y - centre.y) * factor};
  }
}

Line ChangeStroke(const InkStroke& stroke, double size, double boxy, Chance* chance) {
  Line line;
  for (const auto& [x, y] : stroke) line.push_back({static_cast<double>(x), static_cast<double>(y)});
  const Box box = BoxOf({stroke});
  const double width = box.right - box.left;
  const double height = box.bottom - box.top;
  const Pen centre{(box.left + box.right) / 2.0, (box.top + box.bottom) / 2.0};
  if (std::max(width, height) > kThin * size) {
    if (std::min(width, height) > kThin * size) MakeBoxy(boxy, centre, width, height, &line);
    for (int end = 0; end < 2; ++end) {
      MoveEnd(chance->UpTo(kEnds * size), &line);
      std::reverse(line.begin(), line.end());
    }
    const double turn = chance->UpTo(kTurn);
    const double wider = 1 + chance->UpTo(kStretch);
    const double taller = 1 + chance->UpTo(kStretch);
    for (Pen& p : line) {
      const double x = (p.x - centre.x) * wider;
      const double y = (p.y - centre.y) * taller;
      p = {centre.x + x - y * turn, centre.y + y + x * turn};
    }
  }
  const double right = chance->UpTo(kShift * size);
  const double down = chance->UpTo(kShift * size);
  for (Pen& p : line) p = {p.x + right, p.y + down};
  return line;
}

}  // namespace

std::vector<InkStroke> WriteByOtherHand(const std::vector<InkStroke>& strokes, unsigned number, double far) {
  const Box box = BoxOf(strokes);
  const double width = std::max(1, box.right - box.left);
  const double height = std::max(1, box.bottom - box.top);
  const double size = std::max(width, height);
  Chance chance(number, far);
  const double slant = chance.UpTo(kSlant);
  const double middle_x = chance.UpTo(kProportions) * width;
  const double middle_y = chance.UpTo(kProportions) * height;
  const double bend_x = chance.UpTo(kBend) * size;
  const double bend_y = chance.UpTo(kBend) * size;
  const double boxy = kBoxy * chance.Share();
  // 0 at both sides of the box, 1 in the middle.
  const auto arch = [](double share) { return std::sin(M_PI * std::clamp(share, 0.0, 1.0)); };

  std::vector<InkStroke> written;
  for (const InkStroke& stroke : strokes) {
    InkStroke& points = written.emplace_back();
    for (const Pen& p : ChangeStroke(stroke, size, boxy, &chance)) {
      const double across = arch((p.x - box.left) / width);
      const double along = arch((p.y - box.top) / height);
      const double x = p.x + middle_x * across + bend_x * along + slant * (box.bottom - p.y);
      const double y = p.y + middle_y * along + bend_y * across;
      points.push_back({static_cast<int>(std::lround(x)), static_cast<int>(std::lround(y))});
    }
  }
  return written;
}

}  // namespace models
