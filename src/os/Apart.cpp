#include "os/Apart.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <new>

namespace qox::os {
namespace {

constexpr unsigned kMostSeconds = 60;

// The host's handlers know nothing of this process, and nobody wants to read what it says.
void LeaveTheHostAlone() {
  for (const int number : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGXCPU, SIGALRM}) std::signal(number, SIG_DFL);
  sigset_t none;
  sigemptyset(&none);
  sigprocmask(SIG_SETMASK, &none, nullptr);
  alarm(2 * kMostSeconds);  // the time of the processor stands still while a lock is awaited that nobody opens here
  const rlimit no_core = {0, 0}, time = {kMostSeconds, kMostSeconds};
  setrlimit(RLIMIT_CORE, &no_core);
  setrlimit(RLIMIT_CPU, &time);
  const int nowhere = open("/dev/null", O_WRONLY);
  dup2(nowhere, STDOUT_FILENO);
  dup2(nowhere, STDERR_FILENO);
}

}  // namespace

SharedMemory::SharedMemory(size_t size) : m_size(size ? size : 1) {
  void* const block = mmap(nullptr, m_size, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
  if (block == MAP_FAILED) throw std::bad_alloc();
  m_data = static_cast<unsigned char*>(block);
}

SharedMemory::~SharedMemory() { munmap(m_data, m_size); }

bool RunApart(const std::function<void()>& work) {
  const SharedMemory is_done(1);  // the host may take away the exit code
  const pid_t child = fork();
  if (child < 0) return false;
  if (child == 0) {
    LeaveTheHostAlone();
    try {
      work();
      *is_done.data() = 1;
    } catch (...) {
    }
    _exit(0);
  }
  while (waitpid(child, nullptr, 0) < 0 && errno == EINTR) {
  }
  return *is_done.data() != 0;
}

}  // namespace qox::os
