/*
 * Lets C callers create form widgets and change their look: highlighting, colours, captions and
 * icons for three pointer states, icon fitting, action and text style. Apart from the two
 * conversions, each function works inside Guard, whose return value becomes its QOX_Exception.
 * Strings and fonts come back as new handles for the caller to release, while annotations, icons
 * and actions are only lent. Colours are assigned into the caller's storage, so that must already
 * hold a living point from QOX_ColorPtInit or QOX_ColorPtCreate.
 */
#include "lumosa/QOX_WidgetAnnot.h"

#include "api/annots/Annots.h"
#include "api/fonts/Fonts.h"
#include "forms/widgets/NewWidget.h"
#include "forms/widgets/WidgetText.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using PDF::Widget;

// Ties the new widget to a field that exists already, found through mp_leaf_node alone. The result
// is written only once CreateWidget has returned, so a failure leaves it as it was.
QOX_Exception QOX_WidgetAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, const QOX_Field* field,
                                    QOX_WidgetAnnot* result) {
  return Guard([&] {
    const PDF::Field shown(ObjectOf(Unwrap<const QOX_Field>(field).mp_leaf_node));
    *result = Lend(PDF::CreateWidget(Unwrap<SDF::Document>(doc), Value(position), shown));
  });
}
QOX_Exception QOX_WidgetAnnotCreateFromObj(QOX_Obj dictionary, QOX_WidgetAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_WidgetAnnotCreateFromAnnot(QOX_Annot annot, QOX_WidgetAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}
QOX_Exception QOX_WidgetAnnotGetField(QOX_WidgetAnnot annot, QOX_Field* result) {
  // The C struct is filled from the field's object alone, with null for the member that follows;
  // QOX_WidgetAnnotCreate reads back no more than the object.
  return Guard([&] { *result = {Lend(As<Widget>(annot).GetField().GetSDFObj()), nullptr}; });
}
QOX_Exception QOX_WidgetAnnotGetHighlightingMode(QOX_WidgetAnnot annot, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(As<Widget>(annot).GetHighlightingMode()); });
}
QOX_Exception QOX_WidgetAnnotSetHighlightingMode(QOX_WidgetAnnot annot, int32_t mode) {
  // The number is cast without a range check, so callers must pass a value of
  // Widget::HighlightingMode.
  return Guard([&] { As<Widget>(annot).SetHighlightingMode(static_cast<Widget::HighlightingMode>(mode)); });
}

