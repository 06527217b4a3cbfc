/* Text boxes on pages, perhaps with a line that points at something. */
#ifndef QOX_FREETEXTANNOT_H
#define QOX_FREETEXTANNOT_H

#include "lumosa/QOX_MarkupAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef enum QOX_FreeTextIntent {
  QOX_FreeTextPlain,
  QOX_FreeTextCallout,
  QOX_FreeTextTypeWriter,
  QOX_FreeTextUnknownIntent
} QOX_FreeTextIntent;

/* With blue text of 12 points. */
QOX_Exception QOX_FreeTextAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_FreeTextAnnot* result);
QOX_Exception QOX_FreeTextAnnotCreateFromObj(QOX_Obj dictionary, QOX_FreeTextAnnot* result);
QOX_Exception QOX_FreeTextAnnotCreateFromAnnot(QOX_Annot annot, QOX_FreeTextAnnot* result);

/* Colours and font as operators of content, such as "1 0 0 RG 0 0 1 rg /Helv 12 Tf". */
QOX_Exception QOX_FreeTextAnnotGetDefaultAppearance(QOX_FreeTextAnnot annot, QOX_UString* result);
QOX_Exception QOX_FreeTextAnnotSetDefaultAppearance(QOX_FreeTextAnnot annot, const char* operators);
/* 0 left, 1 centred, 2 right */
QOX_Exception QOX_FreeTextAnnotGetQuaddingFormat(QOX_FreeTextAnnot annot, int32_t* result);
QOX_Exception QOX_FreeTextAnnotSetQuaddingFormat(QOX_FreeTextAnnot annot, int32_t alignment);

/* The line starts at what it points at, and ends at the text. Nothing is written when there is none. */
QOX_Exception QOX_FreeTextAnnotGetCalloutLinePoints(QOX_FreeTextAnnot annot, QOX_Point* start, QOX_Point* knee,
                                                    QOX_Point* end);
QOX_Exception QOX_FreeTextAnnotSetCalloutLinePoints(QOX_FreeTextAnnot annot, const QOX_Point* start,
                                                    const QOX_Point* knee, const QOX_Point* end);
QOX_Exception QOX_FreeTextAnnotSetCalloutLinePointsTwo(QOX_FreeTextAnnot annot, const QOX_Point* start,
                                                       const QOX_Point* end);
QOX_Exception QOX_FreeTextAnnotGetIntentName(QOX_FreeTextAnnot annot, QOX_FreeTextIntent* result);
QOX_Exception QOX_FreeTextAnnotSetIntentName(QOX_FreeTextAnnot annot, QOX_FreeTextIntent intent);
QOX_Exception QOX_FreeTextAnnotSetIntentNameDefault(QOX_FreeTextAnnot annot);
/* At the start of the line. */
QOX_Exception QOX_FreeTextAnnotGetEndingStyle(QOX_FreeTextAnnot annot, QOX_LineEndingStyle* result);
QOX_Exception QOX_FreeTextAnnotSetEndingStyle(QOX_FreeTextAnnot annot, QOX_LineEndingStyle style);
QOX_Exception QOX_FreeTextAnnotSetEndingStyleName(QOX_FreeTextAnnot annot, const char* style);

/* The colour of the annotation itself is that of the background. */
QOX_Exception QOX_FreeTextAnnotSetTextColor(QOX_FreeTextAnnot annot, const QOX_ColorPt* color, int32_t component_count);
QOX_Exception QOX_FreeTextAnnotGetTextColor(QOX_FreeTextAnnot annot, QOX_ColorPt* result, int32_t* component_count);
QOX_Exception QOX_FreeTextAnnotSetLineColor(QOX_FreeTextAnnot annot, const QOX_ColorPt* color, int32_t component_count);
QOX_Exception QOX_FreeTextAnnotGetLineColor(QOX_FreeTextAnnot annot, QOX_ColorPt* result, int32_t* component_count);
QOX_Exception QOX_FreeTextAnnotSetFontName(QOX_FreeTextAnnot annot, const char* name);
QOX_Exception QOX_FreeTextAnnotSetFontSize(QOX_FreeTextAnnot annot, double size);
QOX_Exception QOX_FreeTextAnnotGetFontSize(QOX_FreeTextAnnot annot, double* result);

#ifdef __cplusplus
}
#endif

#endif
