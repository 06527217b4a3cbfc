/*
 * Makes temporary files whose names tell their process, and clears away those of processes that
 * have ended. Choosing a path first puts a locked sign of life into the folder; RemoveStaleFiles
 * groups the files by maker and spares the groups whose maker still seems to live. A TempFile
 * makes its file on first use, gives each stream access to it through duplicated descriptors, and
 * deletes it at the end unless it is kept. OpenTempFile and CreateReader take the lock; the other
 * methods don't, so nothing may run beside them.
 */
#include "io/streams/TempFile.h"

#include <fcntl.h>
#include <unistd.h>

#include <filesystem>
#include <map>

#include "base/core/Ascii.h"
#include "base/core/Exception.h"
#include "base/sys/PathOps.h"
#include "base/sys/ProcessInfo.h"
#include "base/sys/Settings.h"
#include "os/Random.h"

namespace qox::SDF {
namespace {

constexpr char kLockExtension[] = ".lock";

// Shows the others who use a folder that this process lives.
class LifeSign {
public:
  explicit LifeSign(const std::string& folder) {
    std::error_code error;
    os::FileId there;
    // A cleaner can delete the file between its creation and the lock, which would leave the lock
    // on a file without a name. So the path must still lead to the open file; otherwise the next
    // round tries a new name.
    do {
      m_path = folder + TempFile::GetProcessPrefix() + os::MakeUUIDText() + kLockExtension;
      m_file = os::File(m_path, os::OpenMode::kNew, error);
      if (error) return;  // the process id has to do
      // Somebody who cleans up may take the file for an old one before it is locked.
    } while (!m_file.TryLock() || !os::GetFileId(m_path, there) || !(there == m_file.Id()));
  }
  LifeSign(LifeSign&&) = default;
  // A process that is killed doesn't get here. Its lock file stays behind and goes with its other
  // files in RemoveStaleFiles.
  ~LifeSign() {
    if (m_file.IsOpen() && m_process == os::ProcessId()) unlink(m_path.c_str());
  }

private:
  const uint32_t m_process = os::ProcessId();  // a copy of it that ends takes nothing away
  std::string m_path;
  os::File m_file;
};

void ShowLife(const std::string& folder) {
  static std::mutex mutex;
  static std::map<std::string, LifeSign> signs;
  std::lock_guard lock(mutex);
  // The sign is made only for a folder that is not in the map yet, and lasts as long as the
  // process. A failed attempt is stored too and not repeated.
  signs.try_emplace(folder, folder);
}

// "Qox-4242-1700000000-..." -> "4242-1700000000"; nothing for the names of other files.
StringRef MakerOf(StringRef name) {
  if (!name.ConsumePrefix("Qox-") && !name.ConsumePrefix("Kavello-")) return {};
  StringRef rest = name;
  const uint32_t process = rest.TakeWhile(IsDigit).size();
  if (!process || !rest.ConsumePrefix("-")) return {};
  const uint32_t time = rest.TakeWhile(IsDigit).size();
  // For the example, 4 + 1 + 10 characters are kept. The dash behind the time is required, so
  // "Qox-4242-17" alone gives nothing.
  return time && rest.StartsWith("-") ? name.SubView(0, process + 1 + time) : StringRef();
}

bool IsAlive(StringRef maker, const std::vector<std::string>& files) {
  bool has_lock = false;
  for (const std::string& path : files) {
    if (!path.ends_with(kLockExtension)) continue;
    std::error_code error;
    os::File file(path, os::OpenMode::kUpdate, error);
    if (error) continue;
    // A lock held by somebody settles it: the maker lives.
    if (!file.TryLock()) return true;
    has_lock = true;
  }
  uint32_t process = 0;
  // A lock file that nobody holds means that the maker has ended, even if its process id is in use
  // again by another process. The id counts only when no lock file could be opened.
  return !has_lock && maker.SplitAtChar('-').first.ParseUInt32(&process) && IsProcessAlive(process);
}

}  // namespace

TempFile::~TempFile() {
  if (!m_is_kept) Remove();
}

const UString& TempFile::MakeUniquePath(StringRef extension) {
  // Later calls get the same path, and their extension has no effect.
  if (!m_path.Empty()) return m_path;
  const std::string folder = Lumosa::GetTempFilesFolder();
  // Comes before the path is given out, so that no file stands there without the attempt at a sign
  // of life.
  ShowLife(folder);
  std::string path = folder + GetProcessPrefix() + os::MakeUUIDText();
  // A slash would lead into another folder. Both "pdf" and ".pdf" give the ending ".pdf".
  if (!extension.empty() && extension.FindFirstOf("*/\\?<>:\"") == StringRef::kNotFound) {
    if (extension.Front() != '.') path += '.';
    path += extension.View();
  }
  return m_path = UString(path);
}

// The callers hold m_lock already; taking it here again would block, as std::mutex is not
// recursive.
void TempFile::Open() {
  if (m_file.IsOpen()) return;
  std::error_code error;
  m_file = os::File(MakeUniquePath().ConvertToUtf8(), os::OpenMode::kNew, error);
  QOX_REQUIRE_AS("m_stream != NULL", !error, "Could not open a temporary file. Make sure to close unused documents.");
}

std::unique_ptr<Filters::StdFile> TempFile::OpenTempFile() {
  std::lock_guard lock(m_lock);
  Open();
  // With its own descriptor, the stream goes on working after m_file is closed.
  return std::make_unique<Filters::StdFile>(os::File::Duplicate(m_file.Descriptor()), m_path);
}

std::unique_ptr<Filters::Filter> TempFile::CreateReader() {
  std::lock_guard lock(m_lock);
  Open();
  if (!m_reader) {
    m_reader = std::make_unique<Filters::StdFile>(os::File::Duplicate(m_file.Descriptor()), m_path);
    // Nobody reads through m_reader itself, so it stays at 0 and each iterator made from it starts
    // there. They share its one descriptor.
    m_reader->SetReadMode(true);
  }
  return m_reader->CreateInputIterator();
}

void TempFile::ReplaceTarget(const UString& target) {
  m_reader.reset();
  m_file.Close();
  // Set before the replacement, so that an exception leaves the file kept. After success the old
  // value returns, and the destructor finds nothing left to delete.
  const bool was_kept = std::exchange(m_is_kept, true);
  os::ReplaceFile(m_path.ConvertToUtf8(), target.ConvertToUtf8());
  m_is_kept = was_kept;
}

bool TempFile::Remove() {
  m_reader.reset();
  m_file.Close();
  const std::string path = m_path.ConvertToUtf8();
  // A file that was never made, or that somebody else has deleted, counts as removed.
  return path.empty() || PathOps::Remove(path) || !PathOps::Exists(path);
}

std::string TempFile::GetProcessPrefix() { return "Qox-" + ProcessInfo::Get().m_identity + "-"; }

void TempFile::RemoveStaleFiles() {
  std::map<std::string, std::vector<std::string>> files;  // by their maker
  std::error_code error;
  for (std::filesystem::directory_iterator entry(Lumosa::GetTempFilesFolder(), error), end; !error && entry != end;
       entry.increment(error)) {
    const std::string name = entry->path().filename();
    if (const StringRef maker = MakerOf(name); !maker.empty()) files[maker.ToStdString()].push_back(entry->path());
  }
  // Starts only when the listing is done, since a maker can be judged only with its lock file and
  // its other files together.
  for (const auto& [maker, paths] : files) {
    if (IsAlive(maker, paths)) continue;
    for (const std::string& path : paths) PathOps::Remove(path);
  }
}

os::File CreateNamelessFile() {
  std::string path = Lumosa::GetTempFilesFolder() + "Qox-XXXXXX";
  os::File file = os::File::Adopt(mkostemp(path.data(), O_CLOEXEC));
  // mkostemp has put the real name into `path`. Once that is gone, the data last until the last
  // descriptor is closed.
  if (file.IsOpen()) unlink(path.c_str());
  return file;
}

}  // namespace qox::SDF
