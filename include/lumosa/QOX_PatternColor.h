/* Patterns that serve as colours: small drawings that repeat, and shadings.
 *
 * The caller frees each handle with QOX_PatternColorDestroy; the pattern behind it belongs to its document. A question
 * that makes no sense for the type of a pattern fails.
 */
#ifndef QOX_PATTERNCOLOR_H
#define QOX_PATTERNCOLOR_H

#include "lumosa/QOX_Matrix2D.h"
#include "lumosa/QOX_Rect.h"
#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

enum QOX_PatternColorType {
  QOX_UncoloredTilingPattern, /* it is painted with the colour that comes with it */
  QOX_ColoredTilingPattern,
  QOX_ShadingPattern,
  QOX_NullPattern /* no pattern */
};

QOX_Exception QOX_PatternColorCreate(QOX_Obj pattern, QOX_PatternColor* result); /* null is allowed */
QOX_Exception QOX_PatternColorAssign(QOX_PatternColor left, QOX_PatternColor right);
QOX_Exception QOX_PatternColorDestroy(QOX_PatternColor pattern); /* null is allowed */

/* A QOX_PatternColorType; the first one without making a handle. */
QOX_Exception QOX_PatternColorGetTypeFromObj(QOX_Obj pattern, int32_t* result);
QOX_Exception QOX_PatternColorGetType(QOX_PatternColor pattern, int32_t* result);
QOX_Exception QOX_PatternColorGetSDFObj(QOX_PatternColor pattern, QOX_Obj* result);
/* From the pattern to the content that has it among its resources. */
QOX_Exception QOX_PatternColorGetMatrix(QOX_PatternColor pattern, QOX_Matrix2D* result);

/* Free the result with QOX_ShadingDestroy. */
QOX_Exception QOX_PatternColorGetShading(QOX_PatternColor pattern, QOX_Shading* result);

/* Tiling patterns: what is drawn of a tile, and the way to the next one. The rectangle refers to the array in the
 * document. The tiling type is 2 when speed counts more than exact steps, else 0. */
QOX_Exception QOX_PatternColorGetBBox(QOX_PatternColor pattern, QOX_Rect* result);
QOX_Exception QOX_PatternColorGetXStep(QOX_PatternColor pattern, double* result);
QOX_Exception QOX_PatternColorGetYStep(QOX_PatternColor pattern, double* result);
QOX_Exception QOX_PatternColorGetTilingType(QOX_PatternColor pattern, int32_t* result);

#ifdef __cplusplus
}
#endif

#endif
