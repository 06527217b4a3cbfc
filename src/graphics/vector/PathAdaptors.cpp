/*
 * Vertices are pulled through on demand, so CurveConverter holds just one curve and
 * GeneratorAdaptor one part at a time. What they hold is used up before the source is read again.
 * Rewind comes first: without it GeneratorAdaptor has no start and yields nothing.
 */
#include "graphics/vector/PathAdaptors.h"

namespace qox::inline Geometry {

void CurveConverter::Rewind() {
  m_source.Rewind();
  m_last = {};
  m_points.clear();
  m_next = 0;
}

VertexCommand CurveConverter::Vertex(double& x, double& y) {
  if (m_next == m_points.size()) {
    const VertexCommand command = m_source.Vertex(x, y);
    if (!IsVertex(command)) return command;
    const Point first{x, y};
    // The point is kept because the vertices of a curve don't include its start.
    if (command < VertexCommand::conic_to) {
      m_last = first;
      return command;
    }
    m_points.clear();
    m_next = 0;
    m_source.Vertex(x, y);
    const Point second{x, y};
    if (command == VertexCommand::conic_to) {
      m_flattener.AddConic(m_last, first, second, m_points);
    } else {
      m_source.Vertex(x, y);
      m_flattener.AddCubic(m_last, first, second, {x, y}, m_points);
    }
  }
  m_last = m_points[m_next++];
  x = m_last.x;
  y = m_last.y;
  return VertexCommand::line_to;
}

VertexCommand TransformedPathSource::Vertex(double& x, double& y) {
  const VertexCommand command = m_source.Vertex(x, y);
  // Other commands bring no point: x and y may still hold the last one, which would be transformed
  // twice.
  if (IsVertex(command)) m_matrix.Mult(&x, &y);
  return command;
}

void GeneratorAdaptor::Rewind() {
  Restart();
  // A generator that counts gets each part twice: first through Begin alone, then to make its
  // vertices.
  if (!m_generator.BeginPath()) return;
  while (ReadPart()) continue;
  m_generator.EndCounting();
  Restart();
}

void GeneratorAdaptor::Restart() {
  m_source.Rewind();
  m_has_part = false;
  m_has_start = m_source.Vertex(m_start.x, m_start.y) != VertexCommand::stop;
}

// Up to the next move, the end of a polygon or the end of the path
bool GeneratorAdaptor::ReadPart() {
  if (!m_has_start) return false;
  m_part.assign(1, m_start);
  for (;;) {
    Point p;
    const VertexCommand command = m_source.Vertex(p.x, p.y);
    if (command == VertexCommand::stop) {
      m_has_start = false;
    } else if (command == VertexCommand::move_to) {
      // The move is already read, so its point waits here for the next part. After a close, the
      // old start serves again.
      m_start = p;
    } else if (IsVertex(command)) {
      m_part.push_back(p);
      continue;
    }
    // The span holds only until the next part refills m_part.
    m_generator.Begin(m_part, command == VertexCommand::close_poly);
    return true;
  }
}

VertexCommand GeneratorAdaptor::Vertex(double& x, double& y) {
  for (;;) {
    if (m_has_part) {
      const VertexCommand command = m_generator.Vertex(x, y);
      if (command != VertexCommand::stop) return command;
    }
    // The generator's stop ends just its part, so parts without vertices don't end the path.
    m_has_part = ReadPart();
    if (!m_has_part) return VertexCommand::stop;
  }
}

}  // namespace qox::inline Geometry
