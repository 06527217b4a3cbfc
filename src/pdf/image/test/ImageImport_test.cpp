#include "pdf/image/ImageImport.h"

#include <gtest/gtest.h>

#include "graphics/image/Image.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/FilterRW.h"
#include "pdf/image/Image.h"

namespace qox::PDF {
namespace {

using Bytes = std::vector<uint8_t>;

// A picture that was decoded already
class Raster final : public Img::Image {
public:
  Raster(int bits, int components, ColorSpace space, Bytes rows) : m_rows(std::move(rows)) {
    m_width = 2;
    m_height = 1;
    m_bps = bits;
    m_num_comps = components;
    m_color_space = space;
  }
  Type GetType() const override { return e_png; }
  std::unique_ptr<Filters::Filter> GetDecodedData() const override {
    return Filters::ExtSharedBufInputFilter::CreateFromCopy(m_rows.data(), m_rows.size());
  }

private:
  Bytes m_rows;
};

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
  Case cases[] = {
      {"opacity", {8, 2, Img::Image::e_gray, {1, 9, 2, 255}}, {}, {}, {1, 2}, {9, 255}},
      {"opacity of 16 bits", {16, 2, Img::Image::e_gray, {1, 2, 9, 3, 4, 5, 6, 7}}, {}, {}, {1, 2, 4, 5}, {9, 6}},
      {"nothing", {8, 2, Img::Image::e_gray, {1, 255, 2, 255}}, {}, {}, {1, 2}, {}},
      {"a colour", {8, 3, Img::Image::e_rgb, {1, 2, 3, 1, 2, 4}}, {}, {1, 2, 3}, {1, 2, 3, 1, 2, 4}, {0x40}},
      {"an entry", {1, 1, Img::Image::e_indexed, {0x40}}, {1, 2, 3, 4, 5, 6, 7, 8}, {}, {0x40}, {4, 8}},
  };
  SDF::SDFDoc doc;
  for (Case& c : cases) {
    c.picture.m_has_alpha = true;
    c.picture.m_palette = c.palette;
    c.picture.m_color_key = c.key;
    SDF::Obj* const image = ImportImage(doc, c.picture);
    EXPECT_EQ(Read(*image), c.samples) << c.what;
    const SDF::Obj* const mask = Image(image).GetSoftMask();
    EXPECT_EQ(mask ? Read(*mask) : Bytes(), c.mask) << c.what;
  }
}

}  // namespace
}  // namespace qox::PDF
