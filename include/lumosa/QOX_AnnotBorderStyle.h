/* How the borders of annotations are drawn. A style is the caller's, until QOX_AnnotSetBorderStyle copies it into an
 * annotation.
 */
#ifndef QOX_ANNOTBORDERSTYLE_H
#define QOX_ANNOTBORDERSTYLE_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_AnnotBorderStyleBody* QOX_AnnotBorderStyle;

typedef enum QOX_AnnotBorderStyleStyle {
  QOX_AnnotBorderSolid,
  QOX_AnnotBorderDashed,
  QOX_AnnotBorderBeveled,
  QOX_AnnotBorderInset,
  QOX_AnnotBorderUnderline
} QOX_AnnotBorderStyleStyle;

/* The radii are those of the corners. */
QOX_Exception QOX_AnnotBorderStyleCreate(QOX_AnnotBorderStyleStyle style, double width, double hr, double vr,
                                         QOX_AnnotBorderStyle* result);
/* The pattern has the lengths of dashes and gaps, in turns. */
QOX_Exception QOX_AnnotBorderStyleCreateWithDashPattern(QOX_AnnotBorderStyleStyle style, double width, double hr,
                                                        double vr, const double* dashes, int32_t count,
                                                        QOX_AnnotBorderStyle* result);
QOX_Exception QOX_AnnotBorderStyleCopy(QOX_AnnotBorderStyle border, QOX_AnnotBorderStyle* result);
QOX_Exception QOX_AnnotBorderStyleAssign(QOX_AnnotBorderStyle source, QOX_AnnotBorderStyle target);
QOX_Exception QOX_AnnotBorderStyleDestroy(QOX_AnnotBorderStyle border); /* null is allowed */
QOX_Exception QOX_AnnotBorderStyleCompare(QOX_AnnotBorderStyle border, QOX_AnnotBorderStyle other, bool* result);

QOX_Exception QOX_AnnotBorderStyleGetStyle(QOX_AnnotBorderStyle border, QOX_AnnotBorderStyleStyle* result);
QOX_Exception QOX_AnnotBorderStyleSetStyle(QOX_AnnotBorderStyle border, QOX_AnnotBorderStyleStyle style);
QOX_Exception QOX_AnnotGetBorderStyleStyle(QOX_AnnotBorderStyle border, QOX_AnnotBorderStyleStyle* result); /* same */
QOX_Exception QOX_AnnotSetBorderStyleStyle(QOX_AnnotBorderStyle border, QOX_AnnotBorderStyleStyle style);   /* same */
QOX_Exception QOX_AnnotBorderStyleGetWidth(QOX_AnnotBorderStyle border, double* result);
QOX_Exception QOX_AnnotBorderStyleSetWidth(QOX_AnnotBorderStyle border, double width);
QOX_Exception QOX_AnnotBorderStyleGetHR(QOX_AnnotBorderStyle border, double* result);
QOX_Exception QOX_AnnotBorderStyleSetHR(QOX_AnnotBorderStyle border, double radius);
QOX_Exception QOX_AnnotBorderStyleGetVR(QOX_AnnotBorderStyle border, double* result);
QOX_Exception QOX_AnnotBorderStyleSetVR(QOX_AnnotBorderStyle border, double radius);
/* The lengths belong to the style, and are good until its pattern changes. */
QOX_Exception QOX_AnnotBorderStyleGetDashPattern(QOX_AnnotBorderStyle border, const double** dashes, uint32_t* count);
QOX_Exception QOX_AnnotBorderStyleSetDashPattern(QOX_AnnotBorderStyle border, const double* dashes, int32_t count);

QOX_Exception QOX_AnnotGetBorderStyle(QOX_Annot annot, QOX_AnnotBorderStyle* result); /* a new one */
/* With `old_only`, just the entry that the oldest viewers read is written. */
QOX_Exception QOX_AnnotSetBorderStyle(QOX_Annot annot, QOX_AnnotBorderStyle border, bool old_only);

#ifdef __cplusplus
}
#endif

#endif
