#include "lumosa/QOX_MovieAnnot.h"

#include "annots/notes/Movie.h"
#include "api/annots/Annots.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using PDF::Movie;

QOX_Exception QOX_MovieAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_MovieAnnot* result) {
  return Guard(
      [&] { *result = Lend(PDF::Annot::Create(Unwrap<SDF::Document>(doc), PDF::Annot::e_movie, Value(position))); });
}
QOX_Exception QOX_MovieAnnotCreateFromObj(QOX_Obj dictionary, QOX_MovieAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_MovieAnnotCreateFromAnnot(QOX_Annot annot, QOX_MovieAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}

QOX_Exception QOX_MovieAnnotGetTitle(QOX_MovieAnnot annot, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(WithTexts<Movie>(annot).GetTitle()); });
}
QOX_Exception QOX_MovieAnnotSetTitle(QOX_MovieAnnot annot, QOX_UString text) {
  return Guard([&] { As<Movie>(annot).SetTitle(Text(text)); });
}
QOX_Exception QOX_MovieAnnotIsToBePlayed(QOX_MovieAnnot annot, bool* result) {
  return Guard([&] { *result = As<Movie>(annot).IsToBePlayed(); });
}
QOX_Exception QOX_MovieAnnotSetToBePlayed(QOX_MovieAnnot annot, bool value) {
  return Guard([&] { As<Movie>(annot).SetToBePlayed(value); });
}
