// The two borders of the writing line, as points taken from the turning points of the filtered trajectory and as a
// height at every point of the caller's trace.
//
// While the line is sought, elements hold other values than later. shape: what became of a turning point (Role). place:
// a turning point's or, in END, a stroke's class (Class). END's blank: the width of the blanks before the stroke.
#pragma once

#include <array>

#include "lowlevel/types.h"

namespace lowlevel {

enum Role : uint8_t {
  kTailMinimum = 13,
  kOnLine = 'd',
  kBelowLine = 'e',
  kAboveLine = 'f',
  kInsideLine = 'g',
  kAddedToLine = 'n',
  kRejected = 'o',
};

enum Class : uint8_t {
  kPlain = 1,
  kLevelStroke = 2,
  kUnderBar = 3,
  kDotStroke = 4,
  kUnderDot = 5,
  kLoopTop = 6,
  kLateStroke = 7,
  kPunctuationStroke = 8,
  kLeadInMax = 9,
  kLeadOutMin = 10,
  kLeadInMin = 11,
  kLeadOutMax = 12,
  kReversedMax = 61,
  kHiddenMax = 62,
  kHiddenMin = 63,
  // Strokes of numbers.
  kLowCurve = 201,
  kUpright = 202,
  kLevel = 203,
  kCrossed = 204,
  kJoined = 205,
  kBesideUpright = 206,  // a turning point
  kRightBracket = 207,
  kLeftBracket = 208,
};

// Suspicions about a border point. A negated code means that it went back to the line.
enum Suspicion : int16_t {
  kBump = 20,  // above its neighbours: a point, two, more
  kDip = 30,   // below them
  kBumpPair = 40,
  kDipPair = 50,
  kBumpRun = 60,
  kDipRun = 70,
  kUnder = 101,  // below the lower line
  kOver = 102,   // above the upper line
  kInside = 103,
  kAdded = 110,
};

struct EXTR {
  int16_t susp;
  int16_t x;
  int16_t y;
  int16_t orig;     // index in the caller's trace
  int32_t x_shift;  // blanks up to this point, which distances along the border leave out
  SPEC_TYPE* spec;  // null for points copied from the other border
};

// Sorted by x once it is complete. A full one takes no more points.
struct Border {
  std::array<EXTR, 100> points;
  int count = 0;
  EXTR& operator[](int i) { return points[i]; }
  const EXTR& operator[](int i) const { return points[i]; }
  EXTR& last() { return points[count - 1]; }
  const EXTR& last() const { return points[count - 1]; }
  bool Insert(int at, const EXTR& e);
  void Erase(int code);  // all points with this suspicion
  void Clear();          // their suspicions
  bool Has(int code) const;
};

inline const int16_t* FilteredX(const low_type* low) { return low->buffers[0].ptr; }
inline const int16_t* FilteredY(const low_type* low) { return low->buffers[1].ptr; }
inline int Original(const low_type* low, int i) { return low->buffers[2].ptr[i]; }
inline int YOf(const low_type* low, const SPEC_TYPE* e) { return FilteredY(low)[e->point1]; }
inline int XOf(const low_type* low, const SPEC_TYPE* e) { return FilteredX(low)[e->point1]; }
inline bool IsMin(const SPEC_TYPE* e) { return e && e->mark == MIN; }
inline bool IsMax(const SPEC_TYPE* e) { return e && e->mark == MAX; }
inline bool IsTurn(const SPEC_TYPE* e) { return IsMin(e) || IsMax(e); }
// A quarter, rounded to the nearest.
inline int Quarter(int v) { return (v + 2) >> 2; }

// --- Points (borderpoints.cc). `lower` and `upper` have a value for every point of the trace, 0 at pen lifts.

// Points that may carry the line: 1 when there are more than a border can hold. `all` counts what was left out, too.
int extract_all_extr(low_type* low, int kind, Border* border, int* all);
int extract_num_extr(low_type* low, int kind, Border* border);
void sort_extr(Border* border);
// Heights between neighbouring upper and lower points; 1 for more than 200.
int extract_ampl(const low_type* low, int16_t (&values)[200], int* count);
int calc_average(const int16_t* values, int count);
int calc_mediana(const int16_t* values, int count);
int point_of_smooth_bord(int i, const Border& border, const low_type* low, int half_width);
void smooth_d_bord(const Border& border, const low_type* low, int half_width, int32_t* lower);
void smooth_u_bord(const Border& border, const low_type* low, int half_width, int32_t* upper, const int32_t* lower);
bool sub_max_to_line(low_type* low, Border* border, const int32_t* lower, int depth);
bool insert_line_extr(const low_type* low, SPEC_TYPE* e, Border* border);
void del_tail_min(const low_type* low, Border* border, const int32_t* lower, bool second);
// The trace's points by x, one for each x.
int fill_i_point(int16_t* list, const low_type* low);
void calc_med_heights(const low_type* low, const Border& upper_points, const Border& lower_points, const int32_t* upper,
                      const int32_t* lower, const int16_t* list, int list_count, int* height, int* upper_line,
                      int* base_line);
// Extends a border by the other's points beyond its first (side 16) or last one (side 32).
void correct_narrow_ends(Border* border, const Border& other, int delta, int side);

// --- Points that don't belong to the line (bordercheck.cc)

struct LineChecks {
  int kind;
  int all;  // turning points of that kind
  int step = 0;
  int amplitude = 0;
  int mean_amplitude = 0;
  int max_amplitude = 0;
  int first_x = 0;
  int last_x = INT16_MAX;
  int direction = 0;  // what the position check of a first pass said
  bool second = false;
  const int32_t* lower = nullptr;
  int upper_height = 0;  // of the tallest upper point
  int bar_height = 0;    // of the letters that a bar crosses
  bool upper_flag = false;
  bool lower_flag = false;
};

bool bord_correction(low_type* low, Border* border, const LineChecks& checks);
void num_bord_correction(const low_type* low, Border* border, const LineChecks& checks);
void find_gaps_in_line(const low_type* low, Border* border, const LineChecks& checks, bool relaxed, bool strict);
// Groups of up to `largest` + 1 points. With slant it allows for that of their strokes.
void find_glitches_in_line(const low_type* low, Border* border, const LineChecks& checks, int largest, bool relaxed,
                           bool strict, bool slant);
int calc_ampl(const low_type* low, const EXTR& e, int kind);

// --- The line as a whole (lineposition.cc)

// How badly the line fits the word, 0 for well. Directions are -1, 0 or 1 and stay unless there is a reason.
int line_pos_mist(low_type* low, int upper_line, int base_line, int height, int upper_count, const Border& lower_points,
                  int* upper_direction, int* lower_direction, const int32_t* upper, const int32_t* lower, bool second);
bool numbers_in_text(low_type* low, const int32_t* upper, const int32_t* lower);
// Whether no other part of the stroke passes beyond a turning point.
bool extrs_open(const low_type* low, const SPEC_TYPE* e, int kind, int depth);

// --- Classes of strokes and turning points (strokeclass.cc)

struct StrokeClasses {
  int strokes = 0;
  int safe_bar_height = 0;  // of minima under a bar that don't run leftward
  int bar_height = 0;       // of all of them
  bool short_strokes = false;
};
StrokeClasses classify_strokes(low_type* low, int amplitude, int max_amplitude, int amplitude_count);
int classify_num_strokes(low_type* low, int* height);
bool straight_stroke(int begin, int end, const int16_t* x, const int16_t* y, int k);
int curve_com_or_brkt(const low_type* low, const SPEC_TYPE* end_element, int begin, int end, int k, int mode);

}  // namespace lowlevel
