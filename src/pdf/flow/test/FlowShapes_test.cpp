/*
 * Draws through FlowToPDFStream into a fresh PDFDoc, ends the page, then reads page 1 back with
 * ElementReader and checks the graphics state of the elements found there. One test follows the
 * matrices of a gradient and a tiled picture through nested transforms, the other the orientation
 * of a JPEG. Pictures reach the stream as functions in an ImageSource, and each call builds a new
 * encoded file in memory.
 */
#include <gtest/gtest.h>

#include "io/images/ImageCodecs.h"
#include "pdf/content/ElementReader.h"
#include "pdf/flow/FlowToPDFStream.h"

namespace qox::PDF {
namespace {

using Layout::Gradient;
using Layout::Shape;

std::unique_ptr<Filters::Filter> MakePicture() {  // red, green / blue, black
  // Two rows of two dots with three bytes each. The array may die with the function, because the
  // filter returned holds the compressed file and not these samples.
  unsigned char samples[] = {255, 0, 0, 0, 255, 0, 0, 0, 255, 0, 0, 0};
  Filters::ExtBufInputFilter source(samples, sizeof(samples));
  Filters::FilterReader reader(source);
  auto file = std::make_unique<Filters::MemoryFilter>(256, false);
  Filters::FilterWriter writer(*file);
  Filters::PNG::PNGCompress(writer, reader, 2, 2, 6, Filters::PNG::e_rgb);
  // The writer must hand over what it still holds before the filter turns from output to input, or
  // the end of the PNG would be missing.
  writer.Flush();
  file->SetAsInputFilter();
  return file;
}

// Starts at the corner with the smallest x and y and runs along x first. Close draws the fourth
// side.
Shape MakeRectangle(Layout::Area area) {
  Shape shape;
  shape.MoveTo({area.x, area.y});
  shape.LineTo({area.x + area.width, area.y});
  shape.LineTo({area.x + area.width, area.y + area.height});
  shape.LineTo({area.x, area.y + area.height});
  shape.Close();
  return shape;
}

// Patterns have their places on the page, whatever content they are used in.
TEST(FlowShapes, PatternsFollowTransforms) {
  PDFDoc doc;
  RunInfo info;
  FlowToPDFStream page(doc, info);
  page.BeginPage({4000, 4000});
  page.MoveBy({400, 800});
  // From here on 40 units, a point on the untransformed page, cover two points. With the quarter
  // turn, a step to the right becomes a step down of double length.
  page.BeginTransform({2, 0, 0, 2, 0, 0});
  page.BeginTransform({0, 1, -1, 0, 0, 0});  // a quarter, clockwise

  const Layout::Area box{0, 0, 400, 200};
  Shape shape = MakeRectangle(box);
  // The top byte of a colour is its opacity. The last stop has 0 there, so the gradient fades out
  // and needs a soft mask, which the loop below looks for.
  shape.fill_gradient = std::make_shared<const Gradient>(Gradient::CreateGradientFromBox(
      0, box, Gradient::Type::linear, {{0, 0xFFFF0000}, {0.5, 0xFFFFFF00}, {1, 0x000000FF}}));
  const auto source = std::make_shared<const Layout::ImageSource>(Layout::ImageSource{"a", MakePicture});
  // Ten tiles of 40 units fill the width of 400. One tile is a point wide before the transforms
  // and two after them, hence 80 - 2 = 78 for its far corner.
  shape.picture = std::make_shared<const Layout::Picture>(
      Layout::Picture{.source = source, .area = {0, 0, 40, 80}, .tiles_across = 10, .tiles_down = -3});
  page.BeginTag({"Figure", 1, "a shape"});
  page.AddShape(std::make_shared<const Shape>(std::move(shape)));
  page.EndTag();
  page.EndTransform();
  page.EndTransform();
  page.EndPage();

  // The pen is 10 points from the left and 80 from the bottom. What is right of it comes below, twice as far away.
  const std::pair<Point, Point> places[] = {{{10, 80}, {10, 80}},
                                            {{20, 80}, {10, 60}},  // of the gradient
                                            {{0, 1}, {10, 80}},
                                            {{1, 1}, {10, 78}}};  // of the first tile
  ElementReader reader;
  reader.Begin(doc.GetPage(1));
  size_t next = 0;
  while (Element* element = reader.Next()) {
    const PatternColor& pattern = element->GetGState().GetFillPattern();
    // Passes over whatever isn't a path filled with a pattern. Two elements remain, first the
    // gradient and then the tiles, and each uses up two entries of `places`.
    if (element->GetType() != Element::e_path || !pattern.IsValid()) continue;
    ASSERT_LT(next, std::size(places));
    for (int i = 0; i < 2; ++i, ++next) {
      auto [from, to] = places[next];
      pattern.GetMatrix().Mult(&from.x, &from.y);
      EXPECT_NEAR(from.x, to.x, 1e-6);
      EXPECT_NEAR(from.y, to.y, 1e-6);
    }
    // `next` has already moved on by two, so 2 means that this element was the gradient.
    EXPECT_EQ(element->GetGState().GetSoftMask() != nullptr, next == 2);
  }
  // Without this the test would pass on a page where no pattern was found.
  EXPECT_EQ(next, std::size(places));
}

// A photo of one dot, taken by a camera that lay on its side
std::unique_ptr<Filters::Filter> MakePhoto() {
  using namespace std::string_literals;
  // The s suffix keeps the zero bytes, at which a plain literal would end. The string is in two
  // parts because the E of "Exif" is a hexadecimal digit and would be drawn into the escape before
  // it.
  const std::string side = "\xFF\xE1\0\x22"s + "Exif\0\0MM\0*\0\0\0\x8\0\1\1\x12\0\3\0\0\0\1\0\6\0\0\0\0\0\0"s;
  const unsigned char dot[] = {1, 2, 3};
  Filters::ExtBufInputFilter source(dot, sizeof(dot));
  Filters::FilterReader reader(source);
  Filters::MemoryFilter photo(256, false);
  Filters::JPEG::JPEGCompress(photo, reader, 1, 1, 3, Filters::JPEG::e_rgb);
  std::string file(reinterpret_cast<const char*>(photo.GetBuffer()), photo.GetTotalSize());
  // A JPEG begins with a marker of two bytes, which has to stay in front of the added segment.
  file.insert(2, side);
  // Made for input at its final size and filled through its buffer, so it needs no
  // SetAsInputFilter as MakePicture does.
  auto made = std::make_unique<Filters::MemoryFilter>(file.size(), true);
  std::memcpy(made->GetBuffer(), file.data(), file.size());
  return made;
}

// Office files turn photos by themselves.
TEST(FlowShapes, PhotosStandUprightUnlessTheirDocumentTurnsThem) {
  PDFDoc doc;
  RunInfo info;
  FlowToPDFStream page(doc, info);
  page.BeginPage({4000, 4000});
  for (const bool is_as_stored : {false, true}) {
    const auto source = std::make_shared<const Layout::ImageSource>(Layout::ImageSource{"a", MakePhoto, is_as_stored});
    page.AddPicture({.source = source, .area = {0, 0, 400, 400}});
  }
  page.EndPage();
  ElementReader reader;
  reader.Begin(doc.GetPage(1));
  // A quarter turn leaves nothing of the horizontal scale, so m_a is 0 for a turned image. The
  // entries come in drawing order: first the picture that is turned upright, then the one left as
  // stored.
  std::vector<bool> are_turned;
  while (const Element* element = reader.Next())
    if (element->GetType() == Element::e_image) are_turned.push_back(element->GetCTM().m_a == 0);
  EXPECT_EQ(are_turned, std::vector({true, false}));
}

}  // namespace
}  // namespace qox::PDF
