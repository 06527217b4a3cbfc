/*
 * Reads and frees the lists behind vector handles through PolyVector's virtual methods, whatever
 * the element type.
 */
#include "api/frame/PolyVector.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "lumosa/QOX_UString.h"
#include "lumosa/QOX_Vector.h"

using namespace qox;
using namespace qox::api;

void PolyVectorUString::DestroyElement(QOX_UString& text) { QOX_UStringDestroy(text); }

QOX_Exception QOX_VectorGetSize(QOX_Vector vector, uint32_t* result) {
  return Guard([&] { *result = Unwrap<PolyVector>(vector).GetSize(); });
}
QOX_Exception QOX_VectorGetData(QOX_Vector vector, void** result) {
  return Guard([&] { *result = Unwrap<PolyVector>(vector).GetData(); });
}
QOX_Exception QOX_VectorGetAt(QOX_Vector vector, uint32_t index, void** result) {
  return Guard([&] {
    auto& items = Unwrap<PolyVector>(vector);
    // GetAt itself doesn't check its index: a vector of 3 takes 0 to 2.
    QOX_REQUIRE(index < items.GetSize(), "The index lies beyond the end of the vector");
    *result = items.GetAt(index);
  });
}
QOX_Exception QOX_VectorDestroy(QOX_Vector vector) {
  return Guard([&] {
    // The elements go first, while the list that holds them still exists; the delete then frees
    // just the list.
    if (vector) Unwrap<PolyVector>(vector).DestroyContents();
    delete reinterpret_cast<PolyVector*>(vector);
  });
}
QOX_Exception QOX_VectorDestroyKeepContents(QOX_Vector vector) {
  // For callers that go on using the elements and free them one by one.
  return Guard([&] { delete reinterpret_cast<PolyVector*>(vector); });
}
