/*
 * Turns the ink of one character into a row of frames for matching with stroke models. MakeFrames
 * runs the steps in order: copy the strokes, join them along the pen's ways, normalise place and
 * size, resample to a number of points that grows with the length, and let FrameWriter encode the
 * line around each inner point. The steps share the Frames object, which also records where
 * strokes and points came from, so that a frame can be traced back to the ink.
 */
#include "line_engine/auxiliary/frames.h"

#include <algorithm>

#include "line_engine/auxiliary/segment_string.h"
#include "line_engine/base.h"

namespace line_engine {

namespace {

using Place = Frames::Place;
constexpr int kSegmentScale = 1676;
constexpr int kDirectionClasses = 1316;
constexpr int kPenUp = 28;  // the first of eight observations

int Length(const Place& a, const Place& b) {
  const int dx = b.x - a.x, dy = b.y - a.y;
  return SquareRoot(dx * dx + dy * dy);
}

struct Trace {
  std::array<Place, Frames::kMaxTrace> points;
  int size = 0;
};

// The strokes without repeated points. Single points count as strokes, but not many in a row.
Trace CopyStrokes(const InkPoint* ink, Frames* frames) {
  Trace trace;
  constexpr int kMaxDots = 4;
  int dots = 0;
  const auto is_inside = [](const InkPoint& p) { return p.X() <= 255 && p.Y() >= 0 && p.Y() <= 255; };
  const auto is_pen_up = [](const InkPoint& p) { return p.X() < 0; };
  int i = 0;
  // One place is kept free, so that a single point at the end of the trace can still be doubled.
  while (frames->stroke_count < kMaxStrokes && trace.size < Frames::kMaxTrace - 1) {
    while (is_pen_up(ink[i]) && !ink[i].IsInkEnd()) i++;
    if (ink[i].IsInkEnd() || !is_inside(ink[i])) break;
    const int first = trace.size;
    for (; !is_pen_up(ink[i]) && is_inside(ink[i]) && trace.size < Frames::kMaxTrace - 1; i++) {
      const Place p{static_cast<int16_t>(ink[i].X()), static_cast<int16_t>(ink[i].Y())};
      if (trace.size > first && trace.points[trace.size - 1].x == p.x && trace.points[trace.size - 1].y == p.y)
        continue;
      frames->ink[trace.size] = i;
      trace.points[trace.size++] = p;
    }
    if (trace.size == first + 1) {
      // Four single points in a row are kept; the fifth and later ones are dropped until a longer
      // stroke resets the count.
      if (++dots > kMaxDots) {
        trace.size = first;
        continue;
      }
      // The point is doubled because Join takes a stroke of fewer than two points for one that no
      // longer fits.
      frames->ink[trace.size] = frames->ink[first];
      trace.points[trace.size] = trace.points[first];
      trace.size++;
    } else {
      dots = 0;
    }
    frames->strokes[frames->stroke_count++] = {first, trace.size - 1, i};
  }
  return trace;
}

// Fills the ways between strokes with points as far apart as those of the strokes are at most.
Trace Join(const Trace& strokes, Frames* frames) {
  if (frames->stroke_count < 2) return strokes;
  // The longest step within the strokes, at least 4, plus 1. With a spacing of 5, a way of length
  // 23 gets 23 / 5 + 1 = 5 steps, that is 4 points in between.
  int spacing = 4;
  for (int s = 0; s < frames->stroke_count; s++) {
    for (int i = frames->strokes[s].first; i < frames->strokes[s].last; i++) {
      spacing = std::max(spacing, Length(strokes.points[i], strokes.points[i + 1]));
    }
  }
  spacing++;

  Trace joined;
  // A copy, since frames->ink is overwritten in the new order while the old entries are still
  // being read.
  const auto ink = frames->ink;
  for (int s = 0; s < frames->stroke_count; s++) {
    Frames::Stroke& stroke = frames->strokes[s];
    const int room = Frames::kMaxTrace - joined.size, size = std::min(stroke.last - stroke.first + 1, room);
    // The trace is full: this stroke and all after it are given up.
    if (size < 2) {
      frames->stroke_count = s;
      break;
    }
    const int first = joined.size;
    for (int i = 0; i < size; i++) {
      frames->ink[joined.size] = ink[stroke.first + i];
      joined.points[joined.size++] = strokes.points[stroke.first + i];
    }
    // Taken before stroke.last gets its new value, since the next stroke begins right behind this
    // one in the old trace.
    const int next = stroke.last + 1;
    stroke.first = first;
    stroke.last = joined.size - 1;
    if (s + 1 == frames->stroke_count) break;
    const Place from = joined.points[stroke.last], to = strokes.points[next];
    const int steps = std::min(Frames::kMaxTrace - joined.size, Length(from, to) / spacing + 1);
    for (int k = 1; k < steps; k++) {
      frames->ink[joined.size] = stroke.ink_end;
      joined.points[joined.size++] = {static_cast<int16_t>(from.x + k * (to.x - from.x) / steps),
                                      static_cast<int16_t>(from.y + k * (to.y - from.y) / steps)};
    }
  }
  return joined;
}

constexpr int kScale = 3500;

// Puts the centre at (0, 0) and brings all characters to one spread.
void Normalize(Trace* trace, bool by_larger_side) {
  int64_t x = 0, y = 0, spread_x = 0, spread_y = 0;
  const auto points = std::span(trace->points).first(trace->size);
  for (Place& p : points) {
    p = {static_cast<int16_t>(32 * p.x), static_cast<int16_t>(32 * p.y)};
    x += p.x;
    y += p.y;
  }
  const int center_x = static_cast<int>(x / trace->size), center_y = static_cast<int>(y / trace->size);
  for (const Place& p : points) {
    spread_x += std::abs(p.x - center_x);
    spread_y += std::abs(p.y - center_y);
  }
  const int64_t sum = by_larger_side ? std::max(spread_x, spread_y) : spread_y;
  // The mean distance from the centre along an axis. The 128 added are 4 units of ink and keep
  // tiny or flat characters from being enlarged without bound. With a spread of 1600, a distance
  // of 1600 becomes 3500.
  const int spread = std::max(static_cast<int>(sum / trace->size), 1) + 128;
  const auto scale = [&](int distance) {
    // A long level line has hardly any spread in y, so its x would leave int16_t without a limit.
    // This one also keeps the sum of squares in Length within an int: 2 * 20,740 * 20,740 is about
    // 860 million.
    constexpr int kLimit = 10370;
    return static_cast<int16_t>(std::clamp(distance * kScale / spread, -kLimit, kLimit));
  };
  for (Place& p : points) p = {scale(p.x - center_x), scale(p.y - center_y)};
}

// 16 classes of heights, finer near the middle.
int HeightClass(int y) {
  constexpr int kRest = 32767 - kScale;
  static constexpr int kSteps[] = {kScale / 5, kScale / 5 * 2,     kScale / 5 * 3,    kScale / 5 * 4,
                                   kScale,     kScale + kRest / 8, kScale + kRest / 3};
  int level = 0;
  // Counts the steps reached. A y of 1500 passes 700 and 1400 and gets 2 + 8 = 10; -1500 gets 7 -
  // 2 = 5.
  for (const int step : kSteps) level += std::abs(y) >= step;
  return y >= 0 ? level + 8 : 7 - level;
}

// Encodes a frame for each point but the first and the last, since a frame needs the steps on both
// sides of its point. A feature takes one byte or, with the raw setting, several bytes of plain
// values.
class FrameWriter {
 public:
  FrameWriter(const StrokeModels& models, uint32_t features, int points, int step, Frames* frames)
      : m_models(models),
        m_scale(models.HeaderBytes(kSegmentScale)),
        m_features(features),
        m_raw((models.Header<uint32_t>(44) & StrokeModels::kRawFeatures) != 0),
        m_points(points),
        m_step(step),
        m_frames(*frames) {}

