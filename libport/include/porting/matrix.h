#pragma once

#include <utility>

#include "porting/array.h"

namespace kavrin {

// A dense matrix, row by row. Without memory it has no rows and no columns.
template <typename T>
class Matrix : public BuiltinBase {
 public:
  Matrix() = default;
  Matrix(uint32_t rows, uint32_t columns) {
    const size_t count = size_t{rows} * columns;
    if (cells_.Reserve(count) && cells_.Resize(count)) {
      rows_ = rows;
      columns_ = columns;
    }
  }

  uint32_t rows() const { return rows_; }
  uint32_t columns() const { return columns_; }
  T& At(uint32_t row, uint32_t column) { return cells_[size_t{row} * columns_ + column]; }
  const T& At(uint32_t row, uint32_t column) const { return cells_[size_t{row} * columns_ + column]; }

 private:
  MutableArray<T> cells_;
  uint32_t rows_ = 0;
  uint32_t columns_ = 0;
};

// The cells (i, j), i <= j, of a square matrix, row by row; (j, i) names the same cell. In the framework cell (i, j)
// stands for the parts i to j of a line.
template <typename T>
class TriangularMatrix : private MutableArray<T> {
  using Array = MutableArray<T>;

 public:
  TriangularMatrix() = default;
  // A copy that finds no memory has dimension 0.
  TriangularMatrix(const TriangularMatrix& other)
      : Array(other), dimension_(Array::size() == other.Array::size() ? other.dimension_ : 0) {}
  TriangularMatrix(TriangularMatrix&& other) noexcept { Swap(other); }
  TriangularMatrix& operator=(TriangularMatrix other) noexcept {
    Swap(other);
    return *this;
  }

  // The cells in order, for those who handle them all.
  using Array::operator new;
  using Array::operator delete;
  using Array::begin;
  using Array::data;
  using Array::end;
  using Array::size;

  uint32_t dimension() const { return dimension_; }

  // Makes a matrix of n * n, its cells value-initialised; false, and no cells, without memory.
  bool Resize(uint32_t n) {
    Array::Clear();
    dimension_ = 0;
    const uint64_t count = uint64_t{n} * (uint64_t{n} + 1) / 2;
    if (!Array::Reserve(count) || !Array::Resize(count)) return false;
    dimension_ = n;
    return true;
  }

  void Clear() {
    Array::Clear();
    dimension_ = 0;
  }

  T& At(uint32_t i, uint32_t j) { return Array::operator[](Index(i, j)); }
  const T& At(uint32_t i, uint32_t j) const { return Array::operator[](Index(i, j)); }

  void Swap(TriangularMatrix& other) noexcept {
    Array::Swap(other);
    std::swap(dimension_, other.dimension_);
  }

 private:
  size_t Index(uint32_t a, uint32_t b) const {
    const size_t i = std::min(a, b);
    const size_t j = std::max(a, b);
    return i * dimension_ + j - i * (i + 1) / 2;
  }

  uint32_t dimension_ = 0;
};

}  // namespace kavrin
