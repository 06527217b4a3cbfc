// The frame of every exported function: no C++ exception leaves it, a failure becomes an error object.
//
//   QOX_Exception QOX_FooBar(QOX_Foo foo, int* result) {
//     return Guard([&] { *result = Unwrap(foo).Bar(); });
//   }
#pragma once

#include <cxxabi.h>

#include <string>

#include "base/core/Exception.h"
#include "lumosa/QOX_Types.h"

namespace qox::api {

// Error objects are kept until the library stops; equal errors share one.
QOX_Exception MakeErrorFromException(const Common::Exception& e);
QOX_Exception MakeErrorFromMessage(const std::string& message);
QOX_Exception TranslateCurrent() noexcept;  // of the exception being handled
void ClearErrors();

template <class Body>
QOX_Exception Guard(Body&& body) {
  try {
    body();
    return nullptr;
  } catch (abi::__forced_unwind&) {  // a cancelled thread must unwind to its end
    throw;
  } catch (...) {
    return TranslateCurrent();
  }
}

}  // namespace qox::api
