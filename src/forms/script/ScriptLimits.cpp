#include "forms/script/ScriptLimits.h"

#include <malloc.h>
#include <pthread.h>

#include <algorithm>
#include <cstdlib>

#include "forms/script/DuktapeSettings.h"

namespace qox::js {

namespace {

constexpr std::chrono::milliseconds kLeastTime(500);
constexpr size_t kMemory = 256u << 20;

// Below this address, a thread has too little stack left for the next call. Callbacks of the program need some, too.
const char* FindStackEnd() {
  pthread_attr_t attributes;
  void* lowest = nullptr;
  size_t size = 0;
  if (pthread_getattr_np(pthread_self(), &attributes) != 0) return nullptr;
  pthread_attr_getstack(&attributes, &lowest, &size);
  pthread_attr_destroy(&attributes);
  return static_cast<const char*>(lowest) + std::min<size_t>(size / 2, 128 << 10);
}

}  // namespace

void ScriptLimits::StartEvent(Clock::duration time) { m_event_end = Clock::now() + time; }

void ScriptLimits::StartScript() {
  m_script_end = std::max(m_event_end, Clock::now() + kLeastTime);
  m_is_running = true;
  m_is_starved = false;
}

bool ScriptLimits::IsOutOfTime() const { return m_is_running && Clock::now() > m_script_end; }

void ScriptLimits::AddTime(Clock::duration time) noexcept {
  m_event_end += time;
  m_script_end += time;
}

// Functions of the interpreter may run for minutes without a step of the script, but they need memory all the time.
bool ScriptLimits::MayGrow(size_t by) noexcept {
  if (!m_is_running) return true;
  if (++m_allocations % 4096 == 0) m_is_starved = IsOutOfTime();
  return !m_is_starved && m_used + by <= kMemory;
}

void* ScriptLimits::Reallocate(void* memory, size_t size) noexcept {
  const size_t before = memory ? malloc_usable_size(memory) : 0;
  if (size > before && !MayGrow(size - before)) return nullptr;
  void* moved = std::realloc(memory, size);
  if (!moved && size > 0) return nullptr;
  m_used += (moved ? malloc_usable_size(moved) : 0) - before;
  return moved;
}

void ScriptLimits::Free(void* memory) noexcept {
  if (memory) m_used -= malloc_usable_size(memory);
  std::free(memory);
}

}  // namespace qox::js

int qox_is_script_out_of_time(void* limits) { return static_cast<const qox::js::ScriptLimits*>(limits)->IsOutOfTime(); }

int qox_is_stack_used_up() {
  thread_local const char* const end = qox::js::FindStackEnd();
  return reinterpret_cast<const char*>(__builtin_frame_address(0)) < end;
}
