/*
 * Throws one exception and checks that the path, extension, return type and parameters are
 * stripped and the message is formatted.
 */
#include "base/core/Exception.h"

#include <gtest/gtest.h>

namespace qox::Common {

TEST(Exception, TellsWhereAndWhy) {
  try {
    Throw("a < b", 7, "src/io/Some.cpp", "int qox::Thing::Run(int) [with T = int]", "no %s", "luck");
  } catch (const Exception& e) {
    EXPECT_EQ(e.GetMessage(), "no luck");
    EXPECT_EQ(e.GetFileName(), "Some");
    EXPECT_EQ(e.GetFunction(), "qox::Thing::Run");
    // The expected text spells out the version, platform and architecture, so it must change
    // together with kVersionString.
    EXPECT_STREQ(e.what(),
                 "Exception: \n\t Message: no luck\n\t Conditional expression: a < b\n\t Version      : "
                 "11.13.0-65ve37570r\n\t Platform     : Linux\n\t Architecture : AMD64\n\t Filename     : Some\n\t "
                 "Function     : qox::Thing::Run\n\t Linenumber   : 7\n");
  }
}

}  // namespace qox::Common
