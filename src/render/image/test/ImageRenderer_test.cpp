// Images of a document, drawn on a white page: one row of four pixels each, so that every sample can be told.
#include "render/image/ImageRenderer.h"

#include <gtest/gtest.h>

#include "io/images/ImageCodecs.h"
#include "pdf/content/ElementReaderImpl.h"
#include "render/page/RenderPage.h"
#include "sdf/test/TextObjects.h"

using namespace std::string_literals;

namespace qox::PDF {
namespace {

// Four pixels: 10,20,30, then 200 in red, in green and in blue. The length has to be given, as the
// string would end at its first zero otherwise.
const std::string kSamples("\x0A\x14\x1E\xC8\x00\x00\x00\xC8\x00\x00\x00\xC8", 12);
const std::string kRGB = "/ColorSpace/DeviceRGB/BitsPerComponent 8";
const std::string kGray = "/ColorSpace/DeviceGray/BitsPerComponent 8";

// Holds a document whose resources the tests fill with images; Draw then runs a piece of page
// content and returns the pixels as text. Errors pile up over several drawings until a test clears
// them.
struct ImageRendererTest : testing::Test, TextObjects {
  // `entries` continues the dictionary right after the height, so it has to begin with a slash.
  // The image is returned so that masks and further entries can be added to it.
  SDF::Obj* Add(const std::string& name, const std::string& entries, const std::string& samples) {
    SDF::Obj* image = MakeStream("/Subtype/Image/Width 4/Height 1" + entries, samples);
    images->Put(name.c_str(), image);
    return image;
  }

  // The pixels of the first row: red, green and blue, or the inks
  std::string Draw(const std::string& content, int components = 3) {
    // The picture's upper row comes first, as that of the pixels.
    const std::string all = "4 0 0 -2 0 2 cm " + content;
    // The unit square, which an image fills, becomes 4 by 2 pixels: its upper edge at y = 1 goes
    // to -2 + 2 = 0, the first row.
    return Draw(*doc->CreateIndirectStream(all.data(), all.size(), nullptr), components);
  }
  std::string Draw(SDF::Obj& content, int components) {
    constexpr int kWidth = 4, kHeight = 2;
    // Each pixel has one byte more than it has components. Setting all bytes to 255 makes the page
    // white, and for four components free of ink, as those are read inverted below.
    std::vector<uint8_t> bytes(kWidth * kHeight * (static_cast<size_t>(components) + 1), 255);
    PixelTarget target{bytes.data(), kWidth, kHeight, kWidth * (components + 1), components};
    ElementReaderImpl reader;
    const IPDFElementReader::Scope scope = reader.ScopedBegin(content, resources);
    RenderPage page;
    page.SetErrorReport([this](const char* text) { errors += text; });
    // Without channels, the page is drawn as for any other test.
    if (keeps_inks) page.SetChannels(&channels);
    page.Render(target, reader, {}, {0, 0, kWidth, kHeight});
    std::string text;
    for (int x = 0; x < kWidth; ++x) {
      const uint8_t* pixel = target.Pixel(x, 0);
      text += x ? " | " : "";
      // Three components lie in memory as blue, green, red and are turned round here. Four are
      // kept as 255 less the ink, so an untouched byte reads as 0.
      for (int i = 0; i < components; ++i)
        text += (i ? "," : "") + std::to_string(components == 3   ? pixel[2 - i]
                                                : components == 4 ? 255 - pixel[i]
                                                                  : *pixel);
    }
    return text;
  }

