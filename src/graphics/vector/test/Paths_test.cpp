/*
 * Checks how vector paths are built, flattened, dashed, stroked and combined. Many cases write a
 * path as text, send it through a converter, a generator or a polygon operation, and compare the
 * vertices that come out, again as text, or the area they fill. The stages hand on their vertices
 * one at a time, so they can be chained, and reading starts with a rewind. Areas come from
 * rasterizing at a large scale and are compared within a tolerance.
 */
#include <gtest/gtest.h>

#include <numbers>
#include <string>

#include "graphics/vector/BezierArc.h"
#include "graphics/vector/DashGenerator.h"
#include "graphics/vector/PathLines.h"
#include "graphics/vector/PathStorage.h"
#include "graphics/vector/PolygonBooleanOp.h"
#include "graphics/vector/ScanlineRasterizer.h"
#include "graphics/vector/ScanlineStorage.h"
#include "graphics/vector/StrokeGenerator.h"

namespace qox::inline Geometry {
namespace {

constexpr double kPi = std::numbers::pi;

// "M 0 0 L 10 0 Z"
PathStorage MakePath(const std::string& text) {
  PathStorage path;
  std::istringstream in(text);
  double x, y;
  for (char code; in >> code;) {
    if (code == 'Z') {
      path.Close();
    } else if (in >> x >> y) {
      path.AddVertex(x, y, code == 'M' ? VertexCommand::move_to : VertexCommand::line_to);
    }
  }
  return path;
}

std::string ToText(VertexSource& source) {
  constexpr const char* kNames[] = {"", "M", "L", "Q", "C"};
  std::ostringstream out;
  source.Rewind();
  double x, y;
  for (VertexCommand c; (c = source.Vertex(x, y)) != VertexCommand::stop;) {
    if (out.tellp() > 0) out << ' ';
    if (IsVertex(c)) {
      // Rounding to millionths hides small floating-point errors, so that texts can be compared
      // exactly.
      out << kNames[static_cast<int>(c)] << ' ' << std::round(x * 1e6) / 1e6 << ' ' << std::round(y * 1e6) / 1e6;
    } else {
      out << 'Z';
    }
  }
  return out.str();
}

// Of the filled path, at 100 pixels a unit
double Area(VertexSource& source) {
  TransformedPathSource pixels(source, {100, 0, 0, 100, 1000, 1000});
  ScanlineRasterizer raster;
  raster.AddPath(pixels);
  return ScanlineStorage(raster).Area() / 1e4;
}

TEST(Paths, ElementsBecomeLines) {
  // Read in turn, these take 2, 6, 2, 4, 0 and 4 numbers, 18 together. The skipped point uses up 9
  // and 10 without a vertex.
  const std::vector<uint8_t> codes{e_moveto, e_cubicto, kSkippedPoint, e_conicto, e_closepath, e_rect, e_lineto};
  std::vector<double> numbers;
  for (int i = 1; i <= 19; ++i) numbers.push_back(i);  // the last line lacks its second number
  PathStorage lines;
  AddLines({codes, numbers}, {1, 0, 0, 1, 100, 0}, lines);  // these curves are straight
  EXPECT_EQ(ToText(lines), "M 101 2 L 107 8 L 113 14 Z M 115 16 L 132 16 L 132 34 L 115 34 Z");
}

TEST(Paths, CurvesKeepWithinATolerance) {
  CurveFlattener flattener;
  const Point a{0, 0}, b{300, 900}, c{600, -900}, d{900, 0};
  for (const double scale : {0.1, 1., 10.}) {
    for (const bool has_even_steps : {false, true}) {
      flattener.SetScale(scale);
      flattener.SetEvenSteps(has_even_steps);
      std::vector<Point> points;
      flattener.AddCubic(a, b, c, d, points);
      EXPECT_EQ(points.back(), d);
      double farthest = 0;
      for (int i = 0; i <= 1000; ++i) {
        const double t = i / 1000., u = 1 - t;
        const Point p = a * (u * u * u) + b * (3 * u * u * t) + c * (3 * u * t * t) + d * (t * t * t);
        double nearest = 1e9;
        for (size_t k = 0; k < points.size(); ++k) {
          const Point from = k ? points[k - 1] : a, line = points[k] - from;
          const double at = std::clamp(Dot(p - from, line) / Dot(line, line), 0., 1.);
          nearest = std::min(nearest, Length(from + line * at - p));
        }
        farthest = std::max(farthest, nearest);
      }
      EXPECT_LT(farthest * scale, 0.5);
      // The number of points may grow with the root of the scale: 400 at scale 1, about 1265 at
      // scale 10.
      EXPECT_LT(static_cast<double>(points.size()), 400 * std::sqrt(scale) * (has_even_steps ? 20 : 1));
    }
  }
}

TEST(Paths, CurvesEndWhereTheyShould) {
  CurveFlattener flattener;
  flattener.SetScale(1e9);  // more steps than a curve may have
  std::vector<Point> points;
  // With too many steps to take, the curve shrinks to a line to its end.
  flattener.AddConic({0, 0}, {1e6, 1e6}, {2e6, 0}, points);
  EXPECT_EQ(points, (std::vector<Point>{{2e6, 0}}));
  flattener.SetScale(1);
  points.clear();
  flattener.AddCubic({0, 0}, {1, 1}, {2, 2}, {3, 3}, points);  // straight
  EXPECT_EQ(points, (std::vector<Point>{{3, 3}}));
  points.clear();
  flattener.AddCubic({0, 0}, {1e90, 1}, {2, 1e90}, {3, 3}, points);  // out of sight
  EXPECT_EQ(points, (std::vector<Point>{{3, 3}}));
}

TEST(Paths, ArcsLieOnTheirEllipse) {
  for (const bool is_large : {false, true}) {
    for (const bool is_sweep : {false, true}) {
      PathStorage path;
      path.MoveTo(3, 0);
      path.ArcTo(3, 2, 0, is_large, is_sweep, 0, 2);  // around (0, 0) or (3, 2)
      CurveConverter lines(path);
      lines.Flattener().SetScale(1000);
      // Two ellipses with these radii pass through both ends; equal flags pick the one around (3,
      // 2).
      const Point center = is_large == is_sweep ? Point{3, 2} : Point{0, 0};
      // A quarter of the ellipse, about 4.71, and the triangle of its center and both ends. The
      // small arc leaves the triangle out; the large one has three quarters and adds it: 14.14 +
      // 3.
      const double sector = kPi * 3 * 2 / 4, chord = 3;
      EXPECT_NEAR(Area(lines), (is_large ? 3 * sector + chord : sector - chord), 0.02);
      lines.Rewind();
      double x, y;
      while (lines.Vertex(x, y) != VertexCommand::stop) {
        EXPECT_NEAR(std::hypot((x - center.x) / 3, (y - center.y) / 2), 1, 1e-3);
      }
    }
  }
  PathStorage path = MakePath("M 0 0");
  path.ArcTo(1, 0, 0, false, false, 5, 5);
  // This arc ends where it begins and adds nothing. The next can't span 45 units with radii of 1
  // and becomes a line, as the one with a radius of 0 did.
  path.ArcTo(1, 1, 0, false, false, 5, 5);
  path.ArcTo(1, 1, 0, false, false, 50, 5);  // out of reach
  EXPECT_EQ(ToText(path), "M 0 0 L 5 5 L 50 5");
  path.JoinPath(BezierArc({49, 5}, 1, 1, 0, 2 * kPi));
  // The circle starts at (50, 5), where the path ends, so no item is added for its start: twelve
  // are what four cubic curves of three points take.
  EXPECT_EQ(path.Items().size(), 3u + 12);
}

TEST(Paths, DashesFollowTheirPattern) {
  const struct {
    const char* path;
    std::vector<double> pattern;
    // Where in the pattern a path begins: 6e9 + 1 counts as 1 in a period of 6 and leaves 4 units
    // of the first dash; -1 is the last unit of the gap.
    double phase;
    // A dash that begins right at the end leaves a lone move: 3 and 2 on a length of 10 start
    // dashes at 0, 5 and 10. A pattern too fine to follow leaves the path whole.
    const char* dashes;
  } kCases[] = {
      {"M 0 0 L 10 0", {3, 2}, 0, "M 0 0 L 3 0 M 5 0 L 8 0 M 10 0"},
      {"M 0 0 L 4 0 L 4 4", {5, 1}, 6e9 + 1, "M 0 0 L 4 0 L 4 0 M 4 1 L 4 4"},
      {"M 0 0 L 3 0 L 3 4 Z", {7, 100}, 0, "M 0 0 L 3 0 L 3 4 L 3 4 M 0 0"},
      {"M 0 0 L 10 0", {0, 4}, 0, "M 0 0 L 0 0 M 4 0 L 4 0 M 8 0 L 8 0 M 10 0"},
      {"M 0 0 L 3 0 M 0 1 L 3 1", {2, 2}, -1, "M 0 0 M 1 0 L 3 0 M 0 1 M 1 1 L 3 1"},
      {"M 0 0 L 1 0 L 1 1 Z", {1e-30, 1e-30}, 0, "M 0 0 L 1 0 L 1 1 Z"},
      {"M 0 0 L 1 0", {}, 0, ""},
      {"M 5 5 L 5 5 M 9 9 M 7 7 Z", {3, 2}, 4, "M 5 5 L 5 5 M 7 7 L 7 7"},  // dots
  };
  for (const auto& c : kCases) {
    PathStorage path = MakePath(c.path);
    DashGenerator generator;
    for (size_t i = 0; i < c.pattern.size(); i += 2) generator.AddDash(c.pattern[i], c.pattern[i + 1]);
    generator.SetPhase(c.phase);
    GeneratorAdaptor dashes(path, generator);
    EXPECT_EQ(ToText(dashes), c.dashes) << c.path;
    EXPECT_EQ(ToText(dashes), c.dashes) << "once more";
  }
}

TEST(Paths, StrokesCoverWhatTheyShould) {
  const struct {
    const char* path;
    LineCap cap;
    // At a right angle the two lines cover 39, as they share a square of 1. A miter adds the
    // square outside of the corner, a bevel half of it, a round join a quarter circle.
    LineJoin join;
    // A square cap adds 2 at either end, a triangle 1, a round one half a circle. The closed
    // square of 10 becomes a ring of 12 * 12 - 8 * 8 = 80.
    double area;  // of a stroke two units wide
  } kCases[] = {
      {"M 0 0 L 10 0", LineCap::butt, LineJoin::miter, 20},
      {"M 0 0 L 10 0", LineCap::square, LineJoin::miter, 24},
      {"M 0 0 L 10 0", LineCap::triangle, LineJoin::miter, 22},
      {"M 0 0 L 10 0", LineCap::round, LineJoin::miter, 20 + kPi},
      {"M 0 0 L 10 0 L 10 10", LineCap::butt, LineJoin::miter, 40},
      {"M 0 0 L 10 0 L 10 10", LineCap::butt, LineJoin::bevel, 39.5},
      {"M 0 0 L 10 0 L 10 10", LineCap::butt, LineJoin::round, 39 + kPi / 4},
      {"M 0 0 L 10 0 L 10 0 L 10 10 L 0 10 Z", LineCap::round, LineJoin::miter, 80},
      {"M 0 0 L 10 0 L 0 0", LineCap::butt, LineJoin::miter_or_bevel, 20},
      {"M 0 0 L 10 0 L 0 0", LineCap::butt, LineJoin::miter, 28},  // cut off four half widths beyond
      {"M 0 0 L 10 0 L 0 0", LineCap::butt, LineJoin::miter_or_round, 20 + kPi / 2},
      {"M 5 5 L 5 5", LineCap::round, LineJoin::miter, kPi},
      {"M 5 5 L 5 5", LineCap::square, LineJoin::miter, 0},
      {"M 5 5 L 5 5 Z", LineCap::round, LineJoin::miter, kPi},
      {"M 5 5 Z", LineCap::square, LineJoin::miter, 4},
      {"M 5 5 Z M 9 9", LineCap::butt, LineJoin::miter, 0},
  };
  for (const auto& c : kCases) {
    for (const double width : {2., -2.}) {
      PathStorage path = MakePath(c.path);
      StrokeGenerator generator;
      generator.SetCap(c.cap);
      generator.Geometry().SetWidth(width);
      generator.Geometry().scale = 100;
      generator.Geometry().line_join = c.join;
      GeneratorAdaptor outline(path, generator);
      EXPECT_NEAR(Area(outline), c.area, 0.03) << c.path << ", cap " << static_cast<int>(c.cap) << ", join "
                                               << static_cast<int>(c.join) << ", width " << width;
    }
  }
}

TEST(Paths, StrokesCanEndEarly) {
  PathStorage path = MakePath("M 0 0 L 10 0 L 10 5");
  StrokeGenerator generator;
  GeneratorAdaptor outline(path, generator);
  for (const auto& [shortening, length] : {std::pair{0., 15.}, {7., 8.}, {15., 0.}, {99., 0.}}) {
    // The adaptor refers to the generator, so the change counts from the next rewind. The default
    // width is 1, which makes the area equal to the length that is left: 15 - 7 = 8.
    generator.SetShortening(shortening);
    EXPECT_NEAR(Area(outline), length, 0.01);
  }
}

// The path's own ends and those of its dashes may look different.
TEST(Paths, DashesHaveCapsOfTheirOwn) {
  const auto area = [](double phase) {
    PathStorage path = MakePath("M 0 0 L 10 0");
    DashGenerator dashes;
    dashes.AddDash(4, 2);
    dashes.SetPhase(phase);
    GeneratorAdaptor dashed(path, dashes);
    StrokeGenerator stroke;
    stroke.Geometry().SetWidth(1);
    stroke.SetCaps(LineCap::square, {0, 0}, LineCap::triangle, {10, 0}, LineCap::butt);
    GeneratorAdaptor outline(dashed, stroke);
    return Area(outline);
  };
  // The dashes 0 to 4 and 6 to 10 are 8 long. The square cap at (0, 0) adds half a unit, the
  // triangle at (10, 0) a quarter.
  EXPECT_NEAR(area(0), 8 + 0.5 + 0.25, 0.01);
  EXPECT_NEAR(area(5), 7 + 0.25, 0.01);  // from 1 to 5 and from 7 to 10
}

TEST(Paths, PolygonsAreCombined) {
  using Op = PolygonBooleanOp::Operation;
  const struct {
    Op operation;
    double area;
  } kCases[] = {
      {Op::unite, 124}, {Op::intersect, 12}, {Op::exclusive_or, 112}, {Op::a_minus_b, 88}, {Op::b_minus_a, 24}};
  // The shapes share 2 by 6 = 12 of their 100 and 36. The diagonal line has no area, and b counts
  // as closed without a Z.
  PathStorage a = MakePath("M 0 0 L 10 0 L 10 10 L 0 10 Z M 50 50 L 60 60");
  PathStorage b = MakePath("M 8 2 L 14 2 L 14 8 L 8 8");
  for (const auto& c : kCases) {
    PolygonBooleanOp result(a, b, c.operation);
    EXPECT_NEAR(Area(result), c.area, 1e-6);
  }
  PathStorage hole = MakePath("M 4 4 L 4 6 L 6 6 L 6 4 Z");
  PolygonBooleanOp ring(a, hole, Op::a_minus_b);
  EXPECT_NEAR(Area(ring), 96, 1e-6);
  PolygonBooleanOp nothing(b, hole, Op::intersect);
  EXPECT_EQ(ToText(nothing), "");

  using Fill = PolygonBooleanOp::Fill;
  PathStorage twice = MakePath("M 0 0 L 10 0 L 10 10 L 0 10 Z M 0 0 L 10 0 L 10 10 L 0 10 Z");
  // By winding, the doubled square counts once; even and odd would cancel it out.
  PolygonBooleanOp once(twice, hole, Op::a_minus_b, Fill::non_zero);
  EXPECT_NEAR(Area(once), 96, 1e-6);
  PathStorage lines = MakePath("M 0 5 L 10 5 M 4 0 L 4 -1 L 5 -1 Z");
  // Without a fill the first path is cut as lines: the part from 4 to 6 falls into the hole. The
  // triangle doesn't touch it and stays closed.
  PolygonBooleanOp cut(lines, hole, Op::a_minus_b, Fill::none);
  EXPECT_EQ(ToText(cut), "M 4 5 L 0 5 M 10 5 L 6 5 M 4 0 L 4 -1 L 5 -1 Z");
  PathStorage frame = MakePath("M 0 0 L 20 0 L 20 5 L 0 5 Z");  // has its four corners afterwards
  PolygonBooleanOp rest(frame, hole, Op::a_minus_b, Fill::none);
  // Cut open at the hole, the frame becomes one line that runs on through its old start at (0, 0).
  EXPECT_EQ(ToText(rest), "M 4 5 L 0 5 L 0 0 L 20 0 L 20 5 L 6 5");
}

}  // namespace
}  // namespace qox::inline Geometry
