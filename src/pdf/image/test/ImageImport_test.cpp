/*
 * Imports pictures into new documents and reads back the streams that were made. Transparency is
 * tried with pictures built in memory, which spares the test a file format; TIFF, JPEG and JPEG
 * 2000 files are first written by the library's own encoders. The last test goes through
 * CreateImage instead and checks the filter that a hint selects.
 */
#include "pdf/image/ImageImport.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "graphics/image/ImageFile.h"
#include "io/images/ImageCodecs.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/image/Image.h"
#include "pdf/image/ImageCreation.h"
#include "pdf/image/PixelFilters.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

using Bytes = std::vector<uint8_t>;

// A picture that was decoded already
class Raster final : public Img::ImageFile {
public:
  // The size is fixed at two pixels in one row, so `rows` must hold just that: four bytes for grey
  // with opacity at 8 bits, or a single byte for two indices of 1 bit.
  Raster(int bits, int components, ColorSpace space, Bytes rows) : m_rows(std::move(rows)) {
    m_width = 2;
    m_height = 1;
    m_bps = bits;
    m_num_comps = components;
    m_color_space = space;
  }
  Type GetType() const override { return e_png; }
  // Gives a new filter at each call, so colours and opacity can be read in separate passes.
  std::unique_ptr<Filters::Filter> GetDecodedData() const override {
    return Filters::ExtSharedBufInputFilter::CreateFromCopy(m_rows.data(), m_rows.size());
  }

private:
  Bytes m_rows;
};

// Reads up to 20 bytes, which is more than the tests here expect, so data that are too long show
// up as well.
Bytes Read(const SDF::Obj& stream) {
  const auto data = stream.GetDecodedStream();
  Bytes bytes(20);
  bytes.resize(Filters::FilterReader(*data).Read(bytes.data(), bytes.size()));
  return bytes;
}

TEST(ImageImport, WhatIsTransparentBecomesASoftMask) {
  struct Case {
    const char* what;
    Raster picture;
    Bytes palette;
    std::vector<uint16_t> key;
    Bytes samples, mask;
  };
  // Opacity is split from the colours: 1, 9, 2, 255 gives the samples 1, 2 and the mask 9, 255. At
  // 16 bits the samples keep both bytes, the mask the upper one. Full opacity needs no mask. The
  // key 1, 2, 3 hides the first pixel, which makes a mask of 1 bit, 0x40. Palette entries have
  // four bytes, the last being the opacity, so the indices 0 and 1 give 4 and 8.
  Case cases[] = {
      {"opacity", {8, 2, Img::ImageFile::e_gray, {1, 9, 2, 255}}, {}, {}, {1, 2}, {9, 255}},
      {"opacity of 16 bits", {16, 2, Img::ImageFile::e_gray, {1, 2, 9, 3, 4, 5, 6, 7}}, {}, {}, {1, 2, 4, 5}, {9, 6}},
      {"nothing", {8, 2, Img::ImageFile::e_gray, {1, 255, 2, 255}}, {}, {}, {1, 2}, {}},
      {"a colour", {8, 3, Img::ImageFile::e_rgb, {1, 2, 3, 1, 2, 4}}, {}, {1, 2, 3}, {1, 2, 3, 1, 2, 4}, {0x40}},
      {"an entry", {1, 1, Img::ImageFile::e_indexed, {0x40}}, {1, 2, 3, 4, 5, 6, 7, 8}, {}, {0x40}, {4, 8}},
  };
  SDF::Document doc;
  for (Case& c : cases) {
    c.picture.m_has_alpha = true;
    c.picture.m_palette = c.palette;
    c.picture.m_color_key = c.key;
    SDF::Obj* const image = ImportImage(doc, c.picture);
    EXPECT_EQ(Read(*image), c.samples) << c.what;
    const SDF::Obj* const mask = Image(image).GetSoftMask();
    // A missing mask is compared as empty bytes, which is what the case without transparency
    // expects.
    EXPECT_EQ(mask ? Read(*mask) : Bytes(), c.mask) << c.what;
  }
}

