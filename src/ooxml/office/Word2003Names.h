// How names and values of Word 2003 XML are written in today's documents.
#pragma once

#include <string>

#include "base/core/StringRef.h"

namespace qox::OOXML {

std::string GetNewElementName(StringRef name);                       // "listPr" is "numPr"
std::string GetNewAttributeName(StringRef element, StringRef name);  // "h-ansi" is "hAnsi"
std::string GetNewValue(StringRef element, StringRef value);         // "at-least" is "atLeast"

}  // namespace qox::OOXML
