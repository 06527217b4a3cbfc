/*
 * Turns paths from callers into ones that the system can open, and looks for named files in up to
 * four places. FindNamedFile converts the name first, so its splitting needs to know "/" only.
 */
#include "editor/formats/CallerPath.h"

#include <algorithm>

#include "base/sys/PathOps.h"

namespace qox::PDF::Editor {

std::string ToSystemPath(StringRef path) {
  std::string result = path.ToStdString();
  if (path.Contains('\\') && !PathOps::Exists(path)) std::ranges::replace(result, '\\', '/');
  return result;
}

std::string FindNamedFile(StringRef name, const std::string& named_in) {
  const std::string path = ToSystemPath(name);
  // Without a "/", rfind gives npos and npos + 1 is 0: the whole path is the last part, and the
  // folder below is empty.
  const std::string last = path.substr(path.rfind('/') + 1);
  const std::string folder = named_in.substr(0, named_in.rfind('/') + 1);
  for (const std::string& candidate : {path, folder + path, last, folder + last})
    if (PathOps::Exists(candidate) && !PathOps::IsDirectory(candidate)) return candidate;
  return {};
}

}  // namespace qox::PDF::Editor
