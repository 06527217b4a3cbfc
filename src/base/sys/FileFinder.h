// Walks a folder and finds the files whose path matches a wildcard pattern.
#pragma once

#include <memory>

#include "base/sys/Path.h"

namespace qox {

class FileFinder {
public:
  // Stands on the first match, if any, when it is made. The pattern is held against the whole normalised path, so
  // "*" is every file and "*.ttf" every file with that ending. Raises std::system_error when the root can't be read;
  // a missing one has no matches.
  FileFinder(StringRef root, StringRef pattern, bool recursive, bool include_directories);
  ~FileFinder();

  // On to the next match: a folder, then what is in it. False when there is none. Folders that can't be read count as
  // empty, and a link to a folder that was entered before is not followed.
  bool Next();

  // The match, to be opened as it is; empty when there is none.
  const PathBuffer& Path() const noexcept { return m_path; }

private:
  struct Walk;

  PathBuffer m_path;
  std::unique_ptr<Walk> m_walk;
};

}  // namespace qox
