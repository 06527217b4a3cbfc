// What was done, line by line, in the file that the setting "Log File" names; without it there is no log. A file that
// gets too large loses its oldest lines.
#pragma once

#include "base/core/StringRef.h"
#include "editor/formats/EditSettings.h"

namespace qox::PDF::Editor {

void AddToLog(const EditSettings& settings, StringRef line);

}  // namespace qox::PDF::Editor
