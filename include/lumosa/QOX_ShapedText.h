/* Text that a font has shaped: the glyphs for it and their places (see QOX_FontGetShapedText). It never changes, and
 * goes on without the font's handle.
 */
#ifndef QOX_SHAPEDTEXT_H
#define QOX_SHAPEDTEXT_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

enum QOX_ShapingStatus { QOX_FullShaping, QOX_PartialShaping, QOX_NoShaping };

enum QOX_ShapingFailureReason {
  QOX_NoShapingFailure,
  QOX_UnsupportedFontType, /* only composite fonts can be shaped */
  QOX_NotIndexEncoded,     /* codes are no glyph indices, so ligatures and the like are left out */
  QOX_FontDataNotFound
};

QOX_Exception QOX_ShapedTextGetShapingStatus(QOX_ShapedText text, int32_t* result);
QOX_Exception QOX_ShapedTextGetFailureReason(QOX_ShapedText text, int32_t* result);
QOX_Exception QOX_ShapedTextGetText(QOX_ShapedText text, QOX_UString* result); /* free it with QOX_UStringDestroy */

/* The units of the places: so many are the font's size. */
QOX_Exception QOX_ShapedTextGetScale(QOX_ShapedText text, double* result);
QOX_Exception QOX_ShapedTextGetNumGlyphs(QOX_ShapedText text, int32_t* result);
/* These fail for an index that is not below the number of glyphs. */
QOX_Exception QOX_ShapedTextGetGlyph(QOX_ShapedText text, int32_t index, uint32_t* result);
QOX_Exception QOX_ShapedTextGetGlyphXPos(QOX_ShapedText text, int32_t index, double* result);
QOX_Exception QOX_ShapedTextGetGlyphYPos(QOX_ShapedText text, int32_t index, double* result);

QOX_Exception QOX_ShapedTextDestroy(QOX_ShapedText text); /* null is allowed */

#ifdef __cplusplus
}
#endif

#endif
