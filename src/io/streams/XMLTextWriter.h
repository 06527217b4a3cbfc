// Writes XML text call by call: attributes, then the element that gets them, its content, its end.
#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "io/streams/FilterRW.h"

namespace qox {

class XMLTextWriter {
public:
  using Content = std::function<void(Filters::FilterWriter&)>;

  XMLTextWriter(Filters::FilterWriter& writer, bool omit_declaration, bool indent);

  void AddAttribute(StringRef name, StringRef value);  // for the next element; the last one added is written first
  void StartElement(StringRef name);
  void EndElement();
  void EndAllElements();
  // Whole elements, on one line. The name at their end is written as given.
  void WriteElement(StringRef name, const Content& content);
  void WriteTextElement(StringRef name, StringRef text, bool escape);
  // The rest of a stream as content: in hexadecimal, or as text.
  static Content FromFilter(Filters::FilterReader& reader, bool as_hex, bool escape);

  void WriteIndent();

private:
  void CloseStartTag();
  void WriteStartTag(const std::string& escaped_name);

  Filters::FilterWriter& m_writer;
  std::vector<std::pair<std::string, std::string>> m_attributes;  // escaped names and values
  std::vector<std::string> m_open_elements;                       // escaped names
  bool m_tag_is_open = false;                                     // the last start tag lacks its ">"
  bool m_indent;
};

}  // namespace qox
