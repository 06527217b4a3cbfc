// Elements of charts that say one thing, in their attribute "val".
#pragma once

#include "io/schema/Tree.h"
#include "io/schema/office/c.h"

namespace qox::Legacy {

template <class Value>
const XML::Node& PutSetting(XML::Tree& tree, const XML::Node& parent, XML::Name name, Value value) {
  const XML::Node& node = tree.Insert(parent, name);
  tree.Set(node, XML::Attribute<Value>{XML::c::Boolean::val.name, XML::Form::plain}, value);
  return node;
}

}  // namespace qox::Legacy
