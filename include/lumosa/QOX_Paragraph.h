/* Paragraphs of a flow document. Lengths are in points. For a null paragraph all functions but QOX_ParagraphAddText do
 * nothing, and leave their results as they are. */
#ifndef QOX_PARAGRAPH_H
#define QOX_PARAGRAPH_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Start is left and end is right, also for text from right to left. */
enum QOX_Justification { QOX_JustifyStart = 1, QOX_JustifyEnd, QOX_JustifyCenter };

/* A new run at the end, with the format that the paragraph has now. */
QOX_Exception QOX_ParagraphAddText(QOX_Paragraph paragraph, QOX_UString text, QOX_TextRun* result);

QOX_Exception QOX_ParagraphSetSpaceBefore(QOX_Paragraph paragraph, double space);
QOX_Exception QOX_ParagraphGetSpaceBefore(QOX_Paragraph paragraph, double* result);
QOX_Exception QOX_ParagraphSetSpaceAfter(QOX_Paragraph paragraph, double space);
QOX_Exception QOX_ParagraphGetSpaceAfter(QOX_Paragraph paragraph, double* result);
QOX_Exception QOX_ParagraphSetStartIndent(QOX_Paragraph paragraph, double indent);
QOX_Exception QOX_ParagraphGetStartIndent(QOX_Paragraph paragraph, double* result);
QOX_Exception QOX_ParagraphSetEndIndent(QOX_Paragraph paragraph, double indent);
QOX_Exception QOX_ParagraphGetEndIndent(QOX_Paragraph paragraph, double* result);
/* More for the first line; it may be negative. */
QOX_Exception QOX_ParagraphSetTextIndent(QOX_Paragraph paragraph, double indent);
QOX_Exception QOX_ParagraphGetTextIndent(QOX_Paragraph paragraph, double* result);

QOX_Exception QOX_ParagraphSetJustificationMode(QOX_Paragraph paragraph, int mode);
QOX_Exception QOX_ParagraphGetJustificationMode(QOX_Paragraph paragraph, int* result);

/* Lines on all four sides. Without them the second function leaves its result as it is. */
QOX_Exception QOX_ParagraphSetBorder(QOX_Paragraph paragraph, double width, uint8_t red, uint8_t green, uint8_t blue);
QOX_Exception QOX_ParagraphGetBorderThickness(QOX_Paragraph paragraph, double* result);

QOX_Exception QOX_ParagraphAddTabStop(QOX_Paragraph paragraph, double position);
/* The first one behind the position. The result is in 1/40 point. */
QOX_Exception QOX_ParagraphGetNextTabStop(QOX_Paragraph paragraph, double position, double* result);
/* The distance of the stops behind the last one that was added. */
QOX_Exception QOX_ParagraphSetDefaultTabStop(QOX_Paragraph paragraph, double distance);
QOX_Exception QOX_ParagraphGetDefaultTabStop(QOX_Paragraph paragraph, double* result);
/* The same as a number of spaces; 0 when the distance holds. */
QOX_Exception QOX_ParagraphSetSpacesPerTab(QOX_Paragraph paragraph, uint32_t count);
QOX_Exception QOX_ParagraphGetSpacesPerTab(QOX_Paragraph paragraph, uint32_t* result);

/* Without it, the first letter of the text decides. */
QOX_Exception QOX_ParagraphSetDisplayRtl(QOX_Paragraph paragraph, bool right_to_left);
QOX_Exception QOX_ParagraphIsDisplayRtl(QOX_Paragraph paragraph, bool* result);

#ifdef __cplusplus
}
#endif

#endif
