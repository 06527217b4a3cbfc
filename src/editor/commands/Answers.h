// Writes the results of commands. Whatever a page or a file holds, the answer is XML.
#pragma once

#include <pugixml.hpp>

#include "base/core/StringRef.h"
#include "base/values/Rect.h"

namespace qox::PDF::Editor {

// The values of its nodes are XML already, so that large reports needn't be taken apart.
pugi::xml_node AddElement(pugi::xml_node parent, StringRef name);  // what XML can't have in names becomes "_"
pugi::xml_node AddChild(pugi::xml_node parent, const char* name, StringRef text);  // not UTF-8: Latin-1
pugi::xml_node AddXML(pugi::xml_node parent, const char* name, const std::string& xml);
void SetAttribute(pugi::xml_node node, const char* name, StringRef text);
void AddStatus(pugi::xml_node answer, const char* status);

std::string NumberText(double number);                  // up to three decimals, more for one that would be 0
void AddEdges(pugi::xml_node parent, const Rect& box);  // "Top", "Left", "Bottom", "Right"
void AddBox(pugi::xml_node parent, const Rect& box);    // the same within a "BBox"

std::string GetAnswerText(pugi::xml_node answer, unsigned depth = 0);

}  // namespace qox::PDF::Editor
