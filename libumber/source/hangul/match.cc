/*
 * Compares the ink of one letter with stored models and lists the letters that come nearest.
 * MATCH_ModelMatching empties hangul._udMatchList and fills it, first stroke by stroke, then, if
 * that went badly and fast recognition is off, with all strokes as one path. Both ways turn ink
 * into PathPoints with MakePath, add up distances in a Comparison and enter scores with AddMatch,
 * one entry per letter. MATCH_GetBestMatch then takes the entries out, nearest first. Everything
 * works on the global `hangul`, so matching another letter discards the matches of the last.
 */
#include "hangul/match.h"

#include <algorithm>
#include <cstdlib>
#include <span>
#include <utility>

#include "common/geometry.h"
#include "hangul/codes.h"
#include "hangul/preprocess.h"

// Elastic matching: two paths are laid over each other so that each may run up to three times as fast as the other. A
// point costs what it is away and how differently the path runs there. Eight models are compared at once, which should
// have about as many points; so the strokes of a class are sorted by their points first.
namespace umber {
namespace {

constexpr int kMaxPathPoints = 60;
// Distances stop growing here; a model that reaches this is given up.
constexpr int kFarPath = 600;
constexpr int kFull = 39;  // matches; one of the 40 places stays free

using Lanes = int16_t __attribute__((vector_size(16)));
using UnsignedLanes = uint16_t __attribute__((vector_size(16)));
constexpr int kLanes = 8;

// A macro, since the compiler warns of functions that answer vectors.
#define INLINE __attribute__((always_inline)) inline

INLINE Lanes All(int value) { return Lanes{} + static_cast<int16_t>(value); }
// Comparing vectors gives -1 or 0 in each lane, which selects the lane's value here and serves as
// a bit mask further down.
INLINE Lanes Min(Lanes a, Lanes b) { return a < b ? a : b; }
INLINE Lanes Max(Lanes a, Lanes b) { return a < b ? b : a; }
INLINE Lanes Abs(Lanes a) { return Max(a, -a); }

// Angles' difference in steps of 15 degrees.
INLINE Lanes GetSteps(Lanes a, int b) {
  const Lanes difference = Abs(a - static_cast<int16_t>(b));
  // The shorter way round: 350 and 20 degrees are 330 apart, which makes 30 and so 2 steps. A
  // negative arc would become huge as an unsigned number, so it is held at 0.
  const Lanes arc = Max(Min(difference, 360 - difference), Lanes{});
  // 137 / 2048 is slightly more than 1 / 15, which gives the exact quotient for arcs up to 180.
  // The largest product, 24660, fits into 16 bits.
  return reinterpret_cast<Lanes>(reinterpret_cast<UnsignedLanes>(arc * 137) >> 11);  // arc / 15
}
// 0, 1, 2, 3, 4, 5, 7, 9, 11, 14, 17, 20, 23
INLINE Lanes GetDirectionCost(Lanes steps) { return steps + Max(steps - 5, Lanes{}) + Max(steps - 8, Lanes{}); }
// 0, 0, 4, 8, 16, 32, 48, 64, 80, 96, 112, 128, 144
INLINE Lanes GetTurnCost(Lanes steps) {
  const Lanes beyond = Max(steps - 3, Lanes{});
  return 16 * beyond - 8 * Min(beyond, All(1)) + 4 * Min(Max(steps - 1, Lanes{}), All(2));
}

// A row of eight models: the same point of each.
struct ModelRow {
  // is_end and is_start have to be 0 or -1, since they are used as masks.
  Lanes x, y, direction, turn, is_end, is_start;

