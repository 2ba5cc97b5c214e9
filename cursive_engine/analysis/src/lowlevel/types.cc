#include "lowlevel/types.h"

namespace lowlevel {

const int16_t xr_type_merits[64] = {0x40, 0x40,  0x40,  0x40,  0x40,  0x40, 0x02, 0x02, 0x02, 0x02, 0x82, 0x02, 0x02,
                                    0x02, 0x02,  0x02,  0x82,  0x02,  0x02, 0x01, 0x01, 0x01, 0x01, 0x81, 0x01, 0x01,
                                    0x01, 0x01,  0x01,  0x81,  0x01,  0x01, 0x0A, 0x0A, 0x06, 0x06, 0x09, 0x09, 0x05,
                                    0x05, 0x102, 0x102, 0x101, 0x101, 0x14, 0x04, 0x14, 0x18, 0x08, 0x18, 0,    0,
                                    0x20, 0,     0x20,  0,     0,     0,    0x20, 0x20, 0x02, 0,    0,    0};

const uint8_t penlDefX[64] = {0, 6, 4, 4, 2, 0, 4, 8, 8, 4,  4, 2, 4, 4, 8, 8, 4, 4, 2,  4, 8, 8,
                              4, 4, 2, 4, 4, 8, 8, 4, 4, 2,  8, 8, 2, 8, 8, 8, 8, 8, 10, 6, 6, 10,
                              4, 2, 6, 0, 2, 4, 0, 0, 2, 10, 6, 0, 0, 0, 6, 6, 4, 4, 0,  0};

const uint8_t penlDefX_German[64] = {0, 6, 4, 4, 2, 6, 4, 8, 8, 4,  4, 2, 4, 4, 8, 8, 4, 4, 2,  4, 8, 8,
                                     4, 4, 2, 4, 4, 8, 8, 4, 4, 2,  8, 8, 2, 8, 8, 8, 8, 8, 10, 6, 6, 10,
                                     2, 2, 8, 8, 2, 2, 8, 8, 2, 10, 6, 0, 0, 4, 6, 6, 4, 4, 0,  0};

const uint8_t penlDefH[16] = {0, 4, 4, 2, 0, 0, 0, 0, 0, 0, 0, 2, 4, 4, 0, 0};

// Distances and tolerances of the steps, in line units unless they are squares: 0 squared distance of the filters, 5
// tolerance of turning points, 6 that of the other projections; the crossing and loop steps read the rest.
const int16_t const1[26] = {10, 4,  260, 1,  1, 8,  10, 35, 30, 35, 12, 2, 32,
                            8,  14, 25,  32, 6, 10, 35, 12, 2,  10, 35, 8, 0};

}  // namespace lowlevel
