/* Widgets: the places where form fields show on pages.
 *
 * A change of how one looks is seen after QOX_AnnotRefreshAppearance.
 */
#ifndef QOX_WIDGETANNOT_H
#define QOX_WIDGETANNOT_H

#include "lumosa/QOX_Action.h"
#include "lumosa/QOX_Annot.h"
#include "lumosa/QOX_Field.h"
#include "lumosa/QOX_Font.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Another place for the field to show. */
QOX_Exception QOX_WidgetAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, const QOX_Field* field,
                                    QOX_WidgetAnnot* result);
QOX_Exception QOX_WidgetAnnotCreateFromObj(QOX_Obj dictionary, QOX_WidgetAnnot* result);
QOX_Exception QOX_WidgetAnnotCreateFromAnnot(QOX_Annot annot, QOX_WidgetAnnot* result);
QOX_Exception QOX_WidgetAnnotGetField(QOX_WidgetAnnot annot, QOX_Field* result);
/* What a click looks like. 0: nothing, 1: inverted, 2: an inverted border, 3: pressed, 4: the same */
QOX_Exception QOX_WidgetAnnotGetHighlightingMode(QOX_WidgetAnnot annot, int32_t* result);
QOX_Exception QOX_WidgetAnnotSetHighlightingMode(QOX_WidgetAnnot annot, int32_t mode);

/* Colours. The number of components tells the colour space: 1 is gray, 3 RGB, 4 CMYK, and 0 no colour. */

QOX_Exception QOX_WidgetAnnotGetBorderColor(QOX_WidgetAnnot annot, QOX_ColorPt* result);
QOX_Exception QOX_WidgetAnnotGetBorderColorCompNum(QOX_WidgetAnnot annot, int32_t* result);
QOX_Exception QOX_WidgetAnnotSetBorderColor(QOX_WidgetAnnot annot, const QOX_ColorPt* color, int32_t component_count);
QOX_Exception QOX_WidgetAnnotGetBackgroundColor(QOX_WidgetAnnot annot, QOX_ColorPt* result);
QOX_Exception QOX_WidgetAnnotGetBackgroundColorCompNum(QOX_WidgetAnnot annot, int32_t* result);
QOX_Exception QOX_WidgetAnnotSetBackgroundColor(QOX_WidgetAnnot annot, const QOX_ColorPt* color,
                                                int32_t component_count);

/* Captions and icons, for when nothing happens, the mouse is over it, and it is pressed. The caller frees the texts;
 * icons are forms of the document. */

QOX_Exception QOX_WidgetAnnotGetStaticCaptionText(QOX_WidgetAnnot annot, QOX_UString* result);
QOX_Exception QOX_WidgetAnnotSetStaticCaptionText(QOX_WidgetAnnot annot, QOX_UString text);
QOX_Exception QOX_WidgetAnnotGetRolloverCaptionText(QOX_WidgetAnnot annot, QOX_UString* result);
QOX_Exception QOX_WidgetAnnotSetRolloverCaptionText(QOX_WidgetAnnot annot, QOX_UString text);
QOX_Exception QOX_WidgetAnnotGetMouseDownCaptionText(QOX_WidgetAnnot annot, QOX_UString* result);
QOX_Exception QOX_WidgetAnnotSetMouseDownCaptionText(QOX_WidgetAnnot annot, QOX_UString text);
QOX_Exception QOX_WidgetAnnotGetStaticIcon(QOX_WidgetAnnot annot, QOX_Obj* result);
QOX_Exception QOX_WidgetAnnotSetStaticIcon(QOX_WidgetAnnot annot, QOX_Obj icon);
QOX_Exception QOX_WidgetAnnotGetRolloverIcon(QOX_WidgetAnnot annot, QOX_Obj* result);
QOX_Exception QOX_WidgetAnnotSetRolloverIcon(QOX_WidgetAnnot annot, QOX_Obj icon);
QOX_Exception QOX_WidgetAnnotGetMouseDownIcon(QOX_WidgetAnnot annot, QOX_Obj* result);
QOX_Exception QOX_WidgetAnnotSetMouseDownIcon(QOX_WidgetAnnot annot, QOX_Obj icon);

/* 0: only the caption, 1: only the icon; the caption is 2: below, 3: above, 4: right, 5: left of the icon, 6: on it */
QOX_Exception QOX_WidgetAnnotGetIconCaptionRelation(QOX_WidgetAnnot annot, int32_t* result);
QOX_Exception QOX_WidgetAnnotSetIconCaptionRelation(QOX_WidgetAnnot annot, int32_t relation);
/* When the icon is scaled. 0: always, 1: when it is larger than its room, 2: when it is smaller, 3: never */
QOX_Exception QOX_WidgetAnnotGetScaleCondition(QOX_WidgetAnnot annot, int32_t* result);
QOX_Exception QOX_WidgetAnnotSetScaleCondition(QOX_WidgetAnnot annot, int32_t condition);
/* 0: it fills the room, 1: it keeps its proportions */
QOX_Exception QOX_WidgetAnnotGetScaleType(QOX_WidgetAnnot annot, int32_t* result);
QOX_Exception QOX_WidgetAnnotSetScaleType(QOX_WidgetAnnot annot, int32_t type);
/* The shares of the room beside it that are on its left and below it: 0.5 when it is in the middle */
QOX_Exception QOX_WidgetAnnotGetHIconLeftOver(QOX_WidgetAnnot annot, double* result);
QOX_Exception QOX_WidgetAnnotSetHIconLeftOver(QOX_WidgetAnnot annot, double share);
QOX_Exception QOX_WidgetAnnotGetVIconLeftOver(QOX_WidgetAnnot annot, double* result);
QOX_Exception QOX_WidgetAnnotSetVIconLeftOver(QOX_WidgetAnnot annot, double share);
/* Whether its room is the whole rectangle, with the border */
QOX_Exception QOX_WidgetAnnotGetFitFull(QOX_WidgetAnnot annot, bool* result);
QOX_Exception QOX_WidgetAnnotSetFitFull(QOX_WidgetAnnot annot, bool covers_border);

/* What happens at a click; null: nothing */
QOX_Exception QOX_WidgetAnnotGetAction(QOX_WidgetAnnot annot, QOX_Action* result);
QOX_Exception QOX_WidgetAnnotSetAction(QOX_WidgetAnnot annot, QOX_Action action);

/* The text of the field, in this widget */

/* The caller frees the font. */
QOX_Exception QOX_WidgetAnnotGetFont(QOX_WidgetAnnot annot, QOX_Font* result);
QOX_Exception QOX_WidgetAnnotSetFont(QOX_WidgetAnnot annot, QOX_Font font);
/* 0: as large as fits */
QOX_Exception QOX_WidgetAnnotGetFontSize(QOX_WidgetAnnot annot, double* result);
QOX_Exception QOX_WidgetAnnotSetFontSize(QOX_WidgetAnnot annot, double size);
QOX_Exception QOX_WidgetAnnotGetTextColor(QOX_WidgetAnnot annot, QOX_ColorPt* color, int32_t* component_count);
QOX_Exception QOX_WidgetAnnotSetTextColor(QOX_WidgetAnnot annot, const QOX_ColorPt* color, int32_t component_count);

#ifdef __cplusplus
}
#endif

#endif
