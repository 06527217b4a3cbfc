/*
 * Makes output files at most once by looking for them first, and turns their paths into the names
 * that clients get.
 */
#include "convert/context/base/OutputFiles.h"

#include <algorithm>
#include <filesystem>

#include "base/core/Exception.h"
#include "io/streams/FilterRW.h"
#include "sdf/save/Draft.h"

namespace qox::PDF {

namespace fs = std::filesystem;

bool MakeFileOnce(const std::string& path, const std::function<void(Filters::Filter&)>& write) {
  if (fs::exists(path)) return false;
  SDF::WholeFile file{UString(StringRef(path))};
  write(file.GetFilter());
  // The flush has to come before Finish. If write throws, Finish isn't reached.
  file.GetFilter().FlushAll();
  file.Finish();
  return true;
}

bool MakeTextOnce(const std::string& path, const std::function<std::string()>& make) {
  if (fs::exists(path)) return false;
  SDF::SaveText(UString(StringRef(path)), make());
  return true;
}

std::string GetClientPath(const std::string& path, const std::string& root) {
  fs::path from = fs::weakly_canonical(root.empty() ? fs::path("/") : fs::absolute(root));
  if (!from.has_filename() && from.has_relative_path()) from = from.parent_path();  // it ended in "/"
  const fs::path file = fs::weakly_canonical(fs::absolute(path));
  // Compares whole path components, so "/srv/out2" isn't inside "/srv/out". The root itself is
  // refused, too.
  const auto [end, rest] = std::ranges::mismatch(from, file);
  QOX_REQUIRE_AS("out_path_str.StartsWith(root)", end == from.end() && rest != file.end(),
                 "Output path is not within the expected root");
  // Root "/srv/out" and file "/srv/out/a.xod" give "data//a.xod"; root "/srv/out/" gives
  // "data/a.xod".
  return std::string("data/") + (root.ends_with('/') ? "" : "/") + file.lexically_relative(from).string();
}

}  // namespace qox::PDF
