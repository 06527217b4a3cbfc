// Values that fill several cells of a table, or make rows of one.
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "base/core/StringStream.h"
#include "layout/elements/ElementCopy.h"
#include "layout/template/TemplateFiller.h"
#include "layout/template/TemplateValue.h"

namespace qox::Layout {
namespace {

// Texts count as in C: "0x10" is 16, and "010" is 8.
std::optional<int64_t> ReadInteger(const JSONValue& value) {
  if (value.GetType() == JSONValue::eInt) return value.GetInt();
  if (value.GetType() != JSONValue::eString) return {};
  const std::string text = value.GetString();
  char* end = nullptr;
  const int64_t number = std::strtoll(text.c_str(), &end, 0);
  return end == text.c_str() + text.size() ? std::optional(number) : std::nullopt;
}

uint32_t ReadSpan(const JSONValue& item, const std::string& name, uint32_t otherwise) {
  const JSONValue value = item.Get(StringRef(name));
  if (value.GetType() == JSONValue::eUndefined) return otherwise;
  const std::optional<int64_t> span = ReadInteger(value);
  if (!span || *span > INT32_MAX) {
    StdStringStream text;
    FailTemplate("The provided " + name + " is not an integer: " + value.ToJSON(text).ToStdString());
  }
  if (*span < 1) FailTemplate("Provided " + name + " " + std::to_string(*span) + " must be positive");
  return static_cast<uint32_t>(*span);
}

// Gives the cells of inserted rows their spans, and takes out those that others leave no room for.
class RowSpans {
public:
  RowSpans(uint32_t columns, uint32_t rows) : m_covered(columns), m_rows(rows) {}

