/*
 * Lets C callers create popup annotations, link them to a parent annotation and read or change
 * their open state. Each accessor turns the handle into a Popup inside Guard, whose return value
 * is the caller's error result.
 */
#include "lumosa/QOX_PopupAnnot.h"

#include "annots/notes/Popup.h"
#include "api/annots/Annots.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using PDF::Popup;

QOX_Exception QOX_PopupAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_PopupAnnot* result) {
  return Guard([&] { *result = Lend(Popup::Create(Unwrap<SDF::Document>(doc), Value(position))); });
}
QOX_Exception QOX_PopupAnnotCreateFromObj(QOX_Obj dictionary, QOX_PopupAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_PopupAnnotCreateFromAnnot(QOX_Annot annot, QOX_PopupAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}

// The parent comes back as a general annotation handle, so the caller has to find out its kind
// before using calls for one subtype.
QOX_Exception QOX_PopupAnnotGetParent(QOX_PopupAnnot annot, QOX_Annot* result) {
  return Guard([&] { *result = Lend(As<Popup>(annot).GetParent()); });
}
// As without a type argument gives the general annotation, so the parent is not narrowed to one
// subtype here.
QOX_Exception QOX_PopupAnnotSetParent(QOX_PopupAnnot annot, QOX_Annot parent) {
  return Guard([&] { As<Popup>(annot).SetParent(As(parent)); });
}
QOX_Exception QOX_PopupAnnotIsOpen(QOX_PopupAnnot annot, bool* result) {
  return Guard([&] { *result = As<Popup>(annot).IsOpen(); });
}
QOX_Exception QOX_PopupAnnotSetOpen(QOX_PopupAnnot annot, bool value) {
  return Guard([&] { As<Popup>(annot).SetOpen(value); });
}
