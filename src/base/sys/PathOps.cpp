/*
 * Puts questions and orders to the file system; where std::filesystem is called, Try turns its
 * exceptions into false, except in GetAbsolutePath. The UTF-16 overloads convert inside Try and
 * then ask their UTF-8 twins.
 */
#include "base/sys/PathOps.h"

#include <filesystem>

#include "base/text/Unicode.h"
#include "os/Files.h"

namespace qox::PathOps {
namespace {

namespace fs = std::filesystem;

fs::path PathOf(StringRef path) { return fs::path(path.View()); }

// An exception that doesn't derive from std::exception passes the handler and ends the program,
// because of noexcept.
template <class Action>
bool Try(Action action) noexcept {
  try {
    return action();
  } catch (const std::exception&) {
    return false;
  }
}

}  // namespace

bool Exists(StringRef path) {
  return Try([&] { return fs::exists(PathOf(path)); });
}

bool Exists(UStringRef path) {
  return Try([&] { return Exists(StringRef(Uni::FromUTF16Native(path))); });
}

bool IsDirectory(StringRef path) {
  return Try([&] { return fs::is_directory(PathOf(path)); });
}

bool IsDirectory(UStringRef path) {
  return Try([&] { return IsDirectory(StringRef(Uni::FromUTF16Native(path))); });
}

bool CreateDirectories(StringRef path) {
  return Try([&] {
    // The call's own result is false when the folder was there already, so the answer comes from
    // IsDirectory.
    fs::create_directories(PathOf(path));
    return IsDirectory(path);
  });
}

bool Remove(StringRef path) { return os::RemoveTree(path.ToStdString()); }

bool RemoveDirectoryContents(StringRef path) { return !Exists(path) || os::RemoveContents(path.ToStdString()); }

bool RemoveMatching(StringRef directory, StringRef name_fragment) {
  if (!Exists(directory)) return true;
  if (name_fragment.empty()) return RemoveDirectoryContents(directory);
  return Try([&] {
    bool all = true;
    for (const fs::directory_entry& entry : fs::directory_iterator(PathOf(directory))) {
      const std::string& path = entry.path().native();
      // The search starts behind the last "/", so a fragment found only in the folder's name
      // doesn't match.
      if (path.find(name_fragment.View(), path.rfind('/') + 1) != std::string::npos) all &= os::RemoveTree(path);
    }
    return all;
  });
}

bool Rename(StringRef from, StringRef to) {
  return Try([&] {
    os::Move(from.ToStdString(), to.ToStdString());
    return true;
  });
}

PathBuffer GetAbsolutePath(UStringRef path) {
  return PathBuffer(StringRef(fs::absolute(Uni::FromUTF16Native(path)).native()));
}

}  // namespace qox::PathOps
