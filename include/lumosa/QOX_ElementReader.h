/* Reads what a page shows, element by element:
 *
 *   QOX_ElementReaderBeginOnPage(reader, page, NULL);
 *   for (QOX_ElementReaderNext(reader, &element); element; QOX_ElementReaderNext(reader, &element)) {
 *     QOX_ElementGetType(element, &type);
 *     ...                                      see QOX_Element.h
 *   }
 *   QOX_ElementReaderEnd(reader, &done);
 *
 * Every call hands out the same element, which forgets what was changed in it. A reader serves one thread at a time.
 */
#ifndef QOX_ELEMENTREADER_H
#define QOX_ELEMENTREADER_H

#include "lumosa/QOX_Element.h"
#include "lumosa/QOX_OCG.h"
#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

QOX_Exception QOX_ElementReaderCreate(QOX_ElementReader* result);
QOX_Exception QOX_ElementReaderDestroy(QOX_ElementReader reader); /* null is allowed */

/* Each of these ends what was read before. The context, which stays the caller's and must last, says which layers show
 * (see QOX_ElementIsOCVisible); null: all do. */
QOX_Exception QOX_ElementReaderBeginOnPage(QOX_ElementReader reader, QOX_Page page, QOX_OCGContext context);
/* Any content. The resources are for what the stream's own ones don't have, and may be null. */
QOX_Exception QOX_ElementReaderBegin(QOX_ElementReader reader, QOX_Obj stream, QOX_Obj resources,
                                     QOX_OCGContext context);
/* More resources, which count before the others until the next beginning. Null does nothing. */
QOX_Exception QOX_ElementReaderAppendResource(QOX_ElementReader reader, QOX_Obj resources);

/* Null at the end. When it fails, the next call goes on behind what can't be read. */
QOX_Exception QOX_ElementReaderNext(QOX_ElementReader reader, QOX_Element* result);
/* The element that Next returned last, as it was read. */
QOX_Exception QOX_ElementReaderCurrent(QOX_ElementReader reader, QOX_Element* result);
/* False when it goes back to the content that the ended one lies in, true when nothing is open any more. */
QOX_Exception QOX_ElementReaderEnd(QOX_ElementReader reader, bool* result);

/* Content within the current element, which Next reads then, until QOX_ElementReaderEnd */

QOX_Exception QOX_ElementReaderFormBegin(QOX_ElementReader reader);
/* The pattern that fills the element, or that its lines are drawn with. It is read as it lies on the page or, with
 * `reset_ctm`, in coordinates of its own. */
QOX_Exception QOX_ElementReaderPatternBegin(QOX_ElementReader reader, bool fill_pattern, bool reset_ctm);
/* A character of text in a Type 3 font. The resources are for fonts without any, and may be null. */
QOX_Exception QOX_ElementReaderType3FontBegin(QOX_ElementReader reader, const QOX_CharData* character,
                                              QOX_Obj resources);

/* What has changed in the graphics state since the list of changes was last cleared, which the reader never does. See
 * QOX_GStateAttribute for the numbers. Each item of the iterator is an int32_t, the latest change first; free it with
 * QOX_IteratorDestroy. */
QOX_Exception QOX_ElementReaderGetChangesIterator(QOX_ElementReader reader, QOX_Iterator* result);
QOX_Exception QOX_ElementReaderIsChanged(QOX_ElementReader reader, int32_t attribute, bool* result);
QOX_Exception QOX_ElementReaderClearChangeList(QOX_ElementReader reader);

/* Resources by name, those of the innermost content first. Null when there is none; a missing font is Helvetica. */
QOX_Exception QOX_ElementReaderGetFont(QOX_ElementReader reader, const char* name, QOX_Obj* result);
QOX_Exception QOX_ElementReaderGetXObject(QOX_ElementReader reader, const char* name, QOX_Obj* result);
QOX_Exception QOX_ElementReaderGetShading(QOX_ElementReader reader, const char* name, QOX_Obj* result);
QOX_Exception QOX_ElementReaderGetColorSpace(QOX_ElementReader reader, const char* name, QOX_Obj* result);
QOX_Exception QOX_ElementReaderGetPattern(QOX_ElementReader reader, const char* name, QOX_Obj* result);
QOX_Exception QOX_ElementReaderGetExtGState(QOX_ElementReader reader, const char* name, QOX_Obj* result);

#ifdef __cplusplus
}
#endif

#endif
