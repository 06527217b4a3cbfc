/*
 * Lets a C caller read the size and pixels of a bitmap it owns, and free it.
 */
#include "api/values/OwnedBitmap.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"

using namespace qox::api;

QOX_Exception QOX_OwnedBitmapGetWidth(QOX_OwnedBitmap bitmap, uint32_t* result) {
  return Guard([&] { *result = Unwrap<OwnedBitmap>(bitmap).width; });
}
QOX_Exception QOX_OwnedBitmapGetHeight(QOX_OwnedBitmap bitmap, uint32_t* result) {
  return Guard([&] { *result = Unwrap<OwnedBitmap>(bitmap).height; });
}
QOX_Exception QOX_OwnedBitmapGetData(QOX_OwnedBitmap bitmap, void** result) {
  // Points into the bitmap's own buffer, so it must not be freed separately or used after the
  // bitmap is destroyed.
  return Guard([&] { *result = Unwrap<OwnedBitmap>(bitmap).pixels.data(); });
}
QOX_Exception QOX_OwnedBitmapGetTotalSize(QOX_OwnedBitmap bitmap, uint32_t* result) {
  // This is the capacity of the buffer, not a product of width and height.
  return Guard([&] { *result = Unwrap<OwnedBitmap>(bitmap).pixels.Capacity(); });
}
QOX_Exception QOX_OwnedBitmapDestroy(QOX_OwnedBitmap bitmap) {
  // Counterpart of the release in NewHandle; a null handle is harmless.
  return Guard([&] { delete reinterpret_cast<OwnedBitmap*>(bitmap); });
}
