// An XML text as a tree. It is meant for texts whose parts refer to each other, not for large ones.
#pragma once

#include <string>
#include <vector>

#include "io/streams/FilterRW.h"

namespace qox::FDF {

struct XMLNode {
  struct Attribute {
    std::string space, name, value;
  };
  std::string space;  // its namespace
  std::string name;   // empty for text
  std::string text;   // of text only
  std::vector<Attribute> attributes;
  std::vector<XMLNode> children;

  const std::string* FindAttribute(const char* attribute) const;  // null when there is none
  const XMLNode* FindChild(const char* element) const;
  std::string GetText() const;    // what stands in it, but not in its elements
  std::string GetMarkup() const;  // what stands in it
};

// The root element. An error for what is no XML, or nests too deep. An encoding goes before the one that it names.
XMLNode ParseXML(Filters::FilterReader& reader, const char* encoding = nullptr);

// Text of an element. Readers would make line feeds of carriage returns that aren't escaped.
std::string XMLEscapeContent(const std::string& text);

}  // namespace qox::FDF
