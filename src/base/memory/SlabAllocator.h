// Small blocks cut one after the other from large slabs, and given back only all at once.
#pragma once

#include <cstdint>
#include <functional>

#include "base/memory/Allocator.h"

namespace qox {

// Leads its own memory; the blocks follow it back to back.
struct Slab {
  Slab* next;
  uint32_t capacity;  // all bytes, these 16 included
  uint32_t used;

  unsigned char* Blocks() noexcept { return reinterpret_cast<unsigned char*>(this + 1); }
};
static_assert(sizeof(Slab) == 16);

// Keeps cleared slabs of one size for the allocators of a thread that share it. It must outlive them.
class SlabPool {
public:
  explicit SlabPool(uint32_t slab_size) noexcept : m_slab_size(slab_size) {}
  SlabPool(const SlabPool&) = delete;
  SlabPool& operator=(const SlabPool&) = delete;
  ~SlabPool();

private:
  friend class SlabAllocator;

  Slab* m_free = nullptr;
  uint32_t m_slab_size;
};

class SlabAllocator : public BasicAllocator {
public:
  using SlabCallback = std::function<void(Slab&)>;  // sees each slab before it is released, the newest first

  explicit SlabAllocator(uint32_t min_slab_size = 4096, SlabPool* pool = nullptr, SlabCallback on_release = {})
      : m_min_slab_size(min_slab_size), m_pool(pool), m_on_release(std::move(on_release)) {}
  SlabAllocator(const SlabAllocator&) = delete;
  SlabAllocator& operator=(const SlabAllocator&) = delete;
  ~SlabAllocator() override { Clear(); }

  void* Allocate(size_t size) final;  // aligned to 8; raises BadAllocException when there is no memory
  void Free(void*) override {}
  void Clear();

private:
  void AddSlab(size_t room);

  Slab* m_current = nullptr;
  uint32_t m_min_slab_size;
  SlabPool* m_pool;
  SlabCallback m_on_release;
};

}  // namespace qox
