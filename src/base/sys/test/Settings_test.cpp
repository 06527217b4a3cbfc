/*
 * Checks the settings that the whole process shares: search paths for resources, the folder for
 * temporary files and font substitutes. As the search paths outlast a test, the fixture resets
 * them first; it also gives each test a folder of its own and deletes it afterwards.
 */
#include "base/sys/Settings.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <filesystem>
#include <fstream>

namespace qox::Lumosa {

using Paths = std::vector<std::string>;

class SettingsPaths : public testing::Test {
protected:
  SettingsPaths() {
    ReleasePaths();
    CreatePaths();
    char name[] = "/tmp/lumosa-test-XXXXXX";
    m_folder = mkdtemp(name);
  }
  ~SettingsPaths() override { std::filesystem::remove_all(m_folder); }

  std::string m_folder;
};

TEST_F(SettingsPaths, SearchPathsCountTheirUses) {
  const std::string dotted = m_folder + "/app-1.2", file = dotted + "/fonts.dat";
  std::filesystem::create_directory(dotted);
  std::ofstream(file) << "x";

  StoreResourcesPath(dotted);  // a folder, in spite of its dot
  EXPECT_EQ(GetResourceSearchPaths(), (Paths{"./", dotted}));
  StoreResourcesPath(dotted);
  AddResourceSearchPath(dotted);
  AddResourceSearchPath("");
  StoreResourcesPath(file);
  // A file adds two entries, itself and its folder. The folder ends in a slash and so differs from
  // `dotted`.
  EXPECT_EQ(GetResourceSearchPaths(), (Paths{"./", dotted, file, dotted + "/"}));
  std::filesystem::remove(file);
  StoreResourcesPath("");
  // Both entries of the file must go although it no longer exists, while `dotted` still has a use
  // left.
  EXPECT_EQ(GetResourceSearchPaths(), (Paths{"./", dotted}));
}

TEST_F(SettingsPaths, TemporaryFilesLieInAFolderOfTheirOwn) {
  SetTempPath(m_folder + "/missing");
  EXPECT_NE(GetTempPath(), m_folder + "/missing");
  SetTempPath(m_folder);
  EXPECT_EQ(GetTempFilesFolder(), m_folder + "/kavello/");
  struct stat status;
  ASSERT_EQ(stat((m_folder + "/kavello").c_str(), &status), 0);
  EXPECT_EQ(status.st_mode & 0777, 0700u);

  std::filesystem::remove(m_folder + "/kavello");
  std::filesystem::create_directory_symlink("/", m_folder + "/kavello");  // somebody's trap
  // A link under the wanted name is not accepted; the next name is tried, and the second call
  // finds the same folder again.
  EXPECT_EQ(GetTempFilesFolder(), m_folder + "/kavello2/");
  EXPECT_EQ(GetTempFilesFolder(), m_folder + "/kavello2/");

  std::filesystem::remove(m_folder + "/kavello2");
  for (int i = 2; i < 20; ++i)
    std::filesystem::create_directory_symlink("/", m_folder + "/kavello" + std::to_string(i));
  // Now kavello and kavello2 to kavello19 are all links. The answer must then be a path that does
  // not exist rather than one that leads through a link.
  EXPECT_FALSE(std::filesystem::exists(GetTempFilesFolder()));
}

TEST_F(SettingsPaths, FontSubstitutesMustOpen) {
  EXPECT_FALSE(SetFontSubst(1, m_folder + "/none.ttf"));
  EXPECT_EQ(GetFontSubst(1), "");
  std::ofstream(m_folder + "/a.ttf") << "x";
  EXPECT_TRUE(SetFontSubst(5, m_folder + "/a.ttf"));
  EXPECT_EQ(GetFontSubst(5), m_folder + "/a.ttf");
  // The same file was accepted for 5, so it is the index that is refused.
  EXPECT_ANY_THROW(SetFontSubst(6, m_folder + "/a.ttf"));
}

}  // namespace qox::Lumosa
