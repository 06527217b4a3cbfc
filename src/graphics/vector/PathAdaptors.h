// Sources of vertices that change what they read. A stroke with dashes is read through a chain of them:
//
//   PathStorage lines;
//   AddLines(path, {}, lines);  // PathLines.h
//   GeneratorAdaptor dashes(lines, dash_generator);
//   GeneratorAdaptor outline(dashes, stroke_generator);
//   TransformedPathSource device(outline, matrix);
//   raster.AddPath(device);
#pragma once

#include <span>
#include <vector>

#include "base/values/Matrix2D.h"
#include "base/values/Point.h"
#include "graphics/vector/CurveFlattener.h"
#include "graphics/vector/VertexSource.h"

namespace qox::inline Geometry {

// Curves become lines.
class CurveConverter final : public VertexSource {
public:
  explicit CurveConverter(VertexSource& source) : m_source(source) {}
  CurveFlattener& Flattener() noexcept { return m_flattener; }

  void Rewind() override;
  VertexCommand Vertex(double& x, double& y) override;

private:
  VertexSource& m_source;
  CurveFlattener m_flattener;
  Point m_last;
  std::vector<Point> m_points;  // of the last curve
  size_t m_next = 0;
};

class TransformedPathSource final : public VertexSource {
public:
  TransformedPathSource(VertexSource& source, const Matrix2D& matrix) : m_source(source), m_matrix(matrix) {}

  void Rewind() override { m_source.Rewind(); }
  VertexCommand Vertex(double& x, double& y) override;

private:
  VertexSource& m_source;
  Matrix2D m_matrix;
};

// Makes new vertices of one part of a path after the other: of what lies between two moves. It has no curves.
class PartGenerator {
public:
  virtual ~PartGenerator() = default;
  // Before a path: true when the generator wants to see all its parts beforehand, only to count.
  virtual bool BeginPath() { return false; }
  virtual void EndCounting() {}
  virtual void Begin(std::span<const Point> points, bool is_closed) = 0;
  virtual VertexCommand Vertex(double& x, double& y) = 0;
};

class GeneratorAdaptor final : public VertexSource {
public:
  GeneratorAdaptor(VertexSource& source, PartGenerator& generator) : m_source(source), m_generator(generator) {}

  void Rewind() override;
  VertexCommand Vertex(double& x, double& y) override;

private:
  void Restart();
  bool ReadPart();

  VertexSource& m_source;
  PartGenerator& m_generator;
  std::vector<Point> m_part;
  Point m_start;
  bool m_has_start = false, m_has_part = false;
};

}  // namespace qox::inline Geometry
