// What stands above the text of a message, row by row: who sent it to whom, when, and what about.
#pragma once

#include "legacy/mail/Message.h"

namespace qox::Legacy {

struct MailRow {
  StringRef label;
  std::string value;
};

// `locale` chooses the language of the labels: "de-DE". Others than those that are known get English.
std::vector<MailRow> ListMailRows(const Message& message, StringRef locale);

}  // namespace qox::Legacy
