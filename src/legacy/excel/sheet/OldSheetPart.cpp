/*
 * Builds a worksheet in two stages. First TakeFormats fixes the number of the first format, and
 * Add makes the relationships and side parts and keeps their ids; later MakeTree writes the XML
 * around those ids when the part is read. The makers hold the sheet by a shared pointer and the
 * sheet holds the workbook, so the records live as long as they are needed. MakeTree inserts its
 * elements in the order of the worksheet schema, which a new element has to fit into.
 */
#include "legacy/excel/sheet/OldSheetPart.h"

#include "io/schema/office/x.h"
#include "legacy/excel/sheet/HeaderPictures.h"
#include "legacy/excel/sheet/OldLinks.h"
#include "legacy/excel/sheet/PageSetup.h"
#include "legacy/excel/sheet/SheetRows.h"
#include "legacy/parts/OfficeParts.h"

namespace qox::Legacy {

namespace {

namespace x = XML::x;
namespace el = XML::x::el;
using XML::Node;
using XML::Tree;

constexpr StringRef kLinkType = "http://schemas.openxmlformats.org/officeDocument/2006/relationships/hyperlink";

// Add and PutLinks both form the id from the index of the link record, so they agree without a
// stored list. Both must go on counting the records they skip.
std::string GetLinkId(size_t number) { return "link" + std::to_string(number); }

}  // namespace

// The sheet is kept by reference and must belong to the workbook given with it, as that pointer is
// what keeps it alive.
OldSheetPart::OldSheetPart(std::shared_ptr<const OldWorkbook> workbook, const OldSheet& sheet)
    : m_workbook(std::move(workbook)),
      m_sheet(sheet),
      m_rules(sheet.index.GetRecords()),
      m_tables(ReadTables(sheet.index.GetRecords())) {}

// Formats of the rules come first, those of the tables behind them. Add relies on this when it
// numbers the tables: with a first format of 5 and 3 formats of rules, the tables begin at 8.
std::vector<PartialFormat> OldSheetPart::TakeFormats(uint32_t first_format) {
  m_first_format = first_format;
  std::vector<PartialFormat> formats = m_rules.GetFormats();
  const std::vector<PartialFormat> more = GetFormats(m_tables);
  formats.insert(formats.end(), more.begin(), more.end());
  return formats;
}

std::string OldSheetPart::Add(opc::Part& workbook_part, std::shared_ptr<OldSheetPart> sheet, WorkbookPictures& pictures,
                              WorkbookPictures& header_pictures) {
  std::string id;
  opc::Part& part = AddPart(workbook_part, PartKind::worksheet, &id);
  const std::vector<Bytes> links = sheet->m_sheet.index.GetRecords().GetAll(BiffId::link);
  // A link without a target leads just to a place and needs no relationship. If records 0 and 2
  // have targets, the ids are link0 and link2.
  for (size_t i = 0; i < links.size(); ++i)
    if (const OldLink link = ReadLink(links[i]); !link.target.empty())
      part.GetRelationships().Add(link.target, kLinkType, true, GetLinkId(i));
  if (!sheet->m_sheet.index.GetObjects().empty()) {
    sheet->m_drawing = std::make_shared<OldSheetDrawing>(sheet->m_workbook, sheet->m_sheet.index);
    sheet->m_drawing_id = OldSheetDrawing::Add(part, sheet->m_drawing, pictures);
  }
  sheet->m_header_pictures_id = AddHeaderPictures(part, sheet->m_sheet.index.GetRecords(), header_pictures);
  sheet->m_table_ids = AddTables(part, sheet->m_tables,
                                 sheet->m_first_format + static_cast<uint32_t>(sheet->m_rules.GetFormats().size()));
  part.SetMaker([sheet] { return sheet->MakeTree(); });
  // The rows aren't in the tree: MakeTree inserts an empty sheetData, and MakeRows hands over the
  // rows separately, so a large sheet needn't stand in memory as nodes.
  part.SetElements(el::sheetData, el::row,
                   [sheet](const opc::Part::Take& take) { MakeRows(*sheet->m_workbook, sheet->m_sheet.index, take); });
  return id;
}

Tree OldSheetPart::MakeTree() const {
  constexpr uint16_t kFits = 1 << 8;
  const BiffIndex& records = m_sheet.index.GetRecords();
  Tree tree;
  const Node& root = tree.Insert(tree.Root(), el::worksheet);
  const auto flags = ByteFields(records.GetLast(BiffId::sheet_flags)).Get<uint16_t>(0);
  tree.Set(tree.Insert(tree.Insert(root, el::sheetPr), el::pageSetUpPr), x::PageSetUpPr::fitToPage, flags & kFits);
  PutViews(tree, root);
  PutColumns(tree, root);
  tree.Insert(root, el::sheetData);
  PutMergedCells(tree, root);
  // Needs the same first format that TakeFormats was given, or the rules would point to the
  // formats of another sheet.
  m_rules.Write(tree, root, *m_workbook, m_first_format);
  PutLinks(tree, root);
  PutPageSetup(tree, root, records);
  if (m_drawing) tree.Set(tree.Insert(root, el::drawing), x::Drawing::r_id, m_drawing_id);
  if (!m_header_pictures_id.empty())
    tree.Set(tree.Insert(root, el::legacyDrawingHF), x::LegacyDrawing::r_id, m_header_pictures_id);
  PutControls(tree, root);
  const Node* tables = m_table_ids.empty() ? nullptr : &tree.Insert(root, el::tableParts);
  for (const std::string& id : m_table_ids) tree.Set(tree.Insert(*tables, el::tablePart), x::TablePart::r_id, id);
  return tree;
}

void OldSheetPart::PutViews(Tree& tree, const Node& root) const {
  constexpr uint16_t kShowsZeros = 1 << 4, kRightToLeft = 1 << 6;
  const Bytes window = m_sheet.index.GetRecords().Get(BiffId::window, 0);
  // Without a window record there is no view at all. Otherwise only what differs from the defaults
  // is written, besides the id of the workbook view, which the schema demands.
  if (window.empty()) return;
  const auto flags = ByteFields(window).Get<uint16_t>(0);
  const Node& view = tree.Insert(tree.Insert(root, el::sheetViews), el::sheetView);
  if (!(flags & kShowsZeros)) tree.Set(view, x::SheetView::showZeros, false);
  if (flags & kRightToLeft) tree.Set(view, x::SheetView::rightToLeft, true);
  tree.Set(view, x::SheetView::workbookViewId, 0);
}

void OldSheetPart::PutColumns(Tree& tree, const Node& root) const {
  constexpr uint16_t kUsualHeight = 255;
  constexpr double kTwips = 20, kLetter = 256;
  const BiffIndex& records = m_sheet.index.GetRecords();
  const Node& format = tree.Insert(root, el::sheetFormatPr);
  if (records.Has(BiffId::default_column))
    tree.Set(format, x::SheetFormatPr::baseColWidth,
             ByteFields(records.GetLast(BiffId::default_column)).Get<uint16_t>(0));
  if (records.Has(BiffId::standard_width))
    tree.Set(format, x::SheetFormatPr::defaultColWidth,
             ByteFields(records.GetLast(BiffId::standard_width)).Get<uint16_t>(0) / kLetter);
  const Bytes row = records.GetLast(BiffId::default_row);
  const auto flags = ByteFields(row).Get<uint16_t>(0);
  // Heights are in twentieths of a point, so the usual 255 gives 12.75 points. The flags stand
  // before the height in the same record.
  const uint16_t height = row.empty() ? kUsualHeight : ByteFields(row).Get<uint16_t>(2);
  tree.Set(format, x::SheetFormatPr::defaultRowHeight, height / kTwips);
  if (flags & 1) tree.Set(format, x::SheetFormatPr::customHeight, true);
  if (flags & 2) tree.Set(format, x::SheetFormatPr::zeroHeight, true);
  if (flags & 4) tree.Set(format, x::SheetFormatPr::thickTop, true);
  if (flags & 8) tree.Set(format, x::SheetFormatPr::thickBottom, true);

  const Node* columns = nullptr;
  for (const Bytes record : records.GetAll(BiffId::column)) {
    const ByteFields fields(record);
    // The end is cut to the last column of the old format, and a range that is reversed after that
    // is skipped. Columns count from 0 in the record and from 1 in the XML: 0 to 2 becomes min 1,
    // max 3.
    const uint16_t first = fields.Get<uint16_t>(0), last = std::min(fields.Get<uint16_t>(2), kLastOldColumn);
    if (first > last) continue;
    // Made with the first usable record, as the schema allows no cols element without a col.
    if (!columns) columns = &tree.Insert(root, el::cols);
    const Node& column = tree.Insert(*columns, el::col);
    const auto column_flags = fields.Get<uint16_t>(8);
    tree.Set(column, x::Col::min, first + 1u);
    tree.Set(column, x::Col::max, last + 1u);
    // A width of 2560 gives 10 letters. A width or a format of 0 is left out.
    if (const auto width = fields.Get<uint16_t>(4)) tree.Set(column, x::Col::width, width / kLetter);
    if (const auto style = fields.Get<uint16_t>(6)) tree.Set(column, x::Col::style, style);
    if (column_flags & 1) tree.Set(column, x::Col::hidden, true);
    if (column_flags & 2) tree.Set(column, x::Col::customWidth, true);
    if (column_flags & 4) tree.Set(column, x::Col::bestFit, true);
  }
}

// Whole rows end where columns are described, else with the last cell.
void OldSheetPart::PutMergedCells(Tree& tree, const Node& root) const {
  uint16_t last = 0;
  for (const Bytes record : m_sheet.index.GetRecords().GetAll(BiffId::column))
    if (const auto column = ByteFields(record).Get<uint16_t>(2); column < kLastOldColumn) last = column;
  if (!last) last = m_sheet.index.GetLastColumn();
  const Node* merged = nullptr;
  for (const Bytes record : m_sheet.index.GetRecords().GetAll(BiffId::merged_cells)) {
    ByteReader reader(record);
    for (size_t left = reader.ReadCount<uint16_t>(8); left > 0; --left) {
      OldArea area = ReadArea(reader);
      // A merged area over whole rows is narrowed: with 5 as the last column, one over row 1
      // becomes A1:F1. If a single cell remains, the next line drops it, as there is nothing to
      // merge.
      if (area.first.column == 0 && area.last.column == kLastOldColumn) area.last.column = last;
      if (area.first == area.last) continue;
      if (!merged) merged = &tree.Insert(root, el::mergeCells);
      tree.Set(tree.Insert(*merged, el::mergeCell), x::MergeCell::ref, GetAreaName(area));
    }
  }
}

// The drawing has their texts.
void OldSheetPart::PutControls(Tree& tree, const Node& root) const {
  if (!m_drawing) return;
  const Node* controls = nullptr;
  for (const OldObject& object : m_drawing->GetObjects().GetAll()) {
    // The state is optional, so this tests whether it is known, not whether the box is checked. A
    // box that isn't checked still gets an entry, whose name ends in 0.
    if (object.kind != OldObject::e_check_box || !object.is_checked) continue;
    if (!controls) controls = &tree.Insert(root, el::controls);
    const Node& node = tree.Insert(*controls, el::control);
    tree.Set(node, x::Control::shapeId, object.number);
    tree.Set(node, x::Control::name, *object.is_checked ? "[b2x]CheckBox:1" : "[b2x]CheckBox:0");
  }
}

void OldSheetPart::PutLinks(Tree& tree, const Node& root) const {
  const Node* all = nullptr;
  const std::vector<Bytes> records = m_sheet.index.GetRecords().GetAll(BiffId::link);
  for (size_t i = 0; i < records.size(); ++i) {
    // Records are decoded again here, as the tree is made later than the relationships. The id is
    // set under the same condition as in Add, so it has a relationship to point to.
    const OldLink link = ReadLink(records[i]);
    if (link.target.empty() && link.place.empty()) continue;
    if (!all) all = &tree.Insert(root, el::hyperlinks);
    const Node& node = tree.Insert(*all, el::hyperlink);
    tree.Set(node, x::Hyperlink::ref, GetAreaName(link.area));
    if (!link.target.empty()) tree.Set(node, x::Hyperlink::r_id, GetLinkId(i));
    if (!link.place.empty()) tree.Set(node, x::Hyperlink::location, link.place);
  }
}

// Unlike a worksheet, the tree of a chart sheet is built at once and given to the part finished.
std::string AddChartSheet(opc::Part& workbook_part, const std::shared_ptr<const OldWorkbook>& workbook,
                          const OldSheet& sheet, WorkbookPictures& pictures) {
  std::string id;
  opc::Part& part = AddPart(workbook_part, PartKind::chart_sheet, &id);
  Tree tree;
  const Node& root = tree.Insert(tree.Root(), el::chartsheet);
  PutChartPageSetup(tree, root, sheet.index.GetRecords());
  tree.Set(tree.Insert(root, el::drawing), x::Drawing::r_id, AddChartDrawing(part, workbook, sheet.records, pictures));
  part.SetTree(std::move(tree));
  return id;
}

}  // namespace qox::Legacy
