/*
 * Stores dense matrices row by row, starting with ones on the diagonal, and builds a spatial
 * rotation by multiplying three 4 x 4 turns, each in the plane of two axes.
 */
#include "base/values/Matrix3D.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/core/Exception.h"

namespace qox::inline Geometry {
namespace {

// Turns in the plane of two axes. Whole turns are taken off first, so that they make no difference.
Matrix Turn(double degrees, uint32_t first, uint32_t second) {
  Matrix turn(4, 4);
  if (degrees == 0) return turn;
  // Both -90 and -450 degrees give a quarter here: 0.75 - 0.5, and 1.75 cut to 0.75, less 0.5. The
  // subtraction also flips the sign of the angle, which the signs of the sines below rely on.
  const double radians = 2 * std::numbers::pi * (std::fmod(0.5 - degrees / 360, 1) - 0.5);
  turn.SetElementAt(first, first, std::cos(radians));
  turn.SetElementAt(first, second, std::sin(radians));
  turn.SetElementAt(second, first, -std::sin(radians));
  turn.SetElementAt(second, second, std::cos(radians));
  return turn;
}

}  // namespace

Matrix::Matrix(uint32_t rows, uint32_t cols) : m_rows(rows), m_cols(cols), m_elements(size_t{rows} * cols) {
  for (size_t i = 0; i < std::min(rows, cols); ++i) m_elements[i * cols + i] = 1;
}

void Matrix::SetElementAt(uint32_t row, uint32_t col, double value) {
  QOX_REQUIRE_AS("row < m_rows && col < m_cols", row < m_rows && col < m_cols,
                 "Cannot set element outside of matrix bounds!");
  m_elements[size_t{row} * m_cols + col] = value;
}

Matrix Matrix::operator*(const Matrix& other) const {
  // The inner sizes must match; the result has the rows of the left matrix and the columns of the
  // right one.
  QOX_REQUIRE_AS("A.cols == B.rows", m_cols == other.m_rows, "Cannot multiply the given matrices!");
  Matrix product(m_rows, other.m_cols);
  for (uint32_t i = 0; i < m_rows; ++i) {
    for (uint32_t j = 0; j < other.m_cols; ++j) {
      double sum = 0;
      for (uint32_t k = 0; k < m_cols; ++k) sum += (*this)(i, k) * other(k, j);
      product.SetElementAt(i, j, sum);
    }
  }
  return product;
}

// With column vectors the rightmost factor acts first. Swapping the two axes given to Turn
// reverses its direction.
Matrix3D::Matrix3D(double around_y, double around_x, double around_z)
    : Matrix(Turn(around_z, 0, 1) * Turn(around_x, 2, 1) * Turn(around_y, 2, 0)) {}

}  // namespace qox::inline Geometry
