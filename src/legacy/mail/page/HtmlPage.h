// The page of a message in HTML, for a browser. It opens no other files and runs no scripts, whatever the message says.
#pragma once

#include "legacy/mail/Message.h"

namespace qox::Legacy {

// UTF-8 with its mark. Pictures that the text shows become part of it, and leave the files of the message.
std::string MakeHtmlPage(Message& message, StringRef locale);

}  // namespace qox::Legacy
