/* Destinations: places in a document, each a page and how it fits into the view. They are what bookmarks, links and
 * actions lead to. A destination belongs to its document and is never freed; null stands for "none".
 */
#ifndef QOX_DESTINATION_H
#define QOX_DESTINATION_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef enum QOX_DestinationFitType {
  QOX_DestinationXYZ,  /* a point at the upper left corner, and a zoom */
  QOX_DestinationFit,  /* the page */
  QOX_DestinationFitH, /* its width */
  QOX_DestinationFitV, /* its height */
  QOX_DestinationFitR, /* a rectangle */
  QOX_DestinationFitB, /* these are for what is on the page, without its margins */
  QOX_DestinationFitBH,
  QOX_DestinationFitBV
} QOX_DestinationFitType;

/* New destinations. Positions are in the page's own coordinates; a zoom of 0 leaves it as it is. */
QOX_Exception QOX_DestinationCreateXYZ(QOX_Page page, double left, double top, double zoom, QOX_Destination* result);
QOX_Exception QOX_DestinationCreateFit(QOX_Page page, QOX_Destination* result);
QOX_Exception QOX_DestinationCreateFitH(QOX_Page page, double top, QOX_Destination* result);
QOX_Exception QOX_DestinationCreateFitV(QOX_Page page, double left, QOX_Destination* result);
QOX_Exception QOX_DestinationCreateFitR(QOX_Page page, double left, double bottom, double right, double top,
                                        QOX_Destination* result);
QOX_Exception QOX_DestinationCreateFitB(QOX_Page page, QOX_Destination* result);
QOX_Exception QOX_DestinationCreateFitBH(QOX_Page page, double top, QOX_Destination* result);
QOX_Exception QOX_DestinationCreateFitBV(QOX_Page page, double left, QOX_Destination* result);

/* What an object stands for. The name of a destination is looked up in the document; null when it leads nowhere. */
QOX_Exception QOX_DestinationCreate(QOX_Obj object, QOX_Destination* result);
QOX_Exception QOX_DestinationCopy(QOX_Destination destination, QOX_Destination* result); /* the same one */
QOX_Exception QOX_DestinationIsValid(QOX_Destination destination, bool* result);

QOX_Exception QOX_DestinationGetFitType(QOX_Destination destination, QOX_DestinationFitType* result);
/* For a number that the document has no page for, the number object itself. */
QOX_Exception QOX_DestinationGetPage(QOX_Destination destination, QOX_Page* result);
QOX_Exception QOX_DestinationSetPage(QOX_Destination destination, QOX_Page page);
QOX_Exception QOX_DestinationGetSDFObj(QOX_Destination destination, QOX_Obj* result);
/* The array with the page, the kind of fit and its numbers. */
QOX_Exception QOX_DestinationGetExplicitDestObj(QOX_Destination destination, QOX_Obj* result);

#ifdef __cplusplus
}
#endif

#endif
