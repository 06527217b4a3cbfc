/* Text of a flow document, and the format of text.
 *
 * Texts that functions return are new strings, which the caller frees with QOX_UStringDestroy. */
#ifndef QOX_TEXTRUN_H
#define QOX_TEXTRUN_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

QOX_Exception QOX_TextRunSetText(QOX_TextRun run, QOX_UString text);
QOX_Exception QOX_TextRunGetText(QOX_TextRun run, QOX_UString* result); /* nothing for null */

/* Of a text run, or of a node with all that is in it. Null is allowed, and nothing happens. */
QOX_Exception QOX_TextStyledElementSetFontFace(QOX_TextStyledElement element, QOX_UString name);
QOX_Exception QOX_TextStyledElementSetFontSize(QOX_TextStyledElement element, double points);
QOX_Exception QOX_TextStyledElementSetItalic(QOX_TextStyledElement element, bool italic);
QOX_Exception QOX_TextStyledElementSetBold(QOX_TextStyledElement element, bool bold);
QOX_Exception QOX_TextStyledElementSetTextColor(QOX_TextStyledElement element, uint8_t red, uint8_t green,
                                                uint8_t blue);
QOX_Exception QOX_TextStyledElementSetBackgroundColor(QOX_TextStyledElement element, uint8_t red, uint8_t green,
                                                      uint8_t blue);

/* Of a text run. For all others the results are an empty text, 0 and false. */
QOX_Exception QOX_TextStyledElementGetFontFace(QOX_TextStyledElement element, QOX_UString* result);
QOX_Exception QOX_TextStyledElementGetFontSize(QOX_TextStyledElement element, double* result);
QOX_Exception QOX_TextStyledElementIsItalic(QOX_TextStyledElement element, bool* result);
QOX_Exception QOX_TextStyledElementIsBold(QOX_TextStyledElement element, bool* result);

#ifdef __cplusplus
}
#endif

#endif
