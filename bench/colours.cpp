// bench_colours [FILE.icc]: rows of pictures through colour spaces against Little CMS itself
#include <lcms2.h>

#include <fstream>
#include <iterator>
#include <random>
#include <string>
#include <vector>

#include "Ratio.h"
#include "base/core/BuiltinData.h"
#include "graphics/cms/ColorManagement.h"
#include "pdf/colour/ColorSpace.h"
#include "sdf/doc/Document.h"

using namespace qox;

// Converts a made-up picture of 4000 by 1000 pixels to RGB row by row, through the library's ICC
// colour space and through a Little CMS transform. Both are built from the same profile: the
// built-in CMYK one, or the file that is given. Both read the same rows and write over the same
// single row of output.
int main(int argc, char** argv) {
  constexpr size_t kWidth = 4000, kHeight = 1000;
  const auto builtin = BuiltinCMYKProfile();
  std::string profile(builtin.begin(), builtin.end());
  if (argc > 1) {
    std::ifstream file(argv[1], std::ios::binary);
    profile.assign(std::istreambuf_iterator<char>(file), {});
  }
  Lumosa::SetColorManagement(CMS::e_lcms);
  const auto doc = MakeRef<SDF::Document>();
  const PDF::ColorSpace space = PDF::ColorSpace::CreateICC(*doc, profile.data(), profile.size());
  // Bytes in a row, at one byte for each component: 16000 for CMYK.
  const size_t stride = kWidth * space.GetComponentNum();

  // Colours that differ little from their neighbours, as in a photo
  std::mt19937 random(1);
  std::vector<uint8_t> picture(stride * kHeight), rgb(kWidth * 3);
  // Each byte is the one a row above plus -2 to 2, and the first row starts from 128. The cast
  // wraps around, so 1 - 2 becomes 255. The fixed seed gives the same picture on each run.
  for (size_t i = 0; i < picture.size(); ++i)
    picture[i] = static_cast<uint8_t>((i < stride ? 128 : picture[i - stride]) + random() % 5 - 2);

  cmsHPROFILE from = cmsOpenProfileFromMem(profile.data(), static_cast<cmsUInt32Number>(profile.size()));
  cmsHPROFILE to = cmsCreate_sRGBProfile();
  cmsHTRANSFORM transform = cmsCreateTransform(from, cmsFormatterForColorspaceOfProfile(from, 1, FALSE), to, TYPE_RGB_8,
                                               INTENT_PERCEPTUAL, 0);
  PrintRatio(
      "ICC to RGB",
      [&] {
        for (size_t y = 0; y < kHeight; ++y) space.Convert2RGB(&picture[y * stride], stride, rgb.data());
      },
      [&] {
        // Little CMS counts the row in pixels, where Convert2RGB above gets the stride.
        for (size_t y = 0; y < kHeight; ++y) cmsDoTransform(transform, &picture[y * stride], rgb.data(), kWidth);
      });
  cmsDeleteTransform(transform);
  cmsCloseProfile(to);
  cmsCloseProfile(from);
}
