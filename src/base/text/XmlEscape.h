// Text into XML and HTML, and back out of it. The escapers differ in what the formats written with them expect; the
// apostrophe is never escaped.
#pragma once

#include <cstdint>
#include <string>

#include "base/core/StringRef.h"
#include "base/core/UStringRef.h"

namespace qox {

// UTF-8 stays UTF-8
std::string XMLEscape(StringRef text);           // element text and names
std::string XMLEscapeAttribute(StringRef text);  // attribute values: line breaks and tabs become references

// ASCII only, the rest as numeric references. The buffer always ends in a zero byte.
void XMLEscapeChar(uint32_t code_point, char* buffer, int32_t size);
std::string XMLEscapeUnitsToAscii(UStringRef text);       // a surrogate pair gives two references
std::string XMLEscapeCodePointsToAscii(UStringRef text);  // a surrogate pair gives one

// UTF-8 with a tab for every character that XML does not allow; markup is not escaped yet.
std::string ToXMLSafeUtf8(UStringRef text);
inline std::string ToXMLText(UStringRef text) { return XMLEscape(ToXMLSafeUtf8(text)); }

// Decodes the five entities of XML and numeric references, and leaves what is neither. Raises Uni::UnicodeException for
// a reference to something that is no character.
std::string XMLUnescape(StringRef text);

}  // namespace qox
