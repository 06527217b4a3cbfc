/*
 * Ties the names of the template commands to the functions that run them; both need an open
 * document.
 */
#include "editor/commands/templates/TemplateCommands.h"

namespace qox::PDF::Editor {
namespace {

constexpr Command kCommands[] = {
    {"Replace Fielded Text", ReplaceFieldedText, Needs::document, Status::none},
    {"Replace Named Images", ReplaceNamedImages, Needs::document, Status::none},
};

}  // namespace

CommandTable GetTemplateCommands() { return kCommands; }

}  // namespace qox::PDF::Editor
