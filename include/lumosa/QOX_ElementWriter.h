/* Writes elements as the content of a page, of a form, or of a new stream:
 *
 *   QOX_ElementWriterBeginOnPage(writer, page, QOX_ElementWriterOverlay, true, true, NULL);
 *   QOX_ElementBuilderCreateRect(builder, 10, 10, 50, 20, &element);
 *   QOX_ElementWriterWriteElement(writer, element);
 *   QOX_ElementWriterEnd(writer, &content);
 *
 * The writer writes only what an element changes of the graphics state that the content has led to. A writer can be used
 * again after its end, by one thread at a time. The caller holds the document's lock, if others use the document.
 */
#ifndef QOX_ELEMENTWRITER_H
#define QOX_ELEMENTWRITER_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Where new content of a page goes: below what is there, above it, or in its place. */
enum { QOX_ElementWriterUnderlay, QOX_ElementWriterOverlay, QOX_ElementWriterReplacement };

QOX_Exception QOX_ElementWriterCreate(QOX_ElementWriter* result);
/* What was begun and not ended is lost; null is allowed. */
QOX_Exception QOX_ElementWriterDestroy(QOX_ElementWriter writer);

/* With `page_coordinates`, the origin is the lower left corner of the page as it is seen, cropped and rotated. The
 * resources become those of the page; null: it keeps its own, or gets new ones for a replacement. */
QOX_Exception QOX_ElementWriterBeginOnPage(QOX_ElementWriter writer, QOX_Page page, uint32_t placement,
                                           bool page_coordinates, bool compress, QOX_Obj resources);
/* A new stream of the document. */
QOX_Exception QOX_ElementWriterBegin(QOX_ElementWriter writer, QOX_SDFDoc doc, bool compress);
/* New data for a stream, such as a form. The resources become its own; null: it gets new ones. */
QOX_Exception QOX_ElementWriterBeginOnObj(QOX_ElementWriter writer, QOX_Obj stream, bool compress, QOX_Obj resources);
/* The stream that has the content; it belongs to the document. */
QOX_Exception QOX_ElementWriterEnd(QOX_ElementWriter writer, QOX_Obj* result);

QOX_Exception QOX_ElementWriterWriteElement(QOX_ElementWriter writer, QOX_Element element);
/* The same between "q" and "Q": the state is afterwards as it was. */
QOX_Exception QOX_ElementWriterWritePlacedElement(QOX_ElementWriter writer, QOX_Element element);
/* For an element that is left out: what it has changed of the state still holds for the next ones. */
QOX_Exception QOX_ElementWriterWriteGStateChanges(QOX_ElementWriter writer, QOX_Element element);
/* The state that the content is drawn with at first: that of the reader's current element. */
QOX_Exception QOX_ElementWriterSetDefaultGState(QOX_ElementWriter writer, QOX_ElementReader reader);

/* Operators as they are, such as "0 0 m\n". Text that was written before waits until something follows it, so call
 * QOX_ElementWriterFlush first. A null text writes nothing. */
QOX_Exception QOX_ElementWriterWriteBuffer(QOX_ElementWriter writer, const void* data, int32_t size);
QOX_Exception QOX_ElementWriterWriteString(QOX_ElementWriter writer, const char* text);
QOX_Exception QOX_ElementWriterFlush(QOX_ElementWriter writer);

#ifdef __cplusplus
}
#endif

#endif
