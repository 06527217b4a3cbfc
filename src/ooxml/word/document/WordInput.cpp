#include "ooxml/word/WordInput.h"

#include "ooxml/office/OfficeErrors.h"
#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

std::shared_ptr<Layout::FlowDocument> ReadWordDocument(std::unique_ptr<Filters::Filter> file,
                                                       const OfficeOptions& options, RunInfo& info) {
  const TimedSection timed(info.timer, SectionTimer::e_parsing);
  OfficeFile office = OpenOfficeFile(std::move(file), options.password);
  if (office.type != OfficeFileType::docx)
    QOX_FAIL_BAD_DOCUMENT(office.type == OfficeFileType::pptx ? "Presentations can't be converted."
                                                              : "Spreadsheets can't be converted.");
  return BuildFlowDocument(WordDocument(std::move(office), options, info), info);
}

}  // namespace qox::OOXML
