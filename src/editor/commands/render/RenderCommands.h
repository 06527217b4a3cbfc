// Commands that look at pages as a whole: pictures of them, and their boxes.
#pragma once

#include "editor/commands/Command.h"

namespace qox::PDF::Editor {

CommandTable GetRenderCommands();

void PageBBox(CommandRun& run);  // PageBoxes.cpp

}  // namespace qox::PDF::Editor
