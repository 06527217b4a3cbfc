/*
 * Turns a picture into 256 colours by drawing it: it fills the only page of a temporary document,
 * and the top row of that page's bitmap is the result.
 */
#include "render/draw/GradientMap.h"

#include <cstring>

#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ElementWriter.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/image/Image.h"
#include "pdf/image/ImageImport.h"
#include "render/draw/PDFDraw.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {

std::vector<uint32_t> ReadGradientMap(std::unique_ptr<Filters::Filter> picture) {
  PDFDoc doc;
  SDF::Obj* const image = ImportImage(doc.GetDocument(), std::move(picture));
  const double width = Image(image).GetImageWidth(), height = Image(image).GetImageHeight();
  const Page page = doc.PageCreate({0, 0, width, height});
  ElementBuilder builder;
  ElementWriter writer;
  writer.Begin(page);
  writer.WritePlacedElement(builder.CreateImage(*image, 0, 0, width, height));
  writer.End();
  doc.PagePushBack(page);

  PDFDraw draw;
  // Without the aspect ratio the page is stretched to exactly 256 by 3 pixels, whatever its shape.
  draw.SetImageSize(256, 3, false);
  const PDFDraw::Bitmap bitmap = draw.GetBitmap(page, PDFDraw::e_bgra, false, true);
  std::vector<uint32_t> colors(256);
  // Copies the first 1024 bytes, which is one row; the pixels belong to the drawer, which ends
  // with this function.
  std::memcpy(colors.data(), bitmap.data, colors.size() * sizeof colors[0]);
  return colors;
}

}  // namespace qox::PDF
