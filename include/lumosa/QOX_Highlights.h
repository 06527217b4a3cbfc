/* Parts of the text of a document, as a search finds them. They can be kept in a file, and give text and places.
 *
 *   QOX_HighlightsLoad(highlights, file);
 *   for (QOX_HighlightsBegin(highlights, doc); hasNext(highlights); QOX_HighlightsNext(highlights))
 *     QOX_HighlightsGetCurrentQuads(highlights, &quads, &count);
 *
 * They stay good as long as the content of their pages does.
 */
#ifndef QOX_HIGHLIGHTS_H
#define QOX_HIGHLIGHTS_H

#include "lumosa/QOX_TextRange.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_HighlightsBody* QOX_Highlights;

QOX_Exception QOX_HighlightsCreate(QOX_Highlights* result);
QOX_Exception QOX_HighlightsCopyCtor(QOX_Highlights source, QOX_Highlights* result);
QOX_Exception QOX_HighlightsAssign(QOX_Highlights target, QOX_Highlights source);
QOX_Exception QOX_HighlightsAdd(QOX_Highlights target, QOX_Highlights source); /* all that it hasn't yet */
QOX_Exception QOX_HighlightsDestroy(QOX_Highlights highlights);                /* null is allowed */

/* The name of a file, or the text of one. An error when it is neither; the set is empty then. */
QOX_Exception QOX_HighlightsLoad(QOX_Highlights highlights, QOX_UString file_or_text);
QOX_Exception QOX_HighlightsSave(QOX_Highlights highlights, QOX_UString file);
QOX_Exception QOX_HighlightsSaveToString(QOX_Highlights highlights, QOX_UString* result); /* a new string */
QOX_Exception QOX_HighlightsClear(QOX_Highlights highlights);

/* A walk in the order of the pages. Before its beginning there is no current highlight. */
QOX_Exception QOX_HighlightsBegin(QOX_Highlights highlights, QOX_PDFDoc doc);
QOX_Exception QOX_HighlightsHasNext(QOX_Highlights highlights, bool* result); /* is there a current one? */
QOX_Exception QOX_HighlightsNext(QOX_Highlights highlights);
QOX_Exception QOX_HighlightsGetCurrentPageNumber(QOX_Highlights highlights, int32_t* result); /* 0: none */
/* As QOX_TextRangeGetQuads. None when the document has no such text. */
QOX_Exception QOX_HighlightsGetCurrentQuads(QOX_Highlights highlights, const double** quads, uint32_t* count);
QOX_Exception QOX_HighlightsGetCurrentTextRange(QOX_Highlights highlights, QOX_TextRange* result); /* a new one */

#ifdef __cplusplus
}
#endif
#endif
