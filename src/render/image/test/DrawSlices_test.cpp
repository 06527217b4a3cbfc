// Pictures made by hand are drawn without a page: what arrives in the sink is compared.
#include "render/image/DrawSlices.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <map>

#include "base/values/Point.h"
#include "graphics/vector/ScanlineRasterizer.h"
#include "render/image/CachedImage.h"
#include "render/image/TurnedRenderer.h"
#include "render/image/UprightRenderer.h"

namespace qox::PDF {
namespace {

// Makes its samples on the fly, from their place. `y` only moves forward, so a picture can be
// drawn just once and each drawing needs a new one.
struct Picture final : ImageRows {
  ImageLayout layout;
  std::function<uint8_t(uint32_t x, uint32_t y, int component)> sample;
  uint32_t y = 0, end = UINT32_MAX;
  std::string error;

  void Next(uint8_t* row) override {
    for (uint32_t x = 0; x < layout.width; ++x)
      for (int c = 0; c < layout.sample_size; ++c) *row++ = sample(x, y, c);
    ++y;
  }
  bool HasEnded() override { return y >= end; }
  const std::string& Error() const override { return error; }
};

// Notes for each pixel how often it was painted, with which cover and with which samples. Nothing
// is blended: the samples are stored as they come, even where the cover is partial, and a second
// painting replaces the first but shows in `times`.
struct Canvas final : ImageSink {
  Canvas(int width, int height, int sample_size)
      : width(width),
        height(height),
        sample_size(sample_size),
        times(width * height),
        covers(times.size()),
        bytes(times.size() * sample_size) {}
  void Paint(int32_t y, const CoverSpan& span, const uint8_t* samples) override {
    for (int i = 0; i < span.Count(); ++i) {
      const size_t at = static_cast<size_t>(y) * width + span.x + i;
      ++times[at];
      // A uniform span has a single cover for all its pixels, so only the first may be read.
      covers[at] = span.covers[span.IsUniform() ? 0 : i];
    }
    std::memcpy(&bytes[(static_cast<size_t>(y) * width + span.x) * sample_size], samples, span.Count() * sample_size);
  }
  int width, height, sample_size;
  // These must stay in this order, as `covers` and `bytes` take their sizes from `times` when they
  // are constructed.
  std::vector<int> times;
  std::vector<uint8_t> covers, bytes;
};

// Picks the renderer by the matrix: upright and mirrored pictures go to UprightRenderer, unless
// means are wanted, which it doesn't take. All others, quarter turns among them, go to
// TurnedRenderer with the outline of the picture as their shape.
void Draw(Picture& picture, const Matrix2D& to_page, Canvas& canvas, Sampling sampling = Sampling::smooth) {
  const PixelBox box{0, 0, canvas.width - 1, canvas.height - 1};
  const ImageLevels levels = ChooseLevels(picture.layout, to_page, sampling);
  const auto never = [] { return false; };
  if (to_page.m_b == 0 && to_page.m_c == 0 && sampling != Sampling::mean) {
    UprightRenderer renderer(canvas, to_page.Inverse(), canvas.sample_size, box, nullptr, sampling);
    return DrawSlices(picture, picture.layout, levels, renderer, never);
  }
  ScanlineRasterizer outline;
  outline.Reset(box.ToRect());
  const double w = picture.layout.width, h = picture.layout.height;
  // The corners of the picture, led to the page one after the other around its edge, give the
  // outline, which is cut to the canvas.
  for (const Point corner : {Point{0, 0}, Point{w, 0}, Point{w, h}, Point{0, h}}) {
    Point p = corner;
    to_page.Mult(&p.x, &p.y);
    corner == Point{0, 0} ? outline.MoveTo(p.x, p.y) : outline.LineTo(p.x, p.y);
  }
  outline.Close();
  // The renderer keeps a reference to the shape, so the shape has to be declared first and outlive
  // it.
  const ScanlineStorage shape(outline);
  TurnedRenderer renderer(canvas, to_page.Inverse(), canvas.sample_size, shape, shape.Bounds(), sampling);
  DrawSlices(picture, picture.layout, levels, renderer, never);
}

// Neighbours differ without any pattern, and each component takes its bits from one place higher,
// so samples that were mixed, shifted or swapped would show.
uint8_t Noise(uint32_t x, uint32_t y, int c) {
  return static_cast<uint8_t>((x * 2654435761u ^ y * 40503u * 65537u) >> (8 + c));
}

// Rows and columns change places, are mirrored, or stay: no sample is touched.
TEST(DrawSlices, OwnSizeIsACopy) {
  const uint32_t w = 301, h = 401;
  // The offsets bring the picture back onto the canvas: mirrored, a column centre at 0.5 goes to
  // -0.5 + 301 = 300.5. The last two are quarter turns, for which the canvas changes its sides.
  for (const Matrix2D& m : {Matrix2D(1, 0, 0, 1, 0, 0), Matrix2D(-1, 0, 0, 1, w, 0), Matrix2D(1, 0, 0, -1, 0, h),
                            Matrix2D(0, 1, -1, 0, h, 0), Matrix2D(0, -1, 1, 0, 0, w)}) {
    Picture picture;
    picture.layout = {w, h, 3};
    picture.sample = Noise;
    const bool is_turned = m.m_a == 0;
    Canvas canvas(is_turned ? h : w, is_turned ? w : h, 3);
    Draw(picture, m, canvas);
    size_t wrong = 0;
    for (uint32_t y = 0; y < h; ++y)
      for (uint32_t x = 0; x < w; ++x) {
        // The centre of a sample falls on the centre of a pixel here, so cutting off the fraction
        // finds the pixel without any doubt about rounding.
        Point p{x + 0.5, y + 0.5};
        m.Mult(&p.x, &p.y);
        const size_t at = static_cast<size_t>(p.y) * canvas.width + static_cast<size_t>(p.x);
        wrong += canvas.times[at] != 1 || canvas.covers[at] != 255;
        for (int c = 0; c < 3; ++c) wrong += canvas.bytes[at * 3 + c] != Noise(x, y, c);
      }
    EXPECT_EQ(wrong, 0u) << m.ToString();
  }
}

// Whatever the angle and the size, no pixel is left out at a seam or painted twice, and no other colour gets in.
TEST(DrawSlices, OneColourStaysOne) {
  for (const Sampling sampling : {Sampling::smooth, Sampling::mean})
    for (const double degrees : {0., 30., 90., 200.3})
      for (const double scale : {0.03, 0.3, 0.9, 1.9}) {
        const uint32_t w = 800, h = 600;
        Picture picture;
        picture.layout = {w, h, 3};
        picture.sample = [](uint32_t, uint32_t, int c) -> uint8_t { return c == 0 ? 20 : c == 1 ? 130 : 240; };
        const double size = 700;
        // Read from the right: the centre of the picture goes to the origin, is turned and scaled
        // there and then moved to the middle of the canvas. At a scale of 1.9 the picture reaches
        // beyond the canvas, at 0.03 it is just 24 by 18 pixels.
        Matrix2D m = Matrix2D(scale, 0, 0, scale, size / 2, size / 2) * Matrix2D::RotationMatrixFromDegrees(degrees) *
                     Matrix2D(1, 0, 0, 1, -(w / 2.), -(h / 2.));
        // Draw compares these with exactly 0, so no trace of rounding may be left in them.
        if (degrees == 0) m.m_b = m.m_c = 0;
        Canvas canvas(size, size, 3);
        Draw(picture, m, canvas, sampling);
        size_t missing = 0, twice = 0, other = 0;
        const Matrix2D back = m.Inverse();
        for (int y = 0; y < size; ++y)
          for (int x = 0; x < size; ++x) {
            const size_t at = static_cast<size_t>(y) * canvas.width + x;
            Point p{x + 0.5, y + 0.5};
            back.Mult(&p.x, &p.y);
            // One pixel of the page, measured in samples: at a scale of 0.3 that is 3.3. Pixels
            // this near to the edge may be covered in part and don't count as missing.
            const double margin = 1 / scale;
            const bool is_inside = p.x > margin && p.x < w - margin && p.y > margin && p.y < h - margin;
            missing += is_inside && (canvas.times[at] != 1 || canvas.covers[at] != 255);
            // Unlike the missing ones, these are counted up to the edge and beyond it.
            twice += canvas.times[at] > 1;
            other += canvas.times[at] &&
                     (canvas.bytes[at * 3] != 20 || canvas.bytes[at * 3 + 1] != 130 || canvas.bytes[at * 3 + 2] != 240);
          }
        EXPECT_EQ(missing + twice + other, 0u) << degrees << " degrees, scale " << scale << ": " << missing
                                               << " missing, " << twice << " twice, " << other << " of another colour";
      }
}

// What is drawn piece by piece looks as if the whole picture had been there.
TEST(DrawSlices, SeamsDontShow) {
  for (const Sampling sampling : {Sampling::smooth, Sampling::mean})
    for (const double degrees : {0., 30.})
      for (const double scale : {0.07, 0.4, 0.8, 1.3}) {
        const uint32_t w = 900, h = 2000;
        const auto ramp = [](uint32_t x, uint32_t y, int) {
          // The sum stays within a byte, as it is at most 199 + 49 = 248.
          return static_cast<uint8_t>(y * 200 / 2000 + x * 50 / 900);
        };
        Picture picture;
        picture.layout = {w, h, 1};
        picture.sample = ramp;
        Matrix2D m = Matrix2D(scale, 0, 0, scale, 900, 30) * Matrix2D::RotationMatrixFromDegrees(degrees);
        if (degrees == 0) m.m_b = m.m_c = 0;
        Canvas canvas(2000, 2600, 1);
        Draw(picture, m, canvas, sampling);
        const Matrix2D back = m.Inverse();
        double worst = 0;
        for (int y = 0; y < canvas.height; ++y)
          for (int x = 0; x < canvas.width; ++x) {
            Point p{x + 0.5, y + 0.5};
            back.Mult(&p.x, &p.y);
            const double margin = 2 / scale;
            if (p.x < margin || p.x > w - margin || p.y < margin || p.y > h - margin) continue;
            // The ramp without its rounding: 1000 down and 450 across give 100 + 25 = 125. Both
            // divisions of the ramp cut off their fractions, so a sample may be almost 2 lower
            // than this; the limit of 4 allows for that and for the mixing. A pixel left unpainted
            // stays 0 and is found wherever the ramp reaches 4.
            const double wanted = p.y / 10 + p.x / 18;
            worst = std::max(worst, std::abs(canvas.bytes[static_cast<size_t>(y) * canvas.width + x] - wanted));
          }
        EXPECT_LT(worst, 4) << degrees << " degrees, scale " << scale;
      }
}

TEST(DrawSlices, ReducedCheckerboardIsGrey) {
  Picture picture;
  picture.layout = {1460, 1460, 3};
  picture.sample = [](uint32_t x, uint32_t y, int) -> uint8_t { return (x + y) % 2 ? 255 : 0; };
  Canvas canvas(200, 200, 3);
  // Each pixel takes in 7.3 samples a side, which is no whole number, so that the pixels lie
  // differently on the board. Samples picked singly would be 0 or 255; only a mean over many of
  // them stays near 127.
  Draw(picture, Matrix2D(1 / 7.3, 0, 0, 1 / 7.3, 0, 0), canvas);
  double sum = 0;
  const auto [least, most] = std::minmax_element(canvas.bytes.begin(), canvas.bytes.end());
  for (const uint8_t byte : canvas.bytes) sum += byte;
  EXPECT_NEAR(sum / static_cast<double>(canvas.bytes.size()), 127, 2);
  EXPECT_GE(*least, 100);
  EXPECT_LE(*most, 155);
}

}  // namespace
}  // namespace qox::PDF
