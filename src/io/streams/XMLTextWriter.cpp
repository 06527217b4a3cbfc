/*
 * Turns calls into XML text on a FilterWriter. Attributes wait in a list until the next start tag
 * takes them. StartElement leaves that tag without its ">", so that EndElement can still shorten
 * an empty element to " />"; the next start tag completes it otherwise. The stack of open names
 * supplies both the end tags and the depth of indentation.
 */
#include "io/streams/XMLTextWriter.h"

#include "base/text/XmlEscape.h"

namespace qox {

XMLTextWriter::XMLTextWriter(Filters::FilterWriter& writer, bool omit_declaration, bool indent)
    : m_writer(writer), m_indent(indent) {
  if (!omit_declaration) m_writer.WriteString(R"(<?xml version="1.0" encoding="UTF-8"?>)");
}

void XMLTextWriter::AddAttribute(StringRef name, StringRef value) {
  m_attributes.emplace_back(XMLEscape(name), XMLEscapeAttribute(value));
}

void XMLTextWriter::WriteIndent() {
  // Start tags are indented before their name is pushed and end tags after it is popped, so the
  // two get the same number of tabs.
  if (m_indent) m_writer.WriteString(StringRef("\n" + std::string(m_open_elements.size(), '\t')));
}

void XMLTextWriter::CloseStartTag() {
  if (std::exchange(m_tag_is_open, false)) m_writer.WriteUChar('>');
}

void XMLTextWriter::WriteStartTag(const std::string& escaped_name) {
  // The parent's ">" has to come before the child's line break and tag.
  CloseStartTag();
  WriteIndent();
  std::string tag = "<" + escaped_name;
  for (auto attribute = m_attributes.rbegin(); attribute != m_attributes.rend(); ++attribute) {
    tag += " " + attribute->first + "=\"" + attribute->second + "\"";
  }
  m_attributes.clear();
  m_writer.WriteString(StringRef(tag));
}

void XMLTextWriter::StartElement(StringRef name) {
  std::string escaped = XMLEscape(name);
  WriteStartTag(escaped);
  m_open_elements.push_back(std::move(escaped));
  m_tag_is_open = true;
}

void XMLTextWriter::EndElement() {
  // A surplus call does nothing.
  if (m_open_elements.empty()) return;
  const std::string name = std::move(m_open_elements.back());
  m_open_elements.pop_back();
  // Nothing was started inside since the start tag, so "<a" becomes "<a />" with no end tag.
  if (std::exchange(m_tag_is_open, false)) return m_writer.WriteString(" />");
  WriteIndent();
  m_writer.WriteString(StringRef("</" + name + ">"));
}

void XMLTextWriter::EndAllElements() {
  while (!m_open_elements.empty()) EndElement();
}

void XMLTextWriter::WriteElement(StringRef name, const Content& content) {
  WriteStartTag(XMLEscape(name));
  m_writer.WriteUChar('>');
  content(m_writer);
  m_writer.WriteString("</");
  m_writer.WriteString(name);
  m_writer.WriteUChar('>');
}

void XMLTextWriter::WriteTextElement(StringRef name, StringRef text, bool escape) {
  WriteElement(name,
               [&](Filters::FilterWriter& writer) { writer.WriteString(escape ? StringRef(XMLEscape(text)) : text); });
}

// The result holds a reference to the reader, which must outlive it. Reading uses the stream up,
// so a second call continues where the first one ended.
XMLTextWriter::Content XMLTextWriter::FromFilter(Filters::FilterReader& reader, bool as_hex, bool escape) {
  return [&reader, as_hex, escape](Filters::FilterWriter& writer) {
    unsigned char block[4096];
    while (const size_t n = reader.Read(block, sizeof block)) {
      if (as_hex) {
        writer.WriteHex(block, n);
      } else if (escape) {
        writer.WriteString(StringRef(XMLEscape(StringRef(block, n))));
      } else {
        writer.WriteBuffer(block, n);
      }
    }
  };
}

}  // namespace qox
