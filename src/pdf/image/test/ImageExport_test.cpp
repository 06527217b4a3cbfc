/*
 * Exports tiny images as PNG and TIFF into memory, opens the files again with the library's own
 * reader and compares the decoded samples. The images are one row high and made in the document of
 * the fixture, so the expected bytes can be worked out by hand. The JPEG test needs no image: it
 * edits a list of segments and compares whole files.
 */
#include "pdf/image/ImageExport.h"

#include <gtest/gtest.h>

#include "graphics/image/ImageFile.h"
#include "io/images/ImageCodecs.h"
#include "pdf/image/ImageCreation.h"
#include "pdf/image/JPEGSegments.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

using Bytes = std::vector<uint8_t>;
using Picture = Img::ImageFile;

class ImageExport : public testing::Test {
protected:
  // `samples` is that one row, packed with the most significant bit first when `bits` is below 8.
  Image Make(int width, const ColorSpace& space, const Bytes& samples, int bits = 8) {
    Filters::ExtBufInputFilter source(samples.data(), samples.size());
    Filters::FilterReader reader(source);
    SDF::Obj& raw = *m_doc.CreateIndirectArray();
    raw.PushBackName("RAW");
    return Image(CreateImage(m_doc, reader, {width, 1, bits, space}, &raw));
  }

  SDF::Document m_doc;
};

// Reads 100 bytes at most, far more than a case expects. Cutting the buffer to what came makes a
// wrong length fail too.
Bytes Read(std::unique_ptr<Filters::Filter> data) {
  Bytes bytes(100);
  bytes.resize(Filters::FilterReader(*data).Read(bytes.data(), bytes.size()));
  return bytes;
}

TEST_F(ImageExport, EmbeddedPNG) {
  const Image gray = Make(2, ColorSpace::CreateDeviceGray(), {7, 200});
  // A name in place of a mask stream must count as no mask: the first case expects a plain grey
  // palette.
  gray.GetSDFObj()->PutName("SMask", "None");
  const Image rgb = Make(2, ColorSpace::CreateDeviceRGB(), {255, 255, 255, 255, 0, 0});
  const Image cmyk = Make(2, ColorSpace::CreateDeviceCMYK(), {0, 0, 0, 0, 0, 0, 0, 0});
  // 0x40 is the bits 0 and 1: the first pixel is painted, the second is not. The palette expected
  // below thus has the stencil's colour as an opaque entry 0 and a transparent entry 1.
  const Image stencil = Make(2, ColorSpace::CreateDeviceGray(), {0x40}, 1);
  stencil.GetSDFObj()->PutBool("ImageMask", true);
  const Image masked = Make(1, ColorSpace::CreateDeviceRGB(), {1, 2, 3});
  // The mask is twice as wide as the image, so the file gets two pixels: the one colour repeated,
  // with the opacities 9 and 99.
  masked.GetSDFObj()->Put("SMask", Make(2, ColorSpace::CreateDeviceGray(), {9, 99}).GetSDFObj());
  const uint8_t color[] = {1, 2, 3};
  const struct {
    const char* what;
    const Image& image;
    PNGOptions options;
    Picture::ColorSpace space;
    Bytes samples;
    // In "how light", white gives the opacity 255 and red 77, its share of the brightness. In "one
    // colour", both pixels are without ink and fit as index 0 into a single byte, with white as
    // the first entry.
    Bytes palette;  // its first entries
  } kCases[] = {
      {"grey", gray, {}, Picture::e_indexed, {7, 200}, {0, 0, 0, 1, 1, 1}},
      {"opacities", gray, {.as_mask = true}, Picture::e_rgb, {0, 0, 0, 7, 0, 0, 0, 200}, {}},
      {"how light", rgb, {.luminosity_alpha = true}, Picture::e_rgb, {0, 0, 0, 255, 0, 0, 0, 77}, {}},
      {"one colour", cmyk, {}, Picture::e_indexed, {0}, {255, 255, 255, 0, 0, 0}},
      {"a stencil", stencil, {.stencil_color = color}, Picture::e_indexed, {0x40}, {1, 2, 3, 255, 255, 255, 255, 0}},
      {"a larger mask", masked, {}, Picture::e_rgb, {1, 2, 3, 9, 1, 2, 3, 99}, {}},
  };
  for (const auto& c : kCases) {
    Filters::MemoryFilter file(0, false);
    Filters::FilterWriter writer(file);
    WritePNG(c.image, writer, c.options, true);
    const auto png =
        Picture::Create(Filters::ExtSharedBufInputFilter::CreateFromCopy(file.GetBuffer(), file.GetTotalSize()));
    EXPECT_EQ(png->m_color_space, c.space) << c.what;
    EXPECT_EQ(Read(png->GetDecodedData()), c.samples) << c.what;
    // Has to stop the test, as std::equal would read beyond a palette that is too short.
    ASSERT_GE(png->m_palette.size(), c.palette.size()) << c.what;
    EXPECT_TRUE(std::equal(c.palette.begin(), c.palette.end(), png->m_palette.begin())) << c.what;
  }
}

