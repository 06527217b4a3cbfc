/*
 * Gets and returns memory through a common interface, from the C heap or from aligned operator
 * new. An allocator with no reallocation of its own inherits one that allocates, copies and frees.
 */
#include "base/memory/Allocator.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <new>

namespace qox {

void* BasicAllocator::Reallocate(void* block, size_t old_size, size_t new_size) {
  void* fresh = Allocate(new_size);
  if (!fresh && new_size) return nullptr;  // the old block stays, as with realloc
  // Either size may be 0, and then there is nothing to copy and the pointer may be null. Growing
  // from 4 to 1000 bytes copies 4.
  if (old_size && new_size) std::memcpy(fresh, block, std::min(old_size, new_size));
  Free(block);
  return fresh;
}

void* Mallocator::Allocate(size_t size) { return std::malloc(size); }
void Mallocator::Free(void* block) { std::free(block); }
void* Mallocator::Reallocate(void* block, size_t, size_t new_size) { return std::realloc(block, new_size); }

Mallocator& GetMallocator() {
  static Mallocator allocator;
  return allocator;
}

void* AlignedAllocator<16>::Allocate(size_t size) { return ::operator new (size, std::align_val_t{16}, std::nothrow); }
// Memory from the aligned operator new must go back through the delete with the same alignment.
void AlignedAllocator<16>::Free(void* block) { ::operator delete (block, std::align_val_t{16}); }

StringRef CopyText(BasicAllocator& allocator, StringRef text) {
  if (text.empty()) return {};
  // The size is widened before the 1 is added, so the zero byte can't make it wrap.
  char* copy = static_cast<char*>(allocator.Allocate(size_t{text.size()} + 1));
  if (!copy) throw std::bad_alloc();
  std::memcpy(copy, text.data(), text.size());
  copy[text.size()] = '\0';
  return {copy, text.size()};
}

}  // namespace qox
