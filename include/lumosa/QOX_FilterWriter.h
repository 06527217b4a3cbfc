/* Writing bytes, texts and numbers to an output filter.
 *
 * The writer belongs to the caller, the filter stays its owner's and must live longer. Flush the writer at the end:
 * a filter may still hold what was written.
 */
#ifndef QOX_FILTERWRITER_H
#define QOX_FILTERWRITER_H

#include "lumosa/QOX_Filter.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The filter may be null when one is attached later. */
QOX_Exception QOX_FilterWriterCreate(QOX_Filter filter, QOX_FilterWriter* result);

/* Frees the writer, not the filter; null is allowed. */
QOX_Exception QOX_FilterWriterDestroy(QOX_FilterWriter writer);

/* Goes on with another filter, or with none when it is null. */
QOX_Exception QOX_FilterWriterAttachFilter(QOX_FilterWriter writer, QOX_Filter filter);

/* The filter that is written, or null. */
QOX_Exception QOX_FilterWriterGetAttachedFilter(QOX_FilterWriter writer, QOX_Filter* result);

/* As the functions of QOX_Filter.h; the filter first learns what was written. */
QOX_Exception QOX_FilterWriterSeek(QOX_FilterWriter writer, int64_t offset, int32_t origin);
QOX_Exception QOX_FilterWriterTell(QOX_FilterWriter writer, int64_t* result);
QOX_Exception QOX_FilterWriterCount(QOX_FilterWriter writer, uint64_t* result);
QOX_Exception QOX_FilterWriterFlush(QOX_FilterWriter writer);
QOX_Exception QOX_FilterWriterFlushAll(QOX_FilterWriter writer);

/* One byte. This and all functions below fail when the filter takes no more. */
QOX_Exception QOX_FilterWriterWriteUChar(QOX_FilterWriter writer, uint8_t byte);

/* Numbers as decimal text. */
QOX_Exception QOX_FilterWriterWriteInt16(QOX_FilterWriter writer, int16_t number);
QOX_Exception QOX_FilterWriterWriteUInt16(QOX_FilterWriter writer, uint16_t number);
QOX_Exception QOX_FilterWriterWriteInt32(QOX_FilterWriter writer, int32_t number);
QOX_Exception QOX_FilterWriterWriteUInt32(QOX_FilterWriter writer, uint32_t number);
QOX_Exception QOX_FilterWriterWriteInt64(QOX_FilterWriter writer, int64_t number);
QOX_Exception QOX_FilterWriterWriteUInt64(QOX_FilterWriter writer, uint64_t number);

/* A text without its terminator; null counts as empty. WriteLine adds the byte that ends the line. */
QOX_Exception QOX_FilterWriterWriteString(QOX_FilterWriter writer, const char* text);
QOX_Exception QOX_FilterWriterWriteLine(QOX_FilterWriter writer, const char* text, uint8_t end_of_line);

/* All that the reader still delivers. */
QOX_Exception QOX_FilterWriterWriteFilter(QOX_FilterWriter writer, QOX_FilterReader reader);

/* A block of bytes; the result is always `count`. */
QOX_Exception QOX_FilterWriterWriteBuffer(QOX_FilterWriter writer, const void* buffer, uint64_t count,
                                          uint64_t* result);

#ifdef __cplusplus
}
#endif

#endif
