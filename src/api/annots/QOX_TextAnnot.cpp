/*
 * Exposes text note annotations to C callers: creation from a rectangle or a point, open state,
 * icon, review state and anchor position. Accessors view the handle as a TextNote inside Guard,
 * which supplies the error result. Strings that are read come back as new handles, apart from the
 * icon name, which is a plain pointer.
 */
#include "lumosa/QOX_TextAnnot.h"

#include "annots/notes/TextNote.h"
#include "api/annots/Annots.h"
#include "api/frame/SameValues.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using PDF::TextNote;

// The icon calls cast between the two enums directly, so the build stops if their unknown values
// differ. Keep the other icon values equal on both sides too.
static_assert(SameValues({QOX_TextIconUnknown}, {TextNote::e_unknown}));

QOX_Exception QOX_TextAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_TextAnnot* result) {
  return Guard([&] { *result = Lend(TextNote::Create(Unwrap<SDF::Document>(doc), Value(position))); });
}
// Only the corner is given, so the size of the note is left to the TextNote::Create overload that
// takes a point.
QOX_Exception QOX_TextAnnotCreateAtPoint(QOX_SDFDoc doc, const QOX_Point* corner, QOX_TextAnnot* result) {
  return Guard([&] { *result = Lend(TextNote::Create(Unwrap<SDF::Document>(doc), ReadPoint(corner))); });
}
QOX_Exception QOX_TextAnnotCreateFromObj(QOX_Obj dictionary, QOX_TextAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_TextAnnotCreateFromAnnot(QOX_Annot annot, QOX_TextAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}

QOX_Exception QOX_TextAnnotIsOpen(QOX_TextAnnot annot, bool* result) {
  return Guard([&] { *result = As<TextNote>(annot).IsOpen(); });
}
QOX_Exception QOX_TextAnnotSetOpen(QOX_TextAnnot annot, bool value) {
  return Guard([&] { As<TextNote>(annot).SetOpen(value); });
}
QOX_Exception QOX_TextAnnotGetIcon(QOX_TextAnnot annot, QOX_TextIcon* result) {
  return Guard([&] { *result = static_cast<QOX_TextIcon>(As<TextNote>(annot).GetIcon()); });
}
QOX_Exception QOX_TextAnnotSetIcon(QOX_TextAnnot annot, QOX_TextIcon icon) {
  return Guard([&] { As<TextNote>(annot).SetIcon(static_cast<TextNote::IconType>(icon)); });
}
// The pointer from GetIconName is passed on as it is, with no string handle made for the caller.
QOX_Exception QOX_TextAnnotGetIconName(QOX_TextAnnot annot, const char** result) {
  return Guard([&] { *result = As<TextNote>(annot).GetIconName(); });
}
QOX_Exception QOX_TextAnnotSetIconName(QOX_TextAnnot annot, const char* name) {
  return Guard([&] { As<TextNote>(annot).SetIcon(StringRef(name)); });
}
QOX_Exception QOX_TextAnnotGetState(QOX_TextAnnot annot, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(WithTexts<TextNote>(annot).GetState()); });
}
// Sets the state alone. The state model that says which set of states it belongs to is a separate
// value, so set both when switching models.
QOX_Exception QOX_TextAnnotSetState(QOX_TextAnnot annot, QOX_UString text) {
  return Guard([&] { As<TextNote>(annot).SetState(Text(text)); });
}
QOX_Exception QOX_TextAnnotGetStateModel(QOX_TextAnnot annot, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(WithTexts<TextNote>(annot).GetStateModel()); });
}
QOX_Exception QOX_TextAnnotSetStateModel(QOX_TextAnnot annot, QOX_UString text) {
  return Guard([&] { As<TextNote>(annot).SetStateModel(Text(text)); });
}
QOX_Exception QOX_TextAnnotGetAnchorPosition(QOX_TextAnnot annot, QOX_Point* result) {
  return Guard([&] { *result = ToPoint(As<TextNote>(annot).GetAnchorPosition()); });
}
// The point is read before the setter is entered, so a point that cannot be read leaves the anchor
// unchanged.
QOX_Exception QOX_TextAnnotSetAnchorPosition(QOX_TextAnnot annot, const QOX_Point* point) {
  return Guard([&] { As<TextNote>(annot).SetAnchorPosition(ReadPoint(point)); });
}
// The default icon is the note, the same as setting e_note by value.
QOX_Exception QOX_TextAnnotSetIconDefault(QOX_TextAnnot annot) {
  return Guard([&] { As<TextNote>(annot).SetIcon(TextNote::e_note); });
}
