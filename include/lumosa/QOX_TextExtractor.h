/* The text of pages as people read it: lines, words and paragraphs, in order, with their places and styles.
 *
 *   QOX_TextExtractorCreate(&extractor);
 *   QOX_TextExtractorBegin(extractor, page, NULL, 0);
 *   QOX_TextExtractorGetAsText(extractor, true, text);
 *
 *   for (QOX_TextExtractorGetFirstLine(extractor, &line); valid(line); QOX_TextExtractorLineGetNextLine(&line, &line))
 *     for (QOX_TextExtractorLineGetFirstWord(&line, &word); valid(word); QOX_TextExtractorWordGetNextWord(&word,
 * &word))
 *
 * Lines, words and styles are records of the caller's that point into the extractor: they are good until its next
 * beginning or its end. An extractor serves one thread at a time.
 */
#ifndef QOX_TEXTEXTRACTOR_H
#define QOX_TEXTEXTRACTOR_H

#include "lumosa/QOX_Annot.h"
#include "lumosa/QOX_Highlights.h"
#include "lumosa/QOX_Matrix2D.h"
#include "lumosa/QOX_OCG.h"
#include "lumosa/QOX_Rect.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_TextExtractorBody* QOX_TextExtractor;

typedef struct {
  const void* style; /* null: none */
} QOX_TextExtractorStyle;

typedef struct {
  const double* line_data;
  const double* word_data;
  const uint16_t* text; /* of the page */
  int32_t word_count, word_num;
  const void* store;
} QOX_TextExtractorWord;

typedef struct {
  const double* line_data;
  const uint16_t* text;
  int32_t line_count, line_num;
  double direction; /* in degrees, against the clock */
  const void* store;
} QOX_TextExtractorLine;

/* What to do with the text of a page. */
typedef enum QOX_TextExtractorFlags {
  QOX_TextExtractorKeepLigatures = 1,      /* "fi" may be one character */
  QOX_TextExtractorKeepDuplicateText = 2,  /* text that is drawn twice, for a shadow, comes twice */
  QOX_TextExtractorBreakAtPunctuation = 4, /* each mark is a word of its own */
  QOX_TextExtractorDropHiddenText = 8,     /* what a clip cuts off or a shape covers is left out */
  QOX_TextExtractorDropInvisibleText = 16, /* what is drawn without ink, as over scanned pages, is left out */
  QOX_TextExtractorRawCharacterCodes = 64, /* the codes of the fonts in place of characters */
  QOX_TextExtractorDropWatermarks = 128,
  QOX_TextExtractorContentOrderOnly = 256, /* the order of the content, without columns */
  QOX_TextExtractorIgnorePositionAdjustment = 512
} QOX_TextExtractorFlags;

typedef enum QOX_TextExtractorXMLFlags {
  QOX_TextExtractorWordElements = 1,
  QOX_TextExtractorWithBoxes = 2, /* x, y, width, height */
  QOX_TextExtractorWithStyles = 4,
  QOX_TextExtractorUtf16Output = 8 /* ASCII, with references for all other characters */
} QOX_TextExtractorXMLFlags;

QOX_Exception QOX_TextExtractorCreate(QOX_TextExtractor* result);
QOX_Exception QOX_TextExtractorDestroy(QOX_TextExtractor extractor); /* null is allowed */

/* Which layers count, in place of those that the document shows at first. It stays the caller's and must last. Null:
 * all of them. */
QOX_Exception QOX_TextExtractorSetOCGContext(QOX_TextExtractor extractor, QOX_OCGContext context);
/* For pages whose columns are read from right to left. Counts from the next beginning on. */
QOX_Exception QOX_TextExtractorSetRightToLeftLanguage(QOX_TextExtractor extractor, bool right_to_left);
QOX_Exception QOX_TextExtractorGetRightToLeftLanguage(QOX_TextExtractor extractor, bool* result);

/* Reads a page, or only what the clip touches, which may be null. A page that isn't valid has no text. */
QOX_Exception QOX_TextExtractorBegin(QOX_TextExtractor extractor, QOX_Page page, const QOX_Rect* clip, uint32_t flags);

