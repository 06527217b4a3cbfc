#include "base/values/Matrix2D.h"

#include <charconv>
#include <cmath>
#include <numbers>

#include "base/values/Rect.h"

namespace qox::inline Geometry {
namespace {

constexpr double kSmallestScale = 1e-8;
constexpr double kExact = 1e-8;  // how far a split may miss the matrix that it came from
constexpr double kNoise = 1e-10;

Matrix2D TransposedLinear(const Matrix2D& m) noexcept { return {m.m_a, m.m_c, m.m_b, m.m_d}; }

// The rotation nearest to a matrix, or for one that mirrors (sign -1) the nearest mirror.
Matrix2D NearestTurn(const Matrix2D& m, double sign) noexcept {
  const double x = m.m_a + sign * m.m_d;
  const double y = m.m_b - sign * m.m_c;
  const double length = std::hypot(x, y);
  const double c = length > 0 ? x / length : 1;
  const double s = length > 0 ? y / length : 0;
  return {c, s, -sign * s, sign * c};
}

// The turn that lays x and y along the axes of a symmetric stretch. The axes have no names, so the nearest naming is
// taken: at most an eighth of a circle away, and of two equally near ones always the same, whatever the rounding.
Matrix2D StretchAxes(const Matrix2D& stretch) noexcept {
  constexpr double kEighth = std::numbers::pi / 4;
  const double difference = stretch.m_a - stretch.m_d;
  if (std::hypot(2 * stretch.m_b, difference) <= 1e-12 * (stretch.m_a + stretch.m_d)) return {};
  double angle = 0.5 * std::atan2(2 * stretch.m_b, difference);
  if (angle > kEighth + 1e-9) angle -= 2 * kEighth;
  if (angle < -kEighth + 1e-9) angle += 2 * kEighth;
  return {std::cos(angle), std::sin(angle), -std::sin(angle), std::cos(angle)};
}

bool IsClose(const Matrix2D& m, const Matrix2D& n) noexcept {
  const auto close = [](double x, double y) { return std::fabs(x - y) < kExact; };
  return close(m.m_a, n.m_a) && close(m.m_b, n.m_b) && close(m.m_c, n.m_c) && close(m.m_d, n.m_d) &&
         close(m.m_h, n.m_h) && close(m.m_v, n.m_v);
}

// Turns mirrored axes of a matrix without other rotation into negative scales.
void MoveSigns(Matrix2D& from, Matrix2D& scale) noexcept {
  if (from.m_b != 0 || from.m_c != 0) return;
  if (from.m_a == -1) {
    from.m_a = 1;
    scale.m_a = -scale.m_a;
  }
  if (from.m_d == -1) {
    from.m_d = 1;
    scale.m_d = -scale.m_d;
  }
}

}  // namespace

Matrix2D Matrix2D::RotationMatrix(double radians) noexcept {
  const double c = std::cos(radians);
  const double s = std::sin(radians);
  return {c, -s, s, c};
}

Matrix2D Matrix2D::RotationMatrixFromDegrees(double degrees) noexcept {
  return RotationMatrix((std::fmod(degrees * (1.0 / 360) + 0.5, 1.0) - 0.5) * (2 * std::numbers::pi));
}

Matrix2D Matrix2D::Inverse() const noexcept {
  const double det = m_a * m_d - m_b * m_c;
  if (det == 0) return {};
  return {m_d / det, -m_b / det, -m_c / det, m_a / det, (m_c * m_v - m_d * m_h) / det, -(m_a * m_v - m_b * m_h) / det};
}

void Matrix2D::Translate(double tx, double ty) noexcept {
  m_h += tx;
  m_v += ty;
}

void Matrix2D::PostTranslate(double tx, double ty) noexcept { Concat(1, 0, 0, 1, tx, ty); }
void Matrix2D::Scale(double sx, double sy) noexcept { Concat(sx, 0, 0, sy, 0, 0); }

bool Matrix2D::IsIdentity() const noexcept {
  return AlmostEqual(m_a, 1) && m_b == 0 && m_c == 0 && AlmostEqual(m_d, 1) && m_h == 0 && m_v == 0;
}

bool Matrix2D::IsZero() const noexcept { return *this == ZeroMatrix(); }

double Matrix2D::GetXAxisAngle() const noexcept { return std::atan2(m_b + m_v - m_v, m_a + m_h - m_h); }

double Matrix2D::GetYAxisAngle() const noexcept {
  return std::atan2(m_d + m_v - m_v, m_c + m_h - m_h) - std::numbers::pi / 2;
}

double Matrix2D::GetDiagonalScale() const noexcept {
  constexpr double k = 0.707106781;
  const double x = m_a * k + m_b * k;
  const double y = m_c * k + m_d * k;
  return std::sqrt(x * x + y * y);
}

std::string Matrix2D::ToString() const {
  std::string text;
  for (const double value : {m_a, m_b, m_c, m_d, m_h, m_v}) {
    char digits[32];
    const auto end = std::to_chars(digits, digits + sizeof digits, value, std::chars_format::general, 6).ptr;
    text.append(text.empty() ? "<" : ", ").append(digits, end);
  }
  return text + ">";
}

bool Matrix2D::Decompose(Matrix2D& scale, Matrix2D& shear, Matrix2D& rotation, Matrix2D& translation) const noexcept {
  const Matrix2D whole = *this;  // an out-parameter may be this matrix
  const Matrix2D linear = {whole.m_a, whole.m_b, whole.m_c, whole.m_d};
  const double sign = whole.m_a * whole.m_d < whole.m_b * whole.m_c ? -1 : 1;
  const Matrix2D turn = NearestTurn(linear, sign);
  const Matrix2D stretch = TransposedLinear(turn) * linear;
  const Matrix2D axes = StretchAxes(stretch);
  const Matrix2D factors = TransposedLinear(axes) * stretch * axes;
  translation = {1, 0, 0, 1, whole.m_h, whole.m_v};
  rotation = Matrix2D(sign, 0, 0, sign) * turn * axes;
  shear = TransposedLinear(axes);
  scale = {sign * factors.m_a, 0, 0, sign * factors.m_d};

  const bool exact = std::fabs(scale.m_a) >= kSmallestScale && std::fabs(scale.m_d) >= kSmallestScale &&
                     IsClose(translation * rotation * scale * shear, whole);
  MoveSigns(rotation, scale);
  if (scale.m_a == 0 && scale.m_d == 0) return false;

  // So far the shear comes after the scale; it belongs in front of it.
  shear.m_b *= scale.m_d / scale.m_a;
  shear.m_c *= scale.m_a / scale.m_d;
  MoveSigns(shear, scale);
  for (double* entry : {&rotation.m_a, &rotation.m_b, &rotation.m_c, &rotation.m_d}) {
    if (std::fabs(*entry) <= kNoise) *entry = 0;
  }
  return exact;
}

}  // namespace qox::inline Geometry
