// What callers may ask for when an office file becomes PDF. All of it is checked before the file is touched.
#pragma once

#include <optional>
#include <string>

#include "base/values/Options.h"

namespace qox::OOXML {

struct OfficeOptions {
  OfficeOptions() = default;
  explicit OfficeOptions(OptionsBase& options);  // a value of the wrong type raises an error

  std::string password;
  bool shows_hidden_text = false;
  // In inches. What is absent gives way to US Letter with margins of an inch.
  std::optional<double> page_width, page_height, margin_left, margin_top, margin_right, margin_bottom;
};

}  // namespace qox::OOXML
