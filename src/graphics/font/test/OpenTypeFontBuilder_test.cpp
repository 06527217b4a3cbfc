/*
 * Checks that fonts built glyph by glyph are read back by FreeType with the same advances and
 * outlines, and that ReduceOutline keeps a shape within a limit of points. The first test reads a
 * source font, feeds its glyphs to the builder and compares the copy code by code. The reducer is
 * tested on circles and polygons made in memory.
 */
#include "graphics/font/OpenTypeFontBuilder.h"

#include <gtest/gtest.h>

#include <cmath>
#include <fstream>

#include "graphics/font/FreeTypeFace.h"
#include "graphics/font/OutlineReducer.h"

namespace qox::PDF::Fnt {
namespace {

std::shared_ptr<const FT::FontData> Data(std::string bytes) {
  return std::make_shared<FT::FontData>(std::vector<unsigned char>(bytes.begin(), bytes.end()));
}

// Copies fonts glyph by glyph. FreeType finds the same glyphs in the copy.
TEST(OpenTypeFontBuilder, KeepsGlyphsAndCodes) {
  const auto engine = FT::FreeTypeEngine::Create();
  // One builder serves both fonts, so Create has to leave it empty for the next one.
  OpenTypeFontBuilder builder;
  for (const char* name : {"NimbusSans-Regular.otf", "NimbusMonoPS-Regular.otf"}) {
    std::ifstream file(std::string("/usr/share/fonts/opentype/urw-base35/") + name, std::ios::binary);
    // FreeType counts sizes in 64ths of a point; 1000 points at 72 dpi make 1000 pixels to the em.
    const FT::FreeTypeFace source(engine, Data({std::istreambuf_iterator<char>(file), {}}), {1000 * 64, 72});
    GlyphOutline outline, copied;
    builder.AddGlyph(0, 500, {});
    const std::vector<uint32_t> codes = source.GetCoverage().ToCodePoints();
    for (uint32_t code : codes) {
      const uint32_t glyph = source.GetGlyphIndex(code);
      if (glyph == 0) continue;
      source.GetGlyphPath(glyph, true, outline);
      builder.AddGlyph(code, *source.GetGlyphAdvance(glyph), outline);
    }
    // A character map with 16-bit codes can't hold this one.
    constexpr uint32_t kBeyond16Bits = 0xF0041;
    builder.AddGlyph(kBeyond16Bits, 500, {});
    const std::string font = builder.Create("Generic0-Regular", "Generic0");
    const FT::FreeTypeFace copy(engine, Data(font), {1000 * 64, 72});
    EXPECT_EQ(copy.GetFamilyName(), "Generic0");
    EXPECT_EQ(copy.GetPostScriptName(), "Generic0-Regular");
    EXPECT_NE(copy.GetGlyphIndex(kBeyond16Bits), 0u);
    size_t compared = 0;
    for (uint32_t code : codes) {
      // Glyph numbers may differ between the two fonts, so both are looked up by code.
      const uint32_t glyph = source.GetGlyphIndex(code), copied_glyph = copy.GetGlyphIndex(code);
      if (glyph == 0) continue;
      ASSERT_NE(copied_glyph, 0u) << code;
      EXPECT_EQ(copy.GetGlyphAdvance(copied_glyph), source.GetGlyphAdvance(glyph)) << code;
      source.GetGlyphPath(glyph, true, outline);
      copy.GetGlyphPath(copied_glyph, true, copied);
      EXPECT_EQ(copied.points, outline.points) << code;
      ++compared;
    }
    // Without this the test would pass when no glyph had been compared.
    EXPECT_GT(compared, 500u);
    uint32_t sum = 0;
    // Adds the file up as big-endian 32-bit words, with wrap-around: byte 0 is shifted by 24, byte
    // 3 by 0. The OpenType checksum adjustment makes the sum of a whole font this constant.
    for (size_t i = 0; i < font.size(); ++i) sum += uint32_t{static_cast<unsigned char>(font[i])} << (24 - 8 * (i % 4));
    EXPECT_EQ(sum, 0xB1B0AFBA);
  }
  builder.AddGlyph(0, 500, {});
  // With nothing but the glyph of code 0 there is no font to build.
  EXPECT_EQ(builder.Create("Empty", "Empty"), "");
}

TEST(OutlineReducer, KeepsTheShape) {
  GlyphOutline outline;  // a circle of 5000 lines, and dots
  // Appends one closed polygon. The closing code has no point, so codes outnumber points by one
  // for each polygon.
  const auto add = [&outline](double x, double y, double radius, int count) {
    for (int i = 0; i < count; ++i) {
      outline.codes.push_back(i == 0 ? e_moveto : e_lineto);
      outline.points.push_back(x + radius * std::cos(2 * M_PI * i / count));
      outline.points.push_back(y + radius * std::sin(2 * M_PI * i / count));
    }
    outline.codes.push_back(e_closepath);
  };
  add(500, 500, 400, 5000);
  const GlyphOutline circle = ReduceOutline(outline, 1050);
  EXPECT_LT(circle.codes.size(), 100u);
  ASSERT_EQ(circle.codes[1], e_cubicto);
  const double* p = circle.points.data();  // the middle of the first curve
  // A cubic curve is at (p0 + 3 p1 + 3 p2 + p3) / 8 halfway. Its distance from the centre must
  // still be about the radius, 400.
  EXPECT_NEAR(std::hypot((p[0] + 3 * p[2] + 3 * p[4] + p[6]) / 8 - 500, (p[1] + 3 * p[3] + 3 * p[5] + p[7]) / 8 - 500),
              400, 6);

  outline.Clear();
  add(500, 500, 400, 7);
  for (int i = 0; i < 100; ++i) add(10 * i, 0, 4, 4);
  // The polygon and ten dots have 7 + 40 = 47 points; an eleventh dot would make 51, more than 50.
  // The last 11 are the closing codes, which don't count towards the limit.
  EXPECT_EQ(ReduceOutline(outline, 50).codes.size(), 7u + 10 * 4 + 11);  // the dots go one by one
}

}  // namespace
}  // namespace qox::PDF::Fnt
