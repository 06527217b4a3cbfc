/*
 * Binds the names of the commands for links and annotation dictionaries to their handlers; the
 * three link commands ask for a document and no status.
 */
#include "editor/commands/notes/NoteCommands.h"

namespace qox::PDF::Editor {
namespace {

constexpr Command kCommands[] = {
    {"Insert Hyperlink", InsertHyperlink, Needs::document, Status::none},
    {"Get Hyperlink URL", GetHyperlinkURL, Needs::document, Status::none},
    {"Delete Hyperlink", DeleteHyperlink, Needs::document, Status::none},
    {"Add Annot Dicts", AddAnnotDicts},
};

}  // namespace

CommandTable GetNoteCommands() { return kCommands; }

}  // namespace qox::PDF::Editor
