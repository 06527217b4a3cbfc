// What a document says of itself, under the names that fields use: "Title", "Company", or a property that its author
// has invented.
#pragma once

#include <string>

#include "io/opc/OfficePackage.h"

namespace qox::OOXML {

std::string FindDocumentProperty(const opc::Package& package, StringRef name);  // empty: there is none

}  // namespace qox::OOXML
