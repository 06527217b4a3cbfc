/*
 * Checks that the guard raises the soft limit on open files but doesn't lower it, and restores it
 * only if nobody else has changed it meanwhile.
 */
#include "os/OpenFileLimit.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

namespace qox::os {

TEST(OpenFileLimit, IsOnlyRaisedAndComesBack) {
  const auto current = [] {
    rlimit limit;
    getrlimit(RLIMIT_NOFILE, &limit);
    return limit.rlim_cur;
  };
  rlimit before, low;
  getrlimit(RLIMIT_NOFILE, &before);
  // The hard limit stays, because an ordinary process couldn't raise it again.
  low = {100, before.rlim_max};
  setrlimit(RLIMIT_NOFILE, &low);
  {
    const OpenFileLimit less(50);
    EXPECT_EQ(current(), 100u);
    const OpenFileLimit more(120);
    EXPECT_EQ(current(), 120u);
  }
  EXPECT_EQ(current(), 100u);
  {
    const OpenFileLimit more(120);
    low.rlim_cur = 90;  // by the host, meanwhile
    setrlimit(RLIMIT_NOFILE, &low);
  }
  EXPECT_EQ(current(), 90u);
  setrlimit(RLIMIT_NOFILE, &before);
}

}  // namespace qox::os
