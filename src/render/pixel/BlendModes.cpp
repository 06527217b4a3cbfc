// A blend mode says what two opaque colours make of each other: B(b, s), of a backdrop b and a source s, from 0 for
// dark to 1 for light.
//
//   Multiply      b s                          Difference   |b - s|
//   Screen        b + s - b s                  Exclusion    b + s - 2 b s
//   Darken        min(b, s)                    Hard light   2 b s for s < 1/2, else Screen(b, 2 s - 1)
//   Lighten       max(b, s)                    Overlay      Hard light with b and s exchanged
//   Colour dodge  b / (1 - s), at most 1       Soft light   b + (2 s - 1) b (1 - b)              for s < 1/2
//   Colour burn   1 - (1 - b) / s, at least 0               b + (2 s - 1) b (1 - b) (3 - 8 b)    for b <= 1/8
//                                                           b + (2 s - 1) (sqrt(b) - b)          else
//
// Where they are translucent, with the alphas ab and as, each also shows where the other one isn't:
//
//   result = (1 - as) ab b + (1 - ab) as s + ab as B(b, s)        alpha = ab + as - ab as
//
// The functions for one component get the products d = ab b and s = as s, their alphas da and sa, all as bytes, and
// calculate the sum without going back to b and s. That is why 1 is often written as da or sa.
//
// Hue, saturation, colour and luminosity take these properties of one colour and the others of the other one:
//
//   luminosity = 0.30 red + 0.59 green + 0.11 blue        saturation = largest - smallest component
#include "render/pixel/BlendModes.h"

#include <cmath>

#include "render/pixel/PixelBlock.h"

