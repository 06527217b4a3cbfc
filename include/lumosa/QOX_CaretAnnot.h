/* Carets: the signs for text that is missing. */
#ifndef QOX_CARETANNOT_H
#define QOX_CARETANNOT_H

#include "lumosa/QOX_MarkupAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

QOX_Exception QOX_CaretAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_CaretAnnot* result);
QOX_Exception QOX_CaretAnnotCreateFromObj(QOX_Obj dictionary, QOX_CaretAnnot* result);
QOX_Exception QOX_CaretAnnotCreateFromAnnot(QOX_Annot annot, QOX_CaretAnnot* result);
/* "P" for a new paragraph, or "None". The text belongs to the document. */
QOX_Exception QOX_CaretAnnotGetSymbol(QOX_CaretAnnot annot, const char** result);
QOX_Exception QOX_CaretAnnotSetSymbol(QOX_CaretAnnot annot, const char* symbol);

#ifdef __cplusplus
}
#endif

#endif
