/* Areas of a page whose content is to be removed, and what comes in its place. */
#ifndef QOX_REDACTIONANNOT_H
#define QOX_REDACTIONANNOT_H

#include "lumosa/QOX_MarkupAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

QOX_Exception QOX_RedactionAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_RedactionAnnot* result);
QOX_Exception QOX_RedactionAnnotCreateFromObj(QOX_Obj dictionary, QOX_RedactionAnnot* result);
QOX_Exception QOX_RedactionAnnotCreateFromAnnot(QOX_Annot annot, QOX_RedactionAnnot* result);

/* Without areas, it has one: its rectangle. */
QOX_Exception QOX_RedactionAnnotGetQuadPointCount(QOX_RedactionAnnot annot, uint32_t* result);
QOX_Exception QOX_RedactionAnnotGetQuadPoint(QOX_RedactionAnnot annot, uint32_t index, QOX_QuadPoint* result);
QOX_Exception QOX_RedactionAnnotSetQuadPoint(QOX_RedactionAnnot annot, uint32_t index, const QOX_QuadPoint* quad);
/* The form that covers the areas afterwards, or null. Without one of the caller, a refresh makes it of the text and the
 * interior colour. */
QOX_Exception QOX_RedactionAnnotGetAppFormXO(QOX_RedactionAnnot annot, QOX_Obj* result);
QOX_Exception QOX_RedactionAnnotSetAppFormXO(QOX_RedactionAnnot annot, QOX_Obj form);
/* The text on it: red on black unless it has other colours. */
QOX_Exception QOX_RedactionAnnotGetOverlayText(QOX_RedactionAnnot annot, QOX_UString* result);
QOX_Exception QOX_RedactionAnnotSetOverlayText(QOX_RedactionAnnot annot, QOX_UString text);
/* Whether the text fills all areas. */
QOX_Exception QOX_RedactionAnnotGetUseRepeat(QOX_RedactionAnnot annot, bool* result);
QOX_Exception QOX_RedactionAnnotSetUseRepeat(QOX_RedactionAnnot annot, bool repeat);
/* The operators of its colour, font and size, as "1 0 0 RG /Helv 12 Tf". */
QOX_Exception QOX_RedactionAnnotGetOverlayTextAppearance(QOX_RedactionAnnot annot, QOX_UString* result);
QOX_Exception QOX_RedactionAnnotSetOverlayTextAppearance(QOX_RedactionAnnot annot, QOX_UString operators);
QOX_Exception QOX_RedactionAnnotSetOverlayTextFont(QOX_RedactionAnnot annot, QOX_UString name);
QOX_Exception QOX_RedactionAnnotSetOverlayTextFontSize(QOX_RedactionAnnot annot, double size);
/* Its alignment: 0 left, 1 centred, 2 right. */
QOX_Exception QOX_RedactionAnnotGetQuadForm(QOX_RedactionAnnot annot, int32_t* result);
QOX_Exception QOX_RedactionAnnotSetQuadForm(QOX_RedactionAnnot annot, int32_t alignment);

#ifdef __cplusplus
}
#endif

#endif
