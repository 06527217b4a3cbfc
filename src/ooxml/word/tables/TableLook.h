// How a table's style and the table itself want its cells to look. A style has parts for the first row, the last column
// and so on; the table says which of them count.
#pragma once

#include <vector>

#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

// Of a table, or of a part of it: a cell in its middle takes the inner lines.
struct GridBorders {
  std::optional<Layout::Border> left, top, right, bottom, between_rows, between_columns;
  using G = GridBorders;
  static constexpr std::tuple kFields{&G::left, &G::top, &G::right, &G::bottom, &G::between_rows, &G::between_columns};
};

struct CellFormat {
  GridBorders borders;
  std::optional<uint32_t> shading;
  std::optional<XML::Token> vertical;
  std::optional<XML::Emu> left_margin, top_margin, right_margin, bottom_margin;
  using C = CellFormat;
  static constexpr std::tuple kFields{&C::shading,    &C::vertical,     &C::left_margin,
                                      &C::top_margin, &C::right_margin, &C::bottom_margin};
};

struct CellPlace {
  uint32_t row, column, end_row, end_column;  // behind its last ones
};

// Where its format is stated
struct CellNodes {
  const XML::Node* cell = nullptr;
  const XML::Node* last = nullptr;  // of those that the cell is made of, whose lower border counts
  const XML::Node* row = nullptr;   // what it has instead of the table's
};

class TableLook {
public:
  TableLook(const WordDocument& document, const XML::Node* table_properties, uint32_t rows, uint32_t columns);

  struct Look {
    Layout::BoxBorder border;
    CellFormat format;
    CellText text;
  };
  Look Get(const CellPlace& place, const CellNodes& nodes = {}) const;

private:
  struct Part {
    CellFormat cell;
    RunProperties run;
    ParagraphProperties paragraph;
  };
  struct Region {  // of the table, where a part counts
    const Part* part;
    uint32_t row, column, end_row, end_column;
  };

  void ReadStyle(const WordStyle& style);
  void ReadPart(const XML::Node& node, Part& into) const;
  void ReadLook(const XML::Node* look);
  std::vector<Region> ListRegions(const CellPlace& place) const;

  const WordDocument& m_document;
  const uint32_t m_rows, m_columns;
  Part m_whole;
  std::map<XML::Token, Part> m_parts;
  bool m_first_row = false, m_last_row = false, m_first_column = false, m_last_column = false, m_row_bands = true,
       m_column_bands = true;
  uint32_t m_row_band = 1, m_column_band = 1;  // rows and columns in each
};

}  // namespace qox::OOXML
