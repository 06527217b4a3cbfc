// Finds out what lies over the letters of a story: annotations and lines.
#pragma once

#include "editor/session/EditSession.h"

namespace qox::PDF::Editor {

void FindCovers(Story& story, EditSession& session, uint32_t page);

}  // namespace qox::PDF::Editor
