/*
 * Fits a chain of cubic Bézier segments to a row of points. FitCurve takes runs of points from a
 * stack and has FitOne lay one segment over each; a run whose segment strays too far is cut in two
 * at its farthest point, and both parts go back on the stack. FitOne gives each point a parameter
 * by its distance along the polyline, solves for the two handle lengths, and may shift the
 * parameters to come closer. The lengths alone are free: the ends are points of the run, and the
 * tangents fix the directions.
 */
#include "base/values/CurveFitting.h"

namespace qox {
namespace {

using Points = std::span<const Point>;

// De Casteljau's scheme.
template <size_t N>
Point Evaluate(std::array<Point, N> curve, double t) {
  // The curve came by value, so its points serve as scratch space. On one axis, 0, 0, 6, 6 at t =
  // 0.5 becomes 0, 3, 6, then 1.5, 4.5, then 3.
  for (size_t left = N - 1; left > 0; --left)
    for (size_t i = 0; i < left; ++i) curve[i] = curve[i] * (1 - t) + curve[i + 1] * t;
  return curve[0];
}

BezierSegment WithHandles(Point start, Point end, Point start_handle, Point end_handle) {
  return {start, start + start_handle, end + end_handle, end};
}

BezierSegment WithThirds(Points points, Point start_tangent, Point end_tangent) {
  const double third = Length(points.back() - points.front()) / 3;
  return WithHandles(points.front(), points.back(), start_tangent * third, end_tangent * third);
}

// Where each point lies along the polyline, from 0 to 1.
std::vector<double> ChordParameters(Points points) {
  std::vector<double> parameters{0};
  for (size_t i = 1; i < points.size(); ++i)
    parameters.push_back(parameters.back() + Length(points[i] - points[i - 1]));
  // Distances of 3 and 1 give 0, 0.75 and 1. When all points coincide, the parameters stay 0
  // instead of being divided by zero.
  if (const double total = parameters.back(); total > 0)
    for (double& parameter : parameters) parameter /= total;
  return parameters;
}

// The handles that come nearest to the points, by least squares.
BezierSegment Generate(Points points, const std::vector<double>& parameters, Point start_tangent, Point end_tangent) {
  const Point start = points.front(), end = points.back();
  double c00 = 0, c01 = 0, c11 = 0, x0 = 0, x1 = 0;
  for (size_t i = 0; i < points.size(); ++i) {
    const double t = parameters[i], s = 1 - t;
    const Point a0 = start_tangent * (3 * t * s * s), a1 = end_tangent * (3 * t * t * s);
    // What remains of the point once the handles have length zero; the two lengths have to make up
    // for it.
    const Point rest = points[i] - Evaluate(BezierSegment{start, start, end, end}, t);
    c00 += Dot(a0, a0);
    c01 += Dot(a0, a1);
    c11 += Dot(a1, a1);
    x0 += Dot(a0, rest);
    x1 += Dot(a1, rest);
  }
  const double determinant = c00 * c11 - c01 * c01;
  // A determinant near zero means that the equations have no dependable solution. Both lengths
  // then become 0, which leads to the thirds below when the ends differ.
  const bool is_regular = determinant >= 1e-5;
  const double first = is_regular ? (x0 * c11 - x1 * c01) / determinant : 0;
  const double second = is_regular ? (c00 * x1 - c01 * x0) / determinant : 0;
  // A negative length would turn a handle against its tangent, and a tiny one makes a kink. The
  // limit grows with the chord, so that the scale of the points does not matter here.
  const double smallest = 1e-6 * Length(end - start);
  if (first < smallest || second < smallest) return WithThirds(points, start_tangent, end_tangent);
  return WithHandles(start, end, start_tangent * first, end_tangent * second);
}

struct Error {
  double square = 0;
  size_t index;
};

Error LargestError(Points points, const BezierSegment& segment, const std::vector<double>& parameters) {
  Error largest{0, points.size() / 2};
  // The ends are left out because the segment passes through them. The index therefore has a
  // neighbour on either side, and both parts of a split are shorter than the run.
  for (size_t i = 1; i + 1 < points.size(); ++i) {
    const Point distance = Evaluate(segment, parameters[i]) - points[i];
    if (const double square = Dot(distance, distance); square >= largest.square) largest = {square, i};
  }
  return largest;
}

// One step of Newton's method towards the parameter where the curve is nearest to the point.
double Improve(const BezierSegment& segment, Point point, double t) {
  std::array<Point, 3> first;
  std::array<Point, 2> second;
  for (size_t i = 0; i < 3; ++i) first[i] = (segment[i + 1] - segment[i]) * 3;
  for (size_t i = 0; i < 2; ++i) second[i] = (first[i + 1] - first[i]) * 2;
  const Point distance = Evaluate(segment, t) - point, speed = Evaluate(first, t);
  // The derivative of Dot(distance, speed), which is zero where the curve is nearest. If it is
  // zero itself, the step would divide by it, so t stays.
  const double slope = Dot(speed, speed) + Dot(distance, Evaluate(second, t));
  return slope == 0 ? t : t - Dot(distance, speed) / slope;
}

struct Run {
  Points points;
  Point start_tangent;
  Point end_tangent;
};

// One segment for the whole run. When it stays too far away, the result is the point where to split.
size_t FitOne(const Run& run, double tolerance, BezierSegment& segment) {
  const auto& [points, start_tangent, end_tangent] = run;
  // Two points have none between them to measure or to split at, so this case also ends the
  // splitting.
  if (points.size() == 2) {
    segment = WithThirds(points, start_tangent, end_tangent);
    return 0;
  }
  std::vector<double> parameters = ChordParameters(points);
  segment = Generate(points, parameters, start_tangent, end_tangent);
  Error error = LargestError(points, segment, parameters);
  // With a tolerance of 4, a square from 4 to just below 16 gets up to four rounds of better
  // parameters.
  if (error.square < tolerance * tolerance) {
    for (int i = 0; i < 4 && error.square >= tolerance; ++i) {
      for (size_t j = 0; j < points.size(); ++j) parameters[j] = Improve(segment, points[j], parameters[j]);
      segment = Generate(points, parameters, start_tangent, end_tangent);
      error = LargestError(points, segment, parameters);
    }
  }
  // 0 can mean success because a split index is at least 1.
  return error.square < tolerance ? 0 : error.index;
}

}  // namespace

void FitCurve(Points points, Point start_tangent, Point end_tangent, double tolerance,
              std::vector<BezierSegment>& segments) {
  if (points.size() < 2) return;
  std::vector<Run> runs{{points, start_tangent, end_tangent}};  // the next one last
  while (!runs.empty()) {
    const Run run = runs.back();
    runs.pop_back();
    BezierSegment segment;
    const size_t split = FitOne(run, tolerance, segment);
    if (split == 0) {
      segments.push_back(segment);
      continue;
    }
    // Points from the split back into the first part. Neighbours at (0, 0) and (4, 0) give (-2,
    // 0), then (-1, 0) at unit length; coinciding neighbours leave it zero.
    Point tangent = (run.points[split - 1] - run.points[split + 1]) * 0.5;
    if (const double length = Length(tangent); length > 0) tangent = tangent * (1 / length);
    // The later part goes in first, so that the earlier one is taken next and the segments come
    // out in order. Both parts keep the split point, and their opposite tangents make the joint
    // smooth: five points split at 2 give 0 to 2 and 2 to 4.
    runs.push_back({run.points.subspan(split), tangent * -1, run.end_tangent});
    runs.push_back({run.points.first(split + 1), run.start_tangent, tangent});
  }
}

}  // namespace qox
