// bench_vector: shapes, glyphs and strokes into covers, against FreeType's rasterizer
#include <ft2build.h>
#include FT_OUTLINE_H

#include <numbers>
#include <random>
#include <vector>

#include "Ratio.h"
#include "graphics/vector/PathAdaptors.h"
#include "graphics/vector/PathStorage.h"
#include "graphics/vector/ScanlineRasterizer.h"
#include "graphics/vector/StrokeGenerator.h"

using namespace qox;
using namespace qox::PDF;

namespace {

// Builds several paths and has each one rasterized repeatedly by ScanlineRasterizer and by
// FreeType, within a square of kSize pixels. Compare converts the path to FreeType's form once,
// then times both sides, which only count the spans they get. The paths range from one large box
// to thousands of small squares and a wide set of stroked curves, so that different costs weigh
// most.
constexpr int kSize = 1500;

// A path without curves as FreeType wants it
struct Outline {
  std::vector<FT_Vector> points;
  std::vector<char> tags;
  // The index of each contour's last point: 23 if the first has 24 points. FreeType takes these as
  // short, which is enough for the 20,000 points of the 5000 squares.
  std::vector<short> ends;

  explicit Outline(VertexSource& source) {
    source.Rewind();
    double x, y;
    for (VertexCommand c; (c = source.Vertex(x, y)) != VertexCommand::stop;) {
      // A move_to ends the contour before it. The first one has none before it.
      if (c == VertexCommand::move_to && !points.empty()) ends.push_back(static_cast<short>(points.size() - 1));
      // FreeType counts in 1/64 pixel, so 10.5 becomes 672.
      if (IsVertex(c)) points.push_back({std::lround(x * 64), std::lround(y * 64)});
    }
    // No move_to follows the last contour, so it is ended here.
    ends.push_back(static_cast<short>(points.size() - 1));
    tags.assign(points.size(), FT_CURVE_TAG_ON);
  }
  // The result points into the vectors, so this object must outlive it.
  FT_Outline Get() {
    return {
        static_cast<short>(ends.size()), static_cast<short>(points.size()), points.data(), tags.data(), ends.data(), 0};
  }
};

// Both hand out spans and fill nothing.
void Compare(const char* name, VertexSource& path, int rounds) {
  FT_Library library;
  FT_Init_FreeType(&library);
  Outline outline(path);
  size_t ours = 0, theirs = 0;
  ScanlineRasterizer raster;
  Scanline row;
  PrintRatio(
      name,
      [&] {
        for (int i = 0; i < rounds; ++i) {
          raster.Reset({0, 0, kSize, kSize});
          raster.AddPath(path);
          if (!raster.Rewind()) return;
          while (raster.Sweep(row)) ours += row.Spans().size();
        }
      },
      [&] {
        FT_Outline o = outline.Get();
        FT_Raster_Params params{};
        // With the direct flag, spans go to gray_spans instead of a bitmap, and clip_box bounds
        // them.
        params.flags = FT_RASTER_FLAG_AA | FT_RASTER_FLAG_DIRECT | FT_RASTER_FLAG_CLIP;
        params.clip_box = {0, 0, kSize, kSize};
        params.user = &theirs;
        // FreeType wants a plain function pointer, so the lambda can't capture. The counter comes
        // in through `user`.
        params.gray_spans = [](int, int count, const FT_Span*, void* user) { *static_cast<size_t*>(user) += count; };
        for (int i = 0; i < rounds; ++i) FT_Outline_Render(library, &o, &params);
      });
  FT_Done_FreeType(library);
  if (ours == 0 || theirs == 0) std::puts("nothing was drawn");
}

}  // namespace

int main() {
  // The fixed seed gives the same shapes in each run.
  std::mt19937 random(1);
  // Takes one of 100,000 even steps, `to` excluded: a draw of 50000 between 0 and 1490 gives 745.
  const auto at = [&random](double from, double to) { return from + (to - from) * (random() % 100000) / 1e5; };

  PathStorage box;
  // The edges run through the middle of pixels, so the border needs partial covers.
  box.MoveTo(10.5, 10.5);
  box.LineTo(1400.5, 10.5);
  box.LineTo(1400.5, 1400.5);
  box.LineTo(10.5, 1400.5);
  box.Close();
  Compare("box", box, 200);

  PathStorage star;
  for (int i = 0; i < 41; ++i) {
    // Each step is 20/41 of a turn, about 176 degrees, so the lines pass close to the center. As
    // 20 and 41 share no factor, all 41 points are visited.
    const double angle = 2 * std::numbers::pi * i * 20 / 41;
    star.AddVertex(750 + 740 * std::cos(angle), 750 + 740 * std::sin(angle),
                   i ? VertexCommand::line_to : VertexCommand::move_to);
  }
  star.Close();
  Compare("star", star, 50);

  PathStorage glyph;  // two rings, 10 pixels high
  for (const double radius : {5., 3.5}) {
    for (int i = 0; i < 24; ++i) {
      // The inner ring runs the other way round, so the windings cancel out inside it and leave a
      // hole.
      const double angle = 2 * std::numbers::pi * i / 24 * (radius < 4 ? -1 : 1);
      glyph.AddVertex(20 + radius * std::cos(angle), 20 + radius * std::sin(angle),
                      i ? VertexCommand::line_to : VertexCommand::move_to);
    }
    glyph.Close();
  }
  Compare("small glyph", glyph, 20000);

  PathStorage squares;
  for (int i = 0; i < 5000; ++i) {
    // Up to 1490, so that a square with its 5 pixels stays within kSize.
    const double x = at(0, 1490), y = at(0, 1490);
    squares.MoveTo(x, y);
    squares.LineTo(x + 5, y);
    squares.LineTo(x + 5, y + 5);
    squares.LineTo(x, y + 5);
    squares.Close();
  }
  Compare("5000 squares", squares, 50);

  PathStorage curve;
  curve.MoveTo(750, 750);
  for (int i = 0; i < 60; ++i)
    curve.CubicTo(at(0, 1500), at(0, 1500), at(0, 1500), at(0, 1500), at(0, 1500), at(0, 1500));
  CurveConverter lines(curve);
  StrokeGenerator stroke;
  stroke.Geometry().SetWidth(3);
  GeneratorAdaptor outline(lines, stroke);
  PathStorage stored;
  // Runs the curves and the stroke once and keeps the vertices. The first comparison below thus
  // times rasterizing alone, while the second makes the stroke anew for each AddPath.
  stored.ConcatPath(outline);
  Compare("stroke, stored", stored, 50);
  Compare("stroke, made", outline, 50);
}
