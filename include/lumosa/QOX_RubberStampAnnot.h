/* Stamps on pages. */
#ifndef QOX_RUBBERSTAMPANNOT_H
#define QOX_RUBBERSTAMPANNOT_H

#include "lumosa/QOX_MarkupAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef enum QOX_RubberStampIcon {
  QOX_RubberStampApproved,
  QOX_RubberStampExperimental,
  QOX_RubberStampNotApproved,
  QOX_RubberStampAsIs,
  QOX_RubberStampExpired,
  QOX_RubberStampNotForPublicRelease,
  QOX_RubberStampConfidential,
  QOX_RubberStampFinal,
  QOX_RubberStampSold,
  QOX_RubberStampDepartmental,
  QOX_RubberStampForComment,
  QOX_RubberStampTopSecret,
  QOX_RubberStampForPublicRelease,
  QOX_RubberStampDraft,
  QOX_RubberStampUnknown
} QOX_RubberStampIcon;

/* A draft. Its appearance follows from its icon: see QOX_AnnotRefreshAppearance. */
QOX_Exception QOX_RubberStampAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_RubberStampAnnot* result);
QOX_Exception QOX_RubberStampAnnotCreateFromObj(QOX_Obj dictionary, QOX_RubberStampAnnot* result);
QOX_Exception QOX_RubberStampAnnotCreateFromAnnot(QOX_Annot annot, QOX_RubberStampAnnot* result);
/* A stamp with a text of its own, at the lower left corner of the rectangle, which becomes that of the stamp. The
 * options are a dictionary, in which all but TEXT may be missing:
 *
 * - TEXT, and TEXT_BELOW for a smaller line: strings
 * - TEXT_COLOR, BORDER_COLOR, FILL_COLOR: arrays of red, green and blue, from 0 to 1
 * - FILL_COLOR_START, FILL_COLOR_END: the same, for a background that changes from left to right
 * - FILL_OPACITY (0.5), STROKE_OPACITY (1): numbers
 * - POINTING_LEFT, POINTING_RIGHT: true when that side is the head of an arrow
 */
QOX_Exception QOX_RubberStampAnnotCreateCustom(QOX_SDFDoc doc, QOX_Rect* position, QOX_Obj options,
                                               QOX_RubberStampAnnot* result);

QOX_Exception QOX_RubberStampAnnotGetIcon(QOX_RubberStampAnnot annot, QOX_RubberStampIcon* result);
QOX_Exception QOX_RubberStampAnnotSetIcon(QOX_RubberStampAnnot annot, QOX_RubberStampIcon icon);
QOX_Exception QOX_RubberStampAnnotGetIconName(QOX_RubberStampAnnot annot, const char** result);
QOX_Exception QOX_RubberStampAnnotSetIconName(QOX_RubberStampAnnot annot, const char* name);
QOX_Exception QOX_RubberStampAnnotSetIconDefault(QOX_RubberStampAnnot annot); /* a draft */
/* Changes its appearance, too. Nothing happens to a stamp without one. */
QOX_Exception QOX_RubberStampAnnotSetOpacity(QOX_RubberStampAnnot annot, double opacity);

#ifdef __cplusplus
}
#endif

#endif
