/*
 * Works out once for each table which looks lie over which of its cells, then answers for single
 * places. TableLooksBuilder turns the table's XML and its style into layers, in the order in which
 * they are to be stacked. AddFormats walks the layers of the tables around a place and appends a
 * format number for each one that covers it. These formats are made when first needed and kept in
 * the layer, by the edges that the cell touches.
 */
#include "ooxml/sheet/tables/TableLooks.h"

#include "io/schema/office/x.h"

namespace qox::Sheets {

namespace {

namespace x = XML::x;
using XML::Node;

// Bits, so that a combination is a number from 0 to 15, the index into Layer::formats.
enum Edge : uint32_t { kLeft = 1, kTop = 2, kRight = 4, kBottom = 8 };

// Gives the look of one cell within a region. At an edge of the region the outer line stays.
// Elsewhere the line between rows or columns replaces it, if there is one; if not, the outer line
// stays just with has_all_lines. For edges of 3, left and top stay as they are, while right and
// bottom become inner lines or vanish.
CellLook CutLook(const PartialLook& partial, uint32_t edges, bool has_all_lines) {
  CellLook look = partial.look;
  const auto choose = [&](std::optional<Layout::Border>& line, Edge edge, const std::optional<Layout::Border>& inner) {
    const bool is_at_edge = edges & edge;
    if (!is_at_edge && inner)
      line = inner;
    else if (!is_at_edge && !has_all_lines)
      line.reset();
  };
  choose(look.left, kLeft, partial.between_columns);
  choose(look.right, kRight, partial.between_columns);
  choose(look.top, kTop, partial.between_rows);
  choose(look.bottom, kBottom, partial.between_rows);
  return look;
}

}  // namespace

// Builds the layers of a single table. Build moves the result out, so it can be called once.
class TableLooksBuilder {
public:
  TableLooksBuilder(Workbook& workbook, const SheetTable& table, uint32_t last_row)
      : m_workbook(workbook), m_source(workbook.GetSource()), m_table(table), m_range(table.range) {
    // A table that reaches down to the last possible row is cut to the last row that the sheet
    // stores, but keeps at least its first row. Otherwise its end lines and total row would lie
    // far below the data.
    if (m_range.last.row == kMostRows) m_range.last.row = std::max(last_row, m_range.first.row);
    // For rows 3 to 10 with one header row the data begins in row 4. The minimum stops too large a
    // number of header rows at row 11, right behind the table.
    m_first_data_row = m_range.first.row + std::min(table.header_rows, m_range.last.row - m_range.first.row + 1);
    // Can lie above the first data row: rows 3 and 4 with a header and totals give 4 as the first
    // and 3 as the last. AddRegion leaves out such an empty region.
    m_last_data_row = m_range.last.row - (table.total_rows ? 1 : 0);
  }

  TableLooks::TableLook Build() {
    m_look.range = m_range;
    if (!m_table.is_pivot) {
      AddColumns();
      AddOwnFormats();
    }
    AddStyle();
    return std::move(m_look);
  }

private:
  using Layer = TableLooks::Layer;

  CellRange GetRows(uint32_t first, uint32_t last) const {
    return {{first, m_range.first.column}, {last, m_range.last.column}};
  }
  static CellRange GetColumn(uint32_t column, uint32_t first, uint32_t last) {
    return {{first, column}, {last, column}};
  }

  // A cell style describes a single cell, so it has no inner lines and each cell keeps its four
  // outer ones. A name that is missing or unknown adds nothing.
  void AddNamed(std::vector<Layer>& into, const CellRange& cells, std::optional<StringRef> style) const {
    if (const CellLook* look = style ? m_source.styles.FindNamed(*style) : nullptr)
      into.push_back({cells, {*look, {}, {}}, cells, TableLooks::Lines::around_each});
  }
  void AddPartial(std::vector<Layer>& into, const CellRange& cells, std::optional<uint32_t> number,
                  TableLooks::Lines lines = TableLooks::Lines::around_each) const {
    // Numbers past the end of the list are ignored like missing ones.
    if (number && *number < m_source.partial_looks.size())
      into.push_back({cells, m_source.partial_looks[*number], cells, lines});
  }

