// The file system: files with one descriptor, memory mappings, the replacement of a file by a finished one, and the
// folders that the library uses. Paths are UTF-8 and reach the system byte for byte. Failures are std::system_error.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <system_error>

namespace qox::os {

enum class OpenMode {
  kRead,    // an existing file, read only
  kUpdate,  // an existing file, read and written
  kAppend,  // read and written; created when missing, contents kept
  kWrite,   // read and written; created or emptied
  kNew,     // read and written; must not exist yet, and only its owner may open it
  kCreate,  // the same with the rights that new files get
};

// Tells whether two files are one, whatever their paths.
struct FileId {
  uint64_t m_device = 0;
  uint64_t m_inode = 0;
  friend bool operator==(const FileId&, const FileId&) = default;
};

// An open file. It stays the same file when another one is renamed over its path, and child processes do not get it.
// Reads and writes name their offset, so that threads can share it.
class File {
public:
  File() noexcept = default;
  File(const std::string& path, OpenMode mode);
  File(const std::string& path, OpenMode mode, std::error_code& error) noexcept;  // check IsOpen
  static File Adopt(int descriptor) noexcept { return File(descriptor); }
  static File Duplicate(int descriptor);  // of a caller's open file, which stays his own
  File(File&& other) noexcept;
  File& operator=(File&& other) noexcept;
  ~File();

  bool IsOpen() const noexcept { return m_descriptor >= 0; }
  int Descriptor() const noexcept { return m_descriptor; }
  void Close() noexcept;

  // Fewer bytes than asked for come only at the end of the file.
  size_t ReadAt(uint64_t offset, void* to, size_t count) const;
  void WriteAt(uint64_t offset, const void* from, size_t count);

  uint64_t Size() const;
  FileId Id() const;
  void Truncate(uint64_t size);
  // Makes the file at least `size` bytes long and its blocks certain: a full disk shows here, not in a mapping.
  void Reserve(uint64_t size);
  void Sync();
  // Marks the file as in use until it is closed; false when another open file object has marked it.
  bool TryLock();

private:
  explicit File(int descriptor) noexcept : m_descriptor(descriptor) {}

  int m_descriptor = -1;
};

// The identity of what lies at a path (links followed). False when nothing does.
bool GetFileId(const std::string& path, FileId& id) noexcept;

// The path of another file in the same folder: this one and the ending. A name that gets too long for the system loses
// its end.
std::string MakeNeighbour(const std::string& path, std::string_view ending);

// Puts a finished, closed file in the place of `target`, new or existing: readers see the old or the new file, never a
// part, and a failure leaves both as they were. A link stays a link, and an existing file keeps its access rights. It
// is only replaced when the new one is safely on the disk.
void ReplaceFile(const std::string& finished, const std::string& target);

// Gives a file or folder a new path and replaces a file there. A file also moves to another file system.
void Move(const std::string& from, const std::string& to);

// Deletes a file or a folder with everything in it; a link goes, what it leads to stays. What can't be deleted is left
// and makes the answer false; so does a path where nothing is.
bool RemoveTree(const std::string& path) noexcept;
bool RemoveContents(const std::string& folder) noexcept;  // all but the folder itself

// A piece of memory backed by a file or by nothing.
class Mapping {
public:
  Mapping() noexcept = default;
  explicit Mapping(size_t size);  // anonymous: zero bytes
  // Writes to a writable mapping reach the file. `offset` is a multiple of Granularity.
  Mapping(const File& file, uint64_t offset, size_t size, bool writable);
  Mapping(Mapping&& other) noexcept;
  Mapping& operator=(Mapping&& other) noexcept;
  ~Mapping();

  unsigned char* data() const noexcept { return m_data; }
  size_t size() const noexcept { return m_size; }
  void Resize(size_t size);  // may move it; a file must be long enough before
  void Release() noexcept;
  static size_t Granularity() noexcept;

private:
  unsigned char* m_data = nullptr;
  size_t m_size = 0;
};

// These have no "/" at the end.
std::string TempFolder();      // $TMPDIR or /tmp; shared by all users
std::string UserDataFolder();  // $XDG_DATA_HOME or ~/.local/share; empty when the user has no home
std::string ModuleFolder();    // where this library lies

}  // namespace qox::os
