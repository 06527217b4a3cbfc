/* Graphics states: how an element is painted (see QOX_ElementGetGState).
 *
 * A state belongs to its element. What is set holds for that element and, with a builder, for those that follow; values
 * are kept as they are, sensible or not. Colour spaces, patterns and fonts that functions return are new handles, which
 * the caller frees; those that he hands over stay his. Objects belong to their document, and null stands for none.
 */
#ifndef QOX_GSTATE_H
#define QOX_GSTATE_H

#include "lumosa/QOX_ColorPt.h"
#include "lumosa/QOX_Matrix2D.h"
#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* What a state consists of, as QOX_ElementReaderIsChanged numbers it. */
enum QOX_GStateAttribute {
  QOX_GStateTransform,
  QOX_GStateRenderingIntent,
  QOX_GStateStrokeColorSpace,
  QOX_GStateStrokeColor,
  QOX_GStateFillColorSpace,
  QOX_GStateFillColor,
  QOX_GStateLineWidth,
  QOX_GStateLineCap,
  QOX_GStateLineJoin,
  QOX_GStateFlatness,
  QOX_GStateMiterLimit,
  QOX_GStateDashPattern,
  QOX_GStateType3GlyphMetrics,
  QOX_GStateCharSpacing,
  QOX_GStateWordSpacing,
  QOX_GStateHorizontalScale,
  QOX_GStateLeading,
  QOX_GStateFont, /* with its size */
  QOX_GStateTextRenderMode = 19,
  QOX_GStateTextRise,
  QOX_GStateTextKnockout,
  QOX_GStateTextPosAdjustment,
  QOX_GStateBlendMode,
  QOX_GStateFillOpacity,
  QOX_GStateStrokeOpacity,
  QOX_GStateAISFlag,
  QOX_GStateSoftMask,
  QOX_GStateSmoothnessTolerance,
  QOX_GStateAutoStrokeAdjust,
  QOX_GStateStrokeOverprint,
  QOX_GStateFillOverprint,
  QOX_GStateOverprintMode,
  QOX_GStateTransferFunct,
  QOX_GStateBlackGenFunct,
  QOX_GStateUCRFunct,
  QOX_GStateHalftone
};

/* Place: the transformation that was set for this element. The whole way to the page is QOX_ElementGetCTM. */

QOX_Exception QOX_GStateGetTransform(QOX_GState state, QOX_Matrix2D* result);
QOX_Exception QOX_GStateSetTransformMatrix(QOX_GState state, const QOX_Matrix2D* transform);
QOX_Exception QOX_GStateSetTransform(QOX_GState state, double a, double b, double c, double d, double h, double v);
QOX_Exception QOX_GStateConcatMatrix(QOX_GState state, const QOX_Matrix2D* matrix);
QOX_Exception QOX_GStateConcat(QOX_GState state, double a, double b, double c, double d, double h, double v);

/* Colours
 *
 * The colour points must be initialised (QOX_ColorPtInit). A new colour space brings its initial colour, if the state
 * is that of a builder. With a pattern, set the pattern colour space, too. */

QOX_Exception QOX_GStateGetStrokeColorSpace(QOX_GState state, QOX_ColorSpace* result);
QOX_Exception QOX_GStateGetFillColorSpace(QOX_GState state, QOX_ColorSpace* result);
QOX_Exception QOX_GStateGetStrokeColor(QOX_GState state, QOX_ColorPt* result);
QOX_Exception QOX_GStateGetFillColor(QOX_GState state, QOX_ColorPt* result);
QOX_Exception QOX_GStateGetStrokePattern(QOX_GState state, QOX_PatternColor* result);
QOX_Exception QOX_GStateGetFillPattern(QOX_GState state, QOX_PatternColor* result);

