// Commands on the document as a whole: opening, saving, settings.
#pragma once

#include "editor/commands/Command.h"

namespace qox::PDF::Editor {

CommandTable GetDocumentCommands();

void GetDocFonts(CommandRun& run);  // FontList.cpp

}  // namespace qox::PDF::Editor