TEST_F(ImageExport, TIFF) {
  // Two samples, 0x0102 and 0x0304, which must keep both bytes.
  const Image deep = Make(2, ColorSpace::CreateDeviceGray(), {1, 2, 3, 4}, 16);
  const Image masked = Make(1, ColorSpace::CreateDeviceRGB(), {255, 0, 255});
  // The opacity follows the colours as a fourth sample. They must not be multiplied by it, which
  // would make 51 of 255.
  Image(masked).SetSoftMask(Make(1, ColorSpace::CreateDeviceGray(), {51}));
  const struct {
    const Image& image;
    Bytes samples;
  } kCases[] = {{deep, {1, 2, 3, 4}}, {masked, {255, 0, 255, 51}}};
  for (const auto& c : kCases) {
    Filters::MemoryFilter file(0, false);
    Filters::FilterWriter writer(file);
    ExportImageAsTiff(c.image, writer);
    const auto tiff =
        Picture::Create(Filters::ExtSharedBufInputFilter::CreateFromCopy(file.GetBuffer(), file.GetTotalSize()));
    EXPECT_EQ(Read(tiff->GetDecodedData()), c.samples);
  }
}

TEST(JPEGSegments, ResolutionIsNotedWhereThereIsRoom) {
  // The length 16 counts itself but not the marker, so the segment has 18 bytes. Byte 11 is the
  // unit, and the densities are the pairs at 12 and 14, upper byte first.
  const Bytes jfif = {0xFF, 0xE0, 0, 16, 'J', 'F', 'I', 'F', 0, 1, 1, 0, 0, 1, 0, 1, 0, 0};
  // Ends after byte 9, before the unit, so there is no place for a resolution and the file must
  // stay as it is.
  const Bytes too_short = {0xFF, 0xE0, 0, 8, 'J', 'F', 'I', 'F', 0, 1};
  const Bytes exif = {0xFF, 0xE1, 0, 4, 1, 2}, scan = {0xFF, 0xDA, 0, 2, 3, 4};
  const auto join = [](std::initializer_list<Bytes> parts) {
    Bytes file = {0xFF, 0xD8};
    for (const Bytes& part : parts) file.insert(file.end(), part.begin(), part.end());
    return file;
  };
  Bytes noted = jfif;
  // Unit 1 means dots per inch, and 72.6 is rounded to 73. The expected file also lacks the Exif
  // segment, while the scan and the bytes after it are unchanged.
  noted[11] = 1;
  noted[13] = noted[15] = 73;
  Bytes file = join({jfif, exif, scan});
  SetJPEGResolution(file, 72.6);
  EXPECT_EQ(file, join({noted, scan}));
  file = join({too_short, scan});
  SetJPEGResolution(file, 72.6);
  EXPECT_EQ(file, join({too_short, scan}));
}

}  // namespace
}  // namespace qox::PDF
