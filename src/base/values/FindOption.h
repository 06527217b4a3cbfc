// Single settings out of options, each of which may be missing. A value of another kind is an error.
//
//   const std::string pages = FindOption<std::string>(options, "Pages").value_or("all");
//   ReadOption(options, "DPI", resolution);  // stays as it is when nothing is given
#pragma once

#include <concepts>
#include <optional>
#include <string>

#include "base/values/Options.h"

namespace qox {

template <class Value>
std::optional<Value> FindOption(OptionsBase& options, StringRef name) {
  const OptionValue given = options.Get(name);
  if (given.IsNone()) return {};
  if constexpr (std::same_as<Value, bool>) {
    return given.GetBool();
  } else if constexpr (std::same_as<Value, double>) {
    return given.GetDouble();
  } else if constexpr (std::same_as<Value, uint32_t>) {
    return given.GetUInt();
  } else {
    static_assert(std::same_as<Value, std::string>);
    return given.GetString().ToStdString();
  }
}

template <class Value>
void ReadOption(OptionsBase& options, StringRef name, Value& into) {
  if (std::optional<Value> given = FindOption<Value>(options, name)) into = std::move(*given);
}

}  // namespace qox
