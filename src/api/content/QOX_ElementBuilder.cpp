#include "lumosa/QOX_ElementBuilder.h"

#include <cstring>

#include "api/colour/Colour.h"
#include "api/content/Content.h"
#include "api/fonts/Fonts.h"
#include "api/frame/Frame.h"
#include "api/pdfdoc/Doc.h"
#include "pdf/annot/PageForm.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/font/ShapedText.h"

using namespace qox;
using namespace qox::api;
using PDF::ElementBuilder;

namespace {

ElementBuilder& Builder(QOX_ElementBuilder handle) { return Unwrap<ElementBuilder>(handle); }
PDF::ElementBuilderImpl& Path(QOX_ElementBuilder handle) { return Builder(handle).Path(); }
SDF::Obj& Object(QOX_Obj handle) { return Unwrap<SDF::Obj>(handle); }
const PDF::Font& Face(QOX_Font handle) { return Unwrap<PDF::Font>(handle); }

StringRef Text(const char* text) { return &Unwrap<const char>(text); }
StringRef Text(const QOX_TextBytes* text) {
  const auto& [data, size] = Unwrap<const QOX_TextBytes>(text);
  return Bytes(data, size);
}

// Hands out the element that `make` makes.
template <class Make>
QOX_Exception Create(QOX_ElementBuilder builder, QOX_Element* result, Make&& make) {
  return Guard([&] { *result = Lend(&make(Builder(builder))); });
}

}  // namespace

QOX_Exception QOX_ElementBuilderCreate(QOX_ElementBuilder* result) {
  return Guard([&] { *result = reinterpret_cast<QOX_ElementBuilder>(new ElementBuilder); });
}
QOX_Exception QOX_ElementBuilderDestroy(QOX_ElementBuilder builder) {
  return Guard([&] { Take<ElementBuilder>(builder); });
}
QOX_Exception QOX_ElementBuilderReset(QOX_ElementBuilder builder) {
  return Guard([&] { Builder(builder).Reset(); });
}

QOX_Exception QOX_ElementBuilderCreateGroupBegin(QOX_ElementBuilder builder, QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& { return b.CreateGroupBegin(); });
}
QOX_Exception QOX_ElementBuilderCreateGroupEnd(QOX_ElementBuilder builder, QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& { return b.CreateGroupEnd(); });
}

// Images, forms and shadings

QOX_Exception QOX_ElementBuilderCreateImage(QOX_ElementBuilder builder, QOX_Image image, QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& { return b.CreateImage(Object(image)); });
}
QOX_Exception QOX_ElementBuilderCreateImageFromMatrix(QOX_ElementBuilder builder, QOX_Image image,
                                                      const QOX_Matrix2D* matrix, QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& { return b.CreateImage(Object(image), Value(matrix)); });
}
QOX_Exception QOX_ElementBuilderCreateImageScaled(QOX_ElementBuilder builder, QOX_Image image, double x, double y,
                                                  double width, double height, QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& { return b.CreateImage(Object(image), x, y, width, height); });
}
QOX_Exception QOX_ElementBuilderCreateFormFromStream(QOX_ElementBuilder builder, QOX_Obj stream, QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& { return b.CreateForm(Object(stream)); });
}
QOX_Exception QOX_ElementBuilderCreateFormFromPage(QOX_ElementBuilder builder, QOX_Page page, QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& { return b.CreateForm(PDF::CreatePageForm(ObjectOf(page))); });
}
QOX_Exception QOX_ElementBuilderCreateFormFromDoc(QOX_ElementBuilder builder, QOX_Page page, QOX_PDFDoc doc,
                                                  QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& {
        PDF::PDFDoc target = Doc(doc);
        return b.CreateForm(PDF::CreatePageForm(ObjectOf(page), target));
      });
}
QOX_Exception QOX_ElementBuilderCreateShading(QOX_ElementBuilder builder, QOX_Shading shading, QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& {
        SDF::Obj* const object = Unwrap<PDF::Shading>(shading).GetSDFObj();
        QOX_REQUIRE(object, "The handle has no shading");
        return b.CreateShading(*object);
      });
}

