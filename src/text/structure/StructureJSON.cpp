#include "text/structure/StructureJSON.h"

#include <algorithm>
#include <map>
#include <vector>

#include "base/text/Unicode.h"
#include "base/values/JSON.h"
#include "text/page/LineWalk.h"
#include "text/zones/ZoneFit.h"

namespace qox::PDF::Text {
namespace {

class StructureWriter {
public:
  StructureWriter(const PageText& text, bool with_cell_boxes) : m_text(text), m_with_cell_boxes(with_cell_boxes) {
    for (LineView line = FirstLine(text); line.IsValid(); line = line.GetNext()) m_lines.push_back(line);
  }

  std::string Write() {
    m_out.StartArray();
    if (!m_lines.empty()) WriteProperties();
    for (size_t i = 0; i < m_lines.size();) {
      const int32_t table = GetPlace(i).table;
      size_t end = i + 1;
      while (end < m_lines.size() && GetPlace(end).table == table) ++end;
      table < 0 ? WriteParagraphs(i, end) : WriteTable(m_text.structure->zones.tables[size_t(table)], i, end);
      i = end;
    }
    m_out.EndArray();
    return m_out.GetText().ToStdString();
  }

private:
  using Lines = std::pair<size_t, size_t>;  // from the first one to behind the last

  CellPlace GetPlace(size_t line) const { return m_text.structure ? m_text.structure->lines[line] : CellPlace(); }

  void StartObject(const char* tag) {
    m_out.StartObject();
    m_out.Key("tag");
    m_out.String(tag);
  }
  void StartKids() {
    m_out.Key("kids");
    m_out.StartArray();
  }
  void EndKids() {
    m_out.EndArray();
    m_out.EndObject();
  }
  void WriteNumbers(const char* key, std::initializer_list<double> numbers) {
    WriteNumbers(key, {numbers.begin(), numbers.size()});
  }
  void WriteNumbers(const char* key, std::span<const double> numbers) {
    m_out.Key(key);
    m_out.StartArray();
    for (const double number : numbers) m_out.Double(number);
    m_out.EndArray();
  }
  void WriteBox(const Rect& r) { WriteNumbers("bbox", {r.x1, r.y1, r.x2, r.y2}); }
  void WriteConfidence(double confidence) {
    if (confidence <= 0) return;
    m_out.Key("confidence");
    m_out.Double(confidence);
  }
  void WriteRotation(uint32_t turns) {
    m_out.Key("rotation");
    m_out.Uint(turns * 90);
  }

  void WriteProperties() {
    m_out.StartObject();
    if (m_text.structure && !m_text.structure->zones.language.Empty()) {
      m_out.Key("tag");
      m_out.String("properties");
      m_out.Key("langCode");
      m_out.String(Uni::FromUTF16Native(m_text.structure->zones.language.Body()));
    }
    m_out.EndObject();
  }

  // Lines without a paragraph of their own share one as long as they are in the same flow.
  void WriteParagraphs(size_t begin, size_t end) {
    for (size_t i = begin; i < end; ++i) {
      const bool goes_on = i > begin && m_lines[i].GetParagraph() == m_lines[i - 1].GetParagraph() &&
                           m_lines[i].GetFlow() == m_lines[i - 1].GetFlow();
      if (!goes_on) {
        if (i > begin) EndKids();
        StartObject("p");
        StartKids();
      }
      Write(m_lines[i]);
    }
    EndKids();
  }

  void Write(const LineView& line) {
    const WordView first = line.GetFirstWord();
    if (line.GetWordCount() == 1 && first.IsZone()) return WriteZone(first);
    StartObject("line");
    WriteBox(line.GetBox());
    const Quad q = line.GetQuad();
    WriteNumbers("quad", {q[0].x, q[0].y, q[1].x, q[1].y, q[2].x, q[2].y, q[3].x, q[3].y});
    m_out.Key("range");
    m_out.StartArray();
    bool is_open = false;
    uint64_t end = 0;
    for (WordView word = first; word.IsValid(); word = word.GetNext()) {
      if (word.IsZone()) {
        if (std::exchange(is_open, false)) m_out.Uint64(end);
        WriteZone(word);
        continue;
      }
      const auto begin = static_cast<uint64_t>(word.word[e_text_begin]);
      if (!std::exchange(is_open, true)) m_out.Uint64(begin);
      end = begin + word.GetText().size();
    }
    if (is_open) m_out.Uint64(end);
    m_out.EndArray();
    m_out.EndObject();
  }

