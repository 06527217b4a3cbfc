// The clips of a page that are more than a rectangle. Each mask is cut with those below it, so only the top one counts;
// taking it off brings back the one before.
#pragma once

#include <memory>
#include <vector>

#include "graphics/pixel/CoveragePlane.h"
#include "graphics/vector/ScanlineStorage.h"

namespace qox::PDF {

class ClipMasks {
public:
  bool IsEmpty() const noexcept { return m_masks.empty(); }
  const ScanlineStorage& Top() const noexcept { return *m_masks.back(); }

  // Narrow the clip. A level that already has a mask of its own lets the new one replace it, and so stays at one.
  // An empty shape lets nothing through.
  void Add(ScanlineRasterizer& shape, bool replaces_top);
  void Add(ScanlineStorage shape, bool replaces_top);
  void Add(const CoveragePlane& shape, bool replaces_top);

  void Pop() noexcept { m_masks.pop_back(); }
  void Clear() noexcept { m_masks.clear(); }

private:
  void Push(ScanlineStorage mask, bool replaces_top);

  std::vector<std::shared_ptr<const ScanlineStorage>> m_masks;  // copies of a stack share them
};

}  // namespace qox::PDF