  // Must agree with what WriteFrame puts for each bit. Direction and turn together take 2 bytes,
  // or 4 + 2 = 6 raw; all six raw features fill kMaxSize, 20.
  static int SizeOf(uint32_t features, bool raw) {
    constexpr int kRawSizes[] = {4, 4, 2, 3, 2, 5};
    int size = 0;
    for (int i = 0; i < 6; i++) size += features >> i & 1 ? (raw ? kRawSizes[i] : 1) : 0;
    return size;
  }

  void Write() {
    m_frames.size = SizeOf(m_features, m_raw);
    m_frames.count = m_points - 2;
    for (int i = 1; i < m_points - 1; i++) {
      m_out = &m_frames.bytes[(i - 1) * m_frames.size];
      WriteFrame(i);
    }
    MarkWays();
  }

 private:
  void Put(int value) { *m_out++ = static_cast<uint8_t>(value); }
  void PutShort(int value) {
    Put(value);
    Put(value >> 8);
  }
  Place Step(int i) const {
    const Place &a = m_frames.points[i], &b = m_frames.points[i + 1];
    return {static_cast<int16_t>(b.x - a.x), static_cast<int16_t>(b.y - a.y)};
  }

  // The nearest entry of a book, by a distance; 0 without a book.
  template <typename Distance>
  int Nearest(int offset, int count, int components, const Distance& distance) const {
    const Column<int16_t> book{m_models.Section(0, offset, 2 * count * components), count * components};
    int best = 0;
    int64_t best_distance = INT64_MAX;
    for (int i = 0; book.data && i < count; i++) {
      const int64_t d = distance(i, book);
      if (d >= best_distance) continue;
      best = i;
      best_distance = d;
    }
    return best;
  }