QOX_Exception QOX_GStateSetStrokeColorSpace(QOX_GState state, QOX_ColorSpace space);
QOX_Exception QOX_GStateSetFillColorSpace(QOX_GState state, QOX_ColorSpace space);
QOX_Exception QOX_GStateSetStrokeColorWithColorPt(QOX_GState state, const QOX_ColorPt* color);
QOX_Exception QOX_GStateSetFillColorWithColorPt(QOX_GState state, const QOX_ColorPt* color);
QOX_Exception QOX_GStateSetStrokeColorWithPattern(QOX_GState state, QOX_PatternColor pattern);
QOX_Exception QOX_GStateSetFillColorWithPattern(QOX_GState state, QOX_PatternColor pattern);
/* Patterns without colours of their own, and what to paint them with. */
QOX_Exception QOX_GStateSetStrokeColor(QOX_GState state, QOX_PatternColor pattern, const QOX_ColorPt* color);
QOX_Exception QOX_GStateSetFillColor(QOX_GState state, QOX_PatternColor pattern, const QOX_ColorPt* color);

/* Lines */

enum QOX_LineCap { QOX_ButtCap, QOX_RoundCap, QOX_SquareCap };
enum QOX_LineJoin { QOX_MiterJoin, QOX_RoundJoin, QOX_BevelJoin };

QOX_Exception QOX_GStateGetLineWidth(QOX_GState state, double* result);
QOX_Exception QOX_GStateGetLineCap(QOX_GState state, int32_t* result);
QOX_Exception QOX_GStateGetLineJoin(QOX_GState state, int32_t* result);
QOX_Exception QOX_GStateGetMiterLimit(QOX_GState state, double* result);
/* Dashes and gaps in turns; none for a line without gaps. The buffer must hold all: ask for the count first, with null.
 */
QOX_Exception QOX_GStateGetDashes(QOX_GState state, double* dashes, int32_t* count);
QOX_Exception QOX_GStateGetPhase(QOX_GState state, double* result); /* where in the pattern a line starts */

QOX_Exception QOX_GStateSetLineWidth(QOX_GState state, double width);
QOX_Exception QOX_GStateSetLineCap(QOX_GState state, int32_t cap);
QOX_Exception QOX_GStateSetLineJoin(QOX_GState state, int32_t join);
QOX_Exception QOX_GStateSetMiterLimit(QOX_GState state, double limit);
/* Does nothing when a dash is negative. */
QOX_Exception QOX_GStateSetDashPattern(QOX_GState state, const double* dashes, int32_t count, double phase);

/* Text */

enum QOX_TextRenderMode {
  QOX_TextFill,
  QOX_TextStroke,
  QOX_TextFillStroke,
  QOX_TextInvisible,
  QOX_TextFillClip, /* these four add the text to the clip */
  QOX_TextStrokeClip,
  QOX_TextFillStrokeClip,
  QOX_TextClip
};

QOX_Exception QOX_GStateGetFont(QOX_GState state, QOX_Font* result); /* an empty handle when there is none */
QOX_Exception QOX_GStateGetFontSize(QOX_GState state, double* result);
QOX_Exception QOX_GStateGetCharSpacing(QOX_GState state, double* result);
QOX_Exception QOX_GStateGetWordSpacing(QOX_GState state, double* result);
QOX_Exception QOX_GStateGetHorizontalScale(QOX_GState state, double* result); /* in percent */
QOX_Exception QOX_GStateGetLeading(QOX_GState state, double* result);
QOX_Exception QOX_GStateGetTextRenderMode(QOX_GState state, int32_t* result);
QOX_Exception QOX_GStateGetTextRise(QOX_GState state, double* result);
QOX_Exception QOX_GStateIsTextKnockout(QOX_GState state, bool* result);

QOX_Exception QOX_GStateSetFont(QOX_GState state, QOX_Font font, double size);
QOX_Exception QOX_GStateSetCharSpacing(QOX_GState state, double spacing);
QOX_Exception QOX_GStateSetWordSpacing(QOX_GState state, double spacing);
QOX_Exception QOX_GStateSetHorizontalScale(QOX_GState state, double percent);
QOX_Exception QOX_GStateSetLeading(QOX_GState state, double leading);
QOX_Exception QOX_GStateSetTextRenderMode(QOX_GState state, int32_t mode);
QOX_Exception QOX_GStateSetTextRise(QOX_GState state, double rise);
QOX_Exception QOX_GStateSetTextKnockout(QOX_GState state, bool knockout);

/* Transparency */

