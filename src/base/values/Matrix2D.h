// Affine matrices: (x, y) becomes (a x + c y + h, b x + d y + v).
#pragma once

#include <string>

namespace qox::inline Geometry {

class Matrix2D {
public:
  double m_a = 1, m_b = 0, m_c = 0, m_d = 1, m_h = 0, m_v = 0;

  constexpr Matrix2D() noexcept = default;
  constexpr Matrix2D(double a, double b, double c, double d, double h = 0, double v = 0) noexcept
      : m_a(a), m_b(b), m_c(c), m_d(d), m_h(h), m_v(v) {}
  static constexpr Matrix2D ZeroMatrix() noexcept { return {0, 0, 0, 0, 0, 0}; }
  static constexpr Matrix2D IdentityMatrix() noexcept { return {}; }
  static Matrix2D RotationMatrix(double radians) noexcept;
  static Matrix2D RotationMatrixFromDegrees(double degrees) noexcept;

  void Set(double a, double b, double c, double d, double h, double v) noexcept { *this = {a, b, c, d, h, v}; }
  // This matrix becomes the one that applies the argument first and then the old one.
  void Concat(double a, double b, double c, double d, double h, double v) noexcept;
  Matrix2D& operator*=(const Matrix2D& m) noexcept;
  Matrix2D operator*(const Matrix2D& m) const noexcept { return Matrix2D(*this) *= m; }
  friend bool operator==(const Matrix2D& a, const Matrix2D& b) noexcept = default;

  void Mult(double* x, double* y) const noexcept;
  Matrix2D Inverse() const noexcept;  // the identity for a singular matrix
  void Translate(double tx, double ty) noexcept;
  void PreTranslate(double tx, double ty) noexcept { Translate(tx, ty); }
  void PostTranslate(double tx, double ty) noexcept;
  void Scale(double sx, double sy) noexcept;

  bool IsIdentity() const noexcept;
  bool IsZero() const noexcept;
  double GetXAxisAngle() const noexcept;
  double GetYAxisAngle() const noexcept;
  double GetDiagonalScale() const noexcept;
  std::string ToString() const;
  // Splits this matrix into translation * rotation * shear * scale; false when that is not exact.
  bool Decompose(Matrix2D& scale, Matrix2D& shear, Matrix2D& rotation, Matrix2D& translation) const noexcept;
};

// Each point of a page goes through these, so callers get them inline.
inline void Matrix2D::Concat(double a, double b, double c, double d, double h, double v) noexcept {
  *this = {m_a * a + m_c * b, m_b * a + m_d * b,       m_a * c + m_c * d,
           m_b * c + m_d * d, m_a * h + m_c * v + m_h, m_b * h + m_d * v + m_v};
}

inline Matrix2D& Matrix2D::operator*=(const Matrix2D& m) noexcept {
  Concat(m.m_a, m.m_b, m.m_c, m.m_d, m.m_h, m.m_v);
  return *this;
}

inline void Matrix2D::Mult(double* x, double* y) const noexcept {
  const double old_x = *x;
  *x = m_a * old_x + m_c * *y + m_h;
  *y = m_b * old_x + m_d * *y + m_v;
}

}  // namespace qox::inline Geometry
