#include "ooxml/sheet/SheetInput.h"

#include "io/opc/CoreProperties.h"
#include "ooxml/sheet/pages/SheetHeaders.h"
#include "ooxml/sheet/pages/SheetPages.h"

namespace qox::Sheets {

namespace {

Layout::DocumentInfo ReadInfo(const opc::Package& package) {
  const opc::CoreProperties properties = opc::ReadCoreProperties(package);
  std::string keywords;
  for (const std::string& keyword : properties.keywords) keywords += (keywords.empty() ? "" : ", ") + keyword;
  return {properties.title, properties.author, properties.subject, std::move(keywords)};
}

}  // namespace

struct SheetInput::Run {
  Run(OOXML::OfficeFile file, const OOXML::OfficeOptions& options, RunInfo& run_info)
      : info(run_info), workbook(std::move(file), options, run_info), texts(workbook.GetSource(), run_info) {}

  // False: there is no more
  bool FindPage() {
    while (!sheet || page == sheet->CountPages()) {
      sheet.reset();
      page = 0;
      if (next_sheet == workbook.GetSheets().size()) return false;
      sheet = Open(workbook.GetSheets()[next_sheet++]);
    }
    return true;
  }

  // Null for a sheet that can't be read
  std::unique_ptr<SheetPages> Open(const SheetEntry& entry) {
    try {
      return std::make_unique<SheetPages>(workbook, workbook.Read(entry, info), texts, info);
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
  size_t page = 0;                    // of that sheet
  uint32_t page_number = 0;           // of the last page
  uint32_t page_count = 0;            // 0: nobody has asked
  std::string name;                   // of the sheet of the last page
};

SheetInput::SheetInput(OOXML::OfficeFile file, const OOXML::OfficeOptions& options, RunInfo& info)
    : m_run(std::make_unique<Run>(std::move(file), options, info)) {}
SheetInput::~SheetInput() = default;

// A workbook without anything to see is one empty page.
std::shared_ptr<const Layout::FlowDocument> SheetInput::Read() {
  const bool is_first = m_run->page_number == 0;
  std::shared_ptr<Layout::FlowDocument> document;
  if (m_run->FindPage())
    document = m_run->Build();
  else if (is_first)
    document = std::make_shared<Layout::FlowDocument>();
  if (is_first) document->about = ReadInfo(m_run->workbook.GetPackage());
  m_run->FindPage();
  return document;
}

double SheetInput::GetProgress() const {
  if (!m_run->sheet) return 1;
  const double of_sheet = static_cast<double>(m_run->page) / static_cast<double>(m_run->sheet->CountPages());
  const double sheets = static_cast<double>(m_run->workbook.GetSheets().size());
  return std::min((static_cast<double>(m_run->next_sheet - 1) + of_sheet) / sheets, 0.9999);
}

std::string SheetInput::GetSheetName() const { return m_run->name; }

uint32_t SheetInput::CountNextCells() {
  if (!m_run->FindPage()) return 0;
  return static_cast<uint32_t>(m_run->sheet->GetSheet().cells->CountCells());
}

bool SheetInput::SkipSheet() {
  if (!m_run->FindPage()) return false;
  m_run->sheet.reset();
  return m_run->FindPage();
}

}  // namespace qox::Sheets
