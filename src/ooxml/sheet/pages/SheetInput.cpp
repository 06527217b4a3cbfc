#include "ooxml/sheet/SheetInput.h"

#include "io/opc/CoreProperties.h"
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
      if (next_sheet == workbook.GetSheets().size()) return false;
      OpenSheet(workbook.GetSheets()[next_sheet++]);
    }
    return true;
  }

  void OpenSheet(const SheetEntry& entry) {
    page = 0;
    try {
      sheet = std::make_unique<SheetPages>(workbook, workbook.Read(entry, info), texts);
    } catch (const Common::BadAllocException&) {
      throw;
    } catch (const TooManyCells&) {
      throw;
    } catch (const Common::Exception& error) {
      info.Warn(entry.name + ": " + error.GetMessage());
    }
  }

  RunInfo& info;
  Workbook workbook;
  CellTexts texts;
  size_t next_sheet = 0;
  std::unique_ptr<SheetPages> sheet;  // that the next page belongs to
  size_t page = 0;
  bool has_pages = false;
};

SheetInput::SheetInput(OOXML::OfficeFile file, const OOXML::OfficeOptions& options, RunInfo& info)
    : m_run(std::make_unique<Run>(std::move(file), options, info)) {}
SheetInput::~SheetInput() = default;

// A workbook without anything to see is one empty page.
std::shared_ptr<const Layout::FlowDocument> SheetInput::Read() {
  const bool is_first = !std::exchange(m_run->has_pages, true);
  std::shared_ptr<Layout::FlowDocument> document;
  if (m_run->FindPage())
    document = m_run->sheet->Build(m_run->page++);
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

}  // namespace qox::Sheets
