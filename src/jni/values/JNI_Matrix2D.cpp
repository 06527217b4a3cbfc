// Matrices for Java, which has their numbers itself: a record lives only while a call needs it.
#include "base/values/Matrix2D.h"
#include "com_kavello_common_Matrix2D.h"
#include "jni/frame/Call.h"
#include "jni/values/NumberHash.h"

using namespace qox::java;
using qox::Matrix2D;

namespace {

// The handle must be the address of a living matrix and never zero, as each method here uses it
// directly.
Matrix2D& Of(jlong record) { return *reinterpret_cast<Matrix2D*>(record); }
// Copies a matrix to the heap and gives its address away, so the receiver has to end it with
// Destroy. Multiply, Inverse and RotationMatrix return such new records, while Set and Concat work
// on the record they are given.
jlong New(const Matrix2D& matrix) { return reinterpret_cast<jlong>(new Matrix2D(matrix)); }

}  // namespace

NATIVE(jlong, common_Matrix2D_Matrix2DCreate, jdouble a, jdouble b, jdouble c, jdouble d, jdouble h, jdouble v) {
  return New({a, b, c, d, h, v});
}
NATIVE(void, common_Matrix2D_Destroy, jlong matrix) { delete reinterpret_cast<Matrix2D*>(matrix); }
NATIVE(jdoubleArray, common_Matrix2D_Get, jlong matrix) {
  // The six numbers are read in one run from m_a on, so the fields of Matrix2D have to be doubles
  // that lie side by side in the order that Java expects. A field put between them would end up in
  // the array.
  return Enter(env, [&] { return NewArray(env, std::span(&Of(matrix).m_a, 6)); });
}
NATIVE(void, common_Matrix2D_Set, jlong matrix, jdouble a, jdouble b, jdouble c, jdouble d, jdouble h, jdouble v) {
  Of(matrix).Set(a, b, c, d, h, v);
}
// Takes the second matrix as six numbers, so that Java needs no second record for it, and leaves
// the result in the first.
NATIVE(void, common_Matrix2D_Concat, jlong matrix, jdouble a, jdouble b, jdouble c, jdouble d, jdouble h, jdouble v) {
  Of(matrix).Concat(a, b, c, d, h, v);
}
// The first handle is the left side of the product. The order matters, as matrix products
// generally change when their sides are swapped.
NATIVE(jlong, common_Matrix2D_Multiply, jlong matrix, jlong other) { return New(Of(matrix) * Of(other)); }
NATIVE(jboolean, common_Matrix2D_Equals, jlong matrix, jlong other) { return Of(matrix) == Of(other); }
NATIVE(jint, common_Matrix2D_HashCode, jlong matrix) {
  const Matrix2D& m = Of(matrix);
  // Only four of the six fields go into the hash. Matrices that differ just in m_c or m_d
  // therefore share one, which a hash may do, and Equals has to tell them apart.
  return NumberHash(m.m_a, m.m_b, m.m_h, m.m_v);
}
NATIVE(jdoubleArray, common_Matrix2D_Mult, jlong matrix, jdouble x, jdouble y) {
  return Enter(env, [&] {
    // Mult gets the addresses of both coordinates and puts the results in their place, so the
    // point is a local array that can then go to Java as a whole.
    double point[] = {x, y};
    Of(matrix).Mult(&point[0], &point[1]);
    return NewArray(env, point);
  });
}
NATIVE(jlong, common_Matrix2D_Inverse, jlong matrix) { return New(Of(matrix).Inverse()); }
NATIVE(void, common_Matrix2D_Translate, jlong matrix, jdouble x, jdouble y) { Of(matrix).Translate(x, y); }
NATIVE(void, common_Matrix2D_PreTranslate, jlong matrix, jdouble x, jdouble y) { Of(matrix).PreTranslate(x, y); }
NATIVE(void, common_Matrix2D_PostTranslate, jlong matrix, jdouble x, jdouble y) { Of(matrix).PostTranslate(x, y); }
// Unlike the C function, which multiplies two fields
NATIVE(void, common_Matrix2D_Scale, jlong matrix, jdouble x, jdouble y) { Of(matrix).Concat(x, 0, 0, y, 0, 0); }
// The angle is all it needs, so unlike its neighbours it takes no handle, but its result is a
// record to be destroyed like the others.
NATIVE(jlong, common_Matrix2D_RotationMatrix, jdouble angle) { return New(Matrix2D::RotationMatrix(angle)); }

// The getters and setters touch one field of the record and make no call that could fail, so they
// do without Enter.
NATIVE(jdouble, common_Matrix2D_getA, jlong matrix) { return Of(matrix).m_a; }
NATIVE(jdouble, common_Matrix2D_getB, jlong matrix) { return Of(matrix).m_b; }
NATIVE(jdouble, common_Matrix2D_getC, jlong matrix) { return Of(matrix).m_c; }
NATIVE(jdouble, common_Matrix2D_getD, jlong matrix) { return Of(matrix).m_d; }
NATIVE(jdouble, common_Matrix2D_getH, jlong matrix) { return Of(matrix).m_h; }
NATIVE(jdouble, common_Matrix2D_getV, jlong matrix) { return Of(matrix).m_v; }
// A setter changes the record in place and leaves the other five fields alone, so between several
// of them the matrix is a mix of old and new numbers. Set replaces all six in one call.
NATIVE(void, common_Matrix2D_setA, jlong matrix, jdouble value) { Of(matrix).m_a = value; }
NATIVE(void, common_Matrix2D_setB, jlong matrix, jdouble value) { Of(matrix).m_b = value; }
NATIVE(void, common_Matrix2D_setC, jlong matrix, jdouble value) { Of(matrix).m_c = value; }
NATIVE(void, common_Matrix2D_setD, jlong matrix, jdouble value) { Of(matrix).m_d = value; }
NATIVE(void, common_Matrix2D_setH, jlong matrix, jdouble value) { Of(matrix).m_h = value; }
NATIVE(void, common_Matrix2D_setV, jlong matrix, jdouble value) { Of(matrix).m_v = value; }
