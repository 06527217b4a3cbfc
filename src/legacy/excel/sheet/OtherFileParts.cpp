/*
 * Writes an external link part for each other file that the workbook refers to: its path, the
 * names of its sheets, its defined names and the cells stored of it. Which cells belong where
 * follows from the positions of records alone. AddOtherFiles limits a file by its own record and
 * that of the next one, PutCells divides this span among the sheets, and PutRow decodes the rows
 * that fall to each.
 */
#include "legacy/excel/sheet/OtherFileParts.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/x.h"
#include "legacy/excel/file/CellNames.h"
#include "legacy/excel/file/OldValues.h"
#include "legacy/parts/OfficeParts.h"

namespace qox::Legacy {

namespace {

namespace x = XML::x;
namespace el = XML::x::el;
namespace tok = XML::tok;
using XML::Node;
using XML::Tree;

constexpr StringRef kPathType = "http://schemas.openxmlformats.org/officeDocument/2006/relationships/externalLinkPath";

// Turns the stored signs into a path. The bytes 1, 1, "C", "dir", 3, "a.xls" become C:\dir\a.xls:
// the first 1 marks an encoded address, the second takes the letter behind it as a drive, and 3
// separates folders. A text without the leading 1 is returned as it is.
std::string DecodeAddress(const std::string& stored) {
  if (stored.empty() || stored[0] != 1) return stored;
  std::string address;
  for (size_t i = 1; i < stored.size(); ++i) {
    constexpr const char* kSigns[] = {"", "", "\\", "\\", "..\\"};
    const auto sign = static_cast<unsigned char>(stored[i]);
    if (sign == 1 && i + 1 < stored.size())
      address += std::string(1, stored[++i]) + ":\\";
    else if (sign < ' ')
      address += sign < std::size(kSigns) ? kSigns[sign] : "";
    else
      address += stored[i];
  }
  return address;
}

void PutCell(Tree& tree, const Node& cell, ByteReader& reader) {
  enum Kind : uint8_t { e_number = 1, e_text = 2, e_flag = 4, e_error = 16 };
  const auto kind = reader.Read<uint8_t>();
  const auto put = [&](const std::string& text, std::optional<XML::Token> type) {
    if (type) tree.Set(cell, x::ExternalCell::t, *type);
    tree.SetText(tree.Insert(cell, el::v), text);
  };
  // Texts have their own length and must be read before the fixed 8 bytes are taken.
  if (kind == e_text) return put(ReadLongText(reader), tok::str);
  // Read for every other kind, even one that puts no value, so that the reader stands at the next
  // cell afterwards.
  ByteReader value(reader.ReadBytes(8));
  if (kind == e_number) put(WriteNumber(value.Read<double>()), {});
  if (kind == e_flag) put(value.Read<uint8_t>() ? "1" : "0", tok::b);
  if (kind == e_error) put(GetErrorName(value.Read<uint8_t>()).ToStdString(), tok::e);
}

void PutRow(Tree& tree, const Node& sheet, Bytes record) {
  ByteReader reader(record);
  // The last column is stored before the first, so the order of these two reads matters.
  const auto last = reader.Read<uint8_t>(), first = reader.Read<uint8_t>();
  const auto number = reader.Read<uint16_t>();
  const Node& row = tree.Insert(sheet, el::row);
  tree.Set(row, x::ExternalRow::r, number + 1u);
  // The counter is wider than the 8 bits of the bounds: with 255 as the last column, a counter of
  // 8 bits would wrap and the loop wouldn't end. A record that stops early ends the row.
  for (uint16_t column = first; column <= last && !reader.AtEnd(); ++column) {
    const Node& cell = tree.Insert(row, el::cell);
    tree.Set(cell, x::ExternalCell::r, GetCellName({number, column}));
    PutCell(tree, cell, reader);
  }
}

// The records of its cells stand between those of this file and the next one.
void PutCells(Tree& tree, const Node& book, const BiffIndex& records, uint32_t begin, uint32_t end) {
  const std::vector<uint32_t>&sheets = records.GetPlaces(BiffId::other_cells),
        &rows = records.GetPlaces(BiffId::other_row);
  const Node* all = nullptr;
  // The search needs places in ascending order. For a file at 10 with the next at 20 and sheets at
  // 11 and 15, the first sheet gets the rows from 11 up to 15, the second those from 15 up to 20.
  for (size_t i = static_cast<size_t>(std::ranges::lower_bound(sheets, begin) - sheets.begin());
       i < sheets.size() && sheets[i] < end; ++i) {
    if (!all) all = &tree.Insert(book, el::sheetDataSet);
    const Node& sheet = tree.Insert(*all, el::sheetData);
    tree.Set(sheet, x::ExternalSheetData::sheetId, ByteFields(records.Get(BiffId::other_cells, i)).Get<uint16_t>(2));
    const uint32_t sheet_end = i + 1 < sheets.size() ? std::min(sheets[i + 1], end) : end;
    for (size_t row = static_cast<size_t>(std::ranges::lower_bound(rows, sheets[i]) - rows.begin());
         row < rows.size() && rows[row] < sheet_end; ++row)
      PutRow(tree, sheet, records.Get(BiffId::other_row, row));
  }
}

}  // namespace

std::vector<std::string> AddOtherFiles(opc::Part& workbook_part, const OldWorkbook& workbook) {
  std::vector<std::string> ids;
  const BiffIndex& records = workbook.GetRecords();
  const std::vector<uint32_t>& places = records.GetPlaces(BiffId::other_file);
  const std::vector<OtherFile>& files = workbook.GetReferences().GetFiles();
  for (size_t i = 0; i < files.size(); ++i) {
    const OtherFile& file = files[i];
    if (file.kind != OtherFile::Kind::other) continue;
    opc::Part& part = AddPart(workbook_part, PartKind::external_link, &ids.emplace_back());
    Tree tree;
    const Node& book = tree.Insert(tree.Insert(tree.Root(), el::externalLink), el::externalBook);
    tree.Set(book, x::ExternalBook::r_id, part.GetRelationships().Add(DecodeAddress(file.address), kPathType, true).id);
    const Node& sheets = tree.Insert(book, el::sheetNames);
    for (const std::string& name : file.sheets)
      tree.Set(tree.Insert(sheets, el::sheetName), x::ExternalSheetName::val, name);
    const Node* names = file.names.empty() ? nullptr : &tree.Insert(book, el::definedNames);
    for (const std::string& name : file.names)
      tree.Set(tree.Insert(*names, el::definedName), x::ExternalDefinedName::name, name);
    // The index counts skipped kinds of files too, since it must match the list of file records.
    // The last file has no next one, so its span is open.
    PutCells(tree, book, records, places[i], i + 1 < places.size() ? places[i + 1] : UINT32_MAX);
    part.SetTree(std::move(tree));
  }
  return ids;
}

}  // namespace qox::Legacy
