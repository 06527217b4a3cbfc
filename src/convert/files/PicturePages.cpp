/*
 * Places images on new pages, by default as large as their resolution makes them. A picture may be
 * one image or several tiles, which carry their position and the size of the whole in private
 * entries. From these comes a matrix for each image, which is then fitted to the size that the
 * caller wants. The functions that take files import them first and then append a page for each
 * list of images.
 */
#include "convert/files/PicturePages.h"

#include "base/core/Exception.h"
#include "convert/flow/InputFile.h"
#include "layout/model/LayoutElement.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ElementWriter.h"
#include "pdf/image/ImageImport.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/PrivateKeys.h"

namespace qox::PDF {
namespace {

using SDF::N;

// A missing or damaged pair gives zeros: as a position that is the corner at the top left, and as
// a whole size it means that there is none.
Point GetPair(const SDF::Obj& image, const char* key) {
  const SDF::Obj* pair = SDF::FindArray(&image, key);
  if (!pair || pair->Size() != 2 || !pair->GetAt(0)->IsNumber() || !pair->GetAt(1)->IsNumber()) return {};
  return {pair->GetAt(0)->GetNumber(), pair->GetAt(1)->GetNumber()};
}

// In dots per inch. Long pixels have a use, as those of a fax; where one is still longer, the numbers are damaged, and
// would make the page a thread.
Point GetResolution(const SDF::Obj& image) {
  constexpr double kLongest = 5, kUsual = 96;
  const SDF::Obj *const across = SDF::FindNumber(&image, "HRes"), *const down = SDF::FindNumber(&image, "VRes");
  const double x = across ? across->GetNumber() : 0, y = down ? down->GetNumber() : 0;
  // A fax with 204 by 98 keeps its numbers, since the ratio is about 2.1. With 600 by 100 it is 6,
  // so both become 96, as they do when one is missing or not above zero.
  return x > 0 && y > 0 && std::max(x, y) < kLongest * std::min(x, y) ? Point(x, y) : Point(kUsual, kUsual);
}

// An image or a tile of one, in points: on a page as large as the whole picture.
struct Placed {
  explicit Placed(const SDF::Obj& image) {
    const Point resolution = GetResolution(image);
    const auto pixels = [&](N key) {
      const SDF::Obj* count = SDF::FindNumber(&image, key);
      return count ? count->GetNumber() : 0;
    };
    const Point size(pixels(N::Width), pixels(N::Height)), from_top = GetPair(image, SDF::kTilePosition);
    Point whole = GetPair(image, SDF::kWholeSize);
    // An image that is no tile is its own whole.
    if (whole.x <= 0 || whole.y <= 0) whole = size;
    // Tiles count from the top, but pages from the bottom. In a whole of 1000 by 1000, a tile of
    // 500 by 500 that begins 500 from the top gets a scale of 0.5 and a height of 1 - (500 + 500)
    // / 1000 = 0: it lies at the bottom.
    const Matrix2D in_whole(size.x / whole.x, 0, 0, size.y / whole.y, from_top.x / whole.x,
                            1 - (from_top.y + size.y) / whole.y);
    bool swaps_sides;
    const Matrix2D upright = GetUprightMatrix(image, swaps_sides);
    // The resolution belongs to the sides as stored, so they are swapped only after the division.
    page = {whole.x * 72 / resolution.x, whole.y * 72 / resolution.y};
    if (swaps_sides) std::swap(page.x, page.y);
    // Works from right to left: the tile goes to its place in a whole of size 1, this is turned
    // upright, and then it grows to the page.
    matrix = Matrix2D(page.x, 0, 0, page.y, 0, 0) * upright * in_whole;
  }

  Point page;
  Matrix2D matrix;
};

void AppendPages(PDFDoc& doc, const std::vector<std::vector<SDF::Obj*>>& pages) {
  for (const std::vector<SDF::Obj*>& images : pages)
    if (!images.empty()) AppendPicturePage(doc, images, GetPictureSize(images), GetPictureSize(images));
}

}  // namespace

// Tiles know the size of their whole, so the first is enough. The list must not be empty.
Point GetPictureSize(const std::vector<SDF::Obj*>& images) { return Placed(*images.front()).page; }

void AppendPicturePage(PDFDoc& doc, const std::vector<SDF::Obj*>& images, Point page_size, Point picture_size,
                       FlowStructure* structure) {
  const Point own = GetPictureSize(images);
  // A picture of 300 by 150 drawn as 612 by 306 on a page of 612 by 792 is scaled by 2.04 and
  // moved up by (792 - 306) / 2 = 243.
  const Matrix2D fitted(picture_size.x / own.x, 0, 0, picture_size.y / own.y, (page_size.x - picture_size.x) / 2,
                        (page_size.y - picture_size.y) / 2);
  const Page page = doc.PageCreate({0, 0, page_size.x, page_size.y});
  ElementBuilder builder;
  ElementWriter writer;
  writer.Begin(page, ContentPlacement::replacement);
  if (structure) {
    const Layout::Tag tag{"Figure", Layout::Element::MakeSerial()};
    structure->BeginPage(page);
    // One mark goes around the tiles together, so that they are a single figure in the structure.
    writer.WriteBuffer("/Figure<</MCID " + std::to_string(structure->AddMark({&tag, 1})) + ">>BDC\r");
  }
  for (SDF::Obj* image : images) {
    builder.Reset();
    writer.WritePlacedElement(builder.CreateImage(*image, fitted * Placed(*image).matrix));
  }
  if (structure) writer.WriteBuffer("EMC\r");
  writer.End();
  doc.PagePushBack(page);
  if (structure) structure->EndPage();
}

void AppendPicturePages(PDFDoc& doc, const UString& path) {
  std::vector<std::vector<SDF::Obj*>> pages = ImportTIFFPages(doc.GetDocument(), OpenInputFile(path));
  // No pages means another format. The first stream was handed over, so the file is opened again.
  if (pages.empty()) pages.push_back({ImportImage(doc.GetDocument(), OpenInputFile(path))});
  AppendPages(doc, pages);
}

void AppendTIFFPages(PDFDoc& doc, std::unique_ptr<Filters::Filter> file) {
  const std::vector<std::vector<SDF::Obj*>> pages = ImportTIFFPages(doc.GetDocument(), std::move(file));
  QOX_REQUIRE(!pages.empty(), "Unable to convert non-TIFF image to PDF using the FromTiff API");
  AppendPages(doc, pages);
}

}  // namespace qox::PDF
