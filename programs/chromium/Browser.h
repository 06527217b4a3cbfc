// A browser of its own, spoken to in its DevTools protocol: JSON messages that end with a zero byte, through two pipes.
// Answers have the number of their call; all other messages are events.
#pragma once

#include <rapidjson/document.h>
#include <sys/types.h>

#include <chrono>
#include <functional>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>

// Ends the program with this exit code, and its text in the output.
struct Failure : std::runtime_error {
  Failure(int code, const std::string& text) : std::runtime_error(text), exit_code(code) {}
  int exit_code;
};

// Those that callers have texts for; with kOther, they get that of the program.
enum ExitCode { kOther = 1, kInternal, kNavigation, kTimeout, kCrash = 7, kOpenOutput, kWriteOutput, kNoRight };

using Json = rapidjson::Value;
using Clock = std::chrono::steady_clock;

class Browser {
public:
  // The arguments begin with the program. What it says goes to the log.
  Browser(const std::vector<std::string>& arguments, const std::string& log);
  Browser(const Browser&) = delete;
  ~Browser();

  std::function<void(const std::string& method, const Json& details)> on_event;

  void SetSession(std::string id) { m_session = std::move(id); }  // which page later calls mean
  // The answer is dropped, but it can be asked whether there is one.
  int Send(const char* method, const Json& details = Json(rapidjson::kObjectType));
  bool IsAnswered(int call) const { return !m_open.contains(call); }
  // Returns the result; raises kTimeout when the time has come.
  rapidjson::Document Call(const char* method, const Json& details = Json(rapidjson::kObjectType),
                           Clock::time_point end = Clock::time_point::max());
  // Hands over events until one has made this true, or the time has come: then it is false.
  bool WaitFor(const std::function<bool()>& is_done, Clock::time_point end);

private:
  bool ReadMessages(Clock::time_point end);  // false when the time has come
  void Take(const char* message);

  int m_to = -1, m_from = -1, m_count = 0, m_awaited = 0;
  pid_t m_process = 0;
  std::string m_session, m_rest;
  std::set<int> m_open;  // calls
  bool m_has_answered = false;
  rapidjson::Document m_answer;
};
