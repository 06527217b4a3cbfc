/* Annotations that people write, draw and stamp on pages: what all their kinds have in common. */
#ifndef QOX_MARKUPANNOT_H
#define QOX_MARKUPANNOT_H

#include "lumosa/QOX_Annot.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef enum QOX_MarkupAnnotBorderEffect { QOX_MarkupAnnotPlain, QOX_MarkupAnnotCloudy } QOX_MarkupAnnotBorderEffect;

QOX_Exception QOX_MarkupAnnotCreateFromObj(QOX_Obj dictionary, QOX_MarkupAnnot* result);
QOX_Exception QOX_MarkupAnnotCreateFromAnnot(QOX_Annot annot, QOX_MarkupAnnot* result);

/* Who made it, as a rule. The first function takes the bytes of the text as they are. */
QOX_Exception QOX_MarkupAnnotSetTitle(QOX_MarkupAnnot annot, const char* title);
QOX_Exception QOX_MarkupAnnotSetTitleUString(QOX_MarkupAnnot annot, QOX_UString title);
QOX_Exception QOX_MarkupAnnotGetTitle(QOX_MarkupAnnot annot, QOX_UString* result);
QOX_Exception QOX_MarkupAnnotGetSubject(QOX_MarkupAnnot annot, QOX_UString* result);
QOX_Exception QOX_MarkupAnnotSetSubject(QOX_MarkupAnnot annot, QOX_UString subject);
QOX_Exception QOX_MarkupAnnotGetCreationDates(QOX_MarkupAnnot annot, QOX_Date* result);
QOX_Exception QOX_MarkupAnnotSetCreationDates(QOX_MarkupAnnot annot, const QOX_Date* date);
/* The window with its text; null when there is none. That one has to learn its parent, too. */
QOX_Exception QOX_MarkupAnnotGetPopup(QOX_MarkupAnnot annot, QOX_PopupAnnot* result);
QOX_Exception QOX_MarkupAnnotSetPopup(QOX_MarkupAnnot annot, QOX_PopupAnnot popup);

QOX_Exception QOX_MarkupAnnotGetOpacity(QOX_MarkupAnnot annot, double* result);
QOX_Exception QOX_MarkupAnnotSetOpacity(QOX_MarkupAnnot annot, double opacity);
/* The intensity is the size of the clouds. Circles are drawn without them. */
QOX_Exception QOX_MarkupAnnotGetBorderEffect(QOX_MarkupAnnot annot, QOX_MarkupAnnotBorderEffect* result);
QOX_Exception QOX_MarkupAnnotSetBorderEffect(QOX_MarkupAnnot annot, QOX_MarkupAnnotBorderEffect effect);
QOX_Exception QOX_MarkupAnnotGetBorderEffectIntensity(QOX_MarkupAnnot annot, double* result);
QOX_Exception QOX_MarkupAnnotSetBorderEffectIntensity(QOX_MarkupAnnot annot, double intensity);
QOX_Exception QOX_MarkupAnnotGetInteriorColor(QOX_MarkupAnnot annot, QOX_ColorPt* result);
QOX_Exception QOX_MarkupAnnotGetInteriorColorCompNum(QOX_MarkupAnnot annot, int32_t* result);
QOX_Exception QOX_MarkupAnnotSetInteriorColor(QOX_MarkupAnnot annot, const QOX_ColorPt* color,
                                              uint32_t component_count);
QOX_Exception QOX_MarkupAnnotSetInteriorColorRGB(QOX_MarkupAnnot annot, const QOX_ColorPt* color);

/* The part of the rectangle that the content fills, and its distances from the left, bottom, right and top edges. */
QOX_Exception QOX_MarkupAnnotGetContentRect(QOX_MarkupAnnot annot, QOX_Rect* result);
QOX_Exception QOX_MarkupAnnotSetContentRect(QOX_MarkupAnnot annot, const QOX_Rect* rect);
QOX_Exception QOX_MarkupAnnotGetPadding(QOX_MarkupAnnot annot, QOX_Rect* result);
QOX_Exception QOX_MarkupAnnotSetPadding(QOX_MarkupAnnot annot, const QOX_Rect* padding);

/* Turns the appearance around its middle, counter-clockwise. */
QOX_Exception QOX_MarkupAnnotRotateAppearance(QOX_MarkupAnnot annot, double degrees);

#ifdef __cplusplus
}
#endif

#endif
