/* A run of characters on a page, as highlights give it, with the text around it.
 *
 * A range keeps the text of its page, so it stays good when its highlights, its search and its document are gone.
 */
#ifndef QOX_TEXTRANGE_H
#define QOX_TEXTRANGE_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_TextRangeBody* QOX_TextRange;

QOX_Exception QOX_TextRangeCreate(QOX_TextRange* result); /* without text, on page 0 */
QOX_Exception QOX_TextRangeCopyCtor(QOX_TextRange source, QOX_TextRange* result);
QOX_Exception QOX_TextRangeAssign(QOX_TextRange target, QOX_TextRange source);
QOX_Exception QOX_TextRangeDestroy(QOX_TextRange range); /* null is allowed */

QOX_Exception QOX_TextRangeGetPageNumber(QOX_TextRange range, int32_t* result);
/* Eight numbers for each area: four corners, from the beginning of the baseline on. What stands together in a line is
 * one area. They stay the range's, and good until they are asked for again. The count is that of areas. */
QOX_Exception QOX_TextRangeGetQuads(QOX_TextRange range, const double** quads, int32_t* count);

/* New strings. The count is one of codes in the page's content, of which some fonts have two for a character. */
QOX_Exception QOX_TextRangeGetText(QOX_TextRange range, QOX_UString* result);
QOX_Exception QOX_TextRangeGetTextBefore(QOX_TextRange range, int32_t count, QOX_UString* result);
QOX_Exception QOX_TextRangeGetTextAfter(QOX_TextRange range, int32_t count, QOX_UString* result);

#ifdef __cplusplus
}
#endif
#endif
