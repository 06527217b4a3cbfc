/* Makes a smooth curve of points, such as those that a pen leaves. It passes through the middle between each two of
 * them. One thread at a time may use a builder. */
#ifndef QOX_CUBICCURVEBUILDER_H
#define QOX_CUBICCURVEBUILDER_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_CubicCurveBuilderBody* QOX_CubicCurveBuilder;

QOX_Exception QOX_CubicCurveBuilderCreate(QOX_CubicCurveBuilder* result);
/* Frees the builder that the variable holds, which stays as it is; a null builder is allowed. */
QOX_Exception QOX_CubicCurveBuilderDestroy(QOX_CubicCurveBuilder* builder);

QOX_Exception QOX_CubicCurveBuilderAddSourcePoint(QOX_CubicCurveBuilder builder, double x, double y);
QOX_Exception QOX_CubicCurveBuilderNumSourcePoints(QOX_CubicCurveBuilder builder, uint32_t* result);

/* The curve so far: its start, and for each part two control points and the end. */
QOX_Exception QOX_CubicCurveBuilderNumCubicPoints(QOX_CubicCurveBuilder builder, uint32_t* result);
/* 0 when there is no such point. */
QOX_Exception QOX_CubicCurveBuilderGetCubicXCoord(QOX_CubicCurveBuilder builder, uint32_t index, double* result);
QOX_Exception QOX_CubicCurveBuilderGetCubicYCoord(QOX_CubicCurveBuilder builder, uint32_t index, double* result);

#ifdef __cplusplus
}
#endif

#endif
