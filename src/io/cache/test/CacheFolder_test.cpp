/*
 * Checks that MakeCacheFolder falls back to the folder for temporary files when no cache path is
 * set, and creates nothing when the names it would use are taken.
 */
#include "io/cache/CacheFolder.h"

#include <gtest/gtest.h>

#include "base/sys/Settings.h"
#include "io/streams/test/TempFolder.h"

namespace qox::Common {

TEST(CacheFolder, WithoutAFolderForTemporaryFilesNothingIsLeftBehind) {
  const Filters::TempFolder folder;
  const std::string before = Lumosa::GetTempPath(), cache = Lumosa::GetPersistentCachePath();
  Lumosa::SetPersistentCachePath("");
  Lumosa::SetTempPath(folder.Path("").ConvertToUtf8());
  EXPECT_TRUE(std::filesystem::is_directory(MakeCacheFolder("fonts")));
  // Replaces the folder just made by a link, and adds 18 more, kavello2 to kavello19. The count of
  // 19 below shows that nothing was added beside them.
  folder.Run("rm -r kavello; ln -s / kavello; for i in $(seq 2 19); do ln -s / kavello$i; done");  // of strangers
  EXPECT_FALSE(std::filesystem::exists(MakeCacheFolder("fonts")));
  EXPECT_EQ(folder.NumFiles(), 19u);
  Lumosa::SetTempPath(before);
  Lumosa::SetPersistentCachePath(cache);
}

}  // namespace qox::Common
