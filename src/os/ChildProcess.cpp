/*
 * Runs a program through a starter process, feeds its input, hands on its output and returns its
 * exit code. Talk owns the pipes and the Starter, and a single poll loop serves input, output,
 * errors, the starter's line, the time limit and the wish to cancel, so that neither side blocks
 * the other. Failures are raised as std::system_error. That unwinds Talk, whose Starter closes the
 * line and waits for its process.
 */
#include "os/ChildProcess.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <system_error>
#include <utility>

#include "os/Files.h"
#include "os/Process.h"
#include "os/StarterWords.h"

extern char** environ;

namespace qox::os {
namespace {

using Clock = std::chrono::steady_clock;

// Takes the number itself, since the posix_spawn functions return theirs instead of setting errno.
void Check(int error, const char* what) {
  if (error != 0) throw std::system_error(error, std::generic_category(), what);
}

class Descriptor {
public:
  explicit Descriptor(int number = -1) noexcept : m_number(number) {}
  Descriptor(Descriptor&& other) noexcept : m_number(std::exchange(other.m_number, -1)) {}
  Descriptor& operator=(Descriptor&& other) noexcept {
    // The old number goes to the other object and is closed with it.
    std::swap(m_number, other.m_number);
    return *this;
  }
  ~Descriptor() { Close(); }

  int Get() const noexcept { return m_number; }
  // The number is -1 afterwards, so a second call does nothing and poll skips the entry.
  void Close() noexcept {
    if (m_number >= 0) close(std::exchange(m_number, -1));
  }

private:
  int m_number;
};

struct Pipe {
  Pipe() {
    int ends[2];
    // Without close-on-exec, a child that another thread starts meanwhile would inherit the ends
    // and keep the pipe open.
    Check(pipe2(ends, O_CLOEXEC) == 0 ? 0 : errno, "pipe");
    read = Descriptor(ends[0]);
    write = Descriptor(ends[1]);
  }
  Descriptor read, write;
};

// What a program gets as its 0, 1, 2, ... Placing one must not close another that still waits for its place.
class Places {
public:
  explicit Places(const std::vector<int>& given) {
    Check(posix_spawn_file_actions_init(&m_actions), "posix_spawn");
    const int above = static_cast<int>(given.size());
    for (int place = 0; place < above; ++place) {
      // With 5 given, the copies get numbers from 5 up, so filling the places 0 to 4 can't
      // overwrite one. What dup2 places stays open in the new program, while the copies close on
      // exec.
      m_copies.emplace_back(fcntl(given[place], F_DUPFD_CLOEXEC, above));
      Check(m_copies.back().Get() < 0 ? errno : 0, "fcntl");
      Check(posix_spawn_file_actions_adddup2(&m_actions, m_copies.back().Get(), place), "posix_spawn");
    }
  }
  Places(const Places&) = delete;
  ~Places() { posix_spawn_file_actions_destroy(&m_actions); }

  const posix_spawn_file_actions_t* Get() const noexcept { return &m_actions; }

private:
  posix_spawn_file_actions_t m_actions;
  std::vector<Descriptor> m_copies;
};

// The host's handlers and masks stay with the host. In a group of its own, the starter gets no signals of the terminal:
// it still ends the program when the host ends by one.
class Attributes {
public:
  Attributes() {
    Check(posix_spawnattr_init(&m_attributes), "posix_spawn");
    sigset_t none, all;
    sigemptyset(&none);
    sigfillset(&all);
    posix_spawnattr_setsigmask(&m_attributes, &none);
    posix_spawnattr_setsigdefault(&m_attributes, &all);
    posix_spawnattr_setpgroup(&m_attributes, 0);
    // Each value above counts only with its flag.
    posix_spawnattr_setflags(&m_attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETPGROUP);
  }
  Attributes(const Attributes&) = delete;
  ~Attributes() { posix_spawnattr_destroy(&m_attributes); }

  const posix_spawnattr_t* Get() const noexcept { return &m_attributes; }

private:
  posix_spawnattr_t m_attributes;
};

// The program that starts the other one (programs/starter.cpp), and ends it when this object goes.
class Starter {
public:
  Starter(const ChildOrder& order, int input, int output, int errors) {
    int ends[2];
    Check(socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) == 0 ? 0 : errno, "socketpair");
    m_line = Descriptor(ends[0]);
    const Descriptor other(ends[1]);
    std::vector<int> given{input, output, errors};
    given.insert(given.end(), order.descriptors.begin(), order.descriptors.end());
    given.push_back(other.Get());

    // With two more descriptors in the order, they take the places 3 and 4 and the line takes 5,
    // so the starter is told 5.
    const std::string path = ModuleFolder() + "/lumosa/starter", line = std::to_string(given.size() - 1);
    std::vector<const char*> arguments{path.c_str(), line.c_str()};
    for (const std::string& readable : order.readable) arguments.insert(arguments.end(), {"-r", readable.c_str()});
    for (const std::string& writable : order.writable) arguments.insert(arguments.end(), {"-w", writable.c_str()});
    arguments.push_back(order.program.c_str());
    for (const std::string& argument : order.arguments) arguments.push_back(argument.c_str());
    arguments.push_back(nullptr);
    // Both temporaries live until the call has returned, which keeps the copied descriptors open
    // for it.
    Check(posix_spawn(&m_process, path.c_str(), Places(given).Get(), Attributes().Get(),
                      const_cast<char**>(arguments.data()), environ),
          path.c_str());
  }
  Starter(const Starter&) = delete;
  ~Starter() {
    // Closing comes first, as the sign for the starter to end the program. Otherwise the wait
    // could last as long as the program runs.
    m_line.Close();
    while (waitpid(m_process, nullptr, 0) < 0 && errno == EINTR) {
    }
  }

