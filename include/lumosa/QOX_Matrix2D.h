/* Affine matrices: a point (x, y) becomes (a x + c y + h, b x + d y + v).
 *
 * The records belong to the caller. A null one is an error; otherwise only QOX_Matrix2DInverse can fail.
 */
#ifndef QOX_MATRIX2D_H
#define QOX_MATRIX2D_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct {
  double m_a, m_b, m_c, m_d, m_h, m_v;
} QOX_Matrix2D;

QOX_Exception QOX_Matrix2DCreateIdentityMatrix(QOX_Matrix2D* result);
/* All six fields 0. */
QOX_Exception QOX_Matrix2DCreateZeroMatrix(QOX_Matrix2D* result);
/* (cos, -sin, sin, cos, 0, 0) of an angle in radians. */
QOX_Exception QOX_Matrix2DCreateRotationMatrix(double angle, QOX_Matrix2D* result);
QOX_Exception QOX_Matrix2DCopy(const QOX_Matrix2D* source, QOX_Matrix2D* result);
QOX_Exception QOX_Matrix2DSet(QOX_Matrix2D* matrix, double a, double b, double c, double d, double h, double v);

/* The matrix becomes the one that applies (a, b, c, d, h, v) first and then what the matrix was. */
QOX_Exception QOX_Matrix2DConcat(QOX_Matrix2D* matrix, double a, double b, double c, double d, double h, double v);
/* The same with the fields of another matrix. */
QOX_Exception QOX_Matrix2DMultiply(QOX_Matrix2D* matrix, const QOX_Matrix2D* other);

/* True when all fields are equal; a field that is not a number equals nothing. */
QOX_Exception QOX_Matrix2DEquals(const QOX_Matrix2D* first, const QOX_Matrix2D* second, bool* result);

/* Transforms the point (*x, *y) in place. */
QOX_Exception QOX_Matrix2DMult(const QOX_Matrix2D* matrix, double* x, double* y);

/* The inverse. For a matrix that has none this fails with "The given matrix is not invertible", and result is the
 * identity: the one function here that writes its result even then. */
QOX_Exception QOX_Matrix2DInverse(const QOX_Matrix2D* matrix, QOX_Matrix2D* result);

/* Moves by (x, y) after the matrix: adds x to h and y to v. Both functions are the same. */
QOX_Exception QOX_Matrix2DTranslate(QOX_Matrix2D* matrix, double x, double y);
QOX_Exception QOX_Matrix2DPreTranslate(QOX_Matrix2D* matrix, double x, double y);
/* Moves by (x, y) before the matrix, which then scales and turns that movement, too. */
QOX_Exception QOX_Matrix2DPostTranslate(QOX_Matrix2D* matrix, double x, double y);

/* Multiplies a by x and d by y. b and c stay: to scale a matrix that turns, concatenate (x, 0, 0, y, 0, 0). */
QOX_Exception QOX_Matrix2DScale(QOX_Matrix2D* matrix, double x, double y);

#ifdef __cplusplus
}
#endif

#endif
