#include "lumosa/QOX_Table.h"

#include <algorithm>

#include "api/frame/SameValues.h"
#include "api/layout/Elements.h"
#include "layout/elements/tables/CellMerging.h"

using namespace qox;
using namespace qox::api;
using namespace qox::Layout;

static_assert(SameValues({QOX_AlignEnd}, {Alignment::end}));

namespace {

template <class T>
constexpr const char* kWrongKind = "self is not a table";
template <>
constexpr const char* kWrongKind<TableRow> = "self is not a table row";
template <>
constexpr const char* kWrongKind<TableCell> = "self is not a table cell";

template <class T>
T& Get(QOX_ContentElement handle) {
  T* element = As<T>(ToElement(handle));
  QOX_REQUIRE(element, kWrongKind<T>);
  QOX_REQUIRE(element->Parent(), "The cell is a part of another one");  // since they were merged
  return *element;
}

// `action` gets the element, unless the handle is null.
template <class T, class Action>
QOX_Exception With(QOX_ContentElement handle, Action action) {
  return Guard([&] {
    if (handle) action(Get<T>(handle));
  });
}

Table& GetTable(const TableRow& row) { return *As<Table>(row.Parent()); }
TableRow& GetRow(const TableCell& cell) { return *As<TableRow>(cell.Parent()); }

double GetThickness(const BoxBorder& border) { return ToPoints(border[Direction::left].thickness); }

Alignment ToAlignment(int value) {
  QOX_REQUIRE(value >= QOX_AlignBegin && value <= QOX_AlignEnd, "Table Cell Justification Mode is invalid");
  return static_cast<Alignment>(value);
}

Unit GetHeight(const Table& table, const TableRow& row) {
  return row.height < 0 ? table.default_row_height : row.height;
}

QOX_Exception Merge(QOX_TableCell handle, uint32_t count, Direction direction, QOX_TableCell* result) {
  return With<TableCell>(handle, [&](TableCell& cell) {
    auto& removed = GetDocument(cell).removed;
    std::ranges::move(MergeCells(cell, count, direction), std::back_inserter(removed));
    *result = handle;
  });
}

}  // namespace

QOX_Exception QOX_TableAddTableRow(QOX_Table table, QOX_TableRow* result) {
  return With<Table>(table, [&](Table& node) { *result = ToHandle(&node.Add<TableRow>()); });
}
QOX_Exception QOX_TableGetTableCell(QOX_Table table, uint32_t column, uint32_t row, QOX_TableCell* result) {
  return With<Table>(table, [&](const Table& node) {
    const Table::Slot* slot = node.FindSlot(column, row);
    QOX_REQUIRE(slot || row < node.CountRows(), "row number is out of table range");
    QOX_REQUIRE(slot, "column number is out of table range");
    *result = ToHandle(slot->cell);
  });
}
QOX_Exception QOX_TableGetNumRows(QOX_Table table, uint32_t* result) {
  return With<Table>(table, [&](const Table& node) { *result = node.CountRows(); });
}
QOX_Exception QOX_TableGetNumColumns(QOX_Table table, uint32_t* result) {
  return With<Table>(table, [&](const Table& node) { *result = node.CountColumns(); });
}
QOX_Exception QOX_TableSetDefaultColumnWidth(QOX_Table table, double width) {
  return With<Table>(table, [&](Table& node) { node.default_column_width = ToUnits({width}); });
}
QOX_Exception QOX_TableSetDefaultRowHeight(QOX_Table table, double height) {
  return With<Table>(table, [&](Table& node) { node.default_row_height = std::max(ToUnits({height}), 0); });
}
QOX_Exception QOX_TableGetDefaultRowHeight(QOX_Table table, double* result) {
  return With<Table>(table, [&](const Table& node) { *result = ToPoints(node.default_row_height); });
}
QOX_Exception QOX_TableSetBorder(QOX_Table table, double width, uint8_t red, uint8_t green, uint8_t blue) {
  return With<Table>(table, [&](Table& node) { node.border = MakeBorder(width, MakeColor(red, green, blue)); });
}
QOX_Exception QOX_TableGetBorderThickness(QOX_Table table, double* result) {
  return With<Table>(table, [&](const Table& node) { *result = GetThickness(node.border); });
}

QOX_Exception QOX_TableRowAddTableCell(QOX_TableRow row, QOX_TableCell* result) {
  return With<TableRow>(row, [&](TableRow& node) { *result = ToHandle(&node.Add<TableCell>()); });
}
QOX_Exception QOX_TableRowSetRowHeight(QOX_TableRow row, double height) {
  return With<TableRow>(row, [&](TableRow& node) { node.height = std::max(ToUnits({height}), 0); });
}
QOX_Exception QOX_TableRowGetNumColumns(QOX_TableRow row, uint32_t* result) {
  return With<TableRow>(row, [&](const TableRow& node) {
    uint32_t count = 0;
    for (const Table::Slot& slot : GetTable(node).GetSlots(GetTable(node).GetIndex(node)))
      if (slot.column == count) count += slot.columns;
    *result = count;
  });
}

