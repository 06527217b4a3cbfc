/*
 * Checks, byte by byte, what the image filters make of tiny images built in memory: sample depths,
 * Decode arrays, palettes, colour keys, stencil and soft masks, and CMYK. Apart from the stencil
 * conversion, a test puts a stream into the fixture's document with Make, wraps it in an Image,
 * passes that to an Image2... function and drains the result with Read. GoogleTest builds a new
 * fixture for each test, so tests share no streams.
 */
#include "pdf/image/PixelFilters.h"

#include <gtest/gtest.h>

#include <functional>

#include "base/core/Exception.h"
#include "pdf/image/Image.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

using Bytes = std::vector<int>;

class PixelFilters : public testing::Test {
protected:
  // An image with these entries beside its size.
  SDF::Obj& Make(int width, int height, const Bytes& data, const std::function<void(SDF::Obj&)>& add) {
    // Narrows the ints to bytes: values outside 0 to 255 would wrap without notice.
    const std::vector<uint8_t> bytes(data.begin(), data.end());
    SDF::Obj& stream = *m_doc.CreateIndirectStream(bytes.data(), bytes.size(), nullptr);
    stream.PutName("Subtype", "Image");
    stream.PutNumber("Width", width);
    stream.PutNumber("Height", height);
    stream.PutNumber("BitsPerComponent", 8);
    // Runs last, so that a caller can replace the 8 bits set above.
    add(stream);
    return stream;
  }

  // Owns the streams that the images point into, so it has to outlive them.
  SDF::Document m_doc;
};

void PutNumbers(SDF::Obj& dict, const char* key, const std::vector<double>& numbers) {
  SDF::Obj& array = *dict.PutArray(key);
  for (const double number : numbers) array.PushBackNumber(number);
}

// Drains the filter until Peek turns negative. A temporary passed in lives until the caller's full
// expression ends, which is long enough for the reader.
Bytes Read(Filters::Filter&& filter) {
  Bytes bytes;
  for (Filters::FilterReader reader(filter); reader.Peek() >= 0;) bytes.push_back(reader.Get());
  return bytes;
}

TEST_F(PixelFilters, DepthsDecodeAndPaddingOfRows) {
  struct Case {
    const char* space;
    int bits, width;
    std::vector<double> decode;
    Bytes data, rgb;
  };
  // Images are two rows high, and each row starts on a new byte. At 2 bits, 0x1B is 00 01 10 11:
  // three samples give 0, 85, 170 and the last pair is padding. A Decode of {0, .5} covers red
  // alone, so 200 becomes 100 while 1 and 2 stay. Of 16 bits the high byte remains, a row cut
  // short is dropped, and depths of 5 or 0 give no output.
  const Case kCases[] = {
      {"DeviceGray", 1, 2, {}, {0x40, 0x80}, {0, 0, 0, 255, 255, 255, 255, 255, 255, 0, 0, 0}},
      {"DeviceGray", 1, 2, {1, 0}, {0x40, 0x80}, {255, 255, 255, 0, 0, 0, 0, 0, 0, 255, 255, 255}},
      {"DeviceRGB", 2, 1, {}, {0x1B, 0xE4}, {0, 85, 170, 255, 170, 85}},
      {"DeviceRGB", 4, 1, {1, 0, 0, 1, 0, 1}, {0x12, 0x30, 0xFF, 0xF0}, {238, 34, 51, 0, 255, 255}},
      {"DeviceRGB", 8, 1, {0, .5}, {200, 1, 2, 100, 3, 4}, {100, 1, 2, 50, 3, 4}},
      {"DeviceRGB", 16, 1, {}, {1, 99, 2, 99, 3, 99, 4, 99, 5, 99, 6, 99}, {1, 2, 3, 4, 5, 6}},
      {"DeviceRGB", 8, 1, {}, {1, 2, 3, 4, 5}, {1, 2, 3}},
      {"DeviceRGB", 5, 1, {}, {1, 2, 3, 4, 5}, {}},
      {"DeviceRGB", 0, 1, {}, {1, 2, 3, 4, 5}, {}},
  };
  for (const Case& c : kCases) {
    const Image image(&Make(c.width, 2, c.data, [&](SDF::Obj& dict) {
      dict.PutName("ColorSpace", c.space);
      dict.PutNumber("BitsPerComponent", c.bits);
      if (!c.decode.empty()) PutNumbers(dict, "Decode", c.decode);
    }));
    EXPECT_EQ(Read(Image2RGB(image)), c.rgb) << c.space << " of " << c.bits << " bits";
  }
}

TEST_F(PixelFilters, PalettesAreCappedAndTurnedRound) {
  // The samples are 0, 1, 3 and 15, but the palette ends at entry 2, so 3 and 15 both read 7, 8,
  // 9. With Decode {15, 0} they become 15, 14, 12 and 0: three capped entries, then the first.
  const auto make = [&](std::vector<double> decode) -> SDF::Obj& {
    return Make(4, 1, {0x01, 0x3F}, [&](SDF::Obj& dict) {
      dict.PutNumber("BitsPerComponent", 4);
      SDF::Obj& space = *dict.PutArray("ColorSpace");
      space.PushBackName("Indexed");
      space.PushBackName("DeviceRGB");
      space.PushBackNumber(2);
      space.PushBackString(StringRef("\1\2\3\4\5\6\7\x8\x9", 9));
      if (!decode.empty()) PutNumbers(dict, "Decode", decode);
    });
  };
  EXPECT_EQ(Read(Image2RGB(Image(&make({})))), (Bytes{1, 2, 3, 4, 5, 6, 7, 8, 9, 7, 8, 9}));
  EXPECT_EQ(Read(Image2RGB(Image(&make({15, 0})))), (Bytes{7, 8, 9, 7, 8, 9, 7, 8, 9, 1, 2, 3}));
  EXPECT_EQ(Read(Image2DeviceN(Image(&make({})))), (Bytes{1, 2, 3, 4, 5, 6, 7, 8, 9, 7, 8, 9}));
  // Nothing is read here, so the exception must come while the filter is set up.
  EXPECT_THROW(Image2RGB(Image(&make({0, 300}))), Common::Exception);
}

