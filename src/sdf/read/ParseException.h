// What the lexer throws for a malformed dictionary, so that callers can tell it from other failures.
#pragma once

#include "base/core/Exception.h"

namespace qox::SDF {

class ParseException : public Common::Exception {
public:
  ParseException(const char* condition, uint32_t line, const char* message)
      : Exception(condition, line, "SDF/Parser", "qox::SDF::Parser::LexDict", message, 0) {}
  const char* GetName() const noexcept override { return "ParseException"; }
};

}  // namespace qox::SDF
