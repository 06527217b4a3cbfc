/*
 * Checks that RunApart shares written memory with the caller and answers false after an abort or
 * an uncaught exception.
 */
#include "os/Apart.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <stdexcept>

namespace qox::os {
namespace {

TEST(Apart, ACrashIsAFalseAnswer) {
  const SharedMemory result(1);
  EXPECT_TRUE(RunApart([&] { *result.data() = 7; }));
  EXPECT_EQ(*result.data(), 7);
  EXPECT_FALSE(RunApart([] { std::abort(); }));
  EXPECT_FALSE(RunApart([] { throw std::runtime_error(""); }));
}

}  // namespace
}  // namespace qox::os
