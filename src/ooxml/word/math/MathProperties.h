// What the properties of a formula's parts say. Null: there are none.
#pragma once

#include "io/schema/office/m.h"

namespace qox::OOXML {

inline bool IsMathOn(const XML::Node* properties, XML::Name name) {
  const XML::Node* flag = Descend(properties, name);
  return flag && flag->Get(XML::m::OnOff::val).value_or(true);
}

inline std::optional<XML::Token> GetMathToken(const XML::Node* properties, XML::Name name) {
  const XML::Node* value = Descend(properties, name);
  return value ? value->Get(XML::m::Style::val) : std::nullopt;
}

}  // namespace qox::OOXML
