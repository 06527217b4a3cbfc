// The text of documents is valid UTF-8.
#pragma once

#include <string>

namespace qox::Layout {

// Halves of pairs that have lost their other half become U+FFFD.
std::string ToDocumentText(std::u16string units);

}  // namespace qox::Layout
