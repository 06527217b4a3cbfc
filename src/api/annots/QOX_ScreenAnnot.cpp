/*
 * Gives C callers screen annotations, with nearly all the work done by functions of other
 * annotation kinds. Creation uses the general Annot::Create with the screen type; the title goes
 * to the markup functions, and colors, captions, icons, icon fitting and actions go to the widget
 * functions. This works because the screen handle is accepted where those functions expect their
 * own handle. The forwarders need no Guard, as they return the callee's QOX_Exception unchanged. A
 * change to a widget function therefore changes screen annotations too.
 */
#include "lumosa/QOX_ScreenAnnot.h"

#include "api/annots/Annots.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_ScreenAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_ScreenAnnot* result) {
  return Guard(
      [&] { *result = Lend(PDF::Annot::Create(Unwrap<SDF::Document>(doc), PDF::Annot::e_screen, Value(position))); });
}
QOX_Exception QOX_ScreenAnnotCreateFromObj(QOX_Obj dictionary, QOX_ScreenAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_ScreenAnnotCreateFromAnnot(QOX_Annot annot, QOX_ScreenAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}
// The title is kept with the markup functions, not the widget ones used further down.
QOX_Exception QOX_ScreenAnnotGetTitle(QOX_ScreenAnnot annot, QOX_UString* result) {
  return QOX_MarkupAnnotGetTitle(annot, result);
}
QOX_Exception QOX_ScreenAnnotSetTitle(QOX_ScreenAnnot annot, QOX_UString title) {
  return QOX_MarkupAnnotSetTitleUString(annot, title);
}

// The color point does not say how many of its components count, so read it together with
// QOX_ScreenAnnotGetBorderColorCompNum.
QOX_Exception QOX_ScreenAnnotGetBorderColor(QOX_ScreenAnnot annot, QOX_ColorPt* result) {
  return QOX_WidgetAnnotGetBorderColor(annot, result);
}
QOX_Exception QOX_ScreenAnnotGetBorderColorCompNum(QOX_ScreenAnnot annot, int32_t* result) {
  return QOX_WidgetAnnotGetBorderColorCompNum(annot, result);
}
// The count tells how many components of the color to use: 1 for gray, 3 for RGB, 4 for CMYK.
QOX_Exception QOX_ScreenAnnotSetBorderColor(QOX_ScreenAnnot annot, const QOX_ColorPt* color, int32_t component_count) {
  return QOX_WidgetAnnotSetBorderColor(annot, color, component_count);
}
QOX_Exception QOX_ScreenAnnotGetBackgroundColor(QOX_ScreenAnnot annot, QOX_ColorPt* result) {
  return QOX_WidgetAnnotGetBackgroundColor(annot, result);
}
QOX_Exception QOX_ScreenAnnotGetBackgroundColorCompNum(QOX_ScreenAnnot annot, int32_t* result) {
  return QOX_WidgetAnnotGetBackgroundColorCompNum(annot, result);
}
// Follows the same component count rule as the border color.
QOX_Exception QOX_ScreenAnnotSetBackgroundColor(QOX_ScreenAnnot annot, const QOX_ColorPt* color,
                                                int32_t component_count) {
  return QOX_WidgetAnnotSetBackgroundColor(annot, color, component_count);
}
// Static, rollover and mouse-down captions are separate texts, for the button at rest, under the
// pointer and pressed. Setting one here does not touch the other two.
QOX_Exception QOX_ScreenAnnotGetStaticCaptionText(QOX_ScreenAnnot annot, QOX_UString* result) {
  return QOX_WidgetAnnotGetStaticCaptionText(annot, result);
}
QOX_Exception QOX_ScreenAnnotSetStaticCaptionText(QOX_ScreenAnnot annot, QOX_UString text) {
  return QOX_WidgetAnnotSetStaticCaptionText(annot, text);
}
QOX_Exception QOX_ScreenAnnotGetRolloverCaptionText(QOX_ScreenAnnot annot, QOX_UString* result) {
  return QOX_WidgetAnnotGetRolloverCaptionText(annot, result);
}
QOX_Exception QOX_ScreenAnnotSetRolloverCaptionText(QOX_ScreenAnnot annot, QOX_UString text) {
  return QOX_WidgetAnnotSetRolloverCaptionText(annot, text);
}
QOX_Exception QOX_ScreenAnnotGetMouseDownCaptionText(QOX_ScreenAnnot annot, QOX_UString* result) {
  return QOX_WidgetAnnotGetMouseDownCaptionText(annot, result);
}
QOX_Exception QOX_ScreenAnnotSetMouseDownCaptionText(QOX_ScreenAnnot annot, QOX_UString text) {
  return QOX_WidgetAnnotSetMouseDownCaptionText(annot, text);
}
// Icons follow the same three states as the captions, but travel as SDF objects instead of
// strings.
QOX_Exception QOX_ScreenAnnotGetStaticIcon(QOX_ScreenAnnot annot, QOX_Obj* result) {
  return QOX_WidgetAnnotGetStaticIcon(annot, result);
}
QOX_Exception QOX_ScreenAnnotSetStaticIcon(QOX_ScreenAnnot annot, QOX_Obj icon) {
  return QOX_WidgetAnnotSetStaticIcon(annot, icon);
}
QOX_Exception QOX_ScreenAnnotGetRolloverIcon(QOX_ScreenAnnot annot, QOX_Obj* result) {
  return QOX_WidgetAnnotGetRolloverIcon(annot, result);
}
QOX_Exception QOX_ScreenAnnotSetRolloverIcon(QOX_ScreenAnnot annot, QOX_Obj icon) {
  return QOX_WidgetAnnotSetRolloverIcon(annot, icon);
}
QOX_Exception QOX_ScreenAnnotGetMouseDownIcon(QOX_ScreenAnnot annot, QOX_Obj* result) {
  return QOX_WidgetAnnotGetMouseDownIcon(annot, result);
}
QOX_Exception QOX_ScreenAnnotSetMouseDownIcon(QOX_ScreenAnnot annot, QOX_Obj icon) {
  return QOX_WidgetAnnotSetMouseDownIcon(annot, icon);
}
// Relation, scale condition and scale type are plain integers passed through unchanged, so their
// meaning is that of the widget functions.
QOX_Exception QOX_ScreenAnnotGetIconCaptionRelation(QOX_ScreenAnnot annot, int32_t* result) {
  return QOX_WidgetAnnotGetIconCaptionRelation(annot, result);
}
QOX_Exception QOX_ScreenAnnotSetIconCaptionRelation(QOX_ScreenAnnot annot, int32_t relation) {
  return QOX_WidgetAnnotSetIconCaptionRelation(annot, relation);
}
QOX_Exception QOX_ScreenAnnotGetScaleCondition(QOX_ScreenAnnot annot, int32_t* result) {
  return QOX_WidgetAnnotGetScaleCondition(annot, result);
}
QOX_Exception QOX_ScreenAnnotSetScaleCondition(QOX_ScreenAnnot annot, int32_t condition) {
  return QOX_WidgetAnnotSetScaleCondition(annot, condition);
}
QOX_Exception QOX_ScreenAnnotGetScaleType(QOX_ScreenAnnot annot, int32_t* result) {
  return QOX_WidgetAnnotGetScaleType(annot, result);
}
QOX_Exception QOX_ScreenAnnotSetScaleType(QOX_ScreenAnnot annot, int32_t type) {
  return QOX_WidgetAnnotSetScaleType(annot, type);
}
// The share is the part of the unused width placed to the left of the icon. With 40 units left
// over and a share of 0.25, 10 go to the left and 30 to the right.
QOX_Exception QOX_ScreenAnnotGetHIconLeftOver(QOX_ScreenAnnot annot, double* result) {
  return QOX_WidgetAnnotGetHIconLeftOver(annot, result);
}
QOX_Exception QOX_ScreenAnnotSetHIconLeftOver(QOX_ScreenAnnot annot, double share) {
  return QOX_WidgetAnnotSetHIconLeftOver(annot, share);
}
// Same rule for the unused height, where the share goes below the icon.
QOX_Exception QOX_ScreenAnnotGetVIconLeftOver(QOX_ScreenAnnot annot, double* result) {
  return QOX_WidgetAnnotGetVIconLeftOver(annot, result);
}
QOX_Exception QOX_ScreenAnnotSetVIconLeftOver(QOX_ScreenAnnot annot, double share) {
  return QOX_WidgetAnnotSetVIconLeftOver(annot, share);
}
QOX_Exception QOX_ScreenAnnotGetFitFull(QOX_ScreenAnnot annot, bool* result) {
  return QOX_WidgetAnnotGetFitFull(annot, result);
}
// When true, the icon is fitted to the whole annotation rectangle, without leaving room for the
// border.
QOX_Exception QOX_ScreenAnnotSetFitFull(QOX_ScreenAnnot annot, bool covers_border) {
  return QOX_WidgetAnnotSetFitFull(annot, covers_border);
}
QOX_Exception QOX_ScreenAnnotGetAction(QOX_ScreenAnnot annot, QOX_Action* result) {
  return QOX_WidgetAnnotGetAction(annot, result);
}
QOX_Exception QOX_ScreenAnnotSetAction(QOX_ScreenAnnot annot, QOX_Action action) {
  return QOX_WidgetAnnotSetAction(annot, action);
}
