// The rectangle of the C interface is the library's own, under another name.
#pragma once

#include <cstddef>

#include "api/frame/Handles.h"
#include "lumosa/QOX_Rect.h"
#include "sdf/objects/RectArray.h"

namespace qox::api {

static_assert(sizeof(QOX_Rect) == sizeof(SDF::RectArray) && offsetof(QOX_Rect, mp_rect) == sizeof(Rect));

inline SDF::RectArray& Value(QOX_Rect* rect) { return Unwrap<SDF::RectArray>(rect); }
inline const SDF::RectArray& Value(const QOX_Rect* rect) { return Unwrap<const SDF::RectArray>(rect); }

}  // namespace qox::api
