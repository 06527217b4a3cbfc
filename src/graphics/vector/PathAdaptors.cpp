#include "graphics/vector/PathAdaptors.h"

namespace qox::PDF {

void PathDataSource::Rewind() {
  m_next_code = m_next_number = 0;
  m_corner = m_curve_points_left = 0;
}

VertexCommand PathDataSource::Vertex(double& x, double& y) {
  if (m_corner) return RectVertex(x, y);
  const auto read_point = [&] {
    x = m_numbers[m_next_number++];
    y = m_numbers[m_next_number++];
  };
  if (m_curve_points_left) {
    --m_curve_points_left;
    read_point();
    return m_curve_command;
  }
  const auto has_numbers = [&](size_t count) { return m_numbers.size() - m_next_number >= count; };
  while (m_next_code < m_codes.size() && m_codes[m_next_code] == kSkippedPoint && has_numbers(2)) {
    ++m_next_code;
    m_next_number += 2;
  }
  if (m_next_code == m_codes.size()) return VertexCommand::stop;
  const uint8_t code = m_codes[m_next_code];
  if (!has_numbers(static_cast<size_t>(GetPointNumbers(code)))) return VertexCommand::stop;
  switch (code) {
    case e_moveto:
    case e_lineto:
      read_point();
      break;
    case e_cubicto:
    case e_conicto:
      m_curve_points_left = code == e_cubicto ? 2 : 1;
      m_curve_command = code == e_cubicto ? VertexCommand::cubic_to : VertexCommand::conic_to;
      read_point();
      break;
    case e_rect:
      return RectVertex(x, y);
    case e_closepath:
      break;
    default:
      return VertexCommand::stop;
  }
  ++m_next_code;
  constexpr VertexCommand kCommands[] = {VertexCommand::stop,      VertexCommand::move_to,  VertexCommand::line_to,
                                         VertexCommand::cubic_to,  VertexCommand::conic_to, VertexCommand::stop,
                                         VertexCommand::close_poly};
  return kCommands[code];
}

VertexCommand PathDataSource::RectVertex(double& x, double& y) {
  const double* const r = &m_numbers[m_next_number];
  const int corner = m_corner++;
  if (corner == 4) {
    ++m_next_code;
    m_next_number += 4;
    m_corner = 0;
    return VertexCommand::close_poly;
  }
  x = r[0] + (corner == 1 || corner == 2 ? r[2] : 0);
  y = r[1] + (corner >= 2 ? r[3] : 0);
  return corner == 0 ? VertexCommand::move_to : VertexCommand::line_to;
}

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
  if (IsVertex(command)) m_matrix.Mult(&x, &y);
  return command;
}

void GeneratorAdaptor::Rewind() {
  Restart();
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
      m_start = p;
    } else if (IsVertex(command)) {
      m_part.push_back(p);
      continue;
    }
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
    m_has_part = ReadPart();
    if (!m_has_part) return VertexCommand::stop;
  }
}

}  // namespace qox::PDF
