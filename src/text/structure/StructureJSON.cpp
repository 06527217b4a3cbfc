/*
 * Writes the structure of a page's text as JSON. StructureWriter receives the calls of
 * WalkStructure and turns each into output at once: a Begin opens an object and, but for its keys,
 * the "kids" list in it, the matching End closes both, and lines and zones come between them as
 * finished objects. No tree is kept, so the nesting is right only if the calls are properly
 * paired. A writer serves for one page and one call of Write.
 */
#include "text/structure/StructureJSON.h"

#include "base/text/Unicode.h"
#include "base/values/JSON.h"
#include "text/structure/StructureWalk.h"

namespace qox::PDF::Text {
namespace {

class StructureWriter final : public iStructureTaker {
public:
  StructureWriter(const PageText& text, bool with_cell_boxes) : m_text(text), m_with_cell_boxes(with_cell_boxes) {}

  std::string Write() {
    m_out.StartArray();
    // With lines on the page, the list starts with this object, which is empty when no language is
    // known. A page without lines gives an empty list.
    if (m_text.LineCount() > 0) WriteProperties();
    WalkStructure(m_text, *this);
    m_out.EndArray();
    return m_out.GetText().ToStdString();
  }

  void BeginParagraph() override {
    StartObject("p");
    StartKids();
  }
  void EndParagraph() override { EndKids(); }

  void Add(const LineView& line) override {
    StartObject("line");
    WriteBox(line.GetBox());
    const Quad q = line.GetQuad();
    WriteNumbers("quad", {q[0].x, q[0].y, q[1].x, q[1].y, q[2].x, q[2].y, q[3].x, q[3].y});
    m_out.Key("range");
    m_out.StartArray();
    // True while a stretch has its beginning written but not its end. Words at 10 to 15 and 16 to
    // 20, a zone, and a word at 22 to 25 give 10, 20, the zone's object, 22, 25.
    bool is_open = false;
    uint64_t end = 0;
    for (WordView word = line.GetFirstWord(); word.IsValid(); word = word.GetNext()) {
      if (word.IsZone()) {
        // A zone at the beginning of the line or right behind another one finds no open stretch,
        // so no end is written.
        if (std::exchange(is_open, false)) m_out.Uint64(end);
        Add(GetZone(m_text, static_cast<size_t>(word.word[e_text_begin])));
        continue;
      }
      const auto begin = static_cast<uint64_t>(word.word[e_text_begin]);
      if (!std::exchange(is_open, true)) m_out.Uint64(begin);
      // Only remembered, as the next word may continue the stretch. Counted in UTF-16 units of the
      // page's text.
      end = begin + word.GetText().size();
    }
    if (is_open) m_out.Uint64(end);
    m_out.EndArray();
    m_out.EndObject();
  }

  void Add(const Zone& zone) override {
    StartObject(GetZoneName(zone.kind));
    WriteConfidence(zone.confidence);
    WriteBox(zone.box);
    const std::pair<const char*, std::optional<double>> margins[] = {
        {"ml", zone.left}, {"mb", zone.bottom}, {"mr", zone.right}};
    for (const auto& [key, margin] : margins) {
      // A margin of 0 is written; only one without a value is left out.
      if (!margin) continue;
      m_out.Key(key);
      m_out.Double(*margin);
    }
    WriteRotation(zone.turns);
    m_out.EndObject();
  }

  void BeginTable(const Table& table) override {
    StartObject("table");
    WriteConfidence(table.confidence);
    WriteBox(table.box);
    WriteRotation(table.turns);
    if (!table.row_separators.empty()) WriteNumbers("rowSeparators", table.row_separators);
    if (!table.column_separators.empty()) WriteNumbers("columnSeparators", table.column_separators);
    StartKids();
  }
  void EndTable() override { EndKids(); }
  void BeginRow() override {
    StartObject("tr");
    StartKids();
  }
  void EndRow() override { EndKids(); }
  void BeginCell(const TableCell* cell) override {
    StartObject("td");
    // Null stands for a place in the table that no cell covers; its object gets neither spans nor
    // a box.
    if (cell) WriteSpans(*cell);
    StartKids();
  }
  void EndCell() override { EndKids(); }

private:
  // Leaves the object open for more keys. The caller closes it, with EndKids if it called
  // StartKids and with EndObject if not.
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
    // A pointer and a size can't form a list of doubles, so this reaches the overload for spans
    // and not itself.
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
    // A missing key therefore stands for 0 or less.
    if (confidence <= 0) return;
    m_out.Key("confidence");
    m_out.Double(confidence);
  }
  void WriteRotation(uint32_t turns) {
    m_out.Key("rotation");
    // In degrees: 3 turns give 270.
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

  void WriteSpans(const TableCell& cell) {
    // The last row and column belong to the cell, so rows 1 to 2 make a rowspan of 2. A span of 1
    // is left out.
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
  JSONTextWriter m_out{JSONTextWriter::e_plain};
};

}  // namespace

std::string WriteStructure(const PageText& text, bool with_cell_boxes) {
  return StructureWriter(text, with_cell_boxes).Write();
}

}  // namespace qox::PDF::Text
