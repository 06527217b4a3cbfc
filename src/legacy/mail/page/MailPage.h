// The pages of a message: who sent it to whom, when and what about, then its body.
#pragma once

#include "io/schema/Tree.h"
#include "legacy/mail/Message.h"

namespace qox::Legacy {

// `locale` chooses the language of the labels: "de-DE". Others than those that are known get English.
std::string MakeTextPage(const Message& message, StringRef locale);  // UTF-8 with its mark
// The rows, as paragraphs of a Word document
void AddMailHeader(const Message& message, StringRef locale, XML::Tree& tree, const XML::Node& body);

}  // namespace qox::Legacy