QOX_Exception QOX_WidgetAnnotGetBorderColor(QOX_WidgetAnnot annot, QOX_ColorPt* result) {
  return Guard([&] { Value(result) = As<Widget>(annot).GetBorderColor(); });
}
// Tells how many entries of the border colour count, so read it along with the colour itself. PDF
// uses 0 for no colour, 1 for grey, 3 for RGB and 4 for CMYK.
QOX_Exception QOX_WidgetAnnotGetBorderColorCompNum(QOX_WidgetAnnot annot, int32_t* result) {
  return Guard([&] { *result = As<Widget>(annot).GetBorderColorCompNum(); });
}
QOX_Exception QOX_WidgetAnnotSetBorderColor(QOX_WidgetAnnot annot, const QOX_ColorPt* color, int32_t component_count) {
  return Guard([&] { As<Widget>(annot).SetBorderColor(Value(color), component_count); });
}
QOX_Exception QOX_WidgetAnnotGetBackgroundColor(QOX_WidgetAnnot annot, QOX_ColorPt* result) {
  return Guard([&] { Value(result) = As<Widget>(annot).GetBackgroundColor(); });
}
QOX_Exception QOX_WidgetAnnotGetBackgroundColorCompNum(QOX_WidgetAnnot annot, int32_t* result) {
  return Guard([&] { *result = As<Widget>(annot).GetBackgroundColorCompNum(); });
}
QOX_Exception QOX_WidgetAnnotSetBackgroundColor(QOX_WidgetAnnot annot, const QOX_ColorPt* color,
                                                int32_t component_count) {
  return Guard([&] { As<Widget>(annot).SetBackgroundColor(Value(color), component_count); });
}
QOX_Exception QOX_WidgetAnnotGetStaticCaptionText(QOX_WidgetAnnot annot, QOX_UString* result) {
  // The text comes back as a new string handle on each call, so asking twice leaves two handles to
  // release.
  return Guard([&] { *result = NewHandle(WithTexts<Widget>(annot).GetCaption(Widget::e_normal)); });
}
QOX_Exception QOX_WidgetAnnotSetStaticCaptionText(QOX_WidgetAnnot annot, QOX_UString text) {
  return Guard([&] { As<Widget>(annot).SetCaption(Text(text), Widget::e_normal); });
}
QOX_Exception QOX_WidgetAnnotGetRolloverCaptionText(QOX_WidgetAnnot annot, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(WithTexts<Widget>(annot).GetCaption(Widget::e_rollover)); });
}
QOX_Exception QOX_WidgetAnnotSetRolloverCaptionText(QOX_WidgetAnnot annot, QOX_UString text) {
  return Guard([&] { As<Widget>(annot).SetCaption(Text(text), Widget::e_rollover); });
}
QOX_Exception QOX_WidgetAnnotGetMouseDownCaptionText(QOX_WidgetAnnot annot, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(WithTexts<Widget>(annot).GetCaption(Widget::e_down)); });
}
QOX_Exception QOX_WidgetAnnotSetMouseDownCaptionText(QOX_WidgetAnnot annot, QOX_UString text) {
  return Guard([&] { As<Widget>(annot).SetCaption(Text(text), Widget::e_down); });
}
// The icon stays an object of the document and is only lent, unlike the caption strings, so there
// is nothing to release.
QOX_Exception QOX_WidgetAnnotGetStaticIcon(QOX_WidgetAnnot annot, QOX_Obj* result) {
  return Guard([&] { *result = Lend(As<Widget>(annot).GetIcon(Widget::e_normal)); });
}
QOX_Exception QOX_WidgetAnnotSetStaticIcon(QOX_WidgetAnnot annot, QOX_Obj icon) {
  return Guard([&] { As<Widget>(annot).SetIcon(ObjectOf(icon), Widget::e_normal); });
}
QOX_Exception QOX_WidgetAnnotGetRolloverIcon(QOX_WidgetAnnot annot, QOX_Obj* result) {
  return Guard([&] { *result = Lend(As<Widget>(annot).GetIcon(Widget::e_rollover)); });
}
QOX_Exception QOX_WidgetAnnotSetRolloverIcon(QOX_WidgetAnnot annot, QOX_Obj icon) {
  return Guard([&] { As<Widget>(annot).SetIcon(ObjectOf(icon), Widget::e_rollover); });
}
QOX_Exception QOX_WidgetAnnotGetMouseDownIcon(QOX_WidgetAnnot annot, QOX_Obj* result) {
  return Guard([&] { *result = Lend(As<Widget>(annot).GetIcon(Widget::e_down)); });
}
QOX_Exception QOX_WidgetAnnotSetMouseDownIcon(QOX_WidgetAnnot annot, QOX_Obj icon) {
  return Guard([&] { As<Widget>(annot).SetIcon(ObjectOf(icon), Widget::e_down); });
}
QOX_Exception QOX_WidgetAnnotGetIconCaptionRelation(QOX_WidgetAnnot annot, int32_t* result) {
  // The relation passes as a plain integer without an enum cast. In PDF it runs from 0, caption
  // only, to 6, caption laid over the icon.
  return Guard([&] { *result = As<Widget>(annot).GetIconCaptionRelation(); });
}
QOX_Exception QOX_WidgetAnnotSetIconCaptionRelation(QOX_WidgetAnnot annot, int32_t relation) {
  return Guard([&] { As<Widget>(annot).SetIconCaptionRelation(relation); });
}
QOX_Exception QOX_WidgetAnnotGetScaleCondition(QOX_WidgetAnnot annot, int32_t* result) {
  // The five icon-fit getters each read one member of the record that GetIconFit returns, while
  // each setter goes to a Widget method of its own.
  return Guard([&] { *result = static_cast<int32_t>(As<Widget>(annot).GetIconFit().scales); });
}
QOX_Exception QOX_WidgetAnnotSetScaleCondition(QOX_WidgetAnnot annot, int32_t condition) {
  return Guard([&] { As<Widget>(annot).SetScaleCondition(static_cast<PDF::IconFit::Condition>(condition)); });
}
QOX_Exception QOX_WidgetAnnotGetScaleType(QOX_WidgetAnnot annot, int32_t* result) {
  return Guard([&] { *result = As<Widget>(annot).GetIconFit().is_proportional; });
}
QOX_Exception QOX_WidgetAnnotSetScaleType(QOX_WidgetAnnot annot, int32_t type) {
  // Anything but 0 counts as proportional: 2 reaches SetScaleType as true, and the getter, which
  // turns a bool into a number, can only answer 0 or 1.
  return Guard([&] { As<Widget>(annot).SetScaleType(type != 0); });
}
QOX_Exception QOX_WidgetAnnotGetHIconLeftOver(QOX_WidgetAnnot annot, double* result) {
  return Guard([&] { *result = As<Widget>(annot).GetIconFit().left; });
}
QOX_Exception QOX_WidgetAnnotSetHIconLeftOver(QOX_WidgetAnnot annot, double share) {
  return Guard([&] { As<Widget>(annot).SetHIconLeftOver(share); });
}
QOX_Exception QOX_WidgetAnnotGetVIconLeftOver(QOX_WidgetAnnot annot, double* result) {
  return Guard([&] { *result = As<Widget>(annot).GetIconFit().bottom; });
}
// The vertical share counts from the bottom, so 0 sets the icon at the lower edge and 1 at the
// upper.
QOX_Exception QOX_WidgetAnnotSetVIconLeftOver(QOX_WidgetAnnot annot, double share) {
  return Guard([&] { As<Widget>(annot).SetVIconLeftOver(share); });
}
QOX_Exception QOX_WidgetAnnotGetFitFull(QOX_WidgetAnnot annot, bool* result) {
  return Guard([&] { *result = As<Widget>(annot).GetIconFit().covers_border; });
}
QOX_Exception QOX_WidgetAnnotSetFitFull(QOX_WidgetAnnot annot, bool covers_border) {
  // True fits the icon to the whole rectangle, without leaving room for the border's width.
  return Guard([&] { As<Widget>(annot).SetFitFull(covers_border); });
}
QOX_Exception QOX_WidgetAnnotGetAction(QOX_WidgetAnnot annot, QOX_Action* result) {
  return Guard([&] { *result = Lend(As<Widget>(annot).GetAction().GetSDFObj()); });
}
QOX_Exception QOX_WidgetAnnotSetAction(QOX_WidgetAnnot annot, QOX_Action action) {
  return Guard([&] { As<Widget>(annot).SetAction(PDF::Action(ObjectOf(action))); });
}

