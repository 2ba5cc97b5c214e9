// Matches a group of strokes. lane_warping.cc includes this file once for each instruction set, inside a namespace. It
// defines
//
//   LANE_COUNT        strokes in a group
//   WIDE(operation)   the name of an x86 vector operation, where vectors are wider than every processor's
//
// Every value of the warping matrix is a vector with a lane per template. Only one row of the matrix is kept: a row
// needs no more than its predecessor. A value waits for the one on its left; so that the processor has something to do
// meanwhile, a few rows are filled at once.

// 16 bits of each stroke of the group.
typedef int16_t Lanes __attribute__((vector_size(2 * LANE_COUNT)));

// GetCost: the distance of two places in each lane, times its weight. GetWeights: the row of QSLOPE_COST_TABLE for a
// code of the ink, looked up in each lane.
#ifdef WIDE
typedef decltype(WIDE(set1_epi8)(0)) Register;
INLINE Lanes GetCost(const Lanes& a, const Lanes& b, const Lanes& weights) {
  const Register x = reinterpret_cast<Register>(a);
  const Register y = reinterpret_cast<Register>(b);
  const Register distances = WIDE(sub_epi8)(WIDE(max_epu8)(x, y), WIDE(min_epu8)(x, y));
  return reinterpret_cast<Lanes>(WIDE(maddubs_epi16)(distances, reinterpret_cast<Register>(weights)));
}
INLINE Lanes GetWeights(uint32_t code, const Lanes& codes) {
  Register row;
  __builtin_memcpy(&row, kWeightRows[code].v, sizeof(row));
  return reinterpret_cast<Lanes>(WIDE(shuffle_epi8)(row, reinterpret_cast<Register>(codes)));
}
#elif defined(__aarch64__)
INLINE Lanes GetCost(const Lanes& a, const Lanes& b, const Lanes& weights) {
  const uint16x8_t distance = vpaddlq_u8(vabdq_u8(vreinterpretq_u8_s16(a), vreinterpretq_u8_s16(b)));
  return vreinterpretq_s16_u16(distance) * weights;
}
INLINE Lanes GetWeights(uint32_t code, const Lanes& codes) {
  return vreinterpretq_s16_u8(vqtbl1q_u8(vld1q_u8(kWeightRows[code].v), vreinterpretq_u8_s16(codes))) & 0xFF;
}
#else
INLINE Lanes GetCost(const Lanes& a, const Lanes& b, const Lanes& weights) {
  typedef uint8_t Bytes __attribute__((vector_size(2 * LANE_COUNT)));
  const Bytes x = reinterpret_cast<Bytes>(a);
  const Bytes y = reinterpret_cast<Bytes>(b);
  const Lanes distances = reinterpret_cast<Lanes>((x > y ? x : y) - (x < y ? x : y));
  return ((distances & 0xFF) + (distances >> 8 & 0xFF)) * weights;
}
// Computed, as not every processor looks up bytes: the weight depends on the difference of the directions only.
INLINE Lanes GetWeights(uint32_t code, const Lanes& codes) {
  const Lanes difference = (codes - static_cast<int16_t>(code)) & 7;
  const Lanes turn = difference < 8 - difference ? difference : 8 - difference;  // 0 to 4
  return turn + 1 - (turn == 3);                                                 // a lane of a comparison is 0 or -1
}
#endif

void Compare(const Outline& ink, const Outline* others, uint32_t count, uint32_t* distances) {
  for (uint32_t i = 0; i < count; ++i) {
    // A fixed number of byte differences is what the compiler knows the best vector code for.
    uint32_t distance = 0;
    for (uint32_t k = 0; k < sizeof(ink.v); ++k)
      distance += static_cast<uint32_t>(__builtin_abs(ink.v[k] - others[i].v[k]));
    distances[i] = distance;
  }
}

typedef uint32_t Points __attribute__((vector_size(4 * LANE_COUNT)));
typedef uint32_t FourPoints __attribute__((vector_size(16)));

INLINE Lanes Repeat(int16_t value) { return Lanes{} + value; }
INLINE Lanes Min(const Lanes& a, const Lanes& b) { return a < b ? a : b; }

