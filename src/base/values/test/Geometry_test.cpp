/*
 * Checks plane geometry, curve fitting and matrices against results that can be worked out by
 * hand. Points are picked so that the answers are round or have a closed form, and the special
 * cases, such as parallel lines, empty polygons and zero-length segments, stand beside the
 * ordinary ones.
 */
#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "base/values/CurveFitting.h"
#include "base/values/Matrix3D.h"
#include "base/values/PlaneGeometry.h"

namespace qox {

TEST(PlaneGeometry, TrianglesAndLines) {
  const Point a{0, 0}, b{4, 0}, c{0, 4};
  // Both orders of the corners are tried, since the answer must not depend on which way round the
  // triangle runs.
  EXPECT_TRUE(PointInTriangle(a, b, c, {1, 1}) && PointInTriangle(a, c, b, {1, 1}));
  EXPECT_FALSE(PointInTriangle(a, b, c, {3, 3}) || PointInTriangle(a, c, b, {3, 3}));
  EXPECT_EQ(LineIntersection(a, {1, 1}, b, c), (Point{2, 2}));
  // The lines y = 0 and y = 4 are parallel and have no common point.
  EXPECT_EQ(LineIntersection(a, b, c, {9, 4}), std::nullopt);
}

TEST(PlaneGeometry, DistanceToEllipse) {
  struct Case {
    Point point;
    double a, b;
    double distance;
    Point nearest;
  };
  const double diagonal = std::sqrt(0.5);
  // The point (1, 0) lies inside on the long axis, yet its nearest point is off the axis: x = 4 *
  // 1 / (4 - 1) = 4/3. The diagonal rows start from a point on the ellipse, such as (2d, d), and
  // step along the normal by (d, 2d), whose length is the square root of 2.5.
  for (const Case& c : {
           Case{{3, 0}, 2, 1, 1, {2, 0}},
           {{0, 5}, 2, 1, 4, {0, 1}},
           {{0, -5}, 2, 1, 4, {0, -1}},
           {{-3, 0}, 1, 2, 2, {-1, 0}},
           {{1, 0}, 2, 1, std::sqrt(2.0 / 3), {4.0 / 3, std::sqrt(5.0) / 3}},
           {{2 * diagonal + diagonal, diagonal + 2 * diagonal}, 2, 1, std::sqrt(2.5), {2 * diagonal, diagonal}},
           {{-3 * diagonal, -3 * diagonal}, 1, 2, std::sqrt(2.5), {-diagonal, -2 * diagonal}},
       }) {
    const EllipseDistance found = DistancePointEllipse(c.point.x, c.point.y, c.a, c.b, 1e-9, 50);
    EXPECT_NEAR(found.distance, c.distance, 1e-6) << c.point.x << " " << c.point.y;
    EXPECT_NEAR(Length(found.nearest - c.nearest), 0, 1e-6) << c.point.x << " " << c.point.y;
  }
  // For a circle the distance is direct, 5 - 2 = 3, and needs no iteration. A true ellipse allowed
  // none reports -1.
  EXPECT_EQ(DistancePointEllipse(3, 4, 2, 2, 1e-9, 0).distance, 3);
  EXPECT_EQ(DistancePointEllipse(3, 4, 2, 1, 1e-9, 0).num_iterations, -1);
}

TEST(PlaneGeometry, SegmentsAndPolygons) {
  EXPECT_EQ(DistancePointSegment({0, 0}, {10, 0}, {5, 5}), 5);
  // The foot of the perpendicular falls before the start, so the distance is to the end point (0,
  // 0).
  EXPECT_EQ(DistancePointSegment({0, 0}, {10, 0}, {-3, 4}), 5);
  EXPECT_EQ(DistancePointSegment({0, 0}, {0, 0}, {3, 4}), 5);

  const Point square[] = {{0, 0}, {10, 0}, {10, 10}, {0, 10}};
  EXPECT_TRUE(PointInPolygon(square, {5, 5}));
  EXPECT_FALSE(PointInPolygon(square, {15, 5}));
  EXPECT_FALSE(PointInPolygon({}, {0, 0}));

  EXPECT_TRUE(SegmentsIntersect({0, 0}, {2, 2}, {0, 2}, {2, 0}));
  EXPECT_TRUE(SegmentsIntersect({0, 0}, {2, 0}, {1, 0}, {3, 0}));
  EXPECT_FALSE(SegmentsIntersect({0, 0}, {1, 0}, {2, 0}, {3, 0}));
  EXPECT_FALSE(SegmentsIntersect({0, 0}, {1, 0}, {0, 1}, {1, 1}));
  // The lines would meet at (2.5, 2.5), beyond the end of the first segment.
  EXPECT_FALSE(SegmentsIntersect({0, 0}, {1, 1}, {0, 5}, {5, 0}));

  // Only the outline counts: a segment wholly inside the ellipse does not intersect it.
  EXPECT_FALSE(SegmentIntersectsEllipse({0, -0.5}, {0, 0.5}, {2, 1}));
  EXPECT_TRUE(SegmentIntersectsEllipse({0, 0}, {0, 2}, {2, 1}));
  EXPECT_TRUE(SegmentIntersectsEllipse({0, 0}, {3, 0}, {2, 1}));
  EXPECT_FALSE(SegmentIntersectsEllipse({-1, 0}, {1, 0.1}, {2, 1}));
}

TEST(CurveFitting, FollowsThePoints) {
  const double half_turn = 3.14159265358979;
  std::vector<Point> arc;
  for (int i = 0; i <= 100; ++i)
    arc.push_back({100 * std::cos(half_turn * i / 100), 100 * std::sin(half_turn * i / 100)});
  std::vector<BezierSegment> curve;
  // Both tangents point into the curve, so the one at the end runs backwards along the arc.
  FitCurve(arc, {0, 1}, {0, 1}, 1, curve);
  ASSERT_LE(curve.size(), 4);
  EXPECT_EQ(curve.front()[0], arc.front());
  EXPECT_EQ(curve.back()[3], arc.back());
  // The weights 1, 3, 3, 1 over 8 give the Bezier point at t = 1/2, which must lie near the radius
  // of 100.
  for (const BezierSegment& s : curve) EXPECT_NEAR(Length((s[0] + s[1] * 3 + s[2] * 3 + s[3]) * 0.125), 100, 1);

  const Point corner[] = {{0, 0}, {50, 0}, {100, 0}, {100, 50}, {100, 100}};
  curve.clear();
  FitCurve(corner, {1, 0}, {0, -1}, 1, curve);
  ASSERT_GE(curve.size(), 2);
  // The fit has to split at the sharp corner, so some segment ends exactly there.
  EXPECT_TRUE(std::any_of(curve.begin(), curve.end(), [](const BezierSegment& s) { return s[3] == Point{100, 0}; }));

  const Point two[] = {{0, 0}, {9, 0}};
  curve.clear();
  FitCurve(two, {1, 0}, {-1, 0}, 1, curve);
  // Two points give a straight segment with its controls at a third of the length, 9 / 3 = 3, from
  // each end.
  EXPECT_EQ(curve, std::vector<BezierSegment>({{Point{0, 0}, {3, 0}, {6, 0}, {9, 0}}}));
}

TEST(Matrix3D, TurnsAroundEachAxis) {
  // 450 degrees equal 90 after a full turn. The last row fixes the order: its matrix is the third
  // angle's turn times the first's, so a column vector is turned by the first angle before the
  // third.
  const double angles[][3] = {{90, 0, 0}, {0, 90, 0}, {0, 0, 90}, {450, 0, 0}, {90, 0, 90}};
  const double expected[][9] = {{0, 0, 1, 0, 1, 0, -1, 0, 0},
                                {1, 0, 0, 0, 0, 1, 0, -1, 0},
                                {0, -1, 0, 1, 0, 0, 0, 0, 1},
                                {0, 0, 1, 0, 1, 0, -1, 0, 0},
                                {0, -1, 0, 0, 0, 1, -1, 0, 0}};
  for (size_t i = 0; i < std::size(angles); ++i) {
    const Matrix3D turn(angles[i][0], angles[i][1], angles[i][2]);
    for (uint32_t j = 0; j < 9; ++j) EXPECT_NEAR(turn(j / 3, j % 3), expected[i][j], 1e-12) << i << " " << j;
  }
  const Matrix flat(2, 3);
  EXPECT_EQ((flat * Matrix(3, 4)).Cols(), 4);
  EXPECT_THROW(flat * flat, Common::Exception);
  EXPECT_THROW(Matrix(2, 2).SetElementAt(0, 2, 1), Common::Exception);
}

}  // namespace qox
