/*
 * Gives C callers the quads shared by text markup annotations, whatever their subtype. There is no
 * create call here: a handle comes from an existing dictionary or annotation.
 */
#include "lumosa/QOX_TextMarkupAnnot.h"

#include "annots/marks/TextMarkup.h"
#include "api/annots/QuadPoint.h"

using namespace qox;
using namespace qox::api;
using PDF::TextMarkup;

QOX_Exception QOX_TextMarkupAnnotCreateFromObj(QOX_Obj dictionary, QOX_TextMarkupAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_TextMarkupAnnotCreateFromAnnot(QOX_Annot annot, QOX_TextMarkupAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}

QOX_Exception QOX_TextMarkupAnnotGetQuadPointCount(QOX_TextMarkupAnnot annot, uint32_t* result) {
  return Guard([&] { *result = As<TextMarkup>(annot).GetQuadPointCount(); });
}
QOX_Exception QOX_TextMarkupAnnotGetQuadPoint(QOX_TextMarkupAnnot annot, uint32_t index, QOX_QuadPoint* result) {
  return Guard([&] { *result = ToQuadPoint(As<TextMarkup>(annot).GetQuadPoint(index)); });
}
// The quad is converted before SetQuadPoint is entered, so a failed read leaves the stored quads
// unchanged.
QOX_Exception QOX_TextMarkupAnnotSetQuadPoint(QOX_TextMarkupAnnot annot, uint32_t index, const QOX_QuadPoint* quad) {
  return Guard([&] { As<TextMarkup>(annot).SetQuadPoint(index, ReadQuadPoint(quad)); });
}
