/* Page labels: the names of pages, such as "iv" or "A-3". A label holds for a range of pages.
 *
 * The record is the caller's own; its dictionary belongs to the document. QOX_PDFDocGetPageLabel tells the label of a
 * page, QOX_PDFDocSetPageLabel starts a range with one.
 */
#ifndef QOX_PAGELABEL_H
#define QOX_PAGELABEL_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_PageLabel {
  QOX_Obj dictionary; /* null for a page without a label */
  int32_t first_page; /* of the range, from 1; -1 when it has none */
  int32_t last_page;  /* -1: the last page of the document */
} QOX_PageLabel;

typedef enum QOX_PageLabelStyle {
  QOX_PageLabelDecimal,
  QOX_PageLabelRomanUppercase,
  QOX_PageLabelRomanLowercase,
  QOX_PageLabelAlphabeticUppercase,
  QOX_PageLabelAlphabeticLowercase,
  QOX_PageLabelNone /* the prefix alone */
} QOX_PageLabelStyle;

/* A label with a style, a prefix and the number of the range's first page. */
QOX_Exception QOX_PageLabelCreate(QOX_SDFDoc doc, QOX_PageLabelStyle style, QOX_UString prefix, int32_t start_at,
                                  QOX_PageLabel* result);
QOX_Exception QOX_PageLabelCreateFromObj(QOX_Obj label, int32_t first_page, int32_t last_page, QOX_PageLabel* result);
QOX_Exception QOX_PageLabelAssign(QOX_PageLabel* left, const QOX_PageLabel* right);
/* True when both name pages alike. */
QOX_Exception QOX_PageLabelCompare(const QOX_PageLabel* label, const QOX_PageLabel* other, bool* result);
QOX_Exception QOX_PageLabelIsValid(const QOX_PageLabel* label, bool* result);

/* The name of a page of the range; empty for a label without a range. The caller frees it. */
QOX_Exception QOX_PageLabelGetLabelTitle(const QOX_PageLabel* label, int32_t page_number, QOX_UString* result);
QOX_Exception QOX_PageLabelSetStyle(QOX_PageLabel* label, QOX_PageLabelStyle style);
QOX_Exception QOX_PageLabelGetStyle(const QOX_PageLabel* label, QOX_PageLabelStyle* result);
QOX_Exception QOX_PageLabelGetPrefix(const QOX_PageLabel* label, QOX_UString* result); /* the caller frees it */
QOX_Exception QOX_PageLabelSetPrefix(QOX_PageLabel* label, QOX_UString prefix);
QOX_Exception QOX_PageLabelGetStart(const QOX_PageLabel* label, int32_t* result);
QOX_Exception QOX_PageLabelSetStart(QOX_PageLabel* label, int32_t start_at);
QOX_Exception QOX_PageLabelGetFirstPageNum(const QOX_PageLabel* label, int32_t* result);
QOX_Exception QOX_PageLabelGetLastPageNum(const QOX_PageLabel* label, int32_t* result);
QOX_Exception QOX_PageLabelGetSDFObj(const QOX_PageLabel* label, QOX_Obj* result);

#ifdef __cplusplus
}
#endif

#endif
