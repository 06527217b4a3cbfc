#include "base/core/Exception.h"

#include <cstdarg>
#include <cstdio>
#include <string_view>

#include "base/core/PlatformInfo.h"

namespace qox::Common {
namespace {

std::string_view BaseName(std::string_view path) { return path.substr(path.find_last_of("/\\") + 1); }

std::string FormatMessage(const char* format, va_list args) {
  va_list measured;
  va_copy(measured, args);
  const int length = std::vsnprintf(nullptr, 0, format, measured);
  va_end(measured);
  std::string message(length > 0 ? length : 0, '\0');
  std::vsnprintf(message.data(), message.size() + 1, format, args);
  return message;
}

// "void qox::Filters::Filter::Seek(ptrdiff_t, ReferencePos) [with ...]" -> "qox::Filters::Filter::Seek"
std::string QualifiedName(std::string_view pretty) {
  const size_t paren = pretty.find('(');
  if (paren == std::string_view::npos) return std::string(pretty);
  pretty = pretty.substr(0, paren);
  return std::string(pretty.substr(pretty.find_last_of(" *&") + 1));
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
  m_full_text = "Exception: \n\t Message: " + m_message +                          //
                "\n\t Conditional expression: " + m_condition +                    //
                "\n\t Version      : " + kVersionString +                          //
                "\n\t Platform     : " + kPlatformName +                           //
                "\n\t Architecture : " + PlatformInfo::Get().ArchitectureName() +  //
                "\n\t Filename     : " + m_file +                                  //
                "\n\t Function     : " + m_function +                              //
                "\n\t Linenumber   : " + std::to_string(static_cast<int32_t>(m_line)) + "\n";
}

Exception::~Exception() = default;

const char* Exception::what() const noexcept { return m_full_text.c_str(); }

void Throw(const char* condition, uint32_t line, const char* file, const char* function, const char* format, ...) {
  va_list args;
  va_start(args, format);
  const std::string message = FormatMessage(format, args);
  va_end(args);
  std::string source(BaseName(file));
  source.resize(std::min(source.size(), source.rfind(".cpp")));
  throw Exception(condition, line, source.c_str(), QualifiedName(function).c_str(), message.c_str(), 0);
}

}  // namespace qox::Common
