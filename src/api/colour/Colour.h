// The colour values of the C interface are the library's own, under another name; colour spaces, functions and shadings
// are handles on the heap.
#pragma once

#include "api/frame/Handles.h"
#include "base/values/ColorPt.h"
#include "lumosa/QOX_ColorPt.h"
#include "pdf/colour/ColorSpace.h"
#include "pdf/colour/Shading.h"

namespace qox::api {

static_assert(sizeof(QOX_ColorPt) == sizeof(PDF::ColorPt) && alignof(QOX_ColorPt) == alignof(PDF::ColorPt));

inline PDF::ColorPt& Value(QOX_ColorPt* point) { return Unwrap<PDF::ColorPt>(point); }
inline const PDF::ColorPt& Value(const QOX_ColorPt* point) { return Unwrap<const PDF::ColorPt>(point); }

inline QOX_ColorSpace NewHandle(PDF::ColorSpace space) {
  return reinterpret_cast<QOX_ColorSpace>(new PDF::ColorSpace(std::move(space)));
}
inline QOX_Function NewHandle(PDF::Function function) {
  return reinterpret_cast<QOX_Function>(new PDF::Function(std::move(function)));
}
inline QOX_Shading NewHandle(PDF::Shading shading) {
  return reinterpret_cast<QOX_Shading>(new PDF::Shading(std::move(shading)));
}

}  // namespace qox::api
