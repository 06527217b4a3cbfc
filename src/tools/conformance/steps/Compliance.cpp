/*
 * The constructor does the whole work: it opens and unlocks the file and runs the steps, which
 * check or change the document in memory. After that the object only reads the log and saves. The
 * level decides the header and the flags of a saved file.
 */
#include "tools/conformance/steps/Compliance.h"

#include "sdf/doc/Document.h"
#include "sdf/read/OpenDocument.h"
#include "sdf/save/Save.h"
#include "sdf/save/SaveFlags.h"
#include "tools/conformance/steps/Steps.h"

namespace qox::PDF::PDFA {
PDFACompliance::PDFACompliance(std::unique_ptr<Filters::Filter> file, const RunSettings& settings, StringRef password)
    : m_settings(settings), m_doc(SDF::OpenForCheck(std::move(file), settings.level)) {
  QOX_REQUIRE(settings.dpi > 0 || !settings.flattens || !settings.converts, "Pictures of pages need a resolution");
  const bool is_open = password.empty() ? m_doc.InitSecurityHandler() : m_doc.InitStdSecurityHandler(password);
  QOX_REQUIRE_AS("security_ok", is_open, "Document is password protected");
  // The run ends with the constructor, but its log belongs to the document, so GetLog() still
  // finds the results.
  ConformanceRun run(m_doc, settings);
  try {
    RunSteps(run);
  } catch (const FirstFinding&) {  // all that was asked for
  }
  // Comes after the steps, and also after a run that ended at its first finding, so that the codes
  // are renamed in both cases.
  if (run.IsPDFUA()) run.GetLog().Rename(ToAccessibilityCode);
}

const PDFAComplianceImpl& PDFACompliance::GetLog() const { return m_doc.GetDocument().Part<PDFAComplianceImpl>(); }

int32_t PDFACompliance::GetError(int64_t index) const {
  const std::vector<int32_t> codes = GetLog().GetCodes();
  QOX_REQUIRE(index >= 0 && index < static_cast<int64_t>(codes.size()), "Bad error index");
  return codes[static_cast<size_t>(index)];
}

uint32_t PDFACompliance::GetSaveFlags(bool linearize) const {
  // Levels 1a and 1b alone come before e_2a and get the legacy syntax.
  return (linearize ? SDF::e_linear_layout : SDF::e_prune_unreachable) |
         (m_settings.level < e_2a ? SDF::e_legacy_syntax : 0U);
}

std::string PDFACompliance::GetHeader() const {
  const std::string& own = m_doc.GetDocument().header;
  const int32_t level = m_settings.level;
  if (level == e_1a || level == e_1b) return "%PDF-1.4";
  if (level >= e_4 && level <= e_4f) return "%PDF-2.0";
  // For parts 2 and 3, "%PDF-1.6" stays as it is and "%PDF-2.0" becomes "%PDF-1.7". PDF/UA keeps
  // its own header.
  if (level >= e_2a && level <= e_3u && !own.starts_with("%PDF-1.")) return "%PDF-1.7";
  return own;
}

void PDFACompliance::SaveAs(const UString& path, bool linearize) {
  SDF::SaveToPath(m_doc.GetDocument(), path, GetSaveFlags(linearize), GetHeader());
}

std::span<const unsigned char> PDFACompliance::SaveAs(bool linearize) {
  return SDF::SaveToBuffer(m_doc.GetDocument(), GetSaveFlags(linearize), GetHeader());
}

}  // namespace qox::PDF::PDFA
