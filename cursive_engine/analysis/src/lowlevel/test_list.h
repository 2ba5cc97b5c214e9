// Single steps for tests: strokes in line units, and an element list written as text.
//
//   TestList list;
//   list.Stroke({{100, 10134}, {100, 10214}});
//   list.Read("BEG.IU 1-3 @1 4, ANGLE 5-9 @7, END.ID 20-22 @22 9+");
//   analize_sticks(&list.low);
//   EXPECT_EQ(list.Text(), "...");
//
// An element is its mark, its shape if it has one, its points, the characteristic one, and zone and turn (+ clockwise,
// - counter-clockwise).
#pragma once

#include <string>
#include <vector>

#include "lowlevel/elements.h"
#include "lowlevel/filter.h"
#include "lowlevel/geometry.h"
#include "lowlevel/prepare.h"
#include "lowlevel/test_word.h"

namespace lowlevel {

// Prepares a low_type for a single step of the analysis and shows the result as text. Stroke or
// SetTrace supplies a trace and what is measured from it, Read supplies the elements, and Text
// writes the elements in the notation that Read takes, so a test can compare strings after the
// step. The constructor ties low to the storage at the end of the struct. Strokes add up in one
// trace, and each call works through the whole of it again.
struct TestList {
  rc_type rc = {};
  low_type low = {};

  TestList() {
    rc.language = kEnglish;
    rc.mark_classes = 1;
    rc.rec_flags = kTextFlags;
    low.rc = &rc;
    low.specl = elements_.data();
    low.specl_max = kMaxElements;
    low.marked_idx = marked_;
    low.marked_max = kMaxMarked;
    low.groups = groups_;
    low.group_max = kMaxStrokes;
    for (int i = 0; i < 4; ++i) low.buffers[i] = {buffers_[i].data(), kBufferSize};
    low.x = low.x_init = x_.data();
    low.y = low.y_init = y_.data();
    InitSpecl(&low, kMaxElements);
  }
  // low holds pointers into this very object (rc, marked_, groups_ and the vectors), so a copy
  // would go on working in the storage of the first.
  TestList(const TestList&) = delete;
  TestList& operator=(const TestList&) = delete;

  // As the analysis resamples them: with a point every three units.
  void SetTrace(const std::vector<PS_point_type>& trace) {
    // The count has 16 bits and x_ and y_ have kBufferSize entries, so a trace must fit both.
    low.n_points = static_cast<int16_t>(trace.size());
    trace_to_xy(low.x, low.y, low.n_points, trace.data());
    Errorprov(&low);
    Filt(&low, 10, 0);
    InitGroupsBorder(&low, 1);
    GetLowDataRect(&low);
    DefLineThresholds(&low);
  }
  void Stroke(const std::vector<PS_point_type>& corners) {
    // Appends to the strokes drawn before. From (100, 10134) to (100, 10214) are 80 units, so 20
    // points follow the first one; with a pen lift on either side a first stroke makes a trace of
    // 23.
    word_.Stroke(corners);
    // SetTrace fills whatever low.x and low.y point to, so they go back to the start of their own
    // storage first.
    low.x = x_.data();
    low.y = y_.data();
    SetTrace(word_.trace);
  }

