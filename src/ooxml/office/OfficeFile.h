// What an office file is tells its content, not its name.
#pragma once

#include <memory>

#include "base/sys/RunInfo.h"
#include "io/opc/OfficePackage.h"
#include "ooxml/office/OfficeOptions.h"

namespace qox::OOXML {

// Callers know these numbers.
enum class OfficeFileType : uint32_t {
  unknown,
  docx,
  pptx,
  xlsx,
  doc,
  ppt,
  xls,
  encrypted,
  word_2003_xml,
  rtf,
};

struct OfficeFile {
  OfficeFileType type = OfficeFileType::unknown;
  std::unique_ptr<opc::Package> package;
  opc::Part* main = nullptr;  // of the package
};

// Documents of WordPerfect, and of Word before version 6. They count as unknown, and often have the endings of later
// files.
bool IsOlderDocument(Filters::Filter& source);

// Damaged files are unknown ones. The stream must be able to seek.
OfficeFileType DetermineOfficeFileType(Filters::Filter& source);

// Raises an error that names what can't be opened.
OfficeFile OpenOfficeFile(std::unique_ptr<Filters::Filter> source, const OfficeOptions& options, RunInfo& info);

}  // namespace qox::OOXML