  int GetLine() const noexcept { return m_line.Get(); }

  int ReadExitCode(const std::string& program) const {
    // This stands if the starter goes without a word: read returns 0 and ECHILD is raised.
    StarterWord word{StarterWord::kFailed, ECHILD};
    ssize_t size;
    do size = read(m_line.Get(), &word, sizeof word);
    while (size < 0 && errno == EINTR);
    if (word.kind == StarterWord::kFailed) Check(word.value, program.c_str());
    return word.value;
  }

private:
  Descriptor m_line;
  pid_t m_process = 0;
};

class Talk {
public:
  explicit Talk(const ChildOrder& order)
      : m_order(order),
        m_starter(order, m_input.read.Get(), m_output.write.Get(), (order.errors ? m_errors : m_output).write.Get()) {
    // While the host held the program's ends, the output would never come to an end, and writing
    // to a program that has stopped reading would not fail.
    m_input.read.Close();
    m_output.write.Close();
    m_errors.write.Close();
    // Errors then go into the pipe of the output, and this one must not keep Run waiting.
    if (!order.errors) m_errors.read.Close();
    // POLLOUT promises room for some bytes, not for a whole block. A blocking write could wait for
    // ever on a program that itself waits for its output to be read.
    fcntl(m_input.write.Get(), F_SETFL, O_NONBLOCK);
    if (!order.input) m_input.write.Close();
  }

  int Run() {
    const auto begin = Clock::now();
    bool has_ended = false;
    // The word of the starter isn't enough, since output may still lie in the pipes.
    while (m_output.read.Get() >= 0 || m_errors.read.Get() >= 0 || !has_ended) {
      pollfd waiting[] = {{m_output.read.Get(), POLLIN, 0},
                          {m_errors.read.Get(), POLLIN, 0},
                          {m_input.write.Get(), POLLOUT, 0},
                          {has_ended ? -1 : m_starter.GetLine(), POLLIN, 0}};
      const int count = poll(waiting, std::size(waiting), GetPatience(begin));
      if (count < 0 && errno != EINTR) Check(errno, "poll");
      if (m_order.cancel && *m_order.cancel) Check(ECANCELED, m_order.program.c_str());
      if (count <= 0) continue;
      // Any event counts, since a closed pipe may report POLLHUP without POLLIN. Reading then
      // finds the end.
      if (waiting[0].revents) Read(m_output.read, m_order.output);
      if (waiting[1].revents) Read(m_errors.read, m_order.errors);
      if (waiting[2].revents) Write();
      // The line is polled no more after this: its word stays unread until the loop is over and
      // would wake poll at once each time.
      has_ended |= waiting[3].revents != 0;
    }
    return m_starter.ReadExitCode(m_order.program);
  }

private:
  // In milliseconds; -1 for ever
  int GetPatience(Clock::time_point begin) const {
    constexpr int kLook = 50;  // after the wish to cancel
    if (m_order.most == m_order.most.max()) return m_order.cancel ? kLook : -1;
    const auto left = m_order.most - std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - begin);
    if (left.count() <= 0) Check(ETIMEDOUT, m_order.program.c_str());
    // With 600 ms left and a flag to watch it is 50, with 30 left it is 30. The other bound keeps
    // long limits within an int.
    return static_cast<int>(std::min<int64_t>(left.count(), m_order.cancel ? kLook : 1 << 30));
  }

  void Read(Descriptor& from, const std::function<void(std::string_view)>& to) {
    const ssize_t size = read(from.Get(), m_buffer.data(), m_buffer.size());
    if (size < 0 && errno == EINTR) return;
    if (size <= 0) return from.Close();
    // Without a receiver the bytes are still read, or the program would block on a full pipe.
    if (to) to({m_buffer.data(), static_cast<size_t>(size)});
  }

  void Write() {
    // A write may take just a part, say 4096 of 65536 bytes. The next one goes on from there, and
    // more input is asked for once all is written. An empty answer ends the input.
    if (m_next == m_rest.size()) {
      m_rest.resize(kBuffer);
      m_rest.resize(m_order.input(m_rest.data(), m_rest.size()));
      m_next = 0;
      if (m_rest.empty()) return m_input.write.Close();
    }
    // If the program has closed its input, write must return EPIPE instead of ending the host by a
    // signal.
    const BrokenPipesAreErrors guard;
    const ssize_t size = write(m_input.write.Get(), m_rest.data() + m_next, m_rest.size() - m_next);
    if (size >= 0)
      m_next += size;
    else if (errno != EINTR && errno != EAGAIN)
      m_input.write.Close();  // it has read enough
  }

  static constexpr size_t kBuffer = 1 << 16;

  const ChildOrder& m_order;
  Pipe m_input, m_output, m_errors;
  // It must stay behind the pipes, whose ends its constructor uses.
  const Starter m_starter;
  std::string m_buffer = std::string(kBuffer, '\0'), m_rest;
  size_t m_next = 0;
};

}  // namespace

int RunChild(const ChildOrder& order) { return Talk(order).Run(); }

}  // namespace qox::os
