/* Films on pages. */
#ifndef QOX_MOVIEANNOT_H
#define QOX_MOVIEANNOT_H

#include "lumosa/QOX_Annot.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The annotation comes back through `result`; the returned QOX_Exception only tells of failure, so
   check it first. */
QOX_Exception QOX_MovieAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_MovieAnnot* result);
QOX_Exception QOX_MovieAnnotCreateFromObj(QOX_Obj dictionary, QOX_MovieAnnot* result);
QOX_Exception QOX_MovieAnnotCreateFromAnnot(QOX_Annot annot, QOX_MovieAnnot* result);

QOX_Exception QOX_MovieAnnotGetTitle(QOX_MovieAnnot annot, QOX_UString* result);
QOX_Exception QOX_MovieAnnotSetTitle(QOX_MovieAnnot annot, QOX_UString text);
/* Whether a click plays it. */
QOX_Exception QOX_MovieAnnotIsToBePlayed(QOX_MovieAnnot annot, bool* result);
/* By the PDF standard, a movie annotation without an activation entry plays when clicked, so false
   has to be set explicitly. */
QOX_Exception QOX_MovieAnnotSetToBePlayed(QOX_MovieAnnot annot, bool value);

#ifdef __cplusplus
}
#endif

#endif
