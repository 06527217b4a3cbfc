// Two paths combined into one. Neither has curves. What comes out suits either rule for fills.
#pragma once

#include "graphics/vector/PathStorage.h"

namespace qox::inline Geometry {

class PolygonBooleanOp final : public VertexSource {
public:
  enum class Operation : uint8_t { unite, intersect, exclusive_or, a_minus_b, b_minus_a };

  enum class Fill : uint8_t {
    even_odd,
    non_zero,
    none  // lines, which are cut. Only of `a`, and not to be united
  };

  PolygonBooleanOp(VertexSource& a, VertexSource& b, Operation operation, Fill fill_of_a = Fill::even_odd,
                   Fill fill_of_b = Fill::even_odd)
      : m_a(a), m_b(b), m_operation(operation), m_fill_of_a(fill_of_a), m_fill_of_b(fill_of_b) {}

  void Rewind() override;  // does the work
  VertexCommand Vertex(double& x, double& y) override { return m_result.Vertex(x, y); }

private:
  VertexSource &m_a, &m_b;
  Operation m_operation;
  Fill m_fill_of_a, m_fill_of_b;
  PathStorage m_result;
};

}  // namespace qox::inline Geometry
