// Commands on the document as a whole: opening, saving, settings.
#pragma once

#include "editor/commands/Command.h"

namespace qox::PDF::Editor {

CommandTable GetDocumentCommands();

}  // namespace qox::PDF::Editor
