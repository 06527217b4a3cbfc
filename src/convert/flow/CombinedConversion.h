// Conversions of several files into one document, one behind the other, that look like one.
#pragma once

#include <deque>
#include <mutex>

#include "convert/flow/DocumentConversion.h"

namespace qox::PDF {

// Both must convert into the same document. The first one may have begun. What it is combined with in turn goes on the
// end of the same object, as long as that isn't done.
RefPtr<DocumentConversion> CombineConversions(RefPtr<DocumentConversion> first, RefPtr<DocumentConversion> second);

class CombinedConversion final : public DocumentConversion {
public:
  explicit CombinedConversion(RefPtr<DocumentConversion> first);

  void Add(RefPtr<DocumentConversion> next);
  void Cancel() noexcept override;
  bool TracksProgress() const noexcept override { return false; }  // nobody knows how many pages the others will have
  std::string GetProgressLabel() const override { return {}; }
  std::string GetSheetName() const override { return m_sheet_name; }

private:
  RefPtr<DocumentConversion> GetNext();  // that isn't done; null: all are
  Step MakePage(PDFDoc& doc, RunInfo& info) override;
  uint32_t CountCells(RunInfo& info) override;
  bool SkipSheet(PDFDoc& doc, RunInfo& info) override;
  void Close() noexcept override;
  std::string DescribeError(const std::string& reason) const override { return reason; }

  std::mutex m_lock;  // of the list, which another thread may cancel
  std::deque<RefPtr<DocumentConversion>> m_parts;
  std::string m_sheet_name;    // of the last page
  size_t m_warning_count = 0;  // that were taken from the first part
};

}  // namespace qox::PDF
