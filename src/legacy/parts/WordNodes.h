// Elements of Word documents whose values come as texts and numbers from tables.
#pragma once

#include <string>

#include "io/schema/Tree.h"
#include "io/schema/office/w.h"

namespace qox::Legacy {

inline void SetText(XML::Tree& tree, const XML::Node& node, XML::Name attribute, StringRef text) {
  tree.Set(node, XML::Attribute<StringRef>{attribute, XML::Form::plain}, text);
}
inline void SetNumber(XML::Tree& tree, const XML::Node& node, XML::Name attribute, int64_t number) {
  SetText(tree, node, attribute, std::to_string(number));
}

inline void SetToken(XML::Tree& tree, const XML::Node& node, XML::Name attribute, XML::Token token) {
  tree.Set(node, XML::Attribute<XML::Token>{attribute, XML::Form::plain}, token);
}

inline constexpr XML::Name kVal = XML::w::OnOff::val.name;  // "w:val", which most elements have

// The element takes the place of one of its name.
inline const XML::Node& PutValue(XML::Tree& tree, const XML::Node& parent, XML::Name element, StringRef value) {
  const XML::Node& node = tree.Put(parent, element);
  SetText(tree, node, kVal, value);
  return node;
}
inline const XML::Node& PutNumber(XML::Tree& tree, const XML::Node& parent, XML::Name element, int64_t value) {
  return PutValue(tree, parent, element, std::to_string(value));
}

// The element that gathers attributes: made when the first one comes.
inline const XML::Node& Gather(XML::Tree& tree, const XML::Node& parent, XML::Name element) {
  const XML::Node* node = parent.Child(element);
  return node ? *node : tree.Insert(parent, element);
}

}  // namespace qox::Legacy