QOX_Exception QOX_WidgetAnnotGetFont(QOX_WidgetAnnot annot, QOX_Font* result) {
  // Font, size and text colour go through free functions that take the widget, not through its own
  // methods.
  return Guard([&] { *result = NewHandle(PDF::GetFont(As<Widget>(annot))); });
}
QOX_Exception QOX_WidgetAnnotSetFont(QOX_WidgetAnnot annot, QOX_Font font) {
  return Guard([&] { PDF::SetFont(As<Widget>(annot), Unwrap<PDF::Font>(font)); });
}
QOX_Exception QOX_WidgetAnnotGetFontSize(QOX_WidgetAnnot annot, double* result) {
  return Guard([&] { *result = PDF::GetFontSize(As<Widget>(annot)); });
}
QOX_Exception QOX_WidgetAnnotSetFontSize(QOX_WidgetAnnot annot, double size) {
  return Guard([&] { PDF::SetFontSize(As<Widget>(annot), size); });
}
QOX_Exception QOX_WidgetAnnotGetTextColor(QOX_WidgetAnnot annot, QOX_ColorPt* color, int32_t* component_count) {
  return Guard([&] {
    // Colour and count come from one reading, finished before either output is written, so they
    // belong together and a failed read changes neither.
    const PDF::WidgetTextColor read = PDF::GetTextColor(As<Widget>(annot));
    Value(color) = read.color;
    *component_count = read.components;
  });
}
QOX_Exception QOX_WidgetAnnotSetTextColor(QOX_WidgetAnnot annot, const QOX_ColorPt* color, int32_t component_count) {
  return Guard([&] { PDF::SetTextColor(As<Widget>(annot), Value(color), component_count); });
}
