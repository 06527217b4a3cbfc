/*
 * Checks the N-channel colour space that is built from a list of inks, and the helpers that turn
 * drawn pixels into masks and packed rows. The first test builds the space in a document that
 * already defines one of the inks, then reads the resulting array and evaluates its tint function.
 * The second runs small pixel buffers through the helpers, which work in place.
 */
#include "pdf/colour/NChannel.h"

#include <gtest/gtest.h>

#include "graphics/cms/ColorManagement.h"
#include "pdf/colour/MaskPixels.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF {
namespace {

struct NChannelTest : testing::Test, TextObjects {
  // The engine is set outside the fixture, so it must be put back for the tests that follow.
  void TearDown() override { Lumosa::SetColorManagement(CMS::e_no_engine); }
};

TEST_F(NChannelTest, DescribesItsInks) {
  Lumosa::SetColorManagement(CMS::e_lcms);
  doc->GetObj(0)->GetDirect()->Put("Root", doc->CreateIndirectDict());
  const std::string known = "<</FunctionType 2 /Domain [0 1] /N 1 /C0 [0 0 0 0] /C1 [0 .5 1 0]>>";
  Color::CreateNChannelColorSpace(*doc, {{"Earlier", {}}});
  Make("<</Space [/Separation /Known /DeviceCMYK " + known + "]>>");

  const std::array<double, 3> black = {0, 0, 0};
  const ColorSpace space =
      Color::CreateNChannelColorSpace(*doc, {{"Cyan", {}}, {"", {}}, {"Known", black}, {"New", black}});
  const SDF::Obj& array = *space.GetSDFObj();
  // The ink without a name is called after its zero-based place in the list.
  EXPECT_STREQ(array.GetAt(1)->GetAt(1)->GetName(), "Color1");
  const SDF::Obj& colorants = *array.GetAt(4)->FindObj("Colorants");
  EXPECT_EQ(colorants.Size(), 3u);
  const auto darkness = [&](const char* name) {
    ColorPt tint(1), gray;
    ColorSpace{colorants.FindObj(name)}.Convert2Gray(tint, gray);
    return 1 - gray[0];
  };
  // Gray weighs the magenta of .5 by .587 and the yellow of 1 by .114, which makes .4075; the
  // black passed in for this ink would be darker.
  EXPECT_NEAR(darkness("Known"), .587 * .5 + .114, 1e-9);  // as the document has it
  EXPECT_GT(darkness("New"), .9);

  // The program adds up cyan, magenta for the second ink, and the two black ones.
  const double tints[] = {.5, .25, 0, 0}, full[] = {0, 0, 1, 1};
  double cmyk[4];
  const Function function{array.GetAt(3)};
  function.Eval(tints, cmyk);
  EXPECT_EQ(std::vector(cmyk, cmyk + 4), (std::vector{.5, .25, 0., 0.}));
  function.Eval(full, cmyk);
  EXPECT_EQ(cmyk[3], 1);
}

TEST_F(NChannelTest, MaskPixelsBecomeOpacity) {
  const std::vector<uint8_t> drawn = {0,   0,   2,   255, 255, 255, 255, 0,
                                      255, 255, 255, 9,   7,   7,   7,   7};  // 3 pixels and padding
  std::vector<uint8_t> pixels = drawn;
  LuminanceMaskToGrayAlpha(pixels, 3, 1, 16, {});
  // Two bytes a pixel, gray and opacity. White with alpha 0 ends at opacity 0, while white with
  // alpha 9 ends at 255, so alpha does not scale it.
  EXPECT_EQ(pixels, (std::vector<uint8_t>{0, 0, 0, 0, 0, 255}));
  pixels = drawn;
  LuminanceMaskToBGRA(pixels, 1, 1, 16, Function{Make("<</FunctionType 2 /Domain [0 1] /N 1 /C0 [1] /C1 [0]>>")});
  EXPECT_EQ(pixels, (std::vector<uint8_t>{0, 0, 0, 255}));
  uint8_t rows[] = {1, 2, 3, 4, 5, 6, 7, 8};
  PackBGRAToRGBRows(rows, 1, 2);
  // A row of one pixel has three bytes and is padded to four, so byte 4 is the red of the second
  // pixel, whose BGRA bytes are 5, 6, 7, 8.
  EXPECT_EQ(rows[4], 7);
}

}  // namespace
}  // namespace qox::PDF
