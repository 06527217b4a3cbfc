/*
 * Writes small documents as TIFF with various options and reads the files back to compare size,
 * components and bits. The lists of pages are tested apart from this, directly on FindChosenPages,
 * as sets of numbers for a document of ten pages.
 */
#include "convert/output/TiffDocument.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "convert/output/ChosenPages.h"
#include "convert/pages/test/PageSource.h"
#include "graphics/image/ImageFile.h"
#include "io/streams/MemoryFilter.h"
#include "io/streams/test/TempFolder.h"

namespace qox::PDF {
namespace {

// Pages count from 0 here and by their place in the file, not in the document.
std::unique_ptr<Img::ImageFile> Read(const UString& path, int page) {
  return Img::ImageFile::Create(std::make_unique<Filters::StdFile>(path, Filters::StdFile::e_read_mode), nullptr,
                                {page});
}

TEST(TiffDocument, HasTheColorsAndSizeThatAreAskedFor) {
  PageSource source("1 0 0 rg 0 0 300 300 re f");  // of 300 points
  source.pdf.PagePushBack(source.pdf.PageCreate(Rect(0, 0, 144, 72)));
  source.pdf.PagePushBack(source.pdf.PageCreate(Rect(0, 0, 100, 1)));
  const struct {
    const char* options;
    int page;
    uint32_t width, height;
    // Sizes follow from points * DPI / 72: with the default of 92, 300 points give 383.3, cut to
    // 383. PAGES (2) leaves one page, so it is read at 0. VRES 33 with a turn of 270 makes 144 by
    // 72 points upright, and the width is 33 * 72 / 144 = 16.5, rounded up to 17.
    int components, bits;
  } kCases[] = {
      {"<<>>", 0, 383, 383, 3, 8},
      {"<</DPI 72 /CMYK true>>", 1, 144, 72, 4, 8},
      {"<</DPI 72 /GRAY true /CMYK true /PAGES (2)>>", 0, 144, 72, 1, 8},
      {"<</DPI 72 /MONO true /DITHER true>>", 0, 300, 300, 1, 1},
      {"<</DPI 72 /PALETTIZED true /ROTATE (90)>>", 1, 72, 144, 1, 8},
      {"<</HRES 100>>", 1, 100, 50, 3, 8},
      {"<</DPI 36>>", 2, 50, 1, 3, 8},
      {"<</VRES 33 /ROTATE (270)>>", 1, 17, 33, 3, 8},
      {"<</DPI 72 /CLIP_X1 10 /CLIP_Y1 10 /CLIP_X2 60 /CLIP_Y2 30>>", 1, 50, 20, 3, 8},
  };
  const Filters::TempFolder folder;
  const UString path = folder.Path("a.tif");
  for (const auto& c : kCases) {
    WriteTiff(source.pdf, path, ReadTiffOptions(source.Make(c.options)));
    const auto file = Read(path, c.page);
    EXPECT_EQ(file->m_width, c.width) << c.options;
    EXPECT_EQ(file->m_height, c.height) << c.options;
    EXPECT_EQ(file->m_num_comps, c.components) << c.options;
    EXPECT_EQ(file->m_bps, c.bits) << c.options;
  }
  EXPECT_EQ(source.pdf.GetPage(2).GetCropBox().x2, 144);  // the clip isn't left behind
  // A clip that has been started must be complete; here x2 and y2 are missing.
  EXPECT_THROW(ReadTiffOptions(source.Make("<</CLIP_X1 1 /CLIP_Y1 1>>")), Common::Exception);
  // The file exists, so it is the ending .tif that is refused.
  EXPECT_THROW(OpenForTiff(path), Common::Exception);
}

TEST(TiffDocument, HasThePagesThatAreAskedFor) {
  using Pages = std::set<uint32_t>;
  // Ranges may run backwards, lack an end or carry a filter, and numbers past the last page are
  // dropped. "EVEN" in capitals chooses nothing, while a blank before a number does no harm.
  const std::pair<const char*, Pages> kCases[] = {
      {"1-3,5,even", {1, 2, 3, 4, 5, 6, 8, 10}},
      {"8-3", {3, 4, 5, 6, 7, 8}},
      {"-2,9-", {1, 2, 9, 10}},
      {"2-9odd,12-20", {3, 5, 7, 9}},
      {"-", {1, 2, 3, 4, 5, 6, 7, 8, 9, 10}},
      {",EVEN, 7,11", {7}},
  };
  for (const auto& [list, pages] : kCases) EXPECT_EQ(FindChosenPages(list, 10), pages) << list;
  // Unlike numbers that are too high, page 0 is an error.
  EXPECT_THROW(FindChosenPages("0-3", 10), Common::Exception);
}

}  // namespace
}  // namespace qox::PDF
