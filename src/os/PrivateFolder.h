// Folders that no other user can read or plant files in, although they lie in a shared place such as /tmp.
#pragma once

#include <string>

namespace qox::os {

// Makes the folder, or closes an existing one to others. False when that can't be had: it belongs to somebody else, is
// a link, is no folder, or its parent is missing.
bool MakePrivateFolder(const std::string& path) noexcept;

}  // namespace qox::os
