// make_ink_grid PROFILE.icc GRID: what 17 amounts of each ink, from none to all, look like on a screen. The library
// finds the colours between them, which saves it the making of such a grid. Three numbers of 16 bits a colour: red,
// green and blue; black changes the fastest, then yellow, magenta and cyan. One more number lets the library read four
// at once, also from the last colour.
#include <lcms2.h>

#include <cmath>
#include <cstdio>
#include <vector>

int main(int argc, char** argv) {
  constexpr int kSteps = 17;
  if (argc != 3) return 2;
  const cmsHPROFILE inks = cmsOpenProfileFromFile(argv[1], "r"), screen = cmsCreate_sRGBProfile();
  const cmsHTRANSFORM transform =
      inks ? cmsCreateTransform(inks, TYPE_CMYK_16, screen, TYPE_RGB_16, INTENT_PERCEPTUAL, cmsFLAGS_NOOPTIMIZE)
           : nullptr;
  if (!transform) return 1;
  const auto amount = [](int step) { return static_cast<cmsUInt16Number>(std::lround(step * 65535. / (kSteps - 1))); };
  std::vector<cmsUInt16Number> colors;
  for (int c = 0; c < kSteps; ++c)
    for (int m = 0; m < kSteps; ++m)
      for (int y = 0; y < kSteps; ++y)
        for (int k = 0; k < kSteps; ++k) {
          const cmsUInt16Number cmyk[]{amount(c), amount(m), amount(y), amount(k)};
          cmsUInt16Number rgb[3];
          cmsDoTransform(transform, cmyk, rgb, 1);
          colors.insert(colors.end(), rgb, rgb + 3);
        }
  cmsDeleteTransform(transform);
  cmsCloseProfile(inks);
  cmsCloseProfile(screen);
  colors.push_back(0);
  colors[0] = colors[1] = colors[2] = 65535;  // paper without inks is white
  std::FILE* const file = std::fopen(argv[2], "wb");
  const bool written = file && std::fwrite(colors.data(), 2, colors.size(), file) == colors.size();
  return file && std::fclose(file) == 0 && written ? 0 : 1;
}
