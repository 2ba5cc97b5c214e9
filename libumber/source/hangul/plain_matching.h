/*
 * Compares one letter's ink with the models of a class by dynamic time warping and scores those
 * that come near enough. The first pass pairs stroke k of the ink with stroke k of the model. If
 * no score of 100 or less results, the second takes the whole path as one piece and goes through
 * the classes of MATCH_GetSearchClassRange. Both passes run FillCosts, adjust the costs, call
 * GetDistance and leave the result to Add; lower scores are better. The two tables are shared from
 * model to model, so this order has to be kept.
 */
#pragma once

#include <algorithm>
#include <cstdlib>

#include "hangul/match.h"
#include "hangul/preprocess.h"

// The letter matcher in the obvious way, one model after the other: what MATCH_ModelMatching must agree with.
namespace umber {

class PlainLetterMatching {
 public:
  // Keeps a reference to jaso, which has to outlive the object.
  PlainLetterMatching(const tagPREPJASO& jaso, uint16_t code) : jaso_(jaso), code_(code) {}

  // Leaves the matches in hangul._udMatchList.
  void Run(int jaso_class) {
    hangul._nMatchNum = 0;
    const bool consonant = IsConsonant(jaso_.ucKind);
    ForEachModel(jaso_class, [&](const tagJASOMODEL& model) { MatchStrokes(model, consonant); });
    if (MATCH_GetBestMatchScore() <= 100) return;
    std::array<int, 3> classes;
    const int count = MATCH_GetSearchClassRange(jaso_class, classes);
    for (int c = 0; c < count; ++c) {
      // These matches join those of the first pass, which stay in the list.
      ForEachModel(classes[c], [&](const tagJASOMODEL& model) { MatchWhole(model, consonant); });
    }
  }

 private:
  static constexpr int kFar = 600;
  static constexpr int kSide = 60;

  template <typename Function>
  void ForEachModel(int jaso_class, Function function) const {
    const JasoModels& models = hangul._udModels;
    // The models of a class lie in a row. The next class's entry is their end, so an empty class
    // has two equal entries.
    for (uint32_t i = models.classes[jaso_class]; i < models.classes[jaso_class + 1]; ++i) {
      if (!MATCH_SkipModel(jaso_.ucKind, code_, models.models[i].unCode)) function(models.models[i]);
    }
  }
  // GetDistance moves at most three points on one side for one on the other, so it reaches the end
  // only if max - 1 <= 3 * (min - 1). Against 4 points there may be 10. A count of 0 fails too.
  static bool IsComparable(int a, int b) { return std::max(a, b) <= 3 * std::min(a, b) - 2; }

  void MatchStrokes(const tagJASOMODEL& model, bool consonant) {
    const uint16_t* starts = &hangul._udModels.starts[model.udStarts];
    const PathPoint* points = &hangul._udModels.points[model.udPoints];
    const auto ink_count = [this](int k) { return jaso_.cSegStart[k + 1] - jaso_.cSegStart[k]; };
    for (int k = 0; k < jaso_.cSegCount; ++k) {
      if (!IsComparable(starts[k + 1] - starts[k], ink_count(k))) return;
    }
    int total = 0;
    for (int k = 0; k < jaso_.cSegCount; ++k) {
      const int count = starts[k + 1] - starts[k];
      int distance = kFar;
      // A model stroke with more points than the table has rows keeps kFar, and the check below
      // then drops the model.
      if (count <= kSide) {
        PathPoint ink[kMaxJasoPoints];
        MakePath(jaso_.udPoints.data(), jaso_.cSegStart[k], jaso_.cSegStart[k + 1], ink);
        FillCosts(points + starts[k], count, ink, ink_count(k));
        if (consonant) {
          // The ends of a consonant's strokes weigh double. With one point on either side both
          // lines double the same cell, so 5 becomes 20.
          cost_[0][0] *= 2;
          cost_[count - 1][ink_count(k) - 1] *= 2;
        }
        distance = GetDistance(count, ink_count(k));
      }
      total += distance;
      // The weights along a path add up to count + ink_count, so 35 limits the mean cost. A stroke
      // of 6 against 8 points may come to 490.
      if (distance > 35 * (count + ink_count(k)) || total >= kFar) return;
    }
    for (int k = 1; k < jaso_.cSegCount; ++k) {
      const PathPoint* p = points + starts[k];
      // The jump of the pen between two strokes, from the last point of one to the first of the
      // next. The ink's pair can be passed as a pointer since its segments lie back to back.
      const tagKAVPOINTB gap[] = {{static_cast<uint8_t>(p[-1].x), static_cast<uint8_t>(p[-1].y)},
                                  {static_cast<uint8_t>(p[0].x), static_cast<uint8_t>(p[0].y)}};
      total += MATCH_LigarturePenalty(gap, &jaso_.udPoints[jaso_.cSegStart[k] - 1]);
    }
    Add(total, model);
  }

