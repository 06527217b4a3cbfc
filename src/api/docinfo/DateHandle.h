// The date of the C interface is the library's own, under another name.
#pragma once

#include <cstddef>

#include "api/frame/Handles.h"
#include "lumosa/QOX_Date.h"
#include "pdf/doc/Date.h"

namespace qox::api {

static_assert(sizeof(QOX_Date) == sizeof(PDF::Date) && offsetof(QOX_Date, mp_obj) == offsetof(PDF::Date, mp_obj));

inline PDF::Date& Value(QOX_Date* date) { return Unwrap<PDF::Date>(date); }
inline const PDF::Date& Value(const QOX_Date* date) { return Unwrap<const PDF::Date>(date); }

}  // namespace qox::api
