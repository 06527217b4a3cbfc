#include "ooxml/sheet/SheetInput.h"

#include "ooxml/office/OfficeInfo.h"
#include "ooxml/sheet/pages/SheetHeaders.h"
#include "ooxml/sheet/pages/SheetPages.h"

namespace qox::Sheets {

struct SheetInput::Run {
  Run(OOXML::OfficeFile file, std::string file_name, const OOXML::OfficeOptions& options, RunInfo& run_info)
      : info(run_info),
        workbook(std::move(file), options, run_info, std::move(file_name)),
        texts(workbook.GetSource(), run_info) {}

  // The next sheet that has pages; null: there is none
  std::unique_ptr<SheetPages> TakeSheet() {
    std::unique_ptr<SheetPages> next = std::move(ahead);
    while (!next && next_sheet < workbook.GetSheets().size()) {
      next = Open(workbook.GetSheets()[next_sheet++]);
      if (next && !next->CountPages()) next.reset();
    }
    return next;
  }

  // False: there is no more
  bool FindPage() {
    if (sheet && page < sheet->CountPages()) return true;
    sheet = TakeSheet();
    page = 0;
    return sheet != nullptr;
  }

  // The first sheet that has no page yet, where it is kept; it may be null.
  std::unique_ptr<SheetPages>& FindNextSheet() {
    if (!FindPage() || !page) return sheet;
    ahead = TakeSheet();
    return ahead;
  }

  // Null for a sheet that can't be read
  std::unique_ptr<SheetPages> Open(const SheetEntry& entry, bool is_template = false) {
    try {
      return std::make_unique<SheetPages>(workbook, workbook.Read(entry, info), texts, info, is_template);
    } catch (const Common::BadAllocException&) {
      throw;
    } catch (const TooManyCells&) {
      throw;
    } catch (const Common::Exception& error) {
      info.Warn(entry.name + ": " + error.GetMessage());
      return nullptr;
    }
  }

  // Only documents that show it pay for that: all other sheets are read twice.
  void CountPages() {
    page_count = page_number + static_cast<uint32_t>(sheet->CountPages() - page);
    if (ahead) page_count += static_cast<uint32_t>(ahead->CountPages());
    for (size_t i = next_sheet; i < workbook.GetSheets().size(); ++i)
      if (const auto other = Open(workbook.GetSheets()[i])) page_count += static_cast<uint32_t>(other->CountPages());
  }

  std::shared_ptr<Layout::FlowDocument> Build() {
    if (!page_count && ShowsPageCount(sheet->GetSheet())) CountPages();
    name = sheet->GetSheet().entry->name;
    auto document = sheet->Build(page++, ++page_number, page_count);
    document->GetBody().first_number = static_cast<int32_t>(page_number);
    return document;
  }

  RunInfo& info;
  Workbook workbook;
  CellTexts texts;
  size_t next_sheet = 0;
  std::unique_ptr<SheetPages> sheet;  // that the next page belongs to
  std::unique_ptr<SheetPages> ahead;  // the one behind it, if somebody has asked for it
  size_t page = 0;                    // of the former
  uint32_t page_number = 0;           // of the last page
  uint32_t page_count = 0;            // 0: nobody has asked
  std::string name;                   // of the sheet of the last page
};

SheetInput::SheetInput(OOXML::OfficeFile file, const OOXML::OfficeOptions& options, RunInfo& info, std::string name)
    : m_run(std::make_unique<Run>(std::move(file), std::move(name), options, info)) {}
SheetInput::~SheetInput() = default;

// A workbook without anything to see is one empty page.
std::shared_ptr<const Layout::FlowDocument> SheetInput::Read() {
  const bool is_first = m_run->page_number == 0;
  std::shared_ptr<Layout::FlowDocument> document;
  if (m_run->FindPage())
    document = m_run->Build();
  else if (is_first)
    document = std::make_shared<Layout::FlowDocument>();
  if (is_first) document->about = OOXML::ReadDocumentInfo(m_run->workbook.GetPackage());
  m_run->FindPage();
  return document;
}

std::shared_ptr<Layout::FlowDocument> SheetInput::ReadFilled(const std::function<bool(Layout::FlowDocument&)>& fill) {
  const auto document = std::make_shared<Layout::FlowDocument>();
  document->about = OOXML::ReadDocumentInfo(m_run->workbook.GetPackage());
  std::vector<std::pair<std::unique_ptr<SheetPages>, Layout::Section*>> sheets;
  for (const SheetEntry& entry : m_run->workbook.GetSheets()) {
    std::unique_ptr<SheetPages> sheet = m_run->Open(entry, true);
    if (!sheet || !sheet->CountPages()) continue;
    Layout::Section& section = sheets.empty() ? document->GetBody() : document->Add<Layout::Section>();
    sheet->BuildTemplate(*document, section);
    sheets.emplace_back(std::move(sheet), &section);
  }
  if (!fill(*document)) return nullptr;
  for (const auto& [sheet, section] : sheets) sheet->FitPaper(*section);
  return document;
}

double SheetInput::GetProgress() const {
  if (!m_run->sheet) return 1;
  const double of_sheet = static_cast<double>(m_run->page) / static_cast<double>(m_run->sheet->CountPages());
  const double sheets = static_cast<double>(m_run->workbook.GetSheets().size());
  const size_t before = m_run->next_sheet - (m_run->ahead ? 2 : 1);
  return std::min((static_cast<double>(before) + of_sheet) / sheets, 0.9999);
}

std::string SheetInput::GetSheetName() const { return m_run->name; }

uint32_t SheetInput::CountNextCells() {
  const std::unique_ptr<SheetPages>& next = m_run->FindNextSheet();
  return next ? static_cast<uint32_t>(next->GetSheet().cells->CountCells()) : 0;
}

bool SheetInput::SkipSheet() {
  std::unique_ptr<SheetPages>& next = m_run->FindNextSheet();
  if (next && m_run->page_count) m_run->page_count -= static_cast<uint32_t>(next->CountPages());
  next.reset();
  return m_run->FindPage();
}

}  // namespace qox::Sheets
