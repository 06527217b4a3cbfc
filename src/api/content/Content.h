// The elements of content, their graphics states and what builds them, behind the handles of the C interface.
#pragma once

#include "api/frame/Handles.h"
#include "api/values/Matrix.h"
#include "lumosa/QOX_Element.h"
#include "pdf/content/Element.h"

namespace qox::api {

static_assert(sizeof(QOX_CharData) == sizeof(PDF::CharData));

inline QOX_Element Lend(PDF::Element* element) noexcept { return reinterpret_cast<QOX_Element>(element); }
inline PDF::Element& Value(QOX_Element element) { return Unwrap<PDF::Element>(element); }

inline QOX_GState Lend(PDF::GState* state) noexcept { return reinterpret_cast<QOX_GState>(state); }
inline PDF::GState& Value(QOX_GState state) { return Unwrap<PDF::GState>(state); }

inline QOX_PatternColor NewHandle(const PDF::PatternColor& pattern) {
  return reinterpret_cast<QOX_PatternColor>(new PDF::PatternColor(pattern));
}
inline PDF::PatternColor& Value(QOX_PatternColor pattern) { return Unwrap<PDF::PatternColor>(pattern); }

}  // namespace qox::api
