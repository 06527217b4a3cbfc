/*
 * Drops a reference, and deletes the object when the count was 1.
 */
#include "base/core/RefCounted.h"

namespace qox {

bool RefCountedObject::ReleaseOne() noexcept {
  int32_t count = m_count.load();
  // A failed exchange reloads count, so the replacement is worked out afresh; after success count
  // still holds the old value.
  while (!m_count.compare_exchange_weak(count, count == 1 ? kDying : count - 1)) {
  }
  if (count != 1) return false;
  delete this;
  return true;
}

}  // namespace qox
