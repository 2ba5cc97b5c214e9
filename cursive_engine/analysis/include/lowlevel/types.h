// The records of the joined-writing analysis: a word's points, its element list on the way, and its string at the end.
//
// Everything is plain data, passed by pointer. Coordinates are 16 bits wide and y grows downward. A point whose y is -1
// is a pen lift: it separates two strokes and has no position. Its x is 0, or a note that a stroke was cut there.
// Functions answer 0 for success and 1 for failure unless they say otherwise; -2 means "no point", "no stroke".
#pragma once

#include <cstdint>
#include <functional>

namespace lowlevel {

// Raise it with every change that gives some word another string: letter prototypes are strings of this analysis, and
// those of another version are stale.
inline constexpr int kAnalysisVersion = 3;

inline constexpr int kPenLift = -1;
inline constexpr int kNone = -2;

// Limits of one word.
inline constexpr int kMaxPoints = 8002;
inline constexpr int kBufferSize = kMaxPoints + 1;
inline constexpr int kMaxFilteredPoints = kBufferSize - 7;  // more are cut off
inline constexpr int kMaxElements = 640;                    // with the list head
inline constexpr int kMaxStrokes = 50;
inline constexpr int kMaxMarked = 50;
inline constexpr int kMaxSegments = 200;
inline constexpr int kMaxXr = 160;  // with the terminator
inline constexpr int kMaxSticks = 80;

// Line units, in which the analysis works once it has found the writing line: 80 units are the height of a small
// letter.
inline constexpr int kUpperLine = 10134;
inline constexpr int kBaseLine = 10214;
inline constexpr int kLineUnits = kBaseLine - kUpperLine;

struct PS_point_type {
  int16_t x;
  int16_t y;
};

// An empty box has left = top = 32767 and right = bottom = 0.
struct _RECT {
  int16_t left;
  int16_t top;
  int16_t right;
  int16_t bottom;
  bool operator==(const _RECT&) const = default;
};
inline constexpr _RECT kEmptyRect = {32767, 32767, 0, 0};

// A run of the caller's points that belongs to a letter.
struct Part_of_letter {
  int16_t first;
  int16_t last;
};

// One stroke of the working trajectory.
struct POINTS_GROUP {
  int16_t first;
  int16_t last;
  _RECT box;
};

enum Language : int32_t {
  kEnglish = 1,
  kFrench = 2,
  kGerman = 3,
  kSpanish = 4,
  kItalian = 5,
  kSwedish = 6,
  kNorwegian = 7,
  kDutch = 8,
  kDanish = 9,
  kPortuguese = 10,
  kFinnish = 13,
};

// Bits of rc_type::rec_flags.
inline constexpr uint16_t kFixedScale = 0x01;     // take the expected line, measure no slant
inline constexpr uint16_t kTextLine = 0x10;       // look for the line of text; without it, of digits
inline constexpr uint16_t kLineOnly = 0x40;       // stop when the line is found
inline constexpr uint16_t kKeepStrokes = 0x400;   // join no close strokes
inline constexpr uint16_t kDigitsInText = 0x800;  // joins no close strokes either
inline constexpr uint16_t kPunctuation = 0x8000;  // marks may be punctuation
inline constexpr uint16_t kTextFlags = 0x8032;    // what the recogniser sets for text

enum LineMode : int16_t { kTextMode = 16, kNumberMode = 32 };
inline constexpr int16_t kDigitsOnly = 2;  // rc_type::rec_mode

// The control block of the word being recognised. Its owner fills it, the analysis writes back what it found.
struct rc_type {
  uint16_t mark_classes;  // bits 1, 2, 4, 8: which marks the language puts over and beside letters
  uint16_t rec_flags;
  int16_t rec_mode;
  int16_t line_mode;  // written: LineMode
  int16_t point_count;
  PS_point_type* trace;        // PreprocessTrajectory shears its x in place
  _RECT trace_box;             // written by PreprocessTrajectory
  int16_t slope;               // x units per 100 units of height
  uint8_t border_samples[20];  // written: 10 pairs (upper, lower border), 0 to 255 over the word's box
  _RECT ink_box;               // the word's ink
  int16_t filter_step;         // written: tolerance of the turning points from which the line was found
  // The line that the word is expected on. Confidences go to 100; two of 100 mean that it is taken as it is.
  int16_t exp_line_height;
  int16_t exp_baseline;
  int16_t exp_upper_conf;
  int16_t exp_base_conf;
  // Written: the line found.
  int16_t line_height;
  int16_t baseline;
  int16_t upper_conf;
  int16_t base_conf;
  const int32_t* ws_results;  // the word segmentation's record or null; its third word is a slant, 0 for none
  int32_t language;
  const std::function<bool()>* stop;  // asked now and then; once it answers true, the analysis fails. Null for none
  bool Stopped() const { return stop != nullptr && (*stop)(); }
};

// What an element of the list is.
enum Mark : uint8_t {
  EMPTY = 0,         // the list's head
  MIN = 1,           // upper turning point: y is least
  MAX = 3,           // lower turning point
  STROKE = 5,        // a piece of a stroke: a bar within it, or a slash arc
  CROSS = 6,         // pair: two parts of the trajectory cross
  HATCH = 7,         // a stroke taken for a bar
  DOT = 8,           // a stroke taken for a dot
  STICK = 9,         // pair: the pen went back on its own line
  HATCH_CROSS = 10,  // pair: a separate mark crosses another stroke
  ANGLE = 11,
  BEG = 16,  // a stroke's first point
  MINX = 17,
  MAXX = 19,
  END = 32,    // a stroke's last point
  MIND1 = 33,  // least x + y
  MAXD1 = 35,
  MIND2 = 49,  // least x - y
  MAXD2 = 51,
  DROP = 68,  // a break between strokes
};

// What it looks like. 0 until the element list is prepared.
enum Shape : uint8_t {
  ZZ = 1,  // break
  UU = 2,  // upper: round
  IU = 3,  // upper: pointed
  GU = 4,  // upper: loop
  O = 5,
  GD = 6,    // lower: loop
  ID = 7,    // lower: pointed
  UD = 8,    // lower: round
  UUT1 = 9,  // upper arc with a tail
  UUT2 = 10,
  UDT1 = 11,  // lower arc with a tail
  UDT2 = 12,
  XT = 13,   // bar
  AN1 = 14,  // angle
  STR = 15,  // short stroke
  ST = 16,   // dot
  AN2 = 17,
  ZZ2 = 18,  // breaks
  ZZ3 = 19,
  ZZ4 = 20,
  DUR = 21,  // upper, right side
  UR2 = 22,
  UL1 = 23,  // upper, left side
  UL2 = 24,
  DR1 = 25,  // lower, right side
  DR2 = 26,
  CDL = 27,  // lower, left side
  DDL = 28,
  GS1 = 29,  // small loops: above, below, left, right
  GS2 = 30,
  GS3 = 31,
  GS4 = 32,
  UU2 = 33,  // arcs within a loop
  UD2 = 34,
  S_ARC = 35,  // downstrokes: s-shaped, its mirror image, bulging right, bulging left
  Z_ARC = 36,
  D_ARC = 37,
  C_ARC = 38,
  HM = 39,   // along a slash arc
  AN3 = 40,  // side turn of a downstroke
  AN4 = 41,  // side turn of an upstroke
};

// SPEC_TYPE::place: a height zone, 1 (top) to 13, and the turn's direction.
inline constexpr uint8_t kZoneBits = 0x0F;
inline constexpr uint8_t kTurnBits = 0x30;
inline constexpr uint8_t kTurnClockwise = 0x10;
inline constexpr uint8_t kTurnCounter = 0x20;

// An element of a word's list. Array order is the order in which elements were made, next and prev follow the
// trajectory. An element that left the list keeps its fields: the partner of a crossing is read in the array slot
// behind its element, linked or not. So never sort or close up the array.
struct SPEC_TYPE {
  uint8_t mark;
  uint8_t shape;
  uint8_t place;
  uint8_t extra;  // bits whose meaning depends on the shape
  int16_t first;
  int16_t last;
  int16_t point1;  // the characteristic point
  int16_t point2;
  SPEC_TYPE* next;
  SPEC_TYPE* prev;
  int32_t blank;  // END, while the writing line is sought: width of the blanks before this stroke
};

// A stroke, or a nearly straight part of one, as the bar and dot tests see it: segments.h.
struct _SDS_TYPE {
  int16_t mark;
  int16_t first;
  int16_t last;
  int16_t xmax;
  int16_t xmin;
  int16_t ymax;
  int16_t ymin;
  int16_t chord;
  int16_t slope;
  int16_t dist_neg;
  int16_t idx_neg;
  int16_t dist_pos;
  int16_t idx_pos;
  int16_t dist_far;
  int16_t idx_far;
  int32_t length;
  int16_t far_ratio;
  int16_t len_ratio;
  int16_t share;
};

struct _SDS_CONTROL_TYPE {
  int16_t capacity;
  int16_t stroke_first;
  int16_t count;
  _SDS_TYPE* records;
};

// Strokes low in the line that may be a cedilla: marks.h.
struct _UM_MARKS;
struct _UM_MARKS_CONTROL {
  _UM_MARKS* marks;
  int16_t capacity;
  int16_t count;
  int16_t cross_start;  // array index of the first element that the crossing search made
  int16_t angle_start;  // and of the first that the angle search made
};

struct BUF_DESCR {
  int16_t* ptr;
  int16_t size;
};

// The state of one word's analysis. It lives for one call of low_level.
struct low_type {
  rc_type* rc;
  // 0, 1: x and y of the filtered trajectory. 2: index of each of its points in the caller's trace. 3: scratch.
  BUF_DESCR buffers[4];
  const PS_point_type* trace;
  int16_t max_points;
  int16_t* x_init;  // copies of the caller's x and y
  int16_t* y_init;
  int16_t* x;  // what the analysis works on: x_init, y_init or buffers 0 and 1
  int16_t* y;
  int16_t n_points;
  SPEC_TYPE* specl;  // element 0 is the head
  int16_t specl_max;
  int16_t specl_len;
  int16_t specl_last;   // the list's last element
  int16_t* marked_idx;  // elements of mark STROKE, HATCH, DOT, as they were made
  int16_t marked_count;
  int16_t marked_max;
  POINTS_GROUP* groups;
  int16_t group_count;
  int16_t group_max;
  int16_t bad_group;  // strokes done before the element list was full; 32767 if it never was
  _UM_MARKS_CONTROL* uml_data;
  _SDS_CONTROL_TYPE* sds;
  int16_t stick_count;
  POINTS_GROUP* cross_buf;
  int16_t slope;  // x units per 100 units of height, positive when the word leans right
  int16_t writing_step;
  int16_t writing_step_state;  // 0 measured, 1 the default, 2 measured from few strokes
  _RECT box;
  int16_t hz_bound[13];  // lower bounds of the height zones
  int16_t circle_limit;
  int16_t zz_dist_limit;
};

// Codes of the string.
enum XrCode : uint8_t {
  X_NONE,
  X_BR,
  X_BR2,
  X_BR3,
  X_BR4,
  X_BR5,
  X_IU,
  X_UU_1,
  X_UU2_1,
  X_UUT1_1,
  X_UUT2_1,
  X_IU_BEG,
  X_IU_STK,
  X_IU_2,
  X_UU_2,
  X_UU2_2,
  X_UUT1_2,
  X_UUT2_2,
  X_IU_END,
  X_ID_2,
  X_UD_2,
  X_UD2_2,
  X_UDT1_2,
  X_UDT2_2,
  X_ID_END,
  X_ID_STK,
  X_ID,
  X_UD_1,
  X_UD2_1,
  X_UDT1_1,
  X_UDT2_1,
  X_ID_BEG,
  X_DUR,
  X_UR2,
  X_UL1,
  X_UL2,
  X_DR1,
  X_DR2,
  X_CDL,
  X_DDL,
  X_GU,
  X_GS1,
  X_GS2,
  X_GD,
  X_GS3,
  X_AN1,
  X_C_ARC,
  X_D_ARC,
  X_AN2,
  X_GS4,
  X_S_ARC,
  X_Z_ARC,
  X_ST,
  X_STR,
  X_XT_NEAR,
  X_55,
  X_56,
  X_HM,
  X_XT,
  X_ST_UML,
  X_AN3,
  X_AN4,
  X_ST_CED,
  X_63,
};

inline constexpr uint8_t kLetterEnd = 0x01;       // a letter may end with this element
inline constexpr uint8_t kSticksOutRight = 0x02;  // a bar that goes on beyond its letter
inline constexpr uint8_t kStrokeEdge = 0x80;      // first or last element of a stroke

// An element of the string. The search compares its first seven bytes.
struct xrd_el_type {
  uint8_t type;  // XrCode; 0 ends the string
  uint8_t flags;
  uint8_t penalty;  // what leaving it out costs
  uint8_t height;   // 1 to 15 against its neighbours, 0 without any
  uint8_t shift;    // the same sideways
  uint8_t orient;   // the pen's direction: 0 right, 8 up, 16 left, 24 down
  uint8_t link;     // how the pen goes on to the next element: 6 straight
  uint8_t aux;
  int16_t point;  // these are indices of the caller's trace
  int16_t first;
  int16_t last;
  _RECT box;
  bool operator==(const xrd_el_type&) const = default;
};

struct xrdata_type {
  int32_t count;
  int32_t capacity;
  xrd_el_type* elements;
};

// Bits of xr_type_merits.
enum XrMerit : int16_t {
  kXrLower = 0x01,
  kXrUpper = 0x02,
  kXrLeft = 0x04,
  kXrRight = 0x08,
  kXrNeither = 0x10,
  kXrMovable = 0x20,
  kXrBreak = 0x40,
  kXrEndedArc = 0x80,
  kXrLoop = 0x100,
};
extern const int16_t xr_type_merits[64];

// What leaving out an element costs by code (German has its own), and what its height zone adds.
extern const uint8_t penlDefX[64];
extern const uint8_t penlDefX_German[64];
extern const uint8_t penlDefH[16];

}  // namespace lowlevel