  SDF::Obj* resources = doc->CreateIndirectDict();
  SDF::Obj* images = resources->PutDict("XObject");
  SeparationChannels channels;
  bool keeps_inks = false;
  std::string errors;
};

TEST_F(ImageRendererTest, ColoursAndMasks) {
  Add("RGB", kRGB, kSamples);
  Add("CMYK", "/ColorSpace/DeviceCMYK/BitsPerComponent 8", {"\x0A\x14\x1E\x28\0\0\0\0\xFF\0\0\0\0\0\0\x64", 16});
  // A mask of 128 lets half of the page through: 200 * 128 / 255 + 127 is about 227. A mask of 0
  // leaves the page white.
  Add("Soft", kRGB, kSamples)->Put("SMask", Add("M1", kGray, {"\xFF\x80\x00\xFF", 4}));
  // The bits are 0011, and a one hides its pixel, so the last two stay white.
  Add("Explicit", kRGB, kSamples)->Put("Mask", Add("M2", "/ImageMask true", "\x30"));
  // With a matte, the colours are already mixed with it by the mask. On black, the 64 of the
  // second pixel is red at half strength, so the page adds only its own share: 64 + 127 = 191.
  Add("Matte", kRGB, {"\x0A\x14\x1E\x40\x00\x00\x00\xC8\x00\x00\x00\xC8", 12})
      ->Put("SMask", Add("M3", kGray + "/Matte[0 0 0]", {"\xFF\x80\xFF\xFF", 4}));
  // Mixed with white beforehand, the colours must arrive on the white page just as they are:
  // 191,127,127.
  Add("Light", kRGB, {"\x0A\x14\x1E\xBF\x7F\x7F\xFF\xFF\xFF\x00\x00\xC8", 12})
      ->Put("SMask", Add("M4", kGray + "/Matte[1 1 1]", {"\xFF\x80\x00\xFF", 4}));
  // Only the second pixel, 200,0,0, lies within all three ranges, 190 to 210, 0 to 0 and 0 to 10,
  // and is left out.
  Add("Key", kRGB + "/Mask[190 210 0 0 0 10]", kSamples);
  Add("Decoded", kRGB + "/Decode[1 0 1 0 1 0]", kSamples);
  // The bits 00 01 10 11 are the indices 0 to 3. The palette ends at 2, so 3 gets the last colour,
  // blue, once more.
  Add("Palette", "/ColorSpace[/Indexed/DeviceRGB 2<FF0000 00FF00 0000FF>]/BitsPerComponent 2", "\x1B");
  // The bits are 0101. A zero paints, so the first and the third pixel get the colour; the Decode
  // array of the next image swaps this.
  Add("Stencil", "/ImageMask true", "\x50");
  Add("Inverted", "/ImageMask true/Decode[1 0]", "\x50");
  // Half paints at half strength: 10 becomes 5 + 127.5, rounded to 133. The function of Inverse
  // runs from 1 down to 0, so 10 becomes 245.
  resources->Put("ExtGState",
                 Make("<</Half<</ca .5>>/Inverse<</TR<</FunctionType 2/N 1/Domain[0 1]/C0[1]/C1[0]>>>>>>"));
  // One tile covers the whole picture in green, so a stencil filled with it shows green wherever
  // it paints.
  SDF::Obj* tile = MakeStream("/PatternType 1/PaintType 1/TilingType 1/BBox[0 0 4 2]/XStep 4/YStep 2/Resources<<>>",
                              "0 1 0 rg 0 0 4 2 re f");
  resources->PutDict("Pattern")->Put("Tile", tile);

  const struct {
    const char* content;
    int components;
    const char* pixels;
  } kCases[] = {
      {"/RGB Do", 3, "10,20,30 | 200,0,0 | 0,200,0 | 0,0,200"},
      {"-1 0 0 1 1 0 cm /RGB Do", 3, "0,0,200 | 0,200,0 | 200,0,0 | 10,20,30"},
      {"/Half gs /RGB Do", 3, "133,138,143 | 228,128,128 | 128,228,128 | 128,128,228"},
      {"/Inverse gs /RGB Do", 3, "245,235,225 | 55,255,255 | 255,55,255 | 255,255,55"},
      {"/CMYK Do", 4, "10,20,30,40 | 0,0,0,0 | 255,0,0,0 | 0,0,0,100"},
      {"/Soft Do", 3, "10,20,30 | 227,127,127 | 255,255,255 | 0,0,200"},
      {"/Explicit Do", 3, "10,20,30 | 200,0,0 | 255,255,255 | 255,255,255"},
      {"/Matte Do", 3, "10,20,30 | 191,127,127 | 0,200,0 | 0,0,200"},
      {"/Light Do", 3, "10,20,30 | 191,127,127 | 255,255,255 | 0,0,200"},
      {"/Key Do", 3, "10,20,30 | 255,255,255 | 0,200,0 | 0,0,200"},
      {"/Decoded Do", 3, "245,235,225 | 55,255,255 | 255,55,255 | 255,255,55"},
      {"/Palette Do", 3, "255,0,0 | 0,255,0 | 0,0,255 | 0,0,255"},
      {"1 0 0 rg /Stencil Do", 3, "255,0,0 | 255,255,255 | 255,0,0 | 255,255,255"},
      {"1 0 0 rg /Inverted Do", 3, "255,255,255 | 255,0,0 | 255,255,255 | 255,0,0"},
      {"/Pattern cs /Tile scn /Stencil Do", 3, "0,255,0 | 255,255,255 | 0,255,0 | 255,255,255"},
      {"/Half gs /Pattern cs /Tile scn /Stencil Do", 3, "128,255,128 | 255,255,255 | 128,255,128 | 255,255,255"},
  };
  for (const auto& c : kCases) EXPECT_EQ(Draw(c.content, c.components), c.pixels) << c.content;
  EXPECT_EQ(errors, "");
}

// A single row of thin bars, made high: each of the four pixels covers a hundred of them.
TEST_F(ImageRendererTest, BarsAreNotLost) {
  std::string bars;
  // One bar in four is black, so a hundred of them have a mean of about three quarters of 255. A
  // single picked sample would be 0 or 255.
  for (int i = 0; i < 400; ++i) bars += i % 4 == 1 ? '\x00' : '\xFF';
  images->Put("Bars", MakeStream("/Subtype/Image/Width 400/Height 1" + kGray, bars));
  EXPECT_EQ(Draw("/Bars Do"), "192,192,192 | 192,192,192 | 192,192,192 | 192,192,192");
}

// As many inks as the page has components, which must not be taken for light.
TEST_F(ImageRendererTest, SpotInksStayApart) {
  keeps_inks = true;
  for (const int count : {3, 4}) {
    SDF::Obj* space = Make(std::string("[/DeviceN[/A/B/C") + (count == 4 ? "/D" : "") + "]/DeviceCMYK]");
    // The function leads from the inks to CMYK: four pass through unchanged, three get a 0 as the
    // fourth.
    space->PushBack(MakeStream(
        std::string("/FunctionType 4/Range[0 1 0 1 0 1 0 1]/Domain[0 1 0 1 0 1") + (count == 4 ? " 0 1]" : "]"),
        count == 4 ? "{}" : "{0}"));
    Add("Inks", "/BitsPerComponent 8", {"\x00\x64\xC8\xFF\x0A\x14\x1E\x28\0\0\0\0\0\0\0\0", 16})
        ->Put("ColorSpace", space);
    channels.clear();
    // The inks go to their own channels, so the first pixel of the page itself must look as
    // before: no ink, or white.
    const std::string unpainted = count == 4 ? "0,0,0,0" : "255,255,255";
    EXPECT_EQ(Draw("/Inks Do", count).substr(0, unpainted.size()), unpainted);
    ASSERT_EQ(channels.size(), count) << errors;
    // The first pixel of each channel holds the first samples of the image in turn. The mask
    // undoes the sign of char: 0xC8 may be -56, and -56 & 255 is 200.
    for (int i = 0; i < count; ++i) EXPECT_EQ(channels[i]->plane[0], "\x00\x64\xC8\xFF"[i] & 255) << count << i;
  }
}

// A picture shows what there is of it, and one that can't be read leaves the others alone.
TEST_F(ImageRendererTest, DamagedImages) {
  Add("Good", kRGB, kSamples);
  // Six bytes are enough for two pixels; the other two stay white.
  Add("Short", kRGB, kSamples.substr(0, 6));
  Add("Empty", kRGB, "");
  Add("Broken", kRGB + "/Filter/FlateDecode", "no deflated data");
  Add("Depth", "/ColorSpace/DeviceRGB/BitsPerComponent 5", kSamples);
  SDF::Obj* huge = Add("Huge", kRGB, kSamples);
  for (const char* side : {"Width", "Height"}) huge->PutNumber(side, 2000000000);

  EXPECT_EQ(Draw("/Short Do"), "10,20,30 | 200,0,0 | 255,255,255 | 255,255,255");
  const struct {
    std::string name;
    bool is_reported;
  } kCases[] = {{"Empty", false}, {"Broken", false}, {"Depth", true}, {"Huge", true}};
  // A lack of usable data is passed over in silence, while a depth or a size that can't be handled
  // is reported. Each name is then drawn once more before a good image, which has to appear in
  // full.
  for (const auto& [name, is_reported] : kCases) {
    EXPECT_EQ(Draw("/" + name + " Do"), "255,255,255 | 255,255,255 | 255,255,255 | 255,255,255") << name;
    EXPECT_EQ(!errors.empty(), is_reported) << name << errors;
    EXPECT_EQ(Draw("/" + name + " Do /Good Do"), "10,20,30 | 200,0,0 | 0,200,0 | 0,0,200") << name;
    // Otherwise the report of one image would count for the next.
    errors.clear();
  }
  // Thirty digits are far beyond any integer coordinate. The image must leave the page as an empty
  // content does.
  const std::string far(30, '9');
  EXPECT_EQ(Draw("q 1 0 0 1 -" + far + " " + far + " cm /Good Do Q"), Draw(""));
}

// The dictionary may be wrong about the size and the colours of a JPEG.
TEST_F(ImageRendererTest, DataKnowBetter) {
  // Packs one row of two pixels into a JPEG, whose dictionary claims four grey pixels. The colours
  // and the width must come from the data.
  const auto add = [this](const char* name, const std::string& row, int color_kind) {
    Filters::ExtBufInputFilter rows(reinterpret_cast<const unsigned char*>(row.data()), row.size());
    Filters::FilterReader reader(rows);
    Filters::MemoryFilter jpeg(1024, false);
    Filters::JPEG::JPEGCompress(jpeg, reader, 1, 2, row.size(), color_kind, 100);
    return Add(name, kGray + "/Filter/DCTDecode",
               {reinterpret_cast<const char*>(jpeg.GetBuffer()), jpeg.GetTotalSize()});
  };
  add("Red", "\xFF\0\0\xFF\0\0"s, Filters::JPEG::e_rgb);
  EXPECT_EQ(Draw("/Red Do"), "254,0,0 | 254,0,0 | 254,0,0 | 254,0,0");
  // The mask fades over the four pixels as 1, 3/4, 1/4 and 0, so the second one is 0.75 * 200 +
  // 0.25 * 255, about 214, in red.
  Add("Masked", kRGB, kSamples)->Put("SMask", add("Half", "\xFF\0"s, Filters::JPEG::e_gray));
  // The mask's two samples go over into each other when they are spread over four pixels.
  EXPECT_EQ(Draw("/Masked Do"), "10,20,30 | 214,64,64 | 192,241,192 | 255,255,255");
}

// Pictures are kept for their next use.
TEST_F(ImageRendererTest, ChangedImagesShowTheirNewSamples) {
  SDF::Obj* image = Add("Gray", kGray, {"\x00\x40\x80\xFF", 4});
  const std::string content = "4 0 0 -2 0 2 cm /Gray Do";
  SDF::Obj* stream = doc->CreateIndirectStream(content.data(), content.size(), nullptr);
  const auto draw = [&] { return Draw(*stream, 1); };
  // The second drawing may use what the first has kept, and must look the same.
  for (int i = 0; i < 2; ++i) EXPECT_EQ(draw(), "0 | 64 | 128 | 255");
  const uint8_t samples[] = {1, 2, 3, 4};
  image->SetStreamData(samples, sizeof samples, nullptr);
  EXPECT_EQ(draw(), "1 | 2 | 3 | 4");
  // Only the dictionary changes now, not the samples: 1 becomes 255 - 1 = 254.
  image->PutArray("Decode")->PushBackNumber(1);
  image->FindObj("Decode")->PushBackNumber(0);
  EXPECT_EQ(draw(), "254 | 253 | 252 | 251");
}

}  // namespace
}  // namespace qox::PDF
