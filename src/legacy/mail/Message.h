// An e-mail message as its readers fill it: that of Internet messages in mime/, that of Outlook's files in outlook/.
#pragma once

#include <string>
#include <vector>

#include "base/core/ByteSpan.h"

namespace qox::Legacy {

// In the order of what they can show
enum class MailBody : uint8_t { none, text, rtf, html };

struct MailFile {
  std::string name;  // may be empty
  ByteSpan data;     // never empty
  // How a text in HTML may call it, and its type, such as "image/png". All may be empty.
  std::string id{}, location{}, type{};
};

// All texts are UTF-8, and empty when the message has none.
struct Message {
  enum class Importance : uint8_t { low, normal, high };

  std::string from, address, sent, to, cc, bcc, subject;  // `address` is that of the sender, if `from` lacks it
  std::string behalf;                                     // the name of whom the sender wrote for, if it was another
  Importance importance = Importance::normal;
  MailBody kind = MailBody::none;
  std::string body;             // RTF as it was written
  std::vector<MailFile> files;  // that aren't the body
};

}  // namespace qox::Legacy
