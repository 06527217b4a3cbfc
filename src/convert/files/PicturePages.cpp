#include "convert/files/PicturePages.h"

#include "base/core/Exception.h"
#include "convert/flow/InputFile.h"
#include "layout/model/LayoutElement.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ElementWriter.h"
#include "pdf/image/ImageImport.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/PrivateKeys.h"

namespace qox::PDF {
namespace {

using Common::Matrix2D;
using SDF::N;

constexpr double kUsualResolution = 96;  // of pictures that don't tell theirs

Point GetPair(const SDF::Obj& image, const char* key) {
  const SDF::Obj* pair = SDF::FindArray(&image, key);
  if (!pair || pair->Size() != 2 || !pair->GetAt(0)->IsNumber() || !pair->GetAt(1)->IsNumber()) return {};
  return {pair->GetAt(0)->GetNumber(), pair->GetAt(1)->GetNumber()};
}

// An image or a tile of one, in points.
struct Placed {
  explicit Placed(const SDF::Obj& image) {
    const auto scale = [&](const char* key) {
      const SDF::Obj* resolution = SDF::FindNumber(&image, key);
      return 72 / (resolution && resolution->GetNumber() > 0 ? resolution->GetNumber() : kUsualResolution);
    };
    const auto pixels = [&](N key) {
      const SDF::Obj* count = SDF::FindNumber(&image, key);
      return count ? count->GetNumber() : 0;
    };
    const double x_scale = scale("HRes"), y_scale = scale("VRes");
    width = pixels(N::Width) * x_scale;
    height = pixels(N::Height) * y_scale;
    const Point whole = GetPair(image, SDF::kWholeSize), place = GetPair(image, SDF::kTilePosition);
    page = {whole.x * x_scale, whole.y * y_scale};
    from_top = {place.x * x_scale, place.y * y_scale};
    bool swaps_sides;
    orientation = GetUprightMatrix(image, swaps_sides);
    if (swaps_sides) std::swap(width, height);
    if (page.x <= 0 || page.y <= 0) page = {width, height};
  }

  Matrix2D GetMatrix() const {
    const Matrix2D& m = orientation;
    return {m.m_a * width,
            m.m_b * height,
            m.m_c * width,
            m.m_d * height,
            m.m_h * width + from_top.x,
            m.m_v * height + page.y - height - from_top.y};
  }

  double width, height;
  Point page, from_top;
  Matrix2D orientation;
};

void AppendPages(PDFDoc& doc, const std::vector<std::vector<SDF::Obj*>>& pages) {
  for (const std::vector<SDF::Obj*>& images : pages)
    if (!images.empty()) AppendPicturePage(doc, images, GetPictureSize(images), GetPictureSize(images));
}

}  // namespace

Point GetPictureSize(const std::vector<SDF::Obj*>& images) { return Placed(*images.front()).page; }

void AppendPicturePage(PDFDoc& doc, const std::vector<SDF::Obj*>& images, Point page_size, Point picture_size,
                       FlowStructure* structure) {
  const Point own = GetPictureSize(images);
  const Matrix2D fitted(picture_size.x / own.x, 0, 0, picture_size.y / own.y, (page_size.x - picture_size.x) / 2,
                        (page_size.y - picture_size.y) / 2);
  const Page page = doc.PageCreate({0, 0, page_size.x, page_size.y});
  ElementBuilder builder;
  ElementWriter writer;
  writer.Begin(page, ContentPlacement::replacement);
  if (structure) {
    const Layout::Tag tag{"Figure", Layout::Element::MakeSerial()};
    structure->BeginPage(page);
    writer.WriteBuffer("/Figure<</MCID " + std::to_string(structure->AddMark({&tag, 1})) + ">>BDC\r");
  }
  for (SDF::Obj* image : images) {
    builder.Reset();
    writer.WritePlacedElement(builder.CreateImage(*image, fitted * Placed(*image).GetMatrix()));
  }
  if (structure) writer.WriteBuffer("EMC\r");
  writer.End();
  doc.PagePushBack(page);
  if (structure) structure->EndPage();
}

void AppendPicturePages(PDFDoc& doc, const UString& path) {
  std::vector<std::vector<SDF::Obj*>> pages = ImportTIFFPages(doc.GetSDFDoc(), OpenInputFile(path));
  if (pages.empty()) pages.push_back({ImportImage(doc.GetSDFDoc(), OpenInputFile(path))});
  AppendPages(doc, pages);
}

void AppendTIFFPages(PDFDoc& doc, std::unique_ptr<Filters::Filter> file) {
  const std::vector<std::vector<SDF::Obj*>> pages = ImportTIFFPages(doc.GetSDFDoc(), std::move(file));
  QOX_REQUIRE(!pages.empty(), "Unable to convert non-TIFF image to PDF using the FromTiff API");
  AppendPages(doc, pages);
}

}  // namespace qox::PDF
