/*
 * Checks that a function looked up by name at run time can be called and its address is kept, and
 * that errors name the missing library or function.
 */
#include "os/LateFunction.h"

#include <gtest/gtest.h>

namespace {

using qox::os::LateFunction;

std::string ErrorOf(const char* name, const char* library) {
  LateFunction function{nullptr, name, library};
  try {
    LoadLateFunction(function);
  } catch (const std::runtime_error& error) {
    return error.what();
  }
  // Success gives an empty text, in which the searches below find nothing and so fail.
  return "";
}

TEST(LateFunction, IsFoundOrNamedAsMissing) {
  LateFunction found{nullptr, "cos", "libm.so.6"};
  EXPECT_EQ(reinterpret_cast<double (*)(double)>(LoadLateFunction(found))(0), 1);
  EXPECT_NE(found.address, nullptr);
  EXPECT_NE(ErrorOf("cos", "libnowhere.so.1").find("libnowhere.so.1"), std::string::npos);
  EXPECT_NE(ErrorOf("nothing", "libm.so.6").find("nothing"), std::string::npos);
}

}  // namespace
