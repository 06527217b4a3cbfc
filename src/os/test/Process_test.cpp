#include "os/Process.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace qox::os {

TEST(Process, TellsWhoIsAlive) {
  EXPECT_TRUE(IsProcessAlive(ProcessId()));
  EXPECT_TRUE(IsProcessAlive(1));  // somebody else's
  const pid_t child = fork();
  if (child == 0) _exit(0);
  waitpid(child, nullptr, 0);
  for (const uint32_t id : {static_cast<uint32_t>(child), 0u, 0xFFFFFFFFu}) EXPECT_FALSE(IsProcessAlive(id));
}

TEST(Process, OnlyRaisesTheOpenFileLimit) {
  rlimit before, after;
  getrlimit(RLIMIT_NOFILE, &before);
  EXPECT_TRUE(RaiseOpenFileLimit(10));
  getrlimit(RLIMIT_NOFILE, &after);
  EXPECT_EQ(before.rlim_cur, after.rlim_cur);
  EXPECT_EQ(RaiseOpenFileLimit(before.rlim_cur + 1), before.rlim_max > before.rlim_cur);
  setrlimit(RLIMIT_NOFILE, &before);
}

}  // namespace qox::os