// Text

QOX_Exception QOX_ElementBuilderCreateTextBegin(QOX_ElementBuilder builder, QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& { return b.CreateTextBegin(); });
}
QOX_Exception QOX_ElementBuilderCreateTextBeginWithFont(QOX_ElementBuilder builder, QOX_Font font, double size,
                                                        QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& { return b.CreateTextBegin(Face(font), size); });
}
QOX_Exception QOX_ElementBuilderCreateTextEnd(QOX_ElementBuilder builder, QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& { return b.CreateTextEnd(); });
}
QOX_Exception QOX_ElementBuilderCreateTextRun(QOX_ElementBuilder builder, const char* text, QOX_Font font, double size,
                                              QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& { return b.CreateTextRun(Text(text), Face(font), size); });
}
QOX_Exception QOX_ElementBuilderCreateTextRunWithSize(QOX_ElementBuilder builder, const char* text, uint32_t text_size,
                                                      QOX_Font font, double size, QOX_Element* result) {
  return Create(
      builder,
      result, [&](ElementBuilder & b) -> auto& { return b.CreateTextRun(Bytes(text, text_size), Face(font), size); });
}
QOX_Exception QOX_ElementBuilderCreateNewTextRun(QOX_ElementBuilder builder, const char* text, QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& { return b.CreateTextRun(Text(text)); });
}
QOX_Exception QOX_ElementBuilderCreateNewTextRunWithSize(QOX_ElementBuilder builder, const char* text,
                                                         uint32_t text_size, QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& { return b.CreateTextRun(Bytes(text, text_size)); });
}
QOX_Exception QOX_ElementBuilderCreateTextRunUnsigned(QOX_ElementBuilder builder, const QOX_TextBytes* text,
                                                      QOX_Font font, double size, QOX_Element* result) {
  if (!font) return QOX_ElementBuilderCreateNewTextRunUnsigned(builder, text, result);
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& { return b.CreateTextRun(Text(text), Face(font), size); });
}
QOX_Exception QOX_ElementBuilderCreateNewTextRunUnsigned(QOX_ElementBuilder builder, const QOX_TextBytes* text,
                                                         QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& { return b.CreateTextRun(Text(text)); });
}
QOX_Exception QOX_ElementBuilderCreateUnicodeTextRun(QOX_ElementBuilder builder, const QOX_Unicode* text,
                                                     uint32_t length, QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& {
        return b.CreateUnicodeTextRun({reinterpret_cast<const char16_t*>(Values(text, length).data()), length});
      });
}
QOX_Exception QOX_ElementBuilderCreateShapedTextRun(QOX_ElementBuilder builder, QOX_ShapedText text,
                                                    QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& {
        QOX_REQUIRE(text, "Incoming shaped text is null");
        return b.CreateShapedTextRun(Unwrap<const PDF::ShapedText>(text));
      });
}
QOX_Exception QOX_ElementBuilderCreateTextNewLine(QOX_ElementBuilder builder, QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& { return b.CreateTextNewLine(); });
}
QOX_Exception QOX_ElementBuilderCreateTextNewLineWithOffset(QOX_ElementBuilder builder, double dx, double dy,
                                                            QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& { return b.CreateTextNewLine(dx, dy); });
}

// Paths

QOX_Exception QOX_ElementBuilderCreatePath(QOX_ElementBuilder builder, const double* points, int32_t point_count,
                                           const uint8_t* types, int32_t type_count, QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& {
        return b.CreatePath(Values(points, point_count), Values(types, type_count));
      });
}
QOX_Exception QOX_ElementBuilderCreateRect(QOX_ElementBuilder builder, double x, double y, double width, double height,
                                           QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& { return b.CreateRect(x, y, width, height); });
}
QOX_Exception QOX_ElementBuilderCreateEllipse(QOX_ElementBuilder builder, double center_x, double center_y,
                                              double radius_x, double radius_y, QOX_Element* result) {
  return Create(
      builder,
      result, [&](ElementBuilder & b) -> auto& { return b.CreateEllipse(center_x, center_y, radius_x, radius_y); });
}

