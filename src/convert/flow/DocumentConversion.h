// A conversion into pages that its caller drives: to the end in one call, or page by page.
//
// Other threads may cancel it, and ask how far it is. All else belongs to one thread at a time.
#pragma once

#include <atomic>
#include <string>

#include "base/core/Exception.h"
#include "base/core/RefCounted.h"
#include "convert/flow/RunReport.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

enum class ConversionStatus : uint32_t { finished, incomplete, failed };  // callers know these numbers

class ConversionFailure : public Common::Exception {
public:
  using Exception::Exception;
  const char* GetName() const noexcept override { return "ConversionFailure"; }
};

class DocumentConversion : public RefCountedObject {
public:
  const char* GetTypeName() const noexcept override { return "DocumentConversion"; }

  ConversionStatus TryConvert();
  void Convert();  // raises ConversionFailure when it fails
  void ConvertNextPage();
  [[noreturn]] void RaiseFailure() const;  // of one that has failed
  virtual void Cancel() noexcept { m_info.cancelled = true; }
  bool IsCancelled() const noexcept { return m_info.cancelled; }

  const PDFDoc& GetDoc() const noexcept { return m_doc; }
  ConversionStatus GetStatus() const noexcept { return m_status; }
  virtual bool TracksProgress() const noexcept { return true; }
  double GetProgress() const noexcept { return m_status == ConversionStatus::finished ? 1 : m_info.progress.load(); }
  virtual std::string GetProgressLabel() const;
  uint32_t GetPageCount() const noexcept { return m_page_count; }  // of those that it has made
  const std::string& GetError() const noexcept { return m_error.text; }
  const std::vector<std::string>& GetWarnings() const noexcept { return m_info.warnings; }

  // Workbooks become pages sheet by sheet. Other files have no sheets, and nothing of them is skipped.
  virtual std::string GetSheetName() const { return {}; }  // of the last page
  uint32_t CountNextCells();                               // of the first sheet that has no page yet; 0: there is none
  void SkipNextSheet();                                    // that one; without any page, the conversion fails

  std::string DescribeRun() const;  // its times, error and warnings as JSON; nothing before its end

protected:
  explicit DocumentConversion(const PDFDoc& target) : m_doc(target) {}

  enum class Step { made_page, made_last_page, found_no_page, waits };  // the last one: for the next call
  void CountPages(uint32_t more) noexcept { m_page_count += more; }     // that a step has made besides one
  virtual Step MakePage(PDFDoc& doc, RunInfo& info) = 0;
  virtual uint32_t CountCells(RunInfo& /*info*/) { return 0; }
  virtual bool SkipSheet(PDFDoc& /*doc*/, RunInfo& /*info*/) { return true; }  // false: no page is left
  virtual void Close() noexcept = 0;  // frees what only a conversion that goes on needs
  virtual std::string DescribeError(const std::string& reason) const { return "document layout failed: " + reason; }

private:
  PDFDoc m_doc;
  RunInfo m_info;
  std::atomic<ConversionStatus> m_status = ConversionStatus::incomplete;
  std::atomic<uint32_t> m_page_count = 0;
  std::atomic<bool> m_has_begun = false;
  uint32_t m_tries = 0;  // how often somebody asked for all pages that are left
  RunError m_error;      // callers know a missing password by its code
};

}  // namespace qox::PDF
