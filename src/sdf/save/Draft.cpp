/*
 * Keeps an existing file whole until its replacement is complete. `Draft` writes to a locked
 * neighbour of the target, and `TakePlace` moves that over the target once the filter from `Open`
 * is gone; `WholeFile` and `SaveText` build on this. Devices can't be replaced, so they are
 * written directly. `MakeStaging` gives scratch room instead, in a nameless file or, failing that,
 * in memory.
 */
#include "sdf/save/Draft.h"

#include <sys/file.h>
#include <sys/stat.h>

#include <cerrno>
#include <cstdio>

#include "base/core/Exception.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MemoryFilter.h"
#include "io/streams/StdFile.h"
#include "io/streams/TempFile.h"
#include "os/Process.h"

namespace qox::SDF {

namespace {

bool LiesAt(const os::File& file, const std::string& path) {
  os::FileId there;
  return os::GetFileId(path, there) && there == file.Id();
}

// A draft that nobody has locked is the rest of a save that was killed.
bool RemoveLeftover(const std::string& path) {
  std::error_code error;
  const os::File old(path, os::OpenMode::kUpdate, error);
  // The path is compared again after locking, as another process may have removed or replaced the
  // file between the opening and the lock. What is removed could then be a live draft.
  return !error && flock(old.Descriptor(), LOCK_EX | LOCK_NB) == 0 && LiesAt(old, path) &&
         std::remove(path.c_str()) == 0;
}

}  // namespace

Draft::Draft(const std::string& target) : m_target(target) {
  // What replaces a file that others may not read must not be open to them meanwhile.
  os::FileId old;
  const os::OpenMode mode = os::GetFileId(target, old) ? os::OpenMode::kNew : os::OpenMode::kCreate;
  // Replacing a file needs rights to the folder only, so the write protection of the file itself
  // is tested by opening it.
  if (mode == os::OpenMode::kNew) os::File(target, os::OpenMode::kUpdate);  // an error when it is write-protected
  for (uint32_t i = 0; !m_file.IsOpen(); ++i) {
    m_path = os::MakeNeighbour(target, ".qox_draft" + std::to_string(i));
    std::error_code error;
    // A leftover is removed and the same name tried again; a name that a running save holds leads
    // to the next, from .qox_draft0 to .qox_draft1.
    do m_file = os::File(m_path, mode, error);
    while (error == std::errc::file_exists && RemoveLeftover(m_path));
    if (error == std::errc::file_exists) continue;  // of a save that goes on now
    if (error) throw std::system_error(error, "Can't write beside " + target);
    // Another save may take it for a leftover before it is locked. Where files can't be locked, leftovers stay.
    if ((flock(m_file.Descriptor(), LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) || !LiesAt(m_file, m_path))
      m_file.Close();
  }
  // The duplicate shares the lock, which so outlives the filter that takes `m_file` and closes it.
  m_lock = os::File::Duplicate(m_file.Descriptor());
}

Draft::~Draft() {
  if (!m_path.empty()) std::remove(m_path.c_str());
}

std::unique_ptr<Filters::Filter> Draft::Open() {
  return std::make_unique<Filters::StdFile>(std::move(m_file), UString(StringRef(m_path)));
}

void Draft::TakePlace() {
  os::ReplaceFile(m_path, m_target);
  // Cleared only after the move has worked: if that throws, the destructor still removes the
  // draft.
  m_path.clear();
  m_lock.Close();
}

bool IsDevice(const std::string& path) {
  struct stat status;
  return stat(path.c_str(), &status) == 0 && !S_ISREG(status.st_mode);
}

WholeFile::WholeFile(const UString& path) try {
  const std::string target = path.ConvertToUtf8();
  if (IsDevice(target)) {
    m_file = std::make_unique<Filters::StdFile>(path, Filters::StdFile::e_write_mode);
  } else {
    m_file = m_draft.emplace(target).Open();
  }
} catch (const std::system_error& error) {
  QOX_FAIL("%s", error.what());
}

void WholeFile::Finish() try {
  // The filter goes first, since `TakePlace` may come only after it is closed.
  m_file.reset();
  if (m_draft) m_draft->TakePlace();
} catch (const std::system_error& error) {
  QOX_FAIL("%s", error.what());
}

DeviceOutput::DeviceOutput(const std::string& path)
    : BufFilter(nullptr, 1 << 16, false), m_device(std::fopen(path.c_str(), "wbe"), std::fclose) {
  if (!m_device) throw std::system_error(errno, std::generic_category(), path);
  // Without stdio's own buffer, a failed write shows in `Process` and not at closing.
  std::setvbuf(m_device.get(), nullptr, _IONBF, 0);
}

size_t DeviceOutput::Process() {
  const size_t waiting = mp_pos - mp_buf_begin;
  const os::BrokenPipesAreErrors guard;
  if (std::fwrite(mp_buf_begin, 1, waiting, m_device.get()) != waiting)
    throw std::system_error(errno, std::generic_category(), "Can't write");
  return m_buf_size;
}

void DeviceOutput::Flush() {
  // With 100 bytes waiting, `Process` writes those 100 and returns the size of the whole buffer,
  // which is free again once the position is set back.
  m_avail = Process();
  mp_pos = mp_buf_begin;
}

std::unique_ptr<Filters::Filter> MakeStaging(bool on_disk) {
  if (on_disk) {
    if (os::File file = CreateNamelessFile(); file.IsOpen())
      return std::make_unique<Filters::StdFile>(std::move(file), UString(u"staging"));
  }
  return std::make_unique<Filters::MemoryFilter>(size_t{1} << 18, false);
}

void SaveText(const UString& path, StringRef text) try {
  const auto write = [&](Filters::Filter& file) {
    Filters::FilterWriter writer(file);
    writer.WriteString(text);
    writer.Flush();
  };
  const std::string target = path.ConvertToUtf8();
  if (IsDevice(target)) {
    DeviceOutput device(target);
    return write(device);
  }
  Draft draft(target);
  write(*draft.Open());
  draft.TakePlace();
} catch (const std::system_error& error) {
  QOX_FAIL("%s", error.what());
}

}  // namespace qox::SDF
