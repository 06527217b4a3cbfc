/* Documents with pages: opening, changing and saving them.
 *
 * Each function that creates a document gives the caller one reference, and QOX_PDFDocDestroy drops one; the document
 * ends with its last reference. Its pages and objects belong to it. A QOX_SDFDoc is the same document: the functions of
 * QOX_SDFDoc.h reach its objects, and its lock for threads that share it. No function locks it by itself. A null
 * document is an error, except where a function says otherwise.
 *
 * Paths are UTF-8. Page numbers begin with 1.
 */
#ifndef QOX_PDFDOC_H
#define QOX_PDFDOC_H

#include "lumosa/QOX_PageSet.h"
#include "lumosa/QOX_Rect.h"
#include "lumosa/QOX_SDFDoc.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Creating and freeing */

/* A new document without pages. */
QOX_Exception QOX_PDFDocCreate(QOX_PDFDoc* result);
/* These open a PDF file. An encrypted one opens as well, but needs its password before it is read: see below. */
QOX_Exception QOX_PDFDocCreateFromUFilePath(QOX_UString path, QOX_PDFDoc* result);
QOX_Exception QOX_PDFDocCreateFromFilePath(const char* path, QOX_PDFDoc* result);
/* The library takes the filter over, also when the call fails. */
QOX_Exception QOX_PDFDocCreateFromFilter(QOX_Filter file, QOX_PDFDoc* result);
/* Copies the data. */
QOX_Exception QOX_PDFDocCreateFromBuffer(const uint8_t* data, uint64_t size, QOX_PDFDoc* result);
/* Another reference to the same document. For the second one, null gives null. */
QOX_Exception QOX_PDFDocCreateFromSDFDoc(QOX_SDFDoc doc, QOX_PDFDoc* result);
QOX_Exception QOX_PDFDocCreateShallowCopy(QOX_PDFDoc doc, QOX_PDFDoc* result);
/* The same document, without a reference of its own. */
QOX_Exception QOX_PDFDocGetSDFDoc(QOX_PDFDoc doc, QOX_SDFDoc* result);
/* Drops a reference; null is allowed. */
QOX_Exception QOX_PDFDocDestroy(QOX_PDFDoc doc);

/* The document as a whole */

QOX_Exception QOX_PDFDocGetTrailer(QOX_PDFDoc doc, QOX_Obj* result);
/* The catalog. */
QOX_Exception QOX_PDFDocGetRoot(QOX_PDFDoc doc, QOX_Obj* result);
/* The root of the page tree. */
QOX_Exception QOX_PDFDocGetPages(QOX_PDFDoc doc, QOX_Obj* result);
/* What the functions of QOX_PDFDocInfo.h work on. */
QOX_Exception QOX_PDFDocGetDocInfo(QOX_PDFDoc doc, QOX_Obj* result);
/* True when the file was damaged and its cross-reference table had to be made anew. Save such a document in full. */
QOX_Exception QOX_PDFDocHasRepairedXRef(QOX_PDFDoc doc, bool* result);

/* True when the document was changed since it was opened or last saved. */
QOX_Exception QOX_PDFDocIsModified(QOX_PDFDoc doc, bool* result);
/* True for a file that shows its first page before the rest has arrived. */
QOX_Exception QOX_PDFDocIsLinearized(QOX_PDFDoc doc, bool* result);

/* Encryption: as the functions of the same names in QOX_SDFDoc.h */

QOX_Exception QOX_PDFDocIsEncrypted(QOX_PDFDoc doc, bool* result);
QOX_Exception QOX_PDFDocInitSecurityHandler(QOX_PDFDoc doc, void* custom_data, bool* result);
QOX_Exception QOX_PDFDocInitStdSecurityHandler(QOX_PDFDoc doc, const char* password, int32_t length, bool* result);
QOX_Exception QOX_PDFDocInitStdSecurityHandlerUString(QOX_PDFDoc doc, QOX_UString password, bool* result);
QOX_Exception QOX_PDFDocInitStdSecurityHandlerBuffer(QOX_PDFDoc doc, const uint8_t* password, uint64_t size,
                                                     bool* result);
QOX_Exception QOX_PDFDocGetSecurityHandler(QOX_PDFDoc doc, QOX_SecurityHandler* result);
QOX_Exception QOX_PDFDocSetSecurityHandler(QOX_PDFDoc doc, QOX_SecurityHandler handler);
QOX_Exception QOX_PDFDocRemoveSecurity(QOX_PDFDoc doc);

/* Saving. The flags are those of QOX_SDFDoc.h. The document reads from what was saved from then on. */

/* The old file stays as it is until the new one is complete. It may be the document's own. */
QOX_Exception QOX_PDFDocSave(QOX_PDFDoc doc, QOX_UString path, uint32_t flags);
/* The saved file belongs to the document and is valid until the next save or the document's end. */
QOX_Exception QOX_PDFDocSaveMemoryBuffer(QOX_PDFDoc doc, uint32_t flags, const uint8_t** data, uint64_t* size);
/* Writes the saved file to the filter, which stays the caller's. */
QOX_Exception QOX_PDFDocSaveStream(QOX_PDFDoc doc, QOX_Filter output, uint32_t flags);

/* Pages */

QOX_Exception QOX_PDFDocGetPageCount(QOX_PDFDoc doc, uint32_t* result);
/* Null when there is no page of this number. */
QOX_Exception QOX_PDFDocGetPage(QOX_PDFDoc doc, uint32_t page_number, QOX_Page* result);
/* Walks from this page to the last one; at the end already when there is no page of this number. The caller frees the
 * iterator with QOX_IteratorDestroy. Its items are QOX_Page: QOX_IteratorCurrent gives the address of one. */
QOX_Exception QOX_PDFDocGetPageIterator(QOX_PDFDoc doc, uint32_t page_number, QOX_Iterator* result);

/* A new page, which is not among the pages of the document yet. */
QOX_Exception QOX_PDFDocPageCreate(QOX_PDFDoc doc, const QOX_Rect* media_box, QOX_Page* result);
/* Puts a page before the iterator's one, or behind all when the iterator is at the end. A page that the document has
 * already is then there twice, as two pages. The iterator stays at its page; from the end it goes to the page that was
 * the last one. */
QOX_Exception QOX_PDFDocPageInsert(QOX_PDFDoc doc, QOX_Iterator where, QOX_Page page);
QOX_Exception QOX_PDFDocPagePushFront(QOX_PDFDoc doc, QOX_Page page);
QOX_Exception QOX_PDFDocPagePushBack(QOX_PDFDoc doc, QOX_Page page);
/* Removes the iterator's page. Go on with a new iterator. */
QOX_Exception QOX_PDFDocPageRemove(QOX_PDFDoc doc, QOX_Iterator where);

#ifdef __cplusplus
}
#endif

#endif
