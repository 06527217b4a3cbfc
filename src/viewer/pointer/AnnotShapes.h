// The shapes of a page's annotations, as a pointer meets them: the stroke of a line, the inside of a filled square, the
// boxes of marked text.
//
//   PageShapes page(pdf_page, view, 3, cancel);                 // reads the annotations once
//   const AnnotShape* hit = page.FindAt(view, {x, y}, 6);       // as often as the mouse moves
#pragma once

#include <atomic>

#include "pdf/annot/Annot.h"
#include "viewer/layout/Viewport.h"

namespace qox::PDF::OCG {
class Context;
}

namespace qox::View {

struct AnnotShape {
  SDF::Obj* annot;
  PDF::Annot::Type type;
  Rect box;                               // a line: from its start to its end
  Rect inset{};                           // how far within it the line of its border runs, on each side
  std::vector<std::vector<Point>> paths;  // of drawings; polygons have one
  double half_width;                      // of its stroke
  bool is_filled;
  bool keeps_size, stays_upright;  // when the page is zoomed or turned
  Point anchor;                    // what stays in its place then, as shares of the box
  bool shows;                      // a viewer may hide it, or its layer
};

class PageShapes {
public:
  // Strokes are at least `least_width` pixels wide. Without any shapes when it was cancelled.
  PageShapes(const PDF::Page& page, uint32_t number, const Viewport& view, double least_width,
             const std::atomic<bool>* cancel = nullptr, const PDF::OCG::Context* layers = nullptr);

  // The topmost one within `distance` pixels, links first. Null when there is none.
  const AnnotShape* FindAt(const Viewport& view, Point screen, double distance, bool only_shown) const;

private:
  void Add(const PDF::Annot& annot, const PDF::OCG::Context* layers, double least_width);

  uint32_t m_page;
  std::vector<AnnotShape> m_shapes;  // the topmost first
};

// Where an annotation lies on the screen.
Rect GetScreenRect(const Viewport& view, uint32_t page, const PDF::Annot& annot);

// Those that a way on the screen meets, such as that of a rubber. Links and fields are none of them.
std::vector<SDF::Obj*> FindAnnotsAlong(const PDF::Page& page, const Viewport& view, uint32_t number, Point from,
                                       Point to, const PDF::OCG::Context* layers);

}  // namespace qox::View
