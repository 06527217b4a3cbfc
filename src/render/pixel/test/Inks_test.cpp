/*
 * Follows spot inks from painting to their end: folded into the pixels, merged out of a group, or
 * split into separations. Page holds one pixel and its ink planes; Paint resolves a colour, blends
 * it and resets, and Ink reads a plane back. The two count in opposite ways: a CMYK pixel holds
 * light, where 255 is no ink, and a plane holds ink, where 255 is full.
 */
#include <gtest/gtest.h>

#include "render/pixel/GroupInks.h"
#include "render/pixel/InkColors.h"
#include "render/pixel/Separations.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF {
namespace {

using Bytes = std::vector<uint8_t>;

// Full tint is 20% magenta and 100% yellow, so half a tint folds to light of about 230 and 128.
constexpr char kToGold[] = "<</FunctionType 2 /Domain [0 1] /N 1 /C0 [0 0 0 0] /C1 [0 .2 1 0]>>";

// One pixel, white unless said otherwise, that keeps its spot inks
struct Page {
  // Declared before pixels, which is built with a pointer to it; pixels also points to channels,
  // so a copy of a Page would draw into the original.
  Bytes bytes;
  SeparationChannels channels;
  PixFmt pixels;

  explicit Page(int components, Bytes pixel = {})
      : bytes(pixel.empty() ? Bytes(static_cast<size_t>(components) + 1, 255) : std::move(pixel)),
        pixels({bytes.data(), 1, 1, components + 1, components}) {
    pixels.Paint().channels = &channels;
    pixels.Paint().keeps_spots = true;
  }
  void Paint(const ColorSpace& space, const ColorPt& color, double alpha = 1, Overprint overprint = {}) {
    const SpanColor resolved = pixels.UseColor(space, color, alpha, overprint);
    pixels.BlendHLine(0, 0, 1, resolved.data(), 255);
    pixels.ResetColor();
  }
  int Ink(const std::string& name) const {
    for (const auto& channel : channels)
      if (channel->name == name) return channel->plane[0];
    return -1;
  }
};

struct InksTest : testing::Test, TextObjects {
  ColorSpace MakeInk(const std::string& name) {
    return ColorSpace(Make("[/Separation /" + name + " /DeviceCMYK " + kToGold + "]"));
  }
  const ColorSpace gold = MakeInk("Gold"), cmyk = ColorSpace::CreateDeviceCMYK();
};

TEST_F(InksTest, StayApartUntilTheyAreFolded) {
  struct Case {
    int components;
    Bytes paper, folded;
  };
  for (const Case& c : {Case{3, Bytes(4, 255), {131, 229, 255, 255}}, {4, Bytes(5, 255), {255, 230, 128, 255, 255}}}) {
    Page page(c.components);
    page.Paint(cmyk, ColorPt(1, 1, 1, 1));
    // Without overprint gold knocks out the black below: the pixels are paper again, and the ink
    // is in its plane alone.
    page.Paint(gold, ColorPt(0.5));
    EXPECT_EQ(page.bytes, c.paper);
    EXPECT_EQ(page.Ink("Gold"), 127);
    FoldInks(page.pixels.Target(), page.channels);
    for (size_t i = 0; i < c.folded.size(); ++i) EXPECT_NEAR(page.bytes[i], c.folded[i], 2) << c.components << ' ' << i;
    EXPECT_TRUE(page.channels.empty());
  }
}

TEST_F(InksTest, OverprintKeepsWhatHasNoInk) {
  Page page(4);
  const Bytes cyan{0, 255, 255, 255, 255};
  page.Paint(cmyk, ColorPt(1, 0, 0, 0));
  page.Paint(gold, ColorPt(1), 1, {.is_on = true});
  EXPECT_EQ(page.bytes, cyan);
  // Mode 1 also keeps the process inks whose component is 0, so cyan stays beside black; the
  // default mode further down replaces all four and spares just the spot ink.
  page.Paint(cmyk, ColorPt(0, 0, 0, 1), 1, {.is_on = true, .mode = 1});
  EXPECT_EQ(page.bytes, Bytes({0, 255, 255, 0, 255}));
  EXPECT_EQ(page.Ink("Gold"), 255);
  page.Paint(cmyk, ColorPt(0, 1, 0, 0), 1, {.is_on = true});
  EXPECT_EQ(page.bytes, Bytes({255, 0, 255, 255, 255}));
  EXPECT_EQ(page.Ink("Gold"), 255);
  page.Paint(cmyk, ColorPt(0, 0, 0, 0), 0.5);  // no overprint: half of everything is hidden
  EXPECT_EQ(page.bytes, Bytes({255, 128, 255, 255, 255}));
  EXPECT_EQ(page.Ink("Gold"), 127);
}

TEST_F(InksTest, SomeNamesAreSpecial) {
  Page page(4);
  page.Paint(gold, ColorPt(0.2));
  const Bytes before = page.bytes;
  page.Paint(MakeInk("None"), ColorPt(1));
  EXPECT_EQ(page.bytes, before);
  EXPECT_EQ(page.Ink("Gold"), 51);
  // All reaches the planes that exist already and gets one of its own.
  page.Paint(MakeInk("All"), ColorPt(0.8));
  EXPECT_EQ(page.Ink("Gold"), 204);
  EXPECT_EQ(page.Ink("All"), 204);

  // Process inks among others go into the pixels.
  SDF::Obj* const array = Make("[/DeviceN [/Green#20Leaf /Magenta] /DeviceCMYK]");
  // The two inputs stay on the stack before the zeros, so this function would turn the first tint
  // into cyan. Cyan stays at 255 below: the inks went by their names, not through the function.
  array->PushBack(MakeStream("/FunctionType 4 /Domain [0 1 0 1] /Range [0 1 0 1 0 1 0 1]", "{0 0}"));
  const ColorSpace mixed(array);
  page.Paint(mixed, ColorPt(1, 0.6));
  EXPECT_EQ(page.bytes, Bytes({255, 102, 255, 255, 255}));
  EXPECT_EQ(page.Ink("Green Leaf"), 255);
  EXPECT_EQ(page.Ink("Gold"), 0);
}

// What a group leaves of the inks, from the light that they let through
TEST_F(InksTest, GroupsMeetThoseBelow) {
  struct Case {
    const char* what;
    double below, in_group, alpha;  // tints of gold, and the alpha with which it is painted in the group
    double opacity;                 // of the group
    BlendMode mode;
    double expected;
  };
  // Opacity 0.5 of a 0.2 tint on full ink: 0.5 * 1 + 0.5 * 0.2 = 0.6. Multiplied, light counts:
  // two tints of 0.5 let through 0.5 * 0.5 = 0.25, which is ink of 0.75.
  const Case cases[] = {
      {"a new ink", 0, 1, 1, 1, BlendMode::normal, 1},
      {"a new ink, half transparent", 0, 1, 0.5, 1, BlendMode::normal, 0.5},
      {"both halved", 0, 1, 0.5, 0.5, BlendMode::normal, 0.25},
      {"less on more", 1, 0.2, 1, 0.5, BlendMode::normal, 0.6},
      {"paper on ink", 1, 0, 0.5, 1, BlendMode::normal, 0.5},
      {"multiplied", 0.5, 0.5, 1, 1, BlendMode::multiply, 0.75},
      {"multiplied, half transparent", 0.5, 1, 0.5, 1, BlendMode::multiply, 0.75},
  };
  for (const Case& c : cases) {
    Page page(4);
    page.Paint(gold, ColorPt(c.below));
    Bytes pixel(5), alpha(1), spot_alpha(1);
    GroupInks group{{pixel.data(), 1, 1, 5, 4}, 0, 0, alpha.data(), spot_alpha.data(), {}};
    {
      // Until the guard ends, Paint draws into the group and its planes, though it is called on
      // the page.
      const PixFmt::StateGuard guard(page.pixels);
      page.pixels.SetTarget(group.pixels);
      page.pixels.Paint().channels = &group.channels;
      page.pixels.Paint().group_alpha = alpha.data();
      page.pixels.Paint().spot_alpha = spot_alpha.data();
      // A tint of 0 is painted as empty CMYK, which brings no gold but hides the gold below.
      c.in_group ? page.Paint(gold, ColorPt(c.in_group), c.alpha) : page.Paint(cmyk, ColorPt(), c.alpha);
    }
    page.pixels.Paint().blend_mode = c.mode;
    page.pixels.Paint().const_alpha = static_cast<uint8_t>(c.opacity * 255 + 0.5);
    page.pixels.Paint().colors_have_alpha = false;
    // Mode and opacity reach this call through the state of the pixels, so they are set before it.
    MergeGroupInks(page.pixels, group);
    page.pixels.BlendColorHSpan(0, 0, 1, pixel.data(), nullptr, 255);
    EXPECT_NEAR(page.Ink("Gold"), 255 * c.expected, 2) << c.what;
    EXPECT_EQ(page.bytes, Bytes(5, 255)) << c.what;
  }
}

TEST_F(InksTest, BecomeSeparations) {
  const auto draw = [&](const PixelTarget& page, SeparationChannels& channels) {
    PixFmt pixels(page);
    pixels.Paint().channels = &channels;
    pixels.Paint().keeps_spots = true;
    const SpanColor magenta = pixels.UseColor(cmyk, ColorPt(0, 1, 0, 0), 1, {});
    pixels.BlendHLine(0, 0, 2, magenta.data(), 255);
    // The escapes are a backslash and a Latin-1 letter; the name is expected in UTF-8, with a plus
    // in place of the backslash.
    const SpanColor ink = pixels.UseColor(MakeInk("A#5cB#e4"), ColorPt(0.8), 0.5, {});
    pixels.BlendHLine(1, 0, 2, ink.data(), 255);
  };
  const std::vector<Separation> separations = RasterizeSeparations(4, 1, draw);
  // The ink at half alpha on magenta is 0.8 * 0.5 * 255 = 102; on nothing it stays 204, as the
  // half is in Alpha.
  const std::pair<std::string, Bytes> expected[] = {{"Cyan", {0, 0, 0, 0}},        {"Magenta", {255, 127, 0, 0}},
                                                    {"Yellow", {0, 0, 0, 0}},      {"Black", {0, 0, 0, 0}},
                                                    {"Alpha", {255, 255, 128, 0}}, {"A+B\xC3\xA4", {0, 102, 204, 0}}};
  ASSERT_EQ(separations.size(), std::size(expected));
  for (size_t i = 0; i < separations.size(); ++i) {
    const Separation& s = separations[i];
    EXPECT_EQ(s.name, expected[i].first);
    for (int x = 0; x < 4; ++x)
      EXPECT_NEAR(s.pixels[x * s.components + s.channel], expected[i].second[x], 2) << s.name << x;
  }
  EXPECT_EQ(separations[0].stride, 32u);
  EXPECT_EQ(separations[5].cmyk, (std::array<uint8_t, 4>{0, 51, 255, 0}));
}

}  // namespace
}  // namespace qox::PDF
