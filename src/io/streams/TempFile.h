// Files for passing use, in the library's own folder.
//
// Their names tell who made them: "Qox-4242-1700000000-<UUID>.pdf", with the process id and the time when the process
// started. A process that makes some also keeps a file "...<UUID>.lock" there and holds a lock on it, so that others
// can tell whether it lives, even from another container that shares the folder.
#pragma once

#include <mutex>

#include "io/streams/StdFile.h"

namespace qox::SDF {

class TempFile {
public:
  TempFile() = default;
  TempFile(const TempFile&) = delete;
  TempFile& operator=(const TempFile&) = delete;
  ~TempFile();

  // The path, chosen by the first call. The file is not made by this. An extension that doesn't fit a name is ignored.
  const UString& MakeUniquePath(StringRef extension = {});
  // Makes the file, unless it is open, and returns a stream that writes from its start.
  std::unique_ptr<Filters::StdFile> OpenTempFile();
  std::unique_ptr<Filters::Filter> CreateReader();
  // Puts the file in the place of `target`, new or existing. After a failure both are as they were, and this one is
  // kept even when its owner goes: it may hold the only copy of somebody's work.
  void ReplaceTarget(const UString& target);
  bool Remove();  // false when something is left

  void Keep() noexcept { m_is_kept = true; }  // somebody else deletes it

  static std::string GetProcessPrefix();  // what the names of this process's files start with
  static void RemoveStaleFiles();         // those of processes that have ended

private:
  void Open();

  std::mutex m_lock;  // readers may be asked for on any thread
  os::File m_file;
  std::unique_ptr<Filters::StdFile> m_reader;  // all readers come from this one
  UString m_path;
  bool m_is_kept = false;
};

// A file without a name: nobody else can open it, and it is gone with the process, however that ends. Not open when
// there is no room for it.
os::File CreateNamelessFile();

}  // namespace qox::SDF
