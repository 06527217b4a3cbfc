// How the parts of a table look: the first row, every other column and so on. Colours are those of whatever slide the
// table stands on.
#pragma once

#include "ooxml/drawing/objects/FlowShapeProperties.h"

namespace qox::Slides {

// What lies further back covers what comes before it.
enum class TablePart : uint8_t {
  whole,
  column_1,  // of the columns in turn
  column_2,
  row_1,
  row_2,
  first_column,
  last_column,
  first_row,
  last_row,
  top_left,
  top_right,
  bottom_left,
  bottom_right,
};
constexpr size_t kTableParts = 13;

enum class TableEdge : uint8_t { left, top, right, bottom, inside_level, inside_upright };
constexpr size_t kTableEdges = 6;

struct SlideTableStyle {
  struct Line {
    OOXML::FlowOutline own;
    std::optional<OOXML::FlowStyleReference> theme;  // stronger
    bool is_double = false;
  };
  struct Part {
    std::optional<OOXML::FlowFillProperties> fill;
    std::optional<OOXML::FlowStyleReference> theme_fill;  // stronger
    std::array<std::optional<Line>, kTableEdges> lines;
    std::optional<bool> bold, italic;
    std::optional<OOXML::FlowSolidFill> text;
  };

  std::array<std::optional<Part>, kTableParts> parts;
  std::optional<Part> background;  // of the whole table
};

// Finds the table styles of a presentation, and those that every program knows, by their ids.
class SlideTableStyles {
public:
  SlideTableStyles() = default;
  explicit SlideTableStyles(opc::Part& part);  // the presentation's own

  const SlideTableStyle* Find(StringRef id) const;  // null: nobody knows it

private:
  std::map<std::string, SlideTableStyle> m_own;
};

// Lays the parts that a:tableStyle or a:tblStyle states over those that are there.
void ReadTableStyle(const XML::Node& style, const opc::Part& part, SlideTableStyle& into);

}  // namespace qox::Slides
