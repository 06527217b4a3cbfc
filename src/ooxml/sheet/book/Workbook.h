// A workbook: what its sheets share, and these by themselves, each read when somebody asks.
#pragma once

#include "ooxml/office/OfficeErrors.h"
#include "ooxml/office/OfficeFile.h"
#include "ooxml/sheet/book/SheetTables.h"
#include "ooxml/sheet/book/SheetValues.h"
#include "ooxml/sheet/cells/Sheet.h"

namespace qox::Sheets {

class TooManyCells final : public OOXML::OOXMLException {  // for the limit that the caller has set
public:
  using OOXMLException::OOXMLException;
};

struct SheetEntry {
  std::string name;
  opc::Part* part = nullptr;
  uint32_t position = 0;  // among all sheets, also those that aren't shown: names that belong to a sheet have it
};

// A worksheet besides its cells: a small tree, in which each feature reads its own elements.
struct Worksheet {
  const SheetEntry* entry = nullptr;
  XML::Tree tree;
  const XML::Node* root = nullptr;  // x:worksheet, x:chartsheet or x:dialogsheet
  std::unique_ptr<Sheet> cells = {};
  std::shared_ptr<SheetValues> values = {};  // of the cells, for formulas
  std::vector<SheetTable> tables = {};
};

class BookFormulas;

class Workbook {
public:
  // Raises an error for a file that is none. Other parts that can't be read count as absent, with a warning.
  Workbook(OOXML::OfficeFile file, const OOXML::OfficeOptions& options, RunInfo& info, std::string name = {});
  ~Workbook();

  const std::vector<SheetEntry>& GetSheets() const { return m_sheets; }  // that are shown
  const std::vector<SheetEntry>& GetAllSheets() const { return m_all_sheets; }
  Worksheet Read(const SheetEntry& entry, RunInfo& info);  // with results for all formulas
  // As they are stored. Cells that are counted may exceed the number that the caller allows.
  Worksheet ReadCells(const SheetEntry& entry, RunInfo& info, bool is_counted = false);
  opc::Part* FindOtherFile(StringRef number) const;  // that formulas name by its number; null: there is none
  BookFormulas& GetFormulas() { return *m_formulas; }
  // The text of a name that belongs to the sheet; empty: there is none
  StringRef FindOwnName(const SheetEntry& sheet, StringRef name) const;

  const opc::Package& GetPackage() const { return *m_file.package; }
  const OOXML::OfficeOptions& GetOptions() const { return m_options; }
  const std::string& GetName() const { return m_name; }  // of the file
  const OOXML::FlowTheme& GetTheme() const { return m_theme; }
  CellSource& GetSource() { return m_source; }
  const XML::Node& GetRoot() const { return m_root; }
  const XML::Node* GetStyleSheet() const { return m_style_sheet; }  // null: there is none

private:
  const XML::Node* FindRoot(StringRef relationship_type, XML::Name name, RunInfo& info) const;
  OOXML::FlowTheme ReadTheme(RunInfo& info) const;
  CellSource MakeSource(RunInfo& info);
  void ReadPartialLooks();
  void ReadSheets();

  OOXML::OfficeFile m_file;
  const std::string m_name;
  const XML::Node& m_root;
  const OOXML::OfficeOptions m_options;
  const OOXML::FlowTheme m_theme;
  const XML::Node* m_style_sheet = nullptr;
  CellSource m_source;
  std::vector<SheetEntry> m_sheets, m_all_sheets;
  std::unique_ptr<BookFormulas> m_formulas;
  std::map<std::pair<uint32_t, std::string>, std::string> m_names;  // by the positions of their sheets
  std::map<uint32_t, uint64_t> m_cell_counts;                       // of the sheets that were read, by their positions
};

}  // namespace qox::Sheets
