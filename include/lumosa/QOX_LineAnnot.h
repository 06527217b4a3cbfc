/* Lines on pages, with endings, leader lines and a caption. */
#ifndef QOX_LINEANNOT_H
#define QOX_LINEANNOT_H

#include "lumosa/QOX_MarkupAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef enum QOX_LineIntentType { QOX_LineArrow, QOX_LineDimension, QOX_LineOtherIntent } QOX_LineIntentType;
typedef enum QOX_LineCaptionPosition { QOX_LineCaptionInline, QOX_LineCaptionTop } QOX_LineCaptionPosition;

/* With a red line along the diagonal of the rectangle. */
QOX_Exception QOX_LineAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_LineAnnot* result);
QOX_Exception QOX_LineAnnotCreateFromObj(QOX_Obj dictionary, QOX_LineAnnot* result);
QOX_Exception QOX_LineAnnotCreateFromAnnot(QOX_Annot annot, QOX_LineAnnot* result);

QOX_Exception QOX_LineAnnotGetStartPoint(QOX_LineAnnot annot, QOX_Point* result);
QOX_Exception QOX_LineAnnotSetStartPoint(QOX_LineAnnot annot, const QOX_Point* point);
QOX_Exception QOX_LineAnnotGetEndPoint(QOX_LineAnnot annot, QOX_Point* result);
QOX_Exception QOX_LineAnnotSetEndPoint(QOX_LineAnnot annot, const QOX_Point* point);
QOX_Exception QOX_LineAnnotGetStartStyle(QOX_LineAnnot annot, QOX_LineEndingStyle* result);
QOX_Exception QOX_LineAnnotSetStartStyle(QOX_LineAnnot annot, QOX_LineEndingStyle style);
QOX_Exception QOX_LineAnnotGetEndStyle(QOX_LineAnnot annot, QOX_LineEndingStyle* result);
QOX_Exception QOX_LineAnnotSetEndStyle(QOX_LineAnnot annot, QOX_LineEndingStyle style);
QOX_Exception QOX_LineAnnotGetIntentType(QOX_LineAnnot annot, QOX_LineIntentType* result);
QOX_Exception QOX_LineAnnotSetIntentType(QOX_LineAnnot annot, QOX_LineIntentType intent);
/* Leader lines go from the points to the line, on its left side when they have a positive length. */
QOX_Exception QOX_LineAnnotGetLeaderLineLength(QOX_LineAnnot annot, double* result);
QOX_Exception QOX_LineAnnotSetLeaderLineLength(QOX_LineAnnot annot, double length);
QOX_Exception QOX_LineAnnotGetLeaderLineExtensionLength(QOX_LineAnnot annot, double* result);
QOX_Exception QOX_LineAnnotSetLeaderLineExtensionLength(QOX_LineAnnot annot, double length);
QOX_Exception QOX_LineAnnotGetLeaderLineOffset(QOX_LineAnnot annot, double* result);
QOX_Exception QOX_LineAnnotSetLeaderLineOffset(QOX_LineAnnot annot, double offset);
/* The caption is the text of the annotation. */
QOX_Exception QOX_LineAnnotGetShowCaption(QOX_LineAnnot annot, bool* result);
QOX_Exception QOX_LineAnnotSetShowCaption(QOX_LineAnnot annot, bool shown);
QOX_Exception QOX_LineAnnotGetCapPos(QOX_LineAnnot annot, QOX_LineCaptionPosition* result);
QOX_Exception QOX_LineAnnotSetCapPos(QOX_LineAnnot annot, QOX_LineCaptionPosition position);
/* Along the line and across it. */
QOX_Exception QOX_LineAnnotGetTextHOffset(QOX_LineAnnot annot, double* result);
QOX_Exception QOX_LineAnnotSetTextHOffset(QOX_LineAnnot annot, double offset);
QOX_Exception QOX_LineAnnotGetTextVOffset(QOX_LineAnnot annot, double* result);
QOX_Exception QOX_LineAnnotSetTextVOffset(QOX_LineAnnot annot, double offset);

#ifdef __cplusplus
}
#endif

#endif
