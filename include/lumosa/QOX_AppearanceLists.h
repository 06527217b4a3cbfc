/* How annotations look, as a package for web viewers: each appearance is a page of it. Lists name those that are
 * wanted, and keep the order in which they are filled. */
#ifndef QOX_APPEARANCELISTS_H
#define QOX_APPEARANCELISTS_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_AppearanceReferenceListBody* QOX_AppearanceReferenceList;
typedef struct QOX_AppearanceStringListBody* QOX_AppearanceStringList;

/* Annotations of the document, by the numbers of their objects. The state, which may be null, names one of several
 * appearances, such as "On". The kind is 0 for the usual ones, 1 for those under the mouse, 2 while it is pressed. */
QOX_Exception QOX_AppearanceReferenceListCreate(QOX_AppearanceReferenceList* result);
QOX_Exception QOX_AppearanceReferenceListAddReference(QOX_AppearanceReferenceList list, uint32_t object,
                                                      uint16_t generation, const char* state, uint32_t kind);
QOX_Exception QOX_AppearanceReferenceListDestroy(QOX_AppearanceReferenceList list);

/* Appearances as text, as XFDF has them and QOX_ConvertPageToAnnotAppearance makes them, with the size of the
 * annotation in points and a name for the page. */
QOX_Exception QOX_AppearanceStringListCreate(QOX_AppearanceStringList* result);
QOX_Exception QOX_AppearanceStringListAddString(QOX_AppearanceStringList list, const char* appearance, double width,
                                                double height, const char* name);
QOX_Exception QOX_AppearanceStringListDestroy(QOX_AppearanceStringList list);

/* The package as bytes; the caller frees the vector. Either list may be null. The pages are called after the annotation
 * and the state, such as "12-0_Down-On", or after the given name. */
QOX_Exception QOX_PDFDocAppearancesToWvpBuffer(QOX_PDFDoc doc, QOX_AppearanceReferenceList references,
                                               QOX_AppearanceStringList strings, QOX_Vector* result);

#ifdef __cplusplus
}
#endif

#endif
