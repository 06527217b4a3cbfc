/* A bitmap that a function of the library makes for the caller, who owns it and frees it. */
#ifndef QOX_OWNEDBITMAP_H
#define QOX_OWNEDBITMAP_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_OwnedBitmapBody* QOX_OwnedBitmap;

/* Width and height in pixels. */
QOX_Exception QOX_OwnedBitmapGetWidth(QOX_OwnedBitmap bitmap, uint32_t* result);
QOX_Exception QOX_OwnedBitmapGetHeight(QOX_OwnedBitmap bitmap, uint32_t* result);

/* The pixels, row after row, and how many bytes they are. They belong to the bitmap. */
QOX_Exception QOX_OwnedBitmapGetData(QOX_OwnedBitmap bitmap, void** result);
QOX_Exception QOX_OwnedBitmapGetTotalSize(QOX_OwnedBitmap bitmap, uint32_t* result);

/* Frees the bitmap with its pixels; null is allowed. */
QOX_Exception QOX_OwnedBitmapDestroy(QOX_OwnedBitmap bitmap);

#ifdef __cplusplus
}
#endif

#endif
