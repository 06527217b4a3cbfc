// Runs the program for technical drawings: see CadPages.h.
#pragma once

#include <string>

#include "addons/run/WorkFolder.h"
#include "base/values/JSONValue.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

class CadRun {
public:
  CadRun(const std::string& drawing, const SDF::Obj* options);  // an error when the program tells one

  const JSONValue& GetResult() const noexcept { return m_result; }
  PDFDoc OpenPages(const std::string& path) const;  // that the program left
  const std::string& GetDefaultPath() const noexcept { return m_pages; }

private:
  [[noreturn]] void Fail(const std::string& reason) const;

  WorkFolder m_folder;  // all that the program leaves goes with it
  std::string m_pages, m_log;
  int m_exit_code;
  JSONValue m_result;
};

}  // namespace qox::PDF
