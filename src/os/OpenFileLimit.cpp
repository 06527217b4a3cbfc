/*
 * Raises the soft limit on open files and later restores it if its own value still stands.
 */
#include "os/OpenFileLimit.h"

#include <sys/resource.h>

namespace qox::os {

OpenFileLimit::OpenFileLimit(unsigned wanted) noexcept {
  rlimit limit;
  if (getrlimit(RLIMIT_NOFILE, &limit) != 0 || limit.rlim_cur >= wanted) return;
  m_before = limit.rlim_cur;
  // The hard limit caps it: 4096 wanted with 1024 allowed gives 1024.
  limit.rlim_cur = std::min<rlim_t>(wanted, limit.rlim_max);
  if (setrlimit(RLIMIT_NOFILE, &limit) == 0) m_raised = limit.rlim_cur;
}

OpenFileLimit::~OpenFileLimit() {
  rlimit limit;
  if (m_raised == 0 || getrlimit(RLIMIT_NOFILE, &limit) != 0 || limit.rlim_cur != m_raised) return;
  limit.rlim_cur = m_before;
  setrlimit(RLIMIT_NOFILE, &limit);
}

}  // namespace qox::os
