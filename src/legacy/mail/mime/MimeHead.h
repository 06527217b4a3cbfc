// The heads of Internet messages and of their parts [RFC 5322, 2045, 2047, 2231]. What comes out is UTF-8.
//
//   Subject: =?utf-8?Q?Gr=C3=BC=C3=9Fe?=                   an encoded word
//   Content-Type: text/plain; charset="utf-8"              a value, and a parameter
//   Content-Disposition: attachment; filename*0*=utf-8''%C3
//    %A4; filename*1=.pdf                                  a line that begins with a blank goes on, as may a parameter
#pragma once

#include <string>
#include <vector>

#include "base/core/StringRef.h"

namespace qox::Legacy {

class MimeHead {
public:
  explicit MimeHead(StringRef& text);  // takes the lines up to the first empty one

  // Of the first field of that name; empty: there is none.
  StringRef Find(StringRef name) const;
  std::string GetText(StringRef name) const;   // with its encoded words
  std::string GetToken(StringRef name) const;  // what stands before its parameters, in small letters
  std::string GetParameter(StringRef name, const std::string& parameter) const;

private:
  std::vector<std::pair<StringRef, std::string>> m_fields;
};

// Unknown charsets count as none: then the text is UTF-8 if it can be, else that of Windows in the west.
std::string DecodeMailText(StringRef bytes, StringRef charset);

// The sign and two hexadecimal digits stand for a byte.
std::string DecodeEscapes(StringRef text, char sign);

// Characters that don't belong there count for nothing.
std::string DecodeMailBase64(StringRef text);

}  // namespace qox::Legacy
