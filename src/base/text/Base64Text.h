// Bytes as Base64 text in one piece. StringRef has stricter decoders.
#pragma once

#include <string>

#include "base/core/StringRef.h"

namespace qox::Common {

std::string Base64EncodeText(const void* bytes, size_t size);
// Ends without an error at the first character that is no Base64 digit.
std::string Base64DecodeText(StringRef text);

}  // namespace qox::Common
