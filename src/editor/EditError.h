// Why an edit could not be done. Callers of the editor know each reason by its number and its text.
//
//   Fail(ErrorCode::not_available, "Page %d not available", number);
#pragma once

#include "base/core/Exception.h"

namespace qox::PDF::Edit {

enum class ErrorCode : uint32_t {  // as answers and messages have them
  too_small = 1,
  bad_expression = 2,
  no_such_object = 3,
  open_failed = 5,
  too_many_arguments = 7,
  missing_quote = 8,
  unknown_macro = 9,
  missing_arguments = 10,
  read_failed = 11,
  syntax_error = 12,
  unexpected_format = 14,
  does_not_exist = 15,
  create_failed = 16,
  out_of_range = 19,
  write_failed = 22,
  invalid_argument = 24,
  not_available = 26,
  limit_check = 28,
  mismatch = 29,
  system_error = 32,
  missing_key = 34,
  type_check = 35,
  parsing_error = 36,
  invalid_data = 42,
  missing_glyphs = 46,
  rendering_failed = 49,
  overset_text = 54,
  translation_failed = 93,
};

const char* GetErrorText(uint32_t code) noexcept;

struct EditError : Common::Exception {
  using Exception::Exception;
  const char* GetName() const noexcept override { return "EditError"; }
};

[[noreturn, gnu::cold, gnu::format(printf, 2, 3)]] void Fail(ErrorCode code, const char* format, ...);

}  // namespace qox::PDF::Edit
