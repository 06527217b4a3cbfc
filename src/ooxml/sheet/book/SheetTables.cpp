/*
 * Collects the tables and pivot tables of a sheet by following the relationships of its part.
 * ReadTables takes the links of each type in turn and hands the root element of the related part
 * to ReadTable or ReadPivotTable, which copy names and ranges into a SheetTable. An element
 * without a usable range raises an error inside the attempt for its own part, so the other tables
 * are still read. The results keep pointers into the parsed parts, which must outlive them.
 */
#include "ooxml/sheet/book/SheetTables.h"

#include "io/schema/Xstring.h"
#include "io/schema/office/x.h"
#include "ooxml/office/OfficeErrors.h"
#include "ooxml/values/Attempt.h"

namespace qox::Sheets {

namespace {

namespace x = XML::x;
using XML::Node;

constexpr size_t kMostTables = 1000;  // a cell may ask all of them

CellRange ReadPlace(std::optional<StringRef> text) {
  const std::optional<CellRange> range = text ? ParseRange(*text) : std::nullopt;
  if (!range) QOX_FAIL_BAD_DOCUMENT("A table has no range");
  return *range;
}

SheetTable ReadTable(const Node& root) {
  const std::optional<StringRef> name = root.Get(x::Table::displayName);
  // The display name goes before the plain one. Without counts, a table has one header row and no
  // totals.
  SheetTable table{.name = name.value_or(root.Get(x::Table::name).value_or(StringRef())).ToStdString(),
                   .range = ReadPlace(root.Get(x::Table::ref)),
                   .header_rows = root.Get(x::Table::headerRowCount).value_or(1),
                   .total_rows = root.Get(x::Table::totalsRowCount).value_or(0),
                   .columns = {},
                   .root = &root};
  const Node* columns = root.Child(x::el::tableColumns);
  // A column without a name still adds an empty string, so that positions in the list match those
  // in the table.
  for (const Node* column = columns ? columns->First() : nullptr; column; column = column->Next())
    table.columns.push_back(XML::DecodeXstring(column->Get(x::TableColumn::name).value_or(StringRef())));
  return table;
}

SheetTable ReadPivotTable(const Node& root) {
  const Node* location = root.Child(x::el::location);
  // The initializers run in this order: a missing location has raised an error in ReadPlace before
  // the header count dereferences it.
  return {.name = root.Get(x::pivotTableDefinition::name).value_or(StringRef()).ToStdString(),
          .range = ReadPlace(location ? location->Get(x::Location::ref) : std::nullopt),
          .header_rows = location->Get(x::Location::firstDataRow).value_or(1),
          .columns = {},
          .root = &root,
          .is_pivot = true};
}

}  // namespace

std::vector<SheetTable> ReadTables(const opc::Part& sheet, RunInfo& info) {
  std::vector<SheetTable> tables;
  const auto add = [&](StringRef type, XML::Name name, const auto& read) {
    for (const opc::Relationship* link : sheet.GetRelationships().FindAll({.type = type, .type_is_suffix = true})) {
      // Both kinds share the limit, and ordinary tables come first. Beyond it no further parts are
      // looked up.
      opc::Part* part = tables.size() < kMostTables ? sheet.Related(link->id) : nullptr;
      if (!part) continue;
      OOXML::Attempt(info, part->Name(), [&] {
        if (const Node* table = part->Content().Root().Child(name)) tables.push_back(read(*table));
      });
    }
  };
  add("/table", x::el::table, ReadTable);
  add("/pivotTable", x::el::pivotTableDefinition, ReadPivotTable);
  return tables;
}

}  // namespace qox::Sheets
