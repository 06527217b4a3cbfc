// Most elements of charts hold one value in an attribute of the same name.
#pragma once

#include "io/schema/office/c.h"

namespace qox::OOXML {

template <class T>
std::optional<T> ReadValue(const XML::Node* parent, XML::Name name, XML::Attribute<T> attribute) {
  const XML::Node* child = Descend(parent, name);
  const std::optional<T> value = child ? child->Get(attribute) : std::nullopt;
  if constexpr (std::is_floating_point_v<T>)
    if (value && !std::isfinite(*value)) return {};
  return value;
}

// An element without a value says yes.
inline bool IsOn(const XML::Node* parent, XML::Name name) {
  const XML::Node* child = Descend(parent, name);
  return child && child->Get(XML::c::Boolean::val).value_or(true);
}

}  // namespace qox::OOXML
