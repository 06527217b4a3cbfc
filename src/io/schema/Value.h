// The values of attributes. A tree keeps the texts of its file, so that each is written back as it was; they become
// numbers when somebody asks.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "base/core/StringRef.h"

namespace qox::XML {

enum class Name : uint16_t {};   // of an element or attribute: w::el::pPr
enum class Token : uint16_t {};  // any literal of any enumeration: tok::center
using Emu = int64_t;             // a length, whatever unit the file uses: 914,400 to the inch, 12,700 to the point

// How a number is written, or what it counts: parts of a percent, or the unit of a length that names none. What counts
// fiftieths may be a length as well, in twips.
enum class Form : uint8_t { plain, hex2, hex4, hex6, hex8, thousandths, fiftieths, twips, half_points };

template <class T>
struct Attribute {  // w::PageMar::top
  Name name;
  Form form;
};

// None when the text isn't such a value. Whole numbers of more than 32 bits wrap, as programs write negative ones so;
// "150%" is 150, or 150,000 thousandths of a percent.
template <class T>
std::optional<T> ParseValue(StringRef text, Form form);

template <class T>
std::string FormatValue(T value, Form form);

}  // namespace qox::XML
