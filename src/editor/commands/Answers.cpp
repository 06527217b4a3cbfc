#include "editor/commands/Answers.h"

#include <cmath>

#include "base/core/StringConcat.h"
#include "base/text/NumberFormat.h"
#include "base/text/UString.h"
#include "base/text/Unicode.h"
#include "base/text/XmlEscape.h"

namespace qox::PDF::Editor {
namespace {

struct Text : pugi::xml_writer {
  void write(const void* data, size_t size) override { result.append(static_cast<const char*>(data), size); }
  std::string result;
};

std::string EdgeText(double edge) { return std::fabs(edge) < 0.001 ? "0.0000" : StringPrintf("%.4f", edge); }

}  // namespace

std::string ToXMLCharacters(StringRef text) {
  const bool is_utf8 = Uni::IsStrictUTF8(text);
  return ToXMLSafeUtf8(UString(text, is_utf8 ? UString::e_src_utf8 : UString::e_src_ascii).View());
}

pugi::xml_node AddChild(pugi::xml_node parent, const char* name, StringRef text) {
  pugi::xml_node child = parent.append_child(name);
  child.text().set(ToXMLCharacters(text).c_str());
  return child;
}

void SetAttribute(pugi::xml_node node, const char* name, StringRef text) {
  pugi::xml_attribute attribute = node.attribute(name);
  if (!attribute) attribute = node.append_attribute(name);
  attribute.set_value(ToXMLCharacters(text).c_str());
}

void AddStatus(pugi::xml_node answer, const char* status) { AddChild(answer, "Status", status); }

std::string NumberText(double number) {
  std::string text = FormatDouble(number, 3);
  return text == "0" || text == "-0" ? FormatDouble(number, 6) : text;
}

void AddEdges(pugi::xml_node parent, const Rect& box) {
  AddChild(parent, "Top", EdgeText(box.y2));
  AddChild(parent, "Left", EdgeText(box.x1));
  AddChild(parent, "Bottom", EdgeText(box.y1));
  AddChild(parent, "Right", EdgeText(box.x2));
}

void AddBox(pugi::xml_node parent, const Rect& box) { AddEdges(parent.append_child("BBox"), box); }

std::string ToText(pugi::xml_node node) {
  Text text;
  node.print(text, "\t", pugi::format_indent | pugi::format_no_declaration, pugi::encoding_utf8);
  return std::move(text.result);
}

}  // namespace qox::PDF::Editor
