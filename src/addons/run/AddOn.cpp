/*
 * Finds helper programs on disk and runs them, gathering what they write and turning failures to
 * start or finish into the library's exceptions. FindAddOn gives the path that a caller can put
 * into the order for RunAddOn.
 */
#include "addons/run/AddOn.h"

#include <filesystem>
#include <system_error>

#include "base/core/Exception.h"
#include "base/core/PlatformInfo.h"
#include "base/sys/Settings.h"
#include "os/Files.h"

namespace qox::PDF {

namespace {

namespace fs = std::filesystem;

// With an error code, a path that can't be looked at counts as no file instead of throwing.
bool IsFile(const fs::path& path) {
  std::error_code error;
  return fs::is_regular_file(path, error);
}

}  // namespace

std::string FindAddOn(StringRef file, StringRef folder) {
  std::vector<std::string> places{os::ModuleFolder()};
  for (std::string& place : Lumosa::GetResourceSearchPaths())
    if (place.starts_with('/')) places.push_back(std::move(place));  // the current folder may be anybody's
  for (const fs::path place : places) {
    // A search path may name the program itself instead of a folder.
    if (place.filename() == file.View() && IsFile(place)) return place;
    for (const fs::path& within : {place, place / "lumosa", place / kPlatformName})
      for (const fs::path& found : {within / file.View(), within / folder.View() / file.View()})
        if (IsFile(found)) return found;
  }
  return {};
}

AddOnResult RunAddOn(os::ChildOrder order) {
  constexpr size_t kMost = 16 << 20;
  AddOnResult result;
  (order.output ? order.errors : order.output) = [&](std::string_view text) {
    // Tested before appending, so the output never exceeds kMost and the subtraction can't wrap.
    QOX_REQUIRE(text.size() <= kMost - result.output.size(), "The program writes without end (%s)",
                order.program.c_str());
    result.output += text;
  };
  try {
    // The exit code is only passed on; judging it is left to the caller.
    result.exit_code = os::RunChild(order);
  } catch (const std::system_error& error) {
    const std::string program = " (" + order.program + ")";
    if (error.code() == std::errc::timed_out) QOX_FAIL("The program took too long%s", program.c_str());
    if (error.code() == std::errc::operation_canceled) QOX_FAIL("The program was cancelled%s", program.c_str());
    const std::string reason = error.code().message() + program;
    QOX_REQUIRE_AS("bCreateProcess", false, "Error creating child process: %s", reason.c_str());
  }
  return result;
}

}  // namespace qox::PDF
