// Passwords that look the same are the same: RFC 4013, which AES with 256 bits asks for, turns "m²" into "m2", and
// letters with accents of their own into one character.
#pragma once

#include <string>

#include "base/core/StringRef.h"

namespace qox::Uni {

// Both in UTF-8. Empty when the text can't be a password.
std::string PreparePassword(StringRef password);

}  // namespace qox::Uni
