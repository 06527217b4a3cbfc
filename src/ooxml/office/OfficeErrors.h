// The errors of office files. Callers see their names.
#pragma once

#include "base/core/Exception.h"

namespace qox::OOXML {

class OOXMLException : public Common::Exception {
public:
  using Exception::Exception;
  const char* GetName() const noexcept override { return "OOXMLException"; }
};

class OOXMLBadOfficeDocException : public OOXMLException {  // the file as a whole can't be used
public:
  using OOXMLException::OOXMLException;
  const char* GetName() const noexcept override { return "OOXMLBadDocxException"; }
};

[[noreturn]] inline void RaiseBadDocument(const char* message, uint32_t line, const char* file, const char* function) {
  throw OOXMLBadOfficeDocException("false", line, file, function, message, 0);
}

}  // namespace qox::OOXML

#define QOX_FAIL_BAD_DOCUMENT(message) ::qox::OOXML::RaiseBadDocument(message, __LINE__, __FILE__, __PRETTY_FUNCTION__)
