#include "os/NearMemory.h"

#include <sys/mman.h>

#include <algorithm>
#include <new>

namespace qox::os {

NearMemory::~NearMemory() {
  for (const auto& [begin, size] : m_pieces) munmap(begin, size);
}

// The system sees to it that most pieces lie side by side. When something large lies between them, free addresses are
// looked for on both sides.
std::byte* NearMemory::Add(size_t size) {
  constexpr size_t kStep = size_t{1} << 26;
  m_pieces.reserve(m_pieces.size() + 1);
  std::byte* place = TryPlace(nullptr, size);
  for (size_t away = kStep; !place && away < m_reach; away += kStep) {
    place = TryPlace(m_lowest - away, size);
    if (!place) place = TryPlace(m_highest + away, size);
  }
  if (!place) throw std::bad_alloc();
  m_pieces.emplace_back(place, size);
  return place;
}

std::byte* NearMemory::TryPlace(std::byte* wish, size_t size) {
  void* const found = mmap(wish, size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
  if (found == MAP_FAILED) throw std::bad_alloc();
  auto* const begin = static_cast<std::byte*>(found);
  std::byte* const lowest = m_lowest ? std::min(m_lowest, begin) : begin;
  std::byte* const highest = std::max(m_highest, begin + size);
  if (static_cast<size_t>(highest - lowest) > m_reach) {
    munmap(found, size);
    return nullptr;
  }
  m_lowest = lowest, m_highest = highest;
  return begin;
}

}  // namespace qox::os
