// Lines and areas of any form. Places are seen from the pen.
#pragma once

#include <memory>
#include <vector>

#include "layout/drawing/Gradient.h"
#include "layout/drawing/Picture.h"

namespace qox::Layout {

struct Shape {
  enum class Step : uint8_t { move, line, curve, close };  // of 1, 1, 3 and 0 points
  enum class Cap : uint8_t { butt, round, square };
  enum class Join : uint8_t { miter, round, bevel };

  std::vector<Step> steps;
  std::vector<Vec> points;
  uint32_t fill = 0, stroke = 0;                                   // nothing, while the alpha value is 0
  std::shared_ptr<const Gradient> fill_gradient, stroke_gradient;  // instead of the colours
  std::shared_ptr<const Picture> picture;                          // seen inside the shape, over its colour
  bool even_odd = false;                                           // what parts of the path lie inside
  Unit width = 0;                                                  // of the lines; 0: as thin as possible
  Cap cap = Cap::butt;
  Join join = Join::miter;
  double miter_limit = 10;   // how far the point of a corner may reach, in widths of the line
  std::vector<Unit> dashes;  // and the gaps between them, in turn
  Blend blend = Blend::normal;

  void MoveTo(Vec place) { Add(Step::move, {place}); }
  void LineTo(Vec place) { Add(Step::line, {place}); }
  void CurveTo(Vec first_control, Vec second_control, Vec place) {
    Add(Step::curve, {first_control, second_control, place});
  }
  void Close() { Add(Step::close, {}); }
  void AddRect(Area area);
  void AddCircle(Vec middle, Unit radius);

private:
  void Add(Step step, std::initializer_list<Vec> places) {
    steps.push_back(step);
    points.insert(points.end(), places);
  }
};

}  // namespace qox::Layout
