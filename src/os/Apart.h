// Code that may crash, such as a decoder that trusts its data, runs in a process of its own.
#pragma once

#include <cstddef>
#include <functional>

namespace qox::os {

// Memory, zeros at first, in which such code leaves its results.
class SharedMemory {
public:
  explicit SharedMemory(size_t size);  // raises std::bad_alloc
  SharedMemory(const SharedMemory&) = delete;
  SharedMemory& operator=(const SharedMemory&) = delete;
  ~SharedMemory();

  unsigned char* data() const noexcept { return m_data; }

private:
  unsigned char* m_data;
  size_t m_size;
};

// False when the code threw, crashed, needed more than a minute of the processor or two minutes in all. It starts with
// a copy of all memory but has only its own thread: it must not wait for others.
bool RunApart(const std::function<void()>& work);

}  // namespace qox::os
