/* Links on pages. */
#ifndef QOX_LINKANNOT_H
#define QOX_LINKANNOT_H

#include "lumosa/QOX_Action.h"
#include "lumosa/QOX_Annot.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef enum QOX_LinkHighlightingMode {
  QOX_LinkHighlightingNone,
  QOX_LinkHighlightingInvert,
  QOX_LinkHighlightingOutline,
  QOX_LinkHighlightingPush
} QOX_LinkHighlightingMode;

/* A new link has a black frame; QOX_AnnotSetBorderStyle with a width of 0 removes it. */
QOX_Exception QOX_LinkAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_LinkAnnot* result);
QOX_Exception QOX_LinkAnnotCreateFromObj(QOX_Obj dictionary, QOX_LinkAnnot* result);
QOX_Exception QOX_LinkAnnotCreateFromAnnot(QOX_Annot annot, QOX_LinkAnnot* result);

/* A link leads to an action or to a destination, which is an action, too. Null when there is none. */
QOX_Exception QOX_LinkAnnotGetAction(QOX_LinkAnnot annot, QOX_Action* result);
QOX_Exception QOX_LinkAnnotSetAction(QOX_LinkAnnot annot, QOX_Action action);
QOX_Exception QOX_LinkAnnotRemoveAction(QOX_LinkAnnot annot);
/* What a click looks like. */
QOX_Exception QOX_LinkAnnotGetHighlightingMode(QOX_LinkAnnot annot, QOX_LinkHighlightingMode* result);
QOX_Exception QOX_LinkAnnotSetHighlightingMode(QOX_LinkAnnot annot, QOX_LinkHighlightingMode mode);
/* The areas that can be clicked; without any, there is one: the rectangle inside of the border. */
QOX_Exception QOX_LinkAnnotGetQuadPointCount(QOX_LinkAnnot annot, uint32_t* result);
QOX_Exception QOX_LinkAnnotGetQuadPoint(QOX_LinkAnnot annot, uint32_t index, QOX_QuadPoint* result);
QOX_Exception QOX_LinkAnnotSetQuadPoint(QOX_LinkAnnot annot, uint32_t index, const QOX_QuadPoint* quad);

/* Puts "https://" before an address that has no scheme and isn't one for mail. */
QOX_Exception QOX_GetNormalizedUrl(QOX_UString url, QOX_UString* result);

#ifdef __cplusplus
}
#endif

#endif
