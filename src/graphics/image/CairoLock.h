// One thread at a time draws with cairo: once ten fonts are open, it closes some that other threads still read.
#pragma once

#include <mutex>

namespace qox::Img {

[[nodiscard]] inline std::unique_lock<std::mutex> LockCairo() {
  static std::mutex lock;
  return std::unique_lock(lock);
}

}  // namespace qox::Img
