// Commands for links and annotations: they are on their pages once the session commits.
#pragma once

#include "editor/commands/Command.h"

namespace qox::PDF::Editor {

CommandTable GetNoteCommands();

// AnnotCommands.cpp
void AddAnnotDicts(CommandRun& run);
void DeleteHyperlink(CommandRun& run);

// Hyperlinks.cpp
void InsertHyperlink(CommandRun& run);
void GetHyperlinkURL(CommandRun& run);

}  // namespace qox::PDF::Editor
