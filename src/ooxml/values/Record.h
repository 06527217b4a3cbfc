// Records of properties, each stated or not, which lie over each other: defaults, styles, what an element says itself.
#pragma once

#include <cstddef>
#include <optional>
#include <tuple>
#include <type_traits>

#include "io/schema/Value.h"

namespace qox::OOXML {

// What is stated on top wins. A record lists its members, all of them optional, in kFields.
template <class Record>
void Overlay(Record& base, const Record& top) {
  std::apply([&](auto... field) { ((top.*field ? void(base.*field = top.*field) : void()), ...); }, Record::kFields);
}

template <class Record>
bool StatesAnything(const Record& record) {
  return std::apply([&](auto... field) { return (... || (record.*field).has_value()); }, Record::kFields);
}

template <class Value>
struct TokenRow {
  XML::Token token;
  Value value;
};

// The value for a literal of a schema. What the table lacks never ends a conversion.
template <class Value, size_t N>
constexpr Value Map(const TokenRow<Value> (&table)[N], std::optional<XML::Token> token,
                    std::type_identity_t<Value> otherwise) {
  if (token)
    for (const TokenRow<Value>& row : table)
      if (row.token == *token) return row.value;
  return otherwise;
}

}  // namespace qox::OOXML
