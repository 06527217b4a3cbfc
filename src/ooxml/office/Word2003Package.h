// Documents in Word 2003 XML: one file with all that later documents have in parts.
#pragma once

#include <memory>

#include "io/opc/OfficePackage.h"
#include "io/streams/FilterRW.h"

namespace qox::OOXML {

constexpr StringRef kWord2003Namespace = "http://schemas.microsoft.com/office/word/2003/wordml";

// The same document as a package of today. Raises an error when it has no text at all.
std::unique_ptr<opc::Package> ReadWord2003(Filters::FilterReader& source);

}  // namespace qox::OOXML
