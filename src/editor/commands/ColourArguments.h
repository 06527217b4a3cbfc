// Reads the colours that commands give: by their numbers among the swatches, or by their parts.
#pragma once

#include <vector>

#include "editor/commands/Command.h"
#include "editor/commands/Swatches.h"
#include "editor/page/edit/ItemEdits.h"

namespace qox::PDF::Editor {

Swatches& GetCatalogue(CommandRun& run);
std::vector<int> GetIntegers(pugi::xml_node node);
Swatch GetSwatch(CommandRun& run, pugi::xml_node node);  // black when the element names none
Paint GetPaint(CommandRun& run, pugi::xml_node colour);  // it has "None", "SID", "RGB" or "CMYK"

}  // namespace qox::PDF::Editor
