/*
 * Checks where the cells of full and triangular matrices lie in memory, and that a matrix whose
 * cells couldn't be allocated has dimension 0.
 */
#include "porting/matrix.h"

#include <gtest/gtest.h>

#include "porting/string.h"
#include "support/failing_allocator.h"

namespace kavrin {
namespace {

TEST(MatrixTest, LiesRowByRow) {
  Matrix<int> matrix(2, 3);
  EXPECT_EQ(matrix.At(1, 2), 0);
  // Row 1 of 3 columns starts at 3, so column 2 lies at 5.
  EXPECT_EQ(&matrix.At(1, 2) - &matrix.At(0, 0), 5);

  support::FailingAllocator exhausted(1, true);
  const Matrix<int> none(2, 3);
  EXPECT_EQ(none.rows() + none.columns(), 0u);
}

TEST(TriangularMatrixTest, HoldsTheUpperHalfRowByRow) {
  TriangularMatrix<int> matrix;
  ASSERT_TRUE(matrix.Resize(3));
  EXPECT_EQ(matrix.size(), 6u);
  // Both (i, j) and (j, i) lead to one cell: 3 + 2 + 1 = 6 cells for dimension 3.
  const int kIndex[3][3] = {{0, 1, 2}, {1, 3, 4}, {2, 4, 5}};
  for (int i = 0; i < 3; ++i) {
    for (int j = 0; j < 3; ++j) EXPECT_EQ(&matrix.At(i, j) - matrix.data(), kIndex[i][j]) << i << ' ' << j;
  }
}

TEST(TriangularMatrixTest, HasNoDimensionWithoutCells) {
  TriangularMatrix<String> matrix;
  ASSERT_TRUE(matrix.Resize(3));
  matrix.At(1, 2) = "x";
  TriangularMatrix<String> copy(matrix);
  EXPECT_EQ(copy.At(2, 1), "x");

  support::FailingAllocator exhausted(1, true);
  EXPECT_EQ(TriangularMatrix<String>(matrix).dimension(), 0u);
  // A failed Resize gives up the old cells too.
  EXPECT_FALSE(copy.Resize(4));
  EXPECT_EQ(copy.dimension() + copy.size(), 0u);
  EXPECT_FALSE(copy.Resize(UINT32_MAX));
}

}  // namespace
}  // namespace kavrin
