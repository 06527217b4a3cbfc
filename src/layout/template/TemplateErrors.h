// What is wrong with a template, or with the data for it.
#pragma once

#include <string_view>

#include "base/core/Exception.h"

namespace qox::Layout {

class TemplateException : public Common::Exception {
public:
  using Exception::Exception;
  const char* GetName() const noexcept override { return "TemplateException"; }
};

struct TextSpan {
  std::string_view text;
  size_t begin, end;
};

// "Template error: " stands before the message, and what is around the span below it.
[[noreturn]] void FailTemplate(const std::string& message);
[[noreturn]] void FailTemplate(const std::string& message, const TextSpan& span);

}  // namespace qox::Layout
