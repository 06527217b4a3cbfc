/* Shadings: smooth transitions between colours.
 *
 * The caller frees each handle with QOX_ShadingDestroy. The shading behind it is shared and belongs to its document. A
 * question that makes no sense for the type of a shading fails.
 */
#ifndef QOX_SHADING_H
#define QOX_SHADING_H

#include "lumosa/QOX_ColorPt.h"
#include "lumosa/QOX_Matrix2D.h"
#include "lumosa/QOX_Rect.h"
#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

enum QOX_ShadingType {
  QOX_ShadingFunctionBased,
  QOX_ShadingAxial,
  QOX_ShadingRadial,
  QOX_ShadingFreeFormMesh,
  QOX_ShadingLatticeFormMesh,
  QOX_ShadingCoonsMesh,
  QOX_ShadingTensorMesh,
  QOX_ShadingNull /* no shading */
};

/* Of a dictionary or a stream. Null gives an empty handle, for which the queries fail. */
QOX_Exception QOX_ShadingCreate(QOX_Obj object, QOX_Shading* result);
QOX_Exception QOX_ShadingAssign(QOX_Shading left, QOX_Shading right);
QOX_Exception QOX_ShadingDestroy(QOX_Shading shading); /* null is allowed */

/* A QOX_ShadingType; the first one without making a shading. */
QOX_Exception QOX_ShadingGetTypeFromObj(QOX_Obj object, int32_t* result);
QOX_Exception QOX_ShadingGetType(QOX_Shading shading, int32_t* result);
QOX_Exception QOX_ShadingGetSDFObj(QOX_Shading shading, QOX_Obj* result); /* null for an empty handle */
/* Free the result with QOX_ColorSpaceDestroy. */
QOX_Exception QOX_ShadingGetBaseColorSpace(QOX_Shading shading, QOX_ColorSpace* result);

/* The rectangle refers to the array in the document; without one it is 0 0 0 0. */
QOX_Exception QOX_ShadingHasBBox(QOX_Shading shading, bool* result);
QOX_Exception QOX_ShadingGetBBox(QOX_Shading shading, QOX_Rect* result);
/* In the colour space of the shading; four components of 0 without one. */
QOX_Exception QOX_ShadingHasBackground(QOX_Shading shading, bool* result);
QOX_Exception QOX_ShadingGetBackground(QOX_Shading shading, QOX_ColorPt* result);
QOX_Exception QOX_ShadingGetAntialias(QOX_Shading shading, bool* result);

/* Axial and radial: the colours lie between two points, or circles, and perhaps beyond. */
QOX_Exception QOX_ShadingGetParamStart(QOX_Shading shading, double* result);
QOX_Exception QOX_ShadingGetParamEnd(QOX_Shading shading, double* result);
QOX_Exception QOX_ShadingIsExtendStart(QOX_Shading shading, bool* result);
QOX_Exception QOX_ShadingIsExtendEnd(QOX_Shading shading, bool* result);
QOX_Exception QOX_ShadingGetColor(QOX_Shading shading, double t, QOX_ColorPt* result);
QOX_Exception QOX_ShadingGetCoords(QOX_Shading shading, double* x0, double* y0, double* x1, double* y1);
QOX_Exception QOX_ShadingGetCoordsRadial(QOX_Shading shading, double* x0, double* y0, double* r0, double* x1,
                                         double* y1, double* r1);

/* Function-based: each point of the domain has its colour; the matrix leads from there to the shading's target. */
QOX_Exception QOX_ShadingGetDomain(QOX_Shading shading, double* xmin, double* xmax, double* ymin, double* ymax);
QOX_Exception QOX_ShadingGetMatrix(QOX_Shading shading, QOX_Matrix2D* result);
QOX_Exception QOX_ShadingGetColorForFunction(QOX_Shading shading, double t1, double t2, QOX_ColorPt* result);

#ifdef __cplusplus
}
#endif

#endif
