#include "lumosa/QOX_ShapedText.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "api/frame/SameValues.h"
#include "pdf/font/ShapedText.h"

using namespace qox;
using namespace qox::api;

static_assert(SameValues({QOX_NoShaping}, {PDF::ShapedText::e_NoShaping}));
static_assert(SameValues({QOX_NoShapingFailure, QOX_UnsupportedFontType, QOX_NotIndexEncoded, QOX_FontDataNotFound},
                         {PDF::ShapedText::e_NoFailure, PDF::ShapedText::e_UnsupportedFontType,
                          PDF::ShapedText::e_NotIndexEncoded, PDF::ShapedText::e_FontDataNotFound}));

namespace {

const PDF::ShapedText& Shaped(QOX_ShapedText handle) { return Unwrap<const PDF::ShapedText>(handle); }
size_t Index(int32_t index) { return static_cast<uint32_t>(index); }  // a negative one is too high

}  // namespace

QOX_Exception QOX_ShapedTextGetShapingStatus(QOX_ShapedText text, int32_t* result) {
  return Guard([&] { *result = Shaped(text).GetShapingStatus(); });
}
QOX_Exception QOX_ShapedTextGetFailureReason(QOX_ShapedText text, int32_t* result) {
  return Guard([&] { *result = Shaped(text).GetFailureReason(); });
}
QOX_Exception QOX_ShapedTextGetText(QOX_ShapedText text, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(UString(Shaped(text).GetText())); });
}
QOX_Exception QOX_ShapedTextGetScale(QOX_ShapedText text, double* result) {
  return Guard([&] { *result = Shaped(text).GetScale(); });
}
QOX_Exception QOX_ShapedTextGetNumGlyphs(QOX_ShapedText text, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Shaped(text).GetNumGlyphs()); });
}
QOX_Exception QOX_ShapedTextGetGlyph(QOX_ShapedText text, int32_t index, uint32_t* result) {
  return Guard([&] { *result = Shaped(text).GetGlyph(Index(index)); });
}
QOX_Exception QOX_ShapedTextGetGlyphXPos(QOX_ShapedText text, int32_t index, double* result) {
  return Guard([&] { *result = Shaped(text).GetGlyphXPos(Index(index)); });
}
QOX_Exception QOX_ShapedTextGetGlyphYPos(QOX_ShapedText text, int32_t index, double* result) {
  return Guard([&] { *result = Shaped(text).GetGlyphYPos(Index(index)); });
}
QOX_Exception QOX_ShapedTextDestroy(QOX_ShapedText text) {
  return Guard([&] {
    if (text) RefCountedObject::DropRef(reinterpret_cast<PDF::ShapedText*>(text));
  });
}
