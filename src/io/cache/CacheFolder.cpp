#include "io/cache/CacheFolder.h"

#include "base/sys/PathOps.h"
#include "base/sys/Settings.h"

namespace qox::Common {

std::string MakeCacheFolder(const char* name) {
  std::string folder = Lumosa::GetPersistentCachePath();
  const bool is_temporary = folder.empty();
  if (is_temporary) folder = Lumosa::GetTempFilesFolder();
  if (folder.back() != '/') folder += '/';
  // A temporary folder that isn't there has a new name each time: whatever was put there would never be found again.
  const bool is_lost = is_temporary && !PathOps::IsDirectory(folder);
  folder += name;
  if (!is_lost) PathOps::CreateDirectories(folder);
  return folder;
}

}  // namespace qox::Common
