// Patterns move with what they paint. Others may paint with them, too, so they are copied.
#pragma once

#include <array>
#include <map>

#include "pdf/content/GState.h"

namespace qox::PDF::Editor {

class MovedPatterns {
public:
  void Move(GState& state, const Matrix2D& move);  // in the space of the content that the patterns belong to

private:
  PatternColor GetMoved(const PatternColor& pattern, const Matrix2D& move);

  std::map<std::pair<const SDF::Obj*, std::array<double, 6>>, SDF::Obj*> m_copies;
};

}  // namespace qox::PDF::Editor
