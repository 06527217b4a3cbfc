#include "ooxml/drawing/pictures/MissingPicture.h"

namespace qox::OOXML {

namespace {

using Layout::Shape;
using Layout::Vec;

std::shared_ptr<Shape> MakeLines(uint32_t color) {
  auto shape = std::make_shared<Shape>();
  shape->stroke = color;
  shape->width = 40;
  return shape;
}

std::shared_ptr<const Shape> DrawRectangle(uint32_t color, Vec corner, Vec size) {
  const auto shape = MakeLines(color);
  shape->MoveTo(corner);
  shape->LineTo(corner + Vec{size.x, 0});
  shape->LineTo(corner + size);
  shape->LineTo(corner + Vec{0, size.y});
  shape->Close();
  return shape;
}

}  // namespace

std::vector<std::shared_ptr<const Shape>> MakeMissingPictureContent(Vec size) {
  // The sheet reaches from (200, 200) to (600, 680) and the cross from (320, 360) to (480, 520),
  // so both have their centre at (400, 440). Move one and the other must follow.
  constexpr Vec kSheet{200, 200}, kCross{320, 360};
  constexpr Layout::Unit kCrossSize = 160;
  const auto cross = MakeLines(0xFFFF0000);
  cross->MoveTo(kCross);
  cross->LineTo(kCross + Vec{kCrossSize, kCrossSize});
  cross->MoveTo(kCross + Vec{kCrossSize, 0});
  cross->LineTo(kCross + Vec{0, kCrossSize});
  return {DrawRectangle(0xFF808080, {}, size), DrawRectangle(0xFF666666, kSheet, {400, 480}), cross};
}

}  // namespace qox::OOXML
