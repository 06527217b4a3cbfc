// How many files this process may have open at once.
#pragma once

namespace qox::os {

// Raises the limit to `wanted` files while it lives, as far as the system lets it; a higher limit stays. The old limit
// comes back at the end, unless somebody else has changed it meanwhile.
class OpenFileLimit {
public:
  explicit OpenFileLimit(unsigned wanted) noexcept;
  OpenFileLimit(const OpenFileLimit&) = delete;
  OpenFileLimit& operator=(const OpenFileLimit&) = delete;
  ~OpenFileLimit();

private:
  unsigned long long m_before = 0;
  unsigned long long m_raised = 0;  // 0: left alone
};

}  // namespace qox::os
