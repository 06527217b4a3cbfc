// Internet messages, as most mail programs save them (.eml).
#pragma once

#include "legacy/mail/Message.h"

namespace qox::Legacy {

// Raises an error for a text that has no sender, date or subject.
Message ReadMimeMessage(StringRef file);

}  // namespace qox::Legacy
