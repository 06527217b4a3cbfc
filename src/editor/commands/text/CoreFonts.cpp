// Commands on the fonts that are there for new text, whatever the document has.
#include <map>
#include <set>

#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/TextArguments.h"
#include "editor/commands/text/SubstituteFonts.h"
#include "editor/commands/text/TextCommands.h"
#include "editor/fonts/EditFonts.h"
#include "graphics/font/InstalledFonts.h"

namespace qox::PDF::Editor {
namespace {

// Without its folder and its ending, of which it may have two
std::string GetBaseName(const std::string& path) {
  // Without a folder, find_last_of returns npos, and adding 1 wraps that to 0, which takes the
  // whole path.
  std::string name = path.substr(path.find_last_of("/\\") + 1);
  // "a.b.ttf" becomes "a.b" and then "a". A name that has run out of dots stays as it is.
  for (int i = 0; i < 2; ++i)
    if (const size_t ending = name.rfind('.'); ending != name.npos) name.resize(ending);
  return name;
}

}  // namespace

// The map and the sets put families and files in order and drop duplicates, so a file listed twice
// under a family is answered once.
void DumpCoreFonts(CommandRun& run) {
  UseWebFonts(run.command);
  std::map<std::string, std::set<std::string>> families;
  // The first name of a font decides on its family. Fonts without names are left out.
  for (const FontSupport::InstalledFont& font : FontSupport::GetInstalledFonts())
    if (!font.names.empty()) families[font.names[0]].insert(GetBaseName(font.file));
  for (const auto& [family, files] : families) {
    pugi::xml_node node = run.answer.append_child("Font");
    SetAttribute(node, "Family", family);
    for (const std::string& file : files)
      SetAttribute(AddChild(node, "Variation", file), "StrippedName", GetPlainFontName(file));
  }
}

void SetSubstituteFont(CommandRun& run) {
  SubstituteFonts& fonts = SubstituteFonts::Get();
  for (const pugi::xml_node node : run.command.children("Substitute")) {
    // With "baseFont", the substitute is for that font alone, else it becomes the usual one.
    if (const pugi::xml_attribute font = node.attribute("baseFont"))
      fonts.Add(font.value(), GetText(node));
    else
      fonts.SetUsual(GetText(node));
  }
  // Set by every such command, also by one that names no substitutes.
  fonts.Enable(IsYes(run.command.child("AlwaysSubstitute")));
}

}  // namespace qox::PDF::Editor
