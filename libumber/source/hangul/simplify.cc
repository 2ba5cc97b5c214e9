#include <cstdlib>

#include "common/calls.h"
#include "hangul/preprocess.h"

// A line's ink with few points: each stroke's ends, where it turns back in x or y, and between these the point that
// lies farthest from the way. What is smaller than the noise of a hand goes.
namespace umber {
namespace {

constexpr int kNoise = 4;
constexpr int kMaxTurns = 500;

bool IsNear(const tagKAVPOINT& a, const tagKAVPOINT& b) {
  return std::abs(a.x - b.x) <= kNoise && std::abs(a.y - b.y) <= kNoise;
}

enum TurnType : uint8_t { kStrokeEnd, kTurnX, kTurnY };
struct Turn {
  int index;
  TurnType type;
};

class TurnList {
 public:
  TurnList(const tagKAVPOINT* points, int first, int last) : points_(points) {
    Add(first, kStrokeEnd);
    if (last > first + 1) WORD_CheckXYTurn(first, last);
    if (count_ > 1 && IsNear(points[turns_[count_ - 1].index], points[last])) --count_;
    turns_[count_++] = {last, kStrokeEnd};
  }
  int count() const { return count_; }
  int operator[](int i) const { return turns_[i].index; }

 private:
  void Add(int index, TurnType type) {
    if (count_ < kMaxTurns - 1) turns_[count_++] = {index, type};
  }

  void WORD_CheckXYTurn(int first, int last) {
    const tagKAVPOINT* p = points_;
    bool right = p[first].x < p[first + 1].x;
    bool down = p[first].y < p[first + 1].y;
    int latest = first;
    // A small swing after a turn of the same kind undoes that.
    const auto turn = [&](int i, TurnType type, int distance) {
      const TurnType before = turns_[count_ - 1].type;
      if (distance > kNoise || (before != type && before != kStrokeEnd)) {
        Add(i, type);
      } else if (before == type) {
        --count_;
      }
    };
    for (int i = first + 1; i < last; ++i) {
      if (p[i] == p[i + 1]) continue;
      const tagKAVPOINT from = p[latest];
      if (right ? p[i].x > p[i + 1].x : p[i].x < p[i + 1].x) {
        turn(i, kTurnX, std::abs(from.x - p[i].x));
        right = !right;
      }
      if (down ? p[i].y > p[i + 1].y : p[i].y < p[i + 1].y) {
        turn(i, kTurnY, std::abs(from.y - p[i].y));
        down = !down;
      }
      latest = turns_[count_ - 1].index;
    }
  }

  const tagKAVPOINT* points_;
  int count_ = 0;
  Turn turns_[kMaxTurns];
};

// Writes a stroke's points and answers their number. There are never more than the stroke has, or 2.
int WORD_GetSegmentationResult(const tagKAVPOINT* points, const TurnList& turns, tagKAVPOINT* out) {
  int n = 0;
  out[n++] = points[turns[0]];
  for (int j = 1; j < turns.count(); ++j) {
    const int before = turns[j - 1];
    const tagKAVPOINT& p = points[turns[j]];
    if (IsNear(p, out[n - 1])) continue;
    if (turns[j] - before > 2 && p != points[before]) {
      const int middle = PREP_GetMiddlePoint(points, before, turns[j]);
      if (middle != 0 && !IsNear(points[middle], points[before])) {
        out[n++] = points[middle];
        if (IsNear(p, out[n - 1])) continue;
      }
    }
    out[n++] = p;
  }
  const tagKAVPOINT& last = points[turns[turns.count() - 1]];
  if (n == 1) {
    out[n++] = last;
  } else {
    out[n - 1] = last;
  }
  return n;
}

}  // namespace

void WORD_Preprocessing(const tagKAVINK& in, tagKAVINK& out) {
  out.nStrokes = in.nStrokes;
  out.nPoints = 0;
  out.unStrokeEnd[0] = 0;
  for (int s = 0; s < in.nStrokes; ++s) {
    const int first = in.unStrokeEnd[s];
    const int last = in.unStrokeEnd[s + 1] - 1;
    // A stroke of one point gets two, which a full record has no room for.
    if (last > first) {
      out.nPoints +=
          WORD_GetSegmentationResult(in.udPoints, TurnList(in.udPoints, first, last), &out.udPoints[out.nPoints]);
    } else if (last == first) {
      out.udPoints[out.nPoints++] = in.udPoints[first];
    }
    out.unStrokeEnd[s + 1] = static_cast<uint16_t>(out.nPoints);
  }
}

}  // namespace umber
