// The tables of a text that are still open, one in the other. RTF has only paragraphs in cells and ends of cells and
// rows: a table begins with its first paragraph, and ends when one stands outside of it.
#pragma once

#include "legacy/parts/TableEdges.h"
#include "legacy/rtf/format/RtfHeader.h"

namespace qox::Legacy {

class RtfTables {
public:
  RtfTables(XML::Tree& tree, const XML::Node& story, const RtfHeader& header)
      : m_tree(tree), m_story(story), m_header(header) {}

  // Where a paragraph belongs that lies so deep: the story or a cell. Tables deeper than that end.
  const XML::Node& GetPlace(size_t depth);
  void EndCell(size_t depth);
  void EndRow(size_t depth, const RtfRow& definition);
  void Finish() { GetPlace(0); }

private:
  struct Span {  // what takes part in the grid
    const XML::Node* properties;
    int left, right;
  };
  struct Table {
    const XML::Node* node = nullptr;
    const XML::Node *row = nullptr, *cell = nullptr;  // that are open
    std::vector<const XML::Node*> cells;              // of the row
    std::vector<Span> row_spans, cell_spans;
    std::vector<int> merging;  // the right edges of cells that the next row may go on with
    TableEdges edges;
  };
  struct Place {  // of a cell in its row
    const XML::Node* node;
    RtfCellFormat format;
    int right;
  };

  std::vector<Place> PlaceCells(const Table& table, const RtfRow& definition);
  void FinishTable();
  void MoveOut(const Table& table);

  XML::Tree& m_tree;
  const XML::Node& m_story;
  const RtfHeader& m_header;
  std::vector<Table> m_tables;
};

}  // namespace qox::Legacy
