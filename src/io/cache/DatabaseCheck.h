// LMDB trusts the pages of its file: damaged ones would end the process. These look at a file before it does.
#pragma once

#include <string>

namespace qox::Common {

// Whether the database can be opened. Also true when there is none yet.
bool HasSoundHeader(const std::string& path);
// Whether all pages of an open database fit together. No process may write to it meanwhile.
bool HasSoundPages(const std::string& path);

}  // namespace qox::Common
