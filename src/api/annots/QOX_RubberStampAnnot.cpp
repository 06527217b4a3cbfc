/*
 * Creates rubber stamp annotations for C callers, plain or from an options object, and sets their
 * icon and opacity. An icon can be addressed by enum value or by name, and both ways end in an
 * overload of RubberStamp::SetIcon.
 */
#include "lumosa/QOX_RubberStampAnnot.h"

#include "annots/notes/RubberStamp.h"
#include "api/annots/Annots.h"
#include "api/frame/SameValues.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using PDF::RubberStamp;

// The icon getter and setter cast between the two enums without a table, so the numbers must
// agree. The build stops if the unknown values drift apart; keep the other enumerators equal too
// when adding icons.
static_assert(SameValues({QOX_RubberStampUnknown}, {RubberStamp::e_unknown}));

QOX_Exception QOX_RubberStampAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_RubberStampAnnot* result) {
  return Guard([&] { *result = Lend(RubberStamp::Create(Unwrap<SDF::Document>(doc), Value(position))); });
}
// The options object is handed to CreateCustom together with the rectangle, so the look is chosen
// at creation and not by a later icon call.
QOX_Exception QOX_RubberStampAnnotCreateCustom(QOX_SDFDoc doc, QOX_Rect* position, QOX_Obj options,
                                               QOX_RubberStampAnnot* result) {
  return Guard([&] {
    *result = Lend(RubberStamp::CreateCustom(Unwrap<SDF::Document>(doc), Value(position), ObjectOf(options)));
  });
}
QOX_Exception QOX_RubberStampAnnotCreateFromObj(QOX_Obj dictionary, QOX_RubberStampAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_RubberStampAnnotCreateFromAnnot(QOX_Annot annot, QOX_RubberStampAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}

QOX_Exception QOX_RubberStampAnnotGetIcon(QOX_RubberStampAnnot annot, QOX_RubberStampIcon* result) {
  return Guard([&] { *result = static_cast<QOX_RubberStampIcon>(As<RubberStamp>(annot).GetIcon()); });
}
QOX_Exception QOX_RubberStampAnnotSetIcon(QOX_RubberStampAnnot annot, QOX_RubberStampIcon icon) {
  return Guard([&] { As<RubberStamp>(annot).SetIcon(static_cast<RubberStamp::IconType>(icon)); });
}
// Passes on the pointer from GetIconName without copying it into a string handle, so there is no
// handle for the caller to destroy.
QOX_Exception QOX_RubberStampAnnotGetIconName(QOX_RubberStampAnnot annot, const char** result) {
  return Guard([&] { *result = As<RubberStamp>(annot).GetIconName(); });
}
QOX_Exception QOX_RubberStampAnnotSetIconName(QOX_RubberStampAnnot annot, const char* name) {
  return Guard([&] { As<RubberStamp>(annot).SetIcon(StringRef(name)); });
}
// The default icon is the draft stamp, the same as setting e_draft by value.
QOX_Exception QOX_RubberStampAnnotSetIconDefault(QOX_RubberStampAnnot annot) {
  return Guard([&] { As<RubberStamp>(annot).SetIcon(RubberStamp::e_draft); });
}
QOX_Exception QOX_RubberStampAnnotSetOpacity(QOX_RubberStampAnnot annot, double opacity) {
  return Guard([&] { As<RubberStamp>(annot).SetOpacity(opacity); });
}
