#include "editor/EditError.h"

#include <cstdarg>

#include "base/core/StringConcat.h"

namespace qox::PDF::Edit {

const char* GetErrorText(uint32_t code) noexcept {
  switch (static_cast<ErrorCode>(code)) {
    case ErrorCode::too_small:
      return "Buffer too small";
    case ErrorCode::bad_expression:
      return "Badly formed expression";
    case ErrorCode::no_such_object:
      return "No such object";
    case ErrorCode::open_failed:
      return "Open failed";
    case ErrorCode::too_many_arguments:
      return "Too many arguments";
    case ErrorCode::missing_quote:
      return "Missing quote";
    case ErrorCode::unknown_macro:
      return "Unknown macro";
    case ErrorCode::missing_arguments:
      return "Missing arguments";
    case ErrorCode::read_failed:
      return "Read failed";
    case ErrorCode::syntax_error:
      return "Syntax error";
    case ErrorCode::unexpected_format:
      return "Unexpected format";
    case ErrorCode::does_not_exist:
      return "Does not exist";
    case ErrorCode::create_failed:
      return "Create failed";
    case ErrorCode::out_of_range:
      return "Out of range";
    case ErrorCode::write_failed:
      return "Write failed";
    case ErrorCode::invalid_argument:
      return "Invalid argument";
    case ErrorCode::not_available:
      return "Not available";
    case ErrorCode::limit_check:
      return "Limit check";
    case ErrorCode::mismatch:
      return "Mismatch";
    case ErrorCode::system_error:
      return "System error";
    case ErrorCode::missing_key:
      return "Missing key";
    case ErrorCode::type_check:
      return "Type check";
    case ErrorCode::parsing_error:
      return "Parsing error";
    case ErrorCode::invalid_data:
      return "Invalid data";
    case ErrorCode::missing_glyphs:
      return "Missing glyphs from fonts";
    case ErrorCode::rendering_failed:
      return "Rendering failed";
    case ErrorCode::overset_text:
      return "Overset text";
    case ErrorCode::translation_failed:
      return "Translation Failed";
  }
  return "(Unknown)";
}

void Fail(ErrorCode code, const char* format, ...) {
  va_list args;
  va_start(args, format);
  const std::string text = StringPrintfV(format, args);
  va_end(args);
  throw EditError("", 0, "", "Content Editing", text.c_str(), static_cast<uint32_t>(code));
}

}  // namespace qox::PDF::Edit
