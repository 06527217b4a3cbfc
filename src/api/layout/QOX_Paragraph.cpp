/*
 * Reads and changes the formatting of single paragraphs and adds text to them. Setters go through
 * ChangeStyle, which first gives the paragraph a style of its own, and getters go through Ask,
 * which only sees a const style. The templates between them take the property as a member pointer,
 * so most functions just name a field of ResolvedParagraph. Lengths are points at this interface.
 */
#include "lumosa/QOX_Paragraph.h"

#include <algorithm>

#include "api/frame/SameValues.h"
#include "api/layout/Elements.h"

using namespace qox;
using namespace qox::api;
using namespace qox::Layout;

// QOX_ParagraphSetJustificationMode and its getter cast between the two enumerations, so their
// values must agree.
static_assert(SameValues({QOX_JustifyCenter}, {Justification::center}));

namespace {

// Checks the kind of element, so a handle to a table, for example, ends in the error and not in a
// bad cast.
Paragraph& Get(QOX_Paragraph handle) {
  Paragraph* paragraph = As<Paragraph>(ToElement(handle));
  QOX_REQUIRE(paragraph, "self is not a paragraph");
  return *paragraph;
}

// `change` gets the style that only this paragraph has.
template <class Change>
QOX_Exception ChangeStyle(QOX_Paragraph handle, Change change) {
  return Guard([&] {
    // A null handle is quietly ignored. Own must come before the change, or other paragraphs that
    // share the style would change with this one.
    if (handle) change(Own(Get(handle).style));
  });
}
template <auto kProperty, class Value>
QOX_Exception Set(QOX_Paragraph handle, Value value) {
  return ChangeStyle(handle, [&](Style& style) { style.Set<kProperty>(value); });
}
template <class Read>
QOX_Exception Ask(QOX_Paragraph handle, Read read) {
  return Guard([&] {
    // With a null handle nothing is read and the caller's *result keeps its old value, without an
    // error.
    if (handle) read(std::as_const(*Get(handle).style));
  });
}
template <auto kLength>
QOX_Exception SetLength(QOX_Paragraph handle, double points) {
  return Set<kLength>(handle, Points{points});
}
template <auto kLength>
QOX_Exception GetLength(QOX_Paragraph handle, double* result) {
  return Ask(handle, [&](const Style& style) { *result = style.Get<kLength>().GetPoints().value; });
}

}  // namespace

QOX_Exception QOX_ParagraphAddText(QOX_Paragraph paragraph, QOX_UString text, QOX_TextRun* result) {
  return Guard([&] {
    // Calls Get directly, so the silent treatment of null handles in ChangeStyle and Ask does not
    // apply here.
    Paragraph& node = Get(paragraph);
    *result = ToHandle(&node.Add<TextRun>(ToDocumentText(text), node.style));
  });
}

QOX_Exception QOX_ParagraphSetSpaceBefore(QOX_Paragraph paragraph, double space) {
  return SetLength<&ResolvedParagraph::before>(paragraph, space);
}
QOX_Exception QOX_ParagraphGetSpaceBefore(QOX_Paragraph paragraph, double* result) {
  return GetLength<&ResolvedParagraph::before>(paragraph, result);
}
QOX_Exception QOX_ParagraphSetSpaceAfter(QOX_Paragraph paragraph, double space) {
  return SetLength<&ResolvedParagraph::after>(paragraph, space);
}
QOX_Exception QOX_ParagraphGetSpaceAfter(QOX_Paragraph paragraph, double* result) {
  return GetLength<&ResolvedParagraph::after>(paragraph, result);
}
QOX_Exception QOX_ParagraphSetStartIndent(QOX_Paragraph paragraph, double indent) {
  return SetLength<&ResolvedParagraph::start_indent>(paragraph, indent);
}
QOX_Exception QOX_ParagraphGetStartIndent(QOX_Paragraph paragraph, double* result) {
  return GetLength<&ResolvedParagraph::start_indent>(paragraph, result);
}
QOX_Exception QOX_ParagraphSetEndIndent(QOX_Paragraph paragraph, double indent) {
  return SetLength<&ResolvedParagraph::end_indent>(paragraph, indent);
}
QOX_Exception QOX_ParagraphGetEndIndent(QOX_Paragraph paragraph, double* result) {
  return GetLength<&ResolvedParagraph::end_indent>(paragraph, result);
}
QOX_Exception QOX_ParagraphSetTextIndent(QOX_Paragraph paragraph, double indent) {
  return SetLength<&ResolvedParagraph::first_indent>(paragraph, indent);
}
QOX_Exception QOX_ParagraphGetTextIndent(QOX_Paragraph paragraph, double* result) {
  return GetLength<&ResolvedParagraph::first_indent>(paragraph, result);
}

