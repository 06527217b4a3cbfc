/*
 * Answers questions about processes and threads, and holds SIGPIPE back from a thread for a while.
 */
#include "os/Process.h"

#include <pthread.h>
#include <signal.h>
#include <unistd.h>

#include <cerrno>

namespace qox::os {
namespace {

std::string& OwnThreadName() noexcept {
  thread_local std::string name;
  return name;
}

}  // namespace

uint32_t ProcessId() noexcept { return static_cast<uint32_t>(getpid()); }

bool IsProcessAlive(uint32_t id) noexcept {
  const auto pid = static_cast<pid_t>(id);
  return pid > 0 && (kill(pid, 0) == 0 || errno == EPERM);  // 0 and below would ask about groups
}

void SetThreadName(const char* name) {
  std::string& full = OwnThreadName();
  full = name;
  // Longer names would be refused, not cut.
  pthread_setname_np(pthread_self(), full.substr(0, 15).c_str());
}

const std::string& ThreadName() noexcept { return OwnThreadName(); }

BrokenPipesAreErrors::BrokenPipesAreErrors() noexcept {
  sigset_t pending;
  sigpending(&pending);
  // A signal that waited before must still be there afterwards.
  m_was_pending = sigismember(&pending, SIGPIPE);
  sigemptyset(&m_pipe);
  sigaddset(&m_pipe, SIGPIPE);
  pthread_sigmask(SIG_BLOCK, &m_pipe, &m_before);
}

BrokenPipesAreErrors::~BrokenPipesAreErrors() {
  constexpr timespec kNow = {};
  // Takes away a SIGPIPE that came meanwhile, which would strike once the old mask returns. The
  // time of zero means no waiting: with none there, EAGAIN ends the loop.
  while (!m_was_pending && sigtimedwait(&m_pipe, nullptr, &kNow) < 0 && errno == EINTR) {
  }
  pthread_sigmask(SIG_SETMASK, &m_before, nullptr);
}

}  // namespace qox::os
