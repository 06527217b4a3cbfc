// Font handles: each is a handle of the library's own on the heap.
#pragma once

#include "api/frame/Handles.h"
#include "pdf/font/Font.h"

namespace qox::api {

inline QOX_Font NewHandle(PDF::Font font) { return reinterpret_cast<QOX_Font>(new PDF::Font(std::move(font))); }

}  // namespace qox::api
