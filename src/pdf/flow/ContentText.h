// Pieces of content streams, for those that write much of them.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace qox::PDF {

// With three digits behind the point, and without zeros at their end.
void AppendNumber(std::string& text, double value);
void AppendByte(std::string& text, uint32_t byte);  // of a string in round brackets
void AppendHex(std::string& text, std::u16string_view units);

}  // namespace qox::PDF