enum QOX_BlendMode {
  QOX_BlendCompatible,
  QOX_BlendNormal,
  QOX_BlendMultiply,
  QOX_BlendScreen,
  QOX_BlendDifference,
  QOX_BlendDarken,
  QOX_BlendLighten,
  QOX_BlendColorDodge,
  QOX_BlendColorBurn,
  QOX_BlendExclusion,
  QOX_BlendHardLight,
  QOX_BlendOverlay,
  QOX_BlendSoftLight,
  QOX_BlendLuminosity,
  QOX_BlendHue,
  QOX_BlendSaturation,
  QOX_BlendColor
};

QOX_Exception QOX_GStateGetBlendMode(QOX_GState state, int32_t* result);
QOX_Exception QOX_GStateGetFillOpacity(QOX_GState state, double* result); /* 0 to 1 */
QOX_Exception QOX_GStateGetStrokeOpacity(QOX_GState state, double* result);
QOX_Exception QOX_GStateGetAISFlag(QOX_GState state, bool* result); /* opacities count as shape */
QOX_Exception QOX_GStateGetSoftMask(QOX_GState state, QOX_Obj* result);
QOX_Exception QOX_GStateGetSoftMaskTransform(QOX_GState state, QOX_Matrix2D* result); /* the CTM when it was set */

QOX_Exception QOX_GStateSetBlendMode(QOX_GState state, int32_t mode);
QOX_Exception QOX_GStateSetFillOpacity(QOX_GState state, double opacity);
QOX_Exception QOX_GStateSetStrokeOpacity(QOX_GState state, double opacity);
QOX_Exception QOX_GStateSetAISFlag(QOX_GState state, bool alpha_is_shape);
/* A dictionary that makes no mask removes the one that is there; so does null. */
QOX_Exception QOX_GStateSetSoftMask(QOX_GState state, QOX_Obj mask);

/* Devices */

enum QOX_RenderingIntent {
  QOX_AbsoluteColorimetric,
  QOX_RelativeColorimetric,
  QOX_SaturationIntent,
  QOX_PerceptualIntent,
  QOX_UnknownIntent
};

QOX_Exception QOX_GStateGetRenderingIntent(QOX_GState state, int32_t* result);
QOX_Exception QOX_GStateGetRenderingIntentType(const char* name, int32_t* result); /* of a name as documents have it */
QOX_Exception QOX_GStateGetFlatness(QOX_GState state, double* result);
QOX_Exception QOX_GStateGetSmoothnessTolerance(QOX_GState state, double* result);
QOX_Exception QOX_GStateGetAutoStrokeAdjust(QOX_GState state, bool* result);
QOX_Exception QOX_GStateGetStrokeOverprint(QOX_GState state, bool* result);
QOX_Exception QOX_GStateGetFillOverprint(QOX_GState state, bool* result);
QOX_Exception QOX_GStateGetOverprintMode(QOX_GState state, int32_t* result); /* 1: inks of 0 leave what is there */
QOX_Exception QOX_GStateGetTransferFunct(QOX_GState state, QOX_Obj* result);
QOX_Exception QOX_GStateGetBlackGenFunct(QOX_GState state, QOX_Obj* result);
QOX_Exception QOX_GStateGetUCRFunct(QOX_GState state, QOX_Obj* result);
QOX_Exception QOX_GStateGetHalftone(QOX_GState state, QOX_Obj* result);

QOX_Exception QOX_GStateSetRenderingIntent(QOX_GState state, int32_t intent);
QOX_Exception QOX_GStateSetFlatness(QOX_GState state, double flatness);
QOX_Exception QOX_GStateSetSmoothnessTolerance(QOX_GState state, double tolerance);
QOX_Exception QOX_GStateSetAutoStrokeAdjust(QOX_GState state, bool adjust);
QOX_Exception QOX_GStateSetStrokeOverprint(QOX_GState state, bool overprint);
QOX_Exception QOX_GStateSetFillOverprint(QOX_GState state, bool overprint);
QOX_Exception QOX_GStateSetOverprintMode(QOX_GState state, int32_t mode);
QOX_Exception QOX_GStateSetTransferFunct(QOX_GState state, QOX_Obj function);
QOX_Exception QOX_GStateSetBlackGenFunct(QOX_GState state, QOX_Obj function);
QOX_Exception QOX_GStateSetUCRFunct(QOX_GState state, QOX_Obj function);
QOX_Exception QOX_GStateSetHalftone(QOX_GState state, QOX_Obj halftone);

#ifdef __cplusplus
}
#endif

#endif
