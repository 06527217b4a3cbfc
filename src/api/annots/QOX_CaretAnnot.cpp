/*
 * Creates caret annotations and reads or sets their symbol. The handle is an ordinary annotation
 * handle, so making one from a dictionary or another annotation only passes the same handle on.
 */
#include "lumosa/QOX_CaretAnnot.h"

#include "annots/shapes/Shapes.h"
#include "api/annots/Annots.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using PDF::Caret;

QOX_Exception QOX_CaretAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_CaretAnnot* result) {
  // This is QOX_AnnotCreate with the kind fixed to caret.
  return Guard(
      [&] { *result = Lend(PDF::Annot::Create(Unwrap<SDF::Document>(doc), PDF::Annot::e_caret, Value(position))); });
}
QOX_Exception QOX_CaretAnnotCreateFromObj(QOX_Obj dictionary, QOX_CaretAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_CaretAnnotCreateFromAnnot(QOX_Annot annot, QOX_CaretAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}
QOX_Exception QOX_CaretAnnotGetSymbol(QOX_CaretAnnot annot, const char** result) {
  // The symbol is a bare pointer with no handle to destroy.
  return Guard([&] { *result = As<Caret>(annot).GetSymbol(); });
}
QOX_Exception QOX_CaretAnnotSetSymbol(QOX_CaretAnnot annot, const char* symbol) {
  return Guard([&] { As<Caret>(annot).SetSymbol(symbol); });
}