/* Into a string of the caller's. With `dehyphen`, words that are broken at the end of a line are put together. */
QOX_Exception QOX_TextExtractorGetAsText(QOX_TextExtractor extractor, bool dehyphen, QOX_UString result);
QOX_Exception QOX_TextExtractorGetTextUnderAnnot(QOX_TextExtractor extractor, QOX_Annot annot, QOX_UString result);
QOX_Exception QOX_TextExtractorGetAsXML(QOX_TextExtractor extractor, uint32_t flags, QOX_UString result);
/* The text as it stands on the page, and for each of its units the place of its character among the bytes of all text
 * that the page shows: -1 for a space, -2 for a line's end that isn't there. The array and the count may be null: ask
 * for the count first. */
QOX_Exception QOX_TextExtractorGetAsTextWithOffsets(QOX_TextExtractor extractor, QOX_UString result, int32_t* offsets,
                                                    int32_t* count);
/* Fills the highlights with parts of that text: for each two numbers from its unit `ranges[0]` on `ranges[1]` units.
 * What doesn't lie in the text is left out. The count is that of numbers. */
QOX_Exception QOX_TextExtractorGetHighlights(QOX_TextExtractor extractor, const int32_t* ranges, uint64_t count,
                                             QOX_Highlights highlights);
/* Eight numbers for each unit of that text, through the matrix: four corners, from the beginning of the baseline on.
 * The count, which is that of numbers, and the array may be null. */
QOX_Exception QOX_TextExtractorGetQuads(QOX_TextExtractor extractor, const QOX_Matrix2D* matrix, double* out,
                                        int32_t* count);
/* Lines and words as one array, through the matrix:
 *   number of lines; then for each line
 *   its words (below 0: turned), the length of its entry, and its corners, 4 numbers, or 8 of a turned line; for each
 *   word its glyphs, first unit, units, and then x1 x2, or 8 numbers of a turned line. */
QOX_Exception QOX_TextExtractorCmptSemanticInfo(QOX_TextExtractor extractor, const QOX_Matrix2D* matrix, double* out,
                                                int32_t* count);

QOX_Exception QOX_TextExtractorGetWordCount(QOX_TextExtractor extractor, int32_t* result);
QOX_Exception QOX_TextExtractorGetNumLines(QOX_TextExtractor extractor, int32_t* result); /* an error before a page */

/* Lines. Behind the last one comes one that is not valid, as behind the last word: it is empty, and so are all answers
 * about it. */
QOX_Exception QOX_TextExtractorGetFirstLine(QOX_TextExtractor extractor, QOX_TextExtractorLine* result);
QOX_Exception QOX_TextExtractorLineCreate(QOX_TextExtractorLine* result); /* not valid */
QOX_Exception QOX_TextExtractorLineIsValid(const QOX_TextExtractorLine* line, bool* result);
QOX_Exception QOX_TextExtractorLineGetNextLine(const QOX_TextExtractorLine* line, QOX_TextExtractorLine* result);
QOX_Exception QOX_TextExtractorLineGetNumWords(const QOX_TextExtractorLine* line, int32_t* result);
QOX_Exception QOX_TextExtractorLineIsSimpleLine(const QOX_TextExtractorLine* line, bool* result);     /* not turned */
QOX_Exception QOX_TextExtractorLineGetBBox(const QOX_TextExtractorLine* line, const double** result); /* x1 y1 x2 y2 */
QOX_Exception QOX_TextExtractorLineGetQuad(const QOX_TextExtractorLine* line, double* result);        /* 8 numbers */
QOX_Exception QOX_TextExtractorLineGetFirstWord(const QOX_TextExtractorLine* line, QOX_TextExtractorWord* result);
QOX_Exception QOX_TextExtractorLineGetWord(const QOX_TextExtractorLine* line, int32_t index,
                                           QOX_TextExtractorWord* result);                            /* from 0 */
