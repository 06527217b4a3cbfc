// The rectangle of the C interface is the library's own, under another name.
#pragma once

#include <cstddef>

#include "api/frame/Handles.h"
#include "base/values/Rect.h"
#include "lumosa/QOX_Rect.h"

namespace qox::api {

static_assert(sizeof(QOX_Rect) == sizeof(PDF::Rect) && offsetof(QOX_Rect, mp_rect) == offsetof(PDF::Rect, mp_rect));

inline PDF::Rect& Value(QOX_Rect* rect) { return Unwrap<PDF::Rect>(rect); }
inline const PDF::Rect& Value(const QOX_Rect* rect) { return Unwrap<const PDF::Rect>(rect); }

}  // namespace qox::api
