#include "sdf/save/Draft.h"

#include <unistd.h>

#include <cstdio>

#include "io/streams/MemoryFilter.h"
#include "io/streams/StdFile.h"
#include "io/streams/TempFile.h"

namespace qox::SDF {

Draft::Draft(const std::string& target) : m_target(target) {
  // What replaces a file that others may not read must not be open to them meanwhile.
  os::FileId old;
  const os::OpenMode mode = os::GetFileId(target, old) ? os::OpenMode::kNew : os::OpenMode::kCreate;
  for (uint32_t i = 0; !m_file.IsOpen(); ++i) {
    m_path = target + ".tmp" + std::to_string(::getpid()) + "_" + std::to_string(i);
    std::error_code error;
    m_file = os::File(m_path, mode, error);
    if (error && error != std::errc::file_exists) throw std::system_error(error, "Can't write beside " + target);
  }
}

Draft::~Draft() {
  if (!m_path.empty()) std::remove(m_path.c_str());
}

std::unique_ptr<Filters::Filter> Draft::Open() {
  return std::make_unique<Filters::StdFile>(std::move(m_file), UString(StringRef(m_path)));
}

void Draft::TakePlace() {
  os::ReplaceFile(m_path, m_target);
  m_path.clear();
}

DeviceOutput::DeviceOutput(const std::string& path)
    : BufFilter(nullptr, 1 << 16, false), m_device(std::fopen(path.c_str(), "wbe"), std::fclose) {
  if (!m_device) throw std::system_error(errno, std::generic_category(), path);
}

size_t DeviceOutput::Process() {
  const size_t waiting = mp_pos - mp_buf_begin;
  if (std::fwrite(mp_buf_begin, 1, waiting, m_device.get()) != waiting || std::fflush(m_device.get()) != 0)
    throw std::system_error(errno, std::generic_category(), "Can't write");
  return m_buf_size;
}

void DeviceOutput::Flush() {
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

}  // namespace qox::SDF
