// A large block of zeros, such as the pixels of a page. It lies in a nameless file, so that the system can take its
// memory back when it runs short, or in memory when there is no room for the file.
#pragma once

#include "os/Files.h"

namespace qox::SDF {

class MappedStorage {
public:
  explicit MappedStorage(size_t size) { Resize(size); }

  unsigned char* GetData() const noexcept { return m_memory.data(); }
  size_t GetSize() const noexcept { return m_size; }
  void Resize(size_t size);  // may move the block when it grows
  void Fill(unsigned char value) noexcept;

private:
  os::Mapping m_memory;
  os::File m_file;  // not open: it is in memory only
  size_t m_size = 0;
};

}  // namespace qox::SDF
