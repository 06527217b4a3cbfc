// Workbooks as flow documents, one for each page: the door to the rooms of this folder.
#pragma once

#include "base/sys/RunInfo.h"
#include "layout/document/FlowDocument.h"
#include "ooxml/office/OfficeFile.h"

namespace qox::Sheets {

class SheetInput {
public:
  // Raises an error for a file that is no workbook. The run must outlive it. Headers may show the name of the file.
  SheetInput(OOXML::OfficeFile file, const OOXML::OfficeOptions& options, RunInfo& info, std::string name = {});
  ~SheetInput();

  // The next page; null: there is no more. Each sheet is read when its first page is asked for, and one that can't be
  // read is left out, with a warning.
  std::shared_ptr<const Layout::FlowDocument> Read();
  double GetProgress() const;  // 1 behind the last page

  // A workbook whose text has tags is one document with a table for each sheet, as loops may reach over the ends of
  // pages. `fill` returns false when there are no tags; then the result is null, and the pages can still be read.
  std::shared_ptr<Layout::FlowDocument> ReadFilled(const std::function<bool(Layout::FlowDocument&)>& fill);

  std::string GetSheetName() const;  // of the last page
  uint32_t CountNextCells();         // of the first sheet that has no page yet; 0: there is none
  bool SkipSheet();                  // that one; false when no page is left

private:
  struct Run;
  std::unique_ptr<Run> m_run;
};

}  // namespace qox::Sheets