QOX_Exception QOX_ParagraphSetJustificationMode(QOX_Paragraph paragraph, int mode) {
  return ChangeStyle(paragraph, [&](Style& style) {
    // Checked before the cast, so no value outside the enumeration gets into a style. As the check
    // runs inside ChangeStyle, a null handle returns before the mode is looked at.
    QOX_REQUIRE(mode >= QOX_JustifyStart && mode <= QOX_JustifyCenter, "Paragraph Justification Mode is invalid");
    style.Set<&ResolvedParagraph::justification>(static_cast<Justification>(mode));
  });
}
QOX_Exception QOX_ParagraphGetJustificationMode(QOX_Paragraph paragraph, int* result) {
  return Ask(paragraph,
             [&](const Style& style) { *result = static_cast<int>(style.Get<&ResolvedParagraph::justification>()); });
}

QOX_Exception QOX_ParagraphSetBorder(QOX_Paragraph paragraph, double width, uint8_t red, uint8_t green, uint8_t blue) {
  return ChangeStyle(paragraph, [&](Style& style) {
    // All four sides get the same border, and a negative width counts as 0.
    style.Set<&ResolvedParagraph::border>(MakeBorder(width, MakeColor(red, green, blue)));
  });
}
QOX_Exception QOX_ParagraphGetBorderThickness(QOX_Paragraph paragraph, double* result) {
  return Ask(paragraph, [&](const Style& style) {
    // One side is enough, since QOX_ParagraphSetBorder makes them equal. A color of 0 means no
    // border, and *result is then left untouched; a black border still counts because MakeColor
    // sets the alpha bits.
    const Border& side = style.Get<&ResolvedParagraph::border>()[Direction::left];
    if (side.color) *result = ToPoints(side.thickness);
  });
}

QOX_Exception QOX_ParagraphAddTabStop(QOX_Paragraph paragraph, double position) {
  return ChangeStyle(paragraph, [&](Style& style) {
    const TabStop stop{ToUnits({position}), TabAlignment::start, {}};
    // Works on a copy, because the style hands out its tabs read-only and takes a whole new list.
    std::vector<TabStop> tabs = style.Get<&ResolvedParagraph::tabs>();
    // The search needs tabs sorted by position, and inserting at the place found keeps them so.
    // With stops at 36 and 108 points, 72 goes between them; adding 72 again finds the equal stop
    // and only sets its alignment. Positions are compared in layout units, so values that convert
    // to the same unit are one stop.
    const auto place = std::ranges::lower_bound(tabs, stop.position, {}, &TabStop::position);
    if (place != tabs.end() && place->position == stop.position)
      place->alignment = stop.alignment;
    else
      tabs.insert(place, stop);
    style.Set<&ResolvedParagraph::tabs>(std::move(tabs));
  });
}
QOX_Exception QOX_ParagraphGetNextTabStop(QOX_Paragraph paragraph, double position, double* result) {
  return Ask(paragraph, [&](const Style& style) { *result = style.Resolve().FindTabBehind(ToUnits({position})); });
}
// This field is kept in layout units, hence the conversion here and not SetLength. It is the same
// field that list paragraphs get set to 40 points, so a call on one of those replaces that width.
QOX_Exception QOX_ParagraphSetDefaultTabStop(QOX_Paragraph paragraph, double distance) {
  return Set<&ResolvedParagraph::tab_width>(paragraph, ToUnits({distance}));
}
QOX_Exception QOX_ParagraphGetDefaultTabStop(QOX_Paragraph paragraph, double* result) {
  return Ask(paragraph, [&](const Style& style) { *result = ToPoints(style.Get<&ResolvedParagraph::tab_width>()); });
}
QOX_Exception QOX_ParagraphSetSpacesPerTab(QOX_Paragraph paragraph, uint32_t count) {
  return Set<&ResolvedParagraph::spaces_per_tab>(paragraph, count);
}
QOX_Exception QOX_ParagraphGetSpacesPerTab(QOX_Paragraph paragraph, uint32_t* result) {
  return Ask(paragraph, [&](const Style& style) { *result = style.Get<&ResolvedParagraph::spaces_per_tab>(); });
}

QOX_Exception QOX_ParagraphSetDisplayRtl(QOX_Paragraph paragraph, bool right_to_left) {
  return Set<&ResolvedParagraph::right_to_left>(paragraph, right_to_left);
}
// Like the other getters, leaves *result alone for a null handle, so callers should initialize it.
QOX_Exception QOX_ParagraphIsDisplayRtl(QOX_Paragraph paragraph, bool* result) {
  return Ask(paragraph, [&](const Style& style) { *result = style.Get<&ResolvedParagraph::right_to_left>(); });
}
