// Messages in plain text, and what stands above those in RTF. MailRows.h tells what `locale` is.
#pragma once

#include "io/schema/Tree.h"
#include "legacy/mail/Message.h"

namespace qox::Legacy {

std::string MakeTextPage(const Message& message, StringRef locale);  // UTF-8 with its mark
// The rows, as paragraphs of a Word document
void AddMailHeader(const Message& message, StringRef locale, XML::Tree& tree, const XML::Node& body);

}  // namespace qox::Legacy