TEST(ImageImport, EveryPageOfATIFFFile) {
  const uint8_t pixels[] = {1, 2, 3};
  Filters::MemoryFilter file(0, false);
  Filters::FilterWriter writer(file);
  Filters::TIF::TIFFWriter tiff(writer);
  for (int page = 0; page < 2; ++page) {
    // The pages differ in their number of components, so mixing them up would show: both are
    // written from the same three bytes, but the grey page keeps only the first.
    tiff.SetPageFields(page, 2, 1, 1, page ? Filters::TIF::e_rgb : Filters::TIF::e_gray, 8, nullptr, 0);
    tiff.WriteRows(pixels, 1, 3);
    tiff.EndPage();
  }
  tiff.Close();
  SDF::Document doc;
  // The file is opened twice, for all pages and for a single one, each time with a fresh filter
  // that starts at the beginning.
  const auto open = [&] {
    return Filters::ExtSharedBufInputFilter::CreateFromCopy(file.GetBuffer(), file.GetTotalSize());
  };
  const auto pages = ImportTIFFPages(doc, open());
  // The pages are indexed next, so a wrong count has to end the test.
  ASSERT_EQ(pages.size(), 2u);
  EXPECT_EQ(Read(*pages[0].at(0)), Bytes{1});
  EXPECT_EQ(Read(*pages[1].at(0)), (Bytes{1, 2, 3}));

  SDF::Obj& hints = *doc.CreateIndirectDict();
  // Page numbers count from 0 here: 1 selects the second page, the one in RGB.
  hints.PutNumber("PageNumber", 1);
  EXPECT_EQ(Read(*ImportImage(doc, open(), &hints)), (Bytes{1, 2, 3}));
}

// Files of CMYK have no ink at 255, documents at 0.
TEST(ImageImport, PhotosInCMYKKeepTheirColours) {
  const uint8_t pixels[] = {255, 255, 255, 255};
  Filters::ExtBufInputFilter source(pixels, sizeof pixels);
  Filters::FilterReader reader(source);
  Filters::MemoryFilter file(0, false);
  Filters::JPEG::JPEGCompress(file, reader, 1, 1, 4, Filters::JPEG::e_cmyk);
  SDF::Document doc;
  const Image image(
      ImportImage(doc, Filters::ExtSharedBufInputFilter::CreateFromCopy(file.GetBuffer(), file.GetTotalSize())));
  // Reads converted pixels instead of the stream, because the stream may hold either sense of the
  // values as long as the image says how to take them. What has to come out is no ink, four zeros.
  Image2CMYK colours{ImageSamples(image)};
  EXPECT_EQ(Filters::ReadAll(colours), Bytes(4, 0));
}

// The filter is the library's own.
// JPEG 2000 files with a colour space that PDF has no name for, and files without a picture
TEST(ImageImport, JPEG2000) {
  const uint8_t samples[] = {10, 20, 30};
  Filters::ExtBufInputFilter source(samples, sizeof samples);
  Filters::FilterReader reader(source);
  const auto encoded = Filters::JPX::JPXEncode(reader, 1, 1, 3, Filters::JPX::e_rgb, 3, true);
  std::string file(reinterpret_cast<const char*>(encoded->GetBuffer()), encoded->GetTotalSize());
  // The name of the box is followed by three bytes of one field each and a colour space number of
  // four bytes, upper byte first. Its last byte is thus 4 + 3 + 3 = 10 bytes after the start of
  // the name.
  const size_t space = file.find("colr") + 10;
  // 16 stands for sRGB. Finding it proves that the right byte is about to be changed.
  ASSERT_EQ(file[space], 16);
  file[space] = 18;  // sYCC
  const auto import = [](SDF::Document& doc, const std::string& bytes) {
    return ImportImage(doc, Filters::ExtSharedBufInputFilter::CreateFromCopy(bytes.data(), bytes.size()));
  };
  SDF::Document doc;
  const SDF::Obj* const image = import(doc, file);
  // The image gets no /ColorSpace entry, so the type checked next has to come from the JPEG 2000
  // data themselves.
  EXPECT_FALSE(image->FindObj("ColorSpace"));
  EXPECT_EQ(Image(const_cast<SDF::Obj*>(image)).GetImageColorSpace().GetType(), ColorSpace::e_device_rgb);
  // Only the number of bytes is checked, since the values need not stay 10, 20, 30 under another
  // colour space.
  EXPECT_EQ(Read(*image).size(), 3);
  // FF 93 is the marker that begins the data of a tile. Cutting there leaves the headers whole but
  // no picture, which must raise an error instead of giving an empty image.
  EXPECT_THROW(import(doc, file.substr(0, file.find("\xFF\x93"))), Common::Exception);
}

TEST(ImageImport, PNGDataInADocument) {
  const uint8_t pixels[] = {1, 2, 3, 4, 5, 6};
  Filters::ExtBufInputFilter source(pixels, sizeof pixels);
  Filters::FilterReader reader(source);
  SDF::Document doc;
  SDF::Obj& hints = *doc.CreateIndirectArray();
  hints.PushBackName("TMPPNG");
  const SDF::Obj* const image = CreateImage(doc, reader, {2, 1, 8, ColorSpace::CreateDeviceRGB()}, &hints);
  // PNGCompress is not a filter of the PDF standard, so reading the pixels back also checks that
  // the library can decode what it stored.
  EXPECT_TRUE(image->FindObj("Filter")->IsName("PNGCompress"));
  EXPECT_EQ(Read(*image), Bytes(std::begin(pixels), std::end(pixels)));
}

}  // namespace
}  // namespace qox::PDF
