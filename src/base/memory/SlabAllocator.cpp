/*
 * Serves blocks by advancing an offset in the newest slab and chains a new slab in front when the
 * rest is too small. Clear walks that chain and hands slabs of the pool's size to the pool, the
 * others to the heap.
 */
#include "base/memory/SlabAllocator.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "base/core/Exception.h"

namespace qox {

SlabPool::~SlabPool() {
  while (m_free) std::free(std::exchange(m_free, m_free->next));
}

void* SlabAllocator::Allocate(size_t size) {
  const size_t room = (size + 7) & ~size_t{7};
  // Rounding up to 8 wraps for sizes near SIZE_MAX. The unrounded size is then passed on, so that
  // AddSlab refuses it.
  if (room < size || !m_current || m_current->capacity - m_current->used < room) AddSlab(std::max(room, size));
  unsigned char* block = reinterpret_cast<unsigned char*>(m_current) + m_current->used;
  m_current->used += static_cast<uint32_t>(room);
  return block;
}

void SlabAllocator::AddSlab(size_t room) {
  Slab* slab;
  if (m_pool && m_pool->m_free && room <= m_pool->m_slab_size - sizeof(Slab)) {
    slab = std::exchange(m_pool->m_free, m_pool->m_free->next);
  } else {
    const size_t capacity = std::max<size_t>(room + sizeof(Slab), m_min_slab_size);
    // The second test catches a sum that wrapped: room would then exceed the capacity.
    slab = capacity > UINT32_MAX || room > capacity ? nullptr : static_cast<Slab*>(std::malloc(capacity));
    if (!slab)
      throw Common::BadAllocException("slab != 0", __LINE__, "Common/SlabAllocator", "qox::SlabAllocator::Allocate",
                                      static_cast<uint32_t>(std::min<size_t>(room, UINT32_MAX)));
    slab->capacity = static_cast<uint32_t>(capacity);
  }
  slab->used = sizeof(Slab);
  slab->next = m_current;
  m_current = slab;
}

void SlabAllocator::Clear() {
  while (m_current) {
    if (m_on_release) m_on_release(*m_current);
    // The next pointer is read before the slab is freed or relinked.
    Slab* slab = std::exchange(m_current, m_current->next);
    if (m_pool && slab->capacity == m_pool->m_slab_size) {
      slab->next = std::exchange(m_pool->m_free, slab);
    } else {
      std::free(slab);
    }
  }
}

}  // namespace qox
