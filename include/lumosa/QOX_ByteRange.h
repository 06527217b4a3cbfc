/* A run of bytes in a file, such as what a signature covers. The record belongs to the caller. */
#ifndef QOX_BYTERANGE_H
#define QOX_BYTERANGE_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct {
  uint64_t m_offset;
  uint64_t m_size;
} QOX_ByteRange;

/* Where the range starts. */
QOX_Exception QOX_ByteRangeGetStartOffset(const QOX_ByteRange* range, uint64_t* result);

/* The first byte behind the range. */
QOX_Exception QOX_ByteRangeGetEndOffset(const QOX_ByteRange* range, uint64_t* result);

/* The number of bytes. */
QOX_Exception QOX_ByteRangeGetSize(const QOX_ByteRange* range, uint64_t* result);

#ifdef __cplusplus
}
#endif

#endif