  void AddColumns() {
    const Node* columns = m_table.root->Child(x::el::tableColumns);
    uint32_t number = m_range.first.column;
    // The entries carry no position that is read here: the first belongs to the first column of
    // the range, and so on. Entries beyond the last column are ignored.
    for (const Node* column = columns ? columns->First() : nullptr; column && number <= m_range.last.column;
         column = column->Next(), ++number) {
      std::vector<Layer> layers;
      const uint32_t top = m_range.first.row, bottom = m_range.last.row;
      // Covers the header and total cells too. Their own layers are added after it and so lie over
      // it.
      AddNamed(layers, GetColumn(number, top, bottom), column->Get(x::TableColumn::dataCellStyle));
      if (m_table.header_rows) {
        AddNamed(layers, GetColumn(number, top, top), column->Get(x::TableColumn::headerRowCellStyle));
        AddPartial(layers, GetColumn(number, top, top), column->Get(x::TableColumn::headerRowDxfId));
      }
      if (m_table.total_rows) {
        AddNamed(layers, GetColumn(number, bottom, bottom), column->Get(x::TableColumn::totalsRowCellStyle));
        AddPartial(layers, GetColumn(number, bottom, bottom), column->Get(x::TableColumn::totalsRowDxfId));
      }
      // Columns without layers get no entry, which spares AddFormats the walk for them.
      if (!layers.empty()) m_look.columns.emplace(number, std::move(layers));
    }
  }

  void AddOwnFormats() {
    const Node& root = *m_table.root;
    std::vector<Layer>& layers = m_look.layers;
    if (m_table.header_rows) {
      const CellRange header = GetRows(m_range.first.row, m_range.first.row);
      AddNamed(layers, header, root.Get(x::Table::headerRowCellStyle));
      AddPartial(layers, header, root.Get(x::Table::headerRowBorderDxfId));
      AddPartial(layers, header, root.Get(x::Table::headerRowDxfId));
    }
    if (m_table.total_rows) {
      const CellRange totals = GetRows(m_range.last.row, m_range.last.row);
      AddNamed(layers, totals, root.Get(x::Table::totalsRowCellStyle));
      AddPartial(layers, totals, root.Get(x::Table::totalsRowBorderDxfId));
      AddPartial(layers, totals, root.Get(x::Table::totalsRowDxfId));
    }
    AddNamed(layers, m_range, root.Get(x::Table::dataCellStyle));
    AddPartial(layers, m_range, root.Get(x::Table::dataDxfId));
    // The border frames the table as a whole. With at_edges, cells inside lose these lines unless
    // the look has some for between rows or columns.
    AddPartial(layers, m_range, root.Get(x::Table::tableBorderDxfId), TableLooks::Lines::at_edges);
  }

  // Pivot tables say nothing of their first column, and their columns have no stripes.
  void AddStyle() {
    const Node* info = m_table.root->Child(m_table.is_pivot ? x::el::pivotTableStyleInfo : x::el::tableStyleInfo);
    const auto name = info ? info->Get(x::TableStyleInfo::name) : std::nullopt;
    const std::optional<TableStyle> style = name ? FindTableStyle(m_workbook, *name) : std::nullopt;
    if (!style) return;
    const auto shows = [info](auto flag) { return info->Get(flag).value_or(false); };
    // From the general to the particular, since later layers lie over earlier ones: the whole
    // table, column stripes, row stripes, then the ends with their corner cells.
    AddRegion(*style, TableRegion::whole_table, m_range);
    if (!m_table.is_pivot && shows(x::TableStyleInfo::showColumnStripes)) AddColumnStripes(*style);
    if (shows(x::TableStyleInfo::showRowStripes)) AddRowStripes(*style);
    AddEnds(*style, !m_table.is_pivot && shows(x::TableStyleInfo::showFirstColumn),
            shows(x::TableStyleInfo::showLastColumn));
  }

  void AddEnds(const TableStyle& style, bool has_first_column, bool has_last_column) {
    // Places hold the row before the column, so the names must stand in this order.
    const auto [top, left] = m_range.first;
    const auto [bottom, right] = m_range.last;
    if (has_first_column) AddRegion(style, TableRegion::first_column, GetColumn(left, top, bottom));
    if (has_last_column) AddRegion(style, TableRegion::last_column, GetColumn(right, top, bottom));
    // Takes in all the header rows, up to the one before the data.
    if (m_table.header_rows) AddRegion(style, TableRegion::header_row, GetRows(top, m_first_data_row - 1));
    if (m_table.total_rows) AddRegion(style, TableRegion::total_row, GetRows(bottom, bottom));
    if (m_table.header_rows && has_first_column)
      AddRegion(style, TableRegion::first_header_cell, GetColumn(left, top, top));
    if (m_table.header_rows && has_last_column)
      AddRegion(style, TableRegion::last_header_cell, GetColumn(right, top, top));
    if (m_table.total_rows && has_first_column)
      AddRegion(style, TableRegion::first_total_cell, GetColumn(left, bottom, bottom));
    if (m_table.total_rows && has_last_column)
      AddRegion(style, TableRegion::last_total_cell, GetColumn(right, bottom, bottom));
  }

