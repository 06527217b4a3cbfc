// Commands that fill documents with data: texts in the place of keys, pictures in the place of those with a name.
#pragma once

#include "editor/commands/Command.h"

namespace qox::PDF::Editor {

CommandTable GetTemplateCommands();

void ReplaceNamedImages(CommandRun& run);  // NamedImages.cpp
void ReplaceFieldedText(CommandRun& run);  // FieldedText.cpp

}  // namespace qox::PDF::Editor
