// Best of five, in turns, so that both sides meet the same machine.
#pragma once

#include <algorithm>
#include <chrono>
#include <cstdio>

// Keeps the shortest wall time of each side, with plain first in each round, and prints both in
// milliseconds, then ours divided by plain: 50 ms against 100 ms gives 0.50, so below 1 ours is
// faster.
template <class Ours, class Plain>
void PrintRatio(const char* name, Ours ours, Plain plain) {
  const auto seconds = [](auto& run) {
    const auto start = std::chrono::steady_clock::now();
    run();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
  };
  double best_ours = 1e9, best_plain = 1e9;
  for (int i = 0; i < 5; ++i) {
    best_plain = std::min(best_plain, seconds(plain));
    best_ours = std::min(best_ours, seconds(ours));
  }
  std::printf("%-14s %7.1f ms, plain %7.1f ms: %.2f\n", name, best_ours * 1e3, best_plain * 1e3,
              best_ours / best_plain);
}
