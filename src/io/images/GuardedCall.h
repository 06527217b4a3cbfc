// Calls of C libraries that leave by longjmp when they fail, and that call back into filters, which leave by
// exceptions. Neither way of leaving crosses the other language's frames: the jump ends in Try, and an exception waits
// here until the library has been left.
#pragma once

#include <csetjmp>
#include <exception>
#include <utility>

namespace qox::Filters {

class GuardedCall {
public:
  // Runs a call of the library, which must not create objects with destructors. False when the library gave up.
  template <class Call>
  bool Try(Call call) {
    if (setjmp(m_jump)) return false;
    call();
    return true;
  }

  // For the library's hooks: back to Try.
  [[noreturn]] void Fail() noexcept { std::longjmp(m_jump, 1); }

  // For the library's hooks: runs code of ours that may throw.
  template <class Call>
  void CallBack(Call call) {
    if (!Caught(call)) Fail();
  }

  // After a failed Try: the exception that was the reason, if there was one.
  void RethrowCaught() {
    if (m_caught) std::rethrow_exception(std::exchange(m_caught, nullptr));
  }

private:
  template <class Call>
  bool Caught(Call& call) noexcept {
    try {
      call();
      return true;
    } catch (...) {
      m_caught = std::current_exception();
      return false;
    }
  }

  std::jmp_buf m_jump;
  std::exception_ptr m_caught;
};

}  // namespace qox::Filters
