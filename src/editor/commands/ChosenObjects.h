// Finds the objects that a command names by the identifiers of an earlier answer.
#pragma once

#include "editor/commands/Command.h"

namespace qox::PDF::Editor {

// What "TOID" or "OID" lists, all on one page, which the run has then. Empty when nothing is listed: that is a warning.
std::vector<uint32_t> GetListedIds(CommandRun& run);
bool FindObjects(CommandRun& run);  // the objects; false without any
void FindObject(CommandRun& run);   // the one of the attribute "OID"
// On the run's page: the object of the identifier, or for a frame what shows its text. Empty when there is none.
Selection FindById(CommandRun& run, uint32_t id);
Rect GetChosenBox(const CommandRun& run);  // of all that was found

// The page must have been described: else nobody can know its identifiers.
PageItems& GetDescribedPage(CommandRun& run, uint32_t page);

}  // namespace qox::PDF::Editor
