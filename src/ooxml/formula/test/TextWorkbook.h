// A workbook that tests write as text: a line for each row, "|" between cells. "=" begins a formula, "'" a text that
// looks like something else.
//
//   TextWorkbook book("1|2|=A1+B1");
//   book.Compute("C1*2")  // "6"
#pragma once

#include <gtest/gtest.h>

#include <map>
#include <span>

#include "ooxml/formula/CellResults.h"
#include "ooxml/formula/FormulaValue.h"
#include "ooxml/formula/WrittenNumbers.h"

namespace qox::Calc {

// Formulas are computed when their cell is first read, through the results that the workbook
// shares among its sheets, so chains and circles across cells go the same way as in the evaluator.
class TextSheet : public iCells {
public:
  TextSheet(CellResults& results, StringRef text) : m_results(results) {
    uint32_t row = 0;
    for (const StringRef line : text.Split('\n')) {
      ++row;
      uint32_t column = 0;
      // Columns count from 1, and an empty part leaves no cell at all, so Visit passes over it and
      // it counts as blank.
      for (const StringRef content : line.Split('|'))
        if (++column; !content.empty()) Set({row, column}, content);
    }
  }

  void Set(Cell at, StringRef content) {
    m_end = {std::max(m_end.row, at.row), std::max(m_end.column, at.column)};
    Entry& entry = m_cells[at];
    // The sign is consumed, so the kept formula text begins right after it. The formula is parsed
    // for its own cell, to which its relative references belong.
    if (content.ConsumePrefix("=")) {
      entry.formula = content.ToStdString();
      entry.computed.formula = std::make_shared<const Formula>(content, at);
      return;
    }
    // A plain value needs no computing and is marked as known at once.
    entry.computed.state = ComputedCell::State::known;
    entry.computed.result = Read(content);
  }

  const Scalar& Get(Cell cell) override {
    // Get returns a reference, so the empty value has to outlive the call.
    static const Scalar kEmpty;
    const auto found = m_cells.find(cell);
    return found == m_cells.end() ? kEmpty : m_results.Get(found->second.computed, *this, cell);
  }
  Cell End() override { return m_end; }
  void Visit(Cell first, Cell last, const std::function<void(Cell, const Scalar&)>& take) override {
    // Cells are sorted by row and then by column, which allows jumps over what lies beside the
    // area. For B2:C9, a cell in A3 leads on to B3 and one in D3 to B4.
    for (auto i = m_cells.lower_bound(first); i != m_cells.end() && i->first.row <= last.row;) {
      if (const Cell cell = i->first; cell.column < first.column) {
        i = m_cells.lower_bound({cell.row, first.column});
      } else if (cell.column > last.column) {
        i = m_cells.lower_bound({cell.row + 1, first.column});
      } else {
        // Computing a cell may read others of this sheet, but it adds none to the map, so the
        // iterator stays valid.
        take(cell, m_results.Get(i->second.computed, *this, cell));
        ++i;
      }
    }
  }
  StringRef GetFormulaText(Cell cell) override {
    const auto found = m_cells.find(cell);
    return found == m_cells.end() ? StringRef() : StringRef(found->second.formula);
  }
  bool IsRowHidden(uint32_t row) override { return row == hidden_row; }

  // Rows count from 1, so 0 hides none.
  uint32_t hidden_row = 0;

private:
  struct Entry {
    std::string formula;
    ComputedCell computed;
  };

  // The order matters: the quote comes first, so that '5 and '2.50 stay texts, and a number is
  // tried only after the names of truth values and errors.
  static Scalar Read(StringRef content) {
    if (content.ConsumePrefix("'")) return content.ToStdString();
    if (content == "TRUE" || content == "FALSE") return content == "TRUE";
    // Relies on the errors being numbered from 0 up to calc without gaps.
    for (int i = 0; i <= static_cast<int>(Error::calc); ++i)
      if (content == GetErrorText(static_cast<Error>(i))) return static_cast<Error>(i);
    double number = 0;
    if (content.ParseDouble(&number)) return number;
    return content.ToStdString();
  }

  CellResults& m_results;
  std::map<Cell, Entry> m_cells;
  Cell m_end{0, 0};
};

class TextWorkbook : public iWorkbook {
public:
  // The first sheet always exists, as GetFirst looks it up by this name.
  explicit TextWorkbook(StringRef text = {}) { Add("Sheet1", text); }

  TextSheet& Add(const std::string& name, StringRef text) {
    // The name is folded, so lookups ignore case. If the name is taken, the sheet that is there is
    // returned and the text is dropped. References to sheets stay valid when more are added.
    return m_sheets.try_emplace(FoldCase(name), m_results, text).first->second;
  }
  TextSheet& GetFirst() { return m_sheets.at("sheet1"); }

  std::string Compute(StringRef formula, Cell at = {1, 1}) {
    // The formula is parsed and evaluated for the same cell, so its references mean what is
    // written.
    const Scalar result = Formula(formula, at).Evaluate(this, &GetFirst(), at);
    if (const auto* error = As<Error>(result)) return GetErrorText(*error).ToStdString();
    Failure failure;
    return ToText(result, failure);
  }

  struct Case {
    const char *formula, *result;
  };
  // The default place is I1, to the right of the cells that the tests fill. The formula's text is
  // shown when a case fails.
  void Check(std::span<const Case> cases, Cell at = {1, 9}) {
    for (const auto& [formula, result] : cases) EXPECT_EQ(Compute(formula, at), result) << formula;
  }

  iCells* Sheet(StringRef name) override {
    const auto found = m_sheets.find(FoldCase(name));
    return found == m_sheets.end() ? nullptr : &found->second;
  }
  const Formula* Name(StringRef name, const iCells*) override {
    const auto found = names.find(FoldCase(name));
    return found == names.end() ? nullptr : &found->second;
  }
  const Table* FindTable(StringRef name) override { return FoldCase(name) == "sales" ? &sales : nullptr; }
  // Each cell counts as inside the table, so references without a table name work from anywhere.
  const Table* FindTableAround(const iCells&, Cell) override { return &sales; }
  // Only the two ends are returned, without the sheets between them.
  std::vector<iCells*> SheetsBetween(StringRef first, StringRef last) override { return {Sheet(first), Sheet(last)}; }
  // A fixed time, so that results with today's date don't change.
  double Now() override { return 45000.75; }
  bool CountsFrom1904() override { return counts_from_1904; }
  bool HasCircle() const { return m_results.HasCircle(); }

  std::map<std::string, Formula> names;  // in lower case
  Table sales;
  bool counts_from_1904 = false;

private:
  // Declared before the sheets, which keep a reference to it, so it is destroyed after them.
  CellResults m_results{*this};
  std::map<std::string, TextSheet> m_sheets;
};

}  // namespace qox::Calc
