/*
 * Starts a browser as a child process and talks to it through two pipes. Send writes a numbered
 * call and notes the number in m_open; Take removes it when the answer comes. Nothing is read in
 * the background: messages are read while WaitFor runs, directly or inside Call, so events reach
 * on_event just then. One answer at a time is awaited, so a handler of events has to use Send: a
 * Call in it would replace the number that the outer Call waits for.
 */
#include "Browser.h"

#include <fcntl.h>
#include <poll.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>

Browser::Browser(const std::vector<std::string>& arguments, const std::string& log) {
  int orders[2], answers[2];
  if (pipe2(orders, O_CLOEXEC) != 0 || pipe2(answers, O_CLOEXEC) != 0) throw Failure(kOther, "No pipes are left");
  std::vector<char*> words;
  for (const std::string& argument : arguments) words.push_back(const_cast<char*>(argument.c_str()));
  words.push_back(nullptr);
  m_process = fork();
  if (m_process == 0) {
    const int file = open(log.empty() ? "/dev/null" : log.c_str(), O_WRONLY | O_APPEND | O_CREAT, 0600);
    // Copies from 10 upwards keep clear of 3 and 4. Without them, a pipe end that already is 3
    // would make dup2 do nothing and stay close-on-exec, so the browser would lose it.
    const int orders_copy = fcntl(orders[0], F_DUPFD_CLOEXEC, 10),
              answers_copy = fcntl(answers[1], F_DUPFD_CLOEXEC, 10);
    dup2(file, STDOUT_FILENO);
    dup2(file, STDERR_FILENO);
    dup2(orders_copy, 3);  // where browsers look for them
    dup2(answers_copy, 4);
    execv(words[0], words.data());
    _exit(127);
  }
  // As long as the parent held this writing end too, reading would not report that the browser has
  // ended.
  close(orders[0]);
  close(answers[1]);
  m_to = orders[1];
  m_from = answers[0];
  if (m_process < 0) throw Failure(kOther, "The browser can't be started");
}

Browser::~Browser() {
  kill(m_process, SIGKILL);
  waitpid(m_process, nullptr, 0);
}

int Browser::Send(const char* method, const Json& details) {
  rapidjson::StringBuffer text;
  rapidjson::Writer<rapidjson::StringBuffer> writer(text);
  writer.StartObject();
  writer.Key("id");
  writer.Int(++m_count);
  writer.Key("method");
  writer.String(method);
  if (!m_session.empty()) {
    writer.Key("sessionId");
    writer.String(m_session.c_str());
  }
  writer.Key("params");
  details.Accept(writer);
  writer.EndObject();
  const size_t size = text.GetSize() + 1;  // with the zero byte
  for (size_t done = 0; done < size;) {
    // A pipe may take just a part, and the rest follows in the next round. An interrupted write
    // gives -1, which counts as 0 bytes and is tried again.
    const ssize_t written = write(m_to, text.GetString() + done, size - done);
    if (written < 0 && errno != EINTR) break;  // it has ended: reading tells so
    done += std::max<ssize_t>(written, 0);
  }
  m_open.insert(m_count);
  return m_count;
}

rapidjson::Document Browser::Call(const char* method, const Json& details, Clock::time_point end) {
  // The number is set before anything is read, so Take keeps this answer and drops those to Send.
  const int number = m_awaited = Send(method, details);
  if (!WaitFor([&] { return IsAnswered(number); }, end))
    throw Failure(kTimeout, std::string(method) + " took too long");
  rapidjson::Document answer = std::move(m_answer);
  if (answer.HasMember("error"))
    throw Failure(kOther, std::string(method) + ": " + answer["error"]["message"].GetString());
  rapidjson::Document result;
  result.CopyFrom(answer["result"], result.GetAllocator());
  return result;
}

bool Browser::WaitFor(const std::function<bool()>& is_done, Clock::time_point end) {
  while (!is_done())
    if (!ReadMessages(end)) return false;
  return true;
}

bool Browser::ReadMessages(Clock::time_point end) {
  int patience = -1;
  if (end != Clock::time_point::max()) {
    const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(end - Clock::now()).count();
    // A time that has passed becomes 0, so poll still picks up what has already arrived.
    patience = static_cast<int>(std::clamp<int64_t>(left, 0, 1 << 30));
  }
  pollfd browser = {m_from, POLLIN, 0};
  const int count = poll(&browser, 1, patience);
  if (count == 0) return false;
  char buffer[1 << 16];
  const ssize_t size = count < 0 ? -1 : read(m_from, buffer, sizeof buffer);
  if (size < 0 && errno == EINTR) return true;
  if (size <= 0 && !m_has_answered)
    throw Failure(kOther,
                  "The browser doesn't start. As root, and where the system gives it no rooms of its own, it "
                  "needs SetSandbox(false).");
  if (size <= 0) throw Failure(kCrash, "The browser has crashed");
  m_has_answered = true;
  const size_t known = m_rest.size();
  m_rest.append(buffer, size);
  size_t begin = 0;
  // What was left over holds no zero byte, so the search starts at the new bytes. With "ab" left
  // and "c\0de\0f" read, Take gets "abc" and "de", and "f" stays for the next time.
  for (size_t zero; (zero = m_rest.find('\0', std::max(begin, known))) != m_rest.npos; begin = zero + 1)
    Take(m_rest.c_str() + begin);
  m_rest.erase(0, begin);
  return true;
}

void Browser::Take(const char* message) {
  rapidjson::Document document;
  if (document.Parse(message).HasParseError() || !document.IsObject()) return;
  const auto id = document.FindMember("id");
  if (id != document.MemberEnd()) {
    const int call = id->value.IsInt() ? id->value.GetInt() : 0;
    m_open.erase(call);
    if (call == m_awaited) m_answer = std::move(document);
  } else if (on_event && document.HasMember("method") && document.HasMember("params")) {
    on_event(document["method"].GetString(), document["params"]);
  }
}
