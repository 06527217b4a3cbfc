/*
 * Gives formulas access to the sheets, names and tables of a workbook, and stores results for
 * formulas that lack them. Complete starts the work for a sheet; its values share m_results, which
 * is built on this object, so that a calculation can come back here for other sheets. What is
 * found is kept in maps by position or by name with folded case. Sheets, names and tables are read
 * on first demand, and a sheet that failed is not tried again.
 */
#include "ooxml/sheet/book/BookFormulas.h"

#include "base/format/SerialDateTime.h"
#include "base/text/NumberFormat.h"
#include "io/schema/office/x.h"
#include "ooxml/formula/FormulaValue.h"
#include "ooxml/values/Attempt.h"

namespace qox::Sheets {

namespace {

namespace x = XML::x;
using Calc::Scalar;
using XML::Node;

constexpr uint32_t kWholeBook = UINT32_MAX;  // names that belong to no sheet

struct ResultWriter {
  Sheet& sheet;
  CellPlace place;

  // An empty result is stored as a number without text, not as 0.
  void operator()(std::monostate) const { sheet.SetResult(place, ValueKind::number, ""); }
  void operator()(double number) const { sheet.SetResult(place, ValueKind::number, FormatDouble(number)); }
  void operator()(bool value) const { sheet.SetResult(place, ValueKind::boolean, value ? "TRUE" : "FALSE"); }
  void operator()(const std::string& text) const { sheet.SetResult(place, ValueKind::text, text); }
  void operator()(Calc::Error error) const { sheet.SetResult(place, ValueKind::error, Calc::GetErrorText(error)); }
};

// Gives nothing when the sheet has no filter, the filter states no range or the range can't be
// parsed.
std::optional<CellRange> FindFilter(const Node& root) {
  const Node* filter = root.Child(x::el::autoFilter);
  const auto range = filter ? filter->Get(x::AutoFilter::ref) : std::nullopt;
  return range ? ParseRange(*range) : std::nullopt;
}

}  // namespace

// The time is taken once, so that all formulas of a run agree on it.
BookFormulas::BookFormulas(Workbook& workbook, RunInfo& info)
    : m_workbook(workbook), m_info(info), m_now(Common::SerialDateTime::Now().serial) {}
BookFormulas::~BookFormulas() = default;

void BookFormulas::Complete(Worksheet& sheet) {
  sheet.values = std::make_shared<SheetValues>(*sheet.cells, FindFilter(*sheet.root), m_results);
  // This has to come before the calculation: a formula that names its own sheet then gets these
  // values from Load instead of a second copy. The pointer is weak, so the map doesn't keep the
  // sheet alive.
  m_shown[sheet.entry->position] = sheet.values;
  for (const OpenFormula& formula : sheet.cells->GetOpenFormulas()) {
    m_info.Check();
    // Each formula has an attempt of its own, so that one failure doesn't cost the others their
    // results.
    OOXML::Attempt(m_info, sheet.entry->name, [&] {
      const Scalar result = sheet.values->Get({formula.place.row, formula.place.column});
      std::visit(ResultWriter{*sheet.cells, formula.place}, result);
    });
  }
}

Calc::iCells* BookFormulas::Load(const SheetEntry& entry) {
  // A sheet that is still held elsewhere is preferred. Once it is gone, the pointer has expired
  // and the sheet is read again into m_loaded.
  if (const auto shown = m_shown[entry.position].lock()) return shown.get();
  // The entry exists before anything is read. If reading fails it stays null, and later calls
  // return null without another attempt.
  const auto [loaded, is_new] = m_loaded.try_emplace(entry.position);
  std::unique_ptr<Worksheet>& sheet = loaded->second;
  if (is_new)
    OOXML::Attempt(m_info, entry.name, [&] {
      auto read = std::make_unique<Worksheet>(m_workbook.ReadCells(entry, m_info));
      read->values = std::make_shared<SheetValues>(*read->cells, FindFilter(*read->root), m_results);
      // Stored only when cells and values are both complete, so a failure halfway leaves no
      // partial sheet.
      sheet = std::move(read);
    });
  return sheet ? sheet->values.get() : nullptr;
}

Calc::iCells* BookFormulas::Sheet(StringRef name) {
  if (name.StartsWith("[")) return LoadOther(name);
  const std::string wanted = Calc::FoldCase(name);
  for (const SheetEntry& entry : m_workbook.GetAllSheets())
    if (Calc::FoldCase(entry.name) == wanted) return Load(entry);
  return nullptr;
}

std::vector<Calc::iCells*> BookFormulas::SheetsBetween(StringRef first, StringRef last) {
  const std::vector<SheetEntry>& all = m_workbook.GetAllSheets();
  const auto find = [&all](StringRef name) {
    return std::ranges::find(all, Calc::FoldCase(name), [](const SheetEntry& one) { return Calc::FoldCase(one.name); });
  };
  auto begin = find(first), end = find(last);
  if (begin == all.end() || end == all.end()) return {};
  // The names may come in either order: from the third sheet to the first is the same range as
  // from the first to the third. Both ends belong to it, and sheets that can't be read are left
  // out.
  if (end < begin) std::swap(begin, end);
  std::vector<Calc::iCells*> sheets;
  for (; begin <= end; ++begin)
    if (Calc::iCells* sheet = Load(*begin)) sheets.push_back(sheet);
  return sheets;
}

// The number in "[1]Data" is that of a link to another file, of which the workbook has stored some cells.
Calc::iCells* BookFormulas::LoadOther(StringRef name) {
  const auto [known, is_new] = m_others.try_emplace(Calc::FoldCase(name));
  // The reference stays valid while other entries are added, as a std::map doesn't move its
  // elements.
  OtherSheet& other = known->second;
  if (!is_new) return other.values.get();
  // "[1]Data" gives "1" for the file and "Data" for the sheet.
  const auto [number_text, sheet_name] = StringRef(name.SubView(1)).SplitAtChar(']');
  opc::Part* part = m_workbook.FindOtherFile(number_text);
  if (!part) return nullptr;
  OOXML::Attempt(m_info, name, [&] {
    const Node* file = Descend(&part->Content().Root(), x::el::externalLink, x::el::externalBook);
    const Node* names = Descend(file, x::el::sheetNames);
    // Stored cells refer to their sheet by its place in the list of names, counted from 0. With
    // the names Data and Rates, "Rates" has index 1 and takes the rows whose sheetId is 1.
    uint32_t index = 0;
    const Node* entry = names ? names->First() : nullptr;
    for (; entry; entry = entry->Next(), ++index)
      if (Calc::FoldCase(entry->Get(x::ExternalSheetName::val).value_or(StringRef())) == Calc::FoldCase(sheet_name))
        break;
    // A name that isn't listed leaves the values null, and the entry in m_others remembers that.
    if (!entry) return;
    SheetReader reader(m_workbook.GetSource(), true, m_info);
    const Node* sheets = Descend(file, x::el::sheetDataSet);
    for (const Node* sheet = sheets ? sheets->First() : nullptr; sheet; sheet = sheet->Next())
      if (sheet->Get(x::ExternalSheetData::sheetId) == index)
        for (const Node* row = sheet->First(); row; row = row->Next()) reader.AddRow(*row);
    other.cells = reader.Finish();
    other.values = std::make_unique<SheetValues>(*other.cells, std::nullopt, m_results);
  });
  return other.values.get();
}

void BookFormulas::ReadNames() {
  if (std::exchange(m_has_names, true)) return;
  const Node* names = m_workbook.GetRoot().Child(x::el::definedNames);
  // Of equal names with the same owner the first one stays, as try_emplace doesn't replace. A name
  // without a sheet is filed under kWholeBook.
  for (const Node* name = names ? names->First() : nullptr; name; name = name->Next())
    m_names.try_emplace({name->Get(x::DefinedName::localSheetId).value_or(kWholeBook),
                         Calc::FoldCase(name->Get(x::DefinedName::name).value_or(StringRef()))},
                        name->Text());
}

const Calc::Formula* BookFormulas::Name(StringRef name, const Calc::iCells* sheet) {
  ReadNames();
  const std::string wanted = Calc::FoldCase(name);
  uint32_t position = kWholeBook;
  // The sheet is known only by its address, so its position is searched for in both maps. The test
  // for null matters: an expired pointer also yields null and would otherwise match a missing
  // sheet.
  for (const auto& [number, shown] : m_shown)
    if (sheet && shown.lock().get() == sheet) position = number;
  for (const auto& [number, loaded] : m_loaded)
    if (loaded && loaded->values.get() == sheet) position = number;
  // A name of the sheet itself hides one of the same spelling that belongs to the whole book.
  auto found = m_names.find({position, wanted});
  if (found == m_names.end()) found = m_names.find({kWholeBook, wanted});
  return found == m_names.end() ? nullptr : &found->second;
}

void BookFormulas::ReadTableNames() {
  if (std::exchange(m_has_tables, true)) return;
  for (const SheetEntry& entry : m_workbook.GetAllSheets())
    for (SheetTable& table : ReadTables(*entry.part, m_info)) {
      if (table.is_pivot) continue;
      const auto& [first, last] = table.range;
      // The area has no sheet yet, so that listing the tables doesn't load the cells of each
      // sheet. FindTable fills it in.
      const Calc::Area area{nullptr, {first.row, first.column}, {last.row, last.column}};
      // The address of the entry is kept, so the workbook's list of sheets must not move
      // afterwards.
      m_tables.try_emplace(Calc::FoldCase(table.name),
                           NamedTable{&entry, {area, std::move(table.columns), table.header_rows, table.total_rows}});
    }
}

const Calc::Table* BookFormulas::FindTable(StringRef name) {
  ReadTableNames();
  const auto found = m_tables.find(Calc::FoldCase(name));
  if (found == m_tables.end()) return nullptr;
  NamedTable& named = found->second;
  // Set anew at each call, since the sheet found last time may have been released and replaced by
  // another object.
  named.table.area.sheet = Load(*named.sheet);
  return named.table.area.sheet ? &named.table : nullptr;
}

const Calc::Table* BookFormulas::FindTableAround(const Calc::iCells& sheet, Calc::Cell at) {
  ReadTableNames();
  for (auto& [name, named] : m_tables) {
    const Calc::Area& area = named.table.area;
    // The bounds are inclusive. Load comes last, so a sheet is read only if one of its tables
    // covers the cell's position.
    if (at.row < area.first.row || at.row > area.last.row || at.column < area.first.column ||
        at.column > area.last.column || Load(*named.sheet) != &sheet)
      continue;
    return FindTable(name);
  }
  return nullptr;
}

}  // namespace qox::Sheets
