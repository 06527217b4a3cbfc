// Which addresses of a document may become links of files that browsers and viewers show.
#pragma once

#include <string>

#include "base/core/StringRef.h"

namespace qox::PDF {

// Links may lead to the web, to mail and telephones, and to addresses without a scheme. Others, such as "javascript:",
// would run something or open files of the reader.
bool IsSafeLink(StringRef address);

// What people write as an address, as pages of the web need it: with its scheme, percent-encoded. Empty when it isn't
// safe.
//
//   www.example.org/a b   https://www.example.org/a%20b
//   ann@example.org       mailto:ann@example.org
std::string GetWebAddress(StringRef text);

}  // namespace qox::PDF
