/*
 * Turns table records into OldTable values and those into table parts. ReadTables reads the main
 * records first and then attaches border formats from the additional records, which name their
 * table by number. GetFormats flattens these formats, and AddTables counts up from first_format in
 * the same order, so both must be given the same tables in the same order or the borders point at
 * wrong styles.
 */
#include "legacy/excel/looks/OldTables.h"

#include "io/schema/office/x.h"
#include "legacy/excel/file/BiffText.h"
#include "legacy/excel/looks/PartialFormats.h"
#include "legacy/parts/OfficeParts.h"

namespace qox::Legacy {

namespace {

namespace x = XML::x;
namespace el = XML::x::el;
using XML::Node;
using XML::Tree;

void ReadColumns(ByteReader& reader, bool has_filter, OldTable& table) {
  for (size_t left = reader.ReadCount<uint16_t>(40); left > 0 && !reader.AtEnd(); --left) {
    const auto number = reader.Read<uint32_t>();
    reader.Skip(12);
    const size_t totals = reader.Read<uint32_t>();
    reader.Skip(4);
    const auto flags = reader.Read<uint32_t>();
    const size_t new_row = reader.Read<uint32_t>();
    reader.Skip(4);
    // This first text is read only to get past it; the second one becomes the name of the column.
    ReadLongText(reader);
    table.columns.emplace_back(number, ReadLongText(reader));
    // The two sizes stand before the texts but the formats lie behind them, so they are kept until
    // here and skipped in the order they were read.
    reader.Skip(totals);
    reader.Skip(new_row);
    if (has_filter) {
      const size_t filter = reader.Read<uint32_t>();
      reader.Skip(2 + filter);
    }
    constexpr uint32_t kHasMore = 0x058C;  // formulas, texts and maps, whose sizes nobody needs
    // The start of the next column can't be found from here, so reading ends. This column has
    // already been added; the table keeps it and those before it.
    if (flags & kHasMore) return;
  }
}

std::optional<OldTable> ReadTable(Bytes record) {
  OldTable table;
  ByteReader reader(record, 19);
  const size_t areas = reader.Read<uint16_t>();
  reader.Skip(6);
  // An area takes 8 bytes. A record with no area, or with fewer bytes left than its count needs,
  // gives no table.
  if (areas == 0 || areas * 8 > reader.GetLeft()) return {};
  table.area = ReadArea(reader);
  // Only the first area counts; the others are passed over to reach the source.
  reader.Skip((areas - 1) * 8);
  if (reader.Read<uint32_t>() != 0) return {};
  table.number = reader.Read<uint32_t>();
  table.header_rows = reader.Read<uint32_t>();
  table.total_rows = reader.Read<uint32_t>();
  reader.Skip(12);
  // Needed for the columns: with a filter each has one more block, and missing it would shift all
  // that follow.
  const bool has_filter = reader.Read<uint16_t>() & 2;
  reader.Skip(34);
  table.name = ReadLongText(reader);
  ReadColumns(reader, has_filter, table);
  return table;
}

void ReadLines(Bytes record, OldTable& table) {
  constexpr size_t kFormats = 6, kFirstLines = 3;
  ByteReader reader(record, 18);
  size_t sizes[kFormats];
  for (size_t i = 0; i < kFormats; ++i) {
    // A negative size counts as 0; converted to size_t as it is, it would become huge.
    sizes[i] = static_cast<size_t>(std::max(reader.Read<int32_t>(), 0));
    if (i < kFirstLines) reader.Skip(4);
  }
  for (size_t i = 0; i < kFormats; ++i) {
    // The formats lie one behind the other without offsets, so even the three that aren't used
    // must be read to reach the lines.
    const Bytes format = reader.ReadBytes(sizes[i]);
    if (i < kFirstLines || format.empty()) continue;
    // The measured part is the format itself, the rest its properties of later editions. A block
    // of 60 bytes with a format of 18 leaves 42 for them. The minimum keeps both pieces inside the
    // block.
    const size_t own = std::min(MeasurePartialFormat(format), format.size());
    table.lines[i - kFirstLines] = PartialFormat{format.first(own), format.subspan(own)};
  }
}

}  // namespace

std::vector<OldTable> ReadTables(const BiffIndex& sheet) {
  std::vector<OldTable> tables;
  std::map<uint32_t, size_t> by_number;
  for (const Bytes record : sheet.GetAll(BiffId::table))
    if (std::optional<OldTable> table = ReadTable(record)) {
      // Holds indexes, since pointers would break when the vector grows. With a duplicate number
      // the first table gets the additional formats, though both stay in the list.
      by_number.emplace(table->number, tables.size());
      tables.push_back(std::move(*table));
    }
  for (const Bytes record : sheet.GetAll(BiffId::table_more)) {
    const ByteFields fields(record);
    const auto table = by_number.find(fields.Get<uint32_t>(14));
    if (fields.Get<uint16_t>(12) == 0 && table != by_number.end()) ReadLines(record, tables[table->second]);
  }
  return tables;
}

std::vector<PartialFormat> GetFormats(const std::vector<OldTable>& tables) {
  std::vector<PartialFormat> formats;
  for (const OldTable& table : tables)
    for (const std::optional<PartialFormat>& lines : table.lines)
      if (lines) formats.push_back(*lines);
  return formats;
}

std::vector<std::string> AddTables(opc::Part& sheet, const std::vector<OldTable>& tables, uint32_t first_format) {
  std::vector<std::string> ids;
  for (const OldTable& table : tables) {
    Tree tree;
    const Node& root = tree.Insert(tree.Root(), el::table);
    tree.Set(root, x::Table::id, table.number);
    tree.Set(root, x::Table::name, table.name);
    tree.Set(root, x::Table::displayName, table.name);
    tree.Set(root, x::Table::ref, GetAreaName(table.area));
    tree.Set(root, x::Table::headerRowCount, table.header_rows);
    tree.Set(root, x::Table::totalsRowCount, table.total_rows);
    constexpr XML::Attribute<uint32_t> kLines[] = {x::Table::tableBorderDxfId, x::Table::headerRowBorderDxfId,
                                                   x::Table::totalsRowBorderDxfId};
    // Only lines that exist use up a number. From 10 on, a table with lines around all and around
    // the totals takes 10 and 11, and the next table starts at 12.
    for (size_t i = 0; i < std::size(kLines); ++i)
      if (table.lines[i]) tree.Set(root, kLines[i], first_format++);
    const Node& columns = tree.Insert(root, el::tableColumns);
    for (const auto& [number, name] : table.columns) {
      const Node& column = tree.Insert(columns, el::tableColumn);
      tree.Set(column, x::TableColumn::id, number);
      tree.Set(column, x::TableColumn::name, name);
    }
    AddPart(sheet, PartKind::table, &ids.emplace_back()).SetTree(std::move(tree));
  }
  return ids;
}

}  // namespace qox::Legacy
