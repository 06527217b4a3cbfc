// Errors of the editor. Callers know them by their codes, each of which has a text of its own.
#pragma once

#include <string>

#include "base/core/Exception.h"

namespace qox::PDF::Editor {

enum class EditCode : uint32_t {
  none = 0,
  bad_expression = 2,
  no_such_object = 3,
  open_failed = 5,
  too_many_arguments = 7,
  missing_quote = 8,
  page_range = missing_quote,  // as a warning
  unknown_macro = 9,
  missing_arguments = 10,
  read_failed = 11,
  syntax = 12,
  unexpected_format = 14,
  does_not_exist = 15,
  create_failed = 16,
  invalid_image = 17,
  out_of_range = 19,
  write_failed = 22,
  invalid_argument = 24,
  not_in_scope = 25,
  not_available = 26,
  limit_check = 28,
  mismatch = 29,
  system = 32,
  missing_key = 34,
  type_check = 35,
  parsing = 36,
  invalid_data = 42,
  rendering = 49
};
const char* GetCodeText(uint32_t code);  // "(Unknown)" for one that is none

class EditError : public Common::Exception {
public:
  EditError(EditCode code, const std::string& message);
  const char* GetName() const noexcept override { return "EditError"; }
  EditCode GetCode() const noexcept { return static_cast<EditCode>(GetErrorCode()); }
};

[[noreturn, gnu::cold, gnu::format(printf, 2, 3)]] void FailEdit(EditCode code, const char* format, ...);

// Does what other rooms may fail at. Callers get this code then.
template <class Work>
auto FailAs(EditCode code, Work work) {
  try {
    return work();
  } catch (const EditError&) {
    throw;
  } catch (const Common::Exception& error) {
    throw EditError(code, error.GetMessage());
  }
}

}  // namespace qox::PDF::Editor
