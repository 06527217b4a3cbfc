// Drawings: shapes, and text in them, that have their places in a rectangle. They may be turned, scaled and mirrored.
#pragma once

#include <vector>

#include "base/values/Matrix2D.h"
#include "layout/drawing/Shape.h"
#include "layout/model/LayoutElement.h"
#include "layout/styles/Style.h"

namespace qox::Layout {

// Stands on the baseline like a letter, or alone. Its children are figures, the lowest one first.
class Canvas final : public ContentNode {
public:
  static constexpr Kind kKind = Kind::canvas;
  explicit Canvas(Vec given_size) : ContentNode(kKind), size(given_size) {}

  Vec size;
  Unit raise = 0;              // above the baseline
  std::string text;            // for those who can't see it
  bool is_decorative = false;  // nobody needs to be told of it
  std::string link;
  std::shared_ptr<Style> underlined;  // with a line below, as text of this style has; null: without
  int32_t code_level = -1;            // the error level of a QR code that says the text; below 0: it is none
};

struct Lettering {
  std::string text;
  ResolvedFormat format;
  std::shared_ptr<const Shape> look;  // the colours and the line of the letters, without a path; null: the format's
};

// Shapes with text. The shapes lie below the children, which are boxes with text and all begin at the corner of the
// figure.
class Figure final : public ContentNode {
public:
  static constexpr Kind kKind = Kind::figure;
  Figure() : ContentNode(kKind) {}

  Matrix2D matrix;  // from its own upper left corner to that of the canvas
  Vec size;
  std::vector<std::shared_ptr<const Shape>> shapes;
  std::shared_ptr<const Lettering> letters;  // stretched to fill it
  std::string text;                          // for those who can't see it
  bool is_picture = false;                   // else it is only there to look at, unless there is such a text
  std::string link;
};

}  // namespace qox::Layout
