/* Finds words, or what fits a regular expression, in the pages of a document, also across the ends of lines.
 *
 *   QOX_TextSearchBegin(search, doc, pattern, QOX_TextSearchAmbientString, 0, 0, &begun);
 *   while (QOX_TextSearchRun(search, &page, text, ambient, highlights, &code), code == QOX_TextSearchFound)
 *     ...
 *
 * The end of a line counts as a blank, also within a word that is broken there without a hyphen: such a word isn't
 * found. A search serves one thread at a time.
 */
#ifndef QOX_TEXTSEARCH_H
#define QOX_TEXTSEARCH_H

#include "lumosa/QOX_Highlights.h"
#include "lumosa/QOX_OCG.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_TextSearchBody* QOX_TextSearch;

typedef enum QOX_TextSearchMode {
  QOX_TextSearchRegExpression = 1, /* in Perl's syntax */
  QOX_TextSearchCaseSensitive = 2,
  QOX_TextSearchWholeWord = 4,      /* blanks and ASCII punctuation end words */
  QOX_TextSearchSearchUp = 8,       /* from the last page to the first one */
  QOX_TextSearchPageStop = 16,      /* a run also ends with each page */
  QOX_TextSearchHighlight = 32,     /* fill the highlights */
  QOX_TextSearchAmbientString = 64, /* fill the text around the hit */
  QOX_TextSearchRawText = 128,      /* blanks, line feeds and hyphens as the extractor gives them */
  QOX_TextSearchContentOrder = 256  /* the order of the content, without columns */
} QOX_TextSearchMode;

typedef enum QOX_TextSearchResultCode {
  QOX_TextSearchDone,
  QOX_TextSearchPage, /* the end of a page */
  QOX_TextSearchFound,
  QOX_TextSearchCancelled
} QOX_TextSearchResultCode;

QOX_Exception QOX_TextSearchCreate(QOX_TextSearch* result);
QOX_Exception QOX_TextSearchDestroy(QOX_TextSearch search); /* null is allowed */

/* The first and the last page; below 1 they are those of the document. False when there are no such pages, when the
 * pattern is empty, or when it is no regular expression but should be one. */
QOX_Exception QOX_TextSearchBegin(QOX_TextSearch search, QOX_PDFDoc doc, QOX_UString pattern, uint32_t mode,
                                  int32_t start_page, int32_t end_page, bool* result);
/* Looks for the next hit and writes it into strings and highlights of the caller's. An expression that takes too long
 * on a page is an error; the next run goes on with the page after it. */
QOX_Exception QOX_TextSearchRun(QOX_TextSearch search, int32_t* page, QOX_UString text, QOX_UString ambient,
                                QOX_Highlights highlights, int32_t* code);
/* The same, with the first and the last unit of the hit within the text around it. */
QOX_Exception QOX_TextSearchRunWithOffsetsWithinAmbientText(QOX_TextSearch search, int32_t* page, QOX_UString text,
                                                            QOX_UString ambient, int32_t* first, int32_t* last,
                                                            QOX_Highlights highlights, int32_t* code);

/* Between runs. The search goes on from where it is. */
QOX_Exception QOX_TextSearchSetPattern(QOX_TextSearch search, QOX_UString pattern, bool* result);
QOX_Exception QOX_TextSearchGetMode(QOX_TextSearch search, uint32_t* result);
QOX_Exception QOX_TextSearchSetMode(QOX_TextSearch search, uint32_t mode);
QOX_Exception QOX_TextSearchGetCurrentPage(QOX_TextSearch search, int32_t* result); /* -1: not begun, 0: at the end */

/* For pages whose columns are read from right to left. */
QOX_Exception QOX_TextSearchSetRightToLeftLanguage(QOX_TextSearch search, bool right_to_left);
/* Which layers count, in place of those that the document shows at first. It stays the caller's and must last. Null:
 * all of them. */
QOX_Exception QOX_TextSearchSetOCGContext(QOX_TextSearch search, QOX_OCGContext context);

/* How far the text around a hit reaches at most: 30 letters and 1 word before it, 70 letters and 9 words behind it. */
QOX_Exception QOX_TextSearchSetAmbientLettersBefore(QOX_TextSearch search, int32_t count);
QOX_Exception QOX_TextSearchSetAmbientLettersAfter(QOX_TextSearch search, int32_t count);
QOX_Exception QOX_TextSearchSetAmbientWordsBefore(QOX_TextSearch search, int32_t count);
QOX_Exception QOX_TextSearchSetAmbientWordsAfter(QOX_TextSearch search, int32_t count);

#ifdef __cplusplus
}
#endif
#endif
