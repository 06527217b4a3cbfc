// Which addresses of a document may become links of files that browsers and viewers show.
#pragma once

#include "base/core/StringRef.h"

namespace qox::PDF {

// Links may lead to the web, to mail and telephones, and to addresses without a scheme. Others, such as "javascript:",
// would run something or open files of the reader.
bool IsSafeLink(StringRef address);

}  // namespace qox::PDF