  ModelRow(const std::span<const PathPoint>* models, size_t i) {
    for (int l = 0; l < kLanes; ++l) {
      // Shorter models repeat their last point, which keeps the access inside their paths.
      // GetMatchDist takes a lane's result at its own last row, so the repeated rows don't count.
      const PathPoint& p = models[l][std::min(i, models[l].size() - 1)];
      x[l] = p.x;
      y[l] = p.y;
      direction[l] = p.direction;
      turn[l] = p.turn;
      is_end[l] = p.is_end;
      is_start[l] = p.is_start;
    }
  }
  INLINE Lanes GetCost(const PathPoint& ink) const {
    const Lanes dy = Abs(y - ink.y);
    // (dy + 9) / 10 by multiplication, a tenth rounded up. Heights thus weigh about nine tenths of
    // widths: a dy of 20 counts 18. The product needs the unsigned type, as it can exceed 32767.
    const Lanes tenth = reinterpret_cast<Lanes>(reinterpret_cast<UnsignedLanes>(dy + 9) * 205 >> 11);
    const Lanes direction_cost = GetDirectionCost(GetSteps(direction, ink.direction));
    const Lanes distance = Abs(x - ink.x) + dy - tenth;
    // An end has no turn, so the direction counts fully there, whether the end is the ink's or the
    // model's. Elsewhere half of it is taken and the turn is added.
    if (ink.is_end != 0) return distance + direction_cost;
    const Lanes inner = (direction_cost >> 1) + GetTurnCost(GetSteps(turn, ink.turn));
    return distance + ((direction_cost & is_end) | (inner & ~is_end));
  }
};

// Vowels and consonants differ in what the ends of strokes weigh, and paths of several strokes
// also in what the starts of strokes cost.
enum Junctions { kSeparate, kSeparateConsonant, kConnectedVowel, kConnectedConsonant };

INLINE Lanes GetJunctionCost(Lanes cost, Junctions junctions, const ModelRow& model, const PathPoint& ink) {
  // Makes it costly to lay the start of a stroke onto the middle of another: a cost of 10 becomes
  // 112.
  const auto hinder = [](Lanes c) __attribute__((always_inline)) { return Min(2 * c + 92, All(kFarPath)); };
  if (ink.is_start == 0) {
    // The model starts a stroke where the ink goes on. That hinders vowels only; a consonant's
    // strokes may have been written in one go.
    return junctions == kConnectedVowel ? (hinder(cost) & model.is_start) | (cost & ~model.is_start) : cost;
  }
  const Lanes both = junctions == kConnectedConsonant ? 2 * cost : cost;
  // Here the ink starts a stroke. Models that start one too pay the plain cost, doubled for
  // consonants; the others are hindered.
  return (both & model.is_start) | (hinder(cost) & ~model.is_start);
}

// The distances of eight models' paths from the ink's. The paths have at least one point, the last one has the most.
void GetMatchDist(const std::span<const PathPoint>* models, const PathPoint* ink, int ink_count, Junctions junctions,
                  int16_t* distances) {
  constexpr int kBefore = 3;  // a step reaches back so far
  // Column j of the ink is stored at j + kBefore, so steps that reach back three columns stay
  // inside the row.
  struct Row {
    Lanes costs[kMaxPathPoints + kBefore];
    Lanes totals[kMaxPathPoints + kBefore];
  };
  // Far beyond kFarPath, yet small enough that the costs of a step can be added without leaving 16
  // bits.
  const Lanes unreached = All(10000);
  // A step reaches back three rows, so four rows are enough, used in turn.
  Row ring[4];
  for (Row& row : ring) {
    std::fill_n(row.costs, ink_count + kBefore, Lanes{});
    std::fill_n(row.totals, ink_count + kBefore, unreached);
  }
  // The models come sorted by points. The band below is cut by the longest model at its lower edge
  // and by the shortest at its upper edge, so it holds the paths of all eight.
  const int least = static_cast<int>(models[0].size());
  const int count = static_cast<int>(models[kLanes - 1].size());
  const int end = ink_count - 1 + kBefore;
  Lanes last_rows;
  for (int l = 0; l < kLanes; ++l) last_rows[l] = static_cast<int16_t>(models[l].size() - 1);
  Lanes result{};
  for (int i = 0; i < count; ++i) {
    Row& row = ring[i % 4];
    const Row& row1 = ring[(i + 3) % 4];
    const Row& row2 = ring[(i + 2) % 4];
    const Row& row3 = ring[(i + 1) % 4];
    const ModelRow model(models, static_cast<size_t>(i));
    // Only points from which a path leads to both ends matter.
    const int first_cost = std::max(i / 3, ink_count - 3 * (count - i));
    const int last_cost = std::min(3 * i + 2, ink_count - 1 - std::max(least - 1 - i, 0) / 3);
    // This band is a little wider than that of the totals, because steps also read the costs of
    // cells that they pass over.
    for (int j = first_cost; j <= last_cost; ++j) {
      Lanes cost = model.GetCost(ink[j]);
      if (junctions == kConnectedVowel || junctions == kConnectedConsonant) {
        cost = GetJunctionCost(cost, junctions, model, ink[j]);
      }
      row.costs[j + kBefore] = cost;
    }
    // Lanes whose model ends in this row.
    const Lanes is_last = last_rows == static_cast<int16_t>(i);
    if (junctions == kSeparateConsonant) {
      // The first and last pair of points weigh double for consonants. For the last one that is
      // done only in the lanes that end here.
      if (i == 0) row.costs[kBefore] *= 2;
      row.costs[end] += row.costs[end] & is_last;
    }
    // What the row held before is four rows old.
    std::fill_n(row.totals, ink_count + kBefore, unreached);
    // Paths start at the first point of both; the other cells of the first row stay unreached.
    if (i == 0) row.totals[kBefore] = 2 * row.costs[kBefore];
    const int first = std::max((i + 2) / 3, ink_count + 2 - 3 * (count - i));
    const int last = std::min(3 * i, ink_count - 1 - std::max(least + 1 - i, 0) / 3);
    // Steps go one forward in one path and one to three in the other. The costs of a step are
    // weighted by the points it advances in both together: 2 for one and one, 3 for two and one, 4
    // for three and one. So the weights of a whole path add up to the points of ink and model, by
    // which GetJasoScore divides.
    for (int j = first + kBefore; i > 0 && j <= last + kBefore; ++j) {
      const Lanes c = row.costs[j];
      const Lanes left = row.costs[j - 1];
      const Lanes up = row1.costs[j];
      const Lanes corner = row1.costs[j - 1] + 2 * c;
      const Lanes from_up = Min(2 * up + c, corner);
      const Lanes from_left = Min(2 * left + c, corner);
      // The limit keeps the totals inside 16 bits, however bad the path is.
      Lanes best = Min(All(kFarPath), row1.totals[j - 1] + 2 * c);
      best = Min(best, row2.totals[j - 1] + from_up);
      best = Min(best, row3.totals[j - 1] + Min(2 * row2.costs[j] + up + c, row2.costs[j - 1] + from_up));
      best = Min(best, row1.totals[j - 2] + from_left);
      best = Min(best, row1.totals[j - 3] + Min(2 * row.costs[j - 2] + left + c, row1.costs[j - 2] + from_left));
      row.totals[j] = best;
    }
    // Each lane has one last row, so the results can be gathered by OR.
    result |= row.totals[end] & is_last;
  }
  for (int l = 0; l < kLanes; ++l) distances[l] = result[l];
}

// Whether steps of at most three to one can join both ends: from the first pair on, the longer
// path gains 3 for each further point of the shorter, 3 * (n - 1) + 1 in all. 4 points reach up to
// 10, and a single point only another.
bool IsComparable(int a, int b) { return std::max(a, b) <= 3 * std::min(a, b) - 2; }

tagKAVPOINTB PointOf(const PathPoint& p) { return {static_cast<uint8_t>(p.x), static_cast<uint8_t>(p.y)}; }

// Models of a class that are compared, and their distances.
class Comparison {
 public:
  Comparison(int jaso_class, const tagPREPJASO& jaso, uint16_t code) {
    const tagJASOMODEL* all = models_.models.data();
    uint32_t model = models_.classes[jaso_class];
    // The models of a class lie together, and the start of the next class is the end of this one.
    uint32_t end = models_.classes[jaso_class + 1];
    if (!IsConsonant(jaso.ucKind)) {
      // Within a vowel class the models have to be sorted by code, or this search misses some.
      const auto [first, last] = std::ranges::equal_range(all + model, all + end, code, {}, &tagJASOMODEL::unCode);
      model = static_cast<uint32_t>(first - all);
      end = static_cast<uint32_t>(last - all);
    }
    for (; model < end; ++model) {
      if (!MATCH_SkipModel(jaso.ucKind, code, all[model].unCode)) models_.work[count_++] = {model, 0, false};
    }
  }

