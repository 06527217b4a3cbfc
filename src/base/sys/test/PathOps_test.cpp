/*
 * Checks searching, removing, creating and renaming on a real folder tree. Each test gets a fresh
 * temporary root: `in` holds plain files, awkward names and symbolic links, and `out` is reached
 * by a link from `in`. The tests change `in` and then look at `out/kept` to see that nothing was
 * removed through a link.
 */
#include "base/sys/PathOps.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <set>

#include "base/sys/FileFinder.h"
#include "os/Files.h"

namespace qox {
namespace {

namespace fs = std::filesystem;

class PathOpsTest : public testing::Test {
protected:
  PathOpsTest() : m_root(os::TempFolder() + "/qox-paths-XXXXXX") {
    // mkdtemp writes the final name into m_root itself, so the paths below must be built after it.
    EXPECT_TRUE(mkdtemp(m_root.data()));
    for (const char* file : {"a.tmp", "b.txt", "sub/c.txt", "sub/deep/d.txt", "tmpdir/e", "back\\slash", "\xff.txt"}) {
      fs::create_directories(fs::path(m_root + "/in/" + file).parent_path());
      std::ofstream(m_root + "/in/" + file) << file;
    }
    fs::create_directories(m_root + "/out");
    std::ofstream(m_root + "/out/kept") << "kept";
    // Targets count from the folder of the link: ../../out is the `out` beside `in`, and .. is
    // `in` itself, which makes a loop.
    fs::create_symlink("../../out", m_root + "/in/sub/link");
    fs::create_symlink("..", m_root + "/in/sub/loop");
    fs::create_symlink("nowhere", m_root + "/in/dangling");
  }
  ~PathOpsTest() override { fs::remove_all(m_root); }

  // A multiset, so that a path found twice shows up as a difference.
  std::multiset<std::string> Find(const char* pattern, bool recursive, bool folders) {
    std::multiset<std::string> found;
    FileFinder finder(m_root + "/in", pattern, recursive, folders);
    for (bool more = !finder.Path().empty(); more; more = finder.Next()) {
      EXPECT_TRUE(PathOps::Exists(finder.Path().GetStringRef()));
      // Cuts off the root and the four characters of "/in/".
      found.insert(finder.Path().GetStringRef().ToStdString().substr(m_root.size() + 4));
    }
    EXPECT_FALSE(finder.Next());
    return found;
  }

  std::string m_root;
};

TEST_F(PathOpsTest, FinderFollowsLinksOnceAndKeepsOddNames) {
  using Names = std::multiset<std::string>;
  EXPECT_EQ(Find("*", false, false), (Names{"a.tmp", "b.txt", "back\\slash", "\xff.txt"}));
  // sub/link is entered, but sub/loop is only listed, as it leads back to a folder already
  // visited. The dangling link does not appear.
  EXPECT_EQ(Find("*", true, true),
            (Names{"a.tmp", "b.txt", "back\\slash", "\xff.txt", "sub", "sub/c.txt", "sub/deep", "sub/deep/d.txt",
                   "sub/link", "sub/link/kept", "sub/loop", "tmpdir", "tmpdir/e"}));
  // The pattern applies to the whole path, and its star also spans folders.
  EXPECT_EQ(Find("*\\sub\\*.txt", true, false), (Names{"sub/c.txt", "sub/deep/d.txt"}));
  EXPECT_TRUE(FileFinder(m_root + "/none", "*", true, true).Path().empty());
  EXPECT_THROW(FileFinder(m_root + "/in/b.txt", "*", true, true), std::system_error);
}

TEST_F(PathOpsTest, FinderSkipsWhatItMayNotRead) {
  if (geteuid() == 0) GTEST_SKIP() << "the superuser may read everything";
  fs::permissions(m_root + "/in/sub/deep", fs::perms::none);
  EXPECT_EQ(Find("*.txt", true, false), (std::multiset<std::string>{"b.txt", "\xff.txt", "sub/c.txt"}));
  // Removal fails as a whole because of the closed folder, yet b.txt is gone.
  EXPECT_FALSE(PathOps::Remove(m_root + "/in"));
  EXPECT_FALSE(PathOps::Exists(m_root + "/in/b.txt"));
  // Without these rights the destructor could not empty the folder.
  fs::permissions(m_root + "/in/sub/deep", fs::perms::owner_all);
}

TEST_F(PathOpsTest, RemovingLeavesWhatLinksLeadTo) {
  EXPECT_TRUE(PathOps::RemoveMatching(m_root + "/in", "tmp"));
  EXPECT_EQ(Find("*", false, true).count("a.tmp") + Find("*", false, true).count("tmpdir"), 0);
  EXPECT_TRUE(PathOps::Exists(m_root + "/in/b.txt"));
  EXPECT_TRUE(PathOps::RemoveMatching(m_root + "/in", ""));
  EXPECT_TRUE(fs::is_empty(m_root + "/in"));
  fs::create_directory_symlink("out", m_root + "/link");
  // Even with a slash at the end the link itself goes, not the folder it leads to.
  EXPECT_TRUE(PathOps::Remove(m_root + "/link/"));
  EXPECT_FALSE(PathOps::Remove(m_root + "/link"));
  EXPECT_TRUE(PathOps::Exists(m_root + "/out/kept"));
}

TEST_F(PathOpsTest, QuestionsAndRenames) {
  EXPECT_FALSE(PathOps::Exists(""));
  EXPECT_FALSE(PathOps::CreateDirectories(""));
  EXPECT_TRUE(PathOps::CreateDirectories(m_root + "/in/x/y/"));
  EXPECT_TRUE(PathOps::CreateDirectories(m_root + "/in/x/y"));
  EXPECT_FALSE(PathOps::CreateDirectories(m_root + "/in/b.txt"));
  EXPECT_TRUE(PathOps::IsDirectory(m_root + "/in/sub/link"));
  EXPECT_FALSE(PathOps::IsDirectory(m_root + "/in/b.txt"));
  EXPECT_TRUE(PathOps::Rename(m_root + "/in/a.tmp", m_root + "/in/b.txt"));
  // The first rename replaced b.txt and left no a.tmp to move.
  EXPECT_FALSE(PathOps::Rename(m_root + "/in/a.tmp", m_root + "/in/b.txt"));
}

}  // namespace
}  // namespace qox
