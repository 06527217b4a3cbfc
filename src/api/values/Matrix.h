// The matrix of the C interface and the library's own: the same six numbers.
#pragma once

#include <bit>

#include "api/frame/Handles.h"
#include "base/values/Matrix2D.h"
#include "lumosa/QOX_Matrix2D.h"

namespace qox::api {

inline Matrix2D ToMatrix(const QOX_Matrix2D& m) noexcept { return std::bit_cast<Matrix2D>(m); }
inline Matrix2D Value(const QOX_Matrix2D* m) { return ToMatrix(Unwrap<const QOX_Matrix2D>(m)); }
inline QOX_Matrix2D FromMatrix(const Matrix2D& m) noexcept { return std::bit_cast<QOX_Matrix2D>(m); }

}  // namespace qox::api
