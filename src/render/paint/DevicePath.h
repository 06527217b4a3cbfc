// A path as the rasterizer wants it: in pixels, without curves.
#pragma once

#include "graphics/vector/PathAdaptors.h"
#include "render/page/PathHinter.h"

namespace qox::PDF {

class DevicePath final : public VertexSource {
public:
  DevicePath(PathView path, const Common::Matrix2D& to_device)
      : m_source(path.codes, path.numbers), m_placed(m_source, to_device), m_lines(m_placed) {}
  DevicePath(const DevicePath&) = delete;
  DevicePath& operator=(const DevicePath&) = delete;

  void Rewind() override { m_lines.Rewind(); }
  VertexCommand Vertex(double& x, double& y) override { return m_lines.Vertex(x, y); }

private:
  // Members are built in the order they are declared, and each stage is handed the one before it,
  // so moving m_lines or m_placed up would hand over a stage that isn't built yet.
  PathDataSource m_source;
  TransformedPathSource m_placed;
  CurveConverter m_lines;
};

}  // namespace qox::PDF
