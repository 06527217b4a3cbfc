/*
 * Asks the kernel to provide the whole pages within a range, and leaves out partial ones at its
 * ends.
 */
#include "os/FreshPages.h"

#include <sys/mman.h>
#include <unistd.h>

#include <cstdint>

namespace qox::os {

#ifndef MADV_POPULATE_WRITE  // older headers lack it, and older systems refuse it
constexpr int MADV_POPULATE_WRITE = 23;
#endif

void PreparePages(void* begin, size_t size) noexcept {
  static const auto page = static_cast<uintptr_t>(sysconf(_SC_PAGESIZE));
  // Rounds inwards: with 4096-byte pages, 9000 bytes from address 100 give 4096 to 8192.
  const uintptr_t first = (reinterpret_cast<uintptr_t>(begin) + page - 1) / page * page;
  const uintptr_t end = (reinterpret_cast<uintptr_t>(begin) + size) / page * page;
  if (first < end) madvise(reinterpret_cast<void*>(first), end - first, MADV_POPULATE_WRITE);
}

}  // namespace qox::os
