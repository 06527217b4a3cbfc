/*
 * Offers 2D matrix arithmetic to C callers, who own the plain struct of six numbers themselves, so
 * there is nothing to destroy. A call converts the struct to the library's Matrix2D by value,
 * computes there and, where a matrix is the outcome, writes it back.
 */
#include "api/values/Matrix.h"

#include <stdexcept>

#include "api/frame/Frame.h"

using namespace qox::api;
using qox::Matrix2D;

namespace {

void Write(QOX_Matrix2D* to, const Matrix2D& matrix) { Unwrap<QOX_Matrix2D>(to) = FromMatrix(matrix); }

// The operation works on a copy that is written back only after it returns, so an exception leaves
// the caller's matrix as it was.
template <class Operation>
QOX_Exception Change(QOX_Matrix2D* matrix, Operation&& operation) {
  return Guard([&] {
    Matrix2D changed = Value(matrix);
    operation(changed);
    Write(matrix, changed);
  });
}

}  // namespace

QOX_Exception QOX_Matrix2DCreateIdentityMatrix(QOX_Matrix2D* result) {
  return Guard([&] { Write(result, Matrix2D::IdentityMatrix()); });
}
QOX_Exception QOX_Matrix2DCreateZeroMatrix(QOX_Matrix2D* result) {
  return Guard([&] { Write(result, Matrix2D::ZeroMatrix()); });
}
QOX_Exception QOX_Matrix2DCreateRotationMatrix(double angle, QOX_Matrix2D* result) {
  return Guard([&] { Write(result, Matrix2D::RotationMatrix(angle)); });
}
QOX_Exception QOX_Matrix2DCopy(const QOX_Matrix2D* source, QOX_Matrix2D* result) {
  // The source is read into a value before the write, so source and result may be the same matrix.
  return Guard([&] { Write(result, Value(source)); });
}
QOX_Exception QOX_Matrix2DSet(QOX_Matrix2D* matrix, double a, double b, double c, double d, double h, double v) {
  return Guard([&] { Write(matrix, {a, b, c, d, h, v}); });
}
QOX_Exception QOX_Matrix2DConcat(QOX_Matrix2D* matrix, double a, double b, double c, double d, double h, double v) {
  return Change(matrix, [&](Matrix2D& m) { m.Concat(a, b, c, d, h, v); });
}
QOX_Exception QOX_Matrix2DMultiply(QOX_Matrix2D* matrix, const QOX_Matrix2D* other) {
  // Since both sides are copies, a matrix can be multiplied by itself.
  return Change(matrix, [&](Matrix2D& m) { m *= Value(other); });
}
QOX_Exception QOX_Matrix2DEquals(const QOX_Matrix2D* first, const QOX_Matrix2D* second, bool* result) {
  return Guard([&] { *result = Value(first) == Value(second); });
}
QOX_Exception QOX_Matrix2DMult(const QOX_Matrix2D* matrix, double* x, double* y) {
  // The coordinates are both input and output: the caller's pointers go straight to Mult, and the
  // matrix itself is not changed.
  return Guard([&] { Value(matrix).Mult(x, y); });
}
QOX_Exception QOX_Matrix2DInverse(const QOX_Matrix2D* matrix, QOX_Matrix2D* result) {
  return Guard([&] {
    const Matrix2D m = Value(matrix);
    Write(result, m.Inverse());
    if (m.m_d * m.m_a - m.m_b * m.m_c == 0) throw std::domain_error("The given matrix is not invertible");
  });
}
QOX_Exception QOX_Matrix2DTranslate(QOX_Matrix2D* matrix, double x, double y) {
  return Change(matrix, [&](Matrix2D& m) { m.Translate(x, y); });
}
QOX_Exception QOX_Matrix2DPreTranslate(QOX_Matrix2D* matrix, double x, double y) {
  // Translate and PreTranslate are one operation; only PostTranslate applies the shift on the
  // other side.
  return QOX_Matrix2DTranslate(matrix, x, y);
}
QOX_Exception QOX_Matrix2DPostTranslate(QOX_Matrix2D* matrix, double x, double y) {
  return Change(matrix, [&](Matrix2D& m) { m.PostTranslate(x, y); });
}
QOX_Exception QOX_Matrix2DScale(QOX_Matrix2D* matrix, double x, double y) {
  return Change(matrix, [&](Matrix2D& m) {  // not the class's Scale: callers of this function count on b and c staying
    // Scaling {2, 5, 7, 3, 40, 60} by 10 and 100 gives {20, 5, 7, 300, 40, 60}: the translation
    // stays as well.
    m.m_a *= x;
    m.m_d *= y;
  });
}
