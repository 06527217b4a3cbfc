/* Finds and removes what a document has besides what its readers see, before it is given to others.
 *
 *   QOX_SanitizerSanitizeDocument(doc, NULL);
 *   QOX_PDFDocSave(doc, path, 0);
 *
 * These kinds of content have names, which reports and options use as keys with the value true:
 *
 *   Metadata         the document's information and metadata, also those of pages and pictures,
 *                    and what programs keep in it for themselves
 *   Actions          scripts and other actions, where links and bookmarks lead, and hidden pages
 *                    that only scripts can show
 *   Bookmarks
 *   HiddenLayers     layers that are off, with what lies on them
 *   SearchIndices
 *   EmbeddedContent  attached files
 *   FormData         form fields and links: what they look like becomes part of their pages
 *   Markups          all other annotations
 *   HiddenText       text that is transparent, or has the colour of what lies behind it
 *   OccludedText     text under something, or beyond the edges of its page
 *
 * What was removed is in no byte of the new file. The next save writes all of it, even when an
 * update is asked for.
 */
#ifndef QOX_SANITIZER_H
#define QOX_SANITIZER_H

#include "lumosa/QOX_PDFDoc.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The kinds that the document has: {"Metadata": true}, or {} when there are none. The caller frees the text. */
QOX_Exception QOX_SanitizerGetSanitizableContent(QOX_PDFDoc doc, QOX_UString* result);
/* Removes the kinds that the options name; without options, all. A name that is misspelled is an error; keys that have
 * nothing in common with these names are passed over. */
QOX_Exception QOX_SanitizerSanitizeDocument(QOX_PDFDoc doc, const QOX_OptionBase* options);
QOX_Exception QOX_SanitizerSanitizeDocumentWithOptsObj(QOX_PDFDoc doc, QOX_Obj options);

#ifdef __cplusplus
}
#endif
#endif
