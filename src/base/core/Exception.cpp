/*
 * Builds the exceptions that the QOX_REQUIRE macros raise. Throw formats the caller's message,
 * trims the file and function names and constructs an Exception from them. The constructor
 * composes the full text once and stores it, so that what() only has to return a pointer and can't
 * fail.
 */
#include "base/core/Exception.h"

#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <string_view>

#include "base/core/PlatformInfo.h"
#include "base/core/StringConcat.h"

namespace qox::Common {
namespace {

// Without a separator find_last_of gives npos, and adding 1 wraps it to 0, so the whole path is
// kept.
std::string_view BaseName(std::string_view path) { return path.substr(path.find_last_of("/\\") + 1); }

std::string_view WithoutEnding(std::string_view file) {
  for (std::string_view ending : {".cpp", ".h"}) {
    if (file.ends_with(ending)) return file.substr(0, file.size() - ending.size());
  }
  return file;
}

// "void qox::FlexVector<T, N>::Append(StringRef) [with ...]" -> "qox::FlexVector<T, N>::Append"
std::string_view QualifiedName(std::string_view pretty) {
  const size_t end = pretty.find('(');
  if (end == std::string_view::npos) return pretty;
  size_t start = end;
  // Walks back from the parenthesis. Read backwards, '>' opens a bracket and '<' closes it, so in
  // "FlexVector<T, N>::Append" the depth is 1 at the blank and the walk goes on. '*' and '&' end
  // it as well, since they may stand right before the name.
  for (int depth = 0; start > 0; --start) {  // a blank inside angle brackets belongs to the name
    const char c = pretty[start - 1];
    depth += (c == '>') - (c == '<');
    if (depth == 0 && (c == ' ' || c == '*' || c == '&')) break;
  }
  return pretty.substr(start, end - start);
}

}  // namespace

Exception::Exception(const char* condition, uint32_t line, const char* file, const char* function, const char* message,
                     uint32_t error_code)
    : m_message(message),
      m_condition(condition),
      m_file(BaseName(file)),
      m_function(function),
      m_line(line),
      m_error_code(error_code) {
  // Runs twice: without room it only measures, then it writes. The second call is given one byte
  // more than the length, because snprintf counts the terminator, which falls on the string's own
  // final zero.
  const auto compose = [&](char* room, size_t size) {
    return ComposeFullText(room, size, condition, line, m_file.c_str(), function, message);
  };
  m_full_text.resize(compose(nullptr, 0));
  compose(m_full_text.data(), m_full_text.size() + 1);
}

Exception::~Exception() = default;

const char* Exception::what() const noexcept { return m_full_text.c_str(); }

int ComposeFullText(char* room, size_t size, const char* condition, uint32_t line, const char* file,
                    const char* function, const char* message) noexcept {
  return std::snprintf(room, size,
                       "Exception: \n\t Message: %s\n\t Conditional expression: %s\n\t Version      : %s"
                       "\n\t Platform     : %s\n\t Architecture : %s\n\t Filename     : %s"
                       "\n\t Function     : %s\n\t Linenumber   : %i\n",
                       message, condition, kVersionString, kPlatformName, PlatformInfo::Get().ArchitectureName(), file,
                       function, static_cast<int32_t>(line));
}

void Throw(const char* condition, uint32_t line, const char* file, const char* function, const char* format, ...) {
  va_list args;
  va_start(args, format);
  const std::string message = StringPrintfV(format, args);
  va_end(args);
  // The views are not zero-terminated, hence the temporary strings. They may go at the end of this
  // statement, as the exception keeps copies.
  const Exception error(condition, line, std::string(WithoutEnding(file)).c_str(),
                        std::string(QualifiedName(function)).c_str(), message.c_str(), 0);
#ifndef NDEBUG  // also those that somebody catches and says nothing about
  // The environment is read once, at the first failure; later changes to the variable have no
  // effect.
  static const bool prints_all = std::getenv("LUMOSA_PRINT_ERRORS") != nullptr;
  if (prints_all) std::fputs(error.what(), stderr);
#endif
  throw error;
}

}  // namespace qox::Common
