/*
 * Reserves addresses without access, which Commit then opens for reading and writing.
 */
#include "os/AddressRange.h"

#include <sys/mman.h>

#include <new>

namespace qox::os {

AddressRange::AddressRange(size_t size) {
  // For 64 GB it tries 64, 32, 16 and 8 before it gives up.
  for (m_size = size; m_size >= size / 8; m_size /= 2) {
    void* begin = mmap(nullptr, m_size, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    if (begin != MAP_FAILED) {
      m_begin = static_cast<std::byte*>(begin);
      return;
    }
  }
  throw std::bad_alloc();
}

AddressRange::~AddressRange() { munmap(m_begin, m_size); }

void AddressRange::Commit(size_t from, size_t to) {
  if (to > m_size || mprotect(m_begin + from, to - from, PROT_READ | PROT_WRITE)) throw std::bad_alloc();
}

}  // namespace qox::os