QOX_Exception QOX_TextExtractorLineGetCurrentNum(const QOX_TextExtractorLine* line, int32_t* result); /* from 1 */
QOX_Exception QOX_TextExtractorLineGetStyle(const QOX_TextExtractorLine* line, QOX_TextExtractorStyle* result);
QOX_Exception QOX_TextExtractorLineGetParagraphID(const QOX_TextExtractorLine* line, int32_t* result); /* 0: none */
QOX_Exception QOX_TextExtractorLineGetFlowID(const QOX_TextExtractorLine* line, int32_t* result); /* of its column */
QOX_Exception QOX_TextExtractorLineEndsWithHyphen(const QOX_TextExtractorLine* line, bool* result);
QOX_Exception QOX_TextExtractorLineCompare(const QOX_TextExtractorLine* a, const QOX_TextExtractorLine* b,
                                           bool* result);

/* Words */
QOX_Exception QOX_TextExtractorWordCreate(QOX_TextExtractorWord* result); /* not valid */
QOX_Exception QOX_TextExtractorWordIsValid(const QOX_TextExtractorWord* word, bool* result);
QOX_Exception QOX_TextExtractorWordGetNextWord(const QOX_TextExtractorWord* word, QOX_TextExtractorWord* result);
QOX_Exception QOX_TextExtractorWordGetNumGlyphs(const QOX_TextExtractorWord* word, int32_t* result);
QOX_Exception QOX_TextExtractorWordGetBBox(const QOX_TextExtractorWord* word, double* result); /* x1 y1 x2 y2 */
QOX_Exception QOX_TextExtractorWordGetQuad(const QOX_TextExtractorWord* word, double* result); /* 8 numbers */
QOX_Exception QOX_TextExtractorWordGetGlyphQuad(const QOX_TextExtractorWord* word, int32_t glyph, double* result);
QOX_Exception QOX_TextExtractorWordGetCharStyle(const QOX_TextExtractorWord* word, int32_t unit,
                                                QOX_TextExtractorStyle* result);
QOX_Exception QOX_TextExtractorWordGetStyle(const QOX_TextExtractorWord* word, QOX_TextExtractorStyle* result);
QOX_Exception QOX_TextExtractorWordGetStringLen(const QOX_TextExtractorWord* word, int32_t* result);
QOX_Exception QOX_TextExtractorWordGetString(const QOX_TextExtractorWord* word, const uint16_t** result); /* no end */
QOX_Exception QOX_TextExtractorWordGetCurrentNum(const QOX_TextExtractorWord* word, int32_t* result);     /* from 1 */
QOX_Exception QOX_TextExtractorWordCompare(const QOX_TextExtractorWord* a, const QOX_TextExtractorWord* b,
                                           bool* result);

/* Styles: that of most of a word or a line. Asking an empty one is an error. */
QOX_Exception QOX_TextExtractorStyleCreate(QOX_TextExtractorStyle* result); /* an empty one */
QOX_Exception QOX_TextExtractorStyleCopy(const QOX_TextExtractorStyle* style, QOX_TextExtractorStyle* result);
QOX_Exception QOX_TextExtractorStyleGetFont(const QOX_TextExtractorStyle* style, QOX_Obj* result);
QOX_Exception QOX_TextExtractorStyleGetFontName(const QOX_TextExtractorStyle* style, QOX_UString* result); /* free it */
QOX_Exception QOX_TextExtractorStyleGetFontSize(const QOX_TextExtractorStyle* style,
                                                double* result); /* as it is seen */
/* 400 is regular, 700 bold. Many documents don't tell; then it is 400, and the name of the font may say more. */
QOX_Exception QOX_TextExtractorStyleGetWeight(const QOX_TextExtractorStyle* style, int32_t* result);
QOX_Exception QOX_TextExtractorStyleIsItalic(const QOX_TextExtractorStyle* style, bool* result);
QOX_Exception QOX_TextExtractorStyleIsSerif(const QOX_TextExtractorStyle* style, bool* result);
QOX_Exception QOX_TextExtractorStyleGetColor(const QOX_TextExtractorStyle* style, uint8_t rgb[3]);
QOX_Exception QOX_TextExtractorStyleCompare(const QOX_TextExtractorStyle* a, const QOX_TextExtractorStyle* b,
                                            bool* result);

#ifdef __cplusplus
}
#endif

#endif
