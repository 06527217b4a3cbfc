/*
 * Runs real programs through RunChild and checks exit codes, arguments, pipes, descriptors, file
 * access and the end of whole process families. Most tests give a script to Shell, and ReadAll
 * collects what it writes. Where processes must be gone, the scripts print their numbers, which
 * are then looked up.
 */
#include "os/ChildProcess.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <sstream>
#include <thread>

#include "os/Files.h"
#include "os/Process.h"

namespace qox::os {
namespace {

using namespace std::chrono_literals;

ChildOrder Shell(const std::string& script) { return {.program = "/bin/sh", .arguments = {"-c", script}}; }

// Works on its own copy of the order, so the caller's gets no reference to the local text.
std::string ReadAll(ChildOrder order) {
  std::string output;
  order.output = [&](std::string_view text) { output += text; };
  RunChild(order);
  return output;
}

TEST(ChildProcess, TellsItsExitCode) {
  EXPECT_EQ(RunChild(Shell("exit 7")), 7);
  // The shell kills itself, so the answer is 137.
  EXPECT_EQ(RunChild(Shell("kill -9 $$")), 128 + 9);
  const auto old = signal(SIGCHLD, SIG_IGN);  // then the system forgets the codes of this process's own children
  EXPECT_EQ(RunChild(Shell("exit 7")), 7);
  signal(SIGCHLD, old);
}

TEST(ChildProcess, GetsItsArgumentsAsTheyAre) {
  // printf repeats its format for each argument, so the brackets show where each one begins and
  // ends, even the empty one.
  EXPECT_EQ(ReadAll({.program = "/usr/bin/printf", .arguments = {"[%s]", "", "a b", "$HOME", "\"", "-x"}}),
            "[][a b][$HOME][\"][-x]");
}

TEST(ChildProcess, AnswersWhileItReads) {
  constexpr size_t kSize = 5'000'000;  // more than pipes hold
  size_t left = kSize;
  ChildOrder order{.program = "/bin/cat"};
  order.input = [&](char* to, size_t size) {
    // Once `left` is 0, this returns 0 and so ends the input.
    size = std::min(size, left);
    std::fill_n(to, size, 'x');
    left -= size;
    return size;
  };
  EXPECT_EQ(ReadAll(order), std::string(kSize, 'x'));
  // The program ends while input is still left, which must not count as a failure.
  order.program = "/bin/true";  // reads nothing
  left = kSize;
  EXPECT_EQ(RunChild(order), 0);
}

TEST(ChildProcess, GetsOnlyItsDescriptors) {
  // dup2 makes a descriptor without close-on-exec, which a child would normally inherit.
  const int leak = dup2(1, 77), third = open("/dev/null", O_RDONLY);
  ChildOrder order = Shell("ls /proc/$$/fd | tr '\\n' ' '; readlink /proc/$$/fd/3");
  order.descriptors = {third};
  EXPECT_EQ(ReadAll(order), "0 1 2 3 /dev/null\n");
  close(leak);
  close(third);
}

TEST(ChildProcess, OpensOnlyTheFilesThatItMay) {
  const std::string folder = TempFolder() + "/lumosa-child-" + std::to_string(ProcessId());
  ChildOrder order = Shell("mkdir " + folder + "; cd " + folder + "; mkdir a b; echo 1 >a/x; echo 2 >b/x; echo 3 >y");
  ASSERT_EQ(RunChild(order), 0);
  order = Shell("cd " + folder + "; cat a/x b/x y; echo 4 >a/x; echo 5 >b/x; mv b/x b/z; cat b/z; ls a b 2>/dev/null");
  // "/no/such" shows that a missing path is no error.
  order.readable = {"/bin", "/usr", "/lib", "/lib64", "/no/such", folder + "/y"};
  order.writable = {"/dev/null", folder + "/b"};
  std::string output = ReadAll(order);
  EXPECT_TRUE(output.find("a/x: Permission denied") != output.npos) << output << "(the kernel may lack Landlock)";
  // The 5 proves that writing and renaming in b worked. ls prints only b, as a may not be read.
  EXPECT_TRUE(output.ends_with("5\nb:\nz\n")) << output;
  RemoveTree(folder);
}

// One path doesn't exist, the other is a file without the right to execute.
TEST(ChildProcess, CantBeStarted) {
  for (const char* program : {"/no/such", "/etc/passwd"})
    EXPECT_THROW(RunChild({.program = program}), std::system_error);
}

// One that stays in its group, and one that leaves it
constexpr char kFamily[] = "sleep 1000 & echo $!; setsid sleep 1000 & echo $!; sleep 0.2;";

void ExpectNoneLeft(const std::string& numbers) {
  std::istringstream lines(numbers);
  int count = 0;
  for (uint32_t process; lines >> process; ++count) EXPECT_FALSE(IsProcessAlive(process)) << process;
  // Without this, a script that printed nothing would pass.
  EXPECT_GE(count, 2);
}

TEST(ChildProcess, EndsWithAllThatItStarted) {
  ExpectNoneLeft(ReadAll(Shell(kFamily)));
  // Kept outside, because RunChild throws here and ReadAll would lose the numbers.
  std::string output;
  ChildOrder order = Shell(std::string(kFamily) + "sleep 1000");
  order.output = [&](std::string_view text) { output += text; };
  order.most = 1s;
  try {
    RunChild(order);
    FAIL();
  } catch (const std::system_error& error) {
    EXPECT_EQ(error.code(), std::errc::timed_out);
  }
  ExpectNoneLeft(output);
}

TEST(ChildProcess, IsCancelled) {
  std::atomic<bool> cancel = false;
  ChildOrder order = Shell("sleep 1000");
  order.cancel = &cancel;
  // Declared last, so the thread is joined before `cancel` goes.
  std::jthread later([&] { cancel = true; });
  EXPECT_THROW(RunChild(order), std::system_error);
}

TEST(ChildProcess, EndsWithTheHost) {
  int ends[2];
  ASSERT_EQ(pipe(ends), 0);
  // The host is a process of its own, so that SIGKILL can end it without any chance to tidy up.
  const pid_t host = fork();
  if (host == 0) {
    ChildOrder order = Shell("echo $$; sleep 1000");
    order.output = [&](std::string_view text) {
      if (write(ends[1], text.data(), text.size()) < 0) _exit(1);
    };
    RunChild(order);
  }
  char text[20] = {};
  // Waits until the shell has told its number, and so surely runs. The last byte stays zero and
  // ends the text.
  ASSERT_GT(read(ends[0], text, sizeof text - 1), 0);
  kill(host, SIGKILL);
  waitpid(host, nullptr, 0);
  const uint32_t process = std::stoul(text);
  while (IsProcessAlive(process)) std::this_thread::sleep_for(10ms);  // CTest ends this if need be
}

}  // namespace
}  // namespace qox::os