  void WriteZone(const WordView& word) {
    const int32_t position = m_text.positions[static_cast<size_t>(word.word[e_text_begin])];
    const Zone& zone = m_text.structure->zones.zones[GetZoneIndex(position)];
    StartObject(GetZoneName(zone.kind));
    WriteConfidence(zone.confidence);
    WriteBox(zone.box);
    const std::pair<const char*, std::optional<double>> margins[] = {
        {"ml", zone.left}, {"mb", zone.bottom}, {"mr", zone.right}};
    for (const auto& [key, margin] : margins) {
      if (!margin) continue;
      m_out.Key(key);
      m_out.Double(*margin);
    }
    WriteRotation(zone.turns);
    m_out.EndObject();
  }

  void WriteTable(const Table& table, size_t begin, size_t end) {
    std::map<int32_t, Lines> texts;  // by cell
    for (size_t i = begin; i < end; ++i) texts.try_emplace(GetPlace(i).cell, i, i).first->second.second = i + 1;
    StartObject("table");
    WriteConfidence(table.confidence);
    WriteBox(table.box);
    WriteRotation(table.turns);
    if (!table.row_separators.empty()) WriteNumbers("rowSeparators", table.row_separators);
    if (!table.column_separators.empty()) WriteNumbers("columnSeparators", table.column_separators);
    StartKids();
    const std::vector<int32_t> grid = MakeGrid(table, texts);
    const auto columns = static_cast<size_t>(table.columns);
    const int32_t first_row = table.cells[static_cast<size_t>(GetPlace(begin).cell)].first_row;
    for (size_t row = static_cast<size_t>(first_row); row < static_cast<size_t>(table.rows); ++row)
      WriteRow(table, std::span(grid).subspan(row * columns, columns), texts);
    EndKids();
  }

  enum : int32_t { e_covered = -2, e_no_cell = -1 };

  // What begins at each place of the table. Of cells that overlap, one with text counts.
  static std::vector<int32_t> MakeGrid(const Table& table, const std::map<int32_t, Lines>& texts) {
    std::vector<int32_t> grid(static_cast<size_t>(table.rows) * static_cast<size_t>(table.columns), e_no_cell);
    const auto add = [&](size_t i) {
      const TableCell& cell = table.cells[i];
      for (int32_t row = cell.first_row; row <= cell.last_row; ++row) {
        const auto place = grid.begin() + int64_t{row} * table.columns;
        const auto is_free = [&texts](int32_t other) { return !texts.contains(other); };
        std::replace_if(place + cell.first_column, place + cell.last_column + 1, is_free, int32_t{e_covered});
      }
      grid[static_cast<size_t>(int64_t{cell.first_row} * table.columns + cell.first_column)] = static_cast<int32_t>(i);
    };
    for (size_t i = 0; i < table.cells.size(); ++i) {
      if (!texts.contains(static_cast<int32_t>(i))) add(i);
    }
    for (const auto& text : texts) add(static_cast<size_t>(text.first));
    return grid;
  }

  void WriteRow(const Table& table, std::span<const int32_t> cells, const std::map<int32_t, Lines>& texts) {
    if (std::all_of(cells.begin(), cells.end(), [](int32_t cell) { return cell == e_covered; })) return;
    StartObject("tr");
    StartKids();
    for (const int32_t i : cells) {
      if (i == e_covered) continue;
      StartObject("td");
      if (i >= 0) WriteSpans(table.cells[static_cast<size_t>(i)]);
      StartKids();
      if (const auto text = texts.find(i); text != texts.end())
        WriteParagraphs(text->second.first, text->second.second);
      EndKids();
    }
    EndKids();
  }

  void WriteSpans(const TableCell& cell) {
    const std::pair<const char*, int32_t> spans[] = {{"rowspan", cell.last_row - cell.first_row + 1},
                                                     {"colspan", cell.last_column - cell.first_column + 1}};
    for (const auto& [key, span] : spans) {
      if (span < 2) continue;
      m_out.Key(key);
      m_out.Int(span);
    }
    if (m_with_cell_boxes) WriteBox(cell.box);
  }

  const PageText& m_text;
  bool m_with_cell_boxes;
  std::vector<LineView> m_lines;
  JSONTextWriter m_out{JSONTextWriter::e_plain};
};

}  // namespace

std::string WriteStructure(const PageText& text, bool with_cell_boxes) {
  return StructureWriter(text, with_cell_boxes).Write();
}

}  // namespace qox::PDF::Text
