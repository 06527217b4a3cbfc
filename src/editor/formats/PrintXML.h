// XML elements as text, without a declaration in front of them.
#pragma once

#include <pugixml.hpp>
#include <string>

namespace qox::PDF::Editor {

inline std::string PrintXML(pugi::xml_node node, unsigned format, unsigned depth = 0) {  // such as pugi::format_indent
  struct Text : pugi::xml_writer {
    void write(const void* data, size_t size) override { result.append(static_cast<const char*>(data), size); }
    std::string result;
  } text;
  node.print(text, "\t", format | pugi::format_no_declaration, pugi::encoding_utf8, depth);
  return std::move(text.result);
}

}  // namespace qox::PDF::Editor