namespace qox::PDF {
namespace {

// What shows of the two colours where the other one isn't
uint32_t Uncovered(uint32_t d, uint32_t s, uint32_t da, uint32_t sa) { return d * (255 - sa) + s * (255 - da); }
uint8_t Rounded(uint32_t sum) { return ToByteClamped(Div255(sum)); }

uint8_t Normal(uint32_t d, uint32_t s, uint32_t, uint32_t sa) { return ToByteClamped(s + Div255(d * (255 - sa))); }

uint8_t Multiply(uint32_t d, uint32_t s, uint32_t da, uint32_t sa) { return Rounded(s * d + Uncovered(d, s, da, sa)); }

uint8_t Screen(uint32_t d, uint32_t s, uint32_t, uint32_t) { return UnionByte(d, s); }

uint8_t ScreenTwice(uint32_t d, uint32_t s, uint32_t da, uint32_t sa) {
  return Rounded(sa * da - 2 * (da - d) * (sa - s) + Uncovered(d, s, da, sa));
}

uint8_t HardLight(uint32_t d, uint32_t s, uint32_t da, uint32_t sa) {
  return 2 * s < sa ? Rounded(2 * s * d + Uncovered(d, s, da, sa)) : ScreenTwice(d, s, da, sa);
}

uint8_t Overlay(uint32_t d, uint32_t s, uint32_t da, uint32_t sa) { return HardLight(s, d, sa, da); }

uint8_t Darken(uint32_t d, uint32_t s, uint32_t da, uint32_t sa) {
  return Rounded(std::min(s * da, d * sa) + Uncovered(d, s, da, sa));
}

uint8_t Lighten(uint32_t d, uint32_t s, uint32_t da, uint32_t sa) {
  return Rounded(std::max(s * da, d * sa) + Uncovered(d, s, da, sa));
}

uint8_t ColorDodge(uint32_t d, uint32_t s, uint32_t da, uint32_t sa) {
  const uint32_t uncovered = Uncovered(d, s, da, sa);
  if (d == 0) return Rounded(uncovered);
  if (s >= sa || s * da + d * sa >= sa * da) return Rounded(sa * da + uncovered);
  return Rounded(sa * (d * sa) / (sa - s) + uncovered);
}

uint8_t ColorBurn(uint32_t d, uint32_t s, uint32_t da, uint32_t sa) {
  const uint32_t uncovered = Uncovered(d, s, da, sa), light = d * sa + s * da;
  if (d == da) return Rounded(sa * da + uncovered);  // white stays white
  if (s == 0 || light <= sa * da) return Rounded(uncovered);
  return Rounded(sa * (light - sa * da) / s + uncovered);
}

uint8_t SoftLight(uint32_t d, uint32_t s, uint32_t da, uint32_t sa) {
  const double S = s / 255., D = d / 255., As = sa / 255., Ad = da / 255., m = D / Ad, contrast = 2 * S - As;
  const double uncovered = S * (1 - Ad) + D * (1 - As);
  double mixed;
  if (contrast < 0)
    mixed = D * (As + (1 - m) * contrast);
  else if (Ad >= 8 * D)
    mixed = D * (As + (3 - 8 * m) * (1 - m) * contrast);
  else
    mixed = D * As + (std::sqrt(m) * Ad - D) * contrast;
  return static_cast<uint8_t>(std::clamp((mixed + uncovered) * 255 + 0.5, 0., 255.));
}

uint8_t Difference(uint32_t d, uint32_t s, uint32_t da, uint32_t sa) {
  return static_cast<uint8_t>(s + d - 2 * Rounded(std::min(s * da, d * sa)));
}

uint8_t Exclusion(uint32_t d, uint32_t s, uint32_t, uint32_t) { return Rounded(255 * (s + d) - 2 * s * d); }

template <auto kMix>
void MixRow(uint8_t* pixels, const uint8_t* colors, int32_t count, int n) {
  for (; count > 0; --count, pixels += n + 1, colors += n + 1) {
    const uint32_t sa = colors[n], da = pixels[n];
    if (sa == 0) continue;
    if (da == 0) {
      std::memcpy(pixels, colors, static_cast<size_t>(n) + 1);
      continue;
    }
    for (int i = 0; i < n; ++i) pixels[i] = kMix(pixels[i], colors[i], da, sa);
    pixels[n] = UnionByte(sa, da);
  }
}

// Almost everything is painted so.
void MixNormalRGB(uint8_t* pixels, const uint8_t* colors, int32_t count, int) {
  for (; count >= PixelBlock::kPixels; count -= PixelBlock::kPixels) {
    PixelBlock::Load(colors).PaintOn(pixels);
    pixels += PixelBlock::kBytes;
    colors += PixelBlock::kBytes;
  }
  for (; count > 0; --count, pixels += 4, colors += 4) {
    const uint32_t alpha = colors[3];
    if (alpha == 255 || pixels[3] == 0) {
      if (alpha) std::memcpy(pixels, colors, 4);
    } else if (alpha) {
      (FourBytes::Load(colors) + FourBytes::Load(pixels).Scaled(255 - alpha)).Store(pixels);
    }
  }
}

// Colours of three components from 0 to 255, not premultiplied: blue, green, red. Steps between may leave this range.
struct Color {
  float c[3];

