/* Files of other kinds as pages of a document, which come behind those that it has. A conversion that fails adds none.
 */
#ifndef QOX_CONVERT_H
#define QOX_CONVERT_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* A text file in UTF-8, UTF-16, UTF-32 or Windows-1252. The options may be null, or a dictionary with some of these:
 * the numbers "PageWidth", "PageHeight", "MarginLeft", "MarginTop", "MarginRight", "MarginBottom" (inches), "FontSize"
 * (points) and "LineHeightMultiplier", the string "FontFace", the boolean "UseSourceCodeFormatting", and the string
 * "FileExtension", which tells the kind of a file whose name doesn't. */
QOX_Exception QOX_ConvertFromText(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options);

#ifdef __cplusplus
}
#endif

#endif
