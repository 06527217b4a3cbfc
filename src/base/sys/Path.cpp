/*
 * Joins, splits and rewrites path strings. A component joined to a path that isn't empty goes
 * through AppendAfterSeparator, which leaves one "/" at the seam. Normalising takes two passes
 * whose order matters: separators first, because the pass that resolves dot segments looks for "/"
 * alone, so "a\..\b" becomes "a/../b" and then "b".
 */
#include "base/sys/Path.h"

#include <string>
#include <string_view>

#include "base/text/Unicode.h"

namespace qox {
namespace {

using std::string_view;
constexpr size_t kNone = string_view::npos;

bool IsSeparator(char c) { return c == '/' || c == '\\'; }

// The copy is complete before the old content goes, so text may point into path itself, as it can
// in ReplaceFileName.
void Assign(PathBuffer& path, string_view text) {
  PathBuffer fresh{StringRef(text)};
  path.swap(fresh);
}

void AppendAfterSeparator(PathBuffer& path, StringRef component) {
  uint32_t size = path.size();
  while (size > 0 && IsSeparator(path[size - 1])) --size;
  path.Resize(size);
  string_view rest = component.View();
  // In a component of separators only, nothing else is found; the smaller value then drops it
  // whole, and "a" with "//" gives "a/".
  rest.remove_prefix(std::min(rest.find_first_not_of("/\\"), rest.size()));
  path.push_back('/');
  path.Append(rest);
}

}  // namespace

void AppendPathComponent(PathBuffer& path, StringRef component) {
  if (component.empty()) return;
  if (path.empty()) return path.Append(component);
  AppendAfterSeparator(path, component);
}

PathBuffer JoinPath(StringRef base, StringRef component) {
  PathBuffer path(base);
  AppendPathComponent(path, component);
  return path;
}

std::pair<StringRef, StringRef> SplitFileExtension(StringRef path) {
  const string_view text = path.View();
  if (text.empty() || text.back() == '.' || text.back() == '/') return {path, {}};
  const size_t leading_dots = text.find_first_not_of('.');
  const size_t dot = text.rfind('.');
  const size_t separator = text.find_last_of("/\\");
  // ".profile" has its dot at 0 and the first other character at 1; in "a.b/c" the separator at 3
  // lies behind the dot at 1. Neither has an extension.
  if (dot == kNone || dot <= leading_dots || (separator != kNone && separator > dot)) return {path, {}};
  return {text.substr(0, dot), text.substr(dot)};
}

std::pair<StringRef, StringRef> SplitLastPathComponent(StringRef path) {
  const string_view text = path.View();
  const size_t slash = text.rfind('/');
  if (slash == kNone) return {"./", path};
  if (slash + 1 == text.size()) return {path, "."};
  return {text.substr(0, slash + 1), text.substr(slash + 1)};
}

void ReplaceExtension(PathBuffer& path, StringRef extension) {
  path.Resize(SplitFileExtension(path.GetStringRef()).first.size());
  if (extension.empty()) return;
  if (extension[0] != '.') path.push_back('.');
  path.Append(extension);
}

void ReplaceFileName(PathBuffer& path, StringRef name) {
  const auto [folder, old_name] = SplitLastPathComponent(path.GetStringRef());
  if (old_name.empty()) return;
  Assign(path, folder.View());
  if (!name.empty()) {
    AppendAfterSeparator(path, name);
  } else if (path.back() == '/') {
    path.pop_back();
  }
}

void NormalizeSeparators(PathBuffer& result, StringRef path) {
  const string_view text = path.View();
  if (text.empty() || text == ".") return Assign(result, "./");
  std::string clean;
  clean.reserve(text.size());
  for (size_t i = 0; i < text.size(); ++i) {
    // From i = 2 on, clean holds at least one character, so back() is valid. The first two
    // characters are copied without this test, which turns "///a" into "//a".
    if (text[i] == '/' && i >= 2 && clean.back() == '/') continue;
    clean += text[i] == '\\' ? '/' : text[i];
  }
  if (clean.ends_with("/.")) clean.pop_back();
  Assign(result, clean);
}

namespace {

// A ".." takes the last name off: "a/b" becomes "a", and "a" becomes empty. With nothing to take
// off it is kept, so "../.." survives.
void AppendParentSegment(std::string& output) {
  if (output.empty()) {
    output = "..";
  } else if (output.ends_with("..")) {
    output += "/..";
  } else {
    const size_t slash = output.rfind('/');
    output.resize(slash == kNone ? 0 : slash);
  }
}

}  // namespace

void RemoveDotSegments(PathBuffer& path) {
  const std::string source(path.GetStringRef().View());
  string_view rest = source;
  const bool rooted = rest.starts_with('/');
  if (rooted) rest.remove_prefix(1);

  // Everything but a first "." or ".." is found by the "/." before it.
  std::string output;
  while (true) {
    const size_t dot = rest.find("/.");
    string_view before = rest.substr(0, dot);
    // For "a/../b" the output is empty when "/b" comes, and its slash would make the path
    // absolute. In the first round such a slash belongs to a leading "//" and stays.
    if (output.empty() && rest.data() != source.data() + rooted && before.starts_with('/')) before.remove_prefix(1);
    output += before;
    if (dot == kNone) break;
    rest.remove_prefix(dot + 2);
    if (rest.empty()) break;
    // The "/." is already cut off, so a "." here means that ".." stood there; a "/" means a single
    // dot, which vanishes.
    if (rest == "." || rest.starts_with("./")) {
      AppendParentSegment(output);
      rest.remove_prefix(1);
    } else if (rest[0] != '/') {
      output += "/.";  // a name that begins with a dot
    }
  }
  Assign(path, rooted ? "/" + output : output);
}

PathBuffer BuildNormalizedPath(StringRef path) {
  PathBuffer result;
  NormalizeSeparators(result, path);
  RemoveDotSegments(result);
  return result;
}

PathBuffer BuildNormalizedPathFromUTF16(UStringRef path) { return BuildNormalizedPath(Uni::FromUTF16Native(path)); }

PathBuffer NormalizePath(StringRef path) { return path.empty() ? PathBuffer() : BuildNormalizedPath(path); }

PathBuffer PathFromUTF16(UStringRef path) { return path.empty() ? PathBuffer() : BuildNormalizedPathFromUTF16(path); }

}  // namespace qox
