#include <gtest/gtest.h>

#include <limits>
#include <random>

#include "base/values/Matrix2D.h"
#include "base/values/Rect.h"

namespace qox {

using Common::Matrix2D;
using PDF::DeviceRect;
using PDF::IntRect;
using PDF::Rect;

namespace {

void ExpectNear(const Matrix2D& m, const Matrix2D& n, double tolerance = 1e-12) {
  for (const auto member :
       {&Matrix2D::m_a, &Matrix2D::m_b, &Matrix2D::m_c, &Matrix2D::m_d, &Matrix2D::m_h, &Matrix2D::m_v})
    ASSERT_NEAR(m.*member, n.*member, tolerance) << m.ToString() << " and " << n.ToString();
}

void ExpectSame(const Rect& r, const Rect& s) {
  EXPECT_TRUE(r.x1 == s.x1 && r.y1 == s.y1 && r.x2 == s.x2 && r.y2 == s.y2)
      << r.x1 << ' ' << r.y1 << ' ' << r.x2 << ' ' << r.y2;
}

}  // namespace

TEST(Matrix2D, ComposesAndInverts) {
  Matrix2D m(2, 0, 0, 2, 1, 1);
  m.PostTranslate(5, 7);
  EXPECT_EQ(m, Matrix2D(2, 0, 0, 2, 11, 15));
  m.Translate(5, 7);
  EXPECT_EQ(m, Matrix2D(2, 0, 0, 2, 16, 22));
  Matrix2D scaled(1, 1, 1, 1, 4, 5);
  scaled.Scale(2, 3);
  EXPECT_EQ(scaled, Matrix2D(2, 2, 3, 3, 4, 5));

  const Matrix2D skewed(1, 2, 3, 5, 7, 11);
  ExpectNear(skewed * skewed.Inverse(), {});
  EXPECT_EQ(Matrix2D(1, 2, 2, 4, 5, 6).Inverse(), Matrix2D());
  ExpectNear(Matrix2D::RotationMatrixFromDegrees(450), {0, -1, 1, 0});
  EXPECT_EQ(Matrix2D(0.5, 0, 0, 2, 100, 1234567).ToString(), "<0.5, 0, 0, 2, 100, 1.23457e+06>");
}

TEST(Matrix2D, DecomposesKnownMatrices) {
  const Matrix2D identity;
  const struct {
    Matrix2D matrix, scale, rotation;
  } cases[] = {
      {{}, {}, {}},
      {{-1, 0, 0, -1}, {-1, 0, 0, -1}, {}},
      {{-1, 0, 0, 1, 3, 4}, {-1, 0, 0, 1}, {}},
      {{0, 1, 1, 0}, {-1, 0, 0, -1}, {0, -1, -1, 0}},
      {{0, 2, -2, 0}, {2, 0, 0, 2}, {0, 1, -1, 0}},
  };
  for (const auto& c : cases) {
    Matrix2D scale, shear, rotation, translation;
    EXPECT_TRUE(c.matrix.Decompose(scale, shear, rotation, translation)) << c.matrix.ToString();
    EXPECT_EQ(scale, c.scale) << c.matrix.ToString();
    EXPECT_EQ(shear, identity) << c.matrix.ToString();
    EXPECT_EQ(rotation, c.rotation) << c.matrix.ToString();
    EXPECT_EQ(translation, Matrix2D(1, 0, 0, 1, c.matrix.m_h, c.matrix.m_v));
  }
  Matrix2D out;
  EXPECT_FALSE(Matrix2D(1, 0, 0, 0).Decompose(out, out, out, out));
}

TEST(Matrix2D, DecomposedPartsGiveTheMatrixBack) {
  std::mt19937 random(1);
  std::uniform_real_distribution<double> entry(-10, 10);
  for (int i = 0; i < 20000; ++i) {
    const Matrix2D m(entry(random), entry(random), entry(random), entry(random), entry(random), entry(random));
    Matrix2D scale, shear, rotation, translation;
    if (!m.Decompose(scale, shear, rotation, translation)) {
      ASSERT_LT(std::abs(m.m_a * m.m_d - m.m_b * m.m_c), 1e-6);
      continue;
    }
    ASSERT_NO_FATAL_FAILURE(ExpectNear(translation * rotation * shear * scale, m, 1e-8));
    ASSERT_NO_FATAL_FAILURE(
        ExpectNear(rotation * Matrix2D(rotation.m_a, rotation.m_c, rotation.m_b, rotation.m_d), {}, 1e-9));
  }
}

TEST(Rect, ComparesAndRounds) {
  EXPECT_TRUE(AlmostEqual(1, 1 + 0x1p-52));
  EXPECT_FALSE(AlmostEqual(1, 1 + 0x1p-50));
  EXPECT_FALSE(AlmostEqual(1e-300, 0));
  EXPECT_FALSE(AlmostEqual(1e-20, -1e-20));
  EXPECT_EQ(Round(-2.5), -3);
  EXPECT_EQ(RoundHalfUp(-2.5), -2);
  EXPECT_EQ(FloorMagnitude(-2.5), -2);
  EXPECT_EQ(CeilMagnitude(-2.5), -3);
}

TEST(Rect, IntersectsGrowsAndTransforms) {
  Rect r;
  EXPECT_FALSE(r.IntersectRect({0, 0, 10, 10}, {10, 0, 20, 10}));
  ExpectSame(r, {0, 0, 0, 0});
  EXPECT_TRUE(r.IntersectRect({0, 0, 10, 10}, {15, 15, 5, 5}));
  ExpectSame(r, {5, 5, 10, 10});
  r = {10, 20, 0, 0};
  r.AddPoint(-1, 30);
  ExpectSame(r, {10, 30, -1, 0});
  r = {-2.5, 1.5, 3.2, 4.0};
  r.SnapToIntegers();
  ExpectSame(r, {-2, 1, 4, 4});
  ExpectSame(Rect(0, 0, 10, 20).Transform({0, 1, -1, 0}), {-20, 0, 0, 10});
  ExpectSame(Rect(10, 20, 0, 0).Transform({}), {10, 20, 0, 0});
}

TEST(Rect, ConvertsToWholeUnits) {
  EXPECT_EQ(Rect(10, 10, 21, 21).ToDeviceRect(), (DeviceRect{9, 9, 13, 13}));
  EXPECT_EQ(Rect(10, 10, 20, 20).ToDeviceRectSnapped(), (DeviceRect{10, 10, 10, 10}));
  EXPECT_EQ(Rect(10.3, 10.3, 20.7, 20.7).ToDeviceRectSnapped(), (DeviceRect{10, 10, 11, 11}));
  EXPECT_EQ(Rect(-2.5, -2.5, 2.5, 2.5).ToIntRect(), (IntRect{-2, -2, 5, 5}));

  constexpr int32_t kMax = std::numeric_limits<int32_t>::max();
  EXPECT_EQ(Rect(0, -1e300, 1e300, 1e300).ToDeviceRectSnapped(), (DeviceRect{0, -kMax - 1, kMax, kMax}));
}

}  // namespace qox
