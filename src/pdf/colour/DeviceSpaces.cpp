/*
 * Converts gray, RGB and CMYK colours to one another, singly and by row. Rows that keep their
 * space are copied; the others ask the colour engine or use plain arithmetic. TransformRow tells
 * whether the engine had a transform, so that its callers can fall back to repeated bytes or to
 * converting pixel by pixel.
 */
#include "pdf/colour/DeviceSpaces.h"

#include <cstring>

#include "graphics/cms/ColorManagement.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF::Color {
namespace {

// What full inks look like on top of one another. Bit 0 of the index is black, bit 3 is cyan.
constexpr double kOverprints[16][3] = {
    {1, 1, 1},
    {0.1373, 0.1216, 0.1255},
    {1, 0.949, 0},
    {0.1098, 0.102, 0},
    {0.9255, 0, 0.549},
    {0.1412, 0, 0},
    {0.9294, 0.1098, 0.1412},
    {0.1333, 0, 0},
    {0, 0.6784, 0.9373},
    {0, 0.0588, 0.1412},
    {0, 0.651, 0.3137},
    {0, 0.0745, 0},
    {0.1804, 0.1922, 0.5725},
    {0, 0, 0.0078},
    {0.2118, 0.2119, 0.2235},
    {0, 0, 0},
};

void MixInks(const double* cmyk, double* rgb) {
  double weights[16] = {1};
  for (int ink = 0, count = 1; ink < 4; ++ink, count *= 2) {
    // Runs downwards and writes the odd entry first, because the doubled list grows over entries
    // still to be read. Cyan, handled first, is shifted up to bit 3.
    for (int i = count; i-- > 0;) {
      weights[2 * i + 1] = weights[i] * cmyk[ink];
      weights[2 * i] = weights[i] * (1 - cmyk[ink]);
    }
  }
  double sums[3] = {};
  for (int i = 0; i < 16; ++i) {
    for (int k = 0; k < 3; ++k) sums[k] += weights[i] * kOverprints[i][k];
  }
  for (int k = 0; k < 3; ++k) rgb[k] = Clamp(sums[k]);
}

// False without an engine.
bool TransformRow(CMS::DeviceTransform which, const uint8_t* in, size_t size, uint8_t* out) {
  const CMS::ColorTransform* transform = Lumosa::GetDeviceTransform(which);
  if (transform) transform->TransformBytes(in, size, out);
  return transform;
}

}  // namespace

void DeviceGray::Convert(Target to, const double* in, double* out) const {
  // Read beforehand, as out may be the same array and is written before the last use.
  const double gray = *in;
  if (to == e_cmyk) {
    out[0] = out[1] = out[2] = 0;
    out[3] = 1 - gray;
  } else if (const auto* transform = to == e_rgb ? Lumosa::GetDeviceTransform(CMS::e_gray_to_rgb) : nullptr) {
    transform->Transform(in, out);
  } else {
    std::fill_n(out, to, gray);
  }
}

void DeviceGray::DoConvertRow(Target to, const uint8_t* in, size_t pixels, uint8_t* out) const {
  if (to == e_gray) {
    if (in != out) std::memcpy(out, in, pixels);
  } else if (to == e_cmyk) {
    for (size_t i = 0; i < pixels; ++i) {
      const uint8_t pixel[4] = {0, 0, 0, static_cast<uint8_t>(255 - in[i])};
      std::memcpy(out + 4 * i, pixel, 4);
    }
  } else if (!TransformRow(CMS::e_gray_to_rgb, in, pixels, out)) {
    for (size_t i = 0; i < pixels; ++i) std::memset(out + 3 * i, in[i], 3);
  }
}

void DeviceRGB::DoConvertRow(Target to, const uint8_t* in, size_t pixels, uint8_t* out) const {
  if (to == e_rgb) {
    if (in != out) std::memcpy(out, in, pixels * 3);
  } else if (to == e_gray) {
    // Works in place, since byte i is written after bytes 3 * i to 3 * i + 2 are read.
    for (size_t i = 0; i < pixels; ++i, in += 3)
      out[i] = static_cast<uint8_t>(0.299 * in[0] + 0.587 * in[1] + 0.114 * in[2]);
  } else if (!TransformRow(CMS::e_rgb_to_cmyk, in, pixels * 3, out)) {
    ConvertPixels(to, in, pixels, out);
  }
}

void DeviceCMYK::Convert(Target to, const double* in, double* out) const {
  switch (to) {
    case e_gray:
      // Cyan, magenta and yellow take the weights of red, green and blue: full cyan gives 0.701,
      // and with black 0.8 the sum passes 1 and the result is 0.
      out[0] = Clamp(1 - (Luminance(in) + in[3]));
      break;
    case e_cmyk:
      std::copy_n(in, 4, out);
      break;
    case e_rgb:
      if (const auto* transform = Lumosa::GetDeviceTransform(CMS::e_cmyk_to_rgb))
        transform->Transform(in, out);
      else
        MixInks(in, out);
      break;
  }
}

void DeviceCMYK::DoConvertRow(Target to, const uint8_t* in, size_t pixels, uint8_t* out) const {
  if (to == e_cmyk) {
    if (in != out) std::memcpy(out, in, pixels * 4);
  } else if (to == e_gray || !TransformRow(CMS::e_cmyk_to_rgb, in, pixels * 4, out)) {
    ConvertPixels(to, in, pixels, out);
  }
}

Pattern::Pattern(SDF::Obj& object) : ColorSpaceImpl(object) {
  // Without a second element the base stays empty.
  if (object.IsArray() && object.Size() >= 2) m_base = ColorSpace(object.GetAt(1));
}

}  // namespace qox::PDF::Color
