// Where caches that outlive the process lie.
#pragma once

#include <string>

namespace qox::Common {

// The folder of that name in the library's persistent cache path or, when none is set, in its temporary folder. It is
// made when missing.
std::string MakeCacheFolder(const char* name);

}  // namespace qox::Common
