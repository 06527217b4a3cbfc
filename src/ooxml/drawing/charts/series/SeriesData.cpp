/*
 * Reads numbers and names of points from the copy in the chart, or from the cells by way of the
 * host where that copy was never filled in. ReadNumbers and ReadNames both look for the copy,
 * judge it, ask the host if need be, and return to the copy if the host has no cells.
 * ReadCategories builds on ReadNames and splits blocks of cells into levels. Points keep their
 * index all along, so that empty cells stay gaps and numbers still meet their names.
 */
#include "ooxml/drawing/charts/series/SeriesData.h"

#include "base/format/DataFormatter.h"
#include "io/schema/office/c.h"
#include "io/schema/office/cx.h"
#include "ooxml/formula/FormulaTerm.h"

namespace qox::OOXML {

namespace {

namespace c = XML::c;
namespace cx = XML::cx;
using Layout::ChartNames;
using Layout::ChartNumbers;
using XML::Node;

// The first kind found is taken. Most copies lie inside a reference, while literals and cx:lvl
// hold their points directly. Of several cx:lvl this gives the first, from which ReadNames goes on
// to its siblings.
const Node* FindData(const Node* source) {
  for (const Node* data :
       {Descend(source, c::el::strRef, c::el::strCache), Descend(source, c::el::numRef, c::el::numCache),
        Descend(source, c::el::multiLvlStrRef, c::el::multiLvlStrCache), Descend(source, c::el::strLit),
        Descend(source, c::el::numLit), Descend(source, cx::el::lvl)})
    if (data) return data;
  return nullptr;
}

// Programs that don't calculate leave copies without points, or with nothing but zeros.
bool IsUnwritten(const Node* data) {
  // Missing data counts as unwritten too. One c:pt with a value other than "0" settles that the
  // copy is written, and so does any level or cx:pt, whatever it holds. Real zeros are merely read
  // again from the cells.
  for (const Node* point = data ? data->First() : nullptr; point; point = point->Next()) {
    const XML::Name name = point->GetName();
    const Node* value = name == c::el::pt ? point->Child(c::el::v) : nullptr;
    if (name == c::el::lvl || name == cx::el::lvl || name == cx::el::pt || (value && value->Text() != "0"))
      return false;
  }
  return true;
}

const Node* FindFormula(const Node* source) {
  for (const Node* formula : {Descend(source, c::el::numRef, c::el::f), Descend(source, c::el::strRef, c::el::f),
                              Descend(source, c::el::multiLvlStrRef, c::el::f), Descend(source, cx::el::f)})
    if (formula) return formula;
  return nullptr;
}

std::vector<Calc::Scalar> ReadCells(const Node* source, const iDrawingHost& host) {
  const Node* formula = FindFormula(source);
  return formula ? host.GetValues(formula->Text()) : std::vector<Calc::Scalar>();
}

// The names of cells in several rows and columns, which come row by row: points lie along the longer side. The last of
// the others has the names next to the axis.
void SplitLevels(StringRef reference, std::vector<ChartNames>& levels) {
  const Calc::Formula formula(reference);
  // Only a single range has rows and columns to go by. Names from any other reference stay in one
  // level.
  const auto* cells = std::get_if<Calc::CellsTerm>(&formula.GetTerm().content);
  if (!cells) return;
  // The corners may come in either order, so rows 4 to 2 count as 3, just like 2 to 4.
  const auto count = [](int32_t first, int32_t last) { return static_cast<uint32_t>(std::abs(last - first)) + 1; };
  const uint32_t rows = count(cells->first.row, cells->last.row),
                 columns = count(cells->first.column, cells->last.column), most = std::min(rows, columns);
  // The shorter side is the number of levels. A single row or column has nothing to split.
  if (most == 1 || most > Layout::kMostCategoryLevels) return;
  std::vector<ChartNames> split(most);
  // In A2:B4, with 3 rows of 2 cells, cell 3 is row 1 and column 1, so it becomes point 1 of level
  // 2 - 1 - 1 = 0. Cell 2 to its left is point 1 of level 1. In a square block, points run down
  // the rows.
  for (Layout::ChartName& name : levels.front()) {
    const uint32_t row = name.point / columns, column = name.point % columns;
    if (row >= rows) break;  // copies in damaged files have points that the cells lack
    const auto [point, level] = columns > rows ? std::pair(column, row) : std::pair(row, column);
    split[most - 1 - level].push_back({point, std::move(name.text)});
  }
  levels = std::move(split);
}

// Empty text is no number, so that a blank point becomes a gap and not a zero.
std::optional<double> ToNumber(StringRef text) {
  double number;
  const bool is_number = !text.empty() && text.ParseDouble(&number) && std::isfinite(number);
  return is_number ? std::optional(number) : std::nullopt;
}

// Cells that hold neither text nor a number give empty text, which ReadNames leaves out.
std::string ToText(const Calc::Scalar& cell) {
  if (const auto* text = std::get_if<std::string>(&cell)) return *text;
  const auto* number = std::get_if<double>(&cell);
  return number ? Common::DataFormatter().Format(*number, Common::DataFormatter::kNumber, "General").text
                : std::string();
}

// Names that are numbers are shown in the format of their cells.
void ShowNumbers(const Node* source, bool counts_from_1904, ChartNames& names) {
  const std::string code = ReadNumberFormat(source);
  if (code.empty()) return;
  const bool is_date = Common::IsDateCode(code);
  Common::DataFormatter formatter;
  for (Layout::ChartName& name : names)
    if (const auto number = ToNumber(name.text)) {
      // Day 0 of the 1904 system is 1 January 1904, so dates counted that way are moved before
      // they are formatted. Plain numbers must stay as they are.
      const double value = *number + (is_date && counts_from_1904 ? Layout::kDaysTo1904 : 0);
      const auto shown =
          formatter.Format(value, is_date ? Common::DataFormatter::kDateTime : Common::DataFormatter::kNumber, code);
      // If the formatter can't use the code, the name keeps the digits of the copy.
      if (shown.is_taken) name.text = shown.text;
    }
}

}  // namespace

ChartNames ReadTexts(const Node* data) {
  ChartNames texts;
  for (const Node* point = data ? data->First() : nullptr; point; point = point->Next()) {
    // A cx:pt is itself the text, while a c:pt has it in c:v. A c:pt without c:v gives no entry.
    const bool is_text = point->GetName() == cx::el::pt;
    if (const Node* text = is_text ? point : point->GetName() == c::el::pt ? point->Child(c::el::v) : nullptr)
      texts.push_back({point->Get(c::NumVal::idx).value_or(0), text->Text().ToStdString()});
  }
  // Points may stand in any order in the file, but callers take the last entry for the highest
  // point, as when they count points or columns.
  Layout::OrderPoints(texts);
  return texts;
}

ChartNumbers ReadNumbers(const Node* source, const iDrawingHost& host) {
  ChartNumbers numbers;
  const Node* data = FindData(source);
  const std::vector<Calc::Scalar> cells = IsUnwritten(data) ? ReadCells(source, host) : std::vector<Calc::Scalar>();
  if (cells.empty()) {
    for (const Layout::ChartName& text : ReadTexts(data))
      if (const auto number = ToNumber(text.text)) numbers.push_back({text.point, *number});
    return numbers;
  }
  // The index is that of the cell, so the cells 5, "x", 7 give the points 0 and 2. The limit keeps
  // references to whole columns from flooding the chart.
  for (uint32_t i = 0; i < cells.size() && i < Layout::kMostChartPoints; ++i)
    if (const auto* number = std::get_if<double>(&cells[i]); number && std::isfinite(*number))
      numbers.push_back({i, *number});
  return numbers;
}

std::string ReadNumberFormat(const Node* source) {
  const Node* data = FindData(source);
  if (data && data->GetName() == cx::el::lvl)
    return data->Get(cx::NumericLevel::formatCode).value_or(StringRef()).ToStdString();
  const Node* code = Descend(data, c::el::formatCode);
  return code ? code->Text().ToStdString() : std::string();
}

ChartNames ReadPointFormats(const Node* source) {
  ChartNames formats;
  const Node* data = FindData(source);
  for (const Node* point = data ? data->First() : nullptr; point; point = point->Next())
    if (const auto code = point->Get(c::NumVal::formatCode); code && point->GetName() == c::el::pt)
      formats.push_back({point->Get(c::NumVal::idx).value_or(0), code->ToStdString()});
  Layout::OrderPoints(formats);
  return formats;
}

uint32_t CountPoints(const Node* source) {
  const Node* data = FindData(source);
  if (!data) return 0;
  // The count is a child in c: copies and an attribute of cx:lvl. It is only a claim of the file,
  // hence the upper limit.
  const Node* count = data->Child(c::el::ptCount);
  const auto points = count ? count->Get(c::UnsignedInt::val) : data->Get(cx::NumericLevel::ptCount);
  return std::min(points.value_or(0), Layout::kMostChartPoints);
}

bool HasNumbers(const Node* source) { return Descend(source, c::el::numRef) || Descend(source, c::el::numLit); }

std::vector<ChartNames> ReadNames(const Node* source, const iDrawingHost& host, bool counts_from_1904) {
  std::vector<ChartNames> levels;
  const Node* data = FindData(source);
  const std::vector<Calc::Scalar> cells = IsUnwritten(data) ? ReadCells(source, host) : std::vector<Calc::Scalar>();
  // The branches without cells read through `data`, so it may not be null past this line.
  if (!data && cells.empty()) return {};
  if (!cells.empty()) {
    ChartNames& names = levels.emplace_back();
    for (uint32_t i = 0; i < cells.size() && i < Layout::kMostChartPoints; ++i)
      if (std::string text = ToText(cells[i]); !text.empty()) names.push_back({i, std::move(text)});
  } else if (const bool is_extended = data->GetName() == cx::el::lvl;
             is_extended || data->GetName() == c::el::multiLvlStrCache) {
    // In an extended copy `data` is already the first level and the others are its siblings. In
    // c:multiLvlStrCache the levels are children.
    const Node* level = is_extended ? data : data->First();
    for (; level && levels.size() < Layout::kMostCategoryLevels; level = level->Next())
      if (level->GetName() == c::el::lvl || level->GetName() == cx::el::lvl) levels.push_back(ReadTexts(level));
  } else {
    levels.push_back(ReadTexts(data));
    if (HasNumbers(source)) ShowNumbers(source, counts_from_1904, levels.back());
  }
  return levels;
}

std::vector<ChartNames> ReadCategories(const Node* source, const iDrawingHost& host, bool counts_from_1904) {
  std::vector<ChartNames> levels = ReadNames(source, host, counts_from_1904);
  const Node* formula = FindFormula(source);
  // A written copy has its levels in place already; only the flat list that comes from cells needs
  // the split. SplitLevels reads the first level, so there has to be one.
  if (formula && !levels.empty() && IsUnwritten(FindData(source))) SplitLevels(formula->Text(), levels);
  return levels;
}

std::string ReadNameOf(const Node* text, const iDrawingHost& host) {
  // Text given directly wins over a reference. Otherwise the names of the first level are joined
  // by spaces, so that cells with "Sales" and "North" give "Sales North".
  for (const Node* plain : {Descend(text, c::el::v), Descend(text, cx::el::v)})
    if (plain) return plain->Text().ToStdString();
  std::string line;
  const auto levels = ReadNames(text, host, false);
  if (!levels.empty())
    for (const Layout::ChartName& name : levels.front()) line += (line.empty() ? "" : " ") + name.text;
  return line;
}

}  // namespace qox::OOXML
