/*
 * Computes the feature vector of a character by drawing its strokes into a 64 by 64 map and then
 * looking at the map along rows, columns and diagonals. A cell holds one bit for each of eight
 * directions in which the pen passed it. The constructor does all the work, and Get hands out the
 * result. Order matters there: the first measurements see the strokes alone, then the jumps
 * between strokes are drawn into the same map, and the remaining measurements see both.
 */
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "line_engine/features.h"

namespace line_engine {

// The features cell by cell, as one would write them down. Tests and the benchmark hold the shipped ones against them.
class PlainFeatures {
 public:
  // `ink` is on the grid.
  PlainFeatures(const Script& script, int type, const InkPoint* ink) : m_script(script), m_out(FeatureSize(type)) {
    for (const InkPoint* p = ink; !p->IsInkEnd(); p++) {
      if (!p->IsMark() && !p[1].IsMark()) Draw(p[0], p[1]);
    }
    // Draws the way from the last point of a stroke to the first of the next, as if the pen had
    // stayed down.
    const auto link = [&] {
      for (const InkPoint* p = ink; !p->IsInkEnd(); p++) {
        if (!p->IsMark() && p[1].IsStrokeEnd() && !p[2].IsMark()) Draw(p[0], p[2]);
      }
    };
    if (type == 1) {
      Sides(0, 8);
      Diagonals(256);
      return;
    }
    Sides(0, 4);
    if (type < 4) {
      Diagonals(256);
    } else if (type == 4) {
      LongDiagonals(256, 16, false);
      CountSides(512);
    } else {
      Middle(256);
      LongDiagonals(352, 16, true);
      CountSides(640);
    }
    link();
    // Each block starts where the one before ends. For type 4, CountSides fills 512 to 607,
    // Presence 608 to 863, Blocks 864 to 1059, and the diagonals follow at 1060. For type 5 the
    // same blocks start at 640, 736, 992 and 1188.
    const int at = type < 4 ? 768 : type == 4 ? 608 : 736;
    Presence(at);
    if (type > 2) Blocks(at + 256);
    if (type == 4) CountWholeDiagonals(1060);
    if (type == 5) CountDiagonalEnds(1188);
  }

  const std::vector<uint8_t>& Get() const { return m_out; }

 private:
  // Steps along the longer axis with an error term. Bits go round from right (0x01) by way of down
  // (0x04), left (0x10) and up (0x40), so opposite directions lie four bits apart. Coordinates
  // must be below 64.
  void Draw(InkPoint a, InkPoint b) {
    if (a == b) return;
    int x = a.x, y = a.y;
    const int dx = b.x - a.x, dy = b.y - a.y, ax = std::abs(dx), ay = std::abs(dy);
    const int sx = (dx > 0) - (dx < 0), sy = (dy > 0) - (dy < 0);
    if (ax >= ay) {
      const int straight = sx == 1 ? 0x01 : 0x10;
      const int diagonal = sx == 1 ? (sy == 1 ? 0x02 : 0x80) : (sy == 1 ? 0x08 : 0x20);
      int e = 2 * ay - ax;
      for (int i = 0; i <= ax; i++) {
        if (e >= 0) {
          m_map[y][x] |= diagonal;
          // Also fills the cell beside a diagonal step, so that a diagonal look can't slip through
          // the line. From 10,10 to 12,11 the cells are 10,10, 11,10, 11,11 and 12,11. The last
          // step is left out, as it would go past the end point.
          if (i < ax) m_map[y][x + sx] |= diagonal;
          x += sx, y += sy, e += 2 * ay - 2 * ax;
        } else {
          m_map[y][x] |= straight;
          x += sx, e += 2 * ay;
        }
      }
    } else {
      const int straight = sy == 1 ? 0x04 : 0x40;
      const int diagonal = sy == 1 ? (sx == 1 ? 0x02 : 0x08) : (sx == 1 ? 0x80 : 0x20);
      int e = 2 * ax - ay;
      for (int i = 0; i <= ay; i++) {
        if (e >= 0) {
          m_map[y][x] |= diagonal;
          if (i < ay) m_map[y][x + sx] |= diagonal;
          x += sx, y += sy, e += 2 * ax - 2 * ay;
        } else {
          m_map[y][x] |= straight;
          y += sy, e += 2 * ax;
        }
      }
    }
  }

  void Add(int cell, int at, int stride) {
    // Each direction bit counts in a feature of its own, `stride` apart.
    for (int b = 0; b < 8; b++) m_out[at + b * stride] += cell >> b & 1;
  }

  // Counts the first inked cell on the way and the first one after a gap, the latter `layer`
  // further on. In the cells 0 A B 0 C, A and C count, but B doesn't, being part of the same
  // stroke.
  void Enter(int x, int y, int dx, int dy, int n, int at, int stride, int layer) {
    int i = 0;
    const auto cell = [&](int k) { return m_map[y + k * dy][x + k * dx]; };
    while (i < n && !cell(i)) i++;
    if (i == n) return;
    Add(cell(i), at, stride);
    for (i++; i < n; i++) {
      if (cell(i) && !cell(i - 1)) return Add(cell(i), at + layer, stride);
    }
  }

