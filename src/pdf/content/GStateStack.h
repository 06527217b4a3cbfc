// The graphics states that "q" saves and "Q" restores. There is always a current one.
#pragma once

#include <memory>
#include <vector>

#include "pdf/content/GState.h"

namespace qox::PDF {

class GStateStack {
public:
  GStateStack() { Reset({}); }

  GStateImpl& Top() const noexcept { return *m_states[m_depth - 1]; }
  void Reset(const GStateImpl& first);
  void Push();
  bool Pop();  // false when there is nothing to restore

private:
  void PushCopy(const GStateImpl& state);

  // Damaged content saves states without end. Beyond so many, they are only counted, so that each "Q" still has its
  // "q".
  static constexpr size_t kMostStates = 1 << 16;

  std::vector<std::unique_ptr<GStateImpl>> m_states;  // those beyond the current one are spare and hold nothing
  size_t m_depth = 0;
  size_t m_only_counted = 0;
};

}  // namespace qox::PDF