  template <typename Condition>
  void Keep(Condition condition) {
    // Moves the kept ones to the front, in their old order.
    uint32_t kept = 0;
    for (uint32_t i = 0; i < count_; ++i) {
      if (condition(models_.models[models_.work[i].model])) models_.work[kept++] = models_.work[i];
    }
    count_ = kept;
  }

  // Adds the distance of a path of each model that isn't stopped. `path` answers a model's.
  template <typename Path>
  void Add(Path path, const PathPoint* ink, int ink_count, Junctions junctions) {
    // By the number of points; longer paths don't get here.
    uint32_t places[kMaxPathPoints + 1] = {};
    // Paths must have at most kMaxPathPoints points, as the size is an index into `places`. Both
    // callers make sure of it with Keep.
    const auto size = [&](uint32_t i) { return path(models_.models[models_.work[i].model]).size(); };
    uint32_t alive = 0;
    for (uint32_t i = 0; i < count_; ++i) {
      if (models_.work[i].stopped) continue;
      ++places[size(i)];
      ++alive;
    }
    uint32_t next = 0;
    // Turns counts into first places: 0, 0, 2, 3 becomes 0, 0, 0, 2.
    for (uint32_t& place : places) next += std::exchange(place, next);
    for (uint32_t i = 0; i < count_; ++i) {
      if (!models_.work[i].stopped) models_.order[places[size(i)]++] = i;
    }
    for (uint32_t first = 0; first < alive; first += kLanes) {
      std::span<const PathPoint> paths[kLanes];
      for (uint32_t l = 0; l < kLanes; ++l) {
        // The last group is filled up with its last model. That keeps the order by size, which
        // GetMatchDist relies on; the copies' distances are dropped.
        paths[l] = path(models_.models[models_.work[models_.order[std::min(first + l, alive - 1)]].model]);
      }
      int16_t distances[kLanes];
      GetMatchDist(paths, ink, ink_count, junctions, distances);
      for (uint32_t l = 0; l < std::min<uint32_t>(kLanes, alive - first); ++l) {
        JasoModels::Work& work = models_.work[models_.order[first + l]];
        work.distance = static_cast<int16_t>(work.distance + distances[l]);
        // Stops a model if a path costs more than 35 per point on average or the sum gets too
        // large. It is left out of the strokes that follow, which saves time and keeps the 16-bit
        // sum small.
        work.stopped = distances[l] > 35 * (static_cast<int>(paths[l].size()) + ink_count) || work.distance >= kFarPath;
      }
    }
  }

