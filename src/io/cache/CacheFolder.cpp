#include "io/cache/CacheFolder.h"

#include "base/sys/PathOps.h"
#include "base/sys/Settings.h"

namespace qox::Common {

std::string MakeCacheFolder(const char* name) {
  std::string folder = Lumosa::GetPersistentCachePath();
  if (folder.empty()) folder = Lumosa::GetTempFilesFolder();
  if (folder.back() != '/') folder += '/';
  folder += name;
  PathOps::CreateDirectories(folder);
  return folder;
}

}  // namespace qox::Common
