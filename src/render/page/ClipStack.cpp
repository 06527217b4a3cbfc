#include "render/page/ClipStack.h"

#include <cmath>
#include <optional>

#include "graphics/vector/ScanlineBoolean.h"

namespace qox::PDF {

struct ClipStack::Shape {
  std::shared_ptr<Shape> before;
  std::optional<ScanlineStorage> mask;  // of this shape and those before
  PathStorage path;                     // as long as there is no mask
  ScanlineRasterizer::FillRule rule = ScanlineRasterizer::FillRule::non_zero;
  Rect box;  // of the level when it got the shape; what shares the shape has no larger one

  ~Shape() {  // one after the other: a page may have thousands of them
    while (before && before.use_count() == 1) before = std::shared_ptr<Shape>(std::move(before->before));
  }
};

bool ClipStack::ClipBox(const Rect& box) {
  Level& top = m_levels.back();
  return top.box.IntersectRect(top.box, box);
}

bool ClipStack::ClipPath(PathStorage path, ScanlineRasterizer::FillRule rule) {
  auto shape = std::make_shared<Shape>();
  shape->path = std::move(path);
  shape->rule = rule;

  ScanlineRasterizer bounds;
  bounds.Reset(Box());
  bounds.SetBoundsOnly(true);
  bounds.AddPath(shape->path);
  const bool has_area = ClipBox(bounds.Bounds().ToRect());

  Level& top = m_levels.back();
  shape->box = top.box;
  shape->before = std::move(top.shape);
  top.shape = std::move(shape);
  return has_area;
}

bool ClipStack::ClipShape(ScanlineStorage mask) {
  const bool has_area = ClipBox(mask.Bounds().ToRect());
  auto shape = std::make_shared<Shape>();
  const ScanlineStorage* const before = Mask();
  if (before) mask = Intersect(mask, *before);
  shape->mask = std::move(mask);
  m_levels.back().shape = std::move(shape);
  return has_area;
}

const ScanlineStorage* ClipStack::Mask() const {
  Shape* const top = m_levels.back().shape.get();
  if (!top) return nullptr;
  if (top->mask) return &*top->mask;

  // The masks on the way are kept, too: they serve again as soon as this clip is gone.
  std::vector<Shape*> paths;
  for (Shape* at = top; at && !at->mask; at = at->before.get()) paths.push_back(at);
  ScanlineRasterizer raster;
  for (auto it = paths.rbegin(); it != paths.rend(); ++it) {
    Shape& shape = **it;
    raster.Reset(shape.box);
    raster.SetRule(shape.rule);
    raster.AddPath(shape.path);
    shape.mask = shape.before ? Intersect(raster, *shape.before->mask) : ScanlineStorage(raster);
    shape.path = {};
    shape.before.reset();
  }
  return &*top->mask;
}

}  // namespace qox::PDF
