/*
 * Checks living processes, an ended child and ids that can't be a process.
 */
#include "os/Process.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

namespace qox::os {

TEST(Process, TellsWhoIsAlive) {
  EXPECT_TRUE(IsProcessAlive(ProcessId()));
  EXPECT_TRUE(IsProcessAlive(1));  // somebody else's
  const pid_t child = fork();
  if (child == 0) _exit(0);
  // Until it is waited for, an ended child keeps its id as a zombie.
  waitpid(child, nullptr, 0);
  for (const uint32_t id : {static_cast<uint32_t>(child), 0u, 0xFFFFFFFFu}) EXPECT_FALSE(IsProcessAlive(id));
}

}  // namespace qox::os
