// Finds the objects that a command names by the identifiers of an earlier answer.
#pragma once

#include "editor/commands/Command.h"

namespace qox::PDF::Editor {

// Those that "TOID" or "OID" lists. False when nothing is listed, which is a warning.
bool FindObjects(CommandRun& run);
void FindObject(CommandRun& run);  // the one of the attribute "OID"

// The page must have been described: else nobody can know its identifiers.
PageItems& GetDescribedPage(CommandRun& run, uint32_t page);

}  // namespace qox::PDF::Editor
