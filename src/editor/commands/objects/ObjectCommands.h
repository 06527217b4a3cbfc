// Commands on the objects of a page: where they are, what they look like, what lies in front.
#pragma once

#include "editor/commands/Command.h"

namespace qox::PDF::Editor {

CommandTable GetObjectCommands();

// Places.cpp
void DeleteObject(CommandRun& run);
void TransformToRect(CommandRun& run);
void CopyBBox(CommandRun& run);
void DumpObjectBBox(CommandRun& run);

// Colours.cpp
void SetColour(CommandRun& run);
void SetSwatches(CommandRun& run);
void GetSwatches(CommandRun& run);
void GetSwatchColour(CommandRun& run);
void SetStrokeWidth(CommandRun& run);
void GetStrokeWidths(CommandRun& run);

// Pictures.cpp
void PlaceImage(CommandRun& run);
void ReplaceImageOID(CommandRun& run);

}  // namespace qox::PDF::Editor
