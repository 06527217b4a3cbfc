// Small dense matrices, and the rotation of shapes in space.
#pragma once

#include <cstdint>
#include <vector>

namespace qox::inline Geometry {

class Matrix {
public:
  Matrix(uint32_t rows, uint32_t cols);  // 1 on the diagonal, 0 elsewhere

  void SetElementAt(uint32_t row, uint32_t col, double value);
  double operator()(uint32_t row, uint32_t col) const { return m_elements[size_t{row} * m_cols + col]; }
  Matrix operator*(const Matrix& other) const;
  uint32_t Rows() const noexcept { return m_rows; }
  uint32_t Cols() const noexcept { return m_cols; }

private:
  uint32_t m_rows;
  uint32_t m_cols;
  std::vector<double> m_elements;  // row by row
};

// 4 x 4: turns around y, then x, then z, by angles in degrees.
class Matrix3D : public Matrix {
public:
  Matrix3D(double around_y, double around_x, double around_z);
};

}  // namespace qox::inline Geometry
