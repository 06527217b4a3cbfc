/*
 * Checks the file functions against the real file system. Each test of the fixture works in a
 * folder of its own, which its destructor removes. Files are made and read back there with
 * standard streams, so that File isn't its own witness. Where /dev/shm exists, it serves as a
 * second file system, since a plain rename can't cross from one to another.
 */
#include "os/Files.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

namespace qox::os {
namespace {

namespace fs = std::filesystem;

class Files : public testing::Test {
protected:
  // mkdtemp writes the final name over the six X in place, so they must stay at the end of the
  // string.
  Files() : m_folder(TempFolder() + "/qox-files-XXXXXX") { EXPECT_TRUE(mkdtemp(m_folder.data())); }
  ~Files() override { fs::remove_all(m_folder); }

  std::string Make(const std::string& name, const std::string& text) {
    // An absolute name is taken as it is. Such a file lies outside the folder, and the destructor
    // doesn't remove it.
    const std::string path = name[0] == '/' ? name : m_folder + "/" + name;
    std::ofstream(path) << text;
    return path;
  }
  static std::string Text(const std::string& path) {
    std::ifstream in(path);
    return {std::istreambuf_iterator<char>(in), {}};
  }

  std::string m_folder;
};

TEST_F(Files, AFileStaysItselfWhenItsPathIsReplaced) {
  const std::string path = Make("a", "old text");
  File file(path, OpenMode::kRead);
  // The path now leads to another file, while the open one still reads its own 8 bytes: from
  // offset 4 there are 4 left, though 20 are asked for.
  ReplaceFile(Make("b", "new"), path);
  char text[20];
  EXPECT_EQ(std::string(text, file.ReadAt(4, text, sizeof text)), "text");
  FileId id;
  EXPECT_TRUE(GetFileId(path, id));
  EXPECT_FALSE(id == file.Id());
  EXPECT_EQ(Text(path), "new");
}

TEST_F(Files, NeighboursHaveNamesThatTheSystemTakes) {
  std::string letters;
  while (letters.size() < 254) letters += "\u00E4";
  EXPECT_EQ(MakeNeighbour("a/b", ".x"), "a/b.x");
  // The letter takes two bytes in UTF-8, so 127 of them make 254. With ".x" that would be 256, one
  // more than the 255 bytes Linux allows a name. A whole letter has to go, not half of one.
  EXPECT_EQ(MakeNeighbour("a/" + letters, ".x"), "a/" + letters.substr(2) + ".x");
  EXPECT_EQ(Text(Make(MakeNeighbour(m_folder + "/" + letters, ".draft"), "x")), "x");
}

TEST_F(Files, WritesAnywhere) {
  File file(m_folder + "/big", OpenMode::kWrite);
  file.WriteAt(uint64_t{5} << 30, "end", 3);
  EXPECT_EQ(file.Size(), (uint64_t{5} << 30) + 3);
  file.Truncate(2);
  File appended(m_folder + "/big", OpenMode::kAppend);
  // The offset must count in append mode, too. Linux's pwrite ignores it after O_APPEND, which
  // would give three bytes here instead of two.
  appended.WriteAt(1, "x", 1);
  EXPECT_EQ(Text(m_folder + "/big"), std::string("\0x", 2));
}

TEST_F(Files, OpenErrors) {
  Make("a", "x");
  // The last path has a zero byte inside. Cut off there, it would name the existing "a" and open
  // that for writing.
  const struct {
    std::string path;
    OpenMode mode;
    int error;
  } cases[] = {{m_folder + "/none", OpenMode::kRead, ENOENT},
               {m_folder + "/none", OpenMode::kUpdate, ENOENT},
               {m_folder, OpenMode::kRead, EISDIR},
               {m_folder + "/a", OpenMode::kNew, EEXIST},
               {m_folder + "/a" + std::string("\0.pdf", 5), OpenMode::kWrite, EINVAL}};
  for (const auto& c : cases) {
    std::error_code error;
    EXPECT_FALSE(File(c.path, c.mode, error).IsOpen());
    EXPECT_EQ(error.value(), c.error) << c.path;
    EXPECT_THROW(File(c.path, c.mode), std::system_error);
  }
}

TEST_F(Files, ReplacingKeepsLinkAndRights) {
  const std::string target = Make("target", "old");
  fs::create_symlink("target", m_folder + "/link");
  chmod(target.c_str(), 0640);
  const std::string other = fs::is_directory("/dev/shm") ? "/dev/shm/qox-files" + std::to_string(getpid()) : "other";
  for (const std::string& from : {std::string("from"), other}) {  // the second lies in another file system
    const std::string finished = Make(from, from);
    ReplaceFile(finished, m_folder + "/link");
    EXPECT_EQ(Text(target), from);
    EXPECT_TRUE(fs::is_symlink(m_folder + "/link"));
    // These are the rights of the replaced file, not those that the new one was made with.
    EXPECT_EQ(static_cast<int>(fs::status(target).permissions()), 0640);
    EXPECT_FALSE(fs::exists(finished));
  }
  EXPECT_THROW(ReplaceFile(Make("from", "x"), m_folder), std::system_error);
  EXPECT_EQ(Text(m_folder + "/from"), "x");
}

TEST_F(Files, MovesToAnotherFileSystem) {
  if (!fs::is_directory("/dev/shm")) GTEST_SKIP() << "no second file system";
  const std::string from = Make("/dev/shm/qox-move" + std::to_string(getpid()), "moved");
  chmod(from.c_str(), 0604);
  const std::string to = Make("to", "old");
  Move(from, to);
  EXPECT_EQ(Text(to), "moved");
  EXPECT_EQ(static_cast<int>(fs::status(to).permissions()), 0604);
  EXPECT_FALSE(fs::exists(from));
}

TEST_F(Files, OneLockAtATime) {
  File first(m_folder + "/a", OpenMode::kNew);
  File second(m_folder + "/a", OpenMode::kUpdate);
  EXPECT_TRUE(first.TryLock());
  // Both files are open in the same process, where classic fcntl record locks wouldn't exclude
  // each other.
  EXPECT_FALSE(second.TryLock());
  first.Close();
  EXPECT_TRUE(second.TryLock());
}

TEST_F(Files, MappingsGrowAndReachTheFile) {
  const size_t page = Mapping::Granularity();
  File file(m_folder + "/a", OpenMode::kWrite);
  file.Reserve(3 * page);
  Mapping mapping(file, page, page, true);
  mapping.Resize(2 * page);
  // The mapping begins one page into the file, so its byte 2 * page - 1 is the file's byte 3 *
  // page - 1.
  mapping.data()[2 * page - 1] = 'x';
  char last = 0;
  file.ReadAt(3 * page - 1, &last, 1);
  EXPECT_EQ(last, 'x');
  Mapping memory(page);
  memory.data()[0] = 'y';
  memory.Resize(100 * page);
  EXPECT_EQ(memory.data()[0], 'y');
  EXPECT_EQ(memory.data()[100 * page - 1], 0);
}

TEST(Folders, ModuleFolderHoldsTheLibrary) { EXPECT_TRUE(fs::exists(ModuleFolder() + "/liblumosa_all.so")); }

}  // namespace
}  // namespace qox::os