QOX_Exception QOX_TableCellAddParagraph(QOX_TableCell cell, QOX_Paragraph* result) {
  return With<TableCell>(cell, [&](TableCell& node) { *result = ToHandle(&AddParagraph(node)); });
}
QOX_Exception QOX_TableCellAddParagraphWithText(QOX_TableCell cell, QOX_UString text, QOX_Paragraph* result) {
  return With<TableCell>(cell, [&](TableCell& node) { *result = ToHandle(&AddParagraph(node, text)); });
}
QOX_Exception QOX_TableCellAddTable(QOX_TableCell cell, QOX_Table* result) {
  return With<TableCell>(cell, [&](TableCell& node) { *result = ToHandle(&node.Add<Table>()); });
}

QOX_Exception QOX_TableCellMergeCellsRight(QOX_TableCell cell, uint32_t count, QOX_TableCell* result) {
  return Merge(cell, count, Direction::right, result);
}
QOX_Exception QOX_TableCellMergeCellsDown(QOX_TableCell cell, uint32_t count, QOX_TableCell* result) {
  return Merge(cell, count, Direction::down, result);
}

QOX_Exception QOX_TableCellSetBackgroundColor(QOX_TableCell cell, uint8_t red, uint8_t green, uint8_t blue) {
  return With<TableCell>(cell, [&](TableCell& node) { node.background = MakeColor(red, green, blue); });
}
QOX_Exception QOX_TableCellSetBorder(QOX_TableCell cell, double width, uint8_t red, uint8_t green, uint8_t blue) {
  return With<TableCell>(cell, [&](TableCell& node) { node.border = MakeBorder(width, MakeColor(red, green, blue)); });
}
QOX_Exception QOX_TableCellGetBorderThickness(QOX_TableCell cell, double* result) {
  return With<TableCell>(cell, [&](const TableCell& node) { *result = node.border ? GetThickness(*node.border) : 0; });
}
QOX_Exception QOX_TableCellSetVerticalAlignment(QOX_TableCell cell, int alignment) {
  return With<TableCell>(cell, [&](TableCell& node) { node.down = ToAlignment(alignment); });
}
QOX_Exception QOX_TableCellGetVerticalAlignment(QOX_TableCell cell, int* result) {
  return With<TableCell>(cell, [&](const TableCell& node) { *result = static_cast<int>(node.down); });
}
QOX_Exception QOX_TableCellSetHorizontalAlignment(QOX_TableCell cell, int alignment) {
  return With<TableCell>(cell, [&](TableCell& node) { node.across = ToAlignment(alignment); });
}
QOX_Exception QOX_TableCellGetHorizontalAlignment(QOX_TableCell cell, int* result) {
  return With<TableCell>(cell, [&](const TableCell& node) { *result = static_cast<int>(node.across); });
}

QOX_Exception QOX_TableCellSetHeight(QOX_TableCell cell, double height) {
  return With<TableCell>(cell, [&](TableCell& node) { GetRow(node).height = std::max(ToUnits({height}), 0); });
}
QOX_Exception QOX_TableCellGetHeight(QOX_TableCell cell, double* result) {
  return With<TableCell>(cell, [&](const TableCell& node) {
    const Table& table = GetTable(GetRow(node));
    const Table::Slot& slot = table.GetSlot(node);
    int64_t height = 0;
    for (uint32_t row = slot.first_row; row < table.GetEndRow(slot); ++row)
      height += GetHeight(table, table.GetRow(row));
    *result = static_cast<double>(height) / kUnitsPerPoint;
  });
}
QOX_Exception QOX_TableCellSetWidth(QOX_TableCell cell, double width) {
  return With<TableCell>(cell, [&](TableCell& node) {
    Table& table = GetTable(GetRow(node));
    const Table::Slot& slot = table.GetSlot(node);
    const ColumnWidth wanted{ColumnWidth::fixed, ToPoints(std::max(ToUnits({width}), 0))};
    if (slot.columns > 1) {
      node.width = wanted;
      return;
    }
    if (table.widths.size() <= slot.column) table.widths.resize(slot.column + 1);
    table.widths[slot.column] = wanted;
  });
}
QOX_Exception QOX_TableCellGetWidth(QOX_TableCell cell, double* result) {
  return With<TableCell>(cell, [&](const TableCell& node) {
    const Table& table = GetTable(GetRow(node));
    const Table::Slot& slot = table.GetSlot(node);
    ColumnWidth width = node.width;
    if (slot.columns == 1) width = slot.column < table.widths.size() ? table.widths[slot.column] : ColumnWidth{};
    *result = width.kind == ColumnWidth::fixed ? width.value : ToPoints(table.default_column_width);
  });
}
