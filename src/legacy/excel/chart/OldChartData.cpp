/*
 * Collects what the series of a chart show and writes it as literals or as references with a
 * cache. The constructor sorts the values stored in the chart by kind and series; Put then finds
 * the source of a kind, has Read gather its points and writes them. Cells of the workbook come
 * first, and stored values are taken only if those gave nothing. All series draw on one budget of
 * cells, so in a huge chart the order of the calls decides which go short.
 */
#include "legacy/excel/chart/OldChartData.h"

#include "io/schema/office/c.h"
#include "legacy/excel/file/OldValues.h"
#include "legacy/excel/file/SheetCells.h"
#include "legacy/excel/formula/FormulaText.h"

namespace qox::Legacy {

namespace {

namespace c = XML::c;
using XML::Node;
using XML::Tree;

// The first bounds the cells read for all series together, the second the point numbers that cells
// can have in one series.
constexpr size_t kMostPoints = 256000, kMostOfSeries = 32000;  // of a chart

enum Place : uint8_t { e_in_chart = 1, e_in_cells = 2 };

OldFormula ReadSource(const ChartRecord& source) {
  // The formula follows 6 bytes of fixed fields, which begin with the kind and the place.
  ByteReader reader = source.record.Read(6);
  return ReadFormula(reader);
}

}  // namespace

OldChartData::OldChartData(const OldWorkbook& workbook, const ChartRecord& part)
    : m_workbook(workbook), m_points_left(kMostPoints) {
  // A stored_values record sets the kind for the numbers and labels behind it; those in front of
  // the first are passed over. They hold the point at 0 and the series at 2. The records are kept
  // by address, so the part must outlive this object.
  std::optional<SourceKind> kind;
  for (const ChartRecord& child : part.children) {
    const Biff& record = child.record;
    if (record.id == ChartId::stored_values)
      kind = static_cast<SourceKind>(child.Get<uint16_t>(0));
    else if (kind && (record.id == BiffId::number || record.id == BiffId::label))
      m_stored[{*kind, child.Get<uint16_t>(2)}].emplace_back(child.Get<uint16_t>(0), &record);
  }
}

const ChartRecord* OldChartData::FindSource(const ChartRecord& series, SourceKind kind) const {
  for (const ChartRecord* source : series.Children(ChartId::source))
    if (static_cast<SourceKind>(source->Get<uint8_t>(0)) == kind) return source;
  return nullptr;
}

OldChartData::Points OldChartData::Read(const ChartRecord& source, uint32_t series, SourceKind kind) {
  Points points;
  const auto stored = m_stored.find({kind, series});
  const std::vector<SheetArea> areas = FindAreas(m_workbook, ReadSource(source));
  // Empty cells count too: an area of 3 rows and 2 columns has 6 points even if just one has a
  // value.
  for (const SheetArea& area : areas)
    points.count +=
        (area.area.last.row - area.area.first.row + 1) * (area.area.last.column - area.area.first.column + 1);
  ReadCells(areas, points);
  if (!points.values.empty() || stored == m_stored.end()) return points;
  for (const auto& [point, record] : stored->second) {
    // The value stands behind 6 bytes of other fields; the smaller number keeps a shorter record
    // from being cut past its end.
    const StoredCell cell{0, 0, record->id, record->body.subspan(std::min<size_t>(6, record->body.size()))};
    CellValue value = GetValue(m_workbook, cell);
    points.has_texts |= !value.is_number;
    points.values.emplace_back(point, std::move(value.text));
    points.count = std::max(points.count, point + 1);
  }
  return points;
}

void OldChartData::ReadCells(const std::vector<SheetArea>& areas, Points& points) {
  uint32_t first = 0;
  for (const auto& [sheet, area] : areas) {
    const uint32_t width = area.last.column - area.first.column + 1;
    StoredRow row;
    for (SheetCells cells(m_workbook.GetSheets()[sheet].index, area.first.row);
         cells.Next(row) && row.number <= area.last.row;) {
      for (const StoredCell& cell : row.cells) {
        // Points are numbered row by row and on from area to area: in B2:C4, 2 wide, C3 is 1 * 2 +
        // 1 = 3. Left of the area the unsigned result may wrap, but such cells are dropped in the
        // next line.
        const uint32_t number = first + (row.number - area.first.row) * width + cell.column - area.first.column;
        if (cell.column < area.first.column || cell.column > area.last.column) continue;
        if (number >= std::min<size_t>(points.count, kMostOfSeries) || m_points_left == 0) return;
        // Cells without a text use up the budget as well. The first cell that has a number format
        // gives it to the whole series.
        --m_points_left;
        if (points.format.empty()) points.format = m_workbook.GetNumberCode(cell.format);
        CellValue value = GetValue(m_workbook, cell);
        // The number of this point stays unused, a gap in the cache.
        if (value.text.empty()) continue;
        points.has_texts |= !value.is_number;
        points.values.emplace_back(number, std::move(value.text));
      }
    }
    first += width * (area.last.row - area.first.row + 1);
  }
}

// Names that are numbers stay ones, so that they are shown in their format.
void OldChartData::Put(Tree& tree, const Node& series_node, XML::Name name, const ChartRecord& series, uint32_t number,
                       SourceKind kind) {
  const ChartRecord* source = FindSource(series, kind);
  const auto place = source ? source->Get<uint8_t>(1) : uint8_t{0};
  if (place != e_in_chart && place != e_in_cells) return;
  const std::string formula = place == e_in_cells ? FormulaText(m_workbook, ReadSource(*source)) : std::string();
  if (formula == "#REF!" && kind != SourceKind::values) return;  // what was stored of deleted cells means nothing
  const Points points = Read(*source, number, kind);
  // Values get their element even if there are none; other kinds are left out.
  if (points.values.empty() && kind != SourceKind::values) return;
  const Node& node = tree.Insert(series_node, name);
  // One text among the categories makes all of them texts; values are written as numbers whatever
  // the cells hold.
  const bool is_text = kind == SourceKind::categories && points.has_texts;
  const Node* data = nullptr;
  if (place == e_in_chart) {
    data = &tree.Insert(node, is_text ? c::el::strLit : c::el::numLit);
  } else {
    const Node& reference = tree.Insert(node, is_text ? c::el::strRef : c::el::numRef);
    tree.SetText(tree.Insert(reference, c::el::f), formula);
    data = &tree.Insert(reference, is_text ? c::el::strCache : c::el::numCache);
  }
  // The schema wants the format in front of the count, and both in front of the points.
  if (!is_text && !points.format.empty()) tree.SetText(tree.Insert(*data, c::el::formatCode), points.format);
  tree.Set(tree.Insert(*data, c::el::ptCount), c::UnsignedInt::val, points.count);
  for (const auto& [point, text] : points.values) {
    const Node& value = tree.Insert(*data, c::el::pt);
    tree.Set(value, c::NumVal::idx, point);
    tree.SetText(tree.Insert(value, c::el::v), text);
  }
}

// The text behind a reference is what its cell showed.
bool OldChartData::PutName(Tree& tree, const Node& parent, const ChartRecord& holder) {
  const ChartRecord* source = FindSource(holder, SourceKind::name);
  const ChartRecord* stored = holder.Child(ChartId::text);
  std::string text;
  if (stored) {
    ByteReader reader = stored->record.Read(2);
    text = ReadShortText(reader);
  }
  const std::string formula =
      source && source->Get<uint8_t>(1) == e_in_cells ? FormulaText(m_workbook, ReadSource(*source)) : std::string();
  // The stored text becomes the cache of the reference or, without a formula, the name itself.
  // With neither, nothing is inserted and the caller learns it by the result.
  if (text.empty() && formula.empty()) return false;
  const Node& name = tree.Insert(parent, c::el::tx);
  if (formula.empty()) {
    tree.SetText(tree.Insert(name, c::el::v), text);
    return true;
  }
  const Node& reference = tree.Insert(name, c::el::strRef);
  tree.SetText(tree.Insert(reference, c::el::f), formula);
  if (text.empty()) return true;
  const Node& data = tree.Insert(reference, c::el::strCache);
  tree.Set(tree.Insert(data, c::el::ptCount), c::UnsignedInt::val, 1);
  const Node& value = tree.Insert(data, c::el::pt);
  tree.Set(value, c::StrVal::idx, 0);
  tree.SetText(tree.Insert(value, c::el::v), text);
  return true;
}

}  // namespace qox::Legacy
