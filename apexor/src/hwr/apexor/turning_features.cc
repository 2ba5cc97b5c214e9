// Features that follow a stroke's y and find where it turns: a top turn, where the pen stops rising and starts to fall,
// and a bottom turn, where it stops falling and starts to rise (y grows downwards).

#include <algorithm>
#include <cstdlib>

#include "hwr/apexor/character_features.h"
#include "hwr/apexor/feature_measures.h"

namespace SCRB {
namespace {

// Points at either end of a stroke in which the paired features see no turn.
constexpr int kEnd = 3;

// A turn test sees the point and its neighbours. Of a level stretch the loose tests take the last point, the others
// the first one.
using TurnTest = bool (*)(int before, int y, int after);
bool IsTop(int before, int y, int after) { return before > y && y <= after; }
bool IsBottom(int before, int y, int after) { return before < y && y >= after; }
bool IsLooseTop(int before, int y, int after) { return before >= y && y < after; }
bool IsLooseBottom(int before, int y, int after) { return before <= y && y > after; }

struct TurnPair {
  tagPoint first;
  tagPoint second;
  int height = 0;  // 0: no pair found
};

// The pair of a first and a later second turn with the largest vertical distance. A first turn on the left or top edge
// (a coordinate of 0) counts as none: the trained models rest on it.
TurnPair FindLargestPair(const vector<tagPoint>& p, TurnTest is_first, TurnTest is_second) {
  TurnPair best;
  tagPoint first = {0, 0};
  for (int i = kEnd; i < static_cast<int>(p.size()) - kEnd; ++i) {
    if (is_first(p[i - 1].y, p[i].y, p[i + 1].y)) {
      first = p[i];
    } else if (first.x != 0 && first.y != 0 && is_second(p[i - 1].y, p[i].y, p[i + 1].y)) {
      const int height = std::abs(first.y - p[i].y);
      if (height > best.height) best = {first, p[i], height};
    }
  }
  return best;
}

// The direction of a vector on the scale -1000 to 1000 for a half turn either way.
int32_t AngleFraction(int dy, int dx) { return std::clamp(MathHelper::Atan2(dy, dx) * 1000 / 31412, -1000, 1000); }

int32_t HeightValue(int height) { return std::min(height * 20 - 1000, 1000); }

// The largest distances from the stroke's start to a bottom turn before index `end`, each axis for itself.
struct Depth {
  int dx = 0;
  int dy = 0;
};
Depth FindDepth(const vector<tagPoint>& p, int end) {
  Depth depth;
  for (int i = 1; i < end; ++i) {
    if (!IsBottom(p[i - 1].y, p[i].y, p[i + 1].y)) continue;
    depth.dx = std::max(depth.dx, std::abs(p[i].x - p[0].x));
    depth.dy = std::max(depth.dy, std::abs(p[i].y - p[0].y));
  }
  return depth;
}

}  // namespace

ResultCode Feature_YConvexCave(const Ink::Stroke& stroke, int32_t* value) {
  *value = HeightValue(FindLargestPair(stroke.m_points, IsTop, IsBottom).height);
  return kSuccess;
}

ResultCode Feature_YConcaveVex(const Ink::Stroke& stroke, int32_t* value) {
  *value = HeightValue(FindLargestPair(stroke.m_points, IsBottom, IsTop).height);
  return kSuccess;
}

ResultCode Feature_YConvexCaveAngle(const Ink::Stroke& stroke, int32_t* value) {
  constexpr int32_t kNoPair = 250;  // as a pair that lies on the diagonal
  const TurnPair pair = FindLargestPair(stroke.m_points, IsLooseTop, IsBottom);
  *value = pair.height == 0 ? kNoPair : AngleFraction(pair.first.y - pair.second.y, pair.first.x - pair.second.x);
  return kSuccess;
}

ResultCode Feature_YConcaveVexAngle(const Ink::Stroke& stroke, int32_t* value) {
  const TurnPair pair = FindLargestPair(stroke.m_points, IsLooseBottom, IsTop);
  if (pair.height == 0) return kStateMissing;
  *value = AngleFraction(pair.second.y - pair.first.y, pair.second.x - pair.first.x);
  return kSuccess;
}

ResultCode Feature_YConcave(const Ink::Stroke& stroke, int32_t* value) {
  const vector<tagPoint>& p = stroke.m_points;
  *value = HeightValue(FindDepth(p, static_cast<int>(p.size()) / 2).dy);
  return kSuccess;
}

ResultCode Feature_YConcaveAngle(const Ink::Stroke& stroke, int32_t* value) {
  const vector<tagPoint>& p = stroke.m_points;
  const Depth depth = FindDepth(p, static_cast<int>(p.size()) - 1);
  *value = AngleFraction(depth.dy, depth.dx);
  return kSuccess;
}

}  // namespace SCRB
