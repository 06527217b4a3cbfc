// The library's exception: what failed, where, and one text that tells it all.
// Subclasses add no data, they only name their kind.
#pragma once

#include <cstdint>
#include <exception>
#include <string>
#include <utility>

namespace qox::Common {

class Exception : public std::exception {
public:
  // `file` loses its directories; the texts must not be null.
  Exception(const char* condition, uint32_t line, const char* file, const char* function, const char* message,
            uint32_t error_code);
  Exception(const Exception&) = default;
  Exception& operator=(const Exception&) = default;
  ~Exception() override;

  const char* what() const noexcept override;
  virtual const char* GetName() const noexcept { return "unspecified"; }

  const std::string& GetMessage() const noexcept { return m_message; }
  const std::string& GetCondExpr() const noexcept { return m_condition; }
  const std::string& GetFileName() const noexcept { return m_file; }
  const std::string& GetFunction() const noexcept { return m_function; }
  std::string GetFullMessage() const { return m_full_text; }
  uint32_t GetLineNum() const noexcept { return m_line; }
  uint32_t GetErrorCode() const noexcept { return m_error_code; }

private:
  std::string m_message;
  std::string m_condition;
  std::string m_file;
  std::string m_function;
  std::string m_full_text;
  uint32_t m_line;
  uint32_t m_error_code;
};

class BadAllocException : public Exception {
public:
  // `size` is the number of bytes that could not be had.
  BadAllocException(const char* condition, uint32_t line, const char* file, const char* function, uint32_t size)
      : Exception(condition, line, file, function, "Bad Allocation", size) {}
  const char* GetName() const noexcept override { return "BadAllocException"; }
};

// The medium failed, not the data on it. This is no Exception, so that code which passes over damaged data can't take
// it for damage: a save would leave out what only could not be read at the moment.
class ReadFailure : public std::exception {
public:
  explicit ReadFailure(Exception error) : m_error(std::move(error)) {}
  const char* what() const noexcept override { return m_error.GetMessage().c_str(); }
  const Exception& GetError() const noexcept { return m_error; }  // what callers of the library are told

private:
  Exception m_error;
};

// Writes the text of what() by the rules of snprintf: cut to the room, and the result is the full length.
int ComposeFullText(char* room, size_t size, const char* condition, uint32_t line, const char* file,
                    const char* function, const char* message) noexcept;

// Throws an Exception with a printf-style message. `file` may be __FILE__ (its ending is dropped) and `function`
// may be __PRETTY_FUNCTION__ (cut to the qualified name), or the fixed texts that callers know a failure by.
[[noreturn, gnu::cold, gnu::format(printf, 5, 6)]] void Throw(const char* condition, uint32_t line, const char* file,
                                                              const char* function, const char* format, ...);

}  // namespace qox::Common

// QOX_REQUIRE(cond, "message %s", ...): throws a Common::Exception that quotes the condition when it does not hold.
#define QOX_REQUIRE(condition, ...)                                                           \
  do {                                                                                        \
    if (!(condition)) [[unlikely]]                                                            \
      ::qox::Common::Throw(#condition, __LINE__, __FILE__, __PRETTY_FUNCTION__, __VA_ARGS__); \
  } while (false)

// QOX_REQUIRE_AS("o != 0", object, "message %s", ...): the same for a condition that callers know by another text.
#define QOX_REQUIRE_AS(text, condition, ...)                                            \
  do {                                                                                  \
    if (!(condition)) [[unlikely]]                                                      \
      ::qox::Common::Throw(text, __LINE__, __FILE__, __PRETTY_FUNCTION__, __VA_ARGS__); \
  } while (false)

// QOX_FAIL("message %s", ...): throws without a condition.
#define QOX_FAIL(...) ::qox::Common::Throw("false", __LINE__, __FILE__, __PRETTY_FUNCTION__, __VA_ARGS__)