  float Min() const { return std::min({c[0], c[1], c[2]}); }
  float Max() const { return std::max({c[0], c[1], c[2]}); }
  float Saturation() const { return Max() - Min(); }
  float Luminosity() const { return (28 * c[0] + 151 * c[1] + 77 * c[2]) / 256; }
  // What differs from a grey of this luminosity is scaled, and the luminosity replaced.
  Color Scaled(float factor, float luminosity) const {
    const float lum = Luminosity();
    const auto scale = [&](float x) { return luminosity + (x - lum) * factor; };
    return {{scale(c[0]), scale(c[1]), scale(c[2])}};
  }
};

// Colours that don't exist with this luminosity lose saturation.
Color SetLum(const Color& color, float lum) {
  const Color moved = color.Scaled(1, lum);
  float fit = 1;
  if (moved.Min() < 0) fit = std::min(fit, lum / (lum - moved.Min()));
  if (moved.Max() > 255) fit = std::min(fit, (255 - lum) / (moved.Max() - lum));
  return fit < 1 ? moved.Scaled(fit, lum) : moved;
}

// The hue of one colour with the saturation of another one
Color SetSat(const Color& color, const Color& other, float lum) {
  const float saturation = color.Saturation();
  return SetLum(saturation > 0 ? color.Scaled(other.Saturation() / saturation, lum) : color, lum);
}

Color Hue(const Color& d, const Color& s) { return SetSat(s, d, d.Luminosity()); }
Color Saturation(const Color& d, const Color& s) { return SetSat(d, s, d.Luminosity()); }
Color HueAndSaturation(const Color& d, const Color& s) { return SetLum(s, d.Luminosity()); }
Color Luminosity(const Color& d, const Color& s) { return SetLum(d, s.Luminosity()); }

template <auto kMix, bool kBlackOfSource = false>
void MixColorRow(uint8_t* pixels, const uint8_t* colors, int32_t count, int n) {
  // What cyan ink leaves of the light plays the part of red.
  const int blue = n == 4 ? 2 : 0, red = 2 - blue;
  for (; count > 0; --count, pixels += n + 1, colors += n + 1) {
    const uint32_t sa = colors[n], da = pixels[n];
    if (sa == 0) continue;
    if (da == 0) {
      std::memcpy(pixels, colors, static_cast<size_t>(n) + 1);
      continue;
    }
    const auto read = [&](const uint8_t* p) {
      const auto component = [&](int i) { return std::min(p[i] * (255.f / p[n]), 255.f); };
      return Color{{component(blue), component(1), component(red)}};
    };
    const Color mixed = kMix(read(pixels), read(colors));
    const uint8_t* const black = kBlackOfSource ? colors : pixels;
    const float result[4] = {mixed.c[blue], mixed.c[1], mixed.c[red], n == 4 ? black[3] * 255.f / black[4] : 0};
    const uint32_t both = Div255(sa * da);
    const uint8_t alpha = UnionByte(sa, da);
    for (int i = 0; i < n; ++i) {
      const auto c = static_cast<uint32_t>(std::clamp(result[i], 0.f, 255.f) + 0.5f);
      const uint32_t sum = Div255(c * both) + Rounded(Uncovered(pixels[i], colors[i], da, sa));
      pixels[i] = static_cast<uint8_t>(std::min<uint32_t>(sum, alpha));
    }
    pixels[n] = alpha;
  }
}

template <auto kMix>
constexpr BlendFunctions kSeparable{kMix, MixRow<kMix>};
template <auto kMix, bool kBlackOfSource = false>
constexpr BlendFunctions kOfColors{Normal, MixColorRow<kMix, kBlackOfSource>};
constexpr BlendFunctions kNormalRGB{Normal, MixNormalRGB};

}  // namespace

const BlendFunctions& GetBlendFunctions(BlendMode mode, int components) noexcept {
  const bool has_hue = components == 3 || components == 4;
  switch (mode) {
    case BlendMode::multiply:
      return kSeparable<Multiply>;
    case BlendMode::screen:
      return kSeparable<Screen>;
    case BlendMode::difference:
      return kSeparable<Difference>;
    case BlendMode::darken:
      return kSeparable<Darken>;
    case BlendMode::lighten:
      return kSeparable<Lighten>;
    case BlendMode::color_dodge:
      return kSeparable<ColorDodge>;
    case BlendMode::color_burn:
      return kSeparable<ColorBurn>;
    case BlendMode::exclusion:
      return kSeparable<Exclusion>;
    case BlendMode::hard_light:
      return kSeparable<HardLight>;
    case BlendMode::overlay:
      return kSeparable<Overlay>;
    case BlendMode::soft_light:
      return kSeparable<SoftLight>;
    case BlendMode::luminosity:
      if (has_hue) return kOfColors<Luminosity, true>;
      break;
    case BlendMode::hue:
      if (has_hue) return kOfColors<Hue>;
      break;
    case BlendMode::saturation:
      if (has_hue) return kOfColors<Saturation>;
      break;
    case BlendMode::color:
      if (has_hue) return kOfColors<HueAndSaturation>;
      break;
    default:
      break;
  }
  return components == 3 ? kNormalRGB : kSeparable<Normal>;
}

}  // namespace qox::PDF
