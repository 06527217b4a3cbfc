// How the cells of a table on a slide look: what its style says of their parts, one over the other.
#pragma once

#include "layout/borders/Border.h"
#include "ooxml/drawing/text/FlowDmlRunProperties.h"
#include "ooxml/slide/tables/SlideTableStyle.h"

namespace qox::Slides {

struct TablePlace {
  uint32_t row = 0, column = 0, last_row = 0, last_column = 0;  // that the cell reaches to
};

struct CellLook {
  uint32_t background = 0;
  Layout::BoxBorder border;
  OOXML::FlowDmlRunProperties text;
};

// A line as it is drawn; one that nobody sees, where the file says so
Layout::Border MakeBorder(const OOXML::FlowOutline& line, const OOXML::ColorContext& colors);

class SlideTableLook {
public:
  // a:tblPr names the style and the parts that count; null: the table has no look.
  SlideTableLook(const XML::Node* properties, const opc::Part& part, const SlideTableStyles& styles,
                 const OOXML::ColorContext& colors, uint32_t rows, uint32_t columns);

  const CellLook& Get(const TablePlace& place);  // equal ones are made once

private:
  uint32_t FindParts(const TablePlace& place) const;  // a bit for each
  CellLook Make(uint32_t parts, uint32_t edges) const;
  void LayOver(const SlideTableStyle::Part& part, uint32_t edges, bool is_whole, CellLook& look) const;
  uint32_t GetFill(const SlideTableStyle::Part& part, uint32_t below) const;
  Layout::Border GetBorder(const SlideTableStyle::Line& line) const;

  const OOXML::ColorContext m_colors;
  const uint32_t m_rows, m_columns;
  std::optional<SlideTableStyle> m_style;
  bool m_has_plain_lines = false;  // as its style is unknown
  bool m_first_row = false, m_last_row = false, m_first_column = false, m_last_column = false, m_row_bands = false,
       m_column_bands = false;
  std::map<uint32_t, CellLook> m_looks;
};

}  // namespace qox::Slides
