// Web pages that Outlook keeps in RTF documents [MS-OXRTFEX]: the tags stand in groups that other readers skip, the
// text between them is RTF, and what only those others need is fenced.
//
//   {\*\htmltag64 <p>}caf\'e9{\*\htmltag72 </p>}\htmlrtf\par\htmlrtf0     <p>café</p>
#pragma once

#include "legacy/cfb/ByteReader.h"

namespace qox::Legacy {

bool HoldsHtml(Bytes rtf);
std::string TakeHtml(Bytes rtf);  // UTF-8

}  // namespace qox::Legacy