  // Features are written in the order of their bits. The first byte is the one that Observation
  // returns, so the lowest feature that is set decides what the chains see.
  void WriteFrame(int i) {
    const Place before = Step(i - 1), step = Step(i);
    const auto square = [](int64_t v) { return v * v; };
    if (m_features & StrokeModels::kDirection) {
      const int degrees = DirectionInDegrees(step.x, step.y, m_scale);
      m_raw ? (PutShort(degrees), PutShort(0)) : Put(m_models.HeaderBytes(kDirectionClasses)[degrees]);
    }
    if (m_features & StrokeModels::kStep) {
      if (m_raw) {
        PutShort(step.x);
        PutShort(step.y);
      } else {
        Put(Nearest(0, 28, 2, [&](int k, const Column<int16_t>& book) {
          return square(book[2 * k] - step.x) + square(book[2 * k + 1] - step.y);
        }));
      }
    }
    if (m_features & StrokeModels::kTurn) {
      const int steps = m_raw ? 8 : 256;
      const int from = Direction(before.x, before.y, steps), to = Direction(step.x, step.y, steps);
      if (m_raw) {
        Put(to);
        Put(Turn(from, to, 28));
      } else {
        const int64_t weight = m_models.Header<uint32_t>(524), turn = Turn(from, to, 256);
        Put(Nearest(0, 64, 2, [&](int k, const Column<int16_t>& book) {
          return square(weight * Angle(to, book[2 * k], 256)) +
                 square(8 * Angle(static_cast<int>(turn), book[2 * k + 1], 256));
        }));
      }
    }
    if (m_features & StrokeModels::kWindow) WriteWindow(i);
    if (m_features & StrokeModels::kHeight) {
      const int height = HeightClass(m_frames.points[i].y);
      m_raw ? PutShort(height) : Put(height);
    }
    if (m_features & StrokeModels::kReserved) {
      for (int k = 0; k < (m_raw ? 5 : 1); k++) Put(0);
    }
  }

  // How wide, curled and bent the line is around a point.
  void WriteWindow(int i) {
    const int first = std::max(i - 3, 0), last = std::min(i + 3, m_points - 1);
    const auto& points = m_frames.points;
    int left = points[first].x, right = left, top = points[first].y, bottom = top, length = 0;
    for (int k = first + 1; k <= last; k++) {
      left = std::min<int>(left, points[k].x);
      right = std::max<int>(right, points[k].x);
      top = std::min<int>(top, points[k].y);
      bottom = std::max<int>(bottom, points[k].y);
      length += VectorLength(points[k].x - points[k - 1].x, points[k].y - points[k - 1].y);
    }
    const auto weight = [&](int field) -> int64_t {
      // At most 1000, so that the largest value, 32 * 1000 - 1 = 31,999, stays within the range of
      // the book's int16_t entries. Raw values are 0 to 31 and fit a byte.
      return m_raw ? 1 : std::min<uint32_t>(m_models.Header<uint32_t>(field), 1000);
    };
    const int64_t w = right - left, h = bottom - top, side = std::max(w, h);
    // The height's share, rounded: with weight 1, a width of 300 and a height of 100 give (200 +
    // 3100) / 400 = 8. A window without extent gives 0, as dividing isn't possible.
    const int64_t aspect = w + h ? ((w + h) / 2 + h * 31 * weight(52)) / (w + h) : 0;
    const int64_t curl =
        side ? std::clamp<int64_t>((length * 32 * weight(56) + side / 2) / side - 3, 0, 32 * weight(56) - 1) : 0;
    const int64_t bend = Bend(first, last, weight(60));
    if (m_raw) {
      Put(static_cast<int>(curl));
      Put(static_cast<int>(aspect));
      Put(static_cast<int>(bend));
      return;
    }
    // Its book stands behind the pairs.
    constexpr int kPairs = 4 * 64;
    // The book has the height's share first and the curl second, the raw bytes the other way
    // round.
    Put(Nearest(kPairs, 64, 3, [&](int k, const Column<int16_t>& book) {
      const int64_t a = book[3 * k] - aspect, b = book[3 * k + 1] - curl, c = book[3 * k + 2] - bend;
      return a * a + b * b + c * c;
    }));
  }

