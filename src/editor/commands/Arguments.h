// Reads what a command was given. Of the children with one name, the first one counts.
#pragma once

#include <string>

#include "base/values/Rect.h"
#include "editor/commands/Command.h"
#include "editor/formats/Macros.h"

namespace qox::PDF::Editor {

std::string GetText(pugi::xml_node node);  // without that of its children
bool IsYes(pugi::xml_node node);           // "true", "True", "1"; not for a node that isn't there
// An error when the text is no number.
double GetNumber(pugi::xml_node node);
std::vector<std::string> GetWords(pugi::xml_node node);

// What must be there: an error names it and the command.
pugi::xml_node Require(pugi::xml_node command, const char* child);
std::string RequirePath(CommandRun& run, const char* child);  // for the system, with its macros expanded
Macros MakeMacros(CommandRun& run);                           // that all paths may have
void WriteResult(CommandRun& run, const char* child, const std::string& text);  // to the file that it names

// From 1, as it is written: maybe there is no such page. The default for one that is missing; a warning, too, for what
// is no number.
int64_t GetPageNumber(CommandRun& run, const char* child, int64_t missing);

// "StartPage", "EndPage" and "RestrictTo", as far as there are pages. Without any, the first lies behind the last.
struct PageSteps {
  uint32_t first, last, step;
};
PageSteps GetPageSteps(CommandRun& run);

// Its edges, or a corner with its size. Not required: what is missing is 0.
Rect GetRect(CommandRun& run, pugi::xml_node node, bool is_required);

}  // namespace qox::PDF::Editor
