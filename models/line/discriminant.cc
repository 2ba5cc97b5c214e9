#include "line/discriminant.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <random>

#include "common/parallel.h"

namespace models {

namespace {

constexpr size_t kBlock = 32;  // rows that one thread works on
constexpr int kRounds = 25;    // of the iteration: the directions needn't be exact, they only have to span the space
constexpr int kSpare = 16;     // directions more than wanted make it converge faster

// Square and dense, or a list of vectors.
struct Matrix {
  Matrix(size_t rows, size_t columns) : rows(rows), columns(columns), cells(rows * columns) {}

  float* operator[](size_t row) { return &cells[row * columns]; }
  const float* operator[](size_t row) const { return &cells[row * columns]; }

  size_t rows;
  size_t columns;
  std::vector<float> cells;
};

void Add(float factor, const float* from, size_t count, float* to) {
  for (size_t i = 0; i < count; ++i) to[i] += factor * from[i];
}

double Dot(const float* a, const float* b, size_t count) {
  constexpr size_t kLanes = 16;
  float sums[kLanes] = {};
  size_t i = 0;
  for (; i + kLanes <= count; i += kLanes) {
    for (size_t k = 0; k < kLanes; ++k) sums[k] += a[i + k] * b[i + k];
  }
  for (; i < count; ++i) sums[0] += a[i] * b[i];
  return std::accumulate(sums, sums + kLanes, 0.0);
}

// Calls work(first, last) for blocks of rows.
template <typename Work>
void ForRows(size_t rows, const Work& work) {
  Parallel((rows + kBlock - 1) / kBlock,
           [&](size_t block) { work(block * kBlock, std::min(rows, (block + 1) * kBlock)); });
}

// Adds the sum of weight * v * v' over all vectors; get(i, weight) gives them.
template <typename Get>
void AddProducts(size_t count, const Get& get, Matrix* sum) {
  const size_t width = sum->columns;
  ForRows(width, [&](size_t first, size_t last) {
    std::vector<float> vector(width);
    for (size_t i = 0; i < count; ++i) {
      const float weight = get(i, vector.data());
      for (size_t row = first; row < last; ++row) {
        if (vector[row] != 0) Add(weight * vector[row], vector.data(), width, (*sum)[row]);
      }
    }
  });
}

// The lower factor L with L * L' = matrix, in its place.
void Factor(Matrix* matrix) {
  const size_t size = matrix->rows;
  for (size_t from = 0; from < size; from += kBlock) {
    const size_t to = std::min(size, from + kBlock);
    const auto eliminate = [&](size_t row) {
      float* cells = (*matrix)[row];
      for (size_t column = from; column < std::min(to, row + 1); ++column) {
        const double rest = cells[column] - Dot(cells, (*matrix)[column], column);
        cells[column] =
            static_cast<float>(column == row ? std::sqrt(std::max(rest, 1e-9)) : rest / (*matrix)[column][column]);
      }
    };
    for (size_t row = from; row < to; ++row) eliminate(row);
    ForRows(size - to, [&](size_t first, size_t last) {
      for (size_t row = first; row < last; ++row) eliminate(to + row);
    });
  }
}

// Replaces each row v by the solution x of L * x = v.
void SolveRows(const Matrix& factor, Matrix* rows) {
  ForRows(rows->rows, [&](size_t first, size_t last) {
    for (size_t row = first; row < last; ++row) {
      float* v = (*rows)[row];
      for (size_t i = 0; i < rows->columns; ++i) {
        v[i] = static_cast<float>((v[i] - Dot(factor[i], v, i)) / factor[i][i]);
      }
    }
  });
}

void Transpose(Matrix* matrix) {
  for (size_t i = 0; i < matrix->rows; ++i) {
    for (size_t j = 0; j < i; ++j) std::swap((*matrix)[i][j], (*matrix)[j][i]);
  }
}

void Orthogonalize(Matrix* rows) {
  for (size_t i = 0; i < rows->rows; ++i) {
    float* row = (*rows)[i];
    // Twice, since the first time leaves rounding errors.
    for (int pass = 0; pass < 2; ++pass) {
      for (size_t j = 0; j < i; ++j) {
        Add(static_cast<float>(-Dot(row, (*rows)[j], rows->columns)), (*rows)[j], rows->columns, row);
      }
    }
    const double length = std::sqrt(std::max(Dot(row, row, rows->columns), 1e-30));
    for (size_t k = 0; k < rows->columns; ++k) row[k] = static_cast<float>(row[k] / length);
  }
}

}  // namespace

std::vector<float> LinearDiscriminant(const FeatureTable& table, int class_count, int dimensions) {
  const size_t width = table.width;
  Matrix means(class_count, width);
  std::vector<float> counts(class_count);
  for (size_t i = 0; i < table.size(); ++i) {
    float* mean = means[table.classes[i]];
    for (size_t k = 0; k < width; ++k) mean[k] += table[i][k];
    ++counts[table.classes[i]];
  }
  // Those that many people wrote count no more than others.
  const auto total = static_cast<float>(class_count - std::count(counts.begin(), counts.end(), 0.0F));
  std::vector<float> middle(width);
  for (int c = 0; c < class_count; ++c) {
    for (size_t k = 0; k < width; ++k) means[c][k] /= std::max(1.0f, counts[c]);
    Add(1 / total, means[c], width, middle.data());
  }

  // The scatter of all samples round 0, most of whose cells are 0, less that of the means.
  Matrix within(width, width);
  AddProducts(
      table.size(),
      [&](size_t i, float* vector) {
        std::copy(table[i], table[i] + width, vector);
        return 1 / (total * counts[table.classes[i]]);
      },
      &within);
  Matrix between(width, width);
  AddProducts(
      class_count,
      [&](size_t c, float* vector) {
        std::copy(means[c], means[c] + width, vector);
        return 1 / total;
      },
      &between);
  for (size_t row = 0; row < width; ++row) {
    Add(-1, between[row], width, within[row]);
    Add(-middle[row], middle.data(), width, between[row]);
  }

  // The samples were bent by a program: where they hardly vary, people still do.
  double trace = 0;
  for (size_t k = 0; k < width; ++k) trace += within[k][k];
  for (size_t k = 0; k < width; ++k) {
    within[k][k] += static_cast<float>(trace / static_cast<double>(width) / 2);
    // Nobody subtracts the mean later, so it must not show.
    Add(10 * middle[k], middle.data(), width, within[k]);
  }

  // With within = L * L', the directions are the first eigenvectors of inverse(L) * between * inverse(L').
  Factor(&within);
  SolveRows(within, &between);
  Transpose(&between);
  SolveRows(within, &between);

  Matrix directions(std::min(width, static_cast<size_t>(dimensions + kSpare)), width);
  std::mt19937 random(1);
  for (float& cell : directions.cells) cell = static_cast<float>(random()) / 4294967296.0f - 0.5f;
  for (int round = 0; round < kRounds; ++round) {
    Orthogonalize(&directions);
    Matrix next(directions.rows, width);
    ForRows(next.rows, [&](size_t first, size_t last) {
      for (size_t row = first; row < last; ++row) {
        for (size_t k = 0; k < width; ++k) next[row][k] = static_cast<float>(Dot(between[k], directions[row], width));
      }
    });
    directions = std::move(next);
  }
  Orthogonalize(&directions);

  // x = inverse(L') * direction, from the last weight to the first.
  std::vector<float> weights(static_cast<size_t>(dimensions) * width);
  for (size_t row = 0; row < std::min<size_t>(dimensions, directions.rows); ++row) {
    float* v = directions[row];
    for (size_t i = width; i-- > 0;) {
      v[i] /= within[i][i];
      Add(-v[i], within[i], i, v);
    }
    std::copy(v, v + width, &weights[row * width]);
  }
  return weights;
}

}  // namespace models
