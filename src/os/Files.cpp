/*
 * Wraps POSIX descriptors and memory mappings in owners that release them, and builds the
 * replacement of files on top. Failures leave through Fail as exceptions that carry the error
 * number, and Retry repeats calls that a signal interrupted. ReplaceFile follows the links of its
 * target, passes on owner and rights, syncs and then renames. When the rename answers EXDEV,
 * MoveAcrossFileSystems copies the contents beside the target and renames the copy, so that
 * readers change over in one step there too.
 */
#include "os/Files.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <link.h>
#include <pwd.h>
#include <sys/file.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstdlib>
#include <filesystem>
#include <utility>
#include <vector>

namespace qox::os {
namespace {

// Offsets are cast from uint64_t to off_t; with 32 bits, those from 2 GiB on would be cut.
static_assert(sizeof(off_t) == 8);

[[noreturn]] void Fail(int error, const char* what) { throw std::system_error(error, std::generic_category(), what); }

// Runs the whole call again, so a lambda must work out its arguments afresh. It only suits calls
// that return a negative number and set errno.
template <class Call>
auto Retry(Call call) {
  auto result = call();
  while (result < 0 && errno == EINTR) result = call();
  return result;
}

int OpenFlags(OpenMode mode) {
  switch (mode) {
    case OpenMode::kRead:
      return O_RDONLY;
    case OpenMode::kUpdate:
      return O_RDWR;
    case OpenMode::kAppend:
      return O_RDWR | O_CREAT;  // not O_APPEND: it would ignore the offsets of WriteAt
    case OpenMode::kWrite:
      return O_RDWR | O_CREAT | O_TRUNC;
    // O_EXCL refuses a path where anything lies, even a dangling link. The two modes differ only
    // in the rights that Open passes.
    case OpenMode::kNew:
    case OpenMode::kCreate:
      return O_RDWR | O_CREAT | O_EXCL;
  }
  return O_RDONLY;
}

struct stat StatOf(int descriptor) {
  struct stat info;
  if (fstat(descriptor, &info) != 0) Fail(errno, "fstat");
  return info;
}

// The descriptor, or -1 with errno set.
int Open(const std::string& path, OpenMode mode) noexcept {
  if (path.find('\0') != std::string::npos) {  // the system would open the part before it
    errno = EINVAL;
    return -1;
  }
  // The process's umask still takes bits away: 0666 becomes 0644 with a umask of 022. They count
  // only when the file is created.
  const int rights = mode == OpenMode::kNew ? 0600 : 0666;
  const int descriptor = Retry([&] { return open(path.c_str(), OpenFlags(mode) | O_CLOEXEC, rights); });
  struct stat info;
  // The system opens a folder for reading without complaint, and only a later read would fail.
  // errno is set after close, which may change it.
  if (descriptor >= 0 && fstat(descriptor, &info) == 0 && S_ISDIR(info.st_mode)) {
    close(descriptor);
    errno = EISDIR;
    return -1;
  }
  return descriptor;
}

}  // namespace

File::File(const std::string& path, OpenMode mode) : m_descriptor(Open(path, mode)) {
  if (m_descriptor < 0) Fail(errno, path.c_str());
}

File::File(const std::string& path, OpenMode mode, std::error_code& error) noexcept : m_descriptor(Open(path, mode)) {
  error = m_descriptor < 0 ? std::error_code(errno, std::generic_category()) : std::error_code();
}

File File::Duplicate(int descriptor) {
  // The copy shares the open file with the original, and so a lock taken with TryLock through
  // either of them.
  const int copy = fcntl(descriptor, F_DUPFD_CLOEXEC, 0);
  if (copy < 0) Fail(errno, "duplicate");
  return File(copy);
}

File::File(File&& other) noexcept : m_descriptor(std::exchange(other.m_descriptor, -1)) {}

File& File::operator=(File&& other) noexcept {
  // The old descriptor ends up in `taken` and is closed on return. Assigning a file to itself
  // keeps it open.
  File taken(std::move(other));
  std::swap(m_descriptor, taken.m_descriptor);
  return *this;
}

File::~File() { Close(); }

void File::Close() noexcept {
  // The number is forgotten as it is closed: the system soon gives it to another file, which a
  // second Close would hit.
  if (IsOpen()) close(std::exchange(m_descriptor, -1));
}

size_t File::ReadAt(uint64_t offset, void* to, size_t count) const {
  size_t done = 0;
  while (done < count) {
    // A read may give less than asked for. If 4 of 10 bytes come, the next round asks for 6 at
    // offset + 4. The descriptor's own position plays no part.
    const ssize_t n = Retry([&] {
      return pread(m_descriptor, static_cast<char*>(to) + done, count - done, static_cast<off_t>(offset + done));
    });
    if (n < 0) Fail(errno, "read");
    // At the end of the file, each further read gives 0, and the loop would not end.
    if (n == 0) break;
    done += n;
  }
  return done;
}

void File::WriteAt(uint64_t offset, const void* from, size_t count) {
  for (size_t done = 0; done < count;) {
    // A nearly full disk may take only a part; the next round then gets the error, which is
    // thrown. What was written before stays in the file.
    const ssize_t n = Retry([&] {
      return pwrite(m_descriptor, static_cast<const char*>(from) + done, count - done,
                    static_cast<off_t>(offset + done));
    });
    if (n < 0) Fail(errno, "write");
    done += n;
  }
}

uint64_t File::Size() const { return StatOf(m_descriptor).st_size; }

FileId File::Id() const {
  const struct stat info = StatOf(m_descriptor);
  return {info.st_dev, info.st_ino};
}

void File::Truncate(uint64_t size) {
  if (Retry([&] { return ftruncate(m_descriptor, static_cast<off_t>(size)); }) != 0) Fail(errno, "truncate");
}

void File::Reserve(uint64_t size) {
  // posix_fallocate refuses a length of 0.
  if (size == 0) return;
  // It returns the error and leaves errno alone, so Retry wouldn't notice an interruption.
  int error;
  do error = posix_fallocate(m_descriptor, 0, static_cast<off_t>(size));
  while (error == EINTR);
  if (error != 0) Fail(error, "reserve");
}

void File::Sync() {
  if (Retry([&] { return fsync(m_descriptor); }) != 0) Fail(errno, "sync");
}

bool File::TryLock() {
  // The lock belongs to the open file, not to the process: a second File opened on the same path
  // is refused even within this process.
  if (Retry([&] { return flock(m_descriptor, LOCK_EX | LOCK_NB); }) == 0) return true;
  if (errno != EWOULDBLOCK) Fail(errno, "lock");
  return false;
}

bool GetFileId(const std::string& path, FileId& id) noexcept {
  struct stat info;
  if (stat(path.c_str(), &info) != 0) return false;
  id = {info.st_dev, info.st_ino};
  return true;
}

namespace {

// Gives a finished file the owner and rights of another one.
void GiveTo(File& file, uid_t owner, gid_t group, mode_t rights) {
  // The owner comes before the rights, because a change of owner can clear the set-user-ID and
  // set-group-ID bits.
  if (fchown(file.Descriptor(), owner, group) != 0) {
    // only the superuser can give files away
  }
  // The mask drops the file type, which st_mode holds as well.
  if (fchmod(file.Descriptor(), rights & 07777) != 0 && errno != EPERM) Fail(errno, "access rights");
}

// A rename outlasts a power cut only when the folder that holds the name is on the disk too. For
// "a/b" that is "a/"; for "b", rfind gives npos, npos + 1 is 0, and the empty result stands for
// ".".
void SyncFolderOf(const std::string& path) {
  const std::string folder = path.substr(0, path.rfind('/') + 1);
  const int descriptor = open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (descriptor < 0) return;  // a folder may be writable and not readable
  fsync(descriptor);
  close(descriptor);
}

// Removes a half-made file unless it was moved to its place.
struct Draft {
  // Empty once there is nothing left to remove.
  std::string m_path;
  ~Draft() {
    if (!m_path.empty()) unlink(m_path.c_str());
  }
};

void CopyContents(const File& from, File& to) {
  std::vector<char> buffer(1 << 20);
  uint64_t offset = 0;
  // ReadAt gives 0 only at the end: 2.5 MiB take three rounds of copying and a fourth that finds
  // nothing.
  while (const size_t n = from.ReadAt(offset, buffer.data(), buffer.size())) {
    to.WriteAt(offset, buffer.data(), n);
    offset += n;
  }
}

// Copies `from` beside `to`, then puts the copy there. `like` has the owner and rights that the copy gets.
void MoveAcrossFileSystems(const std::string& from, const std::string& to, const struct stat& like) {
  // The copy lies in the target's folder, so that the last rename stays within one file system.
  // mkostemp writes the name it chose over the X's in `path`.
  std::string path = to.substr(0, to.rfind('/') + 1) + ".qox-XXXXXX";
  File copy = File::Adopt(mkostemp(path.data(), O_CLOEXEC));
  if (!copy.IsOpen()) Fail(errno, to.c_str());
  Draft draft{path};
  CopyContents(File(from, OpenMode::kRead), copy);
  // Until here only this user can open the copy, as mkostemp makes it with 0600. The sync comes
  // after, so that it covers contents and rights.
  GiveTo(copy, like.st_uid, like.st_gid, like.st_mode);
  copy.Sync();
  if (rename(path.c_str(), to.c_str()) != 0) Fail(errno, to.c_str());
  // The draft now is the target; its old name must not be deleted any more.
  draft.m_path.clear();
  SyncFolderOf(to);
  // The source goes last: a failure in any step before leaves it whole.
  unlink(from.c_str());
}

// Follows links to the place where the file lies or, with a dangling link, will lie.
std::string ResolveLinks(std::string path) {
  // Linux gives up after 40 links too; without a bound, links in a circle would keep this running.
  for (int i = 0; i < 40; ++i) {
    std::error_code error;
    const std::filesystem::path link = std::filesystem::read_symlink(path, error);
    // Reading fails where there is no link, be it a plain file or nothing at all, and that is the
    // place looked for.
    if (error) return path;
    // A relative link counts from its own folder: "/a/b" leading to "c" gives "/a/c". An absolute
    // one replaces the whole path.
    path = (std::filesystem::path(path).parent_path() / link).string();
  }
  Fail(ELOOP, path.c_str());
}

}  // namespace

std::string MakeNeighbour(const std::string& path, std::string_view ending) {
  const size_t name = path.rfind('/') + 1;
  // The limit is for the name alone, in bytes: with NAME_MAX at 255 and an ending of 4, the first
  // 251 bytes stay. Long names that differ only after that get the same neighbour. The loop then
  // steps back over UTF-8 continuation bytes, so that no letter is cut in two.
  size_t end = std::min(path.size(), name + NAME_MAX - ending.size());
  while (end < path.size() && end > name && (path[end] & 0xC0) == 0x80) --end;  // between two letters
  return path.substr(0, end).append(ending);
}

void ReplaceFile(const std::string& finished, const std::string& target) {
  // A rename onto a link would replace the link and leave the file behind it as it was.
  const std::string place = ResolveLinks(target);
  struct stat like;
  const bool is_new = stat(place.c_str(), &like) != 0;
  if (is_new) {
    // There is no old file to take owner and rights from; the finished file's own serve if it must
    // be copied.
    if (stat(finished.c_str(), &like) != 0) Fail(errno, finished.c_str());
  } else if (S_ISREG(like.st_mode)) {
    File file(finished, OpenMode::kUpdate);
    GiveTo(file, like.st_uid, like.st_gid, like.st_mode);
    // Were the rename to reach the disk before the contents, a crash could leave neither the old
    // file nor a whole new one.
    file.Sync();
  } else {
    Fail(S_ISDIR(like.st_mode) ? EISDIR : EINVAL, target.c_str());
  }
  if (rename(finished.c_str(), place.c_str()) == 0) {
    if (!is_new) SyncFolderOf(place);
    return;
  }
  // errno still comes from the rename, since nothing was called in between.
  if (errno == EXDEV) return MoveAcrossFileSystems(finished, place, like);
  Fail(errno, target.c_str());
}

void Move(const std::string& from, const std::string& to) {
  if (rename(from.c_str(), to.c_str()) == 0) return;
  struct stat info;
  // Only regular files can be copied. lstat doesn't follow links, so a link is refused here like a
  // folder.
  if (errno != EXDEV || lstat(from.c_str(), &info) != 0 || !S_ISREG(info.st_mode)) Fail(errno, from.c_str());
  MoveAcrossFileSystems(from, to, info);
}

namespace {

unsigned char* Map(int descriptor, uint64_t offset, size_t size, int protection) {
  // Shared, so that writes go to the file; a negative descriptor asks for plain zeroed memory.
  const int kind = descriptor < 0 ? MAP_PRIVATE | MAP_ANONYMOUS : MAP_SHARED;
  void* data = mmap(nullptr, size, protection, kind, descriptor, static_cast<off_t>(offset));
  if (data == MAP_FAILED) Fail(errno, "map");
  return static_cast<unsigned char*>(data);
}

// In large pages, memory is filled for the first time in a tenth of the time. They need places that are multiples of
// their size: more is taken, and what lies before and behind is given back.
unsigned char* MapMemory(size_t size) {
  constexpr size_t kLargePage = 2 << 20;
  if (size == 0) return nullptr;
  // Small pieces gain nothing from large pages. For sizes near SIZE_MAX the sums below would wrap,
  // so the system gets to refuse them as they are.
  if (size < kLargePage || size > SIZE_MAX - 2 * kLargePage) return Map(-1, 0, size, PROT_READ | PROT_WRITE);
  const size_t page = Mapping::Granularity(), used = (size + page - 1) / page * page;
  unsigned char* const data = Map(-1, 0, used + kLargePage, PROT_READ | PROT_WRITE);
  // The distance to the next multiple of 2 MiB. If `data` lies 0.5 MiB past one, 1.5 MiB go before
  // and 0.5 MiB behind. On a multiple, `before` is 0, which munmap would refuse, and `behind` is
  // the whole 2 MiB.
  const size_t before = -reinterpret_cast<uintptr_t>(data) % kLargePage, behind = kLargePage - before;
  if (before) munmap(data, before);
  munmap(data + before + used, behind);
  madvise(data + before, used, MADV_HUGEPAGE);
  return data + before;
}

}  // namespace

Mapping::Mapping(size_t size) : m_data(MapMemory(size)), m_size(size) {}

// mmap refuses a size of 0, so an empty mapping has no address. The mapping stays valid after the
// file is closed.
Mapping::Mapping(const File& file, uint64_t offset, size_t size, bool writable)
    : m_data(size ? Map(file.Descriptor(), offset, size, writable ? PROT_READ | PROT_WRITE : PROT_READ) : nullptr),
      m_size(size) {}

Mapping::Mapping(Mapping&& other) noexcept
    : m_data(std::exchange(other.m_data, nullptr)), m_size(std::exchange(other.m_size, 0)) {}

Mapping& Mapping::operator=(Mapping&& other) noexcept {
  Mapping taken(std::move(other));
  std::swap(m_data, taken.m_data);
  std::swap(m_size, taken.m_size);
  return *this;
}

Mapping::~Mapping() { Release(); }

void Mapping::Release() noexcept {
  // m_size may end within a page; munmap frees the whole of that page.
  if (m_data) munmap(std::exchange(m_data, nullptr), std::exchange(m_size, 0));
}

void Mapping::Resize(size_t size) {
  if (!m_data || size == 0) Fail(EINVAL, "resize an empty mapping");
  // Addresses taken from data() before are void if the mapping moves. On failure the old one stays
  // as it was.
  void* data = mremap(m_data, m_size, size, MREMAP_MAYMOVE);
  if (data == MAP_FAILED) Fail(errno, "map");
  m_data = static_cast<unsigned char*>(data);
  m_size = size;
}

size_t Mapping::Granularity() noexcept { return static_cast<size_t>(sysconf(_SC_PAGESIZE)); }

namespace {

// Unset, empty and relative values all give an empty string. "/tmp//" becomes "/tmp", while "/"
// stays.
std::string Setting(const char* name) {
  const char* value = std::getenv(name);
  std::string path(value && *value == '/' ? value : "");  // only absolute ones count
  while (path.size() > 1 && path.back() == '/') path.pop_back();
  return path;
}

std::string HomeFolder() {
  if (std::string home = Setting("HOME"); !home.empty()) return home;
  passwd entry;
  passwd* found = nullptr;
  std::vector<char> texts(16384);
  // `found` stays null when the user has no entry. The texts of the entry lie in `texts`, so the
  // folder must be copied before returning.
  getpwuid_r(getuid(), &entry, texts.data(), texts.size(), &found);
  return found ? found->pw_dir : "";
}

}  // namespace

std::string TempFolder() {
  std::string folder = Setting("TMPDIR");
  return folder.empty() ? "/tmp" : folder;
}

std::string UserDataFolder() {
  if (std::string folder = Setting("XDG_DATA_HOME"); !folder.empty()) return folder;
  const std::string home = HomeFolder();
  return home.empty() ? "" : home + "/.local/share";
}

std::string ModuleFolder() {
  dl_find_object module;  // dladdr would search all symbols for the function's name
  if (_dl_find_object(reinterpret_cast<void*>(&ModuleFolder), &module)) Fail(ENOENT, "own module");
  return std::filesystem::absolute(module.dlfo_link_map->l_name).parent_path().lexically_normal().string();
}

}  // namespace qox::os
