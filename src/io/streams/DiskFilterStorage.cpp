/*
 * Opens the file on the first Store and keeps it open, so that later data follows in the same file
 * until reading begins.
 */
#include "io/streams/DiskFilterStorage.h"

#include "base/sys/Path.h"
#include "base/sys/PathOps.h"
#include "io/streams/FilterRW.h"

namespace qox::Filters {

size_t DiskFilterStorage::Store(Filter& source) {
  if (!m_file) {
    const std::string path = m_path.ConvertToUtf8();
    if (!PathOps::CreateDirectories(SplitLastPathComponent(path).first)) return 0;
    m_file = std::make_unique<StdFile>(m_path, StdFile::e_write_mode);
  }
  return CopyToFilter(source, *m_file);
}

std::unique_ptr<Filter> DiskFilterStorage::OpenForReading() {
  if (!m_file) return nullptr;
  std::unique_ptr<Filter> reader = m_file->CreateInputIterator();
  reader->Seek(0, Filter::e_begin);
  // From here a second call returns null, until Store opens the file anew.
  m_file.reset();
  return reader;
}

}  // namespace qox::Filters
