/*
 * Builds answers as a pugixml tree whose values are escaped when they go in and are printed
 * without escaping. Plain text goes through AddChild, which makes it valid UTF-8, escapes it and
 * passes it to AddXML; finished XML goes to AddXML directly. GetAnswerText relies on this, so a
 * value set in another way must be escaped already.
 */
#include "editor/commands/Answers.h"

#include <cfloat>
#include <charconv>
#include <cmath>

#include "base/core/Ascii.h"
#include "base/core/StringConcat.h"
#include "base/text/UString.h"
#include "base/text/Unicode.h"
#include "base/text/XmlEscape.h"
#include "editor/formats/PrintXML.h"

namespace qox::PDF::Editor {
namespace {

// Edges near zero get a fixed text, as -0.00001 would otherwise be printed as "-0.0000".
std::string EdgeText(double edge) { return std::fabs(edge) < 0.001 ? "0.0000" : StringPrintf("%.4f", edge); }

std::string ToXMLCharacters(StringRef text) {
  const bool is_utf8 = Uni::IsStrictUTF8(text);
  return ToXMLSafeUtf8(UString(text, is_utf8 ? UString::e_src_utf8 : UString::e_src_ascii).View());
}

}  // namespace

// "Font name" becomes "Font_name", "2nd" becomes "_2nd" and an empty name "_".
pugi::xml_node AddElement(pugi::xml_node parent, StringRef name) {
  std::string own = name.ToStdString();
  for (char& c : own)
    if (!IsLetter(c) && !IsDigit(c) && c != '-' && c != '.') c = '_';
  // Digits, "-" and "." pass the loop but may not begin an XML name.
  if (own.empty() || !(IsLetter(own[0]) || own[0] == '_')) own.insert(0, 1, '_');
  return parent.append_child(own.c_str());
}

pugi::xml_node AddChild(pugi::xml_node parent, const char* name, StringRef text) {
  return AddXML(parent, name, XMLEscape(ToXMLCharacters(text)));
}

pugi::xml_node AddXML(pugi::xml_node parent, const char* name, const std::string& xml) {
  pugi::xml_node child = AddElement(parent, name);
  child.text() = xml.c_str();
  return child;
}

// An attribute that is there is overwritten, since XML forbids two of one name.
void SetAttribute(pugi::xml_node node, const char* name, StringRef text) {
  pugi::xml_attribute attribute = node.attribute(name);
  if (!attribute) attribute = node.append_attribute(name);
  attribute = XMLEscapeAttribute(ToXMLCharacters(text)).c_str();
}

void AddStatus(pugi::xml_node answer, const char* status) { AddChild(answer, "Status", status); }

// 2.5 gives "2.500" and then "2.5"; 3 gives "3.000" and then "3". 0.0004 is "0" with three
// decimals, so the second round makes it "0.0004".
std::string NumberText(double number) {
  for (const int decimals : {3, 6}) {
    char text[DBL_MAX_10_EXP + 16];
    // The longest double has 309 digits; sign, point and six decimals fit in the rest of the
    // buffer.
    const char* end = std::to_chars(text, std::end(text), number, std::chars_format::fixed, decimals).ptr;
    while (end[-1] == '0') --end;
    if (end[-1] == '.') --end;
    const std::string_view result(text, static_cast<size_t>(end - text));
    if (result != "0" && result != "-0") return std::string(result);
  }
  return "0";
}

void AddEdges(pugi::xml_node parent, const Rect& box) {
  AddChild(parent, "Top", EdgeText(box.y2));
  AddChild(parent, "Left", EdgeText(box.x1));
  AddChild(parent, "Bottom", EdgeText(box.y1));
  AddChild(parent, "Right", EdgeText(box.x2));
}

void AddBox(pugi::xml_node parent, const Rect& box) { AddEdges(parent.append_child("BBox"), box); }

std::string GetAnswerText(pugi::xml_node answer, unsigned depth) {
  return PrintXML(answer, pugi::format_indent | pugi::format_no_escapes, depth);
}

}  // namespace qox::PDF::Editor
