// From the handles of elements to the elements, and back.
#pragma once

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "layout/document/FlowDocument.h"
#include "layout/values/DocumentText.h"

namespace qox::api {

inline Layout::Element* ToElement(QOX_ContentElement handle) { return reinterpret_cast<Layout::Element*>(handle); }
inline QOX_ContentElement ToHandle(Layout::Element* element) { return reinterpret_cast<QOX_ContentElement>(element); }

inline Layout::ContentNode* AsNode(Layout::Element* element) {
  return element && element->GetKind() != Layout::Kind::text_run ? static_cast<Layout::ContentNode*>(element) : nullptr;
}

inline uint32_t MakeColor(uint8_t red, uint8_t green, uint8_t blue) {
  return 0xFF000000 | uint32_t{red} << 16 | uint32_t{green} << 8 | blue;
}

inline std::string ToDocumentText(QOX_UString text) { return Layout::ToDocumentText(Text(text).Body()); }

}  // namespace qox::api
