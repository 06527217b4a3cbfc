/*
 * Holds a block of memory whose mapping grows on demand but is not cut when the size is lowered,
 * backed by a nameless file if possible.
 */
#include "io/streams/MappedStorage.h"

#include <cstring>
#include <system_error>

#include "io/streams/TempFile.h"

namespace qox::SDF {

void MappedStorage::Resize(size_t size) {
  if (size <= m_memory.size()) {
    m_size = size;
    return;
  }
  if (!m_memory.data()) {
    try {
      m_file = CreateNamelessFile();
      if (m_file.IsOpen()) {
        m_file.Reserve(size);
        m_memory = os::Mapping(m_file, 0, size, true);
      }
    } catch (const std::system_error&) {
      // A closed file also tells later calls to grow the mapping without reserving room.
      m_file.Close();
    }
    if (!m_memory.data()) m_memory = os::Mapping(size);
  } else {
    if (m_file.IsOpen()) m_file.Reserve(size);
    m_memory.Resize(size);
  }
  m_size = size;
}

void MappedStorage::Fill(unsigned char value) noexcept {
  if (m_size) std::memset(m_memory.data(), value, m_size);
}

}  // namespace qox::SDF
