// Which properties of metadata archives may have, and what their values look like.
#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "tools/conformance/xmp/XmpPacket.h"

namespace qox::PDF::PDFA {

// The type of a property that needs no description; null when it does need one.
const char* FindKnownType(StringRef uri, StringRef name, bool is_part_1);
bool IsKnownValueType(StringRef type);  // as descriptions of other properties call them

// Types are called as in the table of known properties: "text", "seq date", "lang alt", "dimensions".
// A date that is none raises an error.
bool HasType(const XmpValue& value, StringRef type, bool is_part_1);

bool IsMIMEType(StringRef text);  // such as image/png

// 2021-03-04T05:06:07+01:00, or its beginning
struct XmpDate {
  int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0;
  int offset = 0;  // in minutes, to universal time
  bool has_zone = false;
};
std::optional<XmpDate> ParseDate(StringRef text);

}  // namespace qox::PDF::PDFA
