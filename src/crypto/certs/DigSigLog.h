// The log of what signing and verifying do, for those who want to know why a signature is not trusted. Off until the
// caller names a file.
//
//   T[1] = Thread 1a2c     before the first entry of each thread
//   T[1]: text             an entry, and an empty line
#pragma once

#include "base/text/UString.h"

namespace qox::Crypto {

// False when there is a log already: the first file stays in use until the process ends. Raises an error when the file
// can't be written. Folders that are missing are made.
bool SetDigSigLogFilename(const UString& path);

[[gnu::format(printf, 1, 2)]] void DigSigLog(const char* format, ...);

}  // namespace qox::Crypto
