// What the system says about its error codes, always in English.
#pragma once

#include <cstdint>
#include <string>

#include "base/text/UString.h"

namespace qox {

std::string GetLastErrorMessage();  // about the calling thread's errno
// About an error code of the system or of a COM object.
std::string GetHResultMessage(uint32_t code);

// Where the user's programs keep their data, with "/" at the end; empty when he has no such folder.
UString GetLocalAppDataFolder();

}  // namespace qox
