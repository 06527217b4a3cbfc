// Starts another program for the library, tells its exit code and ends all that it has started. The host can't do that
// itself: it may ignore the end of its children, which loses the code, or end without a word.
//
//   starter LINE [-r PATH | -w PATH]... PROGRAM ARGUMENTS...
//
// LINE is the last descriptor that it gets: a socket that closes when the host wants no more, or has ended. Those below
// are for the program. With paths, the program sees no others (Confinement.h).
#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <stdio.h>
#include <stdlib.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>

#include "Confinement.h"
#include "os/StarterWords.h"

namespace {

using qox::os::StarterWord;

int line;

void Tell(StarterWord word) {
  // The host may have gone.
  if (write(line, &word, sizeof word) < 0) return;
}

pid_t Start(char** rules, char** program) {
  const pid_t child = fork();
  if (child != 0) return child;
  sigset_t none;
  sigemptyset(&none);
  sigprocmask(SIG_SETMASK, &none, nullptr);
  signal(SIGPIPE, SIG_DFL);
  setpgid(0, 0);
  if (program == rules || qox::os::ConfineTo(rules, program)) execv(program[0], program);
  Tell({StarterWord::kFailed, errno});
  _exit(127);
}

// Processes that left the group came to this one when their parents ended.
bool EndOneMore() {
  FILE* const file = fopen("/proc/thread-self/children", "r");
  int child = 0;
  const bool is_there = file && fscanf(file, "%d", &child) == 1;
  if (file) fclose(file);
  if (is_there) kill(child, SIGKILL);
  return is_there && waitpid(child, nullptr, 0) == child;
}

void EndAll(pid_t group) {
  kill(-group, SIGKILL);
  while (EndOneMore()) {
  }
}

// True with its status when the program has ended. Others may, too.
bool HasEnded(pid_t program, int& status) {
  pid_t ended;
  int other;
  while ((ended = waitpid(-1, &other, WNOHANG)) > 0)
    if (ended == program) {
      status = other;
      return true;
    }
  return ended < 0 && errno == ECHILD;
}

}  // namespace

int main(int count, char** arguments) {
  if (count < 3) return 2;
  line = atoi(arguments[1]);
  fcntl(line, F_SETFD, FD_CLOEXEC);
  syscall(SYS_close_range, line + 1, ~0U, 0);  // not all of the host's close by themselves
  signal(SIGPIPE, SIG_IGN);
  signal(SIGCHLD, [](int) {});
  prctl(PR_SET_CHILD_SUBREAPER, 1);
  sigset_t child_ends, before;
  sigemptyset(&child_ends);
  sigaddset(&child_ends, SIGCHLD);
  sigprocmask(SIG_BLOCK, &child_ends, &before);

  char** command = arguments + 2;
  while (command[0] && command[0][0] == '-' && command[1]) command += 2;
  if (!command[0]) return 2;
  const pid_t program = Start(arguments + 2, command);
  if (program < 0) {
    Tell({StarterWord::kFailed, errno});
    return 1;
  }
  for (int given = 0; given < line; ++given) close(given);  // so that the program's pipes end with it
  int status = 0;
  while (!HasEnded(program, status)) {
    pollfd host = {line, POLLIN, 0};
    if (ppoll(&host, 1, nullptr, &before) > 0) {
      EndAll(program);
      return 1;
    }
  }
  EndAll(program);
  Tell({StarterWord::kEnded, WIFSIGNALED(status) ? 128 + WTERMSIG(status) : WEXITSTATUS(status)});
}