  // Null if the style has no look for the region or the region has no rows. The pointer holds
  // until the next layer is added, as the vector may then move its elements; so stripes are set
  // right after the call.
  Layer* AddRegion(const TableStyle& style, TableRegion region, const CellRange& cells) {
    if (!style[region].look || cells.first.row > cells.last.row) return nullptr;
    return &m_look.layers.emplace_back(Layer{cells, *style[region].look, cells});
  }

  void AddColumnStripes(const TableStyle& style) {
    // Both stripes cover the same data cells and differ in the part of the period they take. Sizes
    // of 2 and 1 make a period of 3: counted from the first column of the table, places 0 and 1
    // belong to the first stripe and place 2 to the second.
    const uint32_t first = style[TableRegion::first_column_stripe].size,
                   second = style[TableRegion::second_column_stripe].size;
    const CellRange data = GetRows(m_first_data_row, m_last_data_row);
    if (Layer* layer = AddRegion(style, TableRegion::first_column_stripe, data))
      layer->columns = {m_range.first.column, 0, first, first + second};
    if (Layer* layer = AddRegion(style, TableRegion::second_column_stripe, data))
      layer->columns = {m_range.first.column, first, first + second, first + second};
  }
  void AddRowStripes(const TableStyle& style) {
    const uint32_t first = style[TableRegion::first_row_stripe].size,
                   second = style[TableRegion::second_row_stripe].size;
    const CellRange data = GetRows(m_first_data_row, m_last_data_row);
    if (Layer* layer = AddRegion(style, TableRegion::first_row_stripe, data))
      layer->rows = {m_first_data_row, 0, first, first + second};
    if (Layer* layer = AddRegion(style, TableRegion::second_row_stripe, data))
      layer->rows = {m_first_data_row, first, first + second, first + second};
  }

  Workbook& m_workbook;
  const CellSource& m_source;
  const SheetTable& m_table;
  CellRange m_range;
  uint32_t m_first_data_row = 0, m_last_data_row = 0;
  TableLooks::TableLook m_look;
};

TableLooks::TableLooks(Workbook& workbook, const Worksheet& sheet) : m_styles(workbook.GetSource().styles) {
  const auto& rows = sheet.cells->GetRows();
  // Takes the last stored row as the end of the sheet's contents, or row 1 if it stores none. The
  // builder needs it for tables without a real end.
  for (const SheetTable& table : sheet.tables)
    m_tables.push_back(TableLooksBuilder(workbook, table, rows.empty() ? 1 : rows.back().number).Build());
}

void TableLooks::AddFormats(CellPlace place, std::vector<uint32_t>& formats) {
  for (TableLook& table : m_tables) {
    if (!table.range.Has(place)) continue;
    // The layers of the column come first and so lie beneath those of the whole table.
    if (const auto column = table.columns.find(place.column); column != table.columns.end())
      for (Layer& layer : column->second) AddFormat(layer, place, formats);
    for (Layer& layer : table.layers) AddFormat(layer, place, formats);
  }
}

// Each row or column of a stripe has lines of its own.
void TableLooks::AddFormat(Layer& layer, CellPlace place, std::vector<uint32_t>& formats) {
  // The period has to be tested before Has, which divides by it.
  if (!layer.cells.Has(place) || (layer.rows.period && !layer.rows.Has(place.row)) ||
      (layer.columns.period && !layer.columns.Has(place.column)))
    return;
  // Within column stripes each column counts as touching left and right, within row stripes each
  // row as touching top and bottom. The other two sides depend on where the region ends.
  uint32_t edges = layer.columns.period ? kLeft | kRight : layer.rows.period ? kTop | kBottom : 0;
  if (place.column == layer.edges.first.column) edges |= kLeft;
  if (place.column == layer.edges.last.column) edges |= kRight;
  if (place.row == layer.edges.first.row) edges |= kTop;
  if (place.row == layer.edges.last.row) edges |= kBottom;
  // Cells that touch the same edges share a format. A region without stripes of at least 3 by 3
  // cells needs nine, however large it is: four corners, four sides and the middle.
  uint32_t& format = layer.formats[edges];
  if (!format) format = m_styles.AddFormat(CutLook(layer.look, edges, layer.lines == Lines::around_each));
  formats.push_back(format);
}

uint32_t TableLooks::FindNextRow(uint32_t row) const {
  uint32_t next = UINT32_MAX;
  for (const TableLook& table : m_tables)
    if (table.range.last.row >= row) next = std::min(next, std::max(table.range.first.row, row));
  return next;
}

}  // namespace qox::Sheets
