// Writes the results of commands. Whatever a page or a file holds, the answer is XML.
#pragma once

#include <pugixml.hpp>

#include "base/core/StringRef.h"
#include "base/values/Rect.h"

namespace qox::PDF::Editor {

std::string ToXMLCharacters(StringRef text);  // text that isn't UTF-8 counts as Latin-1
pugi::xml_node AddChild(pugi::xml_node parent, const char* name, StringRef text);
void SetAttribute(pugi::xml_node node, const char* name, StringRef text);
void AddStatus(pugi::xml_node answer, const char* status);

std::string NumberText(double number);                  // up to three decimals, more for one that would be 0
void AddEdges(pugi::xml_node parent, const Rect& box);  // "Top", "Left", "Bottom", "Right"
void AddBox(pugi::xml_node parent, const Rect& box);    // the same within a "BBox"

std::string ToText(pugi::xml_node node);  // with its lines indented

}  // namespace qox::PDF::Editor
