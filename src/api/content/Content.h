// The elements of content, and their graphics states, behind the handles of the C interface.
#pragma once

#include "api/frame/Handles.h"
#include "pdf/content/Element.h"

namespace qox::api {

inline QOX_Element Lend(PDF::Element* element) noexcept { return reinterpret_cast<QOX_Element>(element); }
inline PDF::Element& Value(QOX_Element element) { return Unwrap<PDF::Element>(element); }

inline QOX_GState Lend(PDF::GState* state) noexcept { return reinterpret_cast<QOX_GState>(state); }
inline PDF::GState& Value(QOX_GState state) { return Unwrap<PDF::GState>(state); }

}  // namespace qox::api
