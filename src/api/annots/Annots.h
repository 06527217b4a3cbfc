// Handles of annotations: each is the dictionary itself, which may be null.
#pragma once

#include "api/colour/Colour.h"
#include "api/docinfo/DateHandle.h"
#include "api/frame/Frame.h"
#include "api/values/RectHandle.h"
#include "lumosa/QOX_Annot.h"
#include "pdf/annot/Annot.h"
#include "sdf/security/DocSecurity.h"

namespace qox::api {

// The annotation as one of its kinds.
template <class Kind = PDF::Annot>
Kind As(QOX_Annot handle) noexcept {
  return Kind(ObjectOf(handle));
}
// The same, of which texts will be read.
template <class Kind = PDF::Annot>
Kind WithTexts(QOX_Annot handle) {
  SDF::RequireTexts(ObjectOf(handle));
  return As<Kind>(handle);
}
inline Point ReadPoint(const QOX_Point* point) {
  QOX_REQUIRE(point, "The point is null");
  return {point->x, point->y};
}
inline QOX_Point ToPoint(Point point) noexcept { return {point.x, point.y}; }
inline QOX_Obj Lend(PDF::Annot annot) noexcept { return Lend(annot.GetSDFObj()); }

}  // namespace qox::api
