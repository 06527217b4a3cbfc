/*
 * Checks how add-on programs are found and run: a lookup gives a path or an empty string, and a
 * run that can't start or won't stop ends in an exception.
 */
#include "addons/run/AddOn.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "base/core/Exception.h"
#include "base/sys/Settings.h"

namespace qox::PDF {
namespace {

namespace fs = std::filesystem;

TEST(AddOn, IsFoundWhereTheApplicationSays) {
  EXPECT_TRUE(FindAddOn("starter").ends_with("/lumosa/starter"));
  const fs::path folder = fs::temp_directory_path() / ("lumosa-addon-" + std::to_string(getpid()));
  fs::create_directories(folder / "Kind");
  std::ofstream(folder / "Kind" / "one-program") << "x";
  Lumosa::AddResourceSearchPath(folder);
  // The file lies one folder down, so its bare name finds nothing until that folder is named too.
  EXPECT_EQ(FindAddOn("one-program"), "");
  EXPECT_EQ(FindAddOn("one-program", "Kind"), folder / "Kind" / "one-program");
  fs::remove_all(folder);
}

TEST(AddOn, TellsWhyItDoesntStart) {
  try {
    RunAddOn({.program = "/no/such"});
    FAIL();
  } catch (const Common::Exception& error) {
    EXPECT_EQ(error.GetMessage(), "Error creating child process: No such file or directory (/no/such)");
  }
}

// The program prints until it is stopped, so this test ends only if RunAddOn gives up.
TEST(AddOn, MayNotWriteForEver) { EXPECT_THROW(RunAddOn({.program = "/usr/bin/yes"}), Common::Exception); }

}  // namespace
}  // namespace qox::PDF
