// What is kept from page to page must never show where it no longer holds.
#include "render/draw/PDFDraw.h"

#include <gtest/gtest.h>

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {
namespace {

struct Sheet {
  explicit Sheet(const std::string& content) : page(doc.PageCreate(Rect(0, 0, 40, 40))) {
    SDF::SDFDoc& objects = doc.GetSDFDoc();
    page.GetSDFObj()->Put("Contents", objects.CreateIndirectStream(content.data(), content.size(), nullptr));
    doc.PagePushBack(page);
  }
  std::string Look(PDFDraw& draw) const {
    const PDFDraw::Bitmap bitmap = draw.GetBitmap(page, PDFDraw::e_rgb, false, true);
    return {reinterpret_cast<const char*>(bitmap.data), size_t{bitmap.stride} * bitmap.height};
  }

  PDFDoc doc;
  Page page;
};

TEST(PDFDraw, GammaHoldsForAllDocuments) {
  PDFDraw draw(72);
  draw.GetRasterizer().GetOptions().gamma = 3;
  const Sheet first("3 3 m 37 5 l 9 37 l f"), second("3 3 m 37 5 l 9 37 l f");
  EXPECT_TRUE(first.Look(draw) == second.Look(draw));
}

}  // namespace
}  // namespace qox::PDF
