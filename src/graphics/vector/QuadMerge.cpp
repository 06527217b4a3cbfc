/*
 * Joins, grows and reorders quads that may be turned. Merging and covering share one path: the
 * edges are averaged into a frame of two directions, the corners are expressed in that frame, and
 * the box around them is turned back into a quad. MergeQuads first tests whether the quads are
 * parallel, close and level, and changes its target only once all tests have passed; CoverQuads
 * makes no such tests.
 */
#include "graphics/vector/QuadMerge.h"

#include <limits>

namespace qox::inline Geometry {
namespace {

constexpr double kCosineOfParallels = 0.999390827;  // of 2 degrees

// The directions along the text and across it
struct Frame {
  Point along{1, 0}, across{0, 1};
};

// A zero vector stays zero, which callers take as a missing direction.
Point Normalized(Point p) noexcept {
  const double length = Length(p);
  return length > 0 ? p * (1 / length) : Point();
}

Point GetEdge(const Quad& quad, size_t i) noexcept { return Normalized(quad[(i + 1) % 4] - quad[i]); }

bool IsFlat(const Quad& quad) noexcept {
  for (size_t i = 0; i < 4; ++i) {
    if (quad[i] == quad[(i + 1) % 4]) return true;
  }
  return false;
}

// Opposite edges run in opposite ways, so subtracting one adds to the sum. Each edge has length 1
// here, so a long quad weighs no more than a short one.
void AddDirections(const Quad& quad, Frame& sum) noexcept {
  sum.along = sum.along + GetEdge(quad, 0) - GetEdge(quad, 2);
  sum.across = sum.across + GetEdge(quad, 1) - GetEdge(quad, 3);
}

// What is all but upright is upright, so that its coordinates stay as they are.
Frame FindFrame(const Quad& quad, std::span<const Quad> others) noexcept {
  Frame frame{{}, {}};
  AddDirections(quad, frame);
  for (const Quad& other : others) AddDirections(other, frame);
  frame = {Normalized(frame.along), Normalized(frame.across)};
  if (frame.along == Point()) frame.along = {-frame.across.y, frame.across.x};
  if (frame.across == Point()) frame.across = {-frame.along.y, frame.along.x};
  constexpr double kNearly = 1e-4;
  // An x within 1e-4 of 1 still allows a y of about 0.014, so the tilt has a test of its own.
  const bool is_upright = std::abs(frame.along.x - 1) < kNearly && std::abs(frame.across.y - 1) < kNearly &&
                          (std::abs(frame.along.y) < kNearly || std::abs(frame.across.x) < kNearly);
  return is_upright || Cross(frame.along, frame.across) == 0 ? Frame() : frame;
}

// Solves p = u * along + v * across for each corner, so the directions needn't be at right angles.
// Their cross product must not be 0, which FindFrame rules out.
Quad ToFrame(const Quad& quad, const Frame& frame) noexcept {
  const double area = Cross(frame.along, frame.across);
  Quad inner;
  for (size_t i = 0; i < 4; ++i) inner[i] = {Cross(quad[i], frame.across) / area, Cross(frame.along, quad[i]) / area};
  return inner;
}

void Cover(Quad& quad, std::span<const Quad> others, const Frame& frame) noexcept {
  Rect box = BoxOf(ToFrame(quad, frame));
  for (const Quad& other : others) box = Unite(box, BoxOf(ToFrame(other, frame)));
  quad = ToQuad(box, {frame.along.x, frame.along.y, frame.across.x, frame.across.y});
}

}  // namespace

bool MergeQuads(Quad& quad, const Quad& other, double tolerance) {
  if (IsFlat(quad) || IsFlat(other)) return false;
  for (size_t i = 0; i < 4; ++i) {
    if (std::abs(Dot(GetEdge(quad, i), GetEdge(other, i))) < kCosineOfParallels) return false;
  }
  const Frame frame = FindFrame(quad, {&other, 1});
  const Quad a = ToFrame(quad, frame), b = ToFrame(other, frame);
  const auto [left, right] = std::minmax(a[0].x, a[1].x);
  const auto [other_left, other_right] = std::minmax(b[0].x, b[1].x);
  // With a tolerance of 4, a gap of 3 passes and one of 5 doesn't. Where the quads overlap, the
  // gap is negative and passes.
  if (other_left - right > tolerance || left - other_right > tolerance) return false;
  const auto [bottom, top] = std::minmax(a[1].y, a[2].y);
  const auto [other_bottom, other_top] = std::minmax(b[1].y, b[2].y);
  if (std::abs(bottom - other_bottom) > tolerance / 4 || std::abs(top - other_top) > tolerance / 4) return false;
  Cover(quad, {&other, 1}, frame);
  return true;
}

void CoverQuads(Quad& quad, std::span<const Quad> others) {
  if (!others.empty()) Cover(quad, others, FindFrame(quad, others));
}

void InflateQuad(Quad& quad, double along, double across) {
  const Point length = quad[1] - quad[0], height = quad[3] - quad[0];
  Point a = Normalized(length), b = Normalized(height);
  if (a == Point()) a = {b.y, -b.x};
  if (b == Point()) b = {-a.y, a.x};
  // At a length of 10, -8 becomes -5: both ends meet in the middle and don't pass each other.
  a = a * std::max(along, -Length(length) / 2);
  b = b * std::max(across, -Length(height) / 2);
  quad = {quad[0] - a - b, quad[1] + a - b, quad[2] + a + b, quad[3] - a + b};
}

bool UncrossQuad(Quad& q) {
  const auto are_apart = [](Point a, Point b, Point from, Point to) {
    return (Cross(a - from, to - from) < 0) != (Cross(b - from, to - from) < 0);
  };
  if (!are_apart(q[0], q[3], q[1], q[2]) || !are_apart(q[1], q[2], q[3], q[0])) return false;
  // Corners (0,0), (1,0), (0,1), (1,1) become (0,1), (1,1), (1,0), (0,0), which go round the box.
  q = {q[2], q[3], q[1], q[0]};
  return true;
}

}  // namespace qox::inline Geometry