TEST_F(PixelFilters, MasksBecomeOpacity) {
  const Bytes data = {64, 32, 0, 10, 20, 30};
  const auto rgba = [&](const std::function<void(SDF::Obj&)>& add, bool blue_first = false) {
    return Read(Image2RGBA(Image(&Make(2, 1, data,
                                       [&](SDF::Obj& dict) {
                                         dict.PutName("ColorSpace", "DeviceRGB");
                                         add(dict);
                                       })),
                           true, blue_first));
  };
  const auto soft_mask = [&](int width, const Bytes& alpha, const char* space = "DeviceGray") -> SDF::Obj& {
    return Make(width, 1, alpha, [&](SDF::Obj& dict) { dict.PutName("ColorSpace", space); });
  };
  EXPECT_EQ(rgba([](SDF::Obj&) {}, true), (Bytes{0, 32, 64, 255, 30, 20, 10, 255}));
  // A pixel is hidden when each component lies in its range: 10, 20, 30 does, 64 is above 10.
  // Hidden pixels lose their colour too.
  EXPECT_EQ(rgba([](SDF::Obj& dict) {
              PutNumbers(dict, "Mask", {0, 10, 0, 20, 30, 30});
            }),
            (Bytes{64, 32, 0, 255, 0, 0, 0, 0}));
  // One pair is too few for three components, so this key hides nothing.
  EXPECT_EQ(rgba([](SDF::Obj& dict) { PutNumbers(dict, "Mask", {0, 255}); }), (Bytes{64, 32, 0, 255, 10, 20, 30, 255}));
  EXPECT_EQ(rgba([&](SDF::Obj& dict) {
              dict.Put("Mask", &Make(2, 1, {0x80}, [](SDF::Obj& mask) { mask.PutBool("ImageMask", true); }));
            }),
            (Bytes{0, 0, 0, 0, 10, 20, 30, 255}));
  // The colours were blended with a black matte, which is undone by dividing by the opacity: 64 *
  // 255 / 128 gives 128, and 32 gives 64.
  EXPECT_EQ(rgba([&](SDF::Obj& dict) {
              SDF::Obj& mask = soft_mask(2, {128, 255});
              PutNumbers(mask, "Matte", {0, 0, 0});
              dict.Put("SMask", &mask);
            }),
            (Bytes{128, 64, 0, 128, 10, 20, 30, 255}));
  // A mask narrower than the image is stretched over it, so both pixels get 7.
  EXPECT_EQ(rgba([&](SDF::Obj& dict) { dict.Put("SMask", &soft_mask(1, {7})); }), (Bytes{64, 32, 0, 7, 10, 20, 30, 7}));
  EXPECT_THROW(rgba([&](SDF::Obj& dict) { dict.Put("SMask", &soft_mask(2, data, "DeviceRGB")); }), Common::Exception);
}

TEST_F(PixelFilters, SoftMaskGivesWayToAStencil) {
  const Image image(&Make(2, 1, {1, 2}, [&](SDF::Obj& dict) {
    dict.PutName("ColorSpace", "DeviceGray");
    dict.Put("SMask", &Make(2, 1, {255, 0}, [](SDF::Obj& mask) { mask.PutName("ColorSpace", "DeviceGray"); }));
  }));
  // Called on a second Image of the same stream: the change must show through the first one.
  Image(image).SoftMaskToStencilMask();
  EXPECT_FALSE(image.GetSoftMask());
  // Just the top two bits are samples; the rest of the byte is padding.
  EXPECT_EQ(Read(std::move(*Image(image.GetMask()).GetImageData()))[0] & 0xC0, 0x40);  // 1 hides
}

// Keys are in the samples' own units.
TEST_F(PixelFilters, ColorKeyOfPackedSamples) {
  const Image image(&Make(4, 1, {0x1B}, [](SDF::Obj& dict) {
    dict.PutName("ColorSpace", "DeviceGray");
    dict.PutNumber("BitsPerComponent", 2);
    PutNumbers(dict, "Mask", {1, 2});
  }));
  // 0x1B holds 0, 1, 2, 3, and the key hides 1 and 2. Compared after scaling to 85 and 170, they
  // would miss the range. Opacity follows each sample.
  EXPECT_EQ(Read(Image2DeviceN(image)), (Bytes{0, 255, 0, 0, 0, 0, 255, 255}));
}

TEST_F(PixelFilters, CMYK) {
  const Bytes data = {0, 0, 0, 0, 1, 2, 3, 4};
  const auto make = [&](bool has_key) {
    return Image(&Make(2, 1, data, [&](SDF::Obj& dict) {
      dict.PutName("ColorSpace", "DeviceCMYK");
      if (has_key) PutNumbers(dict, "Mask", {0, 0, 0, 0, 0, 0, 0, 0});
    }));
  };
  EXPECT_EQ(Read(Image2CMYK(make(false))), data);
  const Image keyed = make(true);
  EXPECT_EQ(Read(Image2CMYKA(ImageSamples(keyed), keyed.GetMask())), (Bytes{0, 0, 0, 0, 0, 1, 2, 3, 4, 255}));
}

}  // namespace
}  // namespace qox::PDF
