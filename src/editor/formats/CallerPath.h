// Paths as callers and preference files write them: in UTF-8, with "/" or "\" between the folders.
#pragma once

#include <string>

#include "base/core/StringRef.h"

namespace qox::PDF::Editor {

// For the system. A file whose name really has a backslash is found, too.
std::string ToSystemPath(StringRef path);
// A file named in another one: as it is, or beside that one, then its last part alone. Empty: there is none.
std::string FindNamedFile(StringRef name, const std::string& named_in);

}  // namespace qox::PDF::Editor