  void Sides(int at, int bands) {
    const int order[2][4] = {{0, 2, 1, 3}, {0, 1, 2, 3}};  // left, right, top, bottom
    // The second order applies only with four bands; eight bands keep left, top, right, bottom.
    const int* place = order[bands == 4 && m_script.right_before_top];
    for (int i = 0; i < 64; i++) {
      const int z = at + i * bands / 64;
      Enter(0, i, 1, 0, 32, z + place[0] * bands, 4 * bands, 32 * bands);
      Enter(63, i, -1, 0, 32, z + place[1] * bands, 4 * bands, 32 * bands);
      Enter(i, 0, 0, 1, 32, z + place[2] * bands, 4 * bands, 32 * bands);
      Enter(i, 63, 0, -1, 32, z + place[3] * bands, 4 * bands, 32 * bands);
    }
  }

  void Diagonals(int at) {
    for (int i = 0; i < 64; i++) {
      // Each look covers about half of its diagonal: the one from 0,i down to the right has 64 - i
      // cells, of which 32 - i / 2 are visited. Positions such as 3 - z run backwards so that
      // numbering goes on around a corner.
      const int z = i >> 4, h = i >> 1;
      Enter(0, i, 1, 1, 32 - h, at + 3 - z, 32, 256);
      Enter(i, 0, 1, 1, 32 - h, at + 4 + z, 32, 256);
      Enter(i, 0, -1, 1, h + 1, at + 8 + z, 32, 256);
      Enter(63, i, -1, 1, 32 - h, at + 12 + z, 32, 256);
      Enter(i, 63, -1, -1, h + 1, at + 16 + z, 32, 256);
      Enter(63, i, -1, -1, h + 1, at + 23 - z, 32, 256);
      Enter(0, i, 1, -1, h + 1, at + 24 + z, 32, 256);
      Enter(i, 63, 1, -1, 32 - h, at + 28 + z, 32, 256);
    }
  }

  void LongDiagonals(int at, int stride, bool layered) {
    const auto look = [&](int x, int y, int dx, int dy, int n, int position) {
      if (layered) {
        Layers(x, y, dx, dy, 32, at + position, stride, 96, 3);
      } else {
        Enter(x, y, dx, dy, n, at + position, stride, 128);
      }
    };
    for (int i = 0; i < 64; i++) {
      const int z = i >> 4, h = i >> 1;
      // Only diagonals of at least 33 cells are used, so the 32 cells of a layered look fit into
      // the map.
      if (i < 32) {
        look(0, i, 1, 1, 32 - h, 1 - z);
        look(i, 0, 1, 1, 32 - h, 2 + z);
        look(63, i, -1, 1, 32 - h, 4 + z);
        look(i, 63, 1, -1, 32 - h, 6 + z);
      } else {
        look(i, 0, -1, 1, h + 1, 6 + z);
        look(i, 63, -1, -1, h + 1, 8 + z);
        look(63, i, -1, -1, h + 1, 15 - z);
        look(0, i, 1, -1, h + 1, 12 + z);
      }
    }
  }

  static int Orientation(int dx, int dy) { return !dy ? 0 : !dx ? 2 : dx == dy ? 1 : 3; }

  void Layers(int x, int y, int dx, int dy, int n, int at, int stride, int layer, int layers) {
    // Both directions along the look itself. They are ignored, which leaves six bits to store.
    const int own = 0x11 << Orientation(dx, dy);
    int left = n - 1;
    for (int m = 0; m < layers; m++) {
      if (m) {
        if (left <= 2) return;
        // The next layer begins two cells on but costs three of the remaining steps. After a hit
        // at cell 5 of 32 it starts at cell 7 and reaches cell 30 at most. No gap is needed
        // between layers.
        left -= 3;
        x += 2 * dx, y += 2 * dy;
      }
      while (!(m_map[y][x] & ~own)) {
        if (--left < 0) return;
        x += dx, y += dy;
      }
      for (int b = 0, j = 0; b < 8; b++) {
        if (own >> b & 1) continue;
        m_out[at + m * layer + j++ * stride] += m_map[y][x] >> b & 1;
      }
    }
  }

  void Middle(int at) {
    for (int i = 0; i < 64; i++) {
      // Either way fills eight positions: four bands of rows and four of columns through the
      // middle half, or two bands from each side of the square from 16 to 47, up to its centre.
      if (!m_script.central_square) {
        Layers(16, i, 1, 0, 32, at + (i >> 4), 8, 48, 2);
        Layers(i, 16, 0, 1, 32, at + 4 + (i >> 4), 8, 48, 2);
      } else if (i < 32) {
        const int z = at + (i >> 4);
        Layers(16, 16 + i, 1, 0, 16, z, 8, 48, 2);
        Layers(16 + i, 16, 0, 1, 16, z + 2, 8, 48, 2);
        Layers(47, 16 + i, -1, 0, 16, z + 4, 8, 48, 2);
        Layers(16 + i, 47, 0, -1, 16, z + 6, 8, 48, 2);
      }
    }
  }