  void MatchWhole(const tagJASOMODEL& model, bool consonant) {
    // The points for this pass follow those for the stroke by stroke one and are equal in number.
    const PathPoint* points = &hangul._udModels.points[model.udPoints + model.unPoints];
    const int count = model.unPoints;
    const int ink_count = jaso_.cPointCount;
    if (count > kSide || !IsComparable(count, ink_count)) return;
    PathPoint ink[kMaxJasoPoints];
    MakePath(jaso_.udPoints.data(), 0, ink_count, ink);
    FillCosts(points, count, ink, ink_count);
    const auto starts = jaso_.cSegStart.begin();
    const auto is_start = [&](int j) {
      return std::find(starts, starts + jaso_.cSegCount, j) != starts + jaso_.cSegCount;
    };
    for (int i = 0; i < count; ++i) {
      for (int j = 0; j < ink_count; ++j) {
        int& cost = cost_[i][j];
        const bool model_start = points[i].is_start != 0;
        if (model_start && is_start(j) && consonant) cost *= 2;
        // A cost of 20 becomes 132, and from 254 on it is cut to kFar. For a consonant, a model's
        // stroke start inside an ink stroke keeps its plain cost.
        if (model_start && !is_start(j) && !consonant) cost = std::min(2 * cost + 92, kFar);
        if (!model_start && is_start(j)) cost = std::min(2 * cost + 92, kFar);
      }
    }
    const int distance = GetDistance(count, ink_count);
    if (distance < kFar) Add(distance, model);
  }

  void Add(int distance, const tagJASOMODEL& model) const {
    const int score = GetJasoScore(distance, jaso_.ucKind, jaso_.cPointCount + model.unPoints);
    if (score < kNoJaso) AddMatch(score, model, model.ucStrokes);
  }

  void FillCosts(const PathPoint* model, int count, const PathPoint* ink, int ink_count) {
    constexpr int kDirection[] = {0, 1, 2, 3, 4, 5, 7, 9, 11, 14, 17, 20, 23};
    constexpr int kTurn[] = {0, 0, 4, 8, 16, 32, 48, 64, 80, 96, 112, 128, 144};
    // The difference the short way round, in steps of 15 degrees: 350 and 10 are 20 apart, which
    // is step 1. The largest, 180, is step 12, the last entry of both tables.
    const auto steps = [](int a, int b) { return std::min(std::abs(a - b), 360 - std::abs(a - b)) / 15; };
    for (int i = 0; i < count; ++i) {
      for (int j = 0; j < ink_count; ++j) {
        const PathPoint& a = model[i];
        const PathPoint& b = ink[j];
        const int direction = kDirection[steps(a.direction, b.direction)];
        const bool end = a.is_end != 0 || b.is_end != 0;
        // With x 4 apart, y 10 apart, directions 30 and turns 45 degrees apart, this is 4 + 9 + 1
        // + 8 = 22. Where either point is an end, the turn is left out: 4 + 9 + 2 = 15.
        cost_[i][j] = std::abs(a.x - b.x) + 9 * std::abs(a.y - b.y) / 10 +
                      (end ? direction : direction / 2 + kTurn[steps(a.turn, b.turn)]);
      }
    }
  }

  int GetDistance(int rows, int columns) {
    // The columns row i may use: reachable from the first cell, with the last cell still in reach.
    // For 4 by 4, row 1 has columns 1 and 2, row 3 column 3 alone.
    const auto first = [&](int i) { return std::max((i + 2) / 3, columns + 2 - 3 * (rows - i)); };
    const auto last = [&](int i) { return std::min(3 * i, columns - 1 - (rows + 1 - i) / 3); };
    const auto c = [this](int i, int j) { return cost_[i][j]; };
    total_[0][0] = 2 * c(0, 0);
    for (int i = 1; i < rows; ++i) {
      for (int j = first(i); j <= last(i); ++j) {
        int best = kFar;
        const auto from = [&](int di, int dj, auto way) {
          const int row = i - di;
          const int column = j - dj;
          // Cells outside the band may hold totals of an earlier model and must not be read. The
          // costs come as a function, run after this check, because their indexes could be
          // negative before it.
          const bool reached = row == 0 ? column == 0 : row > 0 && column >= first(row) && column <= last(row);
          if (reached) best = std::min(best, total_[row][column] + way());
        };
        from(1, 1, [&] { return 2 * c(i, j); });
        // A diagonal step takes its cost twice and a straight one once, so a move weighs di + dj
        // whichever way it goes.
        from(2, 1, [&] { return c(i, j) + std::min(2 * c(i - 1, j), c(i - 1, j - 1) + c(i, j)); });
        from(3, 1, [&] {
          return c(i, j) + std::min({2 * c(i - 2, j) + c(i - 1, j), c(i - 2, j - 1) + 2 * c(i - 1, j),
                                     c(i - 2, j - 1) + c(i - 1, j - 1) + c(i, j)});
        });
        from(1, 2, [&] { return c(i, j) + std::min(2 * c(i, j - 1), c(i - 1, j - 1) + c(i, j)); });
        from(1, 3, [&] {
          return c(i, j) + std::min({2 * c(i, j - 2) + c(i, j - 1), c(i - 1, j - 2) + 2 * c(i, j - 1),
                                     c(i - 1, j - 2) + c(i - 1, j - 1) + c(i, j)});
        });
        total_[i][j] = best;
      }
    }
    return total_[rows - 1][columns - 1];
  }

  const tagPREPJASO& jaso_;
  const uint16_t code_;
  int cost_[kSide][kSide];
  int total_[kSide][kSide];
};

}  // namespace umber