  void Apply(TableRow& row, const JSONValue& items) {
    const auto columns = static_cast<uint32_t>(m_covered.size());
    uint32_t column = 0, item = 0;
    for (Element* child = row.First(); child;) {
      TableCell& cell = *As<TableCell>(child);
      child = child->Next();
      while (column < columns && m_covered[column]) --m_covered[column++];
      if (column == columns) {
        row.Take(cell);
        continue;
      }
      const uint32_t across = ReadSpan(items.GetAt(item), "col_span", cell.GetColumnSpan());
      const uint32_t down = ReadSpan(items.GetAt(item++), "row_span", 1);
      if (across > columns - column)
        FailTemplate("The cell in column " + std::to_string(column) + " has col_span " + std::to_string(across) +
                     " which causes the inserted row to overflow the table width " + std::to_string(columns));
      if (down > m_rows - m_row)
        FailTemplate("The cell in inserted row " + std::to_string(m_row) + " has row_span " + std::to_string(down) +
                     " which causes the cell to overflow the " + std::to_string(m_rows) + " inserted rows");
      cell.SetSpans(across, down);
      std::fill_n(m_covered.begin() + column, across, down - 1);
      column += across;
    }
    for (; column < columns; ++column) m_covered[column] -= m_covered[column] ? 1 : 0;
    ++m_row;
  }

private:
  std::vector<uint32_t> m_covered;  // how many rows from here on a cell from above reaches into, by columns
  uint32_t m_rows, m_row = 0;
};

}  // namespace

Element* TemplateFiller::FillCells(TextRun& run, const TemplateTag& tag, const JSONValue& rows) {
  if (rows.GetType() != JSONValue::eArray) FailTemplate("Table cell directive input must be two-dimensional array");
  const TableCell* cell = FindCell(run);
  if (!cell) FailTemplate("Table cell directive outside of predefined table cell");
  if (!rows.ArraySize()) {
    Element* behind = NextBehind(run, *m_flow);
    Remove(run);
    return behind;
  }
  const Table& table = *As<Table>(cell->Parent()->Parent());
  const Table::Slot place = table.GetSlot(*cell);
  if (rows.ArraySize() > table.CountRows() - place.first_row)
    FailTemplate("Not enough table rows (" + std::to_string(table.CountRows() - place.first_row) +
                 " available) to display the table cells (" + std::to_string(rows.ArraySize()) + " required)");
  Element* next = FindBlockTag(run, *cell);
  for (uint32_t i = 0; i < rows.ArraySize(); ++i) {
    std::vector<TableCell*> cells;
    for (const Table::Slot& slot : table.GetSlots(place.first_row + i))
      if (slot.first_row == place.first_row + i && slot.column >= place.column) cells.push_back(slot.cell);
    FillRow(cells, tag, rows.GetAt(i), table.CountColumns());
  }
  return next ? next : NextBehind(*cell, *m_flow);
}

Element* TemplateFiller::InsertRows(const TextRun& run, const TemplateTag& tag, const JSONValue& rows) {
  if (rows.GetType() != JSONValue::eArray) FailTemplate("Insert rows directive input must be two-dimensional array");
  const TableCell* cell = FindCell(run);
  if (!cell) FailTemplate("Insert rows directive outside of predefined table cell");
  TableRow& pattern = *As<TableRow>(cell->Parent());
  Table& table = *As<Table>(pattern.Parent());
  if (table.GetSlot(*cell).column != 0) FailTemplate("Use the first column to insert rows");
  const uint32_t index = table.GetIndex(pattern), columns = table.CountColumns();
  const bool is_merged = std::ranges::any_of(table.GetSlots(index), [&](const Table::Slot& slot) {
    return slot.first_row != index || slot.cell->GetRowSpan() > 1;
  });
  if (is_merged) FailTemplate("The template row for insert_rows cannot contain any vertically-merged cells.");

  RowSpans spans(columns, rows.ArraySize());
  for (uint32_t i = 0; i < rows.ArraySize(); ++i) {
    const JSONValue& items = rows.GetAt(i);
    if (items.GetType() != JSONValue::eArray) FailTemplate("Insert rows directive input must be two-dimensional array");
    std::unique_ptr<Element> copy = CopyElement(pattern, [this](const Element& element, Element& made) {
      if (m_tell) m_tell(element, made);
    });
    TableRow& row = *As<TableRow>(copy.get());
    spans.Apply(row, items);
    std::vector<TableCell*> cells;
    for (Element* child = row.First(); child; child = child->Next()) cells.push_back(As<TableCell>(child));
    FillRow(cells, tag, items, columns);
    table.Insert(std::move(copy), &pattern);
  }
  Element* next = FindBlockTag(run, pattern);
  if (!next) next = NextBehind(pattern, *m_flow);
  RemoveContent(pattern);
  return next;
}

Element* TemplateFiller::FindBlockTag(const Element& from, const ContentNode& node) const {
  Element* at = NextInTree(from, node);
  while (at && !IsBlockTag(*at)) at = NextInTree(*at, node);
  return at;
}

// Loops and conditions go on through the node, which goes with the last of their tags.
void TemplateFiller::RemoveContent(ContentNode& node) {
  m_losers.insert(node.GetSerial());
  for (Element* at = NextInTree(node, node); at;) {
    Element& element = *at;
    at = NextInTree(element, node);
    if (AsNode(&element))
      m_losers.insert(element.GetSerial());
    else if (!IsBlockTag(element))
      Remove(element);
  }
}

void TemplateFiller::FillRow(const std::vector<TableCell*>& cells, const TemplateTag& tag, const JSONValue& items,
                             uint32_t columns) {
  if (items.GetType() != JSONValue::eArray)
    FailTemplate("Table cells directive input data must be a two-dimensional array");
  if (items.ArraySize() > columns)
    FailTemplate("Not enough table columns (" + std::to_string(columns) +
                 " available) to display autofill row content (" + std::to_string(items.ArraySize()) + " required)");
  uint32_t item = 0;
  for (TableCell* cell : cells) FillCell(*cell, tag, items.GetAt(item++));
}

// The text looks like the one that it replaces. Loops and conditions go on through the cell.
void TemplateFiller::FillCell(TableCell& cell, const TemplateTag& tag, const JSONValue& value) {
  std::shared_ptr<Style> style;
  Paragraph* paragraph = nullptr;
  for (Element* at = NextInTree(cell, cell); at;) {
    Element& element = *at;
    at = NextInTree(element, cell);
    if (Paragraph* found = As<Paragraph>(&element)) paragraph = found;
    const TextRun* run = As<TextRun>(&element);
    if (!run || IsBlockTag(element)) continue;
    if (!style) style = run->style;
    Remove(element);
  }
  if (!paragraph) paragraph = &cell.Add<Paragraph>(m_document.style);
  TextRun& run = paragraph->Add<TextRun>("", style ? style : paragraph->style);
  if (!ShowTemplateValue(run, tag, value, m_document, m_info)) Remove(run);
}

}  // namespace qox::Layout
