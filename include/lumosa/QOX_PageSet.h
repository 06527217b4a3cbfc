/* Lists of page numbers, from 1, that an operation applies to: in the order in which they were added, with repeats.
 *
 * The caller frees a set with QOX_PageSetDestroy. A null set is an error, but there.
 */
#ifndef QOX_PAGESET_H
#define QOX_PAGESET_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_PageSetBody* QOX_PageSet;

/* Which numbers of a range are added. */
enum { QOX_PageSetAll = 0, QOX_PageSetEven = 1, QOX_PageSetOdd = 2 };
typedef int32_t QOX_PageSetFilter;

QOX_Exception QOX_PageSetCreate(QOX_PageSet* result);
QOX_Exception QOX_PageSetCreateSinglePage(int32_t one_page, QOX_PageSet* result);
/* Both ends are in the range. One that ends before it starts is empty. */
QOX_Exception QOX_PageSetCreateRange(int32_t range_start, int32_t range_end, QOX_PageSet* result);
QOX_Exception QOX_PageSetCreateFilteredRange(int32_t range_start, int32_t range_end, QOX_PageSetFilter filter,
                                             QOX_PageSet* result);
QOX_Exception QOX_PageSetDestroy(QOX_PageSet page_set);

QOX_Exception QOX_PageSetAddPage(QOX_PageSet page_set, int32_t one_page);
QOX_Exception QOX_PageSetAddRange(QOX_PageSet page_set, int32_t range_start, int32_t range_end,
                                  QOX_PageSetFilter filter);

#ifdef __cplusplus
}
#endif

#endif