  int64_t Bend(int first, int last, int64_t weight) const {
    if (last - first < 2) return 0;
    const Place &a = m_frames.points[first], &b = m_frames.points[last];
    const int unit = std::max(m_step / 8, 1), x = (b.x - a.x) / unit, y = (b.y - a.y) / unit;
    int64_t sum = 0;
    for (int i = first + 1; i < last; i++) {
      const Place& p = m_frames.points[i];
      sum += std::abs((int64_t{y} * (p.x - a.x) + int64_t{x} * (p.y - a.y)) / unit);
    }
    // A chord shorter than one unit in both directions must not reach the division by its length.
    if (!x && !y) return sum ? 31 * weight : 0;
    return std::min(weight * sum / (int64_t{VectorLength(y, x)} * (last - first - 1)), 31 * weight);
  }

  // Frames between strokes observe the way's direction alone, or are taken out.
  void MarkWays() {
    if (!(m_features & (StrokeModels::kDirection | StrokeModels::kStep))) return;
    int kept = 0, way = 0;
    for (int i = 0; i < m_frames.count; i++) {
      // The trace points around the frame. If a stroke ends at 40 and the next begins at 46,
      // frames between 40 and 41 up to those between 45 and 46 are on the way; one exactly at 40
      // or 46 belongs to a stroke.
      const auto [a, b] = m_frames.sources[i + 1];
      bool is_on_way = false;
      if (way + 1 < m_frames.stroke_count) {
        const int from = m_frames.strokes[way].last, to = m_frames.strokes[way + 1].first;
        is_on_way = b > from && a < to;
        way += a >= to;
      }
      uint8_t* frame = &m_frames.bytes[i * m_frames.size];
      // Only the first byte is replaced, by a value from 28 to 35; any others keep what WriteFrame
      // put there.
      if (is_on_way && !m_raw) {
        const Place step = Step(i + 1);
        *frame = static_cast<uint8_t>(kPenUp + Direction(step.x, step.y, 8));
      }
      if (is_on_way && m_raw) continue;
      // Closes the gaps in the bytes only; points and sources keep their places.
      if (kept != i) std::copy_n(frame, m_frames.size, &m_frames.bytes[kept * m_frames.size]);
      kept++;
    }
    m_frames.count = kept;
  }

  const StrokeModels& m_models;
  SegmentScale m_scale;
  uint32_t m_features;
  bool m_raw;
  int m_points;
  int m_step;
  Frames& m_frames;
  uint8_t* m_out = nullptr;
};

}  // namespace

void MakeFrames(const StrokeModels& models, FrameUse use, const InkPoint* ink, Frames* frames) {
  frames->count = frames->stroke_count = 0;
  const Trace strokes = CopyStrokes(ink, frames);
  Trace trace = Join(strokes, frames);
  const uint32_t features = models.Header<uint32_t>(use == FrameUse::kCharacters ? 48 : 44) & 0x3F;
  if (trace.size < 2 || !features) return;
  Normalize(&trace, models.Header<uint32_t>(536) != 0);

  int length = 0;
  for (int i = 1; i < trace.size; i++) length += Length(trace.points[i - 1], trace.points[i]) + 16;
  // One point for 1000 units of length: 45,000 give 45 points and 43 frames, and anything from
  // 1000 to below 10,000 gives 10 points and 8 frames.
  const int thousands = length / 1000;
  if (thousands < 1 || thousands > 1000) return;
  const int count = std::clamp(thousands, 10, Frames::kMax + 2);
  for (int k = 0; k < count; k++) {
    // Spaced evenly by index in the trace. With 101 trace points and 41 new ones, k = 3 gives 300
    // / 40 = 7, rest 20: halfway between points 7 and 8. Without a rest b is a, so the last point
    // doesn't read beyond the trace.
    const int at = k * (trace.size - 1) / (count - 1), rest = k * (trace.size - 1) % (count - 1);
    const Place &a = trace.points[at], &b = trace.points[rest ? at + 1 : at];
    const auto between = [&](int from, int to) {
      return static_cast<int16_t>((from * (count - 1 - rest) + to * rest) / (count - 1));
    };
    frames->points[k] = {between(a.x, b.x), between(a.y, b.y)};
    frames->sources[k] = {at, rest ? at + 1 : at};
  }
  const int step = std::max((length + count / 2) / count, 16);
  FrameWriter(models, features, count, step, frames).Write();
}

}  // namespace line_engine
