// Words for tests: strokes drawn as lines between given points.
#pragma once

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <string>
#include <vector>

#include "lowlevel/lowlevel.h"

namespace lowlevel {

struct TestWord {
  std::vector<PS_point_type> trace = {{0, kPenLift}};
  rc_type rc = {};
  xrdata_type xrdata = {};

  // English text; unless it is to be found, on a line of 80 units that ends at y = 260.
  explicit TestWord(bool line_given = true) {
    rc.mark_classes = 1;
    rc.rec_flags = kTextFlags;
    rc.language = kEnglish;
    if (line_given) {
      rc.exp_upper_conf = rc.exp_base_conf = 100;
      rc.exp_line_height = 80;
      rc.exp_baseline = 260;
    }
    AllocXrdata(&xrdata, kMaxXr);
  }
  ~TestWord() { FreeXrdata(&xrdata); }
  TestWord(const TestWord&) = delete;
  TestWord& operator=(const TestWord&) = delete;

  // A stroke through these points with one every 4 units.
  TestWord& Stroke(std::initializer_list<PS_point_type> corners) { return Stroke(std::vector<PS_point_type>(corners)); }
  TestWord& Stroke(const std::vector<PS_point_type>& corners) {
    for (size_t i = 0; i < corners.size(); ++i) {
      const PS_point_type to = corners[i], from = corners[i ? i - 1 : 0];
      const int steps = std::max(static_cast<int>(std::hypot(to.x - from.x, to.y - from.y) / 4), 1);
      for (int k = 1; k <= steps; ++k) {
        trace.push_back({static_cast<int16_t>(from.x + (to.x - from.x) * k / steps),
                         static_cast<int16_t>(from.y + (to.y - from.y) * k / steps)});
      }
    }
    trace.push_back({0, kPenLift});
    return *this;
  }

  int Analyze() {
    rc.trace = trace.data();
    rc.point_count = static_cast<int16_t>(trace.size());
    return low_level(trace.data(), &xrdata, &rc);
  }
  // The string as text, or "failed".
  std::string Text() { return Analyze() ? "failed" : XrText(xrdata); }
};

}  // namespace lowlevel