// The strokes' points row by row, four lanes and four rows at a time.
INLINE void Gather(const StrokeGroup& group, uint32_t rows, Points* points) {
  for (uint32_t row = 0; row < rows; row += 4) {
    for (uint32_t lane = 0; lane < LANE_COUNT; lane += 4) {
      FourPoints p[4];
      for (uint32_t i = 0; i < 4; ++i) __builtin_memcpy(&p[i], group.points[lane + i] + row, sizeof(p[i]));
      const FourPoints a = __builtin_shufflevector(p[0], p[1], 0, 4, 1, 5);
      const FourPoints b = __builtin_shufflevector(p[2], p[3], 0, 4, 1, 5);
      const FourPoints c = __builtin_shufflevector(p[0], p[1], 2, 6, 3, 7);
      const FourPoints d = __builtin_shufflevector(p[2], p[3], 2, 6, 3, 7);
      const FourPoints turned[4] = {
          __builtin_shufflevector(a, b, 0, 1, 4, 5), __builtin_shufflevector(a, b, 2, 3, 6, 7),
          __builtin_shufflevector(c, d, 0, 1, 4, 5), __builtin_shufflevector(c, d, 2, 3, 6, 7)};
      for (uint32_t i = 0; i < 4; ++i) {
        __builtin_memcpy(reinterpret_cast<PackedPoint*>(points + row + i) + lane, &turned[i], sizeof(turned[i]));
      }
    }
  }
}

INLINE bool IsAny(const Lanes& lanes) {
  uint64_t parts[LANE_COUNT / 4], any = 0;
  __builtin_memcpy(parts, &lanes, sizeof(parts));
  for (const uint64_t part : parts) any |= part;
  return any != 0;
}

void Align(const InkColumns& ink, uint32_t rows, StrokeGroup* group) {
  Points points[kMaxPackedPoints];
  Gather(*group, rows, points);
  Lanes sizes;
  __builtin_memcpy(&sizes, group->sizes, sizeof(sizes));
  Lanes distances = Repeat(kFarStroke);
  Lanes last[kMaxPackedPoints + 1];  // the latest row; its last value is only read
  for (uint32_t j = 0; j <= ink.count; ++j) last[j] = Repeat(kFarStroke);

  Lanes corner = {};  // the first row starts from nothing
  for (uint32_t first = 0; first < rows; first += kRowsAtOnce) {
    Lanes places[kRowsAtOnce];
    Lanes weights[8][kRowsAtOnce];
    for (uint32_t i = 0; i < kRowsAtOnce; ++i) {
      places[i] = __builtin_convertvector(points[first + i], Lanes);
      const Lanes codes = __builtin_convertvector(points[first + i] >> 16, Lanes);
      for (uint32_t code = 0; code < 8; ++code) weights[code][i] = GetWeights(code, codes);
    }
    Lanes left[kRowsAtOnce];
    for (Lanes& value : left) value = Repeat(kFarStroke);
    Lanes above = last[0];
    Lanes least = Repeat(kFarStroke);  // of the last of these rows
    // The lesser of the values above and across is ready before the one on the left is, so that a step waits for two
    // operations only.
    Lanes before = Min(above, corner);
    for (uint32_t j = 0; j < ink.count; ++j) {
      const Lanes place = Repeat(ink.columns[j].place);
      const Lanes(&weight)[kRowsAtOnce] = weights[ink.columns[j].slope];
#pragma GCC unroll 4
      for (uint32_t i = 0; i < kRowsAtOnce; ++i) {
        const Lanes across = left[i];
        left[i] = Min(before, across) + GetCost(places[i], place, weight[i]);
        before = Min(left[i], across);
      }
      last[j] = left[kRowsAtOnce - 1];
      least = Min(least, last[j]);
      const Lanes next = last[j + 1];
      before = Min(Min(above, next), Repeat(kFarStroke));
      above = next;
    }
    corner = Repeat(kFarStroke);
    for (uint32_t i = 0; i < kRowsAtOnce; ++i) {
      distances = sizes == static_cast<int16_t>(first + i + 1) ? left[i] : distances;
    }
    // Sums only grow.
    if (!IsAny(least <= Repeat(group->limit))) break;
  }
  __builtin_memcpy(group->distances, &distances, sizeof(distances));
}
