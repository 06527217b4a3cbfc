// A path read vertex by vertex. What changes paths (flattens curves, cuts dashes, outlines strokes) is a source that
// reads another one, which must outlive it.
#pragma once

#include "graphics/vector/PathCodes.h"

namespace qox::inline Geometry {

class VertexSource {
public:
  virtual ~VertexSource() = default;
  virtual void Rewind() = 0;
  // Leaves x and y alone when the command has no point. At its end a source answers `stop` again and again.
  virtual VertexCommand Vertex(double& x, double& y) = 0;
};

}  // namespace qox::inline Geometry
