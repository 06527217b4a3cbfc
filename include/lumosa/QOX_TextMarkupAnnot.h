/* What all marks over text have: highlights, underlines, squiggly lines and strike-outs.
 *
 * Each has an area for each piece of a line; without any, it has one: its rectangle. The first two corners are the ends
 * of the line that the text stands on, the others lie above them, from right to left. */
#ifndef QOX_TEXTMARKUPANNOT_H
#define QOX_TEXTMARKUPANNOT_H

#include "lumosa/QOX_MarkupAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

QOX_Exception QOX_TextMarkupAnnotCreateFromObj(QOX_Obj dictionary, QOX_TextMarkupAnnot* result);
QOX_Exception QOX_TextMarkupAnnotCreateFromAnnot(QOX_Annot annot, QOX_TextMarkupAnnot* result);

QOX_Exception QOX_TextMarkupAnnotGetQuadPointCount(QOX_TextMarkupAnnot annot, uint32_t* result);
QOX_Exception QOX_TextMarkupAnnotGetQuadPoint(QOX_TextMarkupAnnot annot, uint32_t index, QOX_QuadPoint* result);
/* The rectangle grows around it. Areas that are missing before it lie at the origin. */
QOX_Exception QOX_TextMarkupAnnotSetQuadPoint(QOX_TextMarkupAnnot annot, uint32_t index, const QOX_QuadPoint* quad);

#ifdef __cplusplus
}
#endif

#endif
