// Messages that Outlook saved (.msg): a compound file with a stream for each text [MS-OXMSG].
//
//   __properties_version1.0         numbers and times: 32 bytes, 24 for a message in another one, 8 for an attachment,
//                                   then for each 16 bits its type, 16 its id, 32 flags, 64 its value
//   __substg1.0_0037001F            a text: its id and its type, 001F for UTF-16, 001E for the message's code page
//   __attach_version1.0_#00000000/  an attached file, or a message in its storage __substg1.0_3701000D
#pragma once

#include "legacy/cfb/CompoundFile.h"
#include "legacy/mail/Message.h"

namespace qox::Legacy {

bool IsOutlookMessage(const CompoundFile& file);
Message ReadOutlookMessage(const CompoundFile& file);

}  // namespace qox::Legacy
