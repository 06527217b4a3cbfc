// Questions and orders to the file system. Paths are UTF-8 or UTF-16; any failure is a false answer.
#pragma once

#include "base/sys/Path.h"

namespace qox::PathOps {

bool Exists(StringRef path);
bool Exists(UStringRef path);
bool IsDirectory(StringRef path);
bool IsDirectory(UStringRef path);
bool CreateDirectories(StringRef path);  // true also when it exists

// These delete links, never what they lead to, and go on after an entry that can't be deleted.
bool Remove(StringRef path);  // a file, or a folder with everything in it
bool RemoveDirectoryContents(StringRef path);
bool RemoveMatching(StringRef directory, StringRef name_fragment);  // entries whose name contains the fragment

// Replaces an existing target. A file may move to another file system.
bool Rename(StringRef from, StringRef to);

// Not normalised. This one raises std::system_error when there is no current directory.
PathBuffer GetAbsolutePath(UStringRef path);

}  // namespace qox::PathOps
