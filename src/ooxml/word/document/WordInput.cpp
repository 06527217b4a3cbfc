/*
 * Turns a docx file into a flow document. One overload opens the raw file and passes it to the
 * other, which refuses other types, reads the document, builds the flow from it and last reports
 * through info what was lost on the way. Losses end up as warnings, while a wrong type ends the
 * conversion.
 */
#include "ooxml/word/WordInput.h"

#include "ooxml/office/OfficeErrors.h"
#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

namespace {

void WarnOfLostContent(const opc::Package& package, RunInfo& info) {
  for (const opc::Part* part : package.GetParts()) {
    const std::string name = part->Name().ToStdString();
    if (part->LacksRelationships()) info.Warn(name + ": What it points to is left out");
    // External targets lie outside the package, so they aren't looked up.
    for (const opc::Relationship& one : part->GetRelationships().All())
      if (!one.external && !package.GetTarget(part->GetRelationships(), one))
        info.Warn(name + ": " + one.target + " is missing");
    if (part->IsDamaged()) info.Warn(name + ": Its checksum is wrong, so its content may have changed");
    if (part->LacksContent())
      info.Warn(name + ": What lies more than " + std::to_string(XML::Tree::kMostLevels) +
                " elements deep is left out");
  }
}

}  // namespace

std::shared_ptr<Layout::FlowDocument> ReadWordDocument(std::unique_ptr<Filters::Filter> file,
                                                       const OfficeOptions& options, RunInfo& info,
                                                       const ChangeText& change) {
  // The file is opened here, before the other overload starts its timer, so opening doesn't count
  // as parsing.
  return ReadWordDocument(OpenOfficeFile(std::move(file), options, info), options, info, change);
}

std::shared_ptr<Layout::FlowDocument> ReadWordDocument(OfficeFile file, const OfficeOptions& options, RunInfo& info,
                                                       const ChangeText& change) {
  const TimedSection timed(info.timer, SectionTimer::e_parsing);
  // What is neither docx nor pptx is reported as a spreadsheet.
  if (file.type != OfficeFileType::docx)
    QOX_FAIL_BAD_DOCUMENT(file.type == OfficeFileType::pptx ? "Presentations can't be converted."
                                                            : "Spreadsheets can't be converted.");
  const WordDocument document(std::move(file), options, info);
  auto flow = BuildFlowDocument(document, info, change);
  // The file was moved into the document, so its package is reached through there.
  WarnOfLostContent(*document.file.package, info);
  return flow;
}

}  // namespace qox::OOXML
