// Checks a file for a level of PDF/A or PDF/UA, and makes it conform when that is wanted.
//
//   PDFACompliance archive(std::move(file), {.level = e_2b, .converts = true}, password);
//   for (int32_t code : archive.GetLog().GetCodes()) ...
//   archive.SaveAs(path, false);
//
// The log tells what the file had, also after a conversion.
#pragma once

#include <span>

#include "tools/conformance/run/ConformanceRun.h"

namespace qox::PDF::PDFA {

class PDFACompliance {
public:
  PDFACompliance(std::unique_ptr<Filters::Filter> file, const RunSettings& settings, StringRef password);

  const PDFAComplianceImpl& GetLog() const;
  int32_t GetError(int64_t index) const;

  void SaveAs(const UString& path, bool linearize);
  std::span<const unsigned char> SaveAs(bool linearize);  // valid until the next save

private:
  uint32_t GetSaveFlags(bool linearize) const;
  std::string GetHeader() const;

  const RunSettings m_settings;
  PDFDoc m_doc;
};

}  // namespace qox::PDF::PDFA
