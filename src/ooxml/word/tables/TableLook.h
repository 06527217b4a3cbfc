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
  std::optional<Layout::Border> falling, rising;  // from corner to corner
  std::optional<XML::Emu> left_margin, top_margin, right_margin, bottom_margin;
  using C = CellFormat;
  static constexpr std::tuple kFields{&C::shading,     &C::vertical,   &C::falling,      &C::rising,
                                      &C::left_margin, &C::top_margin, &C::right_margin, &C::bottom_margin};
};

struct CellPlace {
  uint32_t row, column, end_row, end_column;  // behind its last ones
  uint32_t index = 0;                         // among the cells of its row
  bool is_last = false;                       // of these
};

// The rows of a table, as far as its style asks
struct TableSize {
  uint32_t rows, columns;
  uint32_t header_rows = 1;  // the first one, and those behind it that come again on each page
};

class TableLook {
public:
  TableLook(const WordDocument& document, const XML::Node* table_properties, TableSize size);

  Layout::Unit spacing = 0;  // between cells
  XML::Emu indent = 0;
  std::optional<XML::Token> place;  // across the page

  struct Look {
    Layout::BoxBorder border;
    CellFormat format;
    CellText text;
  };
  // The row may state what holds for it instead of what the table says. The border below a cell of several rows is that
  // of the last one.
  Look Get(const CellPlace& place, const XML::Node* cell_properties = nullptr,
           const XML::Node* row_exceptions = nullptr, const XML::Node* last = nullptr) const;
  // The lines around the table, when its cells have others
  Layout::BoxBorder GetOuterBorder() const;
  // The elements w:trPr that the style has for the row, the strongest first.
  std::vector<const XML::Node*> ListRowProperties(uint32_t row) const;

private:
  struct Part {
    CellFormat cell;
    RunProperties run;
    ParagraphProperties paragraph;
    const XML::Node* row = nullptr;  // w:trPr
    bool has_format = false;
  };
  // Which edges of a part of the table a cell touches
  using Edges = Layout::Sides<bool>;
  struct Region {
    const Part* part;
    Edges edges;
  };
  // The parts that the table wants to be told apart
  struct Switches {
    bool first_row = false, last_row = false, first_column = false, last_column = false, row_bands = true,
         column_bands = false;
  };

  void ReadStyle(const WordStyle& style);
  void ReadPlace(const XML::Node& properties);
  void ReadPart(const XML::Node& node, Part& into) const;
  void ReadLook(const XML::Node* look);
  void FindUsedParts();
  const Part* FindPart(XML::Token kind) const;
  bool IsHeader(uint32_t row) const { return row < m_size.header_rows; }
  bool IsLast(uint32_t row) const { return row + 1 == m_size.rows; }

  Region FindRowPart(const CellPlace& place) const;
  Region FindColumnPart(const CellPlace& place) const;
  const Part* FindCorner(const CellPlace& place) const;
  void AddText(const CellPlace& place, CellText& text) const;

  const WordDocument& m_document;
  const TableSize m_size;
  Part m_whole;
  std::map<XML::Token, Part> m_parts;
  Switches m_wanted, m_used;                   // the latter without those for which the style has nothing
  uint32_t m_row_band = 1, m_column_band = 1;  // rows and columns in each; 0: there are no bands
};

}  // namespace qox::OOXML