QOX_Exception QOX_ElementBuilderPathBegin(QOX_ElementBuilder builder) {
  return Guard([&] { Builder(builder).PathBegin(); });
}
QOX_Exception QOX_ElementBuilderPathEnd(QOX_ElementBuilder builder, QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& { return b.PathEnd(); });
}
QOX_Exception QOX_ElementBuilderMoveTo(QOX_ElementBuilder builder, double x, double y) {
  return Guard([&] { Path(builder).MoveTo(x, y); });
}
QOX_Exception QOX_ElementBuilderLineTo(QOX_ElementBuilder builder, double x, double y) {
  return Guard([&] { Path(builder).LineTo(x, y); });
}
QOX_Exception QOX_ElementBuilderCurveTo(QOX_ElementBuilder builder, double x1, double y1, double x2, double y2,
                                        double x3, double y3) {
  return Guard([&] { Path(builder).CurveTo(x1, y1, x2, y2, x3, y3); });
}
QOX_Exception QOX_ElementBuilderArcTo(QOX_ElementBuilder builder, double x, double y, double width, double height,
                                      double start, double extent) {
  return Guard([&] { Path(builder).ArcTo(x, y, width, height, start, extent); });
}
QOX_Exception QOX_ElementBuilderArcTo2(QOX_ElementBuilder builder, double radius_x, double radius_y, double rotation,
                                       bool is_large_arc, bool sweep, double x, double y) {
  return Guard([&] { Path(builder).ArcTo(radius_x, radius_y, rotation, is_large_arc, sweep, x, y); });
}
QOX_Exception QOX_ElementBuilderRect(QOX_ElementBuilder builder, double x, double y, double width, double height) {
  return Guard([&] { Path(builder).Rect(x, y, width, height); });
}
QOX_Exception QOX_ElementBuilderEllipse(QOX_ElementBuilder builder, double center_x, double center_y, double radius_x,
                                        double radius_y) {
  return Guard([&] { Path(builder).Ellipse(center_x, center_y, radius_x, radius_y); });
}
QOX_Exception QOX_ElementBuilderClosePath(QOX_ElementBuilder builder) {
  return Guard([&] { Path(builder).ClosePath(); });
}

// Marked content

QOX_Exception QOX_ElementBuilderCreateMarkedContentBegin(QOX_ElementBuilder builder, const char* tag,
                                                         QOX_Obj properties, QOX_Element* result) {
  return Create(
      builder,
      result, [&](ElementBuilder & b) -> auto& { return b.CreateMarkedContentBegin(Text(tag), ObjectOf(properties)); });
}
QOX_Exception QOX_ElementBuilderCreateMarkedContentBeginInlineProperties(QOX_ElementBuilder builder, const char* tag,
                                                                         QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& {
        return b.CreateMarkedContentBeginInlineProperties(Text(tag), SDF::ObjHolder(new SDF::Dict));
      });
}
QOX_Exception QOX_ElementBuilderCreateMarkedContentEnd(QOX_ElementBuilder builder, QOX_Element* result) {
  return Create(
      builder, result, [&](ElementBuilder & b) -> auto& { return b.CreateMarkedContentEnd(); });
}
QOX_Exception QOX_ElementBuilderCreateMarkedContentPoint(QOX_ElementBuilder builder, const char* tag,
                                                         QOX_Obj properties, QOX_Element* result) {
  return Create(
      builder,
      result, [&](ElementBuilder & b) -> auto& { return b.CreateMarkedContentPoint(Text(tag), ObjectOf(properties)); });
}
QOX_Exception QOX_ElementBuilderCreateMarkedContentPointInlineProperties(QOX_ElementBuilder builder, const char* tag,
                                                                         QOX_Element* result) {
  return Create(
      builder,
      result, [&](ElementBuilder & b) -> auto& { return b.CreateMarkedContentPointInlineProperties(Text(tag)); });
}
