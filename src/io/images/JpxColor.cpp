// The colours of JPEG 2000 pictures, turned into RGB.
#include <lcms2.h>

#include <algorithm>

#include "io/images/JpxPicture.h"

namespace qox::Filters::JPX {
namespace {

struct CloseProfile {
  void operator()(void* profile) const { cmsCloseProfile(profile); }
};
using Profile = std::unique_ptr<void, CloseProfile>;

// Lab goes through a profile that lcms builds itself, everything else through the one embedded in
// the header. The input format follows the profile's own colour space, with one byte for each
// channel. The result is null when the profile can't be opened or lcms can't make a transform of
// it; the constructor gives up a stated profile in that case.
cmsHTRANSFORM MakeTransform(const Header& header) {
  const Profile from(header.color_space == ColorSpace::e_lab
                         ? cmsCreateLab4Profile(nullptr)
                         : cmsOpenProfileFromMem(header.profile.data(), header.profile.size()));
  if (!from) return nullptr;
  const cmsColorSpaceSignature space = cmsGetColorSpace(from.get());
  const uint32_t format = COLORSPACE_SH(_cmsLCMScolorSpace(space)) | CHANNELS_SH(cmsChannelsOf(space)) | BYTES_SH(1);
  const Profile to(cmsCreate_sRGBProfile());
  return cmsCreateTransform(from.get(), format, to.get(), TYPE_RGB_8, INTENT_PERCEPTUAL, 0);
}

unsigned char Clamp(int v) { return static_cast<unsigned char>(std::clamp(v, 0, 255)); }
// Adding 127 rounds to the nearest value: 200 * 200 gives 40127 / 255 = 157.
unsigned char Multiply(int a, int b) { return static_cast<unsigned char>((a * b + 127) / 255); }

// Full range; the factors are scaled by 2^16.
void YccToRgb(const unsigned char* ycc, unsigned char* rgb) {
  // The added 2^15 is one half, so that the shift rounds. With Y = 100 and Cr = 178, red is 100 +
  // 1.402 * 50, which gives 170.
  const int y = (ycc[0] << 16) + (1 << 15), cb = ycc[1] - 128, cr = ycc[2] - 128;
  rgb[0] = Clamp((y + 91881 * cr) >> 16);
  rgb[1] = Clamp((y - 22554 * cb - 46802 * cr) >> 16);
  rgb[2] = Clamp((y + 116130 * cb) >> 16);
}

// From the usual ranges of files (a: 170 around 128, b: 200 around 96) to 1 a step around 128.
void ShiftLab(unsigned char* lab) {
  // A byte of 228 becomes 100 * 170 / 255 + 128 = 194. Lightness, in lab[0], stays as it is.
  lab[1] = Clamp((lab[1] - 128) * 170 / 255 + 128);
  lab[2] = Clamp((lab[2] - 96) * 200 / 255 + 128);
}

template <class Convert>
void ForEachPixel(unsigned char* colors, uint32_t num_colors, uint32_t width, unsigned char* rgb, Convert convert) {
  for (uint32_t x = 0; x < width; ++x, colors += num_colors, rgb += 3) convert(colors, rgb);
}

}  // namespace

void ColorConverter::Release::operator()(void* transform) const { cmsDeleteTransform(transform); }

ColorConverter::ColorConverter(const Header& header, size_t num_channels)
    : m_space(header.color_space), m_num_colors(header.NumColors()) {
  if (m_num_colors <= num_channels && (m_space == ColorSpace::e_profile || m_space == ColorSpace::e_lab)) {
    m_transform.reset(MakeTransform(header));
  }
  const bool is_usable = m_space >= 0 || m_transform;
  if (m_num_colors && m_num_colors <= num_channels && is_usable) return;
  // Reached when no space is stated, when it needs more colours than there are channels, or when
  // its profile gave no transform. A space of one colour stays grey; otherwise the first three
  // channels count as sRGB, and with fewer than three the first one counts as grey.
  m_num_colors = m_num_colors != 1 && num_channels >= 3 ? 3 : 1;
  m_space = m_num_colors == 3 ? ColorSpace::e_srgb : ColorSpace::e_slum;
}

void ColorConverter::ToRGB(unsigned char* colors, uint32_t width, unsigned char* rgb) const {
  const auto for_each = [&](auto convert) { ForEachPixel(colors, m_num_colors, width, rgb, convert); };
  switch (m_space) {
    case ColorSpace::e_lab:
      // This changes the row in place, so the same samples must not come through here twice.
      // Layer::Row fills its buffer anew before each call.
      for_each([](unsigned char* lab, unsigned char*) { ShiftLab(lab); });
      [[fallthrough]];
    case ColorSpace::e_profile:
      cmsDoTransform(m_transform.get(), colors, rgb, width);
      break;
    case ColorSpace::e_bilevel:
      for_each([](const unsigned char* gray, unsigned char* out) { std::fill_n(out, 3, ~gray[0]); });
      break;
    case ColorSpace::e_bilevel_black_is_0:
    case ColorSpace::e_slum:
      for_each([](const unsigned char* gray, unsigned char* out) { std::fill_n(out, 3, gray[0]); });
      break;
    case ColorSpace::e_cmy:
      for_each([](const unsigned char* cmy, unsigned char* out) {
        for (int i = 0; i < 3; ++i) out[i] = ~cmy[i];
      });
      break;
    case ColorSpace::e_cmyk:
      for_each([](const unsigned char* cmyk, unsigned char* out) {
        // Black darkens what each ink leaves of the light: cyan 55 and black 55 give 200 * 200 /
        // 255 = 157 for red.
        for (int i = 0; i < 3; ++i) out[i] = Multiply(255 - cmyk[i], 255 - cmyk[3]);
      });
      break;
    case ColorSpace::e_ycck:
      for_each([](const unsigned char* ycck, unsigned char* out) {
        YccToRgb(ycck, out);
        for (int i = 0; i < 3; ++i) out[i] = Multiply(out[i], 255 - ycck[3]);
      });
      break;
    case ColorSpace::e_ycbcr_1:
    case ColorSpace::e_ycbcr_2:
    case ColorSpace::e_ycbcr_3:
    case ColorSpace::e_sycc:
      for_each(YccToRgb);
      break;
    // sRGB, also as the constructor's fallback, needs no conversion: three bytes a pixel are
    // copied.
    default:
      std::copy_n(colors, size_t{3} * width, rgb);
  }
}

}  // namespace qox::Filters::JPX
