// A part of an Internet message, the message itself being the outermost one [RFC 2045, 2046]. A multipart is cut by
// lines that begin with "--" and its boundary; the last of them ends with "--" as well.
#pragma once

#include <optional>

#include "legacy/mail/mime/MimeHead.h"

namespace qox::Legacy {

struct MimePart {
  explicit MimePart(StringRef text) : head(text), content(text) {}

  bool IsMultipart() const { return StringRef(head.GetToken("Content-Type")).StartsWith("multipart/"); }
  std::vector<StringRef> Split() const;
  std::string Decode() const;

  MimeHead head;
  StringRef content;  // as it was sent
};

constexpr int kDeepestMimePart = 50;  // parts in each other

// The bytes of the first web page in a file that was written like a message [RFC 2557]; nothing when it has none.
std::optional<std::string> FindWebPage(StringRef archive);

}  // namespace qox::Legacy
