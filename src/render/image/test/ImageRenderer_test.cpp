// Images of a document, drawn on a white page: four pixels each, so that every sample can be told.
#include "render/image/ImageRenderer.h"

#include <gtest/gtest.h>

#include "pdf/content/ElementReaderImpl.h"
#include "render/page/RenderPage.h"
#include "sdf/doc/SDFDoc.h"

namespace qox::PDF {
namespace {

struct Images {
  SDF::Obj* Add(const char* name, int width, int height, const char* space, int bits, const std::string& samples) {
    SDF::Obj* image = doc->CreateIndirectStream(samples.data(), samples.size(), nullptr);
    image->PutName("Subtype", "Image");
    image->PutNumber("Width", width);
    image->PutNumber("Height", height);
    image->PutNumber("BitsPerComponent", bits);
    if (*space)
      image->PutName("ColorSpace", space);
    else
      image->PutBool("ImageMask", true);
    if (*name) names->Put(name, image);
    return image;
  }
  static void PutNumbers(SDF::Obj* image, const char* key, std::initializer_list<double> numbers) {
    SDF::Obj* array = image->PutArray(key);
    for (const double number : numbers) array->PushBackNumber(number);
  }

  // The pixels of the first row: red, green and blue, or the inks
  std::string Draw(const std::string& content, int components = 3) {
    constexpr int kWidth = 4, kHeight = 2;
    std::vector<uint8_t> bytes(kWidth * kHeight * (static_cast<size_t>(components) + 1), 255);
    PixelTarget target{bytes.data(), kWidth, kHeight, kWidth * (components + 1), components};
    ElementReaderImpl reader;
    SDF::Obj* stream = doc->CreateIndirectStream(content.data(), content.size(), nullptr);
    const IPDFElementReader::Scope scope = reader.ScopedBegin(*stream, resources);
    RenderPage page;
    page.SetErrorReport([this](const char* text) { errors += text; });
    page.Render(target, reader, {}, {0, 0, kWidth, kHeight});
    std::string text;
    for (int x = 0; x < kWidth; ++x) {
      const uint8_t* pixel = target.Pixel(x, 0);
      text += x ? " | " : "";
      for (int i = 0; i < components; ++i)
        text += (i ? "," : "") + std::to_string(components == 3   ? pixel[2 - i]
                                                : components == 4 ? 255 - pixel[i]
                                                                  : *pixel);
    }
    return text;
  }

