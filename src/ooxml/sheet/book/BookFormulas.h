// The workbook as its formulas see it: sheets, also hidden ones and what is stored of other files, names and tables.
// Each sheet is read when a formula first asks for it.
#pragma once

#include "ooxml/sheet/book/Workbook.h"

namespace qox::Sheets {

class BookFormulas final : public Calc::iWorkbook {
public:
  // Both must outlive it.
  BookFormulas(Workbook& workbook, RunInfo& info);
  ~BookFormulas() override;

  // Gives the sheet its values, and results to the formulas that have none.
  void Complete(Worksheet& sheet);

  Calc::iCells* Sheet(StringRef name) override;
  const Calc::Formula* Name(StringRef name, const Calc::iCells* sheet) override;
  const Calc::Table* FindTable(StringRef name) override;
  const Calc::Table* FindTableAround(const Calc::iCells& sheet, Calc::Cell at) override;
  std::vector<Calc::iCells*> SheetsBetween(StringRef first, StringRef last) override;
  double Now() override { return m_now; }
  bool CountsFrom1904() override { return m_workbook.GetSource().counts_from_1904; }

private:
  struct OtherSheet {  // of another file
    std::unique_ptr<Sheets::Sheet> cells;
    std::unique_ptr<SheetValues> values;
  };

  Calc::iCells* Load(const SheetEntry& entry);
  Calc::iCells* LoadOther(StringRef name);
  void ReadNames();
  void ReadTableNames();

  Workbook& m_workbook;
  RunInfo& m_info;
  Calc::CellResults m_results{*this};
  const double m_now;
  std::map<uint32_t, std::weak_ptr<SheetValues>> m_shown;             // sheets that others hold, by their positions
  std::map<uint32_t, std::unique_ptr<Worksheet>> m_loaded;            // null: it can't be read
  std::map<std::string, OtherSheet> m_others;                         // by their names, such as "[1]data"
  std::map<std::pair<uint32_t, std::string>, Calc::Formula> m_names;  // by the sheets that they belong to
  struct NamedTable {
    const SheetEntry* sheet;
    Calc::Table table;
  };
  std::map<std::string, NamedTable> m_tables;
  bool m_has_names = false, m_has_tables = false;
};

}  // namespace qox::Sheets