  const JasoModels::Work* begin() const { return models_.work.begin(); }
  const JasoModels::Work* end() const { return models_.work.begin() + count_; }

 private:
  const JasoModels& models_ = hangul._udModels;
  uint32_t count_ = 0;
};

// Lays each stroke of the ink over the stroke of the same number in the models, then compares the
// gaps between the strokes.
void MATCH_ModelMatchingSeperateStroke(int jaso_class, const tagPREPJASO& jaso, uint16_t code) {
  const JasoModels& models = hangul._udModels;
  Comparison comparison(jaso_class, jaso, code);
  const auto stroke = [&](const tagJASOMODEL& model, int k) {
    const uint16_t* starts = &models.starts[model.udStarts + k];
    const PathPoint* points = &models.points[model.udPoints];
    return std::span(points + starts[0], points + starts[1]);
  };
  // One stroke that can't be laid over its counterpart rules out the whole model, before any
  // distance is computed.
  comparison.Keep([&](const tagJASOMODEL& model) {
    for (int k = 0; k < jaso.cSegCount; ++k) {
      const int points = static_cast<int>(stroke(model, k).size());
      if (points > kMaxPathPoints || !IsComparable(points, jaso.cSegStart[k + 1] - jaso.cSegStart[k])) return false;
    }
    return true;
  });
  for (int k = 0; k < jaso.cSegCount; ++k) {
    PathPoint ink[kMaxJasoPoints];
    MakePath(jaso.udPoints.data(), jaso.cSegStart[k], jaso.cSegStart[k + 1], ink);
    comparison.Add([&](const tagJASOMODEL& model) { return stroke(model, k); }, ink,
                   jaso.cSegStart[k + 1] - jaso.cSegStart[k],
                   IsConsonant(jaso.ucKind) ? kSeparateConsonant : kSeparate);
  }
  for (const auto& [index, distance, stopped] : comparison) {
    if (stopped) continue;
    const tagJASOMODEL& model = models.models[index];
    int sum = distance;
    for (int k = 1; k < jaso.cSegCount && !stopped; ++k) {
      const PathPoint* next = stroke(model, k).data();
      // A model's strokes lie one after another, so the point before a stroke is the end of the
      // previous one. The ink's gap is taken the same way.
      const tagKAVPOINTB gap[] = {PointOf(next[-1]), PointOf(next[0])};
      sum += MATCH_LigarturePenalty(gap, &jaso.udPoints[jaso.cSegStart[k] - 1]);
    }
    const int score = GetJasoScore(sum, jaso.ucKind, jaso.cPointCount + model.unPoints);
    if (score < kNoJaso) {
      // AddMatch doesn't check for room, so its callers have to.
      if (hangul._nMatchNum >= kFull) return;
      AddMatch(score, model, model.ucStrokes);
    }
  }
}

// For letters whose strokes were joined or broken differently than in the models: the pen's lifts
// are ignored as such and only make the junctions costlier.
void MATCH_ModelMatchingConnectedStroke(int jaso_class, const tagPREPJASO& jaso, uint16_t code) {
  const JasoModels& models = hangul._udModels;
  PathPoint ink[kMaxJasoPoints];
  MakePath(jaso.udPoints.data(), 0, jaso.cPointCount, ink);
  // Has to follow MakePath, which writes whole points and leaves this mark empty.
  for (int k = 0; k < jaso.cSegCount; ++k) ink[jaso.cSegStart[k]].is_start = -1;
  std::array<int, 3> classes;
  const int count = MATCH_GetSearchClassRange(jaso_class, classes);
  for (int c = 0; c < count; ++c) {
    Comparison comparison(classes[c], jaso, code);
    comparison.Keep([&](const tagJASOMODEL& model) {
      return model.unPoints <= kMaxPathPoints && IsComparable(model.unPoints, jaso.cPointCount);
    });
    const auto whole = [&](const tagJASOMODEL& model) {
      // The path of all strokes together is stored right after the separate strokes and has as
      // many points.
      return std::span(&models.points[model.udPoints + model.unPoints], model.unPoints);
    };
    comparison.Add(whole, ink, jaso.cPointCount, IsConsonant(jaso.ucKind) ? kConnectedConsonant : kConnectedVowel);
    for (const auto& [index, distance, stopped] : comparison) {
      // Only one path was added, so its distance is complete even for a stopped model, and the
      // limit alone decides.
      if (distance >= kFarPath) continue;
      const tagJASOMODEL& model = models.models[index];
      const int score = GetJasoScore(distance, jaso.ucKind, jaso.cPointCount + model.unPoints);
      if (score >= kNoJaso) continue;
      // Leaves this class only; with a full list the next ones end here as well.
      if (hangul._nMatchNum >= kFull) break;
      AddMatch(score, model, model.ucStrokes);
    }
  }
}

int GetDist(const tagKAVPOINTB* gap) {
  const int dx = gap[1].x - gap[0].x;
  const int dy = gap[1].y - gap[0].y;
  return kavSqrtl(static_cast<uint32_t>(dx * dx + dy * dy));
}

}  // namespace

void MATCH_ModelMatching(int jaso_class, const tagPREPJASO& jaso, uint16_t code) {
  hangul._nMatchNum = 0;
  // A negative class or missing models leave the list empty, and MATCH_GetBestMatch then answers
  // false.
  if (jaso_class < 0 || hangul._udModels.models.empty()) return;
  MATCH_ModelMatchingSeperateStroke(jaso_class, jaso, code);
  // The second way is costly and only worth it if no letter was near enough. Its matches join
  // those of the first.
  if (!hangul._nFastRecognition && MATCH_GetBestMatchScore() > 100) {
    MATCH_ModelMatchingConnectedStroke(jaso_class, jaso, code);
  }
}

// Each call takes out the nearest entry that is left, so repeated calls give the letters in order
// of distance. Answers false, with kNoJaso in `out`, when none is left.
bool MATCH_GetBestMatch(tagJASOCAND* out) {
  *out = {0, 0, kNoJaso};
  tagMATCHENTRY* best = nullptr;
  for (tagMATCHENTRY& entry : std::span(hangul._udMatchList).first(hangul._nMatchNum)) {
    if (entry.nDist >= kNoJaso) continue;
    // Of equally near ones, that with more points.
    const auto start = [&](const tagJASOMODEL& model) {
      // The points in the model's first strokes, as many as `best` has. `best` is captured by
      // reference and must be set, which the condition below checks first.
      return hangul._udModels.starts[model.udStarts + best->nStrokes];
    };
    // The number of strokes is compared before the starts, so the index stays inside the model's
    // own strokes.
    if (best == nullptr || entry.nDist < best->nDist ||
        (entry.nDist == best->nDist && entry.pudModel->ucStrokes >= best->nStrokes &&
         start(*entry.pudModel) > start(*best->pudModel))) {
      best = &entry;
    }
  }
  if (best == nullptr) return false;
  *out = {best->pudModel->unCode, best->pudModel->unAttr, best->nDist, best->nStrokes};
  // Marks the entry as used. MATCH_GetBestMatchScore no longer sees it either.
  best->nDist = kNoJaso;
  return true;
}

int MATCH_GetBestMatchScore() {
  int best = kNoJaso;
  for (int i = 0; i < hangul._nMatchNum; ++i) best = std::min(best, hangul._udMatchList[i].nDist);
  // kNoJaso if the list is empty or used up.
  return best;
}

void HMAIN_SetFastRecognition(bool fast) { hangul._nFastRecognition = fast; }
bool HMAIN_GetFastRecognition() { return hangul._nFastRecognition; }

// Finals may be any consonant. Vowels have to be the one looked for.
bool MATCH_SkipModel(int kind, uint16_t code, uint16_t model_code) {
  if (kind == kFinal) return false;
  if (kind != kInitial) return model_code != code;
  // For an initial, `code` says what vowel is tried. With this mark only three letters are left to
  // compare.
  if ((code & kSplitVowel) != 0) return model_code != kBiup && model_code != kSsangBiup && model_code != kKiuk;
  const int field = InitialOf(model_code);  // finals of two consonants
  return field == 3 || field == 5 || field == 6 || field == 20 || (field >= 10 && field <= 16);
}

// The direction from the first point to the second as 0 to range - 1: right is 0, down a quarter,
// left a half. It goes linearly along each octant and so only comes near the true angle: for a
// range of 360, (2, 1) gives 22 where the true angle is almost 27, but (1, 1) gives exactly 45.
// Equal points give 0.
int HMATCH_FowlerAngle(int x0, int y0, int x1, int y1, int range) {
  const int a = std::abs(x1 - x0);
  const int b = std::abs(y1 - y0);
  if (a == 0 && b == 0) return 0;
  // The way along the octant, and the octant that it starts from; every second one is run through backwards.
  const int part = a >= b ? b * range / a : a * range / b;
  const bool left = x1 < x0;
  const bool up = y1 < y0;
  int angle;
  if (!up) {
    angle = !left ? (a >= b ? part : 2 * range - part) : (a < b ? 2 * range + part : 4 * range - part);
  } else {
    angle = left ? (a >= b ? 4 * range + part : 6 * range - part) : (a < b ? 6 * range + part : 8 * range - part);
  }
  // Slightly above the horizontal, `part` can round down to 0, which would give the full range.
  return std::min(angle / 8, range - 1);
}

// Needs 1 to 255 points and as many places in `path`. Directions and turns come from a path in
// which points close together are merged, as tiny steps have random directions; the positions stay
// those of the ink.
void MakePath(const tagKAVPOINTB* points, int first, int end, PathPoint* path) {
  const int count = end - first;
  points += first;
  const auto length = [points](int i) {
    return std::abs(points[i + 1].x - points[i].x) + std::abs(points[i + 1].y - points[i].y);
  };
  int sum = 0;
  for (int i = 0; i + 1 < count; ++i) sum += length(i);
  // Shorter than a quarter of the mean: with 10 points and a length of 200, steps below 5.
  const auto is_short = [&](int i) { return length(i) * 4 * count < sum; };

  PathPoint merged[255];
  int merged_count = 0;
  uint8_t places[255];
  for (int i = 0; i < count;) {
    // The last point is never merged into a group, so a path of two or more points keeps at least
    // two groups and has a direction.
    int next = i + 1;
    while (next + 1 < count && is_short(next - 1)) ++next;
    int x = 0;
    int y = 0;
    for (int k = i; k < next; ++k) {
      x += points[k].x;
      y += points[k].y;
      // Remembers the group of each point, to hand the group's values back at the end.
      places[k] = static_cast<uint8_t>(merged_count);
    }
    merged[merged_count++] = {static_cast<int16_t>(x / (next - i)), static_cast<int16_t>(y / (next - i)), 0, 0, 0, 0};
    i = next;
  }
  for (int k = 0; k + 1 < merged_count; ++k) {
    merged[k].direction =
        static_cast<int16_t>(HMATCH_FowlerAngle(merged[k].x, merged[k].y, merged[k + 1].x, merged[k + 1].y, 360));
  }
  // No way leads on from the last group, so it takes over the direction that led to it.
  if (merged_count > 1) merged[merged_count - 1].direction = merged[merged_count - 2].direction;
  for (int k = 1; k + 1 < merged_count; ++k) {
    // Brought into the range above -180 up to 180: from 350 to 10 degrees is a turn of 20, not of
    // -340.
    const int turn = merged[k].direction - merged[k - 1].direction;
    merged[k].turn = static_cast<int16_t>(turn > 180 ? turn - 360 : turn <= -180 ? turn + 360 : turn);
  }
  merged[0].is_end = merged[merged_count - 1].is_end = -1;
  for (int i = 0; i < count; ++i) {
    // Copies the group's direction, turn and end mark. All points of the first group thus count as
    // ends.
    path[i] = merged[places[i]];
    path[i].x = points[i].x;
    path[i].y = points[i].y;
  }
}

// How differently the pen moved between two strokes. Each gap is the end of one stroke and the
// start of the next.
int MATCH_LigarturePenalty(const tagKAVPOINTB* model_gap, const tagKAVPOINTB* ink_gap) {
  const int model = GetDist(model_gap);
  const int ink = GetDist(ink_gap);
  const auto angle = [](const tagKAVPOINTB* g) { return HMATCH_FowlerAngle(g[0].x, g[0].y, g[1].x, g[1].y, 360); };
  const int difference = std::abs(angle(model_gap) - angle(ink_gap));
  // Gaps of 20 and 10 in clearly different directions cost 20, in similar ones only 3. Below 5 a
  // gap is too short for its direction to count.
  if (model >= 5 && ink >= 5 && std::min(difference, 360 - difference) > 40) return (model + ink) * 2 / 3;
  return std::abs(model - ink) / 3;
}

int GetJasoScore(int distance, JasoKind kind, int points) {
  // By the kind and half the points: letters of few points get large distances.
  constexpr int8_t kCorrections[][30] = {
      {0, 0, 25, 12, 17, 8, 12, 7, 7, 4, 2, 2, 2, 0, -4, 1, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
      {0, 0, 25, 16, 16, 9, 9, 5, 3, 1, -1, -1, -2, -4, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
      {0, 0, 0, 0, 8, 1, 0, -3, -2, -5, -6, -7, -11, -13, -13, -13, -13, -18, -12, -22, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
      {0, 0, 0, 24, 15, 10, 4, 1, -1, -1, 1, -1, -4, -4, 0, -2, -1, 2, -5, -5, -4, -4, -3, -3, -2, -2, 0, -3, 1, 0},
      {},
      {0, 0, 0, 25, 15, 8, 3, -1, -4, -4, -3, -3, -7, -8, -4, -5, -3, -2, -1, -1, -2, -2, -3, 2, 2, 1, 2, -3, 1, 5}};
  // Five times the mean cost per point, then the correction: in the first row, a distance of 120
  // over 12 points gives 50 + 12 = 62. `points` counts ink and model together and must not be 0.
  // The limit of 60 keeps the index within the 30 columns.
  return distance * 5 / points + (points < 60 ? kCorrections[kind][points / 2] : 0);
}

// The classes with one stroke less and one more, as far as they exist. Vowels also get their own
// class again, which consonants leave to the comparison by strokes.
int MATCH_GetSearchClassRange(int jaso_class, std::array<int, 3>& classes) {
  const int strokes = MATCH_GetStrokeNumber(jaso_class);
  const bool consonant = jaso_class < VowelClass(1, 0);
  int count = 0;
  for (int k = strokes - 1; k <= strokes + 1; ++k) {
    if (k < 1 || k > (consonant ? kMaxConsonantStrokes : kMaxVowelStrokes) || (consonant && k == strokes)) continue;
    // Classes that differ only by one stroke lie 48 apart for consonants and 3 apart for vowels.
    classes[count++] = jaso_class + (k - strokes) * (consonant ? 48 : 3);
  }
  return count;
}

// Keeps one entry per letter, that of the nearest model; of equally near ones the one with more
// points stays. The entry points to the model, so the models must stay in place as long as the
// list is used.
void AddMatch(int score, const tagJASOMODEL& model, int strokes) {
  tagMATCHENTRY* entry = hangul._udMatchList.data();
  tagMATCHENTRY* const end = entry + hangul._nMatchNum;
  while (entry != end && entry->pudModel->unCode != model.unCode) ++entry;
  if (entry == end) {
    ++hangul._nMatchNum;
  } else if (score > entry->nDist || (score == entry->nDist && model.unPoints <= entry->pudModel->unPoints)) {
    return;
  }
  *entry = {score, &model, strokes};
}

}  // namespace umber
