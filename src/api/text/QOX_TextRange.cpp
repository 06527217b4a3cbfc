/*
 * Wraps the C++ TextRange as an opaque handle for C callers. Creating and copying put a new object
 * on the heap, and Destroy takes it back, so each handle must be destroyed once. Calls on a range
 * unwrap the handle inside Guard and write their answer through an out-pointer.
 */
#include "lumosa/QOX_TextRange.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "api/text/Quads.h"

using namespace qox;
using namespace qox::api;
using PDF::Text::TextRange;

namespace {

template <class Use>
QOX_Exception Answer(QOX_TextRange range, Use use) {
  return Guard([&] { use(Unwrap<TextRange>(range)); });
}

}  // namespace

QOX_Exception QOX_TextRangeCreate(QOX_TextRange* result) {
  return Guard([&] { *result = reinterpret_cast<QOX_TextRange>(new TextRange); });
}
QOX_Exception QOX_TextRangeCopyCtor(QOX_TextRange source, QOX_TextRange* result) {
  return Answer(source, [&](TextRange& r) { *result = reinterpret_cast<QOX_TextRange>(new TextRange(r)); });
}
// The target keeps its handle and only its value changes. The source is unwrapped inside the
// lambda, so it too falls under Guard.
QOX_Exception QOX_TextRangeAssign(QOX_TextRange target, QOX_TextRange source) {
  return Answer(target, [&](TextRange& r) { r = Unwrap<TextRange>(source); });
}
QOX_Exception QOX_TextRangeDestroy(QOX_TextRange range) {
  return Guard([&] { Take<TextRange>(range); });
}
QOX_Exception QOX_TextRangeGetPageNumber(QOX_TextRange range, int32_t* result) {
  return Answer(range, [&](TextRange& r) { *result = r.GetPageNumber(); });
}
// Count is in quads, not numbers: 2 quads mean 16 doubles. With none, the pointer is null.
QOX_Exception QOX_TextRangeGetQuads(QOX_TextRange range, const double** quads, int32_t* count) {
  return Answer(range, [&](TextRange& r) { LendQuads(r.GetQuads(), quads, count); });
}
QOX_Exception QOX_TextRangeGetText(QOX_TextRange range, QOX_UString* result) {
  return Answer(range, [&](TextRange& r) { *result = NewHandle(r.GetText()); });
}
QOX_Exception QOX_TextRangeGetTextBefore(QOX_TextRange range, int32_t count, QOX_UString* result) {
  return Answer(range, [&](TextRange& r) { *result = NewHandle(r.GetTextBefore(count)); });
}
QOX_Exception QOX_TextRangeGetTextAfter(QOX_TextRange range, int32_t count, QOX_UString* result) {
  return Answer(range, [&](TextRange& r) { *result = NewHandle(r.GetTextAfter(count)); });
}
