// Strokes low in the line that may be a cedilla. They are weighed by their size before the strokes are judged, and by
// their place and crossings once those are known.
#pragma once

#include "lowlevel/types.h"

namespace lowlevel {

// Evidence from 0 to 10 for one thing against another.
struct _UM_MARKS {
  int16_t group;  // the stroke
  uint8_t top_zone;
  uint8_t bottom_zone;
  uint8_t cd_els;  // cedilla against anything else
  uint8_t els_cd;
  uint8_t cd_dot;  // cedilla against dot
  uint8_t dot_cd;
  uint8_t cd_str;  // cedilla against stroke
  uint8_t str_cd;
  uint8_t um_com;  // umlaut against comma
  uint8_t com_um;
  int8_t crosses_other;  // 0, 1, or kNone before it is known
  uint8_t position;
};

// A table of such evidence by two measures. Scales begin the classes; without a row scale only columns count.
struct BIT_MARK_TABLE_CONTROL {
  const uint32_t* table;  // the low 4 bits count
  const uint8_t* column_scale;
  int16_t column_count;
  const uint8_t* row_scale;
  int16_t row_count;
};
int FetchTableNumber(int value, const uint8_t* scale, int n);
int GetMarks(const BIT_MARK_TABLE_CONTROL* control, int row, int column);

// How many elements of a mark the stroke still has from e on. Upper turns that are only spikes don't count.
int MarkPCounter(const low_type* low, const SPEC_TYPE* e, int mark);
// Whether the way from i over j to k is open enough for a turn.
bool ShapeFilter(const low_type* low, int i, int j, int k);

}  // namespace lowlevel
