/*
 * Checks the blend functions for rows of bytes against the same arithmetic in doubles. Mix
 * computes the expected colour, by component through MixComponent or on whole colours through
 * SetLum and SetSat. The first test feeds random premultiplied pixels to both and compares the
 * composited results within two steps of 255. The second pins what becomes of black ink and of a
 * single grey component.
 */
#include "render/pixel/BlendModes.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <random>

namespace qox::PDF {
namespace {

using Color = std::array<double, 3>;  // red, green, blue from 0 to 1

// The formulas of ISO 32000 for opaque colours, but for soft light's
double MixComponent(BlendMode mode, double b, double s) {
  switch (mode) {
    case BlendMode::multiply:
      return b * s;
    case BlendMode::screen:
      return b + s - b * s;
    case BlendMode::difference:
      return std::abs(b - s);
    case BlendMode::darken:
      return std::min(b, s);
    case BlendMode::lighten:
      return std::max(b, s);
    case BlendMode::color_dodge:
      // Zero is asked first, so a black backdrop stays black even under s = 1; the next condition
      // catches that s for all other b, and nothing is divided by zero.
      return b == 0 ? 0 : b >= 1 - s ? 1 : b / (1 - s);
    case BlendMode::color_burn:
      // With s = 0 the second condition holds for each b up to 1, so the division never sees a
      // zero.
      return b == 1 ? 1 : 1 - b >= s ? 0 : 1 - (1 - b) / s;
    case BlendMode::exclusion:
      return b + s - 2 * b * s;
    case BlendMode::hard_light:
      return s <= 0.5 ? 2 * b * s : MixComponent(BlendMode::screen, b, 2 * s - 1);
    case BlendMode::overlay:
      return MixComponent(BlendMode::hard_light, s, b);
    case BlendMode::soft_light:
      if (s <= 0.5) return b * (1 + (1 - b) * (2 * s - 1));
      return 8 * b <= 1 ? b * (1 + (3 - 8 * b) * (1 - b) * (2 * s - 1)) : b + (std::sqrt(b) - b) * (2 * s - 1);
    default:
      return s;
  }
}

double Lum(const Color& c) { return 0.3 * c[0] + 0.59 * c[1] + 0.11 * c[2]; }
double Sat(const Color& c) { return std::max({c[0], c[1], c[2]}) - std::min({c[0], c[1], c[2]}); }

// Shifts all components alike to reach lum, then pulls them towards l until they fit, which keeps
// the luminosity: (0, 0, 1) at 0.5 becomes (0.39, 0.39, 1.39), then about (0.44, 0.44, 1).
Color SetLum(Color c, double lum) {
  const double d = lum - Lum(c);
  for (double& x : c) x += d;
  const double l = Lum(c), low = std::min({c[0], c[1], c[2]}), high = std::max({c[0], c[1], c[2]});
  if (low < 0)
    for (double& x : c) x = l + (x - l) * l / (l - low);
  if (high > 1)
    for (double& x : c) x = l + (x - l) * (1 - l) / (high - l);
  return c;
}

// The least component goes to 0 and the greatest to sat: (0.2, 0.4, 0.6) with 0.8 gives (0, 0.4,
// 0.8). Grey has no range to stretch and becomes 0.
Color SetSat(Color c, double sat) {
  const double low = std::min({c[0], c[1], c[2]}), range = Sat(c);
  for (double& x : c) x = range > 0 ? (x - low) * sat / range : 0;
  return c;
}

Color Mix(BlendMode mode, const Color& b, const Color& s) {
  switch (mode) {
    case BlendMode::hue:
      return SetLum(SetSat(s, Sat(b)), Lum(b));
    case BlendMode::saturation:
      return SetLum(SetSat(b, Sat(s)), Lum(b));
    case BlendMode::color:
      return SetLum(s, Lum(b));
    case BlendMode::luminosity:
      return SetLum(b, Lum(s));
    default:
      return {MixComponent(mode, b[0], s[0]), MixComponent(mode, b[1], s[1]), MixComponent(mode, b[2], s[2])};
  }
}

// A colour as the pixels hold it: blue, green, red
uint8_t& At(uint8_t* pixel, int component) { return pixel[2 - component]; }

TEST(BlendModes, FollowTheFormulas) {
  std::mt19937 random(1);
  // A quarter of the draws are exactly 0 or 255, where the formulas have their special cases.
  const auto any = [&] { return static_cast<uint8_t>(random() % 4 ? random() : random() % 2 * 255); };
  for (int mode = 1; mode <= static_cast<int>(BlendMode::color); ++mode) {
    const auto blend = static_cast<BlendMode>(mode);
    const BlendFunctions& functions = GetBlendFunctions(blend, 3);
    double worst = 0;
    for (int round = 0; round < 20000; ++round) {
      // Opaque, and half of the time premultiplied by any alpha
      const double backdrop_alpha = round % 2 ? 1 : any() / 255., source_alpha = round % 2 ? 1 : any() / 255.;
      uint8_t pixel[4], source[4];
      Color b, s;
      const auto make = [&](uint8_t* p, Color& c, double alpha) {
        p[3] = static_cast<uint8_t>(std::lround(alpha * 255));
        for (int i = 0; i < 3; ++i) {
          At(p, i) = static_cast<uint8_t>(std::lround(any() * alpha));
          // Taken back from the rounded byte, so that the formula starts from what mix_row really
          // gets; zero alpha means no colour and no division.
          c[i] = p[3] ? At(p, i) / 255. / alpha : 0;
        }
      };
      make(pixel, b, backdrop_alpha);
      make(source, s, source_alpha);
      const Color mixed = Mix(blend, b, s);
      functions.mix_row(pixel, source, 1, 3);
      EXPECT_NEAR(pixel[3], 255 * (1 - (1 - backdrop_alpha) * (1 - source_alpha)), 1);
      for (int i = 0; i < 3; ++i) {
        // Backdrop alone, source alone, and the mixed colour where both overlap; for opaque pixels
        // just the last part is left.
        const double expected = (1 - source_alpha) * backdrop_alpha * b[i] +
                                (1 - backdrop_alpha) * source_alpha * s[i] + source_alpha * backdrop_alpha * mixed[i];
        worst = std::max(worst, std::abs(At(pixel, i) - 255 * expected));
      }
    }
    EXPECT_LE(worst, 2) << "mode " << mode;
  }
}

// Black ink follows the colour that gives the luminosity; elsewhere hue and the like count as Normal.
TEST(BlendModes, OfOtherComponents) {
  uint8_t source[5] = {255, 255, 255, 100, 255};
  // The source has black 100 and the pixel 30: luminosity takes the source's, colour keeps the
  // pixel's.
  for (const auto& [mode, black] : {std::pair(BlendMode::luminosity, 100), std::pair(BlendMode::color, 30)}) {
    uint8_t pixel[5] = {200, 10, 60, 30, 255};
    GetBlendFunctions(mode, 4).mix_row(pixel, source, 1, 4);
    EXPECT_EQ(pixel[3], black);
  }
  uint8_t grey[2] = {10, 255}, light[2] = {90, 255};
  GetBlendFunctions(BlendMode::hue, 1).mix_row(grey, light, 1, 1);
  EXPECT_EQ(grey[0], 90);
}

}  // namespace
}  // namespace qox::PDF