  void Presence(int at) {
    const auto find = [&](int x, int y, int dx, int dy, int position) {
      int seen = 0;
      // Gathers all directions met in half a line and stops early once all eight are there.
      for (int k = 0; k < 32 && seen != 255; k++) seen |= m_map[y + k * dy][x + k * dx];
      Add(seen, at + position, 32);
    };
    const int right = m_script.right_before_top ? 8 : 16, top = 24 - right;
    for (int i = 0; i < 64; i++) {
      find(0, i, 1, 0, i >> 3);
      find(63, i, -1, 0, right + (i >> 3));
      find(i, 0, 0, 1, top + (i >> 3));
      find(i, 63, 0, -1, 24 + (i >> 3));
    }
  }

  void Count(int x, int y, int dx, int dy, int n, int at, int stride) {
    for (int k = 0; k < n; k++) {
      const int cell = m_map[y + k * dy][x + k * dx];
      if (!cell) continue;
      for (int pair = 0, j = 0; pair < 4; pair++) {
        if (pair == Orientation(dx, dy)) continue;
        // A cell passed in both opposite directions counts twice.
        m_out[at + j++ * stride] += (cell >> pair & 1) + (cell >> pair >> 4 & 1);
      }
    }
  }
  void Halve(int at) {
    // The 96 features are three orientations at 32 positions. A count of 9 becomes 4, and one of
    // 40 is capped at 16.
    for (int i = at; i < at + 96; i++) m_out[i] = std::min(m_out[i] / 2, 16);
  }

  void CountSides(int at) {
    for (int i = 0; i < 64; i++) {
      Count(0, i, 1, 0, 32, at + (i >> 3), 8);
      Count(63, i, -1, 0, 32, at + 24 + (i >> 3), 8);
      Count(i, 0, 0, 1, 32, at + 48 + (i >> 3), 8);
      Count(i, 63, 0, -1, 32, at + 72 + (i >> 3), 8);
    }
    Halve(at);
  }

  void CountDiagonalEnds(int at) {
    for (int i = 0; i < 32; i++) {
      const int z = at + (i >> 3);
      Count(0, i, 1, 1, 32, z, 4);
      Count(i, 0, 1, 1, 32, z + 12, 4);
      Count(63, i, -1, 1, 32, z + 24, 4);
      Count(63 - i, 0, -1, 1, 32, z + 36, 4);
      Count(63, 63 - i, -1, -1, 32, z + 48, 4);
      Count(63 - i, 63, -1, -1, 32, z + 60, 4);
      Count(0, 63 - i, 1, -1, 32, z + 72, 4);
      Count(i, 63, 1, -1, 32, z + 84, 4);
    }
    Halve(at);
  }

  void CountWholeDiagonals(int at) {
    for (int i = 0; i < 32; i++) {
      const int z = at + (i >> 2);
      // Follows the diagonal to its far end, unlike CountDiagonalEnds, which takes 32 cells from
      // either end.
      Count(0, i, 1, 1, 64 - i, z, 8);
      Count(i, 0, 1, 1, 64 - i, z + 24, 8);
      Count(63, i, -1, 1, 64 - i, z + 48, 8);
      Count(63 - i, 0, -1, 1, 64 - i, z + 72, 8);
    }
    Halve(at);
  }

  void Blocks(int at) {
    static constexpr int kMask[4][8] = {
        {1, 1, 1, 1, 1, 1, 1, 1}, {1, 2, 2, 2, 2, 2, 2, 1}, {1, 2, 3, 3, 3, 3, 2, 1}, {1, 2, 3, 4, 4, 3, 2, 1}};
    for (int row = 0; row < 7; row++) {
      for (int column = 0; column < 7; column++) {
        for (int y = 0; y < 16; y++) {
          for (int x = 0; x < 16; x++) {
            // Blocks of 16 cells start every 8 and so overlap by half; the last one ends at 8 * 6
            // + 15 = 63.
            const int cell = m_map[8 * row + y][8 * column + x];
            // The mask has one weight for 2 by 2 cells, and its four rows are mirrored for the
            // lower half. Cell 6,6 weighs 4, a corner 1.
            const int weight = kMask[std::min(y / 2, 7 - y / 2)][x / 2];
            for (int j = 0; j < 4; j++) {
              if (cell & 0x11 << j) m_out[at + (7 * row + column) * 4 + j] += weight;
            }
          }
        }
      }
    }
    // The root flattens large sums and is cut to a whole number: 99 becomes 9.
    for (int i = at; i < at + 196; i++) m_out[i] = static_cast<uint8_t>(std::sqrt(m_out[i]));
  }

  const Script& m_script;
  // Row first: m_map[y][x].
  std::array<std::array<uint8_t, 64>, 64> m_map{};
  std::vector<uint8_t> m_out;
};

}  // namespace line_engine