  void Read(const std::string& text) {
    InitSpecl(&low, kMaxElements);
    // Steps over the comma and one space: in "BEG.IU 1-3 @1 4, ANGLE" the comma is at 15 and the
    // next element is read from 17. Without the space its first letter would be lost.
    for (size_t at = 0; at < text.size();
         at = text.find(',', at) == std::string::npos ? text.size() : text.find(',', at) + 2) {
      // These values stay for the parts that an element leaves out. The longest mark with the
      // longest shape, as in HATCH_CROSS.UU2, has 15 letters and just fits with its final zero.
      char name[16] = "", turn = 0;
      int first = 0, last = 0, point = kNone, zone = 0;
      // Scanning stops at the first part that doesn't match, so "ANGLE 5-9 @7," keeps zone 0.
      // After "@1 4," the turn receives the comma, which counts as no turn below.
      std::sscanf(text.c_str() + at, "%15s %d-%d @%d %d%c", name, &first, &last, &point, &zone, &turn);
      const std::string full = name;
      const size_t dot = full.find('.');
      const int place = zone | (turn == '+' ? kTurnClockwise : turn == '-' ? kTurnCounter : 0);
      Mark(&low, Find(kMarks, full.substr(0, dot)), dot == std::string::npos ? 0 : Find(kShapes, full.substr(dot + 1)),
           place, 0, first, last, point, kNone);
    }
  }

  std::string Text() const {
    std::string text;
    for (const SPEC_TYPE* e = low.specl->next; e; e = e->next) {
      if (!text.empty()) text += ", ";
      for (const Name& n : kMarks) text += n.value == e->mark ? n.name : "";
      for (const Name& n : kShapes) text += e->shape && n.value == e->shape ? std::string(".") + n.name : "";
      text += " " + std::to_string(e->first) + "-" + std::to_string(e->last);
      // Without a characteristic point the zone and turn are left out too, since Read can only
      // reach them behind the @ part.
      if (e->point1 == kNone) continue;
      text += " @" + std::to_string(e->point1);
      const int turn = e->place & kTurnBits;
      // Tests the whole place, not just the zone: a turn in zone 0 comes out as " 0+", because
      // Read needs a number before the sign.
      if (e->place) text += " " + std::to_string(e->place & kZoneBits);
      text += turn == kTurnClockwise ? "+" : turn == kTurnCounter ? "-" : "";
    }
    return text;
  }

 private:
  struct Name {
    const char* name;
    int value;
  };
  static constexpr Name kMarks[] = {{"NEW", EMPTY},
                                    {"MIN", MIN},
                                    {"MAX", MAX},
                                    {"STROKE", STROKE},
                                    {"CROSS", CROSS},
                                    {"HATCH", HATCH},
                                    {"DOT", DOT},
                                    {"STICK", STICK},
                                    {"ANGLE", ANGLE},
                                    {"BEG", BEG},
                                    {"END", END},
                                    {"DROP", DROP},
                                    {"HATCH_CROSS", HATCH_CROSS}};
  static constexpr Name kShapes[] = {{"ZZ", ZZ},   {"UU", UU},   {"IU", IU},   {"GU", GU},   {"O", O},     {"GD", GD},
                                     {"ID", ID},   {"UD", UD},   {"XT", XT},   {"AN1", AN1}, {"ST", ST},   {"AN2", AN2},
                                     {"ZZ2", ZZ2}, {"ZZ3", ZZ3}, {"ZZ4", ZZ4}, {"DUR", DUR}, {"UU2", UU2}, {"UD2", UD2},
                                     {"AN3", AN3}, {"AN4", AN4}, {"UL1", UL1}, {"CDL", CDL}, {"DR2", DR2}};
  template <size_t N>
  static int Find(const Name (&names)[N], const std::string& name) {
    // A name that isn't in the table gives 0, so a misspelt shape reads like none at all.
    for (const Name& n : names) {
      if (name == n.name) return n.value;
    }
    return 0;
  }

  TestWord word_;
  std::vector<SPEC_TYPE> elements_ = std::vector<SPEC_TYPE>(kMaxElements);
  // Members are initialized in the order of declaration: x_ must stand before y_ and buffers_,
  // which start as copies of it with storage of their own.
  std::vector<int16_t> x_ = std::vector<int16_t>(kBufferSize), y_ = x_;
  std::vector<int16_t> buffers_[4] = {x_, x_, x_, x_};
  int16_t marked_[kMaxMarked];
  POINTS_GROUP groups_[kMaxStrokes];
};

}  // namespace lowlevel
