/*
 * Builds new documents of ready-made paper: blank, grid, lined, graph, music and dotted. Each
 * entry point packs its loose numbers into a Paper, plus a Pen or RuledPaper where something is
 * drawn on it, then hands Generate a lambda that calls the matching PDF::Make function. Colours
 * arrive as separate fractions and are packed by Color first. The spacing argument is multiplied
 * by kPointsPerInch, while page sizes, margins, thicknesses and line_spacing go on unchanged.
 */
#include "lumosa/QOX_PDFDocGenerator.h"

#include <algorithm>

#include "api/pdfdoc/Doc.h"
#include "base/core/Rounding.h"
#include "convert/files/Stationery.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;

namespace {

// Turns a spacing in inches into points: 0.25 becomes 18.
constexpr double kPointsPerInch = 72;

// Packs three fractions into one number, red above green above blue, with the top byte fixed at
// 0xFF. Red 1, green 0.5 and blue 0 become 255, 128 (127.5 rounded) and 0, so the result is
// 0xFFFF8000.
uint32_t Color(double red, double green, double blue) {
  const auto part = [](double value) {
    // A negative double has no defined conversion to unsigned, and a part above 255 would spill
    // into the neighbouring byte, hence the clamp: -0.2 gives 0 and 3 gives 255. NaN fails the
    // comparison and gives 0 too.
    return static_cast<uint32_t>(RoundEven(value > 0 ? std::min(value, 1.0) * 255 : 0));
  };
  return 0xFF000000 | part(red) << 16 | part(green) << 8 | part(blue);
}

// Takes a callable rather than a finished document so that the building runs inside Guard and its
// exceptions are caught there. The document that make returns is a temporary living to the end of
// the statement, long enough for NewHandle to take its handle.
template <class Make>
QOX_Exception Generate(QOX_PDFDoc* result, Make make) {
  return Guard([&] { *result = NewHandle(make().GetHandle()); });
}

}  // namespace

QOX_Exception QOX_PDFDocGeneratorGenerateBlankPaperDoc(double width, double height, double background_red,
                                                       double background_green, double background_blue,
                                                       QOX_PDFDoc* result) {
  const PDF::Paper paper{width, height, Color(background_red, background_green, background_blue)};
  return Generate(result, [&] { return PDF::MakeBlankPaper(paper); });
}
QOX_Exception QOX_PDFDocGeneratorGenerateGridPaperDoc(double width, double height, double spacing, double thickness,
                                                      double red, double green, double blue, double background_red,
                                                      double background_green, double background_blue,
                                                      QOX_PDFDoc* result) {
  const PDF::Paper paper{width, height, Color(background_red, background_green, background_blue)};
  const PDF::Pen pen{thickness, Color(red, green, blue)};
  // The lambda borrows paper and pen by reference; Generate runs it before returning, while both
  // still exist.
  return Generate(result, [&] { return PDF::MakeGridPaper(paper, spacing * kPointsPerInch, pen); });
}
QOX_Exception QOX_PDFDocGeneratorGenerateLinedPaperDoc(double width, double height, double spacing, double thickness,
                                                       double red, double green, double blue, double margin,
                                                       double left_red, double left_green, double left_blue,
                                                       double right_red, double right_green, double right_blue,
                                                       double background_red, double background_green,
                                                       double background_blue, double top_margin, double bottom_margin,
                                                       QOX_PDFDoc* result) {
  const PDF::Paper paper{width, height, Color(background_red, background_green, background_blue)};
  // Thickness and rule colour form the pen, and the two margin colours stay separate. A spacing of
  // 0.5 becomes 36 points, while margin, top and bottom keep the caller's numbers.
  const PDF::RuledPaper rules{.spacing = spacing * kPointsPerInch,
                              .pen = {thickness, Color(red, green, blue)},
                              .margin = margin,
                              .left_color = Color(left_red, left_green, left_blue),
                              .right_color = Color(right_red, right_green, right_blue),
                              .top = top_margin,
                              .bottom = bottom_margin};
  return Generate(result, [&] { return PDF::MakeLinedPaper(paper, rules); });
}
QOX_Exception QOX_PDFDocGeneratorGenerateGraphPaperDoc(double width, double height, double spacing, double thickness,
                                                       double heavy_thickness, int32_t heavy_interval, double red,
                                                       double green, double blue, double background_red,
                                                       double background_green, double background_blue,
                                                       QOX_PDFDoc* result) {
  const PDF::Paper paper{width, height, Color(background_red, background_green, background_blue)};
  const PDF::Pen pen{thickness, Color(red, green, blue)};
  // No separate colour is passed for the heavy lines; only their thickness and interval go beside
  // the pen.
  return Generate(result, [&] {
    return PDF::MakeGraphPaper(paper, spacing * kPointsPerInch, pen, heavy_thickness, heavy_interval);
  });
}
QOX_Exception QOX_PDFDocGeneratorGenerateMusicPaperDoc(double width, double height, double margin, int32_t staves,
                                                       double line_spacing, double thickness, double red, double green,
                                                       double blue, double background_red, double background_green,
                                                       double background_blue, QOX_PDFDoc* result) {
  const PDF::Paper paper{width, height, Color(background_red, background_green, background_blue)};
  const PDF::Pen pen{thickness, Color(red, green, blue)};
  // Unlike spacing in the other papers, line_spacing is passed on without the factor of 72.
  return Generate(result, [&] { return PDF::MakeMusicPaper(paper, margin, staves, line_spacing, pen); });
}
QOX_Exception QOX_PDFDocGeneratorGenerateDottedPaperDoc(double width, double height, double spacing, double dot_size,
                                                        double red, double green, double blue, double background_red,
                                                        double background_green, double background_blue,
                                                        QOX_PDFDoc* result) {
  const PDF::Paper paper{width, height, Color(background_red, background_green, background_blue)};
  // The dot size travels in the slot that holds the line thickness for the other papers.
  const PDF::Pen pen{dot_size, Color(red, green, blue)};
  // The last argument picks the layout: false here, true in the isometric entry point, which
  // otherwise makes the same call.
  return Generate(result, [&] { return PDF::MakeDottedPaper(paper, spacing * kPointsPerInch, pen, false); });
}
QOX_Exception QOX_PDFDocGeneratorGenerateIsometricDottedPaperDoc(double width, double height, double spacing,
                                                                 double dot_size, double red, double green, double blue,
                                                                 double background_red, double background_green,
                                                                 double background_blue, QOX_PDFDoc* result) {
  const PDF::Paper paper{width, height, Color(background_red, background_green, background_blue)};
  const PDF::Pen pen{dot_size, Color(red, green, blue)};
  return Generate(result, [&] { return PDF::MakeDottedPaper(paper, spacing * kPointsPerInch, pen, true); });
}
