/*
 * Drives a queue of conversions as if they were one. A step asks the first unfinished part for a
 * page and passes its new warnings, page count and failure on. The lock guards the queue but isn't
 * held while a part converts, so that another thread can cancel meanwhile. It isn't recursive:
 * code that holds it must not call GetNext, Add or Cancel.
 */
#include "convert/flow/CombinedConversion.h"

#include "sdf/doc/Document.h"

namespace qox::PDF {

RefPtr<DocumentConversion> CombineConversions(RefPtr<DocumentConversion> first, RefPtr<DocumentConversion> second) {
  QOX_REQUIRE(first && second, "cannot combine empty conversions");
  auto* combined = dynamic_cast<CombinedConversion*>(first.get());
  // A combined conversion that has ended makes no more pages, so it is wrapped like any other.
  if (!combined || first->GetStatus() != ConversionStatus::incomplete) {
    first = MakeRef<CombinedConversion>(std::move(first));
    combined = static_cast<CombinedConversion*>(first.get());
  }
  combined->Add(std::move(second));
  return first;
}

CombinedConversion::CombinedConversion(RefPtr<DocumentConversion> first) : DocumentConversion(first->GetDoc()) {
  // Warnings from before the combining aren't passed on. They are counted before `first` is moved
  // away.
  m_warning_count = first->GetWarnings().size();
  Add(std::move(first));
}

void CombinedConversion::Add(RefPtr<DocumentConversion> next) {
  const std::lock_guard lock(m_lock);
  if (IsCancelled()) next->Cancel();
  m_parts.push_back(std::move(next));
}

void CombinedConversion::Cancel() noexcept {
  const std::lock_guard lock(m_lock);
  DocumentConversion::Cancel();
  for (const RefPtr<DocumentConversion>& part : m_parts) part->Cancel();
}

RefPtr<DocumentConversion> CombinedConversion::GetNext() {
  const std::lock_guard lock(m_lock);
  while (!m_parts.empty() && m_parts.front()->GetStatus() == ConversionStatus::finished) {
    m_parts.pop_front();
    m_warning_count = 0;
  }
  return m_parts.empty() ? nullptr : m_parts.front();
}

DocumentConversion::Step CombinedConversion::MakePage(PDFDoc&, RunInfo& info) {
  while (const RefPtr<DocumentConversion> part = GetNext()) {
    const uint32_t count = part->GetPageCount();
    part->ConvertNextPage();
    const std::vector<std::string>& warnings = part->GetWarnings();
    while (m_warning_count < warnings.size()) info.Warn(warnings[m_warning_count++]);
    // A part that was cancelled on its own stays incomplete and makes no page, so without this the
    // loop would ask it again and again.
    if (part->IsCancelled()) Cancel();
    info.Check();
    if (part->GetStatus() == ConversionStatus::failed) part->RaiseFailure();
    if (part->GetPageCount() == count) continue;
    m_sheet_name = part->GetSheetName();
    // ConvertNextPage counts one page for this step. If the part went from 4 pages to 7, the other
    // 7 - 4 - 1 = 2 are added here.
    CountPages(part->GetPageCount() - count - 1);
    return GetNext() ? Step::made_page : Step::made_last_page;
  }
  return Step::found_no_page;
}

uint32_t CombinedConversion::CountCells(RunInfo&) {
  const RefPtr<DocumentConversion> part = GetNext();
  return part ? part->CountNextCells() : 0;
}

bool CombinedConversion::SkipSheet(PDFDoc&, RunInfo&) {
  // A part that fails because all its sheets are skipped stays at the front, and the next call of
  // MakePage raises its error.
  if (const RefPtr<DocumentConversion> part = GetNext()) part->SkipNextSheet();
  return GetNext() != nullptr;
}

void CombinedConversion::Close() noexcept {
  const std::lock_guard lock(m_lock);
  m_parts.clear();
}

}  // namespace qox::PDF
