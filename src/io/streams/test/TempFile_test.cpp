/*
 * Tests how temporary files are named, written, read, moved to a target and swept up, and how
 * mapped storage keeps its bytes across resizing. Each test gets a folder of its own: the fixture
 * points the temp path setting at it and puts the old path back afterwards. The sweeping tests
 * build file names by hand from a prefix, a process id and a number, then check with access which
 * of them are left.
 */
#include "io/streams/TempFile.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

#include "base/sys/Settings.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MappedStorage.h"
#include "io/streams/test/TempFolder.h"

namespace qox::SDF {

class TempFiles : public testing::Test {
protected:
  // Both members are initialised before this body runs, so m_old already holds the previous path
  // when the setting is replaced.
  TempFiles() { Lumosa::SetTempPath(m_folder.Path("").ConvertToUtf8()); }
  ~TempFiles() override { Lumosa::SetTempPath(m_old); }

  static void Write(Filters::Filter& file, StringRef text) {
    Filters::FilterWriter out(file);
    out.WriteString(text);
    out.Flush();
  }
  // Nothing is put between folder and name, so the folder text has to end with its own separator.
  std::string Name(const char* name) const { return Lumosa::GetTempFilesFolder() + name; }

  std::string m_old = Lumosa::GetTempPath();
  Filters::TempFolder m_folder;
};

TEST_F(TempFiles, AreNamedWrittenReadAndGone) {
  std::string path;
  {
    TempFile file, odd;
    path = file.MakeUniquePath("pdf").ConvertToUtf8();
    EXPECT_TRUE(path.starts_with(Name(TempFile::GetProcessPrefix().c_str())));
    EXPECT_TRUE(path.ends_with(".pdf"));
    // The first call fixes the name; a later call with another extension still returns the .pdf
    // path.
    EXPECT_EQ(file.MakeUniquePath("txt").ConvertToUtf8(), path);
    EXPECT_EQ(odd.MakeUniquePath("a:b").ConvertToUtf8().find(":"), std::string::npos);

    Write(*file.OpenTempFile(), "some text");
    auto reader = file.CreateReader();
    // The second write starts at offset 0 and does not truncate: the 4 bytes of SOME over the 9 of
    // "some text" leave "SOME text". The reader was created before this write and must still see
    // it.
    Write(*file.OpenTempFile(), "SOME");
    unsigned char text[20];
    EXPECT_EQ(Filters::FilterReader(*reader).Read(text, sizeof text), 9u);
    EXPECT_EQ(StringRef(text, 9), "SOME text");
  }
  EXPECT_NE(access(path.c_str(), F_OK), 0);
}

TEST_F(TempFiles, AFailedReplacementLosesNothing) {
  const UString target = m_folder.File("target", "old");
  std::string path;
  {
    TempFile file;
    Write(*file.OpenTempFile(), "new");
    path = file.MakeUniquePath().ConvertToUtf8();
    EXPECT_ANY_THROW(file.ReplaceTarget(m_folder.Path("missing/target")));
  }
  // After the failed move the new data exists only in the temporary file, so the destructor must
  // leave it on disk.
  EXPECT_EQ(access(path.c_str(), F_OK), 0);
  TempFile file;
  Write(*file.OpenTempFile(), "new");
  file.ReplaceTarget(target);
  EXPECT_EQ(m_folder.Contents("target"), "new");
}

TEST_F(TempFiles, OnlyThoseOfEndedProcessesAreSweptAway) {
  const std::string alive = std::to_string(getppid());
  const pid_t ended = fork();
  // _exit skips the exit handlers that the child inherited from the test process.
  if (!ended) _exit(0);
  // The child has to be reaped, because a zombie still occupies its process id.
  waitpid(ended, nullptr, 0);
  const std::string dead = std::to_string(ended);
  const std::string stale[] = {"Qox-" + dead + "-1700000000-x", "Kavello-" + dead + "-1-a.pdf"};
  // Kept for three different reasons: the parent process is still running, the number after the
  // process id is missing, or the prefix is a foreign one.
  const std::string kept[] = {"Qox-" + alive + "-1700000000-x", "Qox-" + dead + "-x", "Other-" + dead + "-1-x"};
  for (const std::string& name : stale) std::ofstream(Name(name.c_str())) << "x";
  for (const std::string& name : kept) std::ofstream(Name(name.c_str())) << "x";
  TempFile mine;
  const std::string own = mine.MakeUniquePath().ConvertToUtf8();
  std::ofstream(own) << "x";

  TempFile::RemoveStaleFiles();
  for (const std::string& name : stale) EXPECT_NE(access(Name(name.c_str()).c_str(), F_OK), 0) << name;
  for (const std::string& name : kept) EXPECT_EQ(access(Name(name.c_str()).c_str(), F_OK), 0) << name;
  EXPECT_EQ(access(own.c_str(), F_OK), 0);
}

// The folder of temporary files may be shared with containers, where process ids mean other processes.
TEST_F(TempFiles, ALockTellsMoreThanAProcessId) {
  // Linux gives no process an id as high as 999999999, while the parent's id is in use. Going by
  // ids alone would therefore give the opposite of the first two results below.
  const std::string tag = "Qox-999999999-1700000000-", reused = "Qox-" + std::to_string(getppid()) + "-1700000000-";
  os::File lock(Name((tag + "a.lock").c_str()), os::OpenMode::kNew);
  ASSERT_TRUE(lock.TryLock());
  for (const std::string& name : {tag + "x", reused + "a.lock", reused + "x"}) std::ofstream(Name(name.c_str())) << "x";
  TempFile::RemoveStaleFiles();
  EXPECT_EQ(access(Name((tag + "x").c_str()).c_str(), F_OK), 0);
  EXPECT_NE(access(Name((reused + "x").c_str()).c_str(), F_OK), 0);
  // Closing the file gives up the lock, so the next sweep may take what the lock protected.
  lock.Close();
  TempFile::RemoveStaleFiles();
  EXPECT_NE(access(Name((tag + "x").c_str()).c_str(), F_OK), 0);
}

TEST_F(TempFiles, StorageGrowsAndShrinksOnAFullDiskToo) {
  // Writing past RLIMIT_FSIZE raises SIGXFSZ, which ends the process by default. When it is
  // ignored, the write fails with an error instead.
  signal(SIGXFSZ, SIG_IGN);
  rlimit usual;
  getrlimit(RLIMIT_FSIZE, &usual);
  // The second round allows files of only 10 bytes, which imitates a full disk, and expects the
  // same results. The hard limit stays as it was, so the soft limit can be raised again at the
  // end.
  for (const rlim_t limit : {usual.rlim_cur, rlim_t(10)}) {
    const rlimit changed = {limit, usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &changed);
    MappedStorage storage(100);
    storage.Fill(1);
    storage.Resize(50);
    storage.Fill(2);
    storage.Resize(1 << 20);
    EXPECT_EQ(storage.GetData()[49], 2);
    // Byte 99 was cut off by the shrink to 50 before the fill with 2, yet growing again brings
    // back its old 1.
    EXPECT_EQ(storage.GetData()[99], 1);
    EXPECT_EQ(storage.GetData()[(1 << 20) - 1], 0);
    storage.Resize(0);
    EXPECT_EQ(storage.GetSize(), 0u);
  }
  // The limit holds for the whole process and would otherwise hit later tests.
  setrlimit(RLIMIT_FSIZE, &usual);
}

}  // namespace qox::SDF
