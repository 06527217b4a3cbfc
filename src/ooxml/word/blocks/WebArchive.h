// Web pages with their pictures in one file, as mails are written [RFC 2557].
#pragma once

#include <optional>
#include <string>

#include "base/core/StringRef.h"

namespace qox::OOXML {

// The bytes of the page; nothing when the file has none.
std::optional<std::string> FindWebPage(StringRef archive);

}  // namespace qox::OOXML
