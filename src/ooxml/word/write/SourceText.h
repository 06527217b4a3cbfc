// Text as Word keeps it in runs: a row of w:t with tabs, breaks and hyphens between them.
#pragma once

#include <optional>
#include <string>

#include "io/schema/Tree.h"

namespace qox::OOXML {

// What a child of a run adds to its text; nothing: it is no text.
std::optional<StringRef> GetCharacters(const XML::Node& piece);
// Of all from the first to the last, which are neighbours
std::string JoinCharacters(const XML::Node& first, const XML::Node& last);

// The other way round. Characters that XML can't carry are left out.
void AddCharacters(XML::Tree& tree, const XML::Node& run, StringRef text);

}  // namespace qox::OOXML
