// Two paths combined into one. Both are filled by the even-odd rule, without curves; the result suits either rule.
#pragma once

#include "graphics/vector/PathStorage.h"

namespace qox::PDF {

class PolygonBooleanOp final : public VertexSource {
public:
  enum class Operation : uint8_t { unite, intersect, exclusive_or, a_minus_b, b_minus_a };

  PolygonBooleanOp(VertexSource& a, VertexSource& b, Operation operation) : m_a(a), m_b(b), m_operation(operation) {}

  void Rewind() override;  // does the work
  VertexCommand Vertex(double& x, double& y) override { return m_result.Vertex(x, y); }

private:
  VertexSource &m_a, &m_b;
  Operation m_operation;
  PathStorage m_result;
};

}  // namespace qox::PDF
