/*
 * Each finding goes to the log that is a part of the document, and the caller learns from the
 * return value whether to mend the object.
 */
#include "tools/conformance/run/ConformanceRun.h"

#include "pdf/font/CMap.h"
#include "sdf/doc/Document.h"
#include "sdf/read/PDFALevel.h"

namespace qox::PDF::PDFA {

ConformanceRun::ConformanceRun(PDFDoc document, const RunSettings& run_settings)
    : settings(run_settings),
      doc(std::move(document)),
      m_part(PDFA::GetPart(run_settings.level)),
      m_log(doc.GetDocument().Part<PDFAComplianceImpl>()) {
  m_log.max_ref_objs = settings.max_ref_objs;
  m_log.converts = settings.converts;
}

bool ConformanceRun::Report(Finding finding, const SDF::Obj* object) {
  m_log.AddError(static_cast<int32_t>(finding), object);
  // A conversion goes on even when stops_at_first is set.
  if (settings.stops_at_first && !settings.converts) throw FirstFinding();
  return settings.converts;
}

// Of the error that is being handled
void ConformanceRun::ReportDamage(Finding damage, const SDF::Obj* object) {
  // Rethrown only to sort it by type, so this must be called while an exception is handled, as
  // Try() does.
  try {
    throw;
  } catch (const Fnt::CMap::CMapNotFoundExc&) {
    Report(Finding::cmap_not_embedded);
  } catch (const Common::Exception&) {
    Report(damage, object);
  }
}

}  // namespace qox::PDF::PDFA
