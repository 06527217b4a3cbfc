#include "lumosa/QOX_Paragraph.h"

#include <algorithm>

#include "api/layout/Elements.h"

using namespace qox;
using namespace qox::api;
using namespace qox::Layout;

namespace {

Paragraph& Get(QOX_Paragraph handle) {
  Paragraph* paragraph = As<Paragraph>(ToElement(handle));
  QOX_REQUIRE(paragraph, "self is not a paragraph");
  return *paragraph;
}

// `change` gets the format that only this paragraph has.
template <class Change>
QOX_Exception Set(QOX_Paragraph handle, Change change) {
  return Guard([&] {
    if (handle) change(Own(Get(handle).format));
  });
}
template <class Read>
QOX_Exception Ask(QOX_Paragraph handle, Read read) {
  return Guard([&] {
    if (handle) read(std::as_const(*Get(handle).format));
  });
}
QOX_Exception SetLength(QOX_Paragraph handle, Unit ResolvedParagraph::*length, double points) {
  return Set(handle, [&](ResolvedParagraph& format) { format.*length = ToUnits({points}); });
}
QOX_Exception GetLength(QOX_Paragraph handle, Unit ResolvedParagraph::*length, double* result) {
  return Ask(handle, [&](const ResolvedParagraph& format) { *result = ToPoints(format.*length); });
}

}  // namespace

QOX_Exception QOX_ParagraphAddText(QOX_Paragraph paragraph, QOX_UString text, QOX_TextRun* result) {
  return Guard([&] {
    Paragraph& node = Get(paragraph);
    *result = ToHandle(&node.Add<TextRun>(ToDocumentText(text), CopyTextFormat(node)));
  });
}

QOX_Exception QOX_ParagraphSetSpaceBefore(QOX_Paragraph paragraph, double space) {
  return SetLength(paragraph, &ResolvedParagraph::before, space);
}
QOX_Exception QOX_ParagraphGetSpaceBefore(QOX_Paragraph paragraph, double* result) {
  return GetLength(paragraph, &ResolvedParagraph::before, result);
}
QOX_Exception QOX_ParagraphSetSpaceAfter(QOX_Paragraph paragraph, double space) {
  return SetLength(paragraph, &ResolvedParagraph::after, space);
}
QOX_Exception QOX_ParagraphGetSpaceAfter(QOX_Paragraph paragraph, double* result) {
  return GetLength(paragraph, &ResolvedParagraph::after, result);
}
QOX_Exception QOX_ParagraphSetStartIndent(QOX_Paragraph paragraph, double indent) {
  return SetLength(paragraph, &ResolvedParagraph::start_indent, indent);
}
QOX_Exception QOX_ParagraphGetStartIndent(QOX_Paragraph paragraph, double* result) {
  return GetLength(paragraph, &ResolvedParagraph::start_indent, result);
}
QOX_Exception QOX_ParagraphSetEndIndent(QOX_Paragraph paragraph, double indent) {
  return SetLength(paragraph, &ResolvedParagraph::end_indent, indent);
}
QOX_Exception QOX_ParagraphGetEndIndent(QOX_Paragraph paragraph, double* result) {
  return GetLength(paragraph, &ResolvedParagraph::end_indent, result);
}
QOX_Exception QOX_ParagraphSetTextIndent(QOX_Paragraph paragraph, double indent) {
  return SetLength(paragraph, &ResolvedParagraph::first_indent, indent);
}
QOX_Exception QOX_ParagraphGetTextIndent(QOX_Paragraph paragraph, double* result) {
  return GetLength(paragraph, &ResolvedParagraph::first_indent, result);
}

QOX_Exception QOX_ParagraphSetJustificationMode(QOX_Paragraph paragraph, int mode) {
  return Set(paragraph, [&](ResolvedParagraph& format) {
    QOX_REQUIRE(mode >= QOX_JustifyStart && mode <= QOX_JustifyCenter, "Paragraph Justification Mode is invalid");
    format.justification = static_cast<Justification>(mode);
  });
}
QOX_Exception QOX_ParagraphGetJustificationMode(QOX_Paragraph paragraph, int* result) {
  return Ask(paragraph, [&](const ResolvedParagraph& format) { *result = static_cast<int>(format.justification); });
}

QOX_Exception QOX_ParagraphSetBorder(QOX_Paragraph paragraph, double width, uint8_t red, uint8_t green, uint8_t blue) {
  return Set(paragraph, [&](ResolvedParagraph& format) {
    format.border = std::max(ToUnits({width}), 0);
    format.border_color = MakeColor(red, green, blue);
  });
}
QOX_Exception QOX_ParagraphGetBorderThickness(QOX_Paragraph paragraph, double* result) {
  return Ask(paragraph, [&](const ResolvedParagraph& format) {
    if (format.border_color) *result = ToPoints(format.border);
  });
}

QOX_Exception QOX_ParagraphAddTabStop(QOX_Paragraph paragraph, double position) {
  return Set(paragraph, [&](ResolvedParagraph& format) {
    const TabStop stop{ToUnits({position}), TabAlignment::start, {}};
    const auto place = std::ranges::lower_bound(format.tabs, stop.position, {}, &TabStop::position);
    if (place != format.tabs.end() && place->position == stop.position)
      place->alignment = stop.alignment;
    else
      format.tabs.insert(place, stop);
  });
}
QOX_Exception QOX_ParagraphGetNextTabStop(QOX_Paragraph paragraph, double position, double* result) {
  return Ask(paragraph, [&](const ResolvedParagraph& format) { *result = format.FindTabBehind(ToUnits({position})); });
}
QOX_Exception QOX_ParagraphSetDefaultTabStop(QOX_Paragraph paragraph, double distance) {
  return SetLength(paragraph, &ResolvedParagraph::tab_width, distance);
}
QOX_Exception QOX_ParagraphGetDefaultTabStop(QOX_Paragraph paragraph, double* result) {
  return GetLength(paragraph, &ResolvedParagraph::tab_width, result);
}
QOX_Exception QOX_ParagraphSetSpacesPerTab(QOX_Paragraph paragraph, uint32_t count) {
  return Set(paragraph, [&](ResolvedParagraph& format) { format.spaces_per_tab = count; });
}
QOX_Exception QOX_ParagraphGetSpacesPerTab(QOX_Paragraph paragraph, uint32_t* result) {
  return Ask(paragraph, [&](const ResolvedParagraph& format) { *result = format.spaces_per_tab; });
}

QOX_Exception QOX_ParagraphSetDisplayRtl(QOX_Paragraph paragraph, bool right_to_left) {
  return Set(paragraph, [&](ResolvedParagraph& format) { format.right_to_left = right_to_left; });
}
QOX_Exception QOX_ParagraphIsDisplayRtl(QOX_Paragraph paragraph, bool* result) {
  return Ask(paragraph, [&](const ResolvedParagraph& format) { *result = format.right_to_left; });
}