  RefPtr<SDF::SDFDoc> doc = MakeRef<SDF::SDFDoc>();
  SDF::Obj* resources = doc->CreateIndirectDict();
  SDF::Obj* names = resources->PutDict("XObject");
  std::string errors;
};

const std::string kRGB("\x0A\x14\x1E\xC8\x00\x00\x00\xC8\x00\x00\x00\xC8", 12);
const char kPlace[] = "4 0 0 -2 0 2 cm ";  // row 0 comes first

TEST(ImageRenderer, ColoursAndMasks) {
  Images images;
  images.Add("RGB", 4, 1, "DeviceRGB", 8, kRGB);
  images.Add("CMYK", 4, 1, "DeviceCMYK", 8, std::string("\x0A\x14\x1E\x28\0\0\0\0\xFF\0\0\0\0\0\0\x64", 16));
  images.Add("Soft", 4, 1, "DeviceRGB", 8, kRGB)
      ->Put("SMask", images.Add("", 4, 1, "DeviceGray", 8, std::string("\xFF\x80\x00\xFF", 4)));
  images.Add("Explicit", 4, 1, "DeviceRGB", 8, kRGB)->Put("Mask", images.Add("", 4, 1, "", 1, "\x30"));
  images.PutNumbers(images.Add("Key", 4, 1, "DeviceRGB", 8, kRGB), "Mask", {190, 210, 0, 0, 0, 10});
  images.PutNumbers(images.Add("Decoded", 4, 1, "DeviceRGB", 8, kRGB), "Decode", {1, 0, 1, 0, 1, 0});
  images.Add("Stencil", 4, 1, "", 1, "\x50");
  images.PutNumbers(images.Add("Inverted", 4, 1, "", 1, "\x50"), "Decode", {1, 0});
  SDF::Obj* matte = images.Add("", 4, 1, "DeviceGray", 8, std::string("\xFF\x80\xFF\xFF", 4));
  images.PutNumbers(matte, "Matte", {0, 0, 0});
  images.Add("Matte", 4, 1, "DeviceRGB", 8, std::string("\x0A\x14\x1E\x40\x00\x00\x00\xC8\x00\x00\x00\xC8", 12))
      ->Put("SMask", matte);
  SDF::Obj* states = images.resources->PutDict("ExtGState");
  states->PutDict("Half")->PutNumber("ca", 0.5);
  SDF::Obj* inverse = states->PutDict("Inverse")->PutDict("TR");
  inverse->PutNumber("FunctionType", 2);
  inverse->PutNumber("N", 1);
  images.PutNumbers(inverse, "Domain", {0, 1});
  images.PutNumbers(inverse, "C0", {1});
  images.PutNumbers(inverse, "C1", {0});

  const struct {
    const char* content;
    int components;
    const char* pixels;
  } kCases[] = {
      {"/RGB Do", 3, "10,20,30 | 200,0,0 | 0,200,0 | 0,0,200"},
      {"/Half gs /RGB Do", 3, "133,138,143 | 228,128,128 | 128,228,128 | 128,128,228"},
      {"/CMYK Do", 4, "10,20,30,40 | 0,0,0,0 | 255,0,0,0 | 0,0,0,100"},
      {"/Soft Do", 3, "10,20,30 | 227,127,127 | 255,255,255 | 0,0,200"},
      {"/Explicit Do", 3, "10,20,30 | 200,0,0 | 255,255,255 | 255,255,255"},
      {"/Key Do", 3, "10,20,30 | 255,255,255 | 0,200,0 | 0,0,200"},
      {"/Decoded Do", 3, "245,235,225 | 55,255,255 | 255,55,255 | 255,255,55"},
      {"1 0 0 rg /Stencil Do", 3, "255,0,0 | 255,255,255 | 255,0,0 | 255,255,255"},
      {"1 0 0 rg /Inverted Do", 3, "255,255,255 | 255,0,0 | 255,255,255 | 255,0,0"},
      {"/Matte Do", 3, "10,20,30 | 191,127,127 | 0,200,0 | 0,0,200"},
      {"/Inverse gs /RGB Do", 3, "245,235,225 | 55,255,255 | 255,55,255 | 255,255,55"},
      {"-1 0 0 1 1 0 cm /RGB Do", 3, "0,0,200 | 0,200,0 | 200,0,0 | 10,20,30"},
  };
  for (const auto& c : kCases)
    EXPECT_EQ(images.Draw(kPlace + std::string(c.content), c.components), c.pixels) << c.content;
  EXPECT_EQ(images.errors, "");
}

// A picture shows what there is of it, and one that can't be read leaves the others alone.
TEST(ImageRenderer, DamagedImages) {
  Images images;
  images.Add("Good", 4, 1, "DeviceRGB", 8, kRGB);
  images.Add("Short", 4, 1, "DeviceRGB", 8, kRGB.substr(0, 6));
  images.Add("Empty", 4, 1, "DeviceRGB", 8, "");
  images.Add("Depth", 4, 1, "DeviceRGB", 5, kRGB);
  images.Add("Huge", 2000000000, 2000000000, "DeviceRGB", 8, kRGB);
  SDF::Obj* broken = images.Add("Broken", 4, 1, "DeviceRGB", 8, "no deflated data");
  broken->PutName("Filter", "FlateDecode");
  const std::string place(kPlace), white = "255,255,255 | 255,255,255 | 255,255,255 | 255,255,255";
  EXPECT_EQ(images.Draw(place + "/Short Do"), "10,20,30 | 200,0,0 | 255,255,255 | 255,255,255");
  for (const std::string name : {"Empty", "Depth", "Huge", "Broken"}) {
    EXPECT_EQ(images.Draw(place + "/" + name + " Do"), white) << name;
    EXPECT_EQ(images.errors.empty(), name == "Empty" || name == "Broken") << name;
    images.errors.clear();
    EXPECT_EQ(images.Draw(place + "/" + name + " Do /Good Do"), "10,20,30 | 200,0,0 | 0,200,0 | 0,0,200") << name;
    images.errors.clear();
  }
}

}  // namespace
}  // namespace qox::PDF
