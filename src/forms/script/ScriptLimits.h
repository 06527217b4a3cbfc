// What a script may use before it is stopped: ten seconds, 256 MB, and the stack of the thread that it runs on. A
// script that reaches a limit ends with an error of its own; the interpreter and its data stay as they are.
#pragma once

#include <chrono>
#include <cstddef>

namespace qox::js {

class ScriptLimits {
public:
  using Clock = std::chrono::steady_clock;

  // An event may run several scripts, which share its time.
  void StartEvent(Clock::duration time);
  // The last scripts of an event read its results: there is a little time for them whatever came before.
  void StartScript();
  void EndScript() noexcept { m_is_running = false; }
  bool IsOutOfTime() const;

  // While it lives, the time stands still.
  class Pause {
  public:
    explicit Pause(ScriptLimits& limits) noexcept : m_limits(limits), m_begin(Clock::now()) {}
    Pause(const Pause&) = delete;
    ~Pause() { m_limits.AddTime(Clock::now() - m_begin); }

  private:
    ScriptLimits& m_limits;
    Clock::time_point m_begin;
  };

  // Memory for the interpreter, null when a script has too much already. A null block is a new one.
  void* Reallocate(void* memory, size_t size) noexcept;
  void Free(void* memory) noexcept;

private:
  void AddTime(Clock::duration time) noexcept;
  bool MayGrow(size_t by) noexcept;

  Clock::time_point m_event_end, m_script_end;
  size_t m_used = 0;
  uint32_t m_allocations = 0;
  bool m_is_running = false;  // a script, not the library
  bool m_is_starved = false;  // out of time: it gets no memory any more
};

}  // namespace qox::js
