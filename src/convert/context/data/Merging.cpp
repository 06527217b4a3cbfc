/*
 * Changes a document by what one other file holds, and picks the way by that file's ending.
 * Comments and redaction areas come in as XFDF, pictures as stamps on all pages. A watermark takes
 * a longer way: Darkness draws the picture on a page of its own and reads back gray samples, which
 * AddWatermark then stamps as an image in a single ink. The changes stay in memory, and saving is
 * left to the caller.
 */
#include "convert/context/data/Merging.h"

#include <algorithm>
#include <filesystem>

#include "annots/marks/Redaction.h"
#include "base/core/Ascii.h"
#include "base/core/Exception.h"
#include "convert/flow/InputFile.h"
#include "forms/fdf/merge/FDFMerge.h"
#include "forms/fdf/merge/FDFUpdate.h"
#include "forms/fdf/xfdf/XFDF.h"
#include "forms/pages/Flatten.h"
#include "io/streams/ExtBufInputFilter.h"
#include "pdf/colour/NChannel.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ElementWriter.h"
#include "pdf/doc/PageSet.h"
#include "pdf/image/ImageCreation.h"
#include "pdf/image/ImageImport.h"
#include "render/draw/PDFDraw.h"
#include "sdf/doc/Document.h"
#include "tools/redact/Redactor.h"
#include "tools/stamp/Stamper.h"

namespace qox::PDF {

namespace {

PageSet GetAllPages(const PDFDoc& doc) {
  PageSet pages;
  // Without this check, a document with no pages would ask for the range from 1 to 0.
  if (const uint32_t count = doc.GetPageCount()) pages.AddRange(1, count);
  return pages;
}

FDF::FDFDoc ReadComments(const UString& path) { return FDF::ReadXFDF(FDF::OpenXFDF(*OpenInputFile(path))); }

void AddComments(PDFDoc& doc, const UString& path) {
  UpdateFromFDF(doc, ReadComments(path));
  // Only comments that lack an appearance get one; those that brought their own keep it.
  RefreshAnnotAppearances(doc, {.refresh_existing = false, .any_angle = true});
}

void AddPicture(PDFDoc& doc, const UString& path) {
  const Image picture(ImportImage(doc.GetDocument(), OpenInputFile(path)));
  Stamper(Stamper::e_relative_scale, 1, 1).StampImage(doc, picture, GetAllPages(doc));
}

// How dark a picture is on white paper: a byte a pixel, 255 for black
struct Darkness {
  // Draws the picture instead of decoding its samples, so whatever colour space or transparency it
  // has ends up as plain gray. The paper document is needed only for this and goes away at the
  // end.
  explicit Darkness(const UString& path) {
    constexpr uint32_t kMost = 16384;
    PDFDoc paper;
    SDF::Obj& image = *ImportImage(paper.GetDocument(), OpenInputFile(path));
    const Image picture(&image);
    width = static_cast<uint32_t>(picture.GetImageWidth());
    height = static_cast<uint32_t>(picture.GetImageHeight());
    // Checked before the page is drawn, as the size decides how much memory that takes: at most
    // 16384 x 16384, or 268,435,456 samples.
    QOX_REQUIRE(width > 0 && height > 0 && width <= kMost && height <= kMost, "The picture is too large");
    const Page page = paper.PageCreate({0, 0, static_cast<double>(width), static_cast<double>(height)});
    ElementBuilder builder;
    ElementWriter writer;
    writer.Begin(page);
    writer.WritePlacedElement(builder.CreateImage(image, 0, 0, width, height));
    writer.End();
    paper.PagePushBack(page);
    // The page is as many points wide as the picture has pixels, and 72 dots an inch make one
    // pixel of each point.
    PDFDraw drawing(72);
    const PDFDraw::Bitmap bitmap = drawing.GetBitmap(page, PDFDraw::e_gray, false, true);
    // From here on the bitmap's size counts, so that samples and dimensions agree even if drawing
    // has rounded.
    width = bitmap.width;
    height = bitmap.height;
    samples.resize(size_t{width} * height);
    // Rows of the bitmap start stride bytes apart, which may be more than width, while samples has
    // no gaps. White, 255, becomes 0, and black, 0, becomes 255.
    for (uint32_t y = 0; y < height; ++y)
      std::transform(bitmap.data + size_t{y} * bitmap.stride, bitmap.data + size_t{y} * bitmap.stride + width,
                     samples.data() + size_t{y} * width, [](uint8_t light) { return static_cast<char>(255 - light); });
  }

  uint32_t width, height;
  std::string samples;
};

// In an ink that no printer has, so that it can be found again
void AddWatermark(PDFDoc& doc, const UString& path) {
  const Darkness picture(path);
  // The image has one component, so each darkness byte is the amount of this ink: 0 leaves the
  // paper bare, 255 is full ink.
  const ColorSpace ink = Color::CreateNChannelColorSpace(
      doc.GetDocument(), {{"KavelloSecret", {{63.07, -19.52, -42.56}}}});  // a light blue
  Filters::ExtBufInputFilter samples(reinterpret_cast<const unsigned char*>(picture.samples.data()),
                                     picture.samples.size());
  Filters::FilterReader reader(samples);
  const Image image(CreateImage(doc.GetDocument(), reader,
                                {static_cast<int>(picture.width), static_cast<int>(picture.height), 8, ink}));
  Stamper stamper(Stamper::e_relative_scale, 1, 1);
  stamper.SetOpacity(0.1);
  stamper.StampImage(doc, image, GetAllPages(doc));
}

void RedactAreas(PDFDoc& doc, const UString& path) {
  MergeFDF(doc, ReadComments(path));  // other comments stay
  std::vector<Redactor::Redaction> areas;
  Redactor::Appearance look;
  // Goes through the annotations of all pages, so redaction marks that the document had before are
  // carried out together with the merged ones.
  for (uint32_t number = 1; number <= doc.GetPageCount(); ++number) {
    const Page page = doc.GetPage(number);
    for (uint32_t i = 0; i < page.GetNumAnnots(); ++i) {
      const Redaction area(page.GetAnnot(i));
      if (!area.Is(Annot::e_redact)) continue;
      // There is one look for all areas, and the first area alone decides its colour. Colours of
      // later ones aren't used.
      if (areas.empty() && area.GetInteriorColorCompNum())
        look.positive_overlay_color = look.redacted_content_color = area.GetInteriorColor();
      areas.push_back({static_cast<int32_t>(number), area.GetRect(), false, area.GetOverlayText()});
    }
  }
  Redactor::Redact(doc, areas, look);
}

}  // namespace

void MergeFile(PDFDoc& doc, const std::string& path) {
  // The ending is compared in small letters, so "A.PNG" counts as a picture.
  const std::string ending = ToLower(std::filesystem::path(path).extension().string());
  const UString name{StringRef(path)};
  if (ending == ".xfdf") AddComments(doc, name);
  if (ending == ".png") AddPicture(doc, name);
  if (ending == ".sewama") AddWatermark(doc, name);
  if (ending == ".redact") RedactAreas(doc, name);
}

}  // namespace qox::PDF
