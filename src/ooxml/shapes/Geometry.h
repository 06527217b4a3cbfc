// The form of a shape as formulas, which tell its outline at any size (Outline.h). It never changes, and all shapes of
// one form share it. Each number comes from a slot:
//
//   0, 1    width and height of the shape
//   2 ..    its adjustments, then the formulas, each of which uses slots before its own
//   kConstant + i    the constants
#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "base/values/Point.h"
#include "io/schema/Node.h"

namespace qox::OOXML {

struct Geometry {
  using Slot = uint32_t;
  static constexpr Slot kWidth = 0, kHeight = 1, kFirstAdjustment = 2, kConstant = 1u << 31;

  enum class Operation : uint8_t {
    value,
    multiply_divide,
    add_subtract,
    add_divide,
    pin,
    product,  // rounded up, as that of VML is
    middle,   // a whole number, too
    absolute,
    least,
    greatest,
    choose,
    length,
    direction,
    sine,
    cosine,
    tangent,
    cosine_of_direction,
    sine_of_direction,
    root,
    add_degrees,
    ellipse
  };
  struct Formula {
    Operation operation = Operation::value;
    std::array<Slot, 3> operands{};
  };

  struct Adjustment {
    std::string name;
    double value;  // unless the shape says another one
  };

  enum class Step : uint8_t {
    close,
    move,
    line,
    curve,
    conic,       // control point, end
    arc,         // height radius, start angle, swing, width radius
    move_by,     // offsets from the last point
    line_by,     //
    curve_by,    //
    angles_to,   // centre, radii, start and end angle; a line leads to the start
    sweep,       // the same with the angle in between, which begins a new part of the path
    box_arc_to,  // corners of the ellipse's box, then two points that it begins and ends towards; against the clock
    box_arc,     // the same as a new part of the path
    clockwise_box_arc_to,
    clockwise_box_arc,
    quadrant_x,  // a quarter of an ellipse to this point, which begins across
    quadrant_y   // or down
  };

  struct Space {
    Point origin;
    double width = 0, height = 0;  // 0: that of the shape
    Point stretch = {};  // where long shapes are stretched, so that their corners keep their form; 0: all over
  };
  struct Path {
    std::vector<Step> steps = {};
    std::vector<Slot> numbers = {};  // that belong to the steps
    Space space = {};
    bool is_filled = true, is_stroked = true;
  };

  std::vector<double> constants = {};
  std::vector<Adjustment> adjustments = {};
  std::vector<Formula> formulas = {};
  std::vector<Path> paths = {};
  std::vector<Slot> text = {};  // left, top, right and bottom of the room for text; none: the whole shape
  Space space = {};             // what width and height are in formulas; the shape's own are in EMU
  double degree = 60000;        // what angles count in formulas
  bool is_even_odd = false;     // whether parts inside others are holes, however they run
};

std::shared_ptr<const Geometry> PresetGeometry(XML::Token name);        // of a:prstGeom; null: there is none
std::shared_ptr<const Geometry> ReadGeometry(const XML::Node& custom);  // of a:custGeom

// The adjustments of a preset, in their order, as a:avLst states them
std::vector<double> ReadAdjustments(const Geometry& geometry, const XML::Node* list);

}  // namespace qox::OOXML
