// Changes of a field's text while somebody types, and what scripts make of them.
#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "forms/script/KeyStroke.h"
#include "lumosa/QOX_KeyStrokeActionResult.h"
#include "lumosa/QOX_KeyStrokeEventData.h"

using namespace qox;
using namespace qox::api;
using PDF::KeyStrokeActionResult;
using PDF::KeyStrokeEventData;

QOX_Exception QOX_KeyStrokeEventDataCreate(QOX_UString field_name, QOX_UString current, QOX_UString change,
                                           int32_t selection_start, int32_t selection_end,
                                           QOX_KeyStrokeEventData* result) {
  return Guard([&] {
    auto data = std::make_unique<KeyStrokeEventData>(
        KeyStrokeEventData{UString(Text(field_name).View()), UString(Text(current).View()),
                           UString(Text(change).View()), selection_start, selection_end});
    *result = reinterpret_cast<QOX_KeyStrokeEventData>(data.release());
  });
}
QOX_Exception QOX_KeyStrokeEventDataCopy(QOX_KeyStrokeEventData data, QOX_KeyStrokeEventData* result) {
  return Guard([&] {
    *result = reinterpret_cast<QOX_KeyStrokeEventData>(new KeyStrokeEventData(Unwrap<KeyStrokeEventData>(data)));
  });
}
QOX_Exception QOX_KeyStrokeEventDataAssign(QOX_KeyStrokeEventData left, QOX_KeyStrokeEventData right) {
  return Guard([&] { Unwrap<KeyStrokeEventData>(left) = Unwrap<KeyStrokeEventData>(right); });
}
QOX_Exception QOX_KeyStrokeEventDataDestroy(QOX_KeyStrokeEventData data) {
  return Guard([&] { Take<KeyStrokeEventData>(data); });
}

QOX_Exception QOX_KeyStrokeActionResultIsValid(QOX_KeyStrokeActionResult data, bool* result) {
  return Guard([&] { *result = Unwrap<KeyStrokeActionResult>(data).is_valid; });
}
QOX_Exception QOX_KeyStrokeActionResultGetText(QOX_KeyStrokeActionResult data, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(Unwrap<KeyStrokeActionResult>(data).text); });
}
QOX_Exception QOX_KeyStrokeActionResultCopy(QOX_KeyStrokeActionResult data, QOX_KeyStrokeActionResult* result) {
  return Guard([&] {
    *result =
        reinterpret_cast<QOX_KeyStrokeActionResult>(new KeyStrokeActionResult(Unwrap<KeyStrokeActionResult>(data)));
  });
}
QOX_Exception QOX_KeyStrokeActionResultAssign(QOX_KeyStrokeActionResult left, QOX_KeyStrokeActionResult right) {
  return Guard([&] { Unwrap<KeyStrokeActionResult>(left) = Unwrap<KeyStrokeActionResult>(right); });
}
QOX_Exception QOX_KeyStrokeActionResultDestroy(QOX_KeyStrokeActionResult data) {
  return Guard([&] { Take<KeyStrokeActionResult>(data); });
}
