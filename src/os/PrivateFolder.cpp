#include "os/PrivateFolder.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace qox::os {

bool MakePrivateFolder(const std::string& path) noexcept {
  mkdir(path.c_str(), S_IRWXU);
  struct stat status;
  if (lstat(path.c_str(), &status) != 0 || !S_ISDIR(status.st_mode) || status.st_uid != geteuid()) return false;
  if ((status.st_mode & 07777) == S_IRWXU) return true;
  // The descriptor holds on to the folder that is checked, whatever is put at the path meanwhile.
  const int folder = open(path.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
  if (folder < 0) return false;
  const bool is_ours = fstat(folder, &status) == 0 && status.st_uid == geteuid() && fchmod(folder, S_IRWXU) == 0;
  close(folder);
  return is_ours;
}

}  // namespace qox::os
