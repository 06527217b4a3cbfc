/*
 * Moves buffers between an idle list and a list in use, so that later requests can take up earlier
 * memory.
 */
#include "base/memory/LargeBufferPool.h"

#include <iterator>
#include <utility>

namespace qox {

// The smallest buffer that is large enough, else the largest, which then grows.
LargeBuffer LargeBufferPool::TakeIdle(uint64_t size) {
  if (m_idle.empty()) return LargeBuffer();
  auto best = m_idle.begin();
  for (auto it = std::next(best); it != m_idle.end(); ++it) {
    const uint64_t had = best->Capacity(), has = it->Capacity();
    // Once a buffer fits, only a smaller one that still fits replaces it; until then any larger
    // one does. With 4096 and 8192 idle, 6000 takes the second.
    if (had >= size ? has >= size && has < had : has > had) best = it;
  }
  std::swap(*best, m_idle.back());
  LargeBuffer taken = std::move(m_idle.back());
  m_idle.pop_back();
  return taken;
}

std::span<unsigned char> LargeBufferPool::Acquire(uint64_t size) {
  constexpr uint64_t kStep = 4096;
  LargeBuffer& buffer = m_in_use.emplace_back(TakeIdle(size));
  // Capacity grows in whole steps, 8000 to 8192, but the span has the size that was asked for.
  if (buffer.Capacity() < size) buffer.Allocate((size + kStep - 1) / kStep * kStep);
  return {buffer.data(), size};
}

void LargeBufferPool::ReleaseAll() {
  m_idle.insert(m_idle.end(), std::make_move_iterator(m_in_use.rbegin()), std::make_move_iterator(m_in_use.rend()));
  m_in_use.clear();
}

void LargeBufferPool::FreeIdle() noexcept {
  // The emptied buffers stay in the list with capacity 0, and Acquire allocates for them again.
  for (LargeBuffer& buffer : m_idle) buffer.FreeHeap();
}

}  // namespace qox
