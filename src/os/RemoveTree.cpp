// Deletion of folders with all that is in them. Every step is relative to the open folder above and refuses links, so
// that nobody can lead it elsewhere by exchanging a folder for a link meanwhile.
#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <string_view>

#include "os/Files.h"

namespace qox::os {
namespace {

bool RemoveEntry(int folder, const char* name) noexcept;

// Takes over the descriptor.
bool RemoveEntries(int descriptor) noexcept {
  DIR* folder = descriptor < 0 ? nullptr : fdopendir(descriptor);
  if (!folder) {
    if (descriptor >= 0) close(descriptor);
    return false;
  }
  bool all = true;
  errno = 0;
  while (const dirent* entry = readdir(folder)) {
    const std::string_view name = entry->d_name;
    if (name != "." && name != "..") all &= RemoveEntry(dirfd(folder), entry->d_name);
    errno = 0;
  }
  all &= errno == 0;
  closedir(folder);
  return all;
}

bool RemoveEntry(int folder, const char* name) noexcept {
  struct stat info;
  if (fstatat(folder, name, &info, AT_SYMLINK_NOFOLLOW) != 0) return false;
  if (!S_ISDIR(info.st_mode)) return unlinkat(folder, name, 0) == 0;
  RemoveEntries(openat(folder, name, O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
  return unlinkat(folder, name, AT_REMOVEDIR) == 0;  // refuses when something is left
}

}  // namespace

bool RemoveTree(const std::string& path) noexcept {
  const std::string plain = path.substr(0, path.find_last_not_of('/') + 1);  // "link/" would be what it leads to
  return RemoveEntry(AT_FDCWD, plain.c_str());
}

bool RemoveContents(const std::string& folder) noexcept {
  return RemoveEntries(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
}

}  // namespace qox::os
