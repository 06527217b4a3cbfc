// Addresses that are reserved at once and become memory piece by piece, so that what lies there never moves.
#pragma once

#include <cstddef>

namespace qox::os {

class AddressRange {
public:
  // Takes what the system grants: at least an 8th of `size`, else raises std::bad_alloc.
  explicit AddressRange(size_t size);
  ~AddressRange();
  AddressRange(const AddressRange&) = delete;
  AddressRange& operator=(const AddressRange&) = delete;

  std::byte* Begin() const noexcept { return m_begin; }
  size_t Size() const noexcept { return m_size; }
  // Makes memory of [from, to), whole pages; it is zeroed when it is used for the first time.
  void Commit(size_t from, size_t to);

private:
  std::byte* m_begin;
  size_t m_size;
};

}  // namespace qox::os
