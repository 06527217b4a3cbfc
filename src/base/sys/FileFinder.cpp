/*
 * Walks folders depth first with a stack of directory iterators, the deepest on top. The
 * constructor opens the root and calls Next, and each further call resumes from the stack until an
 * entry has the right kind and its normalised path matches. A folder is entered whether or not it
 * matches itself.
 */
#include "base/sys/FileFinder.h"

#include <algorithm>
#include <filesystem>
#include <set>
#include <vector>

#include "base/text/Wildcard.h"
#include "os/Files.h"

namespace qox {

namespace fs = std::filesystem;

struct FileFinder::Walk {
  std::vector<fs::directory_iterator> m_open;  // each on the entry to be looked at next
  std::set<std::pair<uint64_t, uint64_t>> m_entered;
  WildcardRegex m_pattern;
  bool m_recursive;
  bool m_include_directories;

  // False when a link leads to a folder that was entered before: it may be one that holds the link.
  bool MayEnter(const fs::directory_entry& folder) {
    os::FileId id;
    if (!os::GetFileId(folder.path().native(), id)) return false;
    // Only links are refused. A real folder is still walked when a link has led to it earlier.
    return m_entered.emplace(id.m_device, id.m_inode).second || !folder.is_symlink();
  }

  void Enter(const fs::directory_entry& folder) {
    std::error_code error;
    if (!MayEnter(folder)) return;
    fs::directory_iterator entries(folder, error);
    if (!error) m_open.push_back(std::move(entries));
  }
};

namespace {

// Normalising would make another path of one with a backslash or "..".
bool NamesTheSameNormalized(std::string_view path) {
  // Also true of a harmless name such as "a..b", which then just keeps its path as it was read.
  return path.find('\\') == path.npos && path.find("..") == path.npos;
}

}  // namespace

FileFinder::FileFinder(StringRef root, StringRef pattern, bool recursive, bool include_directories)
    : m_walk(std::make_unique<Walk>()) {
  std::string slashed = pattern.ToStdString();
  std::replace(slashed.begin(), slashed.end(), '\\', '/');
  m_walk->m_pattern = WildcardToRegex(slashed);
  m_walk->m_recursive = recursive;
  m_walk->m_include_directories = include_directories;
  const fs::directory_entry folder{fs::path(root.View())};
  if (!folder.exists()) return;
  // Called for its record of the root, so that a link back to it is not followed.
  m_walk->MayEnter(folder);
  m_walk->m_open.emplace_back(folder);
  Next();
}

FileFinder::~FileFinder() = default;

bool FileFinder::Next() {
  std::error_code error;
  while (!m_walk->m_open.empty()) {
    fs::directory_iterator& entries = m_walk->m_open.back();
    if (entries == fs::directory_iterator()) {
      m_walk->m_open.pop_back();
      continue;
    }
    // A copy, since the increment replaces the entry that the iterator shows.
    const fs::directory_entry entry = *entries;
    // This must come before Enter, whose push_back may move the iterators and leave the reference
    // dangling.
    entries.increment(error);  // an error ends this folder
    const bool is_folder = entry.is_directory(error);
    if (is_folder && m_walk->m_recursive) m_walk->Enter(entry);
    // What is neither a folder nor a regular file, such as a socket or a broken link, is passed
    // over.
    if (!(is_folder ? m_walk->m_include_directories : entry.is_regular_file(error))) continue;
    const std::string& path = entry.path().native();
    PathBuffer normal = BuildNormalizedPath(path);
    if (!WildcardMatch(m_walk->m_pattern, normal.GetStringRef())) continue;
    m_path = NamesTheSameNormalized(path) ? std::move(normal) : PathBuffer(StringRef(path));
    return true;
  }
  m_path.Clear();
  return false;
}

}  // namespace qox
