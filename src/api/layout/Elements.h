// From the handles of elements to the elements, and back.
#pragma once

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "layout/document/FlowDocument.h"
#include "layout/values/DocumentText.h"

namespace qox::api {

// A conversion may outlive the handle.
using SharedFlowDocument = std::shared_ptr<Layout::FlowDocument>;
// The handle points to a shared_ptr on the heap, not to the document itself.
inline Layout::FlowDocument& GetFlowDocument(QOX_FlowDocument handle) { return *Unwrap<SharedFlowDocument>(handle); }

// An unchecked cast that keeps null as null. Its partner takes an Element*, so derived pointers
// become base pointers before the cast and come back unchanged.
inline Layout::Element* ToElement(QOX_ContentElement handle) { return reinterpret_cast<Layout::Element*>(handle); }
inline QOX_ContentElement ToHandle(Layout::Element* element) { return reinterpret_cast<QOX_ContentElement>(element); }

QOX_Iterator MakeChildIterator(const Layout::ContentNode& node);

inline uint32_t MakeColor(uint8_t red, uint8_t green, uint8_t blue) {
  // Opaque ARGB: 255, 128, 0 gives 0xFFFF8000. Even black is nonzero, which lets a color of 0 mean
  // no border.
  return 0xFF000000 | uint32_t{red} << 16 | uint32_t{green} << 8 | blue;
}

inline Layout::BoxBorder MakeBorder(double width, uint32_t color) {
  // Negative widths become 0.
  const Layout::Border side{std::max(Layout::ToUnits({width}), 0), 0, color};
  return {{side, side, side, side}};
}

inline std::string ToDocumentText(QOX_UString text) { return Layout::ToDocumentText(Text(text).Body()); }

// With the format that new paragraphs of its document have.
inline Layout::Paragraph& AddParagraph(Layout::ContentNode& node) {
  return node.Add<Layout::Paragraph>(Layout::GetDocument(node).style);
}
inline Layout::Paragraph& AddParagraph(Layout::ContentNode& node, QOX_UString text) {
  // Converted first, so a text that fails to convert leaves no empty paragraph behind.
  std::string utf8 = ToDocumentText(text);
  Layout::Paragraph& paragraph = AddParagraph(node);
  paragraph.Add<Layout::TextRun>(std::move(utf8), paragraph.style);
  return paragraph;
}

}  // namespace qox::api
