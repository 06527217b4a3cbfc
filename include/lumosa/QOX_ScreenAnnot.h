/* Screens: areas of pages where media play. */
#ifndef QOX_SCREENANNOT_H
#define QOX_SCREENANNOT_H

#include "lumosa/QOX_MarkupAnnot.h"
#include "lumosa/QOX_WidgetAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

/* No page is passed, so the new annotation lies on none yet; it shows only once it is among the
   annotations of a page, whose coordinates the rectangle uses. */
QOX_Exception QOX_ScreenAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_ScreenAnnot* result);
/* Starts from a dictionary that already exists, which is why neither a document nor a rectangle is
   asked for. */
QOX_Exception QOX_ScreenAnnotCreateFromObj(QOX_Obj dictionary, QOX_ScreenAnnot* result);
QOX_Exception QOX_ScreenAnnotCreateFromAnnot(QOX_Annot annot, QOX_ScreenAnnot* result);
/* In PDF the same entry names the author of a markup; for a screen it is a title. */
QOX_Exception QOX_ScreenAnnotGetTitle(QOX_ScreenAnnot annot, QOX_UString* result);
QOX_Exception QOX_ScreenAnnotSetTitle(QOX_ScreenAnnot annot, QOX_UString title);

/* These do the same as those of QOX_WidgetAnnot.h. */
QOX_Exception QOX_ScreenAnnotGetBorderColor(QOX_ScreenAnnot annot, QOX_ColorPt* result);
/* Read this together with the colour, which doesn't tell how many of its components count: in PDF,
   0 means no colour, 1 gray, 3 RGB and 4 CMYK. */
QOX_Exception QOX_ScreenAnnotGetBorderColorCompNum(QOX_ScreenAnnot annot, int32_t* result);
QOX_Exception QOX_ScreenAnnotSetBorderColor(QOX_ScreenAnnot annot, const QOX_ColorPt* color, int32_t component_count);
QOX_Exception QOX_ScreenAnnotGetBackgroundColor(QOX_ScreenAnnot annot, QOX_ColorPt* result);
QOX_Exception QOX_ScreenAnnotGetBackgroundColorCompNum(QOX_ScreenAnnot annot, int32_t* result);
QOX_Exception QOX_ScreenAnnotSetBackgroundColor(QOX_ScreenAnnot annot, const QOX_ColorPt* color,
                                                int32_t component_count);
QOX_Exception QOX_ScreenAnnotGetStaticCaptionText(QOX_ScreenAnnot annot, QOX_UString* result);
QOX_Exception QOX_ScreenAnnotSetStaticCaptionText(QOX_ScreenAnnot annot, QOX_UString text);
QOX_Exception QOX_ScreenAnnotGetRolloverCaptionText(QOX_ScreenAnnot annot, QOX_UString* result);
QOX_Exception QOX_ScreenAnnotSetRolloverCaptionText(QOX_ScreenAnnot annot, QOX_UString text);
QOX_Exception QOX_ScreenAnnotGetMouseDownCaptionText(QOX_ScreenAnnot annot, QOX_UString* result);
QOX_Exception QOX_ScreenAnnotSetMouseDownCaptionText(QOX_ScreenAnnot annot, QOX_UString text);
/* In PDF an icon is a form XObject, not a bare image. */
QOX_Exception QOX_ScreenAnnotGetStaticIcon(QOX_ScreenAnnot annot, QOX_Obj* result);
QOX_Exception QOX_ScreenAnnotSetStaticIcon(QOX_ScreenAnnot annot, QOX_Obj icon);
QOX_Exception QOX_ScreenAnnotGetRolloverIcon(QOX_ScreenAnnot annot, QOX_Obj* result);
QOX_Exception QOX_ScreenAnnotSetRolloverIcon(QOX_ScreenAnnot annot, QOX_Obj icon);
QOX_Exception QOX_ScreenAnnotGetMouseDownIcon(QOX_ScreenAnnot annot, QOX_Obj* result);
QOX_Exception QOX_ScreenAnnotSetMouseDownIcon(QOX_ScreenAnnot annot, QOX_Obj icon);
/* PDF shows only the caption by default, so an icon stays unseen until another relation is set. */
QOX_Exception QOX_ScreenAnnotGetIconCaptionRelation(QOX_ScreenAnnot annot, int32_t* result);
QOX_Exception QOX_ScreenAnnotSetIconCaptionRelation(QOX_ScreenAnnot annot, int32_t relation);
/* Decides whether the icon is scaled at all; the scale type then decides whether it keeps its
   proportions. */
QOX_Exception QOX_ScreenAnnotGetScaleCondition(QOX_ScreenAnnot annot, int32_t* result);
QOX_Exception QOX_ScreenAnnotSetScaleCondition(QOX_ScreenAnnot annot, int32_t condition);
QOX_Exception QOX_ScreenAnnotGetScaleType(QOX_ScreenAnnot annot, int32_t* result);
QOX_Exception QOX_ScreenAnnotSetScaleType(QOX_ScreenAnnot annot, int32_t type);
/* The share of the spare width that goes to the left of an icon scaled in proportion: with 40
   units to spare, 0.25 leaves 10 on the left and 30 on the right. */
QOX_Exception QOX_ScreenAnnotGetHIconLeftOver(QOX_ScreenAnnot annot, double* result);
QOX_Exception QOX_ScreenAnnotSetHIconLeftOver(QOX_ScreenAnnot annot, double share);
/* The same for the height, counted from the bottom; 0.5 centres the icon. */
QOX_Exception QOX_ScreenAnnotGetVIconLeftOver(QOX_ScreenAnnot annot, double* result);
QOX_Exception QOX_ScreenAnnotSetVIconLeftOver(QOX_ScreenAnnot annot, double share);
QOX_Exception QOX_ScreenAnnotGetFitFull(QOX_ScreenAnnot annot, bool* result);
/* When true, the icon is fitted to the whole rectangle, without leaving out the width of the
   border. */
QOX_Exception QOX_ScreenAnnotSetFitFull(QOX_ScreenAnnot annot, bool covers_border);
QOX_Exception QOX_ScreenAnnotGetAction(QOX_ScreenAnnot annot, QOX_Action* result);
/* The annotation itself only gives the area; in PDF, media start through an action such as a
   rendition action. */
QOX_Exception QOX_ScreenAnnotSetAction(QOX_ScreenAnnot annot, QOX_Action action);

#ifdef __cplusplus
}
#endif

#endif
