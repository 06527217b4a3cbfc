// Memory in pieces that lie so near each other that 32 bits can lead from any place in them to any other.
#pragma once

#include <cstddef>
#include <utility>
#include <vector>

namespace qox::os {

class NearMemory {
public:
  explicit NearMemory(size_t reach) : m_reach(reach) {}  // from the first byte of all pieces to the last
  ~NearMemory();
  NearMemory(const NearMemory&) = delete;
  NearMemory& operator=(const NearMemory&) = delete;

  // Whole pages, which take memory when they are used for the first time and are zero then.
  std::byte* Add(size_t size);

private:
  std::byte* TryPlace(std::byte* wish, size_t size);

  const size_t m_reach;
  std::byte *m_lowest = nullptr, *m_highest = nullptr;
  std::vector<std::pair<std::byte*, size_t>> m_pieces;
};

}  // namespace qox::os
