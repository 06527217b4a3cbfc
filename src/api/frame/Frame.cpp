// Error objects: each distinct failure is stored once, under its line, file, message and condition.
#include "api/frame/Frame.h"

#include <mutex>
#include <new>
#include <utility>

#include "api/frame/ErrorScope.h"
#include "lumosa/QOX_Error.h"

// What a caller's error object points to.
struct QOX_ExceptionBody {
  const char* message = "";
  const char* condition = "";
  const char* file = "";
  const char* function = "";
  const char* full_text = "";
  uint32_t line = 0;
  uint32_t error_code = 0;
};

namespace qox::api {
namespace {

constexpr QOX_ExceptionBody kNoTexts;

// Owns a copy of the exception and points the base's fields into that copy, so the texts live as
// long as this object does.
struct StoredError : QOX_ExceptionBody {
  explicit StoredError(const Common::Exception& e) : exception(e) {
    message = exception.GetMessage().c_str();
    condition = exception.GetCondExpr().c_str();
    file = exception.GetFileName().c_str();
    function = exception.GetFunction().c_str();
    full_text = exception.what();
    line = exception.GetLineNum();
    error_code = exception.GetErrorCode();
  }
  // A copied object would still point into the exception of the one it came from.
  StoredError(const StoredError&) = delete;

  const Common::Exception exception;
};

// The one error that must be there when nothing can be allocated any more.
struct OutOfMemoryError : QOX_ExceptionBody {
  OutOfMemoryError() noexcept {
    message = "bad allocation";
    full_text = text;
    Common::ComposeFullText(text, sizeof text, condition, line, file, function, message);
  }

  char text[400];
};

QOX_Exception OutOfMemory() noexcept {
  static const OutOfMemoryError error;
  return &error;
}

struct ErrorMap {
  std::mutex mutex;
  std::map<std::string, StoredError> errors;  // its nodes never move
};

ErrorMap& Errors() {
  static ErrorMap map;
  return map;
}

// try_emplace builds a StoredError only for a new key. For a known key it returns the node already
// there, with the function and error code of the first such error. The lock covers search and
// insertion together.
QOX_Exception Store(const std::string& key, const Common::Exception& e) {
  ErrorMap& map = Errors();
  std::lock_guard lock(map.mutex);
  return &map.errors.try_emplace(key, e).first->second;
}

thread_local constinit ErrorScope* s_scope = nullptr;

const char* OrEmpty(const char* text) noexcept { return text ? text : ""; }

const QOX_ExceptionBody& Read(QOX_Exception error) noexcept { return error ? *error : kNoTexts; }

}  // namespace

// Scopes of one thread form a chain through m_outer, so they must end in the reverse order of
// their start.
ErrorScope::ErrorScope() noexcept : m_outer(std::exchange(s_scope, this)) {}
ErrorScope::~ErrorScope() { s_scope = m_outer; }

QOX_Exception MakeErrorFromException(const Common::Exception& e) {
  return Store(std::to_string(e.GetLineNum()) + e.GetFileName() + e.GetMessage() + '\n' + e.GetCondExpr(), e);
}

QOX_Exception MakeErrorFromMessage(const std::string& message) {
  return Store(message, Common::Exception("", 0, "", "", message.c_str(), 0));
}

// Must run inside a catch block: the bare throw below raises the current exception again to sort
// it by type, and without one the program would end.
QOX_Exception TranslateCurrent() noexcept {
  if (s_scope) {
    s_scope->error = std::current_exception();
    // Not null, so the caller still sees a failure, while the exception itself waits in the scope.
    return &kNoTexts;
  }
  try {
    try {
      throw;
    } catch (const Common::Exception& e) {
      return MakeErrorFromException(e);
    } catch (const Common::ReadFailure& e) {
      return MakeErrorFromException(e.GetError());
    } catch (const std::bad_alloc&) {
      // Stands before std::exception, its base class, which would otherwise catch it and try to
      // allocate a stored error.
      return OutOfMemory();
    } catch (const std::exception& e) {
      return MakeErrorFromMessage(e.what());
    } catch (...) {
      return MakeErrorFromMessage("An Unknown Exception Occurred\n");
    }
  } catch (...) {  // the error could not be stored
    return OutOfMemory();
  }
}

// Ends the life of the stored errors, so handles to them must not be read afterwards. The
// out-of-memory object and kNoTexts lie outside the map and stay.
void ClearErrors() {
  ErrorMap& map = Errors();
  std::lock_guard lock(map.mutex);
  map.errors.clear();
}

}  // namespace qox::api

using namespace qox::api;

const char* QOX_GetMessage(QOX_Exception error) { return Read(error).message; }
const char* QOX_GetCondExpr(QOX_Exception error) { return Read(error).condition; }
const char* QOX_GetFileName(QOX_Exception error) { return Read(error).file; }
const char* QOX_GetFunction(QOX_Exception error) { return Read(error).function; }
uint32_t QOX_GetLineNum(QOX_Exception error) { return Read(error).line; }
uint32_t QOX_GetErrorCode(QOX_Exception error) { return Read(error).error_code; }
const char* QOX_GetFullMessage(QOX_Exception error) { return Read(error).full_text; }

QOX_Exception QOX_CreateException(const char* condition, const char* file, uint32_t line, const char* function,
                                  const char* message) {
  return QOX_CreateExceptionEx(condition, file, line, function, message, 0);
}

// Null texts become empty ones. Building the exception may itself fail, for instance for lack of
// memory, and that failure is then the error returned.
QOX_Exception QOX_CreateExceptionEx(const char* condition, const char* file, uint32_t line, const char* function,
                                    const char* message, uint32_t error_code) {
  try {
    return MakeErrorFromException(qox::Common::Exception(OrEmpty(condition), line, OrEmpty(file), OrEmpty(function),
                                                         OrEmpty(message), error_code));
  } catch (...) {
    return TranslateCurrent();
  }
}
