/*
 * Checks that quads, made here by turning upright boxes, merge when they run along one line, and
 * that covering, inflating and uncrossing put their corners where they belong.
 */
#include "graphics/vector/QuadMerge.h"

#include <gtest/gtest.h>

namespace qox::inline Geometry {
namespace {

Quad At(double x, double y, double width = 1, double degrees = 0) {
  // The box is placed first and then turned about the origin, so quads of one angle with the same
  // y lie in one line.
  return ToQuad({x, y, x + width, y + 1}, Matrix2D::RotationMatrixFromDegrees(degrees));
}

void ExpectNear(const Quad& a, const Quad& b) {
  for (size_t i = 0; i < 4; ++i) EXPECT_LT(Length(a[i] - b[i]), 1e-9) << i;
}

TEST(QuadMerge, JoinsWhatRunsAlongOneLine) {
  const struct {
    const char* name;
    Quad other;
    bool joins;
  } kCases[] = {
      {"next to it", At(1, 0), true},
      {"a little further", At(1.9, 0), true},
      {"too far", At(3, 0), false},
      {"a little higher", At(1, 0.2), true},
      {"too high", At(1, 0.3), false},
      {"a little turned", At(1, 0, 1, 1), true},
      {"too much turned", At(1, 0, 1, 3), false},
      {"without width", At(1, 0, 0), false},
  };
  for (const auto& c : kCases) {
    Quad quad = At(0, 0);
    EXPECT_EQ(MergeQuads(quad, c.other, 1), c.joins) << c.name;
    // A refused merge must leave the quad as it was.
    EXPECT_EQ(quad == At(0, 0), !c.joins) << c.name;
  }
  Quad slanted = At(0, 0, 1, 30);
  ASSERT_TRUE(MergeQuads(slanted, At(1.5, 0, 1, 30), 1));
  ExpectNear(slanted, At(0, 0, 2.5, 30));
}

TEST(QuadMerge, CoversQuadsAnywhere) {
  Quad quad = At(0, 0, 1, 90);
  const Quad others[] = {At(5, 0, 1, 90), At(2, 3, 0, 90)};
  // The quad without width counts, too: it alone brings the height to 4.
  CoverQuads(quad, others);
  ExpectNear(quad, ToQuad({0, 0, 6, 4}, Matrix2D::RotationMatrixFromDegrees(90)));
}

TEST(QuadMerge, Inflates) {
  Quad quad = At(0, 0, 4, 45);
  // Shrunk by more than its height of 1, the quad collapses to its middle at 0.5 instead of
  // turning inside out.
  InflateQuad(quad, 1, -9);
  ExpectNear(quad, ToQuad({-1, 0.5, 5, 0.5}, Matrix2D::RotationMatrixFromDegrees(45)));
}

TEST(QuadMerge, PutsCornersInOrder) {
  Quad quad{{{0, 0}, {1, 0}, {0, 1}, {1, 1}}};
  EXPECT_TRUE(UncrossQuad(quad));
  EXPECT_EQ(quad, (Quad{{{0, 1}, {1, 1}, {1, 0}, {0, 0}}}));
  EXPECT_FALSE(UncrossQuad(quad));
}

}  // namespace
}  // namespace qox::inline Geometry
