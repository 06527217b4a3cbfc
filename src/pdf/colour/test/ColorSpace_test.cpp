/*
 * Tests colour spaces made from PDF text: how their kind is told, how colours and rows of bytes
 * are converted, and which errors malformed ones raise. Most tests make a space, convert a colour
 * with the fixture's Convert and compare numbers. Colour management is a global setting: the
 * expected values of the formulas hold without an engine, and tests that need one switch it on
 * themselves.
 */
#include "pdf/colour/ColorSpace.h"

#include <gtest/gtest.h>

#include <random>

#include "base/core/BuiltinData.h"
#include "base/core/Exception.h"
#include "graphics/cms/ColorManagement.h"
#include "pdf/colour/ColorSpaceImpl.h"
#include "sdf/read/PDFAComplianceImpl.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF {
namespace {

using Numbers = std::vector<double>;
using Bytes = std::vector<uint8_t>;

struct ColorSpaceTest : testing::Test, TextObjects {
  // The engine outlives a test, so it is switched off here; otherwise the tests that expect the
  // plain formulas would depend on the order of running.
  void TearDown() override { Lumosa::SetColorManagement(CMS::e_no_engine); }

  // `to`: the components of the device colour
  static Numbers Convert(const ColorSpace& space, int to, const Numbers& color) {
    ColorPt in, out;
    in.SetColorantNum(static_cast<int>(color.size()));
    for (size_t i = 0; i < color.size(); ++i) in[static_cast<int>(i)] = color[i];
    to == 1 ? space.Convert2Gray(in, out) : to == 3 ? space.Convert2RGB(in, out) : space.Convert2CMYK(in, out);
    return Numbers(out.Components(), out.Components() + to);
  }
  // A wrong size ends this helper before the loop could index past the shorter list, but the
  // calling test goes on. A failure prints the index of the component.
  static void ExpectNear(const Numbers& actual, const Numbers& expected, double tolerance = 1e-9) {
    ASSERT_EQ(actual.size(), expected.size());
    for (size_t i = 0; i < actual.size(); ++i) EXPECT_NEAR(actual[i], expected[i], tolerance) << i;
  }
  // An empty answer means that the space could be made. Exceptions of another type are not caught
  // and fail the test.
  std::string ErrorOf(SDF::Obj* object) {
    try {
      ColorSpace space{object};
    } catch (const Common::Exception& e) {
      return e.GetMessage();
    }
    return "";
  }
  // The stream holds the built-in CMYK profile whatever the entries say, so a test can let /N
  // contradict its four components.
  SDF::Obj* MakeICC(const std::string& entries = "/N 4") {
    const auto profile = BuiltinCMYKProfile();
    SDF::Obj* array = Make("[/ICCBased]");
    array->PushBack(MakeStream(entries, std::string(profile.begin(), profile.end())));
    return array;
  }
};

// With the exponent 1 the ink is linear: a tint of .3 gives 0, .15, .3 and 0.
constexpr char kInk[] = "<</FunctionType 2 /Domain [0 1] /N 1 /C0 [0 0 0 0] /C1 [0 .5 1 0]>>";
constexpr char kWhite[] = "<</WhitePoint [.9505 1 1.089] /Range [-100 100 -90 110]>>";

// The static functions look at the object without making a space from it. That is why a DeviceN
// array that lacks its alternate and function still has a kind and two components here.
TEST_F(ColorSpaceTest, TellsItsKind) {
  const std::tuple<const char*, ColorSpace::Type, int> cases[] = {
      {"/G", ColorSpace::e_device_gray, 1},
      {"/CMYK", ColorSpace::e_device_cmyk, 4},
      {"[/I /RGB 0 <000000>]", ColorSpace::e_indexed, 1},
      {"<</A 1 /B /RGB /C /G>>", ColorSpace::e_device_rgb, 3},
      {"[/Pattern /DeviceCMYK]", ColorSpace::e_pattern, 4},
      {"/Pattern", ColorSpace::e_pattern, 0},
      {"[/DeviceN [/A /B]]", ColorSpace::e_device_n, 2},
      {"/Blue", ColorSpace::e_null, 0},
  };
  for (const auto& [text, type, components] : cases) {
    EXPECT_EQ(ColorSpace::GetType(Make(text)), type) << text;
    EXPECT_EQ(ColorSpace::GetComponentNum(type, Make(text)), components) << text;
  }
  EXPECT_EQ(ColorSpace::GetType(MakeStream("/N 3", "")), ColorSpace::e_icc);
}

// Programs put them where they like, and documents end.
TEST_F(ColorSpaceTest, KeepsTheNamesOfDeviceSpaces) {
  // The dictionary that received the name is destroyed at the end of each round. The second round
  // shows that the name can still be used after that.
  for (int i = 0; i < 2; ++i) {
    SDF::Dict image;
    image.Put(SDF::N::ColorSpace, ColorSpace::CreateDeviceRGB().GetSDFObj());
    EXPECT_EQ(ColorSpace(image.FindObj(SDF::N::ColorSpace)).GetType(), ColorSpace::e_device_rgb);
  }
}

TEST_F(ColorSpaceTest, ConvertsByFormulasWithoutAnEngine) {
  const ColorSpace cmyk = ColorSpace::CreateDeviceCMYK(), rgb = ColorSpace::CreateDeviceRGB();
  ExpectNear(Convert(cmyk, 3, {0, 0, 1, 0}), {1, .949, 0});
  ExpectNear(Convert(cmyk, 3, {1, 1, 1, 1}), {0, 0, 0});
  ExpectNear(Convert(cmyk, 1, {.5, .5, .5, .5}), {0});
  // Taken from 1, the components give .8, .6 and .4. The smallest becomes black and is subtracted
  // from the three, which leaves .4, .2 and 0.
  ExpectNear(Convert(rgb, 4, {.2, .4, .6}), {.4, .2, 0, .4});
  ExpectNear(Convert(ColorSpace::CreateDeviceGray(), 4, {.25}), {0, 0, 0, .75});
  // The expected .5 is the square root of .25, the value without a /Gamma entry being linear.
  ExpectNear(Convert(ColorSpace{Make("[/CalGray <</WhitePoint [.9505 1 1.089]>>]")}, 3, {.25}), {.5, .5, .5});
  // Red counts .299 in gray, and 2 * .299 is .598, so the input is not cut to 1 first.
  ExpectNear(Convert(ColorSpace{Make("[/CalRGB <</WhitePoint [.9505 1 1.089]>>]")}, 1, {2, 0, 0}), {.598});
  ExpectNear(Convert(ColorSpace{Make(std::string("[/Lab ") + kWhite + "]")}, 3, {100, 0, 0}), {1, 1, 1});
}

// A row gives what its colours give one by one, whatever way it takes, and also in place.
TEST_F(ColorSpaceTest, ConvertsRowsLikeColours) {
  const std::string ink = kInk, lab = std::string("[/Lab ") + kWhite + "]";
  const std::string mixed =
      "<</Colorants <</Spot [/Separation /Spot /DeviceCMYK " + ink + "]>> /MixingHints <</Solidities <</Spot .7>>>>>>";
  SDF::Obj* spaces[] = {
      Make("/DeviceGray"),
      Make("/DeviceRGB"),
      Make("/DeviceCMYK"),
      Make("[/CalGray <</WhitePoint [.9505 1 1.089] /Gamma 1.8>>]"),
      Make("[/CalRGB <</WhitePoint [.9505 1 1.089] /Gamma [1.8 2 2.2]>>]"),
      Make(lab),
      MakeICC(),
      Make("[/Separation /Spot /DeviceCMYK " + ink + "]"),
      Make("[/Separation /All /DeviceCMYK " + ink + "]"),
      Make("[/DeviceN [/Cyan /Spot] /DeviceCMYK " + ink + mixed + "]"),
  };
  // The Lab alternate has components beyond 0 to 1, so rows of this space cannot pass through
  // bytes of the alternate. The tints .2, .7 and .4 leave 20, 40 and 20 on the stack of the
  // program. Its stream is added as an object because the text of the array cannot contain one.
  SDF::Obj* paint = Make("[/DeviceN [/A /B /C]]");
  paint->PushBack(Make(lab));
  paint->PushBack(MakeStream("/FunctionType 4 /Domain [0 1 0 1 0 1] /Range [0 100 -100 100 -90 110]",
                             "{100 mul exch 100 mul 50 sub exch 3 2 roll 100 mul}"));

  // The fixed seed gives the same bytes in each run, so a failure can be repeated.
  std::mt19937 random(7);
  // Makes the space anew for the engine in force, converts one random row to gray, RGB and CMYK,
  // and compares each pixel with the conversion of its colour alone.
  const auto check = [&](SDF::Obj* object, CMS::EngineType engine) {
    const ColorSpace space{object};
    const int components = space.GetComponentNum();
    Numbers low, range;
    space.InitComponentRanges(low, range);
    // More than two chunks of TintTransform::ConvertRow: 256, 256 and 188 pixels. This covers the
    // steps from one chunk to the next.
    constexpr int kPixels = 700;
    Bytes row(kPixels * components);
    for (uint8_t& byte : row) byte = static_cast<uint8_t>(random());
    std::copy_n(row.begin(), components, row.begin() + components);  // the second pixel is like the first
    for (const int to : {1, 3, 4}) {
      Bytes out(kPixels * 4), place(row);
      space.GetImpl().ConvertRow(static_cast<Color::Target>(to), row.data(), row.size(), out.data());
      // The result can be longer than the row, as from one byte of gray to four of CMYK. Growing
      // the vector keeps the input at its front.
      place.resize(kPixels * 4);
      space.GetImpl().ConvertRow(static_cast<Color::Target>(to), place.data(), row.size(), place.data());
      ASSERT_TRUE(std::equal(out.begin(), out.begin() + kPixels * to, place.begin()));
      // Without an engine the largest difference counts, and with one the average does. The
      // average is a division of whole numbers, so anything below 2 passes as 1.
      int difference = 0, sum = 0;
      for (int i = 0; i < kPixels; ++i) {
        Numbers color(components);
        // Spreads the byte over the range of its component: 51 in the second component of Lab is
        // .2 * 200 - 100, or -60.
        for (int k = 0; k < components; ++k) color[k] = row[i * components + k] / 255. * range[k] + low[k] + 1e-9;
        const Numbers one = Convert(space, to, color);
        for (int k = 0; k < to; ++k) {
          const int away = std::abs(out[i * to + k] - static_cast<int>(one[k] * 255 + .5));
          difference = std::max(difference, away);
          sum += away;
        }
      }
      // The engine's grid is coarse where colours leave the gamut, but right on the whole.
      EXPECT_LE(engine == CMS::e_no_engine ? difference : sum / (kPixels * to), 1) << space.GetType() << " to " << to;
    }
  };
  // The engine is chosen before the spaces are made, since check makes its own from the objects.
  for (const CMS::EngineType engine : {CMS::e_no_engine, CMS::e_lcms}) {
    Lumosa::SetColorManagement(engine);
    for (SDF::Obj* object : spaces) check(object, engine);
    check(paint, engine);
  }
}

TEST_F(ColorSpaceTest, LooksUpIndexedColours) {
  const ColorSpace space{Make("[/Indexed /DeviceRGB 1 <FF000000FF00>]")};
  // An index is rounded: 1.4 finds entry 1, green, while 1.6 becomes 2, which lies past the table
  // and gives black.
  ExpectNear(Convert(space, 3, {1.4}), {0, 1, 0});
  ExpectNear(Convert(space, 3, {1.6}), {0, 0, 0});
  // The 2 has no colour and no pixel before it, so it becomes black. The 9 repeats the red of the
  // 0 before it.
  const Bytes row = {2, 0, 9, 1};
  Bytes out(12);
  space.Convert2RGB(row.data(), row.size(), out.data());
  EXPECT_EQ(out, (Bytes{0, 0, 0, 255, 0, 0, 255, 0, 0, 0, 255, 0}));  // those without a colour repeat the last one

  // Two entries of three components need six bytes, and the string has five.
  EXPECT_EQ(ErrorOf(Make("[/Indexed /DeviceRGB 1 <FF000000FF>]")),
            "Lookup table string too short for Indexed ColorSpace");
  EXPECT_EQ(ErrorOf(Make("[/Indexed /DeviceRGB 256 <>]")), "Indexed hival can be no greater than 255");
  // The array becomes its own base space. It is completed piece by piece because text cannot name
  // the object that it describes.
  SDF::Obj* ring = Make("[/Indexed]");
  for (SDF::Obj* value : {ring, Make("1"), Make("()")}) ring->PushBack(value);
  EXPECT_EQ(ErrorOf(ring), "A function or colour space refers to itself");
}

TEST_F(ColorSpaceTest, MixesInks) {
  const std::string ink = kInk;
  const ColorSpace all{Make("[/Separation /All /DeviceCMYK " + ink + "]")};
  // /All puts the tint on each of the four colorants. The function would have given 0, .15, .3 and
  // 0.
  ExpectNear(Convert(all, 4, {.3}), {.3, .3, .3, .3});
  ExpectNear(Convert(all, 1, {.3}), {.7});

  const ColorSpace plain{Make("[/DeviceN [/Cyan /Spot /Black] /DeviceCMYK " + ink + "]")};
  // The first map goes from process colours to channels, counted from 1, with 0 for a missing one:
  // Black is channel 3. The second goes from channels to process colours, counted from 0, with -1
  // for a spot ink.
  EXPECT_EQ(std::vector(plain.GetCmykChannelMap(), plain.GetCmykChannelMap() + 4), (std::vector{1, 0, 0, 3}));
  EXPECT_EQ(std::vector(plain.GetChannelCmykMap(), plain.GetChannelCmykMap() + 3), (std::vector{0, -1, 3}));
  // Without descriptions of the inks the function decides. It reads just the first tint, so full
  // Cyan comes out as its end colour.
  ExpectNear(Convert(plain, 4, {1, 0, 0}), {0, .5, 1, 0});

  // Inks that the space describes count, whatever the function says; a name without ink keeps its place.
  const std::string colorants = "<</Colorants <</Spot [/Separation /Spot /DeviceCMYK " + ink + "]>>";
  const ColorSpace mixed{Make("[/DeviceN [/None /Cyan /Spot] /DeviceCMYK " + ink + colorants + ">>]")};
  // Cyan adds its tint of .25 and Spot its own 0, .5, 1 and 0. The full tint of /None adds
  // nothing.
  ExpectNear(Convert(mixed, 4, {1, .25, 1}), {.25, .5, 1, 0});
  const ColorSpace opaque{
      Make("[/DeviceN [/Cyan /Spot] /DeviceCMYK " + ink + colorants + "/MixingHints <</Solidities <</Spot 1>>>>>>]")};
  // With solidity 1, Spot covers the full Cyan under it, so cyan drops from 1 to 0.
  ExpectNear(Convert(opaque, 4, {1, 1}), {0, .5, 1, 0});
  ExpectNear(Convert(opaque, 3, {1, 1}), Convert(ColorSpace::CreateDeviceCMYK(), 3, {0, .5, 1, 0}));

  // Lights add up, which only the function knows.
  const std::string light = "<</FunctionType 2 /Domain [0 1] /N 1 /C0 [0 0 0] /C1 [1 .5 0]>>";
  const std::string lamp = "[/Separation /Lamp /DeviceRGB " + light + "]";
  const ColorSpace lights{
      Make("[/DeviceN [/A /B] /DeviceRGB " + light + "<</Colorants <</A " + lamp + "/B " + lamp + ">>>>]")};
  ExpectNear(Convert(lights, 3, {1, 0}), {1, .5, 0});

  std::string names;
  for (int i = 0; i < 33; ++i) names += "/A" + std::to_string(i);
  EXPECT_EQ(ErrorOf(Make("[/DeviceN [" + names + "] /DeviceCMYK " + ink + "]")),
            "Corrupt DeviceN ColorSpace - too many channels");
}

TEST_F(ColorSpaceTest, UsesProfilesOfTheDocument) {
  EXPECT_EQ(ColorSpace{MakeICC("")}.GetComponentNum(), 4);  // as the profile says
  EXPECT_EQ(ErrorOf(MakeICC("/N 2")), "N in ICC must be 1, 3, or 4");
  EXPECT_EQ(ErrorOf(Make("[/ICCBased <<>>]")), "ICCBased color profile is malformed");
  // An alternate for other colours is none.
  EXPECT_EQ(ColorSpace{MakeICC("/N 4 /Alternate /DeviceGray")}.GetAlternateColorSpace().GetType(),
            ColorSpace::e_device_cmyk);
  EXPECT_EQ(ColorSpace{MakeICC("/N 4 /Alternate /Foo")}.GetAlternateColorSpace().GetType(), ColorSpace::e_device_cmyk);

  Lumosa::SetColorManagement(CMS::e_lcms);
  const Numbers orange = {0, .5, 1, 0};
  // The embedded profile is the built-in one, and device CMYK is expected to give the same colour
  // through the engine.
  ExpectNear(Convert(ColorSpace{MakeICC()}, 3, orange), Convert(ColorSpace::CreateDeviceCMYK(), 3, orange));
  ExpectNear(Convert(ColorSpace{MakeICC("/N 3")}, 3, {.2, .4, .6}), {.2, .4, .6});  // the profile has four components
  // The tolerance allows slightly more than one step of a byte, as the expected values are whole
  // bytes.
  ExpectNear(Convert(ColorSpace{Make("[/Lab <</WhitePoint [.9642 1 .8249]>>]")}, 3, {50, 50, 0}),
             {193 / 255., 78 / 255., 121 / 255.}, 1.1 / 255);

  const auto profile = BuiltinCMYKProfile();
  EXPECT_EQ(ColorSpace::CreateICC(*doc, profile.data(), profile.size()).GetComponentNum(), 4);
  EXPECT_THROW(ColorSpace::CreateICC(*doc, "no profile", 10), Common::Exception);
}

TEST_F(ColorSpaceTest, LogsProfilesThatPDFAForbids) {
  Lumosa::SetColorManagement(CMS::e_lcms);
  auto& log = doc->Part<PDFA::PDFAComplianceImpl>();
  log.level = 1;
  // Making the space is enough to reach the log of the document; the handle itself is dropped at
  // once.
  ColorSpace{MakeICC()};
  EXPECT_FALSE(log.HasFlaggedErrors());
  // Here /N disagrees with the four components of the profile, which raises 233 and leaves 232
  // alone.
  ColorSpace{MakeICC("/N 3")};
  EXPECT_TRUE(log.IsErrorFlagged(233));
  EXPECT_FALSE(log.IsErrorFlagged(232));
}

TEST_F(ColorSpaceTest, AppliesTransferFunctions) {
  const std::string inverse = "<</FunctionType 2 /Domain [0 1] /N 1 /C0 [1] /C1 [0]>>";
  const ColorSpace inverted{Make("/DeviceRGB"), Make(inverse), Make("<<>>")};
  // The single function, 1 - x, serves all three components.
  ExpectNear(Convert(inverted, 3, {1, 0, .2}), {0, 1, .8});
  // With an array, each component has its own function. Only magenta is inverted, so its 20
  // becomes 255 - 20 = 235.
  const ColorSpace four{Make("/DeviceCMYK"), Make("[/Identity" + inverse + "/Identity/Identity]"), Make("<<>>")};
  const Bytes cmyk = {10, 20, 30, 40};
  Bytes out(4);
  four.Convert2CMYK(cmyk.data(), 4, out.data());
  EXPECT_EQ(out, (Bytes{10, 235, 30, 40}));
  // Two functions cannot serve three components.
  EXPECT_THROW((ColorSpace{Make("/DeviceRGB"), Make("[/Identity /Identity]"), Make("<<>>")}), Common::Exception);
}

}  // namespace
}  // namespace qox::PDF
