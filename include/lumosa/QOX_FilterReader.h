/* Reading an input filter by the byte or by the block.
 *
 * The reader belongs to the caller, the filter stays its owner's and must live longer. What was read becomes known to
 * the filter when the reader needs more bytes, and with each of the functions Seek, Tell, Count, Flush and FlushAll.
 * Until then another reader of the filter gets the same bytes again.
 */
#ifndef QOX_FILTERREADER_H
#define QOX_FILTERREADER_H

#include "lumosa/QOX_Filter.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The filter may be null when one is attached later. */
QOX_Exception QOX_FilterReaderCreate(QOX_Filter filter, QOX_FilterReader* result);

/* Frees the reader, not the filter; null is allowed. */
QOX_Exception QOX_FilterReaderDestroy(QOX_FilterReader reader);

/* Goes on with another filter, or with none when it is null. */
QOX_Exception QOX_FilterReaderAttachFilter(QOX_FilterReader reader, QOX_Filter filter);

/* The filter that is read, or null. */
QOX_Exception QOX_FilterReaderGetAttachedFilter(QOX_FilterReader reader, QOX_Filter* result);

/* As the functions of QOX_Filter.h, for the place that the reader has reached. */
QOX_Exception QOX_FilterReaderSeek(QOX_FilterReader reader, int64_t offset, int32_t origin);
QOX_Exception QOX_FilterReaderTell(QOX_FilterReader reader, int64_t* result);
QOX_Exception QOX_FilterReaderCount(QOX_FilterReader reader, uint64_t* result);
QOX_Exception QOX_FilterReaderFlush(QOX_FilterReader reader);
QOX_Exception QOX_FilterReaderFlushAll(QOX_FilterReader reader);

/* The next byte, or -1 at the end of the data. Peek does not step over it. */
QOX_Exception QOX_FilterReaderGet(QOX_FilterReader reader, int32_t* result);
QOX_Exception QOX_FilterReaderPeek(QOX_FilterReader reader, int32_t* result);

/* Reads up to `count` bytes; the result is their number. Fewer come only at the end of the data. */
QOX_Exception QOX_FilterReaderRead(QOX_FilterReader reader, void* buffer, uint64_t count, uint64_t* result);

#ifdef __cplusplus
}
#endif

#endif
