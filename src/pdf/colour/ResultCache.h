// Remembers results of functions that take long to evaluate: images and shadings ask for the same colours over and
// over. Each thread has a table of its own, so nobody waits; a new result takes the place of the one in its slot.
#pragma once

#include <algorithm>
#include <atomic>
#include <bit>
#include <cstdint>
#include <memory>

namespace qox::PDF {

class ResultCache {
public:
  ResultCache(int inputs, int outputs) : m_inputs(inputs), m_outputs(outputs) {
    static std::atomic<uint64_t> count{0};
    m_serial = ++count;
  }

  // The arrays may overlap. What fails is not remembered.
  template <class Evaluate>
  void Eval(const double* in, double* out, Evaluate&& evaluate) const {
    if (m_inputs + m_outputs > kMostValues) return evaluate(in, out);
    Slot& slot = FindSlot(in);
    if (slot.serial != m_serial || !std::equal(in, in + m_inputs, slot.values)) {
      double values[kMostValues];
      std::copy_n(in, m_inputs, values);
      evaluate(values, values + m_inputs);
      std::copy_n(values, m_inputs + m_outputs, slot.values);
      slot.serial = m_serial;
    }
    std::copy_n(slot.values + m_inputs, m_outputs, out);
  }

private:
  static constexpr int kMostValues = 40;
  static constexpr size_t kNumSlots = 2048;
  struct Slot {
    uint64_t serial;  // of the function; 0: empty
    double values[kMostValues];
  };

  Slot& FindSlot(const double* in) const {
    thread_local const std::unique_ptr<Slot[]> slots(new Slot[kNumSlots]());
    uint64_t hash = m_serial;
    for (int i = 0; i < m_inputs; ++i) {
      hash = (hash ^ std::bit_cast<uint64_t>(in[i])) * 0x9E3779B97F4A7C15;
      hash ^= hash >> 32;
    }
    return slots[hash % kNumSlots];
  }

  uint64_t m_serial;
  int m_inputs, m_outputs;
};

}  // namespace qox::PDF
