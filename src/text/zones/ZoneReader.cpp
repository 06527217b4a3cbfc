// Reads the zones that a recognizer has written as JSON.
#include <algorithm>
#include <iterator>

#include "base/core/Exception.h"
#include "base/values/JSON.h"
#include "graphics/vector/Quad.h"
#include "text/zones/Zone.h"

namespace qox::PDF::Text {
namespace {

// The index is the value of the ZoneKind, which starts at 1, so both lists must keep the same
// order. FindKind and GetZoneName depend on it.
constexpr const char* kNames[] = {"",         "image", "drawing", "figure", "diagram",  "chart",
                                  "equation", "table", "header",  "footer", "footnote", "pageNumber"};
constexpr int32_t kMaxRows = 100000;  // and columns
constexpr int64_t kMaxPlaces = 1000000;

std::optional<ZoneKind> FindKind(StringRef name) {
  if (name == "page-number") return ZoneKind::page_number;
  // The search skips index 0, which belongs to no kind.
  const auto known = std::find(std::begin(kNames) + 1, std::end(kNames), name);
  if (known == std::end(kNames)) return std::nullopt;
  return static_cast<ZoneKind>(known - kNames);
}

std::optional<Rect> ReadRect(const JSONReader& object) {
  const JSONReader numbers(object.GetValue("rect"));
  // Anything other than exactly four numbers gives no box, and the callers then leave the object
  // out.
  if (numbers.GetArraySize() != 4) return std::nullopt;
  double n[4];
  for (uint32_t i = 0; i < 4; ++i) {
    const OptionValue value = numbers.GetValue(i);
    if (value.m_val_type != kJsonNumber) return std::nullopt;
    n[i] = value.m_number;
  }
  return Rect(n[0], n[1], n[2], n[3]);
}

// Recognizers write their numbers with a fraction: a whole one is no confidence.
double ReadConfidence(const JSONReader& object) {
  double confidence = 0;
  object.GetDoubleMember("confidence", &confidence);
  return confidence;
}

// Reads one table with its cells and separators. It keeps references to the JSON object and the
// matrix, which must outlive it, and Read moves the table out, so it serves for a single call.
class TableReader {
public:
  TableReader(const JSONReader& object, const Rect& box, const Matrix2D& to_page, bool is_turned)
      : m_object(object), m_displayed(box), m_to_page(to_page), m_is_turned(is_turned) {
    m_table.box = box.Transform(to_page);
    m_table.confidence = ReadConfidence(object);
  }

  Table Read() {
    const JSONReader cells(m_object.GetValue("cells"));
    for (uint32_t i = 0; i < cells.GetArraySize(); ++i) AddCell(JSONReader(cells.GetValue(i)));
    // One cell at row 99999 and column 99999 covers a single place but spans a grid of
    // 10000000000, so both numbers are checked. The product needs 64 bits.
    QOX_REQUIRE(std::max(m_places, int64_t{m_table.rows} * m_table.columns) <= kMaxPlaces,
                "The table has too many cells");
    // This has to wait until all cells are read, since only then the last row and column are
    // known. Widening comes before the transformation because it compares with the box as
    // displayed.
    for (TableCell& cell : m_table.cells) {
      WidenToEdges(cell);
      cell.box = cell.box.Transform(m_to_page);
    }
    m_table.row_separators = ReadSeparators("rowSeparators", "row-separators", true);
    m_table.column_separators = ReadSeparators("columnSeparators", "column-separators", false);
    return std::move(m_table);
  }

private:
  void AddCell(const JSONReader& object) {
    const std::optional<Rect> box = ReadRect(object);
    // A cell without a usable box is dropped before its numbers are checked, so it raises no error
    // and doesn't count towards the rows and columns.
    if (!box) return;
    static constexpr const char* kKeys[][4] = {{"rowStart", "rowEnd", "columnStart", "columnEnd"},
                                               {"row-start", "row-end", "column-start", "column-end"},
                                               {"row-st", "row-en", "col-st", "col-en"}};
    // The first key alone chooses the spelling, and the other three must follow it; a cell that
    // mixes spellings is an error.
    const auto keys = std::find_if(std::begin(kKeys), std::end(kKeys),
                                   [&object](const auto& family) { return object.HasMember(family[0]); });
    QOX_REQUIRE(keys != std::end(kKeys), "Expected row and column information in a table cell");
    TableCell cell{*box, 0, 0, 0, 0};
    int32_t* const numbers[] = {&cell.first_row, &cell.last_row, &cell.first_column, &cell.last_column};
    for (size_t i = 0; i < 4; ++i)
      QOX_REQUIRE(object.GetIntMember((*keys)[i], numbers[i]),
                  "Row and column information in table cell are incomplete");
    // Both ends are inclusive. The upper limit also keeps the additions of 1 below from
    // overflowing.
    const auto is_sound = [](int32_t first, int32_t last) { return first >= 0 && first <= last && last < kMaxRows; };
    QOX_REQUIRE(is_sound(cell.first_row, cell.last_row) && is_sound(cell.first_column, cell.last_column),
                "Row and column information in table cell are out of range");
    // Rows 1 to 2 and columns 0 to 2 make 2 * 3 = 6 places.
    m_places += int64_t{cell.last_row - cell.first_row + 1} * (cell.last_column - cell.first_column + 1);
    m_table.rows = std::max(m_table.rows, cell.last_row + 1);
    m_table.columns = std::max(m_table.columns, cell.last_column + 1);
    m_table.cells.push_back(cell);
  }

