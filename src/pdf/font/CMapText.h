// What the CMap programs that this library writes are made of.
#pragma once

#include <string>
#include <vector>

namespace qox::PDF::Fnt {

std::string Hex(uint32_t value, int digits, bool small_letters = false);

// Lines in blocks of a hundred, more of which not every reader takes: "100 begincidrange", the lines, "endcidrange".
void AppendTable(std::string& program, const std::vector<std::string>& lines, const std::string& kind);

}  // namespace qox::PDF::Fnt
