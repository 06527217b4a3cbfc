// What may be painted: a box of whole pixels and, where a clip is more than a box, a mask. Each save of the graphics
// state opens a level, each restore closes it and brings back the clip before it.
//
// A path only narrows the box at first. Its mask is made when something is drawn through it, as most clips are
// followed by a single element, or by none.
#pragma once

#include <memory>
#include <vector>

#include "graphics/vector/CoveragePlane.h"
#include "graphics/vector/PathStorage.h"
#include "graphics/vector/ScanlineRasterizer.h"
#include "graphics/vector/ScanlineStorage.h"

namespace qox::PDF {

class ClipStack {
public:
  ClipStack() : ClipStack(Rect()) {}
  explicit ClipStack(const Rect& box) { m_levels.push_back({box, nullptr}); }

  size_t Depth() const noexcept { return m_levels.size(); }
  void Push() { m_levels.push_back(Level(m_levels.back())); }
  void Pop() noexcept {  // the lowest level stays
    if (Depth() > 1) m_levels.pop_back();
  }
  void PopTo(size_t depth) noexcept {
    while (Depth() > depth && Depth() > 1) m_levels.pop_back();
  }

  // All zero when nothing is left
  const Rect& Box() const noexcept { return m_levels.back().box; }
  bool IsEmpty() const noexcept { return Box().x1 == Box().x2; }

  // They narrow the top level; false when nothing is left.
  bool ClipBox(const Rect& box);                                       // of whole pixels
  bool ClipPath(PathStorage path, ScanlineRasterizer::FillRule rule);  // without curves
  bool ClipShape(ScanlineStorage shape);
  bool ClipShape(const CoveragePlane& shape) { return ClipShape(ScanlineStorage(shape)); }

  // Null when the box is all there is. It stays good until the clip changes.
  const ScanlineStorage* Mask() const;

private:
  struct Shape;  // a path or a mask, cut with the shapes before it
  struct Level {
    Rect box;
    std::shared_ptr<Shape> shape;
  };
  std::vector<Level> m_levels;
};

// Closes what was opened since, whatever happens.
class ClipScope {
public:
  explicit ClipScope(ClipStack& clips) noexcept : m_clips(clips), m_depth(clips.Depth()) {}
  ClipScope(const ClipScope&) = delete;
  ClipScope& operator=(const ClipScope&) = delete;
  ~ClipScope() { m_clips.PopTo(m_depth); }

private:
  ClipStack& m_clips;
  size_t m_depth;
};

}  // namespace qox::PDF
