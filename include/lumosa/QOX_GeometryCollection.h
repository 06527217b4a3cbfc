/* The corners and lines that a page draws, for pointers that snap to them. QOX_PDFDocGetGeometryCollectionForPage makes
 * a collection. Any number of threads may use one. */
#ifndef QOX_GEOMETRYCOLLECTION_H
#define QOX_GEOMETRYCOLLECTION_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* What to snap to, added up; 0 means all but the first. */
enum {
  QOX_GeometryCollectionOnLine = 1,
  QOX_GeometryCollectionLineMidpoint = 2, /* of lines longer than 0.4 points */
  QOX_GeometryCollectionLineIntersection = 4,
  QOX_GeometryCollectionPathEndpoint = 8 /* where lines and curves begin and end */
};

/* The nearest of these places, however far it is; the point itself on a page that has none. Coordinates are those of the
 * page's content. */
QOX_Exception QOX_GeometryCollectionSnapToNearest(QOX_GeometryCollection collection, double x, double y, uint32_t mode,
                                                  QOX_Point* result);
/* The same for the page as it is drawn at this resolution: whole pixels, counted from the upper left corner. */
QOX_Exception QOX_GeometryCollectionSnapToNearestPixel(QOX_GeometryCollection collection, double x, double y,
                                                       double dpi, uint32_t mode, QOX_Point* result);

/* Null is allowed. */
QOX_Exception QOX_GeometryCollectionDestroy(QOX_GeometryCollection collection);

#ifdef __cplusplus
}
#endif

#endif
