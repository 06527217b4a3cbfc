/*
 * Opens a workbook and reads its sheets on demand. The constructor finds the workbook element,
 * gathers what the sheets share (theme, styles, formats, texts) in m_source, and lists the sheets
 * with the names that belong to them. ReadCells then streams the rows of one sheet through a
 * SheetReader and keeps the rest as a tree, while Read adds links, tables and the results of
 * formulas to that. Sheets are known by their position in the file, which ties together entries,
 * names and the cell counts that the limit is checked against.
 */
#include "ooxml/sheet/book/BookFormulas.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/x.h"

namespace qox::Sheets {

namespace {

namespace x = XML::x;
namespace tok = XML::tok;
using XML::Node;

// Runs while the members are initialized, so that m_root is bound to an existing element before
// other members use it.
const Node& FindWorkbook(opc::Part* main) {
  if (!main) QOX_FAIL_BAD_DOCUMENT("Not a valid xlsx file");
  const Node* workbook = main->Content().Root().Child(x::el::workbook);
  if (!workbook) QOX_FAIL_BAD_DOCUMENT("Malformed xlsx file!");
  return *workbook;
}

void ReadViews(const Node& root, Sheet& cells) {
  // A sheet without a view runs from left to right and shows its zeros, as does a view without
  // these attributes.
  const Node* view = Descend(&root, x::el::sheetViews, x::el::sheetView);
  cells.right_to_left = view && view->Get(x::SheetView::rightToLeft).value_or(false);
  cells.hides_zeros = view && !view->Get(x::SheetView::showZeros).value_or(true);
}

// A link of several cells is that of the first one, which merged cells show.
void ReadLinks(const Node& root, const opc::Part& part, Sheet& cells) {
  const Node* links = root.Child(x::el::hyperlinks);
  for (const Node* link = links ? links->First() : nullptr; link; link = link->Next()) {
    const std::optional<CellRange> range = ParseRange(link->Get(x::Hyperlink::ref).value_or(StringRef()));
    const std::optional<StringRef> id = link->Get(x::Hyperlink::r_id);
    // Skips links without a relationship id, such as those with just a location, and links whose
    // first cell isn't stored.
    if (!range || !id || !cells.At(range->first)) continue;
    std::string target = part.Link(*id).ToStdString();
    const StringRef location = link->Get(x::Hyperlink::location).value_or(StringRef());
    // The target "a.html" with the location "top" becomes "a.html#top".
    if (!location.empty()) target += "#" + location.ToStdString();
    if (!target.empty()) cells.SetLink(range->first, target);
  }
}

}  // namespace

// Members are initialized in the order of their declaration: MakeSource needs m_theme, m_options
// and m_root before it. BookFormulas receives the workbook while m_names isn't constructed yet and
// no sheet is listed, so its constructor can't use either.
Workbook::Workbook(OOXML::OfficeFile file, const OOXML::OfficeOptions& options, RunInfo& info, std::string name)
    : m_file(std::move(file)),
      m_name(std::move(name)),
      m_root(FindWorkbook(m_file.main)),
      m_options(options),
      m_theme(ReadTheme(info)),
      m_source(MakeSource(info)),
      m_formulas(std::make_unique<BookFormulas>(*this, info)) {
  ReadPartialLooks();
  ReadSheets();
  if (m_sheets.empty()) QOX_FAIL_BAD_DOCUMENT("The workbook has no sheet to show");
}

// Stands here because the header just declares BookFormulas, and the unique_ptr needs the complete
// type to delete it.
Workbook::~Workbook() = default;

const Node* Workbook::FindRoot(StringRef relationship_type, XML::Name name, RunInfo& info) const {
  opc::Part* part = m_file.main->Related(relationship_type);
  if (!part) return nullptr;
  try {
    return part->Content().Root().Child(name);
  } catch (const Common::BadAllocException&) {
    // Lack of memory is passed on, as it says nothing about the part. Other errors make the part
    // count as absent.
    throw;
  } catch (const Common::Exception& error) {
    info.Warn(part->Name().ToStdString() + ": " + error.GetMessage());
    return nullptr;
  }
}

// The theme of a workbook that has none is that of new documents.
OOXML::FlowTheme Workbook::ReadTheme(RunInfo& info) const {
  const Node* theme = FindRoot("/theme", XML::a::el::theme, info);
  return theme ? OOXML::FlowTheme(*theme->Parent(), m_file.main->Related("/theme")) : OOXML::FlowTheme();
}

CellSource Workbook::MakeSource(RunInfo& info) {
  // Sets m_style_sheet on the way. That member must stay declared before m_source, or its own
  // initializer would reset it to null afterwards.
  const Node* styles = m_style_sheet = FindRoot("/styles", x::el::styleSheet, info);
  const CellColors colors(m_theme, styles);
  const Node* properties = m_root.Child(x::el::workbookPr);
  return {colors,
          CellStyles(styles, colors),
          ValueFormats(styles, m_options.locale),
          SharedTexts(m_file.main->Related("/sharedStrings"), colors),
          properties && properties->Get(x::WorkbookPr::date1904).value_or(false),
          {}};
}

void Workbook::ReadPartialLooks() {
  // Runs after m_source is complete, since each look is read with its colors and formats. The
  // order of the file is kept because dxf ids are positions in this list.
  const Node* looks = Descend(m_style_sheet, x::el::dxfs);
  for (const Node* look = looks ? looks->First() : nullptr; look; look = look->Next())
    m_source.partial_looks.push_back(ReadPartialLook(*look, m_source.colors, m_source.formats));
}

void Workbook::ReadSheets() {
  uint32_t position = 0;
  const Node* sheets = m_root.Child(x::el::sheets);
  for (const Node* sheet = sheets ? sheets->First() : nullptr; sheet; sheet = sheet->Next()) {
    if (sheet->GetName() != x::el::sheet) continue;
    // The position goes up even for a sheet that is skipped below for want of a part, since
    // localSheetId counts all sheet elements. If the second of three has no part, the others keep
    // 0 and 2, and a name with the id 2 still finds the third.
    SheetEntry entry{sheet->Get(x::Sheet::name).value_or(StringRef()).ToStdString(), nullptr, position++};
    const std::optional<StringRef> id = sheet->Get(x::Sheet::r_id);
    const auto state = sheet->Get(x::Sheet::state);
    if (id) entry.part = m_file.main->Related(*id);
    if (!entry.part) continue;
    m_all_sheets.push_back(entry);
    // Hidden sheets stay in m_all_sheets, where formulas can still find them.
    if (state != tok::hidden && state != tok::veryHidden) m_sheets.push_back(std::move(entry));
  }
  const Node* names = m_root.Child(x::el::definedNames);
  // Names of the whole workbook have no localSheetId and are left out here. Of two equal names of
  // one sheet the later one stays.
  for (const Node* name = names ? names->First() : nullptr; name; name = name->Next())
    if (const auto sheet = name->Get(x::DefinedName::localSheetId))
      m_names[{*sheet, name->Get(x::DefinedName::name).value_or(StringRef()).ToStdString()}] =
          name->Text().ToStdString();
}

StringRef Workbook::FindOwnName(const SheetEntry& sheet, StringRef name) const {
  const auto found = m_names.find({sheet.position, name.ToStdString()});
  return found == m_names.end() ? StringRef() : StringRef(found->second);
}

opc::Part* Workbook::FindOtherFile(StringRef number) const {
  uint32_t index = 0;
  // Files count from 1, so 0 names none, just as a text that isn't a number.
  if (!number.ParseUInt32(&index) || index == 0) return nullptr;
  // For "2" the loop below takes one step and stops at the second file. A number beyond the last
  // one ends with null.
  const Node* files = m_root.Child(x::el::externalReferences);
  const Node* file = files ? files->First() : nullptr;
  while (file && --index) file = file->Next();
  const auto id = file ? file->Get(x::ExternalReference::r_id) : std::nullopt;
  return id ? m_file.main->Related(*id) : nullptr;
}

Worksheet Workbook::Read(const SheetEntry& entry, RunInfo& info) {
  Worksheet sheet = ReadCells(entry, info, true);
  ReadLinks(*sheet.root, *entry.part, *sheet.cells);
  sheet.tables = ReadTables(*entry.part, info);
  // Comes last, when cells, links and tables are in place.
  m_formulas->Complete(sheet);
  return sheet;
}

Worksheet Workbook::ReadCells(const SheetEntry& entry, RunInfo& info, bool is_counted) {
  const TimedSection timed(info.timer, SectionTimer::e_parsing);
  uint64_t others = 0;
  // Leaves out the sheet's own earlier count, so that reading it again doesn't count it twice.
  for (const auto& [position, count] : m_cell_counts) others += position == entry.position ? 0 : count;
  SheetReader reader(m_source, m_options.shows_hidden_cells, info);
  const uint64_t most = m_options.most_cells, most_hidden = 10 * most;  // these take memory, too
  // The limits are checked after each row, so that a huge sheet stops early and not when it is all
  // in memory. With a limit of 1000 and 900 cells in other sheets, the row that brings this one to
  // 101 shown cells raises the error. Hidden cells are limited for each sheet by itself, and a
  // limit of 0 turns both checks off.
  XML::Tree tree = entry.part->Read(x::el::row, [&](const Node& row) {
    reader.AddRow(row);
    if (is_counted && most && (others + reader.CountShownCells() > most || reader.CountAllCells() > most_hidden))
      throw TooManyCells("m_total_cell_count <= m_max_allowed_cell_count", __LINE__, __FILE__, __func__,
                         ("Total cell count has exceeded the maximum allowed cell count (" +
                          std::to_string(m_options.most_cells) + ").")
                             .c_str(),
                         0);
  });
  // Reached just when the whole sheet was read: one that broke off leaves no new count.
  if (is_counted) m_cell_counts[entry.position] = reader.CountShownCells();
  Worksheet sheet{&entry, std::move(tree)};
  sheet.cells = reader.Finish();
  for (const XML::Name name : {x::el::worksheet, x::el::chartsheet, x::el::dialogsheet})
    if (!sheet.root) sheet.root = sheet.tree.Root().Child(name);
  if (!sheet.root) QOX_FAIL_BAD_DOCUMENT("Invalid sheet encountered.");
  ReadViews(*sheet.root, *sheet.cells);
  return sheet;
}

}  // namespace qox::Sheets