  // The outer cells reach as far as the table.
  void WidenToEdges(TableCell& cell) const {
    Rect& box = cell.box;
    // Cells are only ever widened: with a table that begins at 50, a first cell that begins at 55
    // is moved out to 50, and one that begins at 48 stays.
    if (cell.first_column == 0) box.x1 = std::min(box.x1, m_displayed.x1);
    if (cell.last_column == m_table.columns - 1) box.x2 = std::max(box.x2, m_displayed.x2);
    if (cell.first_row == 0) box.y1 = std::min(box.y1, m_displayed.y1);
    if (cell.last_row == m_table.rows - 1) box.y2 = std::max(box.y2, m_displayed.y2);
  }

  std::vector<double> ReadSeparators(const char* name, const char* other_name, bool are_rows) const {
    const JSONReader numbers(m_object.GetValue(m_object.HasMember(name) ? name : other_name));
    std::vector<double> result;
    for (uint32_t i = 0; i < numbers.GetArraySize(); ++i) {
      const OptionValue value = numbers.GetValue(i);
      if (value.m_val_type != kJsonNumber) continue;
      // A separator is a single coordinate, so the other one is set to 0 for the transformation.
      // On a page turned by an odd number of quarters the axes change places, and the height of a
      // row separator is then found in x.
      double x = are_rows ? 0 : value.m_number, y = are_rows ? value.m_number : 0;
      m_to_page.Mult(&x, &y);
      result.push_back(are_rows != m_is_turned ? y : x);
    }
    return result;
  }

  const JSONReader& m_object;
  Rect m_displayed;
  const Matrix2D& m_to_page;
  bool m_is_turned;
  Table m_table;
  int64_t m_places = 0;  // that cells cover, each for itself
};

}  // namespace

const char* GetZoneName(ZoneKind kind) noexcept { return kNames[static_cast<size_t>(kind)]; }

PageZones ReadZones(StringRef json, const Page& page) {
  JSONReader reader;
  QOX_REQUIRE(reader.Parse(json) && reader.IsRootArray(), "Expected JSON array");
  // Leads from the page as displayed back to its own space. The table readers below hold a
  // reference to it.
  const Matrix2D to_page = page.GetDefaultMatrix(true).Inverse();
  const bool is_turned = static_cast<uint32_t>(page.GetRotation()) % 2;
  PageZones result;
  for (uint32_t i = 0; i < reader.GetArraySize(); ++i) {
    const JSONReader object(reader.GetValue(i));
    StringRef type;
    if (!object.GetStringMember("type", &type)) continue;
    // This entry describes the page rather than a zone, so it is handled before the test for kind
    // and box would drop it. If there are several, the last language read stays.
    if (type == "properties") {
      StringRef language;
      if (object.GetStringMember(object.HasMember("langCode") ? "langCode" : "lang-code", &language))
        result.language = UString(language);
      continue;
    }
    const std::optional<ZoneKind> kind = FindKind(type);
    const std::optional<Rect> box = ReadRect(object);
    if (!kind || !box) continue;
    // A table without cells is treated as a plain zone, like a figure. One whose list of cells is
    // empty still becomes a table, with no rows or columns.
    if (*kind == ZoneKind::table && object.HasMember("cells")) {
      result.tables.push_back(TableReader(object, *box, to_page, is_turned).Read());
    } else {
      result.zones.push_back({*kind, box->Transform(to_page), ReadConfidence(object)});
    }
  }
  return result;
}

}  // namespace qox::PDF::Text
