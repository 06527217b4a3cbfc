// Errors of the C functions as the exceptions that they were, for callers in C++.
#pragma once

#include <exception>

namespace qox::api {

// While it stands, an error of this thread comes here and not to the list of error objects, which would keep it. The
// object that the C function returns then has no texts.
class ErrorScope {
public:
  ErrorScope() noexcept;
  ~ErrorScope();
  ErrorScope(const ErrorScope&) = delete;
  ErrorScope& operator=(const ErrorScope&) = delete;

  std::exception_ptr error;

private:
  ErrorScope* m_outer;
};

}  // namespace qox::api
