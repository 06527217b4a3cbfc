// The texts that a command has for the keys of a template. Several of one name are used up one after the other, when
// they say so.
//
//   <Text Token="name">Ann</Text>  <Text Token="price" Repeatable="true">5</Text>  <city>Bern</city>
#pragma once

#include <deque>
#include <map>
#include <pugixml.hpp>
#include <string>

#include "base/core/StringRef.h"

namespace qox::PDF::Editor {

class FieldData {
public:
  explicit FieldData(pugi::xml_node command);

  pugi::xml_node Take(const std::string& key);                       // null when there is none, or no more
  bool HasNext(const std::string& key, pugi::xml_node taken) const;  // a text that isn't the taken one

private:
  std::map<std::u32string, std::deque<pugi::xml_node>> m_texts;  // by their keys in small letters
  std::map<std::string, std::deque<pugi::xml_node>> m_elements;  // by their own names
};

}  // namespace qox::PDF::Editor
